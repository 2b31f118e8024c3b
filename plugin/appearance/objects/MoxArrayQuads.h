// Quadrilaterals in number arrays of PDF objects, such as QuadPoints: eight numbers for each, in the order of its
// fields.
#pragma once

#include <cstddef>
#include <cstdint>

#include "plugin/appearance/geometry/FixedQuadVector.h"

// Reads those before the first element that is no number, and at most `most` of them. Raises for a stale handle.
FixedQuadVector MoxArrayToFixedQuads(MoxObj array, std::size_t most = SIZE_MAX);
MoxObj MoxArrayFromFixedQuads(MoxDoc document, const FixedQuadVector& quads);
