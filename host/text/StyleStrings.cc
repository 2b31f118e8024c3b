/*
 * Translates between CSS declarations, such as "font-size:12pt;color:red", and a RunStyle. For
 * reading, readDeclarations lets a Scanner split the text into names and tokens, and
 * readDeclaration changes the given style in place. What the style holds at that moment is the
 * base for "em", "%", "bolder" and the like, so the order of declarations counts. Lengths end up
 * in points, and most values that cannot be understood leave the style as it was. For writing,
 * declarationsOf puts the fields it finds set into words that the reading half understands.
 */
#include "host/text/StyleStrings.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>

#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/text/LowerCase.h"

namespace viewer {
namespace {

// Stands in for the parent's size when a relative length meets a style without one.
constexpr double kUsualSize = 12;
constexpr double kLargest = 10000;

// Unlike std::isspace, this does not depend on the locale and takes negative chars, which bytes of
// UTF-8 may be.
bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == '\f'; }

// --- Words ------------------------------------------------------------------------------------------

struct Token {
  enum Kind { kWord, kString, kComma, kSlash } kind;
  std::string text;  // of a function with all in its brackets
  // Filled for words only. Keywords are compared with this one, so a quoted "bold" is never taken
  // for the keyword.
  std::string lower;
};

// Walks once through the text, which must outlive it. Call atEnd, then name, then value: atEnd
// also skips the blanks and comments that name would otherwise take into its result.
class Scanner {
 public:
  explicit Scanner(std::string_view text) : text_(text) {}

  bool atEnd() {
    skipSpace();
    return at_ >= text_.size();
  }

  // Reads a name up to the colon, which is passed; empty for something that is no declaration.
  std::string name() {
    // A semicolon that comes first means there is no declaration: in "bold;color:red" the first
    // call passes "bold;" and answers nothing, the second answers "color". Without either sign the
    // rest is given up, so the caller's loop ends.
    const size_t colon = text_.find_first_of(":;", at_);
    if (colon == text_.npos || text_[colon] == ';') {
      at_ = colon == text_.npos ? text_.size() : colon + 1;
      return "";
    }
    std::string_view name = text_.substr(at_, colon - at_);
    while (!name.empty() && isSpace(name.back())) name.remove_suffix(1);
    at_ = colon + 1;
    return lowered(name);
  }

  // Reads a value up to the semicolon, which is passed.
  std::vector<Token> value() {
    std::vector<Token> tokens;
    // Each round takes at least one character. A slash seen here does not begin a comment, since
    // atEnd has skipped those.
    while (!atEnd()) {
      const char c = text_[at_];
      if (c == ';') {
        ++at_;
        break;
      }
      if (c == ',' || c == '/') {
        ++at_;
        tokens.push_back({c == ',' ? Token::kComma : Token::kSlash, "", ""});
      } else if (c == '"' || c == '\'') {
        tokens.push_back({Token::kString, string(), ""});
      } else {
        std::string text = word();
        std::string lower = lowered(text);
        tokens.push_back({Token::kWord, std::move(text), std::move(lower)});
      }
    }
    return tokens;
  }

 private:
  void skipSpace() {
    while (at_ < text_.size()) {
      if (isSpace(text_[at_])) {
        ++at_;
      } else if (text_.substr(at_, 2) == "/*") {
        // A comment that is never closed lasts to the end of the text.
        const size_t end = text_.find("*/", at_ + 2);
        at_ = end == text_.npos ? text_.size() : end + 2;
      } else {
        return;
      }
    }
  }

  std::string string() {
    const char quote = text_[at_++];
    std::string result;
    while (at_ < text_.size() && text_[at_] != quote) add(result);
    // Passes the closing quote. For an unclosed string this leaves at_ one past the end, which is
    // why atEnd tests with >=.
    ++at_;
    return result;
  }

  std::string word() {
    std::string result;
    int brackets = 0;
    while (at_ < text_.size()) {
      const char c = text_[at_];
      // Separators count only outside brackets, so "rgb(255, 0, 0)" is a single word. An unclosed
      // bracket therefore takes in all the rest, semicolons too.
      if (brackets == 0 && (isSpace(c) || c == ',' || c == ';' || c == '/' || c == '"' || c == '\'')) break;
      if (c == '(') ++brackets;
      if (c == ')' && brackets > 0) --brackets;
      // An escaped bracket is not counted above, since c is then the backslash, and add takes both
      // characters at once.
      add(result);
    }
    return result;
  }

