/*
 * Places the text of a line and draws line and text together. `of` measures the text, sets up a
 * frame whose origin is the middle of the line and whose horizontal axis runs from start to end,
 * and then lets `place` choose the box. Drawing, hit tests and the quad read that box without
 * changing it. Points of the page enter the frame through `getOffset`, and results leave it
 * through `toPage_`.
 */
#include "plugin/model/types/lines/LineCaption.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/api/PDModel.h"
#include "plugin/appearance/layout/DrawLineEnding.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

constexpr double kRoomForEndings = 26;  // in line widths
constexpr double kStub = 20;            // the piece of line that carries an arrow from outside
constexpr double kClear = 3;            // from the leaders

void segment(CLayout& layout, double from, double to) {
  layout.moveto(from, 0.0);
  layout.lineto(to, 0.0);
  layout.stroke();
}

}  // namespace

// `of` reads neither leaderOffset nor points: the ends reach it as arguments. The list is static
// because an initializer_list merely refers to its array, which has to outlive the call.
std::initializer_list<HSAtom> LineCaption::properties() {
  static const std::initializer_list<HSAtom> kAll = {doCaption_K,    richContents_K, intent_K,       width_K,
                                                     leaderLength_K, leaderExtend_K, leaderOffset_K, capOffsetH_K,
                                                     capOffsetV_K,   captionStyle_K, points_K};
  return kAll;
}

// --- The text ------------------------------------------------------------------------------------------

ATSTextAttributesRec LineCaption::Text::attributes() const {
  // Measuring and drawing share these attributes, so the text takes the room that was measured for
  // it.
  return {.font = font.get(), .size = size, .alignment = 1, .isLabel = true};
}

// The text flows into a box of practically endless width, so its own line ends decide the extent,
// not the length of the line.
void LineCaption::Text::measure() {
  CLayout scratch;
  scratch.initComplexLayout(PDModel::objectStore(GetScratchPDDoc(true)));
  scratch.flowComplexRichText(runs, attributes(), {.left = 0, .top = INT32_MAX, .right = INT32_MAX, .bottom = 0},
                              false);
  const CFPRect extent = CFPRect::fromFixed(scratch.getComplexTextExtent());
  width = extent.width();
  height = extent.height();
}

// --- Its place -------------------------------------------------------------------------------------------

std::optional<LineCaption> LineCaption::of(const CAgg& params, const CFPPoint& start, const CFPPoint& end,
                                           int32_t pageRotation) {
  const CAgg& runs = params[richContents_K];
  if (!params[doCaption_K].toHSBool() || CPDAnnotImpl::textOfRuns(runs).isEmpty()) return {};
  LineCaption caption;
  const CAgg defaults = gCPDAnnotFactory->getDefaults(Line_K, params[intent_K].toHSAtom());
  caption.text_ = {.runs = runs,
                   .font = CAgg(FontGetBaseName(defaults[textFont_K].toHSAtom())).toCHSText(),
                   .size = toFixed(defaults[textSize_K].todouble())};
  caption.text_.measure();

  caption.length_ = start.distanceTo(end);
  const double length = caption.length_;
  // A line without length counts as running to the right, which avoids a division by zero. From
  // (0, 0) to (30, 40) the length is 50, the cosine 0.6, the sine 0.8 and the origin (15, 20).
  const double cosine = length > 0 ? (end.h - start.h) / length : 1, sine = length > 0 ? (end.v - start.v) / length : 0;
  caption.toPage_ = {cosine, sine, -sine, cosine, (start.h + end.h) / 2, (start.v + end.v) / 2};
  const double upright = pageRotation * std::numbers::pi / 180;
  // This is the cosine of the angle between the line and the reading direction. On an upright page
  // a line to the left gives -1 and is turned; a vertical one gives about 0, and the small
  // threshold keeps rounding from turning it.
  caption.turnsText_ = cosine * std::cos(upright) + sine * std::sin(upright) < -0.001;

  caption.lineWidth_ = params[width_K].todouble();
  caption.offset_ = {double(params[capOffsetH_K].toHSInt32()), double(params[capOffsetV_K].toHSInt32())};
  // Comes last, since `place` needs the measured text, the length, the pen, the offset and
  // `turnsText_`.
  caption.place({params[leaderLength_K].todouble(), params[leaderExtend_K].todouble()},
                params[captionStyle_K].toHSAtom() == Top_K);
  return caption;
}

