#include "plugin/appearance/objects/MoxArrayQuads.h"

#include "host/api/Mox.h"

HSFixedPoint MoxArrayToFixedPoint(MoxObj array, int32_t index) {
  return {Mox::fixedValue(Mox::elementValue(array, index)), Mox::fixedValue(Mox::elementValue(array, index + 1))};
}

HSFixedQuad MoxArrayToFixedQuad(MoxObj array, int32_t index) {
  return {.topLeft = MoxArrayToFixedPoint(array, index),
          .topRight = MoxArrayToFixedPoint(array, index + 2),
          .bottomLeft = MoxArrayToFixedPoint(array, index + 4),
          .bottomRight = MoxArrayToFixedPoint(array, index + 6)};
}

void MoxArrayFromFixedPoint(MoxObj array, int32_t index, HSFixedPoint point) {
  const MoxDoc document = Mox::documentOfObject(array);
  Mox::putElement(array, index, Mox::newFixed(document, false, point.h));
  Mox::putElement(array, index + 1, Mox::newFixed(document, false, point.v));
}

void MoxArrayFromFixedQuad(MoxObj array, int32_t index, const HSFixedQuad& quad) {
  MoxArrayFromFixedPoint(array, index, quad.topLeft);
  MoxArrayFromFixedPoint(array, index + 2, quad.topRight);
  MoxArrayFromFixedPoint(array, index + 4, quad.bottomLeft);
  MoxArrayFromFixedPoint(array, index + 6, quad.bottomRight);
}
