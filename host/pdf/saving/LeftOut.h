// What no new file is to hold any more, though objects in memory still lead to it: deleted comments, and after a
// redaction all that may repeat the removed words.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

// To be called before each save.
void noteSave(Document& document);
// Whether an entry with that key is left out because of its value.
bool isLeftOut(Document& document, const std::string& key, QPDFObjectHandle value);
// Mostly nothing is, and then no value has to be looked through for links to it.
bool mayHaveToLeaveOut(Document& document);

}  // namespace viewer
