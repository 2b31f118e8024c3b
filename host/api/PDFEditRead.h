// Table "PDFEditRead": reading page contents as elements, and fonts of documents as fonts to write with.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

inline HFT gPDFEditReadHFT = nullptr;

namespace PDFEditRead {

// --- Content fonts: counted; the maker has one reference ---

// Raises for a dictionary that is no font.
HOST_OPERATION(gPDFEditReadHFT, 1000, contentFontFromObject, PDEFont(MoxObj dictionary));
// Answers the dictionary of the font: in the document that it came from, else in a document of the host's own, from
// which it is to be copied.
HOST_OPERATION(gPDFEditReadHFT, 1005, contentFontObject, MoxObj(PDEFont font));
HOST_OPERATION(gPDFEditReadHFT, 1010, contentFontAttributes,
               void(PDEFont font, PDSysFontAttributes* attributes, int32_t size));
HOST_OPERATION(gPDFEditReadHFT, 1015, contentFontProperties,
               void(PDEFont font, OSFontProperties* properties, int32_t option));
// True when the document brings the font's program along.
HOST_OPERATION(gPDFEditReadHFT, 1020, isContentFontEmbedded, bool(PDEFont font));
HOST_OPERATION(gPDFEditReadHFT, 1025, releaseContentFont, void(PDEFont font));

}  // namespace PDFEditRead
