// Parts of font dictionaries in PDF files.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/text/FontFaces.h"

namespace viewer {

// "ABCDEF+Arial": the mark tells readers that other subsets of the font are other fonts. Another one each time.
std::string subsetName(const std::string& fontName);

// Without the font's program. The flags are PDSysFontFlags.
QPDFObjectHandle newFontDescriptor(const FontFace& face, const std::string& name, uint32_t flags);

// "/FontFile2" and its like, and what the stream says of itself.
const char* programKey(const FontFace& face);
QPDFObjectHandle programDictionary(const FontFace& face, bool isCID);

QPDFObjectHandle number(double value);  // without decimals that say nothing

}  // namespace viewer
