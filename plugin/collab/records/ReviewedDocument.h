// The comments of a document in a review, and what a file that is imported does to them. It counts as if it had been
// opened here: what has grown from a comment takes its place, and a note keeps the words that lose theirs.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "plugin/collab/records/DocumentComments.h"

class ReviewedDocument {
 public:
  explicit ReviewedDocument(PDDoc document)
      : local_(document, [this](const CEStr& author) { return maySpeakFor(author); }) {}
  virtual ~ReviewedDocument() = default;
  PDDoc getDocument() const { return local_.getPDDoc(); }

  // Whether the comment from the file takes the place of the one that is here. Nothing when the dates tell.
  std::optional<bool> takesIn(const CAnnotRef& reference, PDAnnot incoming);
  void didImport();  // keeps the words that have given way, as a part of the import's step

 protected:
  using Local = DocumentComments::Local;
  struct KeptWords {
    CAgg comment;  // whose words they were: name, page and rectangle
    CAgg note;
    Mark mark;
  };
  // What others have of a comment.
  struct Published {
    const CommentVersion* version = nullptr;  // null for what nobody has published
    CEStr author = {};
  };

  virtual void recall() {}  // what the record knows, before the first import
  virtual Published publishedOf(const CAnnotRef& reference) const { return {}; }
  virtual bool isOwn(const CEStr& author, const CAnnotRef& reference) const = 0;
  // Else what the person writes into comments by that author is no version of them, and gives way to any that comes.
  virtual bool maySpeakFor(const CEStr& author) const = 0;
  // Whether words in a file that nobody has signed may pass for its author's. Else they never win.
  virtual bool mayCount(const CEStr& author, PDAnnot incoming, const Mark& words) const { return false; }
  // Whether words without a place are lost unless that note keeps them. `words` is what it would have.
  virtual bool needsNote(const CAnnotRef& note, const CAgg& words);
  virtual bool mayBringDeletedBack() const { return true; }  // by an import that the person asks for
  virtual void hasTakenIn(bool hasMadeNotes) {}              // at the end of each import

  KeptWords wordsOf(const CAnnotRef& reference, const Local& local);
  void keep(KeptWords words, uint32_t trace);

  DocumentComments local_;

 private:
  struct Imported {
    std::vector<std::pair<CAnnotRef, History>> marks = {};  // of what has come in
    std::vector<KeptWords> lost = {};
  };
  CAnnotRef noteFor(KeptWords& words);
  static KeptWords wordsIn(PDAnnot incoming, const CAnnotRef& reference, const Mark& mark, const CEStr& subject);

  Imported imported_;  // while an import runs
};
