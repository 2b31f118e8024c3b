// What a comment is drawn with: its own properties, those that new comments start with, or the thin blue line of a
// comment that is being dragged.
#pragma once

#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/types/shapes/CloudUtil.h"

struct LineEndings {  // such as arrow heads
  HSAtom begin = None_K, end = None_K;
  friend bool operator==(const LineEndings&, const LineEndings&) = default;
};

struct AppearanceParams {
  _s_BorderEffectRec borderEffect;
  _BorderRec border;
  PDColorValue fill, stroke;
  LineEndings endings;

  // The same parameters, but with the thinnest line when all they would draw is a border without width.
  AppearanceParams withSomeBorder() const;
  bool isVisible() const { return fill.space != kColorNone || stroke.space != kColorNone; }
  void apply(CLayout& layout) const;      // colours, line width and dashes
  void paintArea(CLayout& layout) const;  // the path as an area with a border; one without width is no border

  // The bumps of a cloudy border; none when the outline is plain. See CloudUtil.
  std::vector<FloatArc> cloudify(std::span<const CFPPoint> vertices) const;
  std::vector<FloatArc> cloudifyRect(const CFPRect& rect) const;
  std::vector<FloatArc> cloudifyEllipse(const CFPRect& measured, const CFPRect& drawn) const;
};

// The parameters that a new comment starts with. With the subtype itself as intent, they are those of the subtype.
AppearanceParams getDefaultAppearanceParams(HSAtom subtype, HSAtom intent);
AppearanceParams getGhostAppearanceParams();  // half a point wide, blue, without interior