void LineCaption::place(const LineLeaders& leaders, bool isOnTop) {
  const double halfWidth = text_.width / 2, halfHeight = text_.height / 2;
  const auto [h, v] = offset_;
  // An offset beyond half the size of the text clears the middle of the line: a text 10 high is
  // above from just over 5.
  isAbove_ = v > halfHeight;
  isBelow_ = v < -halfHeight;
  isRight_ = h > halfWidth;
  isLeft_ = h < -halfWidth;
  // With a pen of 2, a line of 200 has room for a text of up to 148.
  isTooWide_ = text_.width > length_ - kRoomForEndings * lineWidth_;

  // The leaders come from one side of the line, and their ends stand out on the other: there the text has room. Without
  // them it stands on the line as one reads it.
  const bool isOnRight = leaders.length < 0 || (leaders.length == 0 && turnsText_);
  const double side = isOnRight ? -1 : 1, extend = std::abs(leaders.extend);
  // With leaders of length 20 and extend 5 the text is beyond them above 8 or below -23.
  isBeyond_ = side * v > extend + kClear || -side * v > std::abs(leaders.length) + kClear;
  // A text in the line that fits counts as dragged even with a zero offset, so its box simply
  // follows `offset_`. One on top leaves its usual place only when it is clear sideways or beyond
  // the leaders.
  isDragged_ = (!isOnTop && !isTooWide_) || isRight_ || isLeft_ || isBeyond_;

  // For a height of 10, a pen of 1 and extend 5 the middle lies 12 from the line, against 5 for a
  // text that stands on it.
  const double besideLeaders = 2 * lineWidth_ + halfHeight + extend;
  const CFPPoint usual{0, side * (leaders.length < 0 || isTooWide_ ? besideLeaders : halfHeight)};
  const CFPPoint middle = isDragged_ ? offset_ : usual;
  box_ = {middle.v - halfHeight, middle.h - halfWidth, middle.h + halfWidth, middle.v + halfHeight};
}

// The margin is added before the turn, so the quad stays parallel to the line. Its corners are
// named as seen along the line, not on the page.
HSFixedQuad LineCaption::getQuad(double margin) const {
  const CFPRect box = CFPRect(box_).outset(margin, margin);
  const auto corner = [this](double h, double v) { return CFPPoint{h, v}.transform(toPage_).toFixedPoint(); };
  return {.topLeft = corner(box.left, box.top),
          .topRight = corner(box.right, box.top),
          .bottomLeft = corner(box.left, box.bottom),
          .bottomRight = corner(box.right, box.bottom)};
}

// `toPage_` is a turn and a shift, so its inverse takes off the shift and turns back. For the line
// from (0, 0) to (30, 40) the point (30, 40) becomes (25, 0), the right end.
CFPPoint LineCaption::getOffset(const CFPPoint& middle) const {
  const CFPMatrix& m = toPage_;
  return CFPPoint(middle).offset(-m.h, -m.v).transform({m.a, -m.b, -m.c, m.d});
}

bool LineCaption::contains(HSFixedPoint point) const { return box_.contains(getOffset(CFPPoint::fromFixed(point))); }

// --- Drawing -----------------------------------------------------------------------------------------------

void LineCaption::layOut(CLayout& layout, MoxDoc document, const LineEndings& endings) const {
  layout.gsave();
  layout.concatMatrix({.a = toFixed(toPage_.a),
                       .b = toFixed(toPage_.b),
                       .c = toFixed(toPage_.c),
                       .d = toFixed(toPage_.d),
                       .h = toFixed(toPage_.h),
                       .v = toFixed(toPage_.v)});
  if (isDragged_ && isAside()) layOutConnector(layout);
  layOutLine(layout, endings);
  layOutText(layout, document);
  layout.grestore();
}

