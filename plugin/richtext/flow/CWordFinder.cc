#include "plugin/richtext/flow/CWordFinder.h"

#include <algorithm>
#include <string_view>

namespace {

// 1: a word ends between the two.
constexpr std::string_view kBoundaries[kPairedClasses] = {
    // OP CL QU GL NS EX SY IS PR PO NU AL ID IN HY BA BB B2 ZW CM follows
    "11100001000000111111",  // OP
    "11100001000000111111",  // CL
    "11100001000000111111",  // QU
    "00000001000000011111",  // GL
    "00000001000000011111",  // NS
    "00000001001100111111",  // EX
    "00000001000000111111",  // SY
    "00000001000000111111",  // IS
    "00000001000000011111",  // PR
    "00000001000000111111",  // PO
    "00000100000000011111",  // NU
    "00000100000010011111",  // AL
    "00000001000100111111",  // ID
    "00000001000000011111",  // IN
    "00000001000000011111",  // HY
    "11111111111111111111",  // BA
    "11111111111111111111",  // BB
    "11111111111111111111",  // B2
    "11111111111111111111",  // ZW
    "11111111111111111111",  // CM
};

}  // namespace

bool CWordFinder::isWordBoundary(CClass before, CClass after) {
  if (before == CClass::kSpace || after == CClass::kSpace) return before != after;
  const auto paired = [](CClass c) {
    return std::size_t(c < CClass::kUnassigned ? c : IsHardBreak(c) ? CClass::kCM : CClass::kAL);
  };
  return kBoundaries[paired(before)][paired(after)] == '1';
}

std::vector<int32_t> CWordFinder::getWordBreaks() const {
  std::vector<int32_t> breaks;
  const int32_t first = traverser_.countContiguousSpaces(0);
  if (first == traverser_.length()) return breaks;
  int32_t candidate = first;  // what a full stop ends: the character before it
  CClass previous = traverser_.getCClass(first);
  for (int32_t i = first; i < traverser_.length(); ++i) {
    const CClass current = traverser_.getCClass(i);
    const bool isBoundary = isWordBoundary(previous, current);
    if (!isBoundary || !isTerminal(current)) candidate = i;
    if (isBoundary && (breaks.empty() || breaks.back() != candidate)) breaks.push_back(candidate);
    previous = current;
  }
  return breaks;
}

std::vector<int32_t> EStrGetWordBreaks(const CEStr& text, PDFont font) {
  const std::u16string units = text.utf16();
  return CWordFinder(CStringTraverser(units, font)).getWordBreaks();
}

int32_t EStrFindPreviousBreak(const CEStr& text, int32_t index) {
  const std::u16string units = text.utf16();
  const CStringTraverser traverser(units);
  for (int32_t i = std::min(index, traverser.length() - 1); i > 0; --i)
    if (units[std::size_t(i)] != u' ' && traverser.canBreak(-1, i - 1)) return i;
  return 0;
}

int32_t EStrFindNextBreak(const CEStr& text, int32_t index) {
  const std::u16string units = text.utf16();
  const CStringTraverser traverser(units);
  index = std::max(index, 0);
  if (index + traverser.countContiguousSpaces(index) >= traverser.length()) return traverser.length();
  const int32_t end = traverser.findFirstBreakReverse(index);
  return end - traverser.countContiguousSpacesReverse(end - 1);
}
