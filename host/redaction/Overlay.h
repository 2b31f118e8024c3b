// Makes what is painted over the regions of a page when all under them has gone.
#pragma once

#include <span>
#include <string>

#include "host/api/viewer/Redaction.h"
#include "host/pdf/documents/Documents.h"
#include "host/redaction/cutting/ContentWalker.h"

namespace viewer::content {

// Answers the form that a region is to show; a null object when it has none, or something else in its place.
Object overlayFormOf(Document& document, const PDRedactionRegion& region);

struct Overlay {
  std::string content;
  Object resources;
};
// The numbers of the page's regions are places in `records`.
Overlay overlayOf(Document& document, const MarkedPage& page, std::span<const PDRedactionRegion> records);

}  // namespace viewer::content
