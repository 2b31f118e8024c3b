/*
 * Runs a default appearance like a small stack machine. The constructor tidies the text, and
 * parseString cuts it into tokens: operands are piled up until an operator comes, which is looked
 * up in a table and takes its operands from the end of the pile. Each table entry writes to fields
 * of the TextAppearance_t that the caller passed in. Strict reading also consults the table of
 * page operators and raises for unknown names, whereas lenient reading skips whatever the first
 * table lacks.
 */
#include "plugin/appearance/objects/DAParser.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/ForeignNames.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

constexpr int32_t kErrorNoName = 0x20010019;
constexpr int32_t kErrorWrongOperand = 0x20070002;
constexpr int32_t kErrorUnknownOperator = 0x2007000A;
constexpr int32_t kErrorWrongColor = 0x20070040;

// --- Operands ------------------------------------------------------------------------------------

struct Operand {
  // kOther stands for operands whose content no operator needs, such as strings, booleans and
  // dictionaries; only their place in the order counts.
  enum Kind { kNumber, kName, kOther } kind = kOther;
  HSFixed number = 0;
  std::string name = {};
};

// The operands that were read since the last operator. An operator takes its own from the end.
class Operands {
 public:
  void push(Operand operand) { operands_.push_back(std::move(operand)); }
  void clear() { operands_.clear(); }
  std::size_t count() const { return operands_.size(); }

  HSFixed takeNumber() { return take(Operand::kNumber).number; }
  HSAtom takeName() { return Core::atomOfStranger(take(Operand::kName).name.c_str()); }
  void dropOther() { take(Operand::kOther); }

 private:
  // Takes the last operand and insists on its kind. Since the last comes first, operators have to
  // ask for their operands in the reverse of the written order. An empty pile raises just as a
  // wrong kind does.
  Operand take(Operand::Kind kind) {
    if (operands_.empty() || operands_.back().kind != kind) raiseHostError(kErrorWrongOperand);
    Operand operand = std::move(operands_.back());
    operands_.pop_back();
    return operand;
  }

  std::vector<Operand> operands_;
};

// --- Operators -----------------------------------------------------------------------------------

using Appearance = TextAppearance_t;
using Operator = void (*)(Operands&, Appearance&);

template <HSFixed Appearance::*kValue>
void setNumber(Operands& operands, Appearance& appearance) {
  appearance.*kValue = operands.takeNumber();
}

// Fills the components from the last to the first: "0 0.5 1 rg" sets value[2] to 1, then value[1]
// to 0.5, then value[0] to 0. The work is done on a copy, so that the old components stay whole
// when an operand is missing. Components from count upwards keep their values.
void takeValues(Operands& operands, PDColorValue& color, std::size_t count) {
  PDColorValue taken = color;
  while (count-- > 0) taken.value[count] = operands.takeNumber();
  color = taken;
}

template <PDColorValue Appearance::*kColor, PDColorSpace kSpace, std::size_t kCount>
void setColor(Operands& operands, Appearance& appearance) {
  (appearance.*kColor).space = kSpace;
  takeValues(operands, appearance.*kColor, kCount);
}

// Sets the components of a colour and keeps its colour space.
template <PDColorValue Appearance::*kColor>
void setColorValues(Operands& operands, Appearance& appearance) {
  // These operators do not say how many components they take, so everything waiting in the pile is
  // counted: one, three or four numbers fit a gray, RGB or CMYK colour.
  const std::size_t count = operands.count();
  if (count != 1 && count != 3 && count != 4) raiseHostError(kErrorWrongColor);
  takeValues(operands, appearance.*kColor, count);
}

using NamedOperator = std::pair<std::string_view, Operator>;

