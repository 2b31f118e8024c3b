// Finds a font for a description among those that a document has now. The font manager also makes one.
#pragma once

#include "plugin/richtext/fonts/CSSFontData.h"

// True when there is exactly what is described; the data then tell its name.
bool FontGetFromCSSFontProperties(MoxObj resources, CSSFontData& data);
