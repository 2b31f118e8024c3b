// The arrow heads and other shapes at the ends of lines.
#pragma once

#include <span>

#include "host/api/HostTypes.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/CLazyAtom.h"
#include "resources/StrIDS.h"

// What the program knows of an ending, by its name in /LE.
struct LineEndingStyle {
  enum class Shape { kNothing, kSquare, kCircle, kDiamond, kArrow, kButt, kSlash };

  const CLazyAtom& name;
  StrIDS label;  // as people read it
  Shape shape;
  bool stopsShort = false;  // the line ends a line width earlier, since the shape reaches out
  bool isClosed = false;    // an arrow that is filled
  bool isReversed = false;  // an arrow that points back along its line

  bool isArrow() const { return shape == Shape::kArrow; }
  // An arrow that points where the line ends. When a caption needs its room, it comes from outside and is turned.
  bool isArrowHead() const { return isArrow() && !isReversed; }
};

// All endings, in the order in which people are offered them.
std::span<const LineEndingStyle> LineEndingStyles();
// An ending of another program, whose name is unknown, draws nothing.
const LineEndingStyle& LineEndingStyleOf(HSAtom name);

// Draws the shape at `end` of a line that comes from `neighbor`, in the size of the line width. Flipped arrows point
// the other way.
void DrawLineEnding(CLayout& layout, HSFixedPoint end, HSFixedPoint neighbor, HSAtom style, bool flip = false);
