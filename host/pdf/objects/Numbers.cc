#include "host/pdf/objects/Numbers.h"

#include <locale.h>

#include <charconv>
#include <cmath>
#include <qpdf/QPDFAnnotationObjectHelper.hh>

namespace viewer {
namespace {

// While it lives, this thread has the numbers of files.
class PlainNumbers {
 public:
  PlainNumbers() : before_(uselocale(nullptr)), own_(newlocale(LC_NUMERIC_MASK, "C", duplocale(before_))) {
    uselocale(own_);
  }
  ~PlainNumbers() {
    uselocale(before_);
    freelocale(own_);
  }
  PlainNumbers(const PlainNumbers&) = delete;
  PlainNumbers& operator=(const PlainNumbers&) = delete;

 private:
  const locale_t before_, own_;
};

}  // namespace

double numberOf(QPDFObjectHandle object) {
  const auto type = object.getTypeCode();
  if (type == ::ot_integer) return double(object.getIntValue());
  if (type != ::ot_real) return 0;
  const std::string text = object.getRealValue();
  double value = 0;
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
  return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

}  // namespace viewer
