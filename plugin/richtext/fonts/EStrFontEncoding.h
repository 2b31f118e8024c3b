// Texts in the codes of a PDF font, as content streams and form fields hold them, and back.
//
// Bytes in a font's own encoding are labelled EStrEncoding::host, although nobody but the font can read them: they
// belong into a content stream, not into a CEStr.
//
// Nothing in Marqel calls these: CLayout::showUnicode writes text in the codes of its font.
#pragma once

#include "plugin/core/text/EStr.h"

EStrEncoding EStrGetPDFontEncoding(PDFont font);  // host, pdfDoc or utf16
// Characters that the font lacks become bullets, or question marks where the host converts.
EStr EStrSetEncodingWithPDFont(EStr text, PDFont font);
EStr EStrSetEncodingToUCSFromPDFont(EStr text, PDFont font);
