// Matrices of forms and pages. Each change is applied after what the matrix does already.
#pragma once

#include "host/api/HostTypes.h"

constexpr HSFixedMatrix HFFixedMatrixSet(HSFixed a, HSFixed b, HSFixed c, HSFixed d, HSFixed h, HSFixed v) {
  return {a, b, c, d, h, v};
}

void HFFixedMatrixScale(HSFixedMatrix& matrix, HSFixed sx, HSFixed sy);
void HFFixedMatrixTranslate(HSFixedMatrix& matrix, HSFixed dx, HSFixed dy);
void HFFixedMatrixRotate(HSFixedMatrix& matrix, double degrees);  // about the origin, counterclockwise

HSFixedPoint HFFixedMatrixTransformPoint(const HSFixedMatrix& matrix, HSFixedPoint point);
HSFixedQuad HFFixedMatrixTransformQuad(const HSFixedMatrix& matrix, const HSFixedQuad& quad);
