#include "host/pdf/pages/ShownCharacters.h"

#include <hb.h>

#include <algorithm>
#include <span>

#include "host/core/FixedNumbers.h"
#include "host/pdf/pages/OpenPageFile.h"

namespace viewer {
namespace {

using Characters = std::vector<ShownCharacter>;

// None for blanks and punctuation.
hb_direction_t directionOf(const ShownCharacter& character) {
  if (g_unichar_isdigit(character.code)) return HB_DIRECTION_LTR;
  if (!g_unichar_isalpha(character.code)) return HB_DIRECTION_INVALID;
  return hb_script_get_horizontal_direction(hb_unicode_script(hb_unicode_funcs_get_default(), character.code));
}
bool isRightToLeft(const ShownCharacter& character) { return directionOf(character) == HB_DIRECTION_RTL; }

// Poppler turns text from right to left round and puts marks about it, but gives the boxes as they stand, and none for
// the marks. This has one code for each box.
std::u32string codesOfBoxes(const char* text) {
  constexpr gunichar kBeginRightwards = 0x202A, kBeginLeftwards = 0x202B, kEnd = 0x202C;
  std::u32string codes;
  std::vector<size_t> begun;
  for (; text && *text; text = g_utf8_next_char(text)) {
    const gunichar code = g_utf8_get_char(text);
    if (code == kBeginRightwards || code == kBeginLeftwards) {
      begun.push_back(codes.size());
    } else if (code == kEnd && !begun.empty()) {
      std::reverse(codes.begin() + ptrdiff_t(begun.back()), codes.end());
      begun.pop_back();
    } else {
      codes += code == '\n' || code == '\r' || code == '\f' ? '\n' : g_unichar_isspace(code) ? ' ' : code;
    }
  }
  return codes;
}

// As if a mouse was dragged from one upper corner of the page to the opposite lower one.
Characters read(PopplerPage* page, bool fromTheRight) {
  double width = 0, height = 0;
  poppler_page_get_size(page, &width, &height);
  PopplerRectangle area{fromTheRight ? width : 0, 0, fromTheRight ? 0 : width, height};
  const std::u32string codes = codesOfBoxes(Owned<char, &g_free>(poppler_page_get_text_for_area(page, &area)).get());
  PopplerRectangle* found = nullptr;
  guint count = 0;
  poppler_page_get_text_layout_for_area(page, &area, &found, &count);
  const Owned<PopplerRectangle, &g_free> boxes(found);
  Characters characters;
  for (size_t i = 0; i < std::min<size_t>(count, codes.size()); ++i) {
    const PopplerRectangle& box = found[i];
    characters.push_back(
        {codes[i], {toFixed(box.x1), toFixed(height - box.y1), toFixed(box.x2), toFixed(height - box.y2)}});
  }
  return characters;
}

// From left to right, with a blank in every gap. Poppler's own blanks are not to be trusted in such lines.
Characters asSeen(Characters line) {
  std::erase_if(line, [](const ShownCharacter& character) { return character.code == ' '; });
  std::ranges::stable_sort(line, {}, [](const ShownCharacter& one) { return int64_t{one.box.left} + one.box.right; });
  Characters seen;
  for (const ShownCharacter& character : line) {
    const HSFixedRect& box = character.box;
    const HSFixed end = seen.empty() ? box.left : seen.back().box.right;
    if (toDouble(box.left) - toDouble(end) > 0.15 * (toDouble(box.top) - toDouble(box.bottom)))
      seen.push_back({' ', {end, box.top, box.left, box.bottom}});
    seen.push_back(character);
  }
  return seen;
}

// The line runs the way that most of its letters do. A stretch of the other direction reaches from its first letter to
// its last.
Characters inReadingOrder(Characters line) {
  line = asSeen(std::move(line));
  const bool leftwards =
      std::ranges::count_if(line, &isRightToLeft) > std::ranges::count(line, HB_DIRECTION_LTR, &directionOf);
  const hb_direction_t usual = leftwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR;
  const hb_direction_t other = leftwards ? HB_DIRECTION_LTR : HB_DIRECTION_RTL;
  if (leftwards) std::ranges::reverse(line);
  for (ShownCharacter& character : line) character.runsLeftwards = leftwards;
  for (auto first = line.begin(); (first = std::ranges::find(first, line.end(), other, &directionOf)) != line.end();) {
    auto last = std::ranges::find(first, line.end(), usual, &directionOf);
    while (directionOf(last[-1]) != other) --last;
    std::reverse(first, last);
    for (; first != last; ++first) first->runsLeftwards = !leftwards;
  }
  return line;
}

bool isLevel(std::span<const ShownCharacter> line) {
  return line.front().box.bottom < line.back().box.top && line.back().box.bottom < line.front().box.top;
}

}  // namespace

Characters charactersIn(const std::string& file) {
  const OpenPageFile opened(file);
  if (!opened.page()) return {};
  Characters characters = read(opened.page(), false);
  if (!characters.empty() && std::ranges::none_of(characters, &isRightToLeft)) return characters;

  // A page that is mostly written from right to left is whole only when it is read from that side.
  if (Characters mirrored = read(opened.page(), true); mirrored.size() > characters.size()) characters = mirrored;
  Characters ordered;
  for (auto begin = characters.begin(); begin != characters.end();) {
    const auto end = std::ranges::find(begin, characters.end(), U'\n', &ShownCharacter::code);
    Characters line(begin, end);
    if (std::ranges::any_of(line, &isRightToLeft) && isLevel(line)) line = inReadingOrder(std::move(line));
    ordered.insert(ordered.end(), line.begin(), line.end());
    if ((begin = end) != characters.end()) ordered.push_back(*begin++);
  }
  return ordered;
}

Characters allCharactersIn(const std::string& file) {
  const OpenPageFile opened(file);
  if (!opened.page()) return {};
  Characters characters = read(opened.page(), false);
  if (std::ranges::any_of(characters, &isRightToLeft))
    std::ranges::copy(read(opened.page(), true), std::back_inserter(characters));
  return characters;
}

}  // namespace viewer