  // One character, which may be escaped: "\;" or "\3b ".
  void add(std::string& result) {
    // A backslash at the very end has nothing to escape and stands for itself.
    if (text_[at_] != '\\' || at_ + 1 >= text_.size()) {
      result += text_[at_++];
      return;
    }
    ++at_;
    const std::string_view digits = text_.substr(at_, 6);
    uint32_t code = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
    // Six hexadecimal digits always fit into the number, so an error means there was no digit: the
    // character itself is meant, as in "\;".
    if (error != std::errc()) {
      result += text_[at_++];
      return;
    }
    at_ += size_t(end - digits.data());
    // One blank after the digits only ends the escape and is no part of the text: "\3b " gives a
    // semicolon alone.
    if (at_ < text_.size() && isSpace(text_[at_])) ++at_;
    // Zero, surrogates and numbers beyond Unicode are no characters, so the replacement character
    // takes their place.
    if (code == 0 || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) code = 0xFFFD;
    std::u16string units;
    // Characters beyond 0xFFFF need two units in UTF-16. For 0x1F600 they are 0xD7C0 + 0x7D =
    // 0xD83D and 0xDC00 + 0x200 = 0xDE00.
    if (code >= 0x10000) units += char16_t(0xD7C0 + (code >> 10));
    units += code >= 0x10000 ? char16_t(0xDC00 + (code & 0x3FF)) : char16_t(code);
    result += toUTF8(units);
  }

  std::string_view text_;
  size_t at_ = 0;
};

// --- Values -----------------------------------------------------------------------------------------

// "12pt" as (12, "pt").
struct Measure {
  double number;
  // Points into the word that was measured, which must live as long.
  std::string_view unit;
};
std::optional<Measure> measureOf(std::string_view word) {
  // std::from_chars takes a minus sign but no plus.
  if (word.starts_with('+')) word.remove_prefix(1);
  double number = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number, std::chars_format::fixed);
  // std::from_chars also reads "inf" and "nan" as numbers, which no length or weight may be.
  if (error != std::errc() || !std::isfinite(number)) return std::nullopt;
  return Measure{number, word.substr(size_t(end - word.data()))};
}

// Answers points, for a length within something that measures `whole`.
std::optional<double> lengthOf(std::string_view word, double whole) {
  constexpr std::pair<std::string_view, double> kUnits[] = {{"pt", 1},  {"px", 0.75},      {"pc", 12},
                                                            {"in", 72}, {"cm", 72 / 2.54}, {"mm", 72 / 25.4}};
  const std::optional<Measure> measure = measureOf(word);
  if (!measure) return std::nullopt;
  double length = 0;
  if (measure->unit == "em") {
    length = measure->number * whole;
  } else if (measure->unit == "%") {
    length = measure->number * whole / 100;
  } else {
    const auto unit = std::ranges::find(kUnits, measure->unit, &std::pair<std::string_view, double>::first);
    if (unit == std::end(kUnits)) return std::nullopt;
    length = measure->number * unit->second;
  }
  return length > 0 ? std::optional(std::min(length, kLargest)) : std::nullopt;
}

// Takes 0xRRGGBB and scales each byte to the range from 0 to 1.
PDColorValue colorOfBytes(uint32_t rgb) {
  const auto part = [rgb](int shift) { return toFixed((rgb >> shift & 0xFF) / 255.0); };
  return {kColorRGB, {part(16), part(8), part(0), 0}};
}

