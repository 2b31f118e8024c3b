// Brings two versions of a cabinet together that began as one: several viewers of a person change the same settings.
#pragma once

#include "host/core/cabinets/Cabinets.h"

namespace viewer {

// Puts into `mine` what has changed from `base` to `theirs`: entries that were added, changed or removed, and so on in
// the cabinets within. What was changed on both sides stays as it is in `mine`.
//
// Cabinets within stay where they are in memory. The plug-ins' pointers in them stay, too; they count for nothing.
// A cabinet that was removed there goes to `removed`, if given, under a new number: somebody here may still use it.
//
// In a list (keys 0, 1, 2 ...) within the cabinet, an element is known by its value, since its place may change. A list
// with numbers in it, such as a colour, is one value.
void takeChanges(HSCabinetRec& mine, const HSCabinetRec& base, const HSCabinetRec& theirs,
                 HSCabinetRec* removed = nullptr);

// True when both hold the same, in whatever order. Pointers count for nothing here either.
bool hasSameEntries(const HSCabinetRec& a, const HSCabinetRec& b);

}  // namespace viewer
