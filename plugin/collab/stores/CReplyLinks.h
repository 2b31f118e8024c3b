// What each reply answers, by name. A thread runs through the files of several reviewers, which are read in any order
// and replace their comments as a whole: afterwards this ties it together again.
#pragma once

#include <map>

#include "plugin/feeds/comments/CAnnotRef.h"

class CReplyLinks {
 public:
  explicit CReplyLinks(PDDoc document) : document_(document) {}

  void notePresent(PDDoc document);                         // before its comments, or those of a copy, are replaced
  void noteIncoming(const CAnnotRef& ref, MoxObj comment);  // of an FDF file
  void restore();                                           // one whose comment is not there yet waits for next time
  bool areWaiting() const { return !links_.empty(); }
  void writeInto(MoxObj comment, const CAnnotRef& ref) const;  // of an FDF file, when that waits

 private:
  struct Link {
    CEStr answered;
    HSAtom refType;
  };

  const PDDoc document_;
  std::map<CAnnotRef, Link, CAnnotRefLess> links_;
};
