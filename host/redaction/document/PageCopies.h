// Beside its content, a file may hold small pictures of a page, and the private data of the program that made it.
#pragma once

#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/Entries.h"

namespace viewer::content {

void removeCopiesOfPage(Object page);
// Removes what the document keeps for all its pages: an index of their words, pictures and texts in its metadata, and
// the file from which it was made.
void removeCopiesOfPages(Document& document);

}  // namespace viewer::content
