// What a shared review needs to know of the comments in its document. It compares what they are with what others may
// have seen of them here: since the file was opened, saved or published last. So an undo before that leaves no trace,
// and one after it is a new version.
//
// It takes the former content of a comment at its first change, and follows all changes, so that asking reads only
// those that changed.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "plugin/collab/records/CommentDates.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotObserver.h"
#include "synchronizer/shared/CommentVersion.h"

class DocumentComments : private CPDAnnotFactoryObserver, private CPDAnnotObserver {
 public:
  struct Local {
    CPDAnnot* annot;
    CEStr author;
    int64_t modified;
    mutable std::optional<CommentVersion> version = {};  // ask versionOf
  };
  using All = std::multimap<CAnnotRef, Local, CAnnotRefLess>;  // files may have a name twice, or none

  // Whose comments the person may change. What they write into others is nobody's, as if another program had done it.
  using MayChange = std::function<bool(const CEStr& author)>;
  DocumentComments(PDDoc document, MayChange mayChange);
  ~DocumentComments() override;
  DocumentComments(const DocumentComments&) = delete;
  DocumentComments& operator=(const DocumentComments&) = delete;

  PDDoc getPDDoc() const { return document_; }
  const All& all();
  const Local* find(const CAnnotRef& reference);
  bool hasChanged(const CAnnotRef& reference);  // since others saw it here
  uint64_t getVersion();                        // another one after every change

  // With its marks, and dated after the version that others have seen here.
  CommentVersion versionOf(const CAnnotRef& reference, const Local& local) const;
  // Of a comment that the person has deleted here; nothing when nobody else ever saw it. Who may not delete it has
  // deleted nothing.
  std::optional<CommentVersion> deletionOf(const CAnnotRef& reference);
  std::optional<CommentVersion> presentOf(const CAnnotRef& reference);  // one of these two
  std::map<CAnnotRef, CommentVersion, CAnnotRefLess> deletions();
  void setDeletions(const CommonComments& deleted);  // of earlier runs

  // Others may see it from now on: first the comments get their marks and dates, then they count as seen.
  void writeVersions();
  void expose(const std::function<bool(const CAnnotRef&)>& isPublished);  // asked of imported comments
  void markAll();                                                         // also those from before the review

  // While it lives, what happens to comments is the review's doing, not the person's.
  [[nodiscard]] Temporarily<bool> receiving() { return {isReceiving_, true}; }
  bool isReceiving() const { return isReceiving_; }
  void take(const CAnnotRef& reference, const History& history);  // a version has come in, or the comment has gone
  void setHistory(const Local& local, const History& history);
  // An undo takes out what comes with an imported file. Unless it was published, that deletes nothing.
  void willImport(const CAnnotRef& reference) { imported_.try_emplace(reference); }
  // Gives a name of its own to each comment that has none, or none that a feed can carry. In all copies of a file the
  // same comment gets the same one.
  void nameAll();

 private:
  struct Past {
    std::optional<CommentVersion> seen = {};     // by others, before the change. Nothing for a new comment
    CAgg content = {};                           // then
    std::optional<CommentVersion> removed = {};  // by the person, who may, as it was last
  };

  void didInternAnnot(CPDAnnot* annot) override;
  void didAddAnnot(CPDAnnot* annot) override;
  void willImportAnnot(PDDoc document, PDPage page, const CEStr& name) override;
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void paramsWillChange(CPDAnnot* annot, const CAgg& change) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;

  bool isUndoing() const;
  void refresh();
  void read(CPDAnnot* annot);
  const All::value_type* placeOf(CPDAnnot* annot);
  void remember(CPDAnnot* annot);
  void noteNew(CPDAnnot* annot);

  const PDDoc document_;
  const MayChange mayChange_;
  int32_t pageCount_ = -1;  // when all were last read
  All all_;
  std::unordered_map<CPDAnnot*, All::iterator> places_;
  std::unordered_set<CPDAnnot*> stale_;
  std::map<CAnnotRef, Past, CAnnotRefLess> pasts_;  // of comments that were changed, made or deleted here
  std::map<CAnnotRef, std::optional<Past>, CAnnotRefLess> imported_;  // with the pasts that an undo brings back
  uint64_t version_ = 0;
  bool isReceiving_ = false;
};
