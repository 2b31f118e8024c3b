/*
 * Finds a way for the line of a callout from its start to the text box, and shifts the box when
 * there is none. A routed line has its knee straight out from the middle of a side;
 * isCalloutLineWellBehaved judges it after turning the picture so that the line comes from the
 * left. calculateCalloutLineForTextBox changes the line only, whereas bumpCalloutTextBox moves the
 * box first and then routes the line anew. The caller's structs carry the state between these
 * steps.
 */
#include "plugin/model/types/freetext/CPDFreeTextCallout.h"

#include <cmath>

#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/model/types/shapes/ShapeTools.h"

namespace {

using Side = PDFreeTextCalloutLineAttachmentType;

// The order settles ties in sideForBump: the bottom goes before the top and the left before the
// right.
constexpr Side kSides[] = {Side::kBottom, Side::kLeft, Side::kRight, Side::kTop};
constexpr double kSamePlace = 0.001;
constexpr double kKneeDistance = 12;  // from the box
constexpr double kClearance = 9;      // between the box and a line that passes it
constexpr double kGap = 24;           // between the start and a box that gave way
constexpr double kNewWidth = 108;

// The point that lies so far outside the middle of a side.
CFPPoint outside(const CFPRect& box, Side side, double distance) {
  const CFPPoint center = box.center();
  switch (side) {
    case Side::kBottom:
      return {center.h, box.bottom - distance};
    case Side::kLeft:
      return {box.left - distance, center.v};
    case Side::kRight:
      return {box.right + distance, center.v};
    default:
      return {center.h, box.top + distance};
  }
}

CalloutLine lineTo(const CFPRect& box, Side side, const CFPPoint& start) {
  return {start, outside(box, side, kKneeDistance), outside(box, side, 0)};
}

// The box is grown by 9 and the end put on the grown side. The knee stays 12 from the real box,
// thus 3 before the grown one, so the line has to pass the corners with that clearance.
bool isFree(const CFPRect& box, Side side, const CFPPoint& start) {
  const CalloutLine line{start, outside(box, side, kKneeDistance), outside(box, side, kClearance)};
  return isCalloutLineWellBehaved(line, CFPRect(box).outset(kClearance, kClearance));
}

// Compares the first legs only, since the last one is equally long in all lines from lineTo. The
// answer refers to an argument, so it must be copied before temporaries die.
const CalloutLine& shorter(const CalloutLine& a, const CalloutLine& b) {
  return a.knee.distanceTo(a.start) < b.knee.distanceTo(b.start) ? a : b;
}

// How many quarter turns make that side the left one.
int turnToLeft(Side side) {
  return side == Side::kTop ? 90 : side == Side::kRight ? 180 : side == Side::kBottom ? 270 : 0;
}

void putOnSide(CFPPoint& end, const CFPRect& box) {
  const Side side = getCalloutLineAttachmentType(end, box);
  if (side == Side::kLeft) end.h = box.left;
  if (side == Side::kRight) end.h = box.right;
  if (side == Side::kBottom) end.v = box.bottom;
  if (side == Side::kTop) end.v = box.top;
}

// Moves the box so that this side lies beside the start, and faces it.
CFPRect besideStart(CFPRect box, Side side, const CFPPoint& start) {
  switch (side) {
    case Side::kBottom:
      return box.offset(0, start.v + kGap - box.bottom);
    case Side::kLeft:
      // With the start at h = 200 the left side goes to 224, and the knee then comes to 212,
      // halfway between.
      return box.offset(start.h + kGap - box.left, 0);
    case Side::kRight:
      return box.offset(start.h - kGap - box.right, 0);
    default:
      return box.offset(0, start.v - kGap - box.top);
  }
}

// The side where the line will end: its present one if there is room, else one where the box goes away
// lengthwise.
Side sideForBump(const CFPRect& box, const CalloutLine& line, const CFPRect& page) {
  const auto fits = [&](Side side) { return page.contains(besideStart(box, side, line.start)); };
  const Side present = getCalloutLineAttachmentType(line.end, box);
  if (present != Side::kNone && fits(present)) return present;

  const auto length = [&box](Side side) {
    return side == Side::kBottom || side == Side::kTop ? box.height() : box.width();
  };
  Side best = Side::kNone;
  const auto takeLongest = [&](auto isAllowed) {
    for (const Side side : kSides)
      if (isAllowed(side) && (best == Side::kNone || length(side) > length(best))) best = side;
  };
  takeLongest(fits);
  // No place fits on the page, so only length counts: a box 108 wide and 30 high gets its left
  // side. The caller moves it onto the page afterwards.
  if (best == Side::kNone) takeLongest([](Side) { return true; });
  return best;
}

}  // namespace

CalloutLine& CalloutLine::offset(double dh, double dv) {
  for (CFPPoint* point : {&start, &knee, &end}) point->offset(dh, dv);
  return *this;
}

