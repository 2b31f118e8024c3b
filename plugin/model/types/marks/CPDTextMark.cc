/*
 * Reads, stores, draws and hit-tests the quads of a text mark. Reading goes through getQuads,
 * which brings the corners into one order, so the rest of the code can tell upper from lower and
 * left from right. Line marks derive the ends of their line from quadToPoints both for drawing and
 * for hit testing, so what is hit is what is seen. createAppearance walks the quads and leaves
 * each line to drawLine, which a subclass may replace.
 */
#include "plugin/model/types/marks/CPDTextMark.h"

#include <algorithm>
#include <cstdlib>
#include <numbers>
#include <vector>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/appearance/objects/MoxArrayQuads.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

// Some files list the corners in a circle, or the lower line first.
HSFixedQuad lineByLine(HSFixedQuad quad) {
  // Subtracting as double keeps corners far apart from overflowing the fixed type.
  const auto towards = [](HSFixedPoint from, HSFixedPoint to) {
    return CFPPoint{double(to.h) - from.h, double(to.v) - from.v};
  };
  const CFPPoint upper = towards(quad.topLeft, quad.topRight), lower = towards(quad.bottomLeft, quad.bottomRight);
  // A negative dot product means that the two edges run against each other, as when the corners go
  // round. With (0,10), (10,10), (10,0), (0,0) the upper edge is (10,0) and the lower (-10,0); the
  // swap makes (0,0) the lower left corner.
  if (upper.h * lower.h + upper.v * lower.v < 0) std::swap(quad.bottomLeft, quad.bottomRight);
  const CFPPoint upwards = towards(quad.bottomLeft, quad.topLeft);
  // A negative cross product means that the line called upper lies below the other, seen along the
  // text. This works for turned text too, but only once both edges run the same way, hence the
  // order of the two steps. A quad without area passes unchanged.
  if (upper.h * upwards.v - upper.v * upwards.h < 0) {
    std::swap(quad.topLeft, quad.bottomLeft);
    std::swap(quad.topRight, quad.bottomRight);
  }
  return quad;
}

// Part 0 gives the lower point, 1 the upper.
HSFixedPoint between(HSFixedPoint lower, HSFixedPoint upper, double part) {
  CFPPoint point = CFPPoint::fromFixed(lower);
  const CFPPoint end = CFPPoint::fromFixed(upper);
  return point.offset(part * (end.h - point.h), part * (end.v - point.v)).toFixedPoint();
}

}  // namespace

// --- What is marked ------------------------------------------------------------------------------------

void CPDTextMark::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(quads_K, [this] { return getQuads(); });
}

void CPDTextMark::setParams(CAgg& params) {
  CPDDrawnAnnot::setParams(params);
  if (CAgg* quads = given(params, quads_K)) setQuads(*quads);
}

FixedQuadVector CPDTextMark::getQuads(std::size_t most) const {
  FixedQuadVector quads;
  guarded([&] { quads = MoxArrayToFixedQuads(Mox::entryValue(getDictionary(), QuadPoints_K), most); });
  std::ranges::transform(quads, quads.begin(), &lineByLine);
  return quads;
}

void CPDTextMark::setQuads(CAgg& quads) {
  FixedQuadVector values;
  for (CAgg& quad : quads.toVector()) values.push_back(quad.toFixedQuad());
  // Comes before the comparison, so the mark is drawn anew even when the quads turn out to be the
  // same.
  setAppearanceDirty();
  if (values == getQuads()) return;
  const MoxObj array = MoxArrayFromFixedQuads(PDModel::objectStore(getDoc()), values);
  // Lives to the end of the function and so spans the write; the array is built before it.
  const CPDEntryChange change(getAnnot(), QuadPoints_K);
  Mox::putEntry(getDictionary(), QuadPoints_K, array);
}

HSFixedRect CPDTextMark::CAggVectorToBoundingFixedRect(CAgg& quads) {
  std::vector<HSFixedPoint> corners;
  for (CAgg& element : quads.toVector()) {
    const HSFixedQuad& quad = element.toFixedQuad();
    corners.insert(corners.end(), {quad.topLeft, quad.topRight, quad.bottomLeft, quad.bottomRight});
  }
  return calcBBox(corners);
}

HSFixedPoint CPDTextMark::getOwnHeelPoint() {
  // One quad is enough here, so no more are read.
  if (const FixedQuadVector quads = getQuads(1); !quads.empty()) return quads.front().topLeft;
  const HSFixedRect rect = getFixedRect();
  return {rect.left, rect.top};
}

HSFixed PDTextMarkPenWidth(const HSFixedQuad& quad) {
  // The sum of both differences equals the height for upright text and for text turned by a
  // quarter; at 45 degrees it is about 1.4 times as much. Text 16 points high gets a pen of 1
  // point. The differences need 64 bits, and the division cuts off, so less than 16 fixed units
  // give 0.
  const int64_t height =
      std::abs(int64_t{quad.topRight.v} - quad.bottomRight.v) + std::abs(int64_t{quad.topRight.h} - quad.bottomRight.h);
  return HFFixedSaturate(height / 16);
}

// --- Lines ---------------------------------------------------------------------------------------------

std::pair<HSFixedPoint, HSFixedPoint> CPDTextLineMark::quadToPoints(const HSFixedQuad& quad) const {
  // With 3/7, the height of a strike-out, a line in text 14 points high runs 6 points above the
  // lower edge. Both ends use the same part, so the line follows slanted quads.
  const double height = getLineHeight();
  return {between(quad.bottomLeft, quad.topLeft, height), between(quad.bottomRight, quad.topRight, height)};
}

HSFixed CPDTextLineMark::hitTest(HSFixedPoint point) {
  // Without quads this value is returned, which is as far away as can be.
  HSFixed distance = INT32_MAX;
  for (const HSFixedQuad& quad : getQuads()) {
    const auto [start, end] = quadToPoints(quad);
    distance = std::min(distance, HFLineToPointDistFixed(start, end, point));
  }
  return distance;
}

void CPDTextLineMark::drawLine(CLayout& layout, const HSFixedQuad& quad) {
  const auto [start, end] = quadToPoints(quad);
  layout.setStrokeColor(getStrokeColor());
  layout.setLineWidth(PDTextMarkPenWidth(quad));
  layout.moveto(start);
  layout.lineto(end);
  layout.stroke();
}

MoxObj CPDTextLineMark::createAppearance() {
  if (getStrokeColor().space == kColorNone) return {};
  CLayout layout;
  layout.setOpacities(getOpacity(), getOpacity());
  for (const HSFixedQuad& quad : getQuads()) {
    // Also keeps CPDSquiggly::drawLine from dividing by a width of 0.
    if (PDTextMarkPenWidth(quad) == 0) continue;
    drawLine(layout, quad);
    // The rectangle is that of a highlight of the same text.
    layout.updateBulgeto(quad.bottomLeft, quad.topLeft, 1.0 / 3, std::numbers::pi / 4);
    layout.updateBulgeto(quad.topRight, quad.bottomRight, 1.0 / 3, std::numbers::pi / 4);
  }
  return createForm(layout);
}
