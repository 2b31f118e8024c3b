// Table "OCR", of a plug-in that finds the text in pictures of pages. Optional: null where there is no such plug-in.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gOCRLibraryHFT = nullptr;

namespace OCR {

// Somebody has tried to mark text on the page, and found none.
HOST_OPERATION(gOCRLibraryHFT, 5, recognisePage, void(PDPage page));

}  // namespace OCR
