// Makes parts of font dictionaries in PDF files.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/text/FontFaces.h"

namespace viewer {

// Answers a name such as "ABCDEF+Arial", another one each time: the mark tells readers that other subsets of the font
// are other fonts.
std::string subsetName(const std::string& fontName);

// Makes a descriptor without the font's program. The flags are PDSysFontFlags.
QPDFObjectHandle newFontDescriptor(const FontFace& face, const std::string& name, uint32_t flags);

// Answers "/FontFile2" or its like. The next function answers what the stream says of itself.
const char* programKey(const FontFace& face);
QPDFObjectHandle programDictionary(const FontFace& face, bool isCID);

QPDFObjectHandle number(double value);  // without decimals that say nothing

}  // namespace viewer
