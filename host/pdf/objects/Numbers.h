// Numbers in PDF objects, read and written the same way whatever the user's language.
#pragma once

#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>

namespace viewer {

// What qpdf has for this reads "0.5" as 0 where a comma is the decimal point.
double numberOf(QPDFObjectHandle object);                   // 0 for anything but a number
QPDFMatrix matrixIn(QPDFObjectHandle array);                // changes nothing when it is none
QPDFObjectHandle::Rectangle boxIn(QPDFObjectHandle array);  // empty when it is none
// Content of a page that draws the annotation's normal appearance, which has the given name among the page's forms.
std::string contentOfAppearance(QPDFObjectHandle annotation, const std::string& name, int pageRotation);

std::string realText(float value);  // reads back with the same value

}  // namespace viewer
