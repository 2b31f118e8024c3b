// Draws the value of a text field with the viewer's own text layout, so that a name in any script shows.
#pragma once

#include <string>

#include "host/pdf/documents/Documents.h"

namespace viewer {

// Sets the text in the font, colour and alignment of the field, smaller where it would not fit, with the glyphs
// embedded.
void setFieldText(Document& document, QPDFObjectHandle field, const std::string& utf8);

}  // namespace viewer
