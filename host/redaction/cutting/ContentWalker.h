// Goes through what a page draws, forms and soft masks too, and makes new content without what lies in its regions.
// Whether something can be seen does not matter. The document stays as it is: all that is made is new objects.
#pragma once

#include <memory>
#include <qpdf/QPDF.hh>
#include <set>
#include <unordered_map>
#include <vector>

#include "host/redaction/cutting/DrawnResources.h"
#include "host/redaction/cutting/Originals.h"
#include "host/redaction/cutting/TextCutter.h"

namespace viewer::content {

// Data that the work on all pages of a document shares.
struct Workshop {
  Workshop(QPDF& pdf, Effort& effort) : pdf(pdf), effort(effort), drawn(effort) {}

  QPDF& pdf;
  Effort& effort;
  DrawnResources drawn;
  Originals originals;
  std::unordered_map<Identity, std::pair<Object, std::unique_ptr<FontMeasures>>> fonts;
};

// A numbered piece of marked content, in a form that has numbers of its own or else in the page.
struct MarkedContent {
  Object owner;
  int number;
};

struct MarkedPage {
  int number;
  Object object;
  Regions regions = {};

  // The page as it is to be.
  Object contents = {}, resources = {};
  std::unordered_map<Identity, Object> copies = {};  // by their originals
  std::vector<MarkedContent> cutContent = {};
  std::vector<Object> attached = {};  // files of the page, and of marked content that was cut
  // The check needs these.
  GlyphFates glyphs = {};
  std::unordered_map<Identity, Object> forms = {};  // old and new
};

// Refuses what is not certain.
void cutContents(MarkedPage& page, Workshop& workshop);

// True when content paints anything where the regions are, which note it. What cannot be read counts as if it did.
bool paintsInto(Regions& regions, const std::string& content, const Object& resources, QPDF& pdf, Effort& effort);

// Removes from a form what lies outside the box. Letters, patterns and shadings that reach into it stay whole.
void cropForm(Object form, const Box& box, Workshop& workshop);

}  // namespace viewer::content