// Render modes are small integers, but numbers arrive here as fixed point; "2 Tr" comes as 2 *
// kFixedOne and the division makes it 2 again.
constexpr NamedOperator kOperators[] = {
    {"g", &setColor<&Appearance::fillColor, kColorGray, 1>},
    {"G", &setColor<&Appearance::strokeColor, kColorGray, 1>},
    {"rg", &setColor<&Appearance::fillColor, kColorRGB, 3>},
    {"RG", &setColor<&Appearance::strokeColor, kColorRGB, 3>},
    {"r", &setColor<&Appearance::fillColor, kColorRGB, 3>},  // some programs write it so
    {"R", &setColor<&Appearance::strokeColor, kColorRGB, 3>},
    {"k", &setColor<&Appearance::fillColor, kColorCMYK, 4>},
    {"K", &setColor<&Appearance::strokeColor, kColorCMYK, 4>},
    {"Tc", &setNumber<&Appearance::charSpacing>},
    {"Tw", &setNumber<&Appearance::wordSpacing>},
    {"Tz", &setNumber<&Appearance::horizontalScaling>},
    {"TL", &setNumber<&Appearance::leading>},
    {"Ts", &setNumber<&Appearance::textRise>},
    {"Tr", [](Operands& operands, Appearance& a) { a.renderMode = operands.takeNumber() / kFixedOne; }},
    {"Tf",
     [](Operands& operands, Appearance& a) {
       // In "/Helv 12 Tf" the size stands last and is therefore taken before the name.
       a.fontSize = operands.takeNumber();
       a.fontName = operands.takeName();
     }},
};

// Operators that occur in the contents of a page, but have no place in a default appearance.
constexpr NamedOperator kPageOperators[] = {
    {"sc", &setColorValues<&Appearance::fillColor>},
    {"SC", &setColorValues<&Appearance::strokeColor>},
    {"TD", [](Operands& operands, Appearance& a) { a.leading = HFFixedDifference(0, operands.takeNumber()); }},
    {"Tm",
     [](Operands& operands, Appearance& a) {
       HSFixedMatrix& m = a.textMatrix;
       // The list runs backwards for the same reason: of "1 0 0 1 72 700 Tm", 700 goes to v first,
       // then 72 to h, and the last 1 taken goes to a.
       for (HSFixed* value : {&m.v, &m.h, &m.d, &m.c, &m.b, &m.a}) *value = operands.takeNumber();
     }},
    {"\"",
     [](Operands& operands, Appearance& a) {
       operands.dropOther();  // the text to show
       a.charSpacing = operands.takeNumber();
       a.wordSpacing = operands.takeNumber();
     }},
};

// Operators that say nothing about the look of text.
constexpr std::string_view kWithoutEffect[] = {"cs", "CS", "d",  "gs", "i", "j", "J",   "M",   "ri",  "scn", "SCN",
                                               "Td", "Tj", "TJ", "T*", "w", "'", "BMC", "BDC", "EMC", "MP",  "DP"};

// Gives null for a name that the table lacks; names are compared exactly, since "g" and "G"
// differ.
Operator findIn(std::span<const NamedOperator> operators, std::string_view name) {
  const auto found = std::ranges::find(operators, name, &NamedOperator::first);
  return found == operators.end() ? nullptr : found->second;
}

// Applies one operator and empties the pile, even when the operator was skipped. Otherwise
// operands of a skipped one would be left for the next and upset the count that "sc" relies on. An
// operator such as "q", which is in none of the lists, raises when read strictly and is passed
// over when read leniently.
void execute(std::string_view name, Operands& operands, Appearance& appearance, DAParser::Reading reading) {
  Operator apply = findIn(kOperators, name);
  if (!apply && reading == DAParser::kStrict) {
    apply = findIn(kPageOperators, name);
    if (!apply && std::ranges::find(kWithoutEffect, name) == std::end(kWithoutEffect))
      raiseHostError(kErrorUnknownOperator);
  }
  if (apply) apply(operands, appearance);
  operands.clear();
}

// --- Text ----------------------------------------------------------------------------------------

bool isWord(const PDToken& token, std::string_view word) {
  return token.kind == kTokenWord && std::string_view(token.text) == word;
}

class Tokens {
 public:
  explicit Tokens(std::string_view text) : stream_(HavrSupport::openMemoryReadStream(text.data(), text.size())) {}

  PDToken next() {
    PDToken token;
    PDModel::nextToken(stream_.get(), 1, nullptr, &token);
    return token;
  }

