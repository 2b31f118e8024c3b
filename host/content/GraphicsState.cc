/*
 * Applies one operation to the matrix, the pen and the text state. follow() compares the name with
 * each operator in turn, and "gs" sets several values at once from a dictionary, in which a
 * missing key leaves the current value as it is.
 */
#include "host/content/GraphicsState.h"

#include <algorithm>
#include <tuple>

namespace viewer::content {
namespace {

void takeParameters(GraphicsState& state, const Object& parameters) {
  Pen& pen = state.pen;
  pen.width = numberEntry(parameters, "/LW", pen.width);
  // The fallback is 0 when there are mitres now and 1 when not, so comparing with 0 gives back the
  // current value if /LJ is missing.
  pen.hasMitres = numberEntry(parameters, "/LJ", !pen.hasMitres) == 0;
  pen.mitreLimit = numberEntry(parameters, "/ML", pen.mitreLimit);
  if (const std::vector<Object> dash = itemsOf(entry(parameters, "/D")); dash.size() == 2)
    std::tie(pen.dashes, pen.dashPhase) = std::pair(numbersOf(dash[0]), numberOf(dash[1]));
  if (const std::vector<Object> font = itemsOf(entry(parameters, "/Font")); font.size() == 2)
    std::tie(state.text.font, state.text.size) = std::pair(font[0], numberOf(font[1]));
}

}  // namespace

void GraphicsState::follow(const Operation& operation, const Object& resource) {
  const std::string& name = operation.name;
  const auto number = [&](size_t index) { return operation.number(index); };
  // The new matrix applies first and the earlier ones after it, so the order of the factors
  // matters.
  if (name == "cm") matrix = matrix * operation.matrix();
  if (name == "gs") takeParameters(*this, resource);

  if (name == "w") pen.width = number(0);
  if (name == "j") pen.hasMitres = number(0) == 0;
  if (name == "M") pen.mitreLimit = number(0);
  if (name == "d") std::tie(pen.dashes, pen.dashPhase) = std::pair(numbersOf(operation.object(0)), number(1));

  if (name == "Tf") std::tie(text.font, text.size) = std::pair(resource, number(1));
  if (name == "Tc") text.characterSpacing = number(0);
  if (name == "Tw") text.wordSpacing = number(0);
  if (name == "Tz") text.scale = number(0) / 100;
  if (name == "TL") text.leading = number(0);
  // A move down is negative: "0 -14 TD" sets a leading of 14.
  if (name == "TD") text.leading = -number(1);
  if (name == "Ts") text.rise = number(0);
  if (name == "Tr") text.mode = int(std::clamp(number(0), 0.0, 7.0));
  if (name == "\"") std::tie(text.wordSpacing, text.characterSpacing) = std::pair(number(0), number(1));
}

}  // namespace viewer::content
