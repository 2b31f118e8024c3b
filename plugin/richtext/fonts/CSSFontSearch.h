// Finds fonts for descriptions among all that there are now. The font manager answers faster, from what it has learnt.
#pragma once

#include <vector>

#include "plugin/richtext/fonts/CSSFontData.h"

// True when the document has exactly what is described; the data then tell its name.
bool FontGetFromCSSFontProperties(MoxObj resources, CSSFontData& data);

// True when there is exactly that among the fonts of this machine or, if asked for, the built-in ones. Without it the
// best installed font is noted. An installed font comes into the document with CSSFontData::createFonts.
bool FontNewFromCSSFontProperties(CSSFontData& data, bool tryBase);

// Sees to it that the document has a font for each of them: what is described, or what comes closest.
void FontGetOrNewFromCSSFontProperties(MoxObj resources, std::vector<CSSFontData>& list);
