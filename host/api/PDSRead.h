// Table "PDSRead": reading the structure tree.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSReadHFT = nullptr;

namespace PDSRead {

HOST_OPERATION(gPDSReadHFT, 7, structureType, HSAtom(MoxObj element));  // "P", "H1"
// Answers the innermost element; the null object when there is none.
HOST_OPERATION(gPDSReadHFT, 1000, elementAtPoint, MoxObj(PDPage page, const HSFixedPoint* point));
HOST_OPERATION(gPDSReadHFT, 1005, countKids, int32_t(MoxObj element));
// Answers what the kid is: "MC" for marked content, "OBJR" (the kid is then the object that it refers to),
// "StructElem", or kNoAtom. The page is a dictionary, or the null object.
HOST_OPERATION(gPDSReadHFT, 1010, elementKid, HSAtom(MoxObj element, int32_t index, MoxObj* kid, MoxObj* page));
// The box is in user space. False when the page draws nothing for the kid.
HOST_OPERATION(gPDSReadHFT, 1015, markedContentBox, bool(MoxObj kid, PDPage page, HSFixedRect* box));

}  // namespace PDSRead