  // Reads the rest of a token whose first character was read.
  void skipDictionary(int depth = 1) {
    // Each nested dictionary costs one level of recursion, so the limit keeps deeply nested text
    // from using up the call stack.
    constexpr int kDeepest = 100;
    if (depth > kDeepest) raiseHostError(kErrorWrongOperand);
    const auto isEnd = [](const PDToken& token) { return token.kind == kTokenEnd || isWord(token, ">>"); };
    for (PDToken key = next(); !isEnd(key); key = next()) {
      // Keys have to be names; a value may be any token, and one that opens a dictionary is
      // skipped as a whole. The end of the text closes a dictionary as well as ">>" does.
      if (key.kind != kTokenWord || *key.text != '/') raiseHostError(kErrorNoName);
      const PDToken value = next();
      if (isEnd(value)) return;
      if (isWord(value, "<<")) skipDictionary(depth + 1);
    }
  }

 private:
  HostStream stream_;
};

// Numbers like "9,5", as programs write it that know only the numbers of their user's language.
bool isForeignNumber(std::string_view word) { return word.find_first_not_of("-0123456789,") == word.npos; }

// The operand that a token stands for; nothing when the token is an operator.
std::optional<Operand> operandOf(const PDToken& token, Tokens& following) {
  // The order of the tests matters: words such as "true" and names are sorted out first, then
  // numbers with a comma, and only what is left over is taken for an operator.
  const std::string_view word = token.text;
  if (token.kind == kTokenReal) return Operand{Operand::kNumber, token.number};
  // The product is formed in 64 bits, because 40000 * 65536 = 2621440000 no longer fits into a
  // signed 32-bit number.
  if (token.kind == kTokenInteger) return Operand{Operand::kNumber, HFFixedSaturate(int64_t{token.number} * kFixedOne)};
  if (token.kind != kTokenWord || word == "true" || word == "false" || word == "null") return Operand{};
  if (word.starts_with('/')) return Operand{Operand::kName, 0, std::string(word.substr(1))};
  if (word == "<<") {
    // Consumes everything up to the matching ">>", so that names and numbers inside do not end up
    // as operands of the next operator.
    following.skipDictionary();
    return Operand{};
  }
  if (!isForeignNumber(word)) return std::nullopt;
  // "9,5" becomes "9.5", the form that is then converted.
  std::string number(word);
  std::ranges::replace(number, ',', '.');
  return Operand{Operand::kNumber, HavrSupport::textToFixed(number.c_str())};
}

std::string stringOf(MoxObj da) {
  if (Mox::objectType(da) != kMoxString) raiseHostError(kErrorBadParameter);
  int32_t length = 0;
  // The length comes separately, so the bytes are copied by count and not up to a zero byte.
  const char* const bytes = Mox::stringValue(da, &length);
  return {bytes, std::size_t(length)};
}

}  // namespace

DAParser::DAParser(MoxObj da) : DAParser(stringOf(da)) {}

// Longer text is cut off, not refused. Brackets become blanks, which leaves the numbers between
// them as ordinary operands.
DAParser::DAParser(std::string text, Reading reading) : text_(std::move(text)), reading_(reading) {
  constexpr std::size_t kLongest = 10'000;  // it says a font and two colours
  if (text_.size() > kLongest) text_.resize(kLongest);
  // Some programs write colours as arrays: "[0 0 1] rg".
  std::ranges::replace_if(
      text_, [](char c) { return c == '[' || c == ']'; }, ' ');
}

// Operators take effect as they are read, so what came before a failure stays set in the
// appearance. Operands with no operator behind them are dropped at the end.
void DAParser::parseString(TextAppearance_t& appearance) const {
  Tokens tokens(text_);
  Operands operands;
  for (PDToken token = tokens.next(); token.kind != kTokenEnd; token = tokens.next()) {
    if (std::optional<Operand> operand = operandOf(token, tokens))
      operands.push(*std::move(operand));
    else
      execute(token.text, operands, appearance, reading_);
  }
}
