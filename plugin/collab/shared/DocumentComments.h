// What a shared review needs to know of the comments in its document: author and date of each, and which were edited or
// deleted here since the last publish. It follows their changes, so that asking reads only those that changed.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "plugin/collab/records/CommentDates.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotObserver.h"
#include "plugin/model/CommentWords.h"

class DocumentComments : private CPDAnnotFactoryObserver, private CPDAnnotObserver {
 public:
  struct Local {
    CPDAnnot* annot;
    CEStr author;
    HSTimeRec modDate;
    int64_t modified;
    bool isDraft = false;
    std::optional<HSTimeRec> base = {};                // of the version that was edited
    std::optional<HSTimeRec> saved = {};               // of the version in the document's file
    bool isSaved = false;                              // that is this one
    mutable std::optional<WordsOfComment> words = {};  // ask these two

    const WordsHistory& getWords() const { return readWords().history; }
    Writer getWriter() const { return readWords().writer; }

   private:
    const WordsOfComment& readWords() const;
  };
  using All = std::multimap<CAnnotRef, Local, CAnnotRefLess>;  // files may have a name twice, or none

  explicit DocumentComments(PDDoc document);
  ~DocumentComments() override;
  DocumentComments(const DocumentComments&) = delete;
  DocumentComments& operator=(const DocumentComments&) = delete;

  const All& all();
  const Local* find(const CAnnotRef& reference);
  uint64_t getVersion();  // another one after every change

  const CommentDates& deletions() const { return deletions_; }
  CommentWords deletedWords() const;                               // of the same comments
  void setDeletions(CommentDates deletions, CommentWords words) {  // of earlier runs
    deletions_ = std::move(deletions);
    deletedWords_ = std::move(words);
  }
  // No result for a comment whose words the person has never seen here.
  std::optional<int64_t> whenDeleted(const CAnnotRef& reference, const WordsHistory& words) const;
  // Edited ones in the file, with the dates of what was edited and the words that they have. To be told before the
  // first question.
  void setDrafts(CommentDates drafts, CommentWords words) {
    drafts_ = std::move(drafts);
    draftWords_ = std::move(words);
  }
  void didPublish();
  void didSave();

  // While it lives, what happens to comments is the review's doing, not the person's.
  [[nodiscard]] Temporarily<bool> receiving() { return {isReceiving_, true}; }
  // Gives a name of its own to each comment that has none, or none that a feed can carry. In all copies of a file the
  // same comment gets the same one.
  void nameAll();

 private:
  void didInternAnnot(CPDAnnot* annot) override;
  void didAddAnnot(CPDAnnot* annot) override;
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;
  void paramsWillChange(CPDAnnot* annot, const CAgg& change) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void willDie(CPDAnnot* annot) override;
  void didDie(CPDAnnot* annot) override;

  bool isUndoing() const;  // or redoing
  void refresh();
  void read(CPDAnnot* annot);
  bool isSavedDraft(const CAnnotRef& reference, const Local& local) const;
  void noteDeletion(const CAnnotRef& reference, const Local& local);
  void notePublished(CPDAnnot* annot, const CAgg* params = nullptr);

  const PDDoc document_;
  int32_t pageCount_ = -1;  // when all were last read
  All all_;
  std::unordered_map<CPDAnnot*, All::iterator> places_;
  std::unordered_set<CPDAnnot*> stale_, edited_;
  std::unordered_set<CPDAnnot*> received_;                 // in a version from elsewhere: no draft is left of them
  std::unordered_set<CPDAnnot*> restored_;                 // by Undo or Redo, with the history that they had
  std::unordered_map<CPDAnnot*, WordsHistory> strangers_;  // words in comments that are being changed
  CommentDates deletions_;
  CommentWords deletedWords_;  // also of published deletions, which an undo may take back
  CommentDates deletedBases_;  // likewise: Local::base
  CommentDates drafts_;
  CommentWords draftWords_;
  // Changed and deleted ones, as they were published: an undo makes nothing new of them.
  std::map<CAnnotRef, CAgg, CAnnotRefLess> published_;
  // Made or imported here, and neither saved nor published yet. An undo deletes nothing that others have: it brings
  // back what was deleted here before.
  struct Deletion {
    std::optional<HSTimeRec> date, base;
    std::optional<WordsHistory> words;
  };
  std::map<CAnnotRef, Deletion, CAnnotRefLess> fresh_;
  uint64_t version_ = 0;
  bool isReceiving_ = false;
};
