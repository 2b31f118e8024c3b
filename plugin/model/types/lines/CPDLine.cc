/*
 * Keeps a straight line in the entries of its annotation's dictionary and draws it from there.
 * getKeyPoints joins the two points with the leader values, and hit testing, the heel point and
 * layOut start from its result. The setters compare with what is stored and mark the appearance
 * dirty only on a difference; createAppearance later builds the form anew. The ghosts use the same
 * drawing helpers but take their values from the caller instead of the dictionary. PDLineInit
 * registers the factory and an observer that redraws captions, and PDLineTerm has to undo it.
 */
#include "plugin/model/types/lines/CPDLine.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

std::vector<HSFixedPoint> toFixedPoints(const CFPPoints& points) {
  std::vector<HSFixedPoint> fixed;
  for (const CFPPoint& point : points) fixed.push_back(point.toFixedPoint());
  return fixed;
}

// The points come as a copy, so that moving the leaders leaves the caller's key points alone. With
// a width of 2, a line from (0, 0) to (100, 0) and a start that stops short, layOutLine answers
// (2, 0) as the first point, and both points of the start leader move 2 to the right.
void layOutWithLeaders(CLayout& layout, LineKeyPoints points, const LineEndings& endings) {
  // The leaders stand where the line stops, so that arrow heads touch them.
  const CFPPoints drawn = CPDLineBase::layOutLine(layout, {points.start, points.end}, endings);
  for (CFPPoint* point : {&points.startTip, &points.startFoot})
    point->offset(drawn[0].h - points.start.h, drawn[0].v - points.start.v);
  for (CFPPoint* point : {&points.endTip, &points.endFoot})
    point->offset(drawn[1].h - points.end.h, drawn[1].v - points.end.v);
  points.layOutLeaders(layout);
}

}  // namespace

// Needs at least two points, as it reads both without asking; the factory sees to that. Further
// points reach the base class but not the stored line.
CPDLine::CPDLine(PDDoc document, const CFPPoints& points) : CPDLineBase(document, toFixedPoints(points), Line_K) {
  setLine({points[0], points[1]});
}

// --- Properties ------------------------------------------------------------------------------------------

CFPPoints CPDLine::getLine() const {
  // The result has two points or none: a single point counts as broken, and a third is dropped.
  // Callers therefore need to ask only whether it is empty.
  CFPPoints points = readPoints(Mox::entryValue(getDictionary(), L_K));
  points.resize(points.size() < 2 ? 0 : 2);
  return points;
}

void CPDLine::setLine(const CFPPoints& points) {
  if (points == getLine()) return;
  setAppearanceDirty();
  // Stands before the write and lives to the end of the method, so that the change of the entry
  // falls within its scope.
  const CPDEntryChange change(getAnnot(), L_K);
  Mox::putEntry(getDictionary(), L_K, newPointArray(PDModel::objectStore(getDoc()), points));
}

CPDLine::CaptionOffset CPDLine::getCaptionOffset() const {
  const CFPPoints offset = readPoints(Mox::entryValue(getDictionary(), CO_K));
  // The conversion cuts off fractions: an offset of 2.7 that another program has written reads as
  // 2. A missing entry is no offset.
  return offset.empty() ? CaptionOffset() : CaptionOffset{int32_t(offset[0].h), int32_t(offset[0].v)};
}

// The host's observers are not told of this change: it has always been so, and some count on it.
void CPDLine::setCaptionOffset(const CaptionOffset& offset) {
  if (offset == getCaptionOffset()) return;
  setAppearanceDirty();
  // No offset is stored as no entry, which getCaptionOffset reads back as zeros.
  if (offset == CaptionOffset()) return Mox::removeEntry(getDictionary(), CO_K);
  const MoxDoc store = PDModel::objectStore(getDoc());
  const MoxObj array = Mox::newArray(store, false, 2);
  Mox::putElement(array, 0, Mox::newInteger(store, false, offset.h));
  Mox::putElement(array, 1, Mox::newInteger(store, false, offset.v));
  Mox::putEntry(getDictionary(), CO_K, array);
}

