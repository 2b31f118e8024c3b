/*
 * Reads a CMap into two tables, one of code spaces and one of glyph ranges, and answers lookups
 * from them. The constructor calls read, which takes an identity map, a file of this machine or an
 * embedded stream; the latter two go through parse, which calls read again for a base map. Later
 * glyph ranges win over earlier ones, which is how a map overrides its base.
 */
#include "host/content/CodeMap.h"

#include <algorithm>
#include <charconv>
#include <qpdf/BufferInputSource.hh>
#include <qpdf/QPDFTokenizer.hh>
#include <ranges>

#include "host/content/Content.h"
#include "host/core/Refusal.h"
#include "host/core/files/Files.h"
#include "host/text/FontEncodings.h"

namespace viewer::content {
namespace {

using Token = QPDFTokenizer::Token;

constexpr char kUnknownCodes[] = "A font has codes that cannot be told apart.";
// Four bytes is what valueOf can pack into 32 bits. The code spaces are limited in number because
// lengthOfCode goes through all of them for each code.
constexpr size_t kLongestMap = size_t(4) << 20, kLongestCode = 4, kMostSpaces = 1000;
constexpr int kDeepestMap = 8;

std::string codeOf(const Token& token) {
  const std::string& code = token.getValue();
  if (token.getType() != QPDFTokenizer::tt_string || code.empty() || code.size() > kLongestCode) refuse(kUnknownCodes);
  return code;
}

uint32_t wholeNumberOf(const Token& token) {
  const std::string& digits = token.getValue();
  uint32_t number = 0;
  if (token.getType() != QPDFTokenizer::tt_integer ||
      std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc())
    refuse(kUnknownCodes);
  return number;
}

uint32_t valueOf(std::string_view code) {
  uint32_t value = 0;
  for (const char byte : code) value = value << 8 | uint8_t(byte);
  return value;
}

}  // namespace

CodeMap::CodeMap(const Object& encoding) {
  read(encoding, 0);
  if (spaces_.size() > kMostSpaces) refuse(kUnknownCodes);
}

void CodeMap::read(Object encoding, int depth) {
  // Base maps may name each other in a circle; the depth ends that.
  if (depth > kDeepestMap) refuse(kUnknownCodes);
  if (encoding.isNameAndEquals("/Identity-H") || encoding.isNameAndEquals("/Identity-V")) {
    // Two-byte codes from 0000 to FFFF stand for the glyph of the same number: 00 41 gives 65.
    spaces_.push_back({std::string(2, '\0'), "\xFF\xFF"});
    glyphs_.push_back(spaces_.back());
    isVertical_ = encoding.getName().ends_with('V');
  } else if (encoding.isName()) {
    const std::string file = fileOfCharacterMap(encoding.getName().substr(1));
    if (file.empty()) refuse("A font needs a character map that this computer does not have.");
    parse(readWholeFile(file), depth);
  } else {
    const std::optional<std::string> text = soundData(encoding, kLongestMap);
    if (!text) refuse(kUnknownCodes);
    // The base is read first, so that this map's own ranges come later and override it, and its
    // writing direction is the default for /WMode.
    if (Object base = entry(encoding, "/UseCMap"); !base.isNull()) read(base, depth + 1);
    isVertical_ = numberEntry(encoding, "/WMode", isVertical_) == 1;
    parse(*text, depth);
  }
}

void CodeMap::parse(const std::string& text, int depth) {
  const auto input = std::make_shared<BufferInputSource>("map", text);
  QPDFTokenizer tokenizer;
  tokenizer.allowEOF();
  std::vector<Token> operands;
  bool hasBase = false;
  std::string section;  // the word that began it; the one at its end may be wrong
  for (Token token; (token = tokenizer.readToken(input, "", true)).getType() != QPDFTokenizer::tt_eof;) {
    if (token.getType() != QPDFTokenizer::tt_word) {
      operands.push_back(token);
      continue;
    }
    const std::string& word = token.getValue();
    const size_t count = operands.size();
    if (word.starts_with("begin")) section = word;
    const auto ends = [&](const char* beginning) { return word.starts_with("end") && section == beginning; };
    if (ends("begincodespacerange")) {
      for (size_t i = 0; i + 1 < count; i += 2) spaces_.push_back({codeOf(operands[i]), codeOf(operands[i + 1])});
    } else if (ends("begincidrange")) {
      for (size_t i = 0; i + 2 < count; i += 3)
        glyphs_.push_back({codeOf(operands[i]), codeOf(operands[i + 1]), wholeNumberOf(operands[i + 2])});
    } else if (ends("begincidchar")) {
      for (size_t i = 0; i + 1 < count; i += 2)
        glyphs_.push_back({codeOf(operands[i]), codeOf(operands[i]), wholeNumberOf(operands[i + 1])});
    } else if (count > 0 && (ends("beginbfchar") || ends("beginbfrange"))) {
      refuse(kUnknownCodes);  // some readers take these for glyphs, and others pass over them
    } else if (word == "usecmap" && count > 0 && operands.back().getType() == QPDFTokenizer::tt_name) {
      if (std::exchange(hasBase, true)) refuse(kUnknownCodes);
      // Skipped when code spaces are there already, as after a /UseCMap in the stream's
      // dictionary; otherwise the base would be read twice.
      if (spaces_.empty()) read(Object::newName(operands.back().getValue()), depth + 1);
    } else if (word == "def" && count >= 2 && operands[count - 2].getValue() == "/WMode") {
      isVertical_ = wholeNumberOf(operands.back()) == 1;
    }
    // This also drops the count that stands before a begin word, so that at the end word the
    // operands are the entries alone.
    operands.clear();
  }
}

size_t CodeMap::lengthOfCode(std::string_view bytes) const {
  size_t shortest = SIZE_MAX;
  for (const auto& [first, last, glyph] : spaces_) {
    bool isInside = first.size() == last.size() && first.size() <= bytes.size();
    // Bytes are compared place by place, not as one number: with <8140> to <9FFC> the bytes 82 20
    // are outside, because 20 is below 40.
    for (size_t i = 0; isInside && i < first.size(); ++i)
      isInside = uint8_t(first[i]) <= uint8_t(bytes[i]) && uint8_t(bytes[i]) <= uint8_t(last[i]);
    if (isInside) shortest = std::min(shortest, first.size());
  }
  // A length is at least 1, as codeOf refuses empty codes, so a caller that steps by it moves on.
  if (shortest == SIZE_MAX) refuse(kUnknownCodes);
  return shortest;
}

uint32_t CodeMap::glyphOf(std::string_view code) const {
  // In a range from <0100> to <01FF> that starts at glyph 500, the code 01 05 gives 500 + (261 -
  // 256) = 505. A code in no range gives 0.
  for (const Range& range : glyphs_ | std::views::reverse)
    if (range.first.size() == code.size() && range.first <= code && code <= range.last)
      return range.glyph + (valueOf(code) - valueOf(range.first));
  return 0;
}

}  // namespace viewer::content
