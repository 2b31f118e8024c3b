// Table "PDFEditRead": reading page contents as elements, and fonts of documents as fonts to write with.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

inline HFT gPDFEditReadHFT = nullptr;

namespace PDFEditRead {

// --- Content fonts: counted; the maker has one reference ---

// Raises for a dictionary that is no font.
inline constexpr HostOperation<&gPDFEditReadHFT, 1000, PDEFont(MoxObj dictionary)> contentFontFromObject{
    "contentFontFromObject"};
// Answers the dictionary of the font: in the document that it came from, else in a document of the host's own, from
// which it is to be copied.
inline constexpr HostOperation<&gPDFEditReadHFT, 1005, MoxObj(PDEFont font)> contentFontObject{"contentFontObject"};
inline constexpr HostOperation<&gPDFEditReadHFT, 1010,
                               void(PDEFont font, PDSysFontAttributes* attributes, int32_t size)>
    contentFontAttributes{"contentFontAttributes"};
inline constexpr HostOperation<&gPDFEditReadHFT, 1015, void(PDEFont font, OSFontProperties* properties, int32_t option)>
    contentFontProperties{"contentFontProperties"};
// True when the document brings the font's program along.
inline constexpr HostOperation<&gPDFEditReadHFT, 1020, bool(PDEFont font)> isContentFontEmbedded{
    "isContentFontEmbedded"};
inline constexpr HostOperation<&gPDFEditReadHFT, 1025, void(PDEFont font)> releaseContentFont{"releaseContentFont"};

}  // namespace PDFEditRead
