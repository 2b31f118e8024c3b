// Matrices of forms and pages. Each change is applied after what the matrix does already.
#pragma once

#include "host/api/HostTypes.h"

void HFFixedMatrixScale(HSFixedMatrix& matrix, HSFixed sx, HSFixed sy);
void HFFixedMatrixTranslate(HSFixedMatrix& matrix, HSFixed dx, HSFixed dy);
void HFFixedMatrixRotate(HSFixedMatrix& matrix, double degrees);  // about the origin, counterclockwise

HSFixedPoint HFFixedMatrixTransformPoint(const HSFixedMatrix& matrix, HSFixedPoint point);
HSFixedQuad HFFixedMatrixTransformQuad(const HSFixedMatrix& matrix, const HSFixedQuad& quad);
