/*
 * Keeps freehand strokes in /InkList, draws them as smooth curves and hit-tests them. getStrokes
 * and setStrokes convert between the dictionary and lists of points; changed properties and a
 * changed rectangle both go through setStrokes, which also has the mark drawn anew.
 * createAppearance sets up the pen and hands each stroke to layOutStroke. Hit tests measure to the
 * straight lines between the stored points, not to the fitted curve.
 */
#include "plugin/model/types/shapes/CPDInk.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/FitCurve.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constinit const CLazyAtom InkHighlight_K("InkHighlight");  // a marker pen, of other programs

constexpr std::size_t kMostFittedPoints = 500;  // fitting longer strokes takes too long
constexpr double kFitTolerance = 1;

// A stroke without length becomes a filled circle as wide as the pen: a pen of 4 at (10,10) fills
// the box from (8,8) to (12,12). Width and colour are read back from the layout, so they must have
// been set there before.
void layOutDot(CLayout& layout, const CFPPoint& point) {
  const double size = HavrSupport::fixedToDouble(layout.getLineWidth());
  layout.setFillColor(layout.getStrokeColor());
  layout.ellipse(point.h - size / 2, point.v - size / 2, size, size);
  layout.fill();
}

void layOutStroke(CLayout& layout, const CFPPoints& stroke) {
  // Counted before repeated points are dropped: 501 points are drawn as straight lines, 500 are
  // fitted.
  if (stroke.size() > kMostFittedPoints) {
    addLines(layout, stroke);
    return layout.stroke();
  }
  const CFPPoints points = withoutRepeated(stroke);
  // A pen that was pressed but not moved leaves one point after the repeats are gone, hence a dot;
  // an empty stroke draws nothing.
  if (points.size() < 2) return points.empty() ? void() : layOutDot(layout, points[0]);
  const std::vector<CFPPoint> curve = FitCurve(points, kFitTolerance);
  layout.moveto(curve[0].h, curve[0].v);
  // The curve comes in groups of four points: start, two control points, end. Only the first start
  // is moved to, as each later piece goes on from the end of the one before; 8 points give two
  // pieces. Writing i + 3 < size, not i < size - 3, avoids unsigned wraparound for short lists.
  for (std::size_t i = 0; i + 3 < curve.size(); i += 4)
    layout.curveto(curve[i + 1].h, curve[i + 1].v, curve[i + 2].h, curve[i + 2].v, curve[i + 3].h, curve[i + 3].v);
  layout.stroke();
}

}  // namespace

std::vector<CFPPoints> CPDInk::getStrokes() const {
  std::vector<CFPPoints> strokes;
  const MoxObj list = Mox::entryValue(getDictionary(), InkList_K);
  // A missing list, or an entry that is no array, counts as no strokes.
  const int32_t count = Mox::objectType(list) == kMoxArray ? Mox::arrayLength(list) : 0;
  for (int32_t i = 0; i < count; ++i) strokes.push_back(readPoints(Mox::elementValue(list, i)));
  return strokes;
}

// The host's observers are not told of this change: it has always been so, and some count on it.
void CPDInk::setStrokes(const std::vector<CFPPoints>& strokes) {
  const MoxDoc store = PDModel::objectStore(getDoc());
  const MoxObj list = Mox::newArray(store, false, int32_t(strokes.size()));
  // Putting each element at the current length appends it, so the strokes keep their order.
  for (const CFPPoints& stroke : strokes) Mox::putElement(list, Mox::arrayLength(list), newPointArray(store, stroke));
  Mox::putEntry(getDictionary(), InkList_K, list);
  setAppearanceDirty();
}

void CPDInk::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(gestures_K, [this] {
    CAgg::Vector gestures;
    for (const CFPPoints& stroke : getStrokes()) gestures.push_back(toAgg(stroke));
    return gestures;
  });
}

