// Quadrilaterals in number arrays of PDF objects, such as QuadPoints: eight numbers for each, in the order of its
// fields.
#pragma once

#include "plugin/appearance/geometry/FixedQuadVector.h"

// Those before the first element that is no number. Raises for a handle that is stale.
FixedQuadVector MoxArrayToFixedQuads(MoxObj array);
MoxObj MoxArrayFromFixedQuads(MoxDoc document, const FixedQuadVector& quads);
