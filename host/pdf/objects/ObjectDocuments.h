// Object documents: PDF objects without pages, in memory and in files of their own kind, whose first
// line names it ("%CSO-1.0", "%FDF-1.2").
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

// The document lives until closeObjectDocument.
MoxDoc newObjectDocument();
void closeObjectDocument(MoxDoc handle);

// Raises for a file that does not begin with the header or is not complete.
MoxDoc objectDocumentFrom(std::string bytes, std::string_view header);
// Answers the file with all that the trailer leads to, and with the header as first line.
std::string bytesOf(ObjectStore& store, std::string_view header);

void provideObjectDocuments();

}  // namespace viewer
