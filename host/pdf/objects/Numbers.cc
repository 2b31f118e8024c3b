/*
 * Reads and writes numbers independently of the locale: from_chars() and to_chars() know none, and
 * around work of qpdf a PlainNumbers lives until the result is made.
 */
#include "host/pdf/objects/Numbers.h"

#include <charconv>
#include <cmath>
#include <qpdf/QPDFAnnotationObjectHelper.hh>

namespace viewer {
double numberOf(QPDFObjectHandle object) {
  const auto type = object.getTypeCode();
  if (type == ::ot_integer) return double(object.getIntValue());
  if (type != ::ot_real) return 0;
  const std::string text = object.getRealValue();
  double value = 0;
  // from_chars() takes no plus sign, so "+0.5" is read from the 0 on. Unreadable text leaves 0.
  std::from_chars(text.data() + (text.starts_with('+') ? 1 : 0), text.data() + text.size(), value);
  return value;
}

QPDFMatrix matrixIn(QPDFObjectHandle array) {
  const PlainNumbers plain;
  return array.isMatrix() ? QPDFMatrix(array.getArrayAsMatrix()) : QPDFMatrix();
}

QPDFObjectHandle::Rectangle boxIn(QPDFObjectHandle array) {
  const PlainNumbers plain;
  return array.getArrayAsRectangle();
}

std::string contentOfAppearance(QPDFObjectHandle annotation, const std::string& name, int pageRotation) {
  const PlainNumbers plain;
  return QPDFAnnotationObjectHelper(annotation).getPageContentForAppearance(name, pageRotation);
}

std::string realText(float value) {
  if (!std::isfinite(value)) return "0";
  char text[60];
  // PDF knows no exponents, so 1e-7 becomes "0.0000001".
  return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

}  // namespace viewer
