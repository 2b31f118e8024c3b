// What a comment in a document has grown from. Its annotation has the marks (see CommentVersion.h): so a file that was
// copied, moved or mailed tells it also to another computer, and whether another program has written into it since.
// Where two texts meet, one stays, and an answer keeps the other.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/CommentVersion.h"

class CAgg;
class CPDAnnot;

std::string DigestOfWords(const CEStr& words);

// The marks that an annotation has noted; none when it is from before its review. Other programs leave them as they
// are, so words that have another digest than the last one are theirs.
History MarksOf(PDAnnot annotation);
History HistoryOfWords(PDAnnot annotation, const CEStr& words);
void RememberMarks(CPDAnnot& comment, const History& history);

bool IsSubjectOfStranger(const CAgg& comment);  // whose record that is: nobody knows who has written its words

// Likewise for an annotation that lies on no page yet.
CAgg TextsOf(PDAnnot annotation);  // contents_K and richContents_K, as a new comment takes them

// Puts words that would be lost into an answer below the comment. `answer` has them with their author, subject and
// dates. Its name is made of them: whoever brings them again, or on another computer, makes no second one. Null when
// they are there already, in the comment or in such an answer.
CPDAnnot* KeepWordsInAnswer(const CPDAnnot& comment, CAgg answer, uint32_t trace);
// The same for a comment that is deleted: a note in its place keeps the words. `deleted` has its name, page and
// rectangle.
CPDAnnot* KeepWordsInPlaceOf(PDDoc document, const CAgg& deleted, CAgg note, uint32_t trace);
