#include "host/pdf/pages/ShownCharacters.h"

#include <hb.h>

#include <algorithm>
#include <cmath>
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

// What fonts tell of their height may be nothing, that of small letters, or a box that holds the largest sign of all.
// Marks on the text would be hairs then, or reach into the lines round it. So a box is about as high as its font size.
void giveSoundHeight(HSFixedRect& box, double size) {
  constexpr double kLeast = 0.7, kMost = 1.3, kBelowLine = 0.25, kExcessBelow = 0.4;
  const double bottom = toDouble(box.bottom), top = toDouble(box.top), height = (top - bottom) / size;
  if (height < kLeast) {
    box.bottom = toFixed(bottom - kBelowLine * size);
    box.top = toFixed(bottom + (1 - kBelowLine) * size);
  } else if (height > kMost) {
    box.bottom = toFixed(bottom + kExcessBelow * (height - kMost) * size);
    box.top = toFixed(bottom + (kExcessBelow * (height - kMost) + kMost) * size);
  }
}

// Of fonts that are made of drawings poppler only guesses the size. Chinese and Japanese signs are as wide as it.
double sizeOf(const ShownCharacter& character, double told) {
  const double width = toDouble(character.box.right) - toDouble(character.box.left);
  return g_unichar_iswide(character.code) && width > 0 ? std::min(told, width) : told;
}

// Only in lines that stand upright: the boxes of others lie on their sides.
void giveSoundHeights(PopplerPage* page, PopplerRectangle& area, Characters& characters) {
  std::vector<double> sizes(characters.size());
  GList* const all = poppler_page_get_text_attributes_for_area(page, &area);
  for (GList* item = all; item; item = item->next) {
    const auto& style = *static_cast<const PopplerTextAttributes*>(item->data);
    for (size_t i = size_t(style.start_index); i < sizes.size() && i <= size_t(style.end_index); ++i)
      sizes[i] = style.font_size;
  }
  poppler_page_free_text_attributes(all);
  for (auto begin = characters.begin(); begin != characters.end();) {
    const auto end = std::ranges::find(begin, characters.end(), U'\n', &ShownCharacter::code);
    if (end - begin > 1) {
      const HSFixedRect &first = begin->box, &last = end[-1].box;
      if (std::abs(toDouble(last.left) - toDouble(first.left)) >
          std::abs(toDouble(last.bottom) - toDouble(first.bottom)))
        for (auto one = begin; one != end; ++one)
          if (const double size = sizeOf(*one, sizes[size_t(one - characters.begin())]); size > 0)
            giveSoundHeight(one->box, size);
    }
    begin = end == characters.end() ? end : end + 1;
  }
}

// As if a mouse was dragged from above one upper corner of the page to below the opposite lower one. What it comes to
// last is cut off where the mouse is, so that is far outside, where a line may run out of the paper.
Characters read(PopplerPage* page, bool fromTheRight, Heights heights) {
  constexpr double kOutside = 20'000;
  double width = 0, height = 0;
  poppler_page_get_size(page, &width, &height);
  PopplerRectangle area{-kOutside, -kOutside, width + kOutside, height + kOutside};
  if (fromTheRight) std::swap(area.x1, area.x2);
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
  if (heights == Heights::kSound) giveSoundHeights(page, area, characters);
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

Characters charactersIn(const std::string& file, Heights heights) {
  const OpenPageFile opened(file);
  if (!opened.page()) return {};
  Characters characters = read(opened.page(), false, heights);
  if (!characters.empty() && std::ranges::none_of(characters, &isRightToLeft)) return characters;

  // A page that is mostly written from right to left is whole only when it is read from that side.
  if (Characters mirrored = read(opened.page(), true, heights); mirrored.size() > characters.size())
    characters = mirrored;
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
  Characters characters = read(opened.page(), false, Heights::kTold);
  if (std::ranges::any_of(characters, &isRightToLeft))
    std::ranges::copy(read(opened.page(), true, Heights::kTold), std::back_inserter(characters));
  return characters;
}

}  // namespace viewer
