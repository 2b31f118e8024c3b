// Numbers in PDF objects, read and written the same way whatever the user's language.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

namespace viewer {

double numberOf(QPDFObjectHandle object);  // 0 for anything but a number
std::string realText(float value);         // reads back with the same value

}  // namespace viewer