void CPDLine::getParams(CPDParamsRequest& request) {
  CPDLineBase::getParams(request);
  request.fill(points_K, [this] {
    // Whoever asks for the points gets two even from a broken line, so that code which takes a
    // start and an end from them still works.
    const CFPPoints line = getLine();
    return toAgg(line.empty() ? CFPPoints(2) : line);
  });
  request.fill(doCaption_K, [this] { return getBool(Cap_K); });
  request.fill(leaderLength_K, [this] { return toDouble(getFixed(LL_K)); });
  request.fill(leaderExtend_K, [this] { return toDouble(getFixed(LLE_K)); });
  request.fill(leaderOffset_K, [this] { return toDouble(getFixed(LLO_K)); });
  request.fill(captionStyle_K, [this] { return getName(CP_K, Inline_K); });
  request.fill(capOffsetH_K, [this] { return getCaptionOffset().h; });
  request.fill(capOffsetV_K, [this] { return getCaptionOffset().v; });
}

void CPDLine::setParams(CAgg& params) {
  // The setters of single entries answer whether the value has changed; giving the same value
  // again causes no redrawing.
  const auto redraw = [this](bool changed) {
    if (changed) setAppearanceDirty();
  };
  if (CAgg* value = given(params, doCaption_K)) redraw(setBool(Cap_K, value->toHSBool()));
  // Must be read before the base class takes over the new rectangle, since fitLine needs both to
  // know how far to move and stretch.
  const CFPRect old = getRect();
  const bool fitsLine = given(params, rect_K) && !given(params, points_K);
  // The endings of a broken line go before the base class sets its parameters. In this order arrow
  // styles given in the same call survive.
  if (fitsLine && getLine().empty()) setArrowStyle({});
  CPDLineBase::setParams(params);

  if (fitsLine) fitLine(old);
  // Points given outright win over the rectangle. A list that does not come to two points is
  // passed over and the line stays as it was.
  if (const CAgg* value = given(params, points_K))
    if (const CFPPoints points = toPoints(*value); points.size() == 2) setLine(points);

  if (CAgg* value = given(params, leaderLength_K)) redraw(setFixed(LL_K, toFixed(value->todouble())));
  if (CAgg* value = given(params, leaderExtend_K)) redraw(setFixed(LLE_K, toFixed(value->todouble())));
  if (CAgg* value = given(params, leaderOffset_K)) redraw(setFixed(LLO_K, toFixed(value->todouble())));
  if (CAgg* value = given(params, captionStyle_K)) redraw(setName(CP_K, value->toHSAtom(), Inline_K));

  // Begins with the stored offset, so that a call with only one of the two directions keeps the
  // other. Both are then written at once.
  CaptionOffset offset = getCaptionOffset();
  if (CAgg* value = given(params, capOffsetH_K)) offset.h = value->toHSInt32();
  if (CAgg* value = given(params, capOffsetV_K)) offset.v = value->toHSInt32();
  setCaptionOffset(offset);
}

// A line that has lost its points begins anew, across the rectangle.
void CPDLine::fitLine(const CFPRect& old) {
  const CFPRect rect = getRect();
  CFPPoints line = getLine();
  if (line.empty()) {
    // The new line runs from the top left to the bottom right, 5 units inside. A rectangle from
    // (0, 0) to (100, 50) gives (5, 45) to (95, 5).
    const CFPRect inside = CFPRect(rect).inset(5, 5);
    line = {{inside.left, inside.top}, {inside.right, inside.bottom}};
  } else {
    fitPoints(line, old, rect);
  }
  setLine(line);
}

// --- Place -------------------------------------------------------------------------------------------------

LineKeyPoints CPDLine::keyPointsOf(const CAgg& params) {
  CFPPoints points = toPoints(params[points_K]);
  // Missing points are filled up and surplus ones dropped, so that reading two is always in range.
  // getKeyPoints does the same for a broken line.
  points.resize(2);
  return {points[0],
          points[1],
          {params[leaderLength_K].todouble(), params[leaderExtend_K].todouble(), params[leaderOffset_K].todouble()}};
}