std::optional<PDColorValue> colorOf(const std::string& word) {
  constexpr std::pair<std::string_view, uint32_t> kNames[] = {
      {"black", 0},         {"silver", 0xC0C0C0}, {"gray", 0x808080},   {"white", 0xFFFFFF},
      {"maroon", 0x800000}, {"red", 0xFF0000},    {"purple", 0x800080}, {"fuchsia", 0xFF00FF},
      {"green", 0x008000},  {"lime", 0x00FF00},   {"olive", 0x808000},  {"yellow", 0xFFFF00},
      {"navy", 0x000080},   {"blue", 0x0000FF},   {"teal", 0x008080},   {"aqua", 0x00FFFF}};
  if (word == "transparent") return PDColorValue{kColorNone, {}};
  if (word.starts_with('#')) {
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(word.data() + 1, word.data() + word.size(), value, 16);
    if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
    // Doubles each digit of the short form: "#f80" is 0xF80, whose parts become 0xFF0000, 0x8800
    // and 0, together 0xFF8800.
    if (word.size() == 4) value = (value & 0xF00) * 0x1100 + (value & 0xF0) * 0x110 + (value & 0xF) * 0x11;
    // Sizes include the "#", so just three or six digits are a colour.
    return word.size() == 4 || word.size() == 7 ? std::optional(colorOfBytes(value)) : std::nullopt;
  }
  if (word.starts_with("rgb(")) {
    PDColorValue color{kColorRGB, {}};
    size_t at = 4;
    for (int i = 0; i < 3; ++i) {
      // Blanks and commas both separate. If a part is missing, the search stops at the bracket,
      // measureOf gets an empty word, and the whole colour is refused.
      at = std::min(word.find_first_not_of(" ,", at), word.size());
      const size_t end = std::min(word.find_first_of(" ,)", at), word.size());
      const std::optional<Measure> part = measureOf(std::string_view(word).substr(at, end - at));
      if (!part) return std::nullopt;
      // Parts out of range are clamped: 300 counts as 255, and 120% as 100%.
      color.value[i] = toFixed(std::clamp(part->number / (part->unit == "%" ? 100 : 255), 0.0, 1.0));
      at = end;
    }
    return color;
  }
  const auto name = std::ranges::find(kNames, word, &std::pair<std::string_view, uint32_t>::first);
  return name == std::end(kNames) ? std::nullopt : std::optional(colorOfBytes(name->second));
}

// "normal" is left out because in "font" it may also mean weight or style; callers that allow it
// test for it themselves.
constexpr std::string_view kStretches[] = {"ultra-condensed", "extra-condensed", "condensed",      "semi-condensed",
                                           "semi-expanded",   "expanded",        "extra-expanded", "ultra-expanded"};
bool isStretch(std::string_view word) { return std::ranges::find(kStretches, word) != std::end(kStretches); }
bool isAlignment(std::string_view word) {
  return word == "left" || word == "center" || word == "right" || word == "justify";
}

// Relative words go by the parent: from 400, "bolder" gives 700 and "lighter" 100. Numbers must be
// from 1 to 1000 without a unit; fractions are cut off.
std::optional<int32_t> weightOf(std::string_view word, int32_t parent) {
  if (word == "bold") return 700;
  if (word == "normal") return 400;
  if (word == "bolder") return std::min(parent + 300, 900);
  if (word == "lighter") return std::max(parent - 300, 100);
  const std::optional<Measure> number = measureOf(word);
  const bool isWeight = number && number->unit.empty() && number->number >= 1 && number->number <= 1000;
  return isWeight ? std::optional(int32_t(number->number)) : std::nullopt;
}

// Names separated by commas; words side by side are one name.
std::vector<std::string> familiesIn(const std::vector<Token>& tokens) {
  // Starts with one empty name that words are added to; each comma opens the next. Names left
  // empty by doubled or trailing commas are erased at the end.
  std::vector<std::string> families(1);
  for (const Token& token : tokens) {
    std::string& family = families.back();
    if (token.kind == Token::kComma)
      families.emplace_back();
    else if (token.kind != Token::kSlash)
      family += family.empty() ? token.text : " " + token.text;
  }
  std::erase(families, "");
  return families;
}

// --- Declarations -----------------------------------------------------------------------------------

void readLineHeight(const std::string& word, RunStyle& style) {
  // A bare factor is multiplied out at once: 1.5 at 12 points is stored as 18, and a later
  // "font-size" does not change it.
  const double size = style.size.value_or(kUsualSize);
  const std::optional<Measure> factor = measureOf(word);
  if (word == "normal")
    style.lineSpacing.reset();
  else if (factor && factor->unit.empty() && factor->number > 0)
    style.lineSpacing = std::min(factor->number * size, kLargest);
  else if (const std::optional<double> length = lengthOf(word, size))
    style.lineSpacing = length;
}

