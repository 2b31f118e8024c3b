// An import into the document that a review by mail began with. Each answer brings all comments back, and both sides
// may have changed the words of one: then one text stays, and an answer below it keeps the other. The review's record
// (SentComments.h) knows what they have grown from.
#pragma once

#include <optional>
#include <vector>

#include "plugin/collab/records/SentComments.h"
#include "synchronizer/shared/LostTexts.h"

class CPDAnnot;

class AnswerImport {
 public:
  AnswerImport(const CWorkflowInfo& review, PDDoc document);

  // Whether what comes in takes the place of the version that the document has. Nothing when the dates tell.
  std::optional<bool> takesIn(const CPDAnnot& present, PDAnnot incoming);
  void note(const CPDAnnot& comment);  // which has come in
  // Once all have come in, and while Undo still counts what happens as a part of the import.
  void end(CWorkflowInfo& review);

 private:
  struct Version {
    Version(CAgg given, const HSTimeRec& changed);
    Version(const CPDAnnot& comment);
    int64_t seconds() const;
    TextVersion grownFrom(WordsHistory history) const;

    CAgg words;  // as a new comment takes them
    HSTimeRec date;
    std::string text, digest;
  };
  struct Displaced {
    CAnnotRef comment;
    Version version;
    const char* subject;
  };
  void note(const CAnnotRef& comment, const Version& version);
  bool isByThisPerson(const CEStr& author) const;
  WordsHistory sentWords(const CAnnotRef& comment, const Version& ours, const Version& theirs) const;

  const PDDoc document_;
  const MailedComments sent_;
  MailedComments returned_;
  std::vector<Displaced> displaced_;
  std::vector<CAnnotRef> returnedOwn_;  // this person's comments, with words of the reviewer
};
