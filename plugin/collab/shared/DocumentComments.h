// What a shared review needs to know of the comments in its document: author and date of each, and which were deleted
// here. It follows their changes, so that asking reads only those that changed.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "plugin/feeds/comments/CAnnotRef.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotObserver.h"

class DocumentComments : private CPDAnnotFactoryObserver, private CPDAnnotObserver {
 public:
  struct Local {
    CPDAnnot* annot;
    CEStr author;
    HSTimeRec modDate;
    int64_t modified;
    // Since the last publish, which its date need not show: it was in the same second, or an undo.
    bool wasEdited = false;
  };
  using All = std::multimap<CAnnotRef, Local, CAnnotRefLess>;  // files may have a name twice, or none

  explicit DocumentComments(PDDoc document);
  ~DocumentComments() override;
  DocumentComments(const DocumentComments&) = delete;
  DocumentComments& operator=(const DocumentComments&) = delete;

  const All& all();
  const Local* find(const CAnnotRef& reference);
  uint64_t getVersion();  // another one after every change

  // The document has held a comment of that page and name, and has lost it since it last received.
  bool wasDeleted(const CAnnotRef& reference) const { return deleted_.contains(reference); }
  void didRename(CPDAnnot* annot) { stale_.insert(annot); }  // which no observer hears of
  void didPublish();
  void didReceive();

 private:
  void didInternAnnot(CPDAnnot* annot) override { didAddAnnot(annot); }
  void didAddAnnot(CPDAnnot* annot) override;
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;

  void refresh();
  void read(CPDAnnot* annot);

  const PDDoc document_;
  int32_t pageCount_ = -1;  // when all were last read
  All all_;
  std::unordered_map<CPDAnnot*, All::iterator> places_;
  std::unordered_set<CPDAnnot*> stale_, edited_;
  std::set<CAnnotRef, CAnnotRefLess> deleted_;
  uint64_t version_ = 0;
};
