// What words a comment in a document has had. Its annotation keeps them: so a file that was copied, moved or mailed
// tells what it has grown from, also to another computer.
#pragma once

#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/WordsHistory.h"

class CPDAnnot;

// The same for all that look the same: spaces, line ends and control codes may change on the way through a feed.
std::string DigestOfWords(const CEStr& words);

bool HasFormerWords(const CPDAnnot& comment);
WordsHistory WordsOf(const CPDAnnot& comment);
void RememberWords(CPDAnnot& comment, const WordsHistory& former);