LineKeyPoints CPDLine::getKeyPoints() const {
  CFPPoints line = getLine();
  line.resize(2);
  return {line[0], line[1], {toDouble(getFixed(LL_K)), toDouble(getFixed(LLE_K)), toDouble(getFixed(LLO_K))}};
}

// Empty when the line shows no caption. Otherwise it collects the properties through getParams, as
// other callers would see them, and places the text along the drawn line and not between the feet
// of the leaders.
std::optional<LineCaption> CPDLine::getCaption(const LineKeyPoints& points) {
  if (!getBool(Cap_K)) return {};
  CPDParamsRequest request(LineCaption::properties());
  getParams(request);
  return LineCaption::of(std::move(request).takeParams(), points.start, points.end, getPageRotation());
}

// Answers 0 anywhere on the caption. Elsewhere it takes the nearest of the line and its two
// leaders and subtracts half the border width: with a width of 4, a point 5 away answers 3, and
// one that is 1 away answers 0, never less.
HSFixed CPDLine::hitTest(HSFixedPoint fixedPoint) {
  const LineKeyPoints points = getKeyPoints();
  if (const std::optional<LineCaption> caption = getCaption(points); caption && caption->contains(fixedPoint)) return 0;
  const CFPPoint point = CFPPoint::fromFixed(fixedPoint);
  const double distance = std::min({HFLineToPointDist(points.start, points.end, point),
                                    HFLineToPointDist(points.startTip, points.from, point),
                                    HFLineToPointDist(points.endTip, points.to, point)});
  return std::max(0, HFFixedDifference(toFixed(distance), getBorder().width / 2));
}

HSFixedPoint CPDLine::getOwnHeelPoint() {
  const LineKeyPoints points = getKeyPoints();
  // Halfway along the line as drawn; with leaders this is not the middle between the points that
  // they start from.
  return CFPPoint{(points.start.h + points.end.h) / 2, (points.start.v + points.end.v) / 2}.toFixedPoint();
}

// --- Appearance ----------------------------------------------------------------------------------------------

MoxObj CPDLine::createAppearance() {
  // A line without its points gets the null object as its form, not a line of no length.
  if (getLine().empty()) return {};
  CLayout layout;
  layOut(layout, true);
  return inOpacity(createForm(layout), getBlendMode());
}

MoxObj CPDLine::generateBackground(const HSFixedRect* box, HSFixedRect* bounds) {
  CLayout layout;
  // A quarter of the annotation's own opacity: at 0.8 the background has 0.2.
  layout.setOpacities(getOpacity() / 4, getOpacity() / 4);
  layout.makeTransparencyGroup(false, false);
  layOut(layout, false);
  // Has to follow layOut, which sets a box of its own that would replace this one. The bounds are
  // read after that and so reflect the caller's box.
  if (box) layout.setBBox(*box);
  if (bounds) *bounds = layout.getAdjustedBBox();
  return layout.createStream(PDModel::objectStore(getDoc()));
}

void CPDLine::layOut(CLayout& layout, bool withCaption) {
  constexpr HSFixed kMargin = 5 * kFixedOne;
  const LineKeyPoints points = getKeyPoints();
  const AppearanceParams params = getAppearanceParams();
  params.apply(layout);
  // With a caption, the caption lays out the line around its text, so the endings have to be added
  // here. If the text is too wide, the arrow heads are flipped. The leaders stay at the key points
  // in this case, as no point is moved back.
  if (const std::optional<LineCaption> caption = withCaption ? getCaption(points) : std::nullopt) {
    caption->layOut(layout, PDModel::objectStore(getDoc()), params.endings);
    layOutEndings(layout, CFPPoints{points.start, points.end}, params.endings, caption->isTooWide());
    points.layOutLeaders(layout);
  } else {
    layOutWithLeaders(layout, points, params.endings);
  }
  HSFixedRect box = layout.getBBox();
  // A negative inset enlarges: a box from 0 to 100 becomes one from -5 to 105.
  HFFixedRectInset(box, -kMargin, -kMargin);
  layout.setBBox(box);
}

