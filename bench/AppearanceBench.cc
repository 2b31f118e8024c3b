// The appearances of comments of all shapes, written into one document.
#include <cmath>
#include <cstdio>
#include <numbers>

#include "bench/Bench.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/layout/DrawLineEnding.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

// Each component is an 8-bit value times 257, which spreads 0 to 255 over 0 to 65535: 0xE5 becomes
// 0xE5E5.
constexpr PDColorValue kRed = HFPDColorValueSet(kColorRGB, 0xE5E5, 0x2222, 0x3737);
constexpr PDColorValue kCream = HFPDColorValueSet(kColorRGB, 0xFFFF, 0xF6F6, 0xD5D5);

void square(CLayout& layout, double x) {
  layout.setFillColor(kCream);
  layout.rect(x, 300.5, 120.25, 80.75);
  layout.fillStroke();
}

void circle(CLayout& layout, double x) {
  layout.ellipse(x, 300.5, 120.25, 80.75);
  layout.stroke();
}

// The ending takes its tip first and then the point the line comes from, so the two ends are
// passed in reverse order.
void arrow(CLayout& layout, double x) {
  const CFPPoint from{x, 120.4}, to{x + 88.1, 210.7};
  layout.moveto(from.h, from.v);
  layout.lineto(to.h, to.v);
  layout.stroke();
  DrawLineEnding(layout, to.toFixedPoint(), from.toFixedPoint(), OpenArrow_K);
}

// Only the first arc has true as its last argument. All twenty go into one path, which a single
// stroke draws after the loop.
void cloud(CLayout& layout, double x) {
  for (int i = 0; i < 20; ++i) layout.arcto(x + 12.5 * i, 500, 8, -0.4, std::numbers::pi, true, i == 0);
  layout.stroke();
}

void ink(CLayout& layout, double x) {
  layout.moveto(x, 400.0);
  // Twenty curves, each starting where the last one ended. The x from drawShape() is a multiple of
  // a quarter and so exact in binary, and no rounding can add a step.
  for (double at = x; at < x + 120; at += 6)
    layout.curveto(at + 2, 400 + 9 * std::sin(at), at + 4, 400 - 7 * std::cos(at), at + 6, 400 + 3 * std::sin(3 * at));
  layout.stroke();
}

void highlight(CLayout& layout, double x) {
  layout.setFillRGB(kFixedOne, kFixedOne, 0);
  layout.setOpacities(kFixedOne / 2, kFixedOne / 2, Multiply_K);
  const HSFixedPoint lower = CFPPoint{x, 700}.toFixedPoint(), upper = CFPPoint{x, 712}.toFixedPoint();
  layout.moveto(lower);
  layout.bulgeto(upper, 1.0 / 3, std::numbers::pi / 4);
  layout.lineto(x + 150, 712.0);
  // The closing line runs from (x + 150, 712) to (x, 700), so the filled area is a wedge with a
  // bulging left side.
  layout.closePath();
  layout.fill();
}

constexpr void (*kShapes[])(CLayout&, double) = {square, circle, arrow, cloud, ink, highlight};

void drawShape(CLayout& layout, unsigned number) {
  layout.setStrokeColor(kRed);
  // Multiplying before dividing keeps the half in integer arithmetic, for a width of 1.5.
  layout.setLineWidth(3 * kFixedOne / 2);
  kShapes[number % std::size(kShapes)](layout, 50 + number % 1000 / 4.0);
}

MoxObj newAppearance(MoxDoc document, unsigned number) {
  CLayout layout;
  drawShape(layout, number);
  return layout.createStream(document);
}

const bench::Measurement all[] = {
    {"Appearance of a comment: write the content",
     [] {
       // The lambda keeps its own count, so successive runs go through all the shapes.
       return [number = 0u]() mutable {
         CLayout layout;
         drawShape(layout, number++);
         bench::keep(layout.getDesc());
       };
     }},
    {"Appearance of a comment: make it in a document that has 10,000",
     [] {
       constexpr unsigned kMany = 10'000;
       CPDDoc document;
       document.create();
       const MoxDoc objects = document.getMoxDoc();
       double bytes = 0;
       // Filling the document and printing the average size belong to the preparation and are not
       // timed. Each run then adds one more appearance to the 10,000.
       for (unsigned i = 0; i < kMany; ++i) bytes += Mox::streamLength(newAppearance(objects, i));
       std::printf("%-60s %8.1f bytes\n", "Appearance of a comment: size of its content", bytes / kMany);
       return [objects, number = 0u]() mutable { bench::keep(newAppearance(objects, number++)); };
     }},
};

}  // namespace