Side getCalloutLineAttachmentType(const CFPPoint& point, const CFPRect& box) {
  if (box.pointLiesOnBottomSide(point, kSamePlace)) return Side::kBottom;
  if (box.pointLiesOnLeftSide(point, kSamePlace)) return Side::kLeft;
  if (box.pointLiesOnRightSide(point, kSamePlace)) return Side::kRight;
  if (box.pointLiesOnTopSide(point, kSamePlace)) return Side::kTop;
  return Side::kNone;
}

bool isCalloutLineWellBehaved(const CalloutLine& line, const CFPRect& box) {
  const Side side = getCalloutLineAttachmentType(line.end, box);
  if (line.end == line.start || line.knee == line.start || side == Side::kNone) return false;
  // From here on the line comes to the box from the left.
  const int turn = turnToLeft(side);
  const CFPPoint start = CFPPoint(line.start).quickRotate(turn), knee = CFPPoint(line.knee).quickRotate(turn),
                 end = CFPPoint(line.end).quickRotate(turn);
  if (std::abs(knee.v - end.v) > kSamePlace || knee.h > end.h) return false;

  const double toSide = end.h - knee.h, toStart = start.h - knee.h;
  if (toStart < toSide) return true;
  if (toSide <= 0) return false;
  // The start lies beyond the side: seen from the knee, it has to be above or below all of it.
  const CFPRect turned = CFPRect(box).rotate(turn);
  // toStart is at least toSide here, so above zero. With the knee at (-12, 15) and a side from 0
  // to 30 the limits are -1.25 and 1.25: a start at (50, 100) gives 85/62, about 1.37, and passes
  // above; one at (50, 60) gives about 0.73 and would cross the box.
  const double slope = (start.v - knee.v) / toStart;
  return slope < (turned.bottom - knee.v) / toSide || slope > (turned.top - knee.v) / toSide;
}

bool calculateCalloutLineForTextBox(CalloutLine& line, const CFPRect& box, bool reroute) {
  if (!reroute) {
    // Works on a copy, so that a failed attempt leaves the line as it was. The knee moves with the
    // end, which keeps the direction of the last leg.
    CalloutLine kept = line;
    putOnSide(kept.end, box);
    kept.knee.offset(kept.end.h - line.end.h, kept.end.v - line.end.v);
    if (isCalloutLineWellBehaved(kept, box)) {
      line = kept;
      return true;
    }
  }
  const CFPPoint start = line.start;
  // Left and right come first; bottom and top are tried only when neither of those is free.
  constexpr Side kPairs[][2] = {{Side::kLeft, Side::kRight}, {Side::kBottom, Side::kTop}};
  for (const auto& [first, second] : kPairs) {
    const bool firstIsFree = isFree(box, first, start), secondIsFree = isFree(box, second, start);
    if (!firstIsFree && !secondIsFree) continue;
    line = !secondIsFree  ? lineTo(box, first, start)
           : !firstIsFree ? lineTo(box, second, start)
                          : shorter(lineTo(box, first, start), lineTo(box, second, start));
    return true;
  }
  line = shorter(lineTo(box, Side::kLeft, start), lineTo(box, Side::kRight, start));
  return false;
}

void bumpCalloutTextBox(PDFreeTextCallout& callout, PDPage page) {
  auto& [line, box, rotation] = callout;
  if (isCalloutLineWellBehaved(line, box)) return;
  // The order matters: the side is chosen for the old box, moveOntoPage may shift the box once
  // more, and only then is its place final for the line.
  box = besideStart(box, sideForBump(box, line, cropBoxOf(page)), line.start);
  moveOntoPage(page, box);
  calculateCalloutLineForTextBox(line, box, true);
}

PDFreeTextCallout calculateCalloutForTextMidPoint(PDPage page, const CFPPoint& start, const CFPPoint& middle) {
  const CAgg defaults = gCPDAnnotFactory->getDefaults(FreeText_K, FreeTextCallout_K);
  const ATSFontMetricsInfo font = CPDFreeText::getDefaultFontMetrics(PDModel::pageDocument(page), defaults);
  // Two border widths above the line of text and two below, as in PDFreeTextGetCtrlMargins: a line
  // of 14 with a border of 1 gives 18.
  const double height = HavrSupport::fixedToDouble(font.lineHeight) + 4 * defaults[width_K].todouble();

  // Only the start counts, since rerouting sets knee and end. The box is centred on zero, so that
  // turning it does not shift its middle.
  PDFreeTextCallout callout{.line = {start, start, start},
                            .box = CFPRect().outset(kNewWidth / 2, height / 2),
                            .rotation = int16_t(PDModel::pageRotation(page))};
  callout.box.rotate(callout.rotation).offset(middle.h, middle.v);
  moveOntoPage(page, callout.box);
  calculateCalloutLineForTextBox(callout.line, callout.box, true);
  return callout;
}