void CPDLine::layOutCreationGhost(CLayout& layout, const CommentLineProperties& properties, const CFPPoint& start,
                                  const CFPPoint& end) {
  // The defaults for the intent come first and each property that is given replaces its own.
  // kNoAtom means that an ending is not given, and one colour serves for both the stroke and the
  // endings.
  AppearanceParams params = getDefaultAppearanceParams(Line_K, properties.intent);
  if (properties.arrowBegin != kNoAtom) params.endings.begin = properties.arrowBegin;
  if (properties.arrowEnd != kNoAtom) params.endings.end = properties.arrowEnd;
  if (properties.shapeColor) params.stroke = params.fill = *properties.shapeColor;
  params.apply(layout);
  layOutWithLeaders(layout, {start, end, {properties.leaderLength, properties.leaderExtend, properties.leaderOffset}},
                    params.endings);
}

void CPDLine::layOutManipulationGhost(CLayout& layout, const LineKeyPoints& points, const LineEndings& endings,
                                      const HSFixedQuad* caption) {
  AppearanceParams params = getGhostAppearanceParams();
  params.fill = params.stroke;  // of arrow heads
  params.apply(layout);
  layOutWithLeaders(layout, points, endings);
  if (!caption) return;
  layout.moveto(caption->topLeft);
  for (const HSFixedPoint& corner : {caption->topRight, caption->bottomRight, caption->bottomLeft})
    layout.lineto(corner);
  layout.closePathStroke();
}

void CPDLine::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  // Works on a copy of the values, and the annotation stays as it is. Only the points are moved:
  // the leader values are measured from them and go along.
  CAgg params = getShownParams({arrowBegin_K, arrowEnd_K, leaderExtend_K, leaderLength_K, leaderOffset_K, points_K});
  CFPPoints points = toPoints(params[points_K]);
  offsetPoints(points, dx, dy);
  params[points_K] = toAgg(points);
  layOutManipulationGhost(layout, keyPointsOf(params), endingsOf(params));
}

// --- Registration -----------------------------------------------------------------------------------------------

namespace {

class CPDLineImplFactory : public CPDAnnotImplFactory {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom, PDDoc document, CAgg& params) override {
    CFPPoints points = toPoints(params[points_K]);
    // The constructor needs two points, so a line asked for without them starts with these.
    if (points.size() < 2) points = {{0, 0}, {100, 100}};
    auto annot = std::make_unique<CPDLine>(document, points);
    applyNewParams(*annot, params);
    return annot;
  }
  std::unique_ptr<CPDAnnotImpl> fromPDAnnot(HSAtom, PDAnnot annot) override { return std::make_unique<CPDLine>(annot); }
};

// Captions show the contents, which can change in a pop-up or by another program.
class CPDLineObserver : public CPDAnnotObserver {
 public:
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
    // The observer hears of all kinds of annotations, so those that are not lines have to be
    // sorted out first. Without a caption the contents do not show in the line, and a new
    // appearance would be wasted work.
    if (annot->getSubtype() != Line_K || (!change.has(contents_K) && !change.has(richContents_K))) return;
    if (annot->getParam(doCaption_K).toHSBool()) annot->invalAppearance();
  }
} lineObserver;

}  // namespace

// The factory must exist by now. It gets the bare address of the observer, which PDLineTerm has to
// take back.
void PDLineInit() {
  gCPDAnnotFactory->addImplFactory(Line_K, std::make_unique<CPDLineImplFactory>());
  gCPDAnnotFactory->addOmniObserver(&lineObserver);
}

void PDLineTerm() {
  gCPDAnnotFactory->removeOmniObserver(&lineObserver);
  gCPDAnnotFactory->removeImplFactory(Line_K);
}
