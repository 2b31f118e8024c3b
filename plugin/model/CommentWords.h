// What words a comment in a document has had. Its annotation keeps them, the present ones last: so a file that was
// copied, moved or mailed tells what it has grown from, also to another computer, and whether another program has
// written into it since. Where two texts meet, one stays (see LostTexts.h), and an answer keeps the other.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/WordsHistory.h"

class CAgg;
class CPDAnnot;

std::string DigestOfWords(const CEStr& words);  // see WordsHistory.h

enum class Writer {
  kUnknown,   // nobody has noted any words: the comment is from before its review, or from an earlier version
  kReviewer,  // somebody in a review, or the author
  kStranger,  // another program, or somebody outside of the review who is not the author
};

struct WordsOfComment {
  WordsHistory history;
  Writer writer;  // of the present ones
};

WordsOfComment WordsOf(const CPDAnnot& comment);
void RememberWords(CPDAnnot& comment, const WordsHistory& words);

bool IsSubjectOfStranger(const CAgg& comment);  // whose record that is: nobody knows who has written its words

// Likewise for an annotation that lies on no page yet.
CAgg TextsOf(PDAnnot annotation);  // contents_K and richContents_K, as a new comment takes them
WordsOfComment WordsOf(PDAnnot annotation, const CEStr& present);

// Puts words that would be lost into an answer below the comment. `answer` has them with their author, subject and
// dates. Its name is made of them: whoever brings them again, or on another computer, makes no second one. Null when
// they are there already, in the comment or in such an answer.
CPDAnnot* KeepWordsInAnswer(const CPDAnnot& comment, CAgg answer, uint32_t trace);
// The same for a comment that is deleted: a note in its place keeps the words. `deleted` has its name, page and
// rectangle.
CPDAnnot* KeepWordsInPlaceOf(PDDoc document, const CAgg& deleted, CAgg note, uint32_t trace);