void CPDInk::setParams(CAgg& params) {
  CPDDrawnAnnot::setParams(params);
  CAgg* const gestures = given(params, gestures_K);
  // Without the property the strokes stay; an empty vector, by contrast, removes them all.
  if (!gestures) return;
  std::vector<CFPPoints> strokes;
  for (const CAgg& stroke : gestures->toVector()) strokes.push_back(toPoints(stroke));
  setStrokes(strokes);
}

MoxObj CPDInk::createAppearance() {
  const PDColorValue color = getStrokeColor();
  if (color.space == kColorNone) return {};
  const _BorderRec border = getBorder();
  CLayout layout;
  // Colour and width have to be set before the strokes, because layOutDot takes them from the
  // layout.
  layout.setStrokeColor(color);
  layout.setLineJoin(kRoundJoin);
  layout.setLineWidth(border.width);
  layout.setDash(border.dash);
  for (const CFPPoints& stroke : getStrokes()) layOutStroke(layout, stroke);
  // The intent of a marker pen overrides the mark's own blend mode, so the text beneath shows
  // through.
  return inOpacity(createForm(layout), getIntent() == InkHighlight_K ? HSAtom(Multiply_K) : getBlendMode());
}

bool CPDInk::setRect(CFPRect inner, const CFPRect* outer) {
  // Rectangle and strokes are read before anything is written, because fitPoints maps from the old
  // rectangle to the new one. If a box from 0 to 10 becomes one from 0 to 20, a point at 5 goes to
  // 10.
  const CFPRect old = getRect();
  std::vector<CFPPoints> strokes = getStrokes();
  // False tells the caller that nothing was changed; this includes a mark without strokes.
  if (inner.normalize() == old || strokes.empty()) return false;
  for (CFPPoints& stroke : strokes) fitPoints(stroke, old, inner);
  setStrokes(strokes);
  return CPDDrawnAnnot::setRect(inner, outer);
}

HSFixed CPDInk::hitTest(HSFixedPoint fixedPoint) {
  const CFPPoint point = CFPPoint::fromFixed(fixedPoint);
  // Stays this large when there are no strokes, so the mark is missed.
  double distance = HavrSupport::fixedToDouble(INT32_MAX);
  for (const CFPPoints& stroke : getStrokes())
    for (std::size_t i = 0; i < stroke.size(); ++i)  // a dot is a line to itself
      distance = std::min(distance, HFLineToPointDist(stroke[i > 0 ? i - 1 : 0], stroke[i], point));
  // Measured from the edge of the line, not its middle: with a pen of 4, a point 5 away gives 3,
  // and one 1 away gives 0.
  return std::max(0, HFFixedDifference(HavrSupport::doubleToFixed(distance), getBorder().width / 2));
}

HSFixedPoint CPDInk::getOwnHeelPoint() {
  const MoxObj list = Mox::entryValue(getDictionary(), InkList_K);
  if (Mox::objectType(list) != kMoxArray || Mox::arrayLength(list) == 0) return {};
  // Reads a single point, since only the start of the first stroke is wanted. Without one the
  // result is the origin.
  const CFPPoints first = readPoints(Mox::elementValue(list, 0), 1);
  return first.empty() ? HSFixedPoint() : first[0].toFixedPoint();
}

void CPDInk::layOutManipulationGhost(CLayout& layout, std::span<const CFPPoint> points) {
  getGhostAppearanceParams().apply(layout);
  if (points.empty()) return;
  addLines(layout, points);
  layout.stroke();
}

// One line through all strokes, which makes the ghost easy to follow.
void CPDInk::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  CFPPoints points;
  CAgg params = getShownParams({gestures_K});
  for (const CAgg& stroke : params[gestures_K].toVector())
    std::ranges::copy(toPoints(stroke), std::back_inserter(points));
  // Moves the collected copies only; the strokes in the dictionary stay where they are.
  offsetPoints(points, dx, dy);
  layOutManipulationGhost(layout, points);
}

void PDInkInit() { gCPDAnnotFactory->addImplFactory(Ink_K, std::make_unique<CPDAnnotImplFactoryOf<CPDInk>>()); }
void PDInkTerm() { gCPDAnnotFactory->removeImplFactory(Ink_K); }