// Style, weight and stretch in any order, then size and families in any order.
void readFont(const std::vector<Token>& tokens, RunStyle& style) {
  // Both are kept before the loop changes the style, so that "bolder" and "em" refer to what was
  // there before this declaration.
  const double parentSize = style.size.value_or(kUsualSize);
  const int32_t parentWeight = style.weight.value_or(400);
  // "font" also resets what it does not mention, so "font:12pt Times" ends bold and italic.
  style.weight = 400;
  style.fontStyle = "normal";
  style.stretch.reset();
  std::vector<Token> families;
  for (size_t i = 0; i < tokens.size(); ++i) {
    const Token& token = tokens[i];
    const std::string& word = token.lower;
    if (token.kind == Token::kSlash) {
      // The size before the slash is already in the style, so "12pt/1.5" gives a spacing of 18.
      if (++i < tokens.size()) readLineHeight(tokens[i].lower, style);
    } else if (const std::optional<double> size = lengthOf(word, parentSize); size && token.kind == Token::kWord) {
      style.size = size;
    } else if (!families.empty() || token.kind != Token::kWord) {
      families.push_back(token);
    } else if (word == "italic" || word == "oblique") {
      style.fontStyle = "italic";
    } else if (isStretch(word)) {
      style.stretch = word;
    } else if (const std::optional<int32_t> weight = weightOf(word, parentWeight)) {
      // The reset above has already made everything normal. Storing it here would undo the weight
      // in "bold normal".
      if (word != "normal") style.weight = weight;
    } else if (word != "small-caps") {
      families.push_back(token);
    }
  }
  if (std::vector<std::string> names = familiesIn(families); !names.empty()) style.families = std::move(names);
}

// Needs at least one token. Most properties look at the first token only; names not listed here
// are ignored.
void readDeclaration(const std::string& name, const std::vector<Token>& tokens, RunStyle& style) {
  const std::string& word = tokens.front().lower;
  const auto says = [&tokens](std::string_view wanted) {
    return std::ranges::find(tokens, wanted, &Token::lower) != tokens.end();
  };
  if (name == "font") {
    readFont(tokens, style);
  } else if (name == "font-family") {
    if (std::vector<std::string> families = familiesIn(tokens); !families.empty()) style.families = std::move(families);
  } else if (name == "font-size") {
    if (const std::optional<double> size = lengthOf(word, style.size.value_or(kUsualSize))) style.size = size;
  } else if (name == "font-weight") {
    if (const std::optional<int32_t> weight = weightOf(word, style.weight.value_or(400))) style.weight = weight;
  } else if (name == "font-style") {
    if (word == "normal" || word == "italic" || word == "oblique")
      style.fontStyle = word == "normal" ? "normal" : "italic";
  } else if (name == "font-stretch") {
    if (word == "normal" || isStretch(word)) style.stretch = word;
  } else if (name == "color") {
    if (const std::optional<PDColorValue> color = colorOf(word)) style.color = color;
  } else if (name == "text-align") {
    if (isAlignment(word)) style.alignment = word;
  } else if (name == "text-decoration") {
    // Both are set whatever the value is, so "none" stores false, which is not the same as saying
    // nothing.
    style.underline = says("underline");
    style.strikethrough = says("line-through");
  } else if (name == "vertical-align") {
    style.superscript = word == "super";
    style.subscript = word == "sub";
  } else if (name == "line-height") {
    readLineHeight(word, style);
  } else if (name == "direction") {
    if (word == "ltr" || word == "rtl") style.direction = word;
  }
}

// --- Writing ----------------------------------------------------------------------------------------

std::string numberText(double number) {
  char digits[64];
  const double written = std::clamp(number, -kLargest, kLargest);
  return {digits, std::to_chars(digits, std::end(digits), written, std::chars_format::fixed).ptr};
}

