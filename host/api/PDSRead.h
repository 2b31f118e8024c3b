// Table "PDSRead": reading the structure tree.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSReadHFT = nullptr;

namespace PDSRead {

inline constexpr HostOperation<&gPDSReadHFT, 7, HSAtom(MoxObj element)> structureType{"structureType"};  // "P", "H1"
// Answers the innermost element; the null object when there is none.
inline constexpr HostOperation<&gPDSReadHFT, 1000, MoxObj(PDPage page, const HSFixedPoint* point)> elementAtPoint{
    "elementAtPoint"};
inline constexpr HostOperation<&gPDSReadHFT, 1005, int32_t(MoxObj element)> countKids{"countKids"};
// Answers what the kid is: "MC" for marked content, "OBJR" (the kid is then the object that it refers to),
// "StructElem", or kNoAtom. The page is a dictionary, or the null object.
inline constexpr HostOperation<&gPDSReadHFT, 1010, HSAtom(MoxObj element, int32_t index, MoxObj* kid, MoxObj* page)>
    elementKid{"elementKid"};
// The box is in user space. False when the page draws nothing for the kid.
inline constexpr HostOperation<&gPDSReadHFT, 1015, bool(MoxObj kid, PDPage page, HSFixedRect* box)> markedContentBox{
    "markedContentBox"};

}  // namespace PDSRead
