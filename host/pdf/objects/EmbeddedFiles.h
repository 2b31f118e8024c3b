// Files inside PDF documents.
//
// An embedded PDF is taken out into a temporary file and opened like any other. When the opened
// document is tied to its entry, saving it also puts the new contents back into the outer document.
#pragma once

#include <functional>
#include <string>

#include "host/pdf/documents/Documents.h"

namespace viewer {

// Answers the contents of the file that a file specification embeds; raises when it embeds none.
std::string embeddedData(QPDFObjectHandle fileSpecification);

// Answers the path that the object gives its file, which may be anything; empty when there is none.
std::string pathOfEmbedded(QPDFObjectHandle fileSpecification);

// Call this when a document was saved to its own file.
void updateEmbeddedFile(Document& saved, const std::function<std::string()>& contents);

// Call this when something was removed for good: the next save writes the document anew, and those in which it is
// embedded. Their signatures go: those would be broken, and hold a digest of the old contents.
void noteRedaction(Document& document);

void provideEmbeddedFiles();

}  // namespace viewer
