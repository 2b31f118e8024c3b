/*
 * Stores the two endings of a line in one array and draws lines together with them. layOutLine
 * moves the ends back where an ending asks for it and hands the points to layOutChain, which
 * strokes the line first and then sets the endings on it. The stroke works on its own copy of the
 * points, so the endings stand at the points that layOutChain was given. The drawing width comes
 * from the layout, so the appearance has to be applied to it beforehand.
 */
#include "plugin/model/types/lines/CPDLineBase.h"

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/layout/DrawLineEnding.h"

namespace {

// Pulls the end of a segment back, if so much of it is there.
void shorten(CFPPoint& end, const CFPPoint& neighbor, double by) {
  // With a width of 2, the end (10, 0) beside (0, 0) moves to (8, 0). A segment no longer than the
  // width stays whole; otherwise it would turn round, and one of no length would divide by zero.
  const double length = end.distanceTo(neighbor);
  if (length > by) end.offset((neighbor.h - end.h) * by / length, (neighbor.v - end.v) * by / length);
}

double widthOf(const CLayout& layout) { return HavrSupport::fixedToDouble(layout.getLineWidth()); }

// The stroke ends where the legs of an arrow meet: further on it would blunt the tip.
void layOutStroke(CLayout& layout, CFPPoints points, const LineEndings& endings) {
  const auto isHead = [](HSAtom ending) { return LineEndingStyleOf(ending).isArrowHead(); };
  if (isHead(endings.begin)) shorten(points.front(), points[1], widthOf(layout));
  if (isHead(endings.end)) shorten(points.back(), points.end()[-2], widthOf(layout));
  const int32_t join = layout.getLineJoin();
  addLines(layout, points);
  layout.stroke();
  layout.setLineJoin(join);  // arrow heads are pointed
}

}  // namespace

bool CPDLineBase::stopsShort(HSAtom ending) { return ending != kNoAtom && backOffLineForArrowHead(ending); }

void CPDLineBase::getParams(CPDParamsRequest& request) {
  CPDFilledAnnot::getParams(request);
  // Spares the reading of the array when neither ending is wanted.
  if (!request.asksFor(arrowBegin_K) && !request.asksFor(arrowEnd_K)) return;
  const LineEndings endings = getArrowStyle();
  request.fill(arrowBegin_K, [&] { return endings.begin; });
  request.fill(arrowEnd_K, [&] { return endings.end; });
}

void CPDLineBase::setParams(CAgg& params) {
  CPDFilledAnnot::setParams(params);
  // Begins with the stored endings, so that giving one keeps the other. No atom is taken as None,
  // and setArrowStyle does nothing if both come out the same.
  LineEndings endings = getArrowStyle();
  const auto style = [](const CAgg& value) { return value.toHSAtom() == kNoAtom ? HSAtom(None_K) : value.toHSAtom(); };
  if (CAgg* begin = given(params, arrowBegin_K)) endings.begin = style(*begin);
  if (CAgg* end = given(params, arrowEnd_K)) endings.end = style(*end);
  setArrowStyle(endings);
}

LineEndings CPDLineBase::getArrowStyle() const {
  const MoxObj array = Mox::entryValue(getDictionary(), LE_K);
  if (Mox::objectType(array) != kMoxArray) return {};
  // A missing element or one that is not a name counts as None: an array with only OpenArrow gives
  // that at the start and nothing at the end.
  const auto name = [array](int32_t index) {
    const MoxObj style = index < Mox::arrayLength(array) ? Mox::elementValue(array, index) : MoxObj();
    return Mox::objectType(style) == kMoxName ? Mox::nameValue(style) : HSAtom(None_K);
  };
  return {name(0), name(1)};
}

void CPDLineBase::setArrowStyle(const LineEndings& endings) {
  if (endings == getArrowStyle()) return;
  setAppearanceDirty();
  const CPDEntryChange change(getAnnot(), LE_K);
  // The default endings are stored by leaving the entry out, and getArrowStyle answers them when
  // there is no array.
  if (endings == LineEndings()) return Mox::removeEntry(getDictionary(), LE_K);
  const MoxDoc store = PDModel::objectStore(getDoc());
  const MoxObj array = Mox::newArray(store, false, 2);
  Mox::putElement(array, 0, Mox::newName(store, false, endings.begin));
  Mox::putElement(array, 1, Mox::newName(store, false, endings.end));
  Mox::putEntry(getDictionary(), LE_K, array);
}

AppearanceParams CPDLineBase::getAppearanceParams() {
  AppearanceParams params = CPDFilledAnnot::getAppearanceParams();
  params.endings = getArrowStyle();
  return params;
}

// Solid also on a dashed line: in pieces nobody would know what they are.
void CPDLineBase::layOutEndings(CLayout& layout, std::span<const CFPPoint> points, const LineEndings& endings,
                                bool flip) {
  // Each ending is drawn with an empty dash, and the line's own is put back at the end for what
  // follows. The point next to an end gives the direction, so at least two points are needed.
  // Flipping applies to arrow heads alone.
  const _DashRec dash = layout.getDash();
  const auto draw = [&](const CFPPoint& at, const CFPPoint& neighbor, HSAtom style) {
    if (style == None_K || style == kNoAtom) return;
    layout.setDash({});
    DrawLineEnding(layout, at.toFixedPoint(), neighbor.toFixedPoint(), style,
                   flip && LineEndingStyleOf(style).isArrowHead());
  };
  draw(points.front(), points[1], endings.begin);
  draw(points.back(), points.end()[-2], endings.end);
  layout.setDash(dash);
}

// An arrow head that stops short is allowed for twice. With a width of 2 and an end at (100, 0),
// the head stands at (98, 0) and layOutStroke ends the stroke at (96, 0). The answer holds the
// first of these, for leaders to meet.
CFPPoints CPDLineBase::layOutLine(CLayout& layout, CFPPoints points, const LineEndings& endings) {
  if (points.size() < 2) return points;
  if (stopsShort(endings.begin)) shorten(points.front(), points[1], widthOf(layout));
  if (stopsShort(endings.end)) shorten(points.back(), points.end()[-2], widthOf(layout));
  layOutChain(layout, points, endings);
  return points;
}

void CPDLineBase::layOutChain(CLayout& layout, const CFPPoints& given, const LineEndings& endings) {
  if (given.size() < 2) return;
  // A repeated point would leave an ending without a direction: of A, A, B only A, B remain. If
  // all are the same, the given list is kept, because the code after this needs two points.
  const CFPPoints distinct = withoutRepeated(given), &points = distinct.size() > 1 ? distinct : given;
  layOutStroke(layout, points, endings);
  layOutEndings(layout, points, endings);
}
