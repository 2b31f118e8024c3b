/*
 * Builds a page that shows one code at size 100 with the pen at (500, 500), has poppler render it
 * onto a cairo surface that records, and scales the extents of the ink back to a font of size 1.
 * The work runs inside effort.separately(), whose answer is a string, so the box travels as its
 * raw bytes.
 */
#include "host/content/GlyphInk.h"

#include <cstring>
#include <qpdf/QPDF.hh>

#include "host/content/Content.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer::content {

std::optional<Box> inkOfGlyph(const Object& font, std::string_view code, Effort& effort) {
  constexpr int kSize = 100, kPen = 500;  // letters may reach some times their size to each side
  const std::optional<std::string> answer = effort.separately([&] {
    Object page = Object::parse("<< /MediaBox [0 0 1000 1000] /Resources << /Font << >> >> >>");
    page.getKey("/Resources").getKey("/Font").replaceKey("/F", font);
    const std::string pen = std::to_string(kPen);
    page.replaceKey("/Contents",
                    font.getOwningQPDF()->newStream("BT /F " + std::to_string(kSize) + " Tf " + pen + ' ' + pen +
                                                    " Td " + textOf(Object::newString(std::string(code))) + " Tj ET"));
    const std::string file = pageFileWithAllLayers(page);
    const OpenPageFile opened(file);
    if (!opened.page()) return std::string();
    const Owned<cairo_surface_t, &cairo_surface_destroy> surface(
        cairo_recording_surface_create(CAIRO_CONTENT_COLOR_ALPHA, nullptr));
    const Owned<cairo_t, &cairo_destroy> canvas(cairo_create(surface.get()));
    poppler_page_render(opened.page(), canvas.get());
    double x = 0, y = 0, width = 0, height = 0;
    cairo_recording_surface_ink_extents(surface.get(), &x, &y, &width, &height);
    // Cairo counts y downwards from the top of the page, which is 1000 high. Ink at y = 430 with a
    // height of 70 has its top at 570, and so runs from 0 to 0.7.
    const double top = 2 * kPen - y;
    Box ink;
    if (width > 0 && height > 0)
      ink = {(x - kPen) / kSize, (top - height - kPen) / kSize, (x + width - kPen) / kSize, (top - kPen) / kSize};
    return std::string(reinterpret_cast<const char*>(&ink), sizeof ink);
  });
  if (!answer || answer->size() != sizeof(Box)) return std::nullopt;
  Box ink;
  std::memcpy(&ink, answer->data(), sizeof ink);
  return ink;
}

}  // namespace viewer::content
