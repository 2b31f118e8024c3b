// Numbers in PDF objects, read and written the same way whatever the user's language.
#pragma once

#include <locale.h>

#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>

namespace viewer {

// While an object of this class lives, its thread reads and writes numbers as files have them: for work of qpdf that
// places what it draws.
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

// qpdf's own function reads "0.5" as 0 where a comma is the decimal point, so these take its place.
double numberOf(QPDFObjectHandle object);                   // 0 for anything but a number
QPDFMatrix matrixIn(QPDFObjectHandle array);                // changes nothing when it is none
QPDFObjectHandle::Rectangle boxIn(QPDFObjectHandle array);  // empty when it is none
// Answers content of a page that draws the annotation's normal appearance, which has the given name among the page's
// forms.
std::string contentOfAppearance(QPDFObjectHandle annotation, const std::string& name, int pageRotation);

std::string realText(float value);  // reads back with the same value

}  // namespace viewer
