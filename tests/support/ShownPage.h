// Base of the tests that look at a page on the screen: three pages of 600 x 400 points, green above the
// middle. On the first are a blue stamp, from (50, 50) to (150, 150), and the word "here" at (400, 100).
#pragma once

#include <gtk/gtk.h>

#include "host/api/HavrView.h"
#include "host/core/FixedNumbers.h"
#include "host/view/page/PageArea.h"
#include "host/view/window/Windows.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"

class ShownPage : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open(pages());
  }

  // Answers the colour on the screen at that point of the page view.
  uint32_t colorAt(int x, int y) const { return colorIn(viewer::PageArea::of(view)->window(), x, y); }
  static uint32_t colorIn(GdkDrawable* window, int x, int y) {
    GdkPixbuf* pixel = gdk_pixbuf_get_from_drawable(nullptr, window, gdk_colormap_get_system(), x, y, 0, 0, 1, 1);
    const guchar* bytes = gdk_pixbuf_get_pixels(pixel);
    const uint32_t color = uint32_t(bytes[0]) << 16 | uint32_t(bytes[1]) << 8 | bytes[2];
    g_object_unref(pixel);
    return color;
  }

  // Answers the place on the screen of a rectangle on the current page, in points.
  HVRect onScreen(double left, double bottom, double right, double top) const {
    const HSFixedRect rect{viewer::toFixed(left), viewer::toFixed(top), viewer::toFixed(right),
                           viewer::toFixed(bottom)};
    HVRect device;
    HavrView::rectToDevice(view, &rect, &device);
    return device;
  }

  PDAnnot stamp() const { return annotation(0, 0); }

 private:
  static PdfText pages() {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R 7 0 R 8 0 R] /Count 3 /MediaBox [0 0 600 400] >>");
    text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Annots [5 0 R] /Resources << /Font << /F 9 0 R >> >> >>");
    text.addStream("", "0 1 0 rg 0 200 600 200 re f BT /F 20 Tf 400 100 Td (here) Tj ET");
    text.add("<< /Type /Annot /Subtype /Stamp /Rect [50 50 150 150] /AP << /N 6 0 R >> /F 4 >>");
    text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "0 0 1 rg 0 0 10 10 re f");
    text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R >>");
    text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Rotate 90 >>");
    text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
    return text;
  }
};
