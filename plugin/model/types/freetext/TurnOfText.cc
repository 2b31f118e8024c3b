/*
 * Works out the quarter turn at which a form's first text is shown. matrixOfText walks the
 * operators, keeping the drawing matrix and its saved copies apart from the text matrix, and stops
 * at the first operator that shows text. TurnOfText then applies the form's own matrix and reads
 * the angle from the result.
 */
#include "plugin/model/types/freetext/TurnOfText.h"

#include <cmath>
#include <numbers>
#include <string_view>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

constexpr HSFixedMatrix kUnchanged;
constexpr int kMostTokens = 10'000;  // before the text

HSFixedMatrix firstThen(const HSFixedMatrix& first, const HSFixedMatrix& then) {
  HSFixedMatrix both;
  // The host call takes the later matrix before the earlier one, so the two must not be swapped.
  HavrSupport::concatMatrices(&both, &then, &first);
  return both;
}

// The matrix from the first text to the form; the identity when there is no text.
HSFixedMatrix matrixOfText(MoxObj form) {
  const HostStream contents(Mox::openStream(form, kMoxStreamDecoded));
  std::vector<HSFixedMatrix> saved;
  std::vector<HSFixed> numbers;
  HSFixedMatrix matrix = kUnchanged, ofText = kUnchanged;
  for (int i = 0; i < kMostTokens; i++) {
    PDToken token;
    PDModel::nextToken(contents.get(), 1, nullptr, &token);
    const std::string_view word = token.kind == kTokenWord ? token.text : "";
    if (token.kind == kTokenEnd) break;
    // Widened to 64 bits before it is scaled, so a large integer is clamped and does not overflow.
    if (token.kind == kTokenInteger) numbers.push_back(HFFixedSaturate(int64_t{token.number} * kFixedOne));
    if (token.kind == kTokenReal) numbers.push_back(token.number);
    if (word.empty()) continue;

    const bool hasMatrix = numbers.size() == 6;
    const HSFixedMatrix given =
        hasMatrix ? HSFixedMatrix{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]} : kUnchanged;
    if (word == "q") saved.push_back(matrix);
    if (word == "Q" && !saved.empty()) {
      matrix = saved.back();
      saved.pop_back();
    }
    if (word == "cm") matrix = firstThen(given, matrix);
    if (word == "BT" || word == "Tm") ofText = given;
    if (word == "Tj" || word == "TJ" || word == "'" || word == "\"") return firstThen(ofText, matrix);
    // Operands belong to one operator; leftovers would spoil the count of six for the next matrix.
    numbers.clear();
  }
  return kUnchanged;
}

}  // namespace

int16_t TurnOfText(MoxObj form) {
  HSFixedMatrix matrix = kUnchanged;
  guarded([&] { matrix = firstThen(matrixOfText(form), PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K)); });
  // A slant goes to the nearest quarter: 50 degrees is 0.56 quarters, rounds to 1 and gives 90.
  const double quarters = std::atan2(double(matrix.b), double(matrix.a)) / (std::numbers::pi / 2);
  return int16_t((int(std::lround(quarters)) + 4) % 4 * 90);
}
