// One page of an open document as a small file of its own, as it is now, saved or not: for drawing
// it anew after a change without touching the rest of the document.
//
// What would lead to other pages is left out, and so are resources that the page shares with others
// but does not use: the work depends on the page, not on the document. More comments than the drawing library takes
// for one page lie on further pages of that file, to be drawn on top of the first.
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
// Answers a file with the page's contents, with those layers too that the document hides.
std::string pageFileWithAllLayers(QPDFObjectHandle page);

// True for a form field without an appearance, or with one that the document (its /AcroForm) calls out of date: the
// drawing library makes one from its value.
bool isDrawnFromValue(QPDFObjectHandle annotation, QPDFObjectHandle form);

// True for an object that leads to the page tree, which would bring the whole document along.
bool leadsAway(QPDFObjectHandle object);
// Answers the resources that the contents name. Dictionaries with few entries stay as they are, and all where the
// contents cannot be read.
QPDFObjectHandle usedResources(QPDFObjectHandle resources, QPDFObjectHandle contents, size_t few = 20);
// Call this for a page that leaves its document: pages often share their resources, and what others draw is to stay
// behind.
void dropUnusedResources(QPDFObjectHandle page);

}  // namespace viewer
