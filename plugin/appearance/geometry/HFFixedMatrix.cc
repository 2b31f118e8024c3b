#include "plugin/appearance/geometry/HFFixedMatrix.h"

#include <cmath>
#include <numbers>

#include "host/api/HavrSupport.h"
#include "plugin/core/geometry/HFFixedNumber.h"

void HFFixedMatrixScale(HSFixedMatrix& m, HSFixed sx, HSFixed sy) {
  for (HSFixed* horizontal : {&m.a, &m.c, &m.h}) *horizontal = HavrSupport::multiplyFixed(*horizontal, sx);
  for (HSFixed* vertical : {&m.b, &m.d, &m.v}) *vertical = HavrSupport::multiplyFixed(*vertical, sy);
}

void HFFixedMatrixTranslate(HSFixedMatrix& m, HSFixed dx, HSFixed dy) {
  m.h = HFFixedSum(m.h, dx);
  m.v = HFFixedSum(m.v, dy);
}

void HFFixedMatrixRotate(HSFixedMatrix& m, double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  const HSFixed cosine = HavrSupport::doubleToFixed(std::cos(angle)),
                sine = HavrSupport::doubleToFixed(std::sin(angle));
  const HSFixedMatrix rotation = HFFixedMatrixSet(cosine, sine, -sine, cosine, 0, 0);
  HavrSupport::concatMatrices(&m, &rotation, &m);
}

HSFixedPoint HFFixedMatrixTransformPoint(const HSFixedMatrix& matrix, HSFixedPoint point) {
  HavrSupport::transformPoint(&point, &matrix, &point);
  return point;
}

HSFixedQuad HFFixedMatrixTransformQuad(const HSFixedMatrix& matrix, const HSFixedQuad& quad) {
  return {.topLeft = HFFixedMatrixTransformPoint(matrix, quad.topLeft),
          .topRight = HFFixedMatrixTransformPoint(matrix, quad.topRight),
          .bottomLeft = HFFixedMatrixTransformPoint(matrix, quad.bottomLeft),
          .bottomRight = HFFixedMatrixTransformPoint(matrix, quad.bottomRight)};
}
