#include "host/pdf/objects/Numbers.h"

#include <charconv>
#include <cmath>

namespace viewer {

double numberOf(QPDFObjectHandle object) {
  const auto type = object.getTypeCode();
  if (type == ::ot_integer) return double(object.getIntValue());
  if (type != ::ot_real) return 0;
  const std::string text = object.getRealValue();  // not getNumericValue(): that reads "0.5" as 0 in German
  double value = 0;
  std::from_chars(text.data() + (text.starts_with('+') ? 1 : 0), text.data() + text.size(), value);
  return value;
}

std::string realText(float value) {
  if (!std::isfinite(value)) return "0";
  char text[60];
  return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

}  // namespace viewer
