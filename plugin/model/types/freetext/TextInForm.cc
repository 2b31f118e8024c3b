/*
 * Reads the drawing operators of a form's stream to learn which way its text runs and whether it
 * shows text at all. Both answers rest on matrixOfText, which follows the matrices up to the first
 * text that is more than blanks. TurnOfText adds the form's own matrix and rounds to quarter
 * turns, while ShowsText also searches the forms in the resources, breadth first.
 */
#include "plugin/model/types/freetext/TextInForm.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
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
  HavrSupport::concatMatrices(&both, &then, &first);
  return both;
}

// The matrix from the first text to the form; none when there is no text but blanks.
std::optional<HSFixedMatrix> matrixOfText(MoxObj form) {
  const HostStream contents(Mox::openStream(form, kMoxStreamDecoded));
  std::vector<HSFixedMatrix> saved;
  std::vector<HSFixed> numbers;
  bool hasLetters = false;
  HSFixedMatrix matrix = kUnchanged, ofText = kUnchanged;
  for (int i = 0; i < kMostTokens; i++) {
    PDToken token;
    PDModel::nextToken(contents.get(), 1, nullptr, &token);
    const std::string_view text(token.text, size_t(token.length)), word = token.kind == kTokenWord ? text : "";
    if (token.kind == kTokenEnd) break;
    if (token.kind == kTokenString) hasLetters |= text.find_first_not_of(' ') != text.npos;
    if (token.kind == kTokenInteger) numbers.push_back(HFFixedSaturate(int64_t{token.number} * kFixedOne));
    if (token.kind == kTokenReal) numbers.push_back(token.number);
    // Brackets must not end the operands: in [(A) -20 (B)] TJ the strings come before the closing
    // bracket, and hasLetters has to last until TJ.
    if (word.empty() || word == "[" || word == "]") continue;

    const bool hasMatrix = numbers.size() == 6;
    const HSFixedMatrix given =
        hasMatrix ? HSFixedMatrix{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]} : kUnchanged;
    if (word == "q") saved.push_back(matrix);
    if (word == "Q" && !saved.empty()) {
      matrix = saved.back();
      saved.pop_back();
    }
    if (word == "cm") matrix = firstThen(given, matrix);
    // BT has no operands, so it resets the text matrix to the identity; Tm replaces it. Moves such
    // as Td are passed over, as they shift text without turning it.
    if (word == "BT" || word == "Tm") ofText = given;
    const bool isShown = word == "Tj" || word == "TJ" || word == "'" || word == "\"";
    if (isShown && hasLetters) return firstThen(ofText, matrix);
    numbers.clear();
    hasLetters = false;
  }
  return std::nullopt;
}

}  // namespace

int16_t TurnOfText(MoxObj form) {
  HSFixedMatrix matrix = kUnchanged;
  guarded([&] {
    matrix = firstThen(matrixOfText(form).value_or(kUnchanged), PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K));
  });
  // The angle of the transformed x axis in quarter turns. With a = 0 and b = -1 it is -1, and (-1
  // + 4) % 4 * 90 = 270; the 4 keeps the remainder from being negative.
  const double quarters = std::atan2(double(matrix.b), double(matrix.a)) / (std::numbers::pi / 2);
  return int16_t((int(std::lround(quarters)) + 4) % 4 * 90);
}

bool ShowsText(MoxObj form) {
  // Forms are not checked for repeats, so this limit also ends the search when a form lists
  // itself.
  constexpr std::size_t kMostForms = 20;
  std::vector<MoxObj> forms{form};
  const auto addForm = [](MoxObj, MoxObj drawing, void* all) {
    const bool isStream = Mox::objectType(drawing) == kMoxStream;
    const MoxObj kind = isStream ? Mox::entryValue(Mox::streamDictionary(drawing), Subtype_K) : MoxObj();
    if (Mox::objectType(kind) == kMoxName && Mox::nameValue(kind) == Form_K)
      static_cast<std::vector<MoxObj>*>(all)->push_back(drawing);
    return true;
  };
  bool isFound = false;
  guarded([&] {
    // The size is read anew each round because addForm appends to the list while it is walked.
    for (std::size_t i = 0; i < std::min(forms.size(), kMostForms) && !isFound; i++) {
      isFound = matrixOfText(forms[i]).has_value();
      const MoxObj resources = Mox::entryValue(Mox::streamDictionary(forms[i]), Resources_K);
      const MoxObj drawings = Mox::entryValue(resources, XObject_K);
      if (Mox::objectType(drawings) == kMoxDictionary) Mox::enumerateEntries(drawings, addForm, &forms);
    }
  });
  return isFound;
}
