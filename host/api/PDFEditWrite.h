// Table "PDFEditWrite": changing page contents as elements, and fonts of this machine as fonts of documents.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

inline HFT gPDFEditWriteHFT = nullptr;

// Flags for new content fonts. Embedding a font that its licence protects raises.
enum PDEFontCreationFlags : uint32_t {
  kEmbedFont = 0x01,
  kSubsetLater = 0x02,  // completed by whoever knows the text
  kDoNotEmbedFont = 0x04,
  kWithToUnicode = 0x10,
  kOrdinaryFont = 0x80,        // set by all callers
  kAllowOpenTypeFont = 0x100,  // an OpenType program may go into the document as it is
};

namespace PDFEditWrite {

// The font keeps its own encoding.
HOST_OPERATION(gPDFEditWriteHFT, 1000, newContentFont, PDEFont(PDSysFont font, uint32_t flags));
// Raises system 3, number 0x55 when the files of a collection are missing. Without a name it gets that of the font.
HOST_OPERATION(gPDFEditWriteHFT, 1005, newContentFontEncoded,
               PDEFont(PDSysFont font, PDEEncoding encoding, HSAtom name, uint32_t flags));
// Adds to the font's dictionary all that readers need.
HOST_OPERATION(gPDFEditWriteHFT, 1010, completeContentFont, void(PDEFont font, int32_t flags));

// Takes "UniJIS-UCS2-H", "UniCNS-UTF16-H", "UniGB-UCS2-H", "UniKS-UCS2-H" or "Identity-H". Raises when this machine
// lacks it.
HOST_OPERATION(gPDFEditWriteHFT, 1050, encodingFromCMap, PDEEncoding(HSAtom name));
// Takes the names of 256 glyphs; null for codes without one. Without a base name the base is the font's own encoding.
HOST_OPERATION(gPDFEditWriteHFT, 1055, encodingFromTable, PDEEncoding(HSAtom baseName, const char* const* glyphNames));
HOST_OPERATION(gPDFEditWriteHFT, 1060, releaseEncoding, void(PDEEncoding encoding));
HOST_OPERATION(gPDFEditWriteHFT, 1065, pdfDocEncodingGlyphNames, const char* const*());

}  // namespace PDFEditWrite
