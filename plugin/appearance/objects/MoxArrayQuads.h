// Points and quadrilaterals in number arrays of PDF objects, such as QuadPoints: two numbers for a
// point and eight for a quad, in the order of its fields. The index is that of the first number.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

// Raise when the array ends too soon or holds something else.
HSFixedPoint MoxArrayToFixedPoint(MoxObj array, int32_t index);
HSFixedQuad MoxArrayToFixedQuad(MoxObj array, int32_t index);

// The array grows as needed.
void MoxArrayFromFixedPoint(MoxObj array, int32_t index, HSFixedPoint point);
void MoxArrayFromFixedQuad(MoxObj array, int32_t index, const HSFixedQuad& quad);
