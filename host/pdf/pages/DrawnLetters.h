// Tells from how the letters of a page are drawn how it is written: which way up, how far askew, and which signs stand
// in columns.
#pragma once

#include <cmath>
#include <vector>

namespace viewer {

struct Vector {
  double x = 0, y = 0;
  double length() const { return std::hypot(x, y); }
  Vector operator+(Vector other) const { return {x + other.x, y + other.y}; }
  Vector operator-(Vector other) const { return {x - other.x, y - other.y}; }
  Vector operator*(double factor) const { return {x * factor, y * factor}; }
  double along(Vector other) const { return (x * other.x + y * other.y) / other.length(); }
};

struct DrawnLetter {
  int place;         // in the order of drawing
  Vector middle;     // on the page, whose y axis runs upwards
  Vector right, up;  // its own directions there, as long as the text is large
  bool isWide;       // as Chinese and Japanese signs are
  bool hangs;        // in vertical text
};

struct Writing {
  double turn = 0;           // the angle of most lines
  std::vector<int> hanging;  // the places of signs that hang, though they are drawn as if they were in a level line
  bool isLevel() const { return turn == 0 && hanging.empty(); }
};

Writing writingOf(std::vector<DrawnLetter> letters);

}  // namespace viewer
