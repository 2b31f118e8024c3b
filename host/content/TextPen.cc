/*
 * Moves a text object to its next line, counted from the start of the current line, not from where
 * the pen stopped.
 */
#include "host/content/TextPen.h"

namespace viewer::content {

void TextPen::moveToLine(const Operation& operation, const TextState& text) {
  const std::string& name = operation.name;
  const bool isStep = name == "Td" || name == "TD";
  line_ = name == "Tm"
              ? operation.matrix()
              : line_ * shiftBy(isStep ? Point{operation.number(0), operation.number(1)} : Point{0, -text.leading});
  pen_ = line_;
}

}  // namespace viewer::content