void LineCaption::layOutText(CLayout& layout, MoxDoc document) const {
  const HSFixedRect box = box_.toFixedRect();
  layout.gsave();
  // A half turn about the middle of the box maps the box onto itself, so the text can flow into
  // the same rectangle.
  if (turnsText_)
    layout.concatMatrix({.a = -kFixedOne,
                         .b = 0,
                         .c = 0,
                         .d = -kFixedOne,
                         .h = toFixed(2 * box_.center().h),
                         .v = toFixed(2 * box_.center().v)});
  layout.initComplexLayout(document);
  layout.flowComplexRichText(text_.runs, text_.attributes(), box, false);
  layout.grestore();
  // All four corners count, as two opposite ones do not bound a box that lies aslant on the page.
  for (const HSFixed h : {box.left, box.right})
    for (const HSFixed v : {box.top, box.bottom}) layout.updateBBox(h, v, true);
}

// Leads from the line to a text that was dragged away: first across it, then along it, or the other way round.
void LineCaption::layOutConnector(CLayout& layout) const {
  const bool isAcross = isAbove_ || isBelow_, isAlong = isRight_ || isLeft_;
  const double end = std::copysign(length_ / 2, offset_.h);
  const double side = isRight_ ? box_.left : box_.right, edge = isAbove_ ? box_.bottom : box_.top;
  // From the middle straight across; a text that is also off to one side is then reached along its
  // own height.
  if (isAcross && (isBeyond_ || std::abs(offset_.h) < length_ / 2)) {
    layout.moveto(0.0, 0.0);
    layout.lineto(0.0, isAlong ? offset_.v : edge);
    if (isAlong) layout.lineto(side, offset_.v);
  } else if (isAcross && isAlong) {
    // Past the end but within reach of the leaders, the line is prolonged to the text's middle and
    // then turns to its edge.
    layout.moveto(end, 0.0);
    layout.lineto(offset_.h, 0.0);
    layout.lineto(offset_.h, edge);
  } else if (isAlong && std::abs(side) > length_ / 2) {
    layout.moveto(end, 0.0);
    layout.lineto(side, 0.0);
  } else {
    // The text touches the line or its prolongation would be empty, so nothing needs joining.
    return;
  }
  layout.stroke();
}

void LineCaption::layOutLine(CLayout& layout, const LineEndings& endings) const {
  const double left = -length_ / 2, right = length_ / 2;
  const double shortBegin = CPDLineBase::stopsShort(endings.begin) ? lineWidth_ : 0;
  const double shortEnd = CPDLineBase::stopsShort(endings.end) ? lineWidth_ : 0;
  // Equal arrows stand outside and get a stub each, with no line between them; other endings keep
  // the whole line.
  if (isTooWide_) {
    if (endings.begin != endings.end || !LineEndingStyleOf(endings.begin).isArrow())
      return segment(layout, left, right);
    segment(layout, left, left - kStub - lineWidth_ + shortBegin);
    segment(layout, right, right + kStub);
    return;
  }
  const double from = left + shortBegin, to = right - shortEnd;
  // A box that only touches the line, as a text standing on it does, leaves it unbroken.
  if (box_.bottom >= 0 || box_.top <= 0) return segment(layout, from, to);
  // The line is broken where the text lies on it.
  const double gap = lineWidth_ > 0 ? lineWidth_ : 1;
  // With a pen of 2, a line from -100 to 100 and a box from -20 to 20 leave pieces from -100 to
  // -22 and from 22 to 100.
  if (box_.left - gap > from) segment(layout, from, std::min(box_.left - gap, to));
  if (box_.right + gap < to) segment(layout, std::max(box_.right + gap, from), to);
}
