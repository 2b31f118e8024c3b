// Knows where the next glyph of a text object stands, in its user space.
#pragma once

#include "host/content/FontMeasures.h"
#include "host/content/GraphicsState.h"

namespace viewer::content {

class TextPen {
 public:
  const Matrix& place() const { return pen_; }
  // The matrix leads from the space of a glyph of size 1.
  Matrix glyphMatrix(const TextState& text) const {
    return pen_ * Matrix(text.size * text.scale, 0, 0, text.size, 0, text.rise);
  }

  void begin() { pen_ = line_ = Matrix(); }
  // Follows an operation that moves to a line, also one that then shows text there. The state has followed it already.
  void moveToLine(const Operation& operation, const TextState& text);

  // Follows an operation that shows text: tells of each number between its strings, and of each code while the pen is
  // in front of it.
  template <class OnGap, class OnCode>
  void show(const Operation& operation, const TextState& text, FontMeasures& font, OnGap onGap, OnCode onCode) {
    for (Object& item : itemsOf(operation.operands.back().object)) {
      if (item.isNumber()) {
        advance(-numberOf(item) / 1000 * text.size, text, font);
        onGap(numberOf(item));
        continue;
      }
      const std::string bytes = item.getStringValue();
      for (std::string_view rest = bytes; !rest.empty();) {
        const std::string_view code = rest.substr(0, font.lengthOfCode(rest));
        rest.remove_prefix(code.size());
        const double distance =
            font.measuresOf(code).advance * text.size + text.characterSpacing + (code == " " ? text.wordSpacing : 0);
        onCode(code, distance);
        advance(distance, text, font);
      }
    }
  }

 private:
  void advance(double distance, const TextState& text, const FontMeasures& font) {
    pen_ = pen_ * shiftBy(font.isVertical() ? Point{0, distance} : Point{distance * text.scale, 0});
  }

  Matrix pen_, line_;
};

}  // namespace viewer::content
