/*
 * Keeps the table of line endings and draws them into a CLayout. DrawLineEnding looks the name up,
 * builds an Ending from the last two points of the line, and lets the shape in the style choose
 * the method that draws. Ending works out direction and size once, from those points and the
 * layout's line width, so the width has to be set before the call. Squares, circles and diamonds
 * stay upright whatever the direction, while arrows, butts and slashes turn with the line.
 */
#include "plugin/appearance/layout/DrawLineEnding.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "plugin/core/geometry/CFPPoint.h"
#include "resources/strings/properties.h"

namespace {

using Shape = LineEndingStyle::Shape;

constexpr LineEndingStyle kStyles[] = {
    {.name = None_K, .label = IDS_LINECAP_NONE, .shape = Shape::kNothing},
    {.name = OpenArrow_K, .label = IDS_LINECAP_OPENARROW, .shape = Shape::kArrow, .stopsShort = true},
    {.name = ClosedArrow_K,
     .label = IDS_LINECAP_CLOSEDARROW,
     .shape = Shape::kArrow,
     .stopsShort = true,
     .isClosed = true},
    {.name = ROpenArrow_K, .label = IDS_LINECAP_ROPENARROW, .shape = Shape::kArrow, .isReversed = true},
    {.name = RClosedArrow_K,
     .label = IDS_LINECAP_RCLOSEDARROW,
     .shape = Shape::kArrow,
     .isClosed = true,
     .isReversed = true},
    {.name = Butt_K, .label = IDS_LINECAP_BUTT, .shape = Shape::kButt},
    {.name = Diamond_K, .label = IDS_LINECAP_DIAMOND, .shape = Shape::kDiamond, .stopsShort = true},
    {.name = Circle_K, .label = IDS_LINECAP_CIRCLE, .shape = Shape::kCircle, .stopsShort = true},
    {.name = Square_K, .label = IDS_LINECAP_SQUARE, .shape = Shape::kSquare, .stopsShort = true},
    {.name = Slash_K, .label = IDS_LINECAP_SLASH, .shape = Shape::kSlash}};
// Kept out of the table, so it is not offered to people. It draws nothing, like None, but the line
// still stops short, as it does for most shapes.
constexpr LineEndingStyle kUnknown = {
    .name = None_K, .label = IDS_LINECAP_NONE, .shape = Shape::kNothing, .stopsShort = true};

// 30 degrees to each side, so the legs stand 60 degrees apart.
constexpr double kArrowAngle = std::numbers::pi / 6;  // between the line and each leg

class Ending {
 public:
  Ending(CLayout& layout, HSFixedPoint end, HSFixedPoint neighbor) : layout_(layout), end_(CFPPoint::fromFixed(end)) {
    const CFPPoint from = CFPPoint::fromFixed(neighbor);
    direction_ = std::atan2(end_.v - from.v, end_.h - from.h);  // 0 for a line without length
    const double width = double(layout.getLineWidth()) / kFixedOne;
    // Half the extent of the closed shapes. A line width of 2 gives 6, hence a square of 12 by 12;
    // a width of zero is sized like a width of 1, or the shape would vanish.
    size_ = width == 0 ? 3 : 3 * width;
  }

  void square() {
    layout_.rect(end_.h - size_, end_.v - size_, 2 * size_, 2 * size_);
    layout_.fillStroke();
  }
  void circle() {
    layout_.ellipse(end_.h - size_, end_.v - size_, 2 * size_, 2 * size_);
    layout_.fillStroke();
  }
  void diamond() {
    layout_.moveto(end_.h - size_, end_.v);
    layout_.linetoEx({{end_.h, end_.v + size_}, {end_.h + size_, end_.v}, {end_.h, end_.v - size_}});
    layout_.closePathFillStroke();
  }
  void arrow(bool isTurned, bool isClosed) {
    // Half a turn more makes the sine negative and swings the legs round, so the same steps below
    // draw an arrow that points back.
    const double angle = kArrowAngle + (isTurned ? std::numbers::pi : 0);
    // Pulls the arrow back as far as the joint of its legs reaches out, so that its tip lies on the end of the
    // line.
    const CFPPoint tip = from(end_, size_ / std::sin(angle) / 6, direction_);
    // With a width of 1 the size is 3 and the tip is pulled back by 3 / 0.5 / 6 = 1, which is how
    // far the mitre reaches. Each leg is 9 long. When turned, the tip moves 1 beyond the end
    // instead.
    moveTo(from(tip, 3 * size_, direction_ - angle));
    lineTo(tip);
    lineTo(from(tip, 3 * size_, direction_ + angle));
    isClosed ? layout_.closePathFillStroke() : layout_.stroke();
  }
  void bar(double angle, double halfLength) {  // across the line, through its end
    moveTo(from(end_, halfLength, direction_ + angle));
    // The negative distance gives the point on the other side of the end.
    lineTo(from(end_, -halfLength, direction_ + angle));
    layout_.stroke();
  }
  void butt() { bar(-std::numbers::pi / 2, size_); }
  // Leans 30 degrees from the perpendicular and is three times as long as the butt.
  void slash() { bar(-kArrowAngle - std::numbers::pi / 2, 3 * size_); }

 private:
  // The point that lies so far behind the start when one looks in that direction.
  static CFPPoint from(const CFPPoint& start, double distance, double angle) {
    return CFPPoint(start).offset(-distance * std::cos(angle), -distance * std::sin(angle));
  }
  void moveTo(const CFPPoint& point) { layout_.moveto(point.h, point.v); }
  void lineTo(const CFPPoint& point) { layout_.lineto(point.h, point.v); }

  CLayout& layout_;
  CFPPoint end_;
  double direction_, size_;
};

}  // namespace

std::span<const LineEndingStyle> LineEndingStyles() { return kStyles; }

const LineEndingStyle& LineEndingStyleOf(HSAtom name) {
  // The reference handed back is to a constant of this file, so it stays valid for the whole run.
  const auto found = std::ranges::find_if(kStyles, [name](const LineEndingStyle& one) { return one.name == name; });
  return found == std::end(kStyles) ? kUnknown : *found;
}

void DrawLineEnding(CLayout& layout, HSFixedPoint end, HSFixedPoint neighbor, HSAtom name, bool flip) {
  const LineEndingStyle& style = LineEndingStyleOf(name);
  Ending ending(layout, end, neighbor);
  switch (style.shape) {
    case Shape::kNothing:
      return;
    case Shape::kSquare:
      return ending.square();
    case Shape::kCircle:
      return ending.circle();
    case Shape::kDiamond:
      return ending.diamond();
    case Shape::kArrow:
      // Flipping a reversed arrow makes it point forward again, hence the comparison. Other shapes
      // take no notice of flip.
      return ending.arrow(flip != style.isReversed, style.isClosed);
    case Shape::kButt:
      return ending.butt();
    case Shape::kSlash:
      return ending.slash();
  }
}
