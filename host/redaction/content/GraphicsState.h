// As much of the graphics state as tells where things are painted, and with what.
#pragma once

#include <array>
#include <vector>

#include "host/redaction/content/Rewriting.h"
#include "host/redaction/geometry/Plane.h"

namespace viewer::removal {

struct Pen {
  double width = 1;
  bool hasMitres = true;
  double mitreLimit = 10;
  std::vector<double> dashes;
  double dashPhase = 0;
};

struct Paint {
  Object pattern = Object::newNull();
  bool hasLargeCell = false;
  Setting* setting = nullptr;
  bool choosesSpace = false;  // the setting is one like "rg", which a later "sc" may rely on
};

struct TextState {
  enum Part { kFont, kCharacterSpacing, kWordSpacing, kScale, kRise, kMode, kParts };

  Object font = Object::newNull();
  double size = 0, characterSpacing = 0, wordSpacing = 0, scale = 1, leading = 0, rise = 0;
  int mode = 0;
  std::array<Setting*, kParts> settings{};

  bool fills() const { return mode % 2 == 0; }
  bool strokes() const { return mode % 4 == 1 || mode % 4 == 2; }
  bool clips() const { return mode >= 4; }
};

struct GraphicsState {
  Matrix matrix;  // to the page's user space
  Box clip;       // there: nothing shows outside it
  Pen pen;
  Paint fill, stroke;
  TextState text;
};

// What became of something that is painted. Both are true when it was cut.
struct Fate {
  bool isLost = false, isKept = false;
};

}  // namespace viewer::removal
