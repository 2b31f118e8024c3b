// A document with one page of 100 x 100 points, and the colours that a reader sees there.
#pragma once

#include <cairo.h>

#include <cstdint>

#include "host/api/PDModel.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"
#include "host/view/render/PageRenderer.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CPDDoc.h"

// The conversion cuts off the fraction, so half a unit is added away from zero first: 2.6 units
// become 3.1 and then 3, and -2.6 become -3.1 and then -3.
constexpr HSFixed fixed(double value) { return HSFixed(value * kFixedOne + (value < 0 ? -0.5 : 0.5)); }

// Mind the order: left, bottom, right, top.
constexpr HSFixedRect box(double left, double bottom, double right, double top) {
  return HFFixedRectSet(fixed(left), fixed(bottom), fixed(right), fixed(top));
}

// 0xRRGGBB of the page, the point counted from its lower left corner.
inline uint32_t colorAt(PDPage handle, double x, double y) {
  const viewer::Page page = viewer::pageOf(handle);
  const viewer::Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1, 1));
  cairo_t* canvas = cairo_create(surface.get());
  // A new surface of this format is black, and spots the page leaves unpainted should count as
  // white paper.
  cairo_set_source_rgb(canvas, 1, 1, 1);
  cairo_paint(canvas);
  cairo_translate(canvas, -x + 0.5, y - 0.5 - double(viewer::mediaBoxOf(page.object).top) / kFixedOne);
  viewer::drawPageFile(canvas, viewer::pageFile(*page.document, page.object));
  cairo_destroy(canvas);
  cairo_surface_flush(surface.get());
  // Cairo may hold back drawing until the flush. Each RGB24 pixel is a 32-bit number whose top
  // byte is unused, hence the mask.
  return *reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface.get())) & 0xFFFFFF;
}

class DrawnPage {
 public:
  DrawnPage() {
    document_.create();
    page_ = document_.createPage(-1, box(0, 0, 100, 100));
  }
  // The page is released while its document is still open.
  ~DrawnPage() {
    PDModel::releasePage(page_);
    document_.close();
  }
  // A copy would release the same page and close the same document a second time.
  DrawnPage(const DrawnPage&) = delete;
  DrawnPage& operator=(const DrawnPage&) = delete;

  operator PDPage() const { return page_; }
  CPDDoc document() const { return document_; }
  MoxDoc objects() const { return document_.getMoxDoc(); }
  uint32_t operator()(double x, double y) const { return colorAt(page_, x, y); }

 private:
  CPDDoc document_;
  PDPage page_;
};
