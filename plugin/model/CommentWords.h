// What words a comment in a document has had. Its annotation keeps them: so a file that was copied, moved or mailed
// tells what it has grown from, also to another computer. Where two texts meet, one stays (see LostTexts.h), and an
// answer keeps the other.
#pragma once

#include <cstdint>

#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/WordsHistory.h"

class CAgg;
class CPDAnnot;

// The same for all that look the same: spaces, line ends and control codes may change on the way through a feed.
std::string DigestOfWords(const CEStr& words);

bool HasFormerWords(const CPDAnnot& comment);
WordsHistory WordsOf(const CPDAnnot& comment);
void RememberWords(CPDAnnot& comment, const WordsHistory& former);

// Puts words that would be lost into an answer below the comment. `answer` has them with their author, subject and
// dates; `written` is when they were written, of which the answer's name is made: whoever brings them again, or on
// another computer, makes no second one. Null when they are there already, in the comment or in such an answer.
CPDAnnot* KeepWordsInAnswer(const CPDAnnot& comment, int64_t written, CAgg answer, uint32_t trace);
