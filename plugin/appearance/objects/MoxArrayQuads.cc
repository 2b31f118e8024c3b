/*
 * Converts between flat number arrays and vectors of quadrilaterals. Anything but an array gives
 * an empty vector.
 */
#include "plugin/appearance/objects/MoxArrayQuads.h"

#include <algorithm>

#include "host/api/MoxNumbers.h"

FixedQuadVector MoxArrayToFixedQuads(MoxObj array, std::size_t most) {
  FixedQuadVector quads;
  if (Mox::objectType(array) != kMoxArray) return quads;
  // Rounds down to whole quads: 19 elements make room for 16 numbers. Taking the smaller value
  // before multiplying keeps SIZE_MAX from overflowing.
  std::vector<HSFixed> numbers(8 * std::min(most, std::size_t(Mox::arrayLength(array)) / 8));
  const int32_t count = Mox::readNumbers(array, numbers.data(), int32_t(numbers.size()));
  // Fewer numbers may have been read than asked for; of 13, the first eight make a quad and five
  // are dropped.
  for (int32_t i = 0; i + 8 <= count; i += 8) {
    const HSFixed* const n = &numbers[std::size_t(i)];
    quads.push_back({{n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}});
  }
  return quads;
}

MoxObj MoxArrayFromFixedQuads(MoxDoc document, const FixedQuadVector& quads) {
  std::vector<HSFixed> numbers;
  numbers.reserve(8 * quads.size());
  for (const HSFixedQuad& quad : quads)
    for (const HSFixedPoint corner : {quad.topLeft, quad.topRight, quad.bottomLeft, quad.bottomRight})
      numbers.insert(numbers.end(), {corner.h, corner.v});
  return Mox::newNumbers(document, numbers.data(), int32_t(numbers.size()));
}
