// The part of the graphics state that tells where things are painted.
#pragma once

#include <vector>

#include "host/content/Content.h"

namespace viewer::content {

struct Pen {
  double width = 1;
  bool hasMitres = true;
  double mitreLimit = 10;
  std::vector<double> dashes;
  double dashPhase = 0;
};

struct TextState {
  Object font = Object::newNull();
  double size = 0, characterSpacing = 0, wordSpacing = 0, scale = 1, leading = 0, rise = 0;
  int mode = 0;

  bool fills() const { return mode % 2 == 0; }
  bool strokes() const { return mode % 4 == 1 || mode % 4 == 2; }
  bool clips() const { return mode >= 4; }
};

struct GraphicsState {
  Matrix matrix;  // leads to the page's user space
  Box clip;       // in that space; nothing shows outside it
  Pen pen;
  TextState text;

  // Takes over what an operation changes of the matrix, the pen and the text; the resource is the one that it names.
  // The caller sees to the clip.
  void follow(const Operation& operation, const Object& resource);
};

}  // namespace viewer::content
