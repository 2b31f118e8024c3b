// Where lines may break between two characters: classes of characters and a table of pairs, in the manner of the
// Unicode line breaking algorithm (UAX #14). All wrapping and word breaking of comments goes by them.
#pragma once

#include <cstddef>
#include <cstdint>

#include "host/api/HostTypes.h"

enum class CClass : uint8_t {
  kOP,  // opening punctuation
  kCL,  // closing punctuation
  kQU,  // quotation marks
  kGL,  // sticks to both neighbours
  kNS,  // begins no line
  kEX,  // exclamation and question marks
  kSY,  // slash
  kIS,  // comma, full stop, colon: within numbers
  kPR,  // before numbers
  kPO,  // behind numbers
  kNU,  // digits
  kAL,  // letters, and all that is not listed
  kID,  // ideographs
  kIN,  // dots that stay together
  kHY,  // hyphen
  kBA,  // break behind
  kBB,  // break before
  kB2,  // break on either side
  kZW,  // break without width
  kCM,  // marks on the character before, and control codes
  kUnassigned,
  kSpace,
  kCR,
  kLF,
  kBK,  // page and line separators
  kHighSurrogate,
  kLowSurrogate,
};
// Tables of pairs have the classes before kUnassigned.
inline constexpr auto kPairedClasses = std::size_t(CClass::kUnassigned);

// Japanese text has more characters that begin no line (small kana) or end none.
CClass CharClassFromUCS(char16_t unit, bool japanese);
CClass CharClassFromPDFDoc(uint8_t code);
// The class of a character that comes in the codes of the font.
CClass CharClassFromPDFont(const uint8_t* bytes, int32_t length, PDFont font);

// Whether a line may end between two characters; spaces: whether there are spaces between them.
bool IsBreakOpportunity(CClass before, CClass after, bool spaces);

constexpr bool IsHardBreak(CClass c) { return c == CClass::kCR || c == CClass::kLF || c == CClass::kBK; }
constexpr bool IsWithoutWidth(CClass c) { return IsHardBreak(c) || c == CClass::kCM; }
