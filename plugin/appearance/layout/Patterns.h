// Patterns to paint with: the wave of squiggly underlines, hatches, shades. They live in the /Pattern and
// /ColorSpace dictionaries of resources, by name.
#pragma once

#include <span>

#include "host/api/HostTypes.h"

// "squiggly", "nehatch", "nwhatch", "vhatch", "hhatch": without a colour of their own. The null object for
// another name.
MoxObj PatternNew(MoxObj resources, HSAtom name);
MoxObj PatternGet(MoxObj resources, HSAtom name);  // the null object when there is none
MoxObj PatternGetOrNew(MoxObj resources, HSAtom name);
void PatternDelete(MoxObj resources, HSAtom name);

// The space that gives such a pattern a colour of the base space; its name is "Pattern+" and that of the base.
MoxObj SimplePatternColorSpaceNew(MoxObj resources, HSAtom base);
MoxObj SimplePatternColorSpaceGetOrNew(MoxObj resources, HSAtom base);
MoxObj ColorSpaceGet(MoxObj resources, HSAtom name);

// A shade from the bottom up, over 1000 units, through these colours. The resources do not get it.
MoxObj SimpleAxialShadePatternNew(MoxDoc document, std::span<const PDColorValue> colors);
