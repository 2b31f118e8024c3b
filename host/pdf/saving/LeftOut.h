// Knows what no new file is to hold any more, though objects in memory still lead to it: deleted comments, and after a
// redaction all that may repeat the removed words.
#pragma once

#include "host/pdf/documents/Documents.h"
#include "host/pdf/saving/SaveProgress.h"

namespace viewer {

// Call this before each save.
void noteSave(Document& document);
// True when an entry with that key is left out because of its value.
bool isLeftOut(Document& document, const std::string& key, QPDFObjectHandle value);
// Mostly this is false, and then no value has to be looked through for links to what is left out.
bool mayHaveToLeaveOut(Document& document, SaveProgress& progress);

}  // namespace viewer
