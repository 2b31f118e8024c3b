// One page of an open document as a small file of its own, as it is now, saved or not: for drawing
// it anew after a change without touching the rest of the document.
//
// What would lead to other pages is left out, and so are resources that the page shares with others
// but does not use: the work depends on the page, not on the document.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/pdf/documents/Documents.h"

namespace viewer {

enum class PageParts {
  kContents = 1,     // what is printed on the page
  kAnnotations = 2,  // what lies on top of it; pop-ups are not drawn with the page
  kAll = 3,
};

std::string pageFile(Document& document, QPDFObjectHandle page, PageParts parts = PageParts::kAll);
// Its contents, with those layers too that the document hides.
std::string pageFileWithAllLayers(QPDFObjectHandle page);

// For a page that leaves its document: pages often share their resources, and what others draw is to stay behind.
void dropUnusedResources(QPDFObjectHandle page);

}  // namespace viewer
