// Styles as the declarations of a style sheet: /DS of annotations ("font:sans-serif 12pt"), and the style
// attributes of XHTML.
#pragma once

#include <string>
#include <string_view>

#include "host/text/RichText.h"

namespace viewer {

// Changes what the declarations speak of; relative sizes refer to the style as it was. Whatever makes no sense is
// ignored. A "font" declaration may name the family before the size.
void readDeclarations(std::string_view declarations, RunStyle& style);

// Writes all that the style says, so that readDeclarations makes the same of it again. Colours become RGB of 8 bits.
std::string declarationsOf(const RunStyle& style);

}  // namespace viewer