// Writes the name of a font family, quoted where that is necessary: names that files bring along may hold anything.
std::string familyText(const std::string& family) {
  bool isPlain = true, hasSpace = false;
  std::string quoted = "'";
  for (const char c : family) {
    // Bytes above 0x7F belong to UTF-8 characters beyond ASCII and pass unescaped.
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c & 0x80);
    const bool isDigit = c >= '0' && c <= '9';
    hasSpace |= c == ' ' || isDigit;  // a name may not begin with a digit: quotes do no harm
    isPlain &= isLetter || isDigit || c == ' ' || c == '-';
    // Without the cast, such bytes would be negative where char is signed, and so be taken for
    // control characters.
    if (uint8_t(c) < 0x20 || c == 0x7F) {
      char escape[8];
      // The blank at the end keeps the next character out of the number: a line feed before "a" is
      // written "\a a", whereas "\aa" would be read as one character.
      std::snprintf(escape, sizeof escape, "\\%x ", unsigned(uint8_t(c)));
      quoted += escape;
      continue;
    }
    if (c == '\'' || c == '\\') quoted += '\\';
    quoted += c;
  }
  return isPlain && !hasSpace ? family : quoted + "'";
}

std::string colorText(const PDColorValue& color) {
  if (color.space == kColorNone) return "transparent";
  std::array<double, 3> rgb;
  for (size_t i = 0; i < 3; ++i) {
    const double value = toDouble(color.value[color.space == kColorGray ? 0 : i]);
    // Each ink is darkened by black: a cyan of 0.5 with a black of 0.5 leaves (1 - 0.5) * (1 -
    // 0.5) = 0.25 of red, written as "40".
    rgb[i] = color.space == kColorCMYK ? (1 - value) * (1 - toDouble(color.value[3])) : value;
  }
  const auto byte = [&rgb](size_t i) { return unsigned(std::lround(std::clamp(rgb[i], 0.0, 1.0) * 255)); };
  // Holds "#", six digits and the final zero; the clamp above keeps each part to two digits.
  char text[8];
  std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(0), byte(1), byte(2));
  return text;
}

}  // namespace

void readDeclarations(std::string_view declarations, RunStyle& style) {
  Scanner scanner(declarations);
  while (!scanner.atEnd()) {
    const std::string name = scanner.name();
    // name has already moved past the piece it could not use, so the loop goes on behind it.
    if (name.empty()) continue;
    // An empty value, as in "color:;", is dropped, because readDeclaration looks at the first
    // token.
    if (const std::vector<Token> tokens = scanner.value(); !tokens.empty()) readDeclaration(name, tokens, style);
  }
}

// Fields that are not set are left out, so that reading the text back does not set them either.
std::string declarationsOf(const RunStyle& style) {
  std::string text;
  const auto add = [&text](std::string_view name, const std::string& value) {
    if (!text.empty()) text += ';';
    text += name;
    text += ':';
    text += value;
  };
  if (!style.families.empty()) {
    std::string families;
    for (const std::string& family : style.families) families += (families.empty() ? "" : ",") + familyText(family);
    add("font-family", families);
  }
  // Zero is not written, as lengthOf would refuse it.
  if (style.size && *style.size > 0) add("font-size", numberText(*style.size) + "pt");
  if (style.weight) add("font-weight", numberText(*style.weight));
  if (style.fontStyle) add("font-style", *style.fontStyle == "normal" ? "normal" : "italic");
  // The word goes into the text unquoted, so only known ones are let through; the alignment below
  // is treated likewise.
  if (style.stretch && (isStretch(*style.stretch) || *style.stretch == "normal")) add("font-stretch", *style.stretch);
  if (style.color) add("color", colorText(*style.color));
  // CSS has one property for both lines. If only one field is set, the other is written as false.
  if (style.underline || style.strikethrough) {
    const bool under = style.underline.value_or(false), through = style.strikethrough.value_or(false);
    add("text-decoration", !under && !through ? "none"
                           : !through         ? "underline"
                           : !under           ? "line-through"
                                              : "underline line-through");
  }
  // One property holds both fields here too; superscript wins if both are true.
  if (style.superscript || style.subscript)
    add("vertical-align", style.superscript.value_or(false) ? "super"
                          : style.subscript.value_or(false) ? "sub"
                                                            : "baseline");
  if (style.alignment && isAlignment(*style.alignment)) add("text-align", *style.alignment);
  // Written in points rather than as a factor, so it does not depend on the size when read back.
  if (style.lineSpacing && *style.lineSpacing > 0) add("line-height", numberText(*style.lineSpacing) + "pt");
  return text;
}

}  // namespace viewer
