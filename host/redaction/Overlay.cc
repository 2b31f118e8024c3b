/*
 * Builds the content and resources that are laid over the redacted regions of a page: a fill, then
 * a form, then text. A Painter gathers all of it in one Overlay, and finish() must come last
 * because the fonts join the resources only there. Each piece stands between q and Q, so its
 * colour, opacity and matrix do not reach the next.
 */
#include "host/redaction/Overlay.h"

#include <algorithm>

#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/Pages.h"
#include "host/text/TextOperators.h"

namespace viewer::content {
namespace {

constexpr int kDecimals = 4;

// Gives the numbers and the operator that sets the fill colour; a space other than gray and RGB is
// written with four parts.
std::string colorText(const PDColorValue& color) {
  const int count = color.space == kColorGray ? 1 : color.space == kColorRGB ? 3 : 4;
  std::string text;
  for (int i = 0; i < count; ++i) text += fixedText(color.value[i]) + ' ';
  return text + (count == 1 ? "g" : count == 3 ? "rg" : "k");
}

bool isFilled(const PDRedactionRegion& record) {
  return record.fillOpacity > 0 && record.fillColor.space != kColorNone;
}

// Weighs the parts by how bright they look. Pure red in RGB gives 0.3 and is dark, yellow gives
// 0.89 and is not. Inks darken, so four parts are taken from 1: black ink alone gives 0.
bool isDark(const PDColorValue& color) {
  const auto part = [&](int i) { return toDouble(color.value[i]); };
  const double mixed = 0.3 * part(0) + 0.59 * part(1) + 0.11 * part(2);
  return (color.space == kColorGray ? part(0) : color.space == kColorRGB ? mixed : 1 - mixed - part(3)) < 0.5;
}

class Painter {
 public:
  Painter(Document& document, const Object& page) : document_(document), toShown_(matrixOf(shownMatrixOf(page))) {}

  void fill(const Region& region, const PDRedactionRegion& record) {
    overlay_.content += "q\n" + colorText(record.fillColor) + '\n';
    if (record.fillOpacity < 1) {
      const Object opacity = Object::newReal(numberText(record.fillOpacity, kDecimals));
      overlay_.content += add("/ExtGState", Object::newDictionary({{"/ca", opacity}})) + " gs\n";
    }
    // The first corner starts the path with "m", the others draw lines to it with "l"; "f" closes
    // the path itself.
    const char* step = " m\n";
    for (const Point corner : region.corners())
      overlay_.content += pointText(corner, kDecimals) + std::exchange(step, " l\n");
    overlay_.content += "f\nQ\n";
  }

  void drawForm(const Object& form, const HSFixedMatrix& placement) {
    // "Do" applies the form's own /Matrix, so the box is measured after it. The shift brings its
    // lower left corner to the origin, where `placement` starts: a box from (10, 20) moves by
    // (-10, -20). overlayFormOf has made sure that there is a /BBox.
    const Box box = Box::around(matrixOf(entry(form, "/Matrix")) * Box::of(entry(form, "/BBox")).value());
    const Matrix matrix = matrixOf(placement) * shiftBy({-box.left, -box.bottom});
    overlay_.content += "q\n" + matrixText(matrix, kDecimals) + " cm\n" + add("/XObject", form) + " Do\nQ\n";
  }

  // Writes the overlay text into the middle of the region: upright as the page is shown, and as large as fits.
  void write(const Region& region, const PDRedactionRegion& record) {
    constexpr double kLargest = 12, kSmallest = 2, kStep = 0.85;
    Box box;
    // Layout happens in the coordinates of the page as shown; the inverse matrix below takes the
    // result back to the page's own.
    for (const Point corner : region.corners()) box.add(toShown_ * corner);
    RunStyle style;
    style.alignment = "center";
    style.color = PDColorValue{kColorGray, {isFilled(record) && isDark(record.fillColor) ? kFixedOne : 0}};
    const RichText text{{unitsOf(record.overlayText), {}, false}};
    // Tries 12, 10.2, 8.67 and so on, and writes the first size at which all the text fits. If
    // none down to 2 does, nothing is written.
    for (style.size = kLargest; style.size >= kSmallest; *style.size *= kStep) {
      TextLayout layout(text, style);
      const std::vector<TextLine> lines = layout.lines(box.width(), box.height());
      if (!layout.isDone()) continue;
      const double height = lines.empty() ? 0 : lines.back().top + lines.back().height;
      overlay_.content += "q\n" + matrixText(inverseOf(toShown_).value(), kDecimals) + " cm\n" +
                          operatorsOf(lines, box.left, box.middle().y + height / 2,
                                      DocumentFonts::of(document_.store().handle()), fonts_) +
                          "\nQ\n";
      return;
    }
  }

  Overlay finish() {
    addTo(overlay_.resources, fonts_);
    return overlay_;
  }

 private:
  Object listOf(const std::string& kind) {
    if (!overlay_.resources.hasKey(kind)) overlay_.resources.replaceKey(kind, Object::newDictionary());
    return overlay_.resources.getKey(kind);
  }
  std::string add(const std::string& kind, const Object& resource) {
    // One count serves all kinds of resources, so no name comes twice in an overlay.
    const std::string name = "/Overlay" + std::to_string(++names_);
    listOf(kind).replaceKey(name, resource);
    return name;
  }

  Document& document_;
  const Matrix toShown_;
  Overlay overlay_{"", Object::newDictionary()};
  FontUses fonts_;
  int names_ = 0;
};

}  // namespace

Object overlayFormOf(Document& document, const PDRedactionRegion& region) {
  // The form must belong to this very document, as its object could not be referred to from
  // another. A null object means that there is none to draw.
  Object form = objectIfAny(region.overlayAppearance);
  const bool isForm = form.isInitialized() && form.isStream() && form.getOwningQPDF() == &document.pdf() &&
                      hasName(form, "/Subtype", "/Form") && Box::of(entry(form, "/BBox"));
  return isForm ? form : Object::newNull();
}

Overlay overlayOf(Document& document, const MarkedPage& page, std::span<const PDRedactionRegion> records) {
  Painter painter(document, page.object);
  // All fills come before any form or text, so that where regions overlap, the fill of one does
  // not cover the words of another. A region's number is the index of its record.
  for (const Region& region : page.regions.all())
    if (const PDRedactionRegion& record = records[size_t(region.number())]; isFilled(record))
      painter.fill(region, record);
  for (const Region& region : page.regions.all()) {
    const PDRedactionRegion& record = records[size_t(region.number())];
    if (Object form = overlayFormOf(document, record); !form.isNull()) painter.drawForm(form, record.overlayMatrix);
    if (record.overlayText && !unitsOf(record.overlayText).empty()) painter.write(region, record);
  }
  return painter.finish();
}

}  // namespace viewer::content
