// Finds fonts for descriptions by going through all there are, once for a whole list.
//
// The font manager answers faster and knows more; warnings about embedding use this, since it also tells which of the
// fonts may not be embedded.
#pragma once

#include <vector>

#include "plugin/richtext/fonts/CSSFontData.h"

// True when there is exactly what is described: in the document; built in or installed.
bool FontGetFromCSSFontProperties(MoxObj resources, CSSFontData& data);

// Puts a font for each of them into the document.
void FontGetOrNewFromCSSFontProperties(MoxObj resources, std::vector<CSSFontData>& list);
