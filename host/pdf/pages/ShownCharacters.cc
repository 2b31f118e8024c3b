#include "host/pdf/pages/ShownCharacters.h"

#include <hb.h>

#include <algorithm>
#include <span>

#include "host/core/FixedNumbers.h"
#include "host/pdf/pages/PageReader.h"

namespace viewer {
namespace {

using Characters = std::vector<ShownCharacter>;

// Answers no direction for blanks and punctuation.
hb_direction_t directionOf(const ShownCharacter& character) {
  if (g_unichar_isdigit(character.code)) return HB_DIRECTION_LTR;
  if (!g_unichar_isalpha(character.code)) return HB_DIRECTION_INVALID;
  return hb_script_get_horizontal_direction(hb_unicode_script(hb_unicode_funcs_get_default(), character.code));
}

// Orders the line from left to right, with a blank in every gap. Poppler's own blanks are not to be trusted in such
// lines.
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

// Nobody can tell for sure which way a line runs, and whether a number belongs to the words on its right or its left.
enum class Order {
  kUsual,         // the way that most letters do, or that of both ends
  kFromTheRight,  // and each number stands for itself; in Arabic a hyphen ends one, too
};

// A stretch of the other direction reaches from its first letter to its last.
Characters inReadingOrder(Characters line, Order order) {
  line = asSeen(std::move(line));
  const auto isLeftToRight = [](const ShownCharacter& character) {
    return !g_unichar_isdigit(character.code) && directionOf(character) == HB_DIRECTION_LTR;
  };
  const bool leftwards =
      order == Order::kFromTheRight || (isRightToLeft(line.front().code) && isRightToLeft(line.back().code)) ||
      std::ranges::count_if(line, &isRightToLeft, &ShownCharacter::code) > std::ranges::count_if(line, isLeftToRight);
  const hb_direction_t usual = leftwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR;
  const hb_direction_t other = leftwards ? HB_DIRECTION_LTR : HB_DIRECTION_RTL;
  if (leftwards) std::ranges::reverse(line);
  for (ShownCharacter& character : line) character.runsLeftwards = leftwards;
  for (auto first = line.begin(); (first = std::ranges::find(first, line.end(), other, &directionOf)) != line.end();) {
    const bool isNumberApart = order == Order::kFromTheRight && g_unichar_isdigit(first->code);
    auto last = std::find_if(first, line.end(), [&](const ShownCharacter& character) {
      return directionOf(character) == usual ||
             (isNumberApart &&
              (character.code == ' ' ||
               (character.code == '-' && std::ranges::any_of(line, &isArabic, &ShownCharacter::code))));
    });
    while (directionOf(last[-1]) != other) --last;
    std::reverse(first, last);
    // A single digit runs as its line does: beside another number it would seem to stand on its head.
    if (leftwards && last - first == 1) ++first;
    for (; first != last; ++first) first->runsLeftwards = !leftwards;
  }
  return line;
}

bool isLevel(std::span<const ShownCharacter> line) {
  return line.front().box.bottom < line.back().box.top && line.back().box.bottom < line.front().box.top;
}

// Answers whether the text goes on in the next piece, a line or another column. Where it does, that piece lies below.
bool goesOn(const Characters& piece, const Characters& next) {
  const auto boxOf = [](const Characters& characters) {
    const HSFixedRect &first = characters.front().box, &last = characters.back().box;
    return HSFixedRect{std::min(first.left, last.left), std::max(first.top, last.top),
                       std::max(first.right, last.right), std::min(first.bottom, last.bottom)};
  };
  const HSFixedRect above = boxOf(piece), below = boxOf(next);
  const double height = toDouble(above.top) - toDouble(above.bottom), step = toDouble(above.top) - toDouble(below.top);
  return std::max(above.left, below.left) < std::min(above.right, below.right) && step > 0 && step < 2.5 * height;
}

size_t countOfBreaks(const std::vector<const TextPiece*>& pieces) {
  size_t count = 0;
  for (size_t i = 1; i < pieces.size(); ++i) count += !goesOn(pieces[i - 1]->characters, pieces[i]->characters);
  return count;
}

void add(Characters& all, const Characters& lines) {
  if (lines.empty()) return;
  if (!all.empty()) {
    const HSFixedRect& last = all.back().box;
    all.push_back({'\n', {last.right, last.bottom, last.right, last.bottom}});
  }
  all.insert(all.end(), lines.begin(), lines.end());
}

void addLine(Characters& all, const Characters& line, Order order) {
  const bool mayRunLeftwards = std::ranges::any_of(line, &isRightToLeft, &ShownCharacter::code) && isLevel(line);
  add(all, mayRunLeftwards ? inReadingOrder(line, order) : line);
}

}  // namespace

bool isRightToLeft(char32_t letter) { return directionOf({letter, {}}) == HB_DIRECTION_RTL; }

bool isArabic(char32_t letter) { return g_unichar_get_script(letter) == G_UNICODE_SCRIPT_ARABIC; }

bool mayEndLine(char32_t letter) {
  switch (g_unichar_get_script(letter)) {
    case G_UNICODE_SCRIPT_KHMER:
    case G_UNICODE_SCRIPT_LAO:
    case G_UNICODE_SCRIPT_MYANMAR:
    case G_UNICODE_SCRIPT_THAI:
      return true;
    default:
      return g_unichar_iswide(letter);
  }
}

// Most programs draw the text in the order in which it is read. Only then do columns, cells and line numbers come
// apart. Some draw it font by font, though, and there the way in which it is laid out tells more.
PageCharacters charactersIn(const std::string& file, Boxes boxes) {
  const ReadPage page = readPage(file, boxes);
  std::vector<const TextPiece*> laidOut;
  std::vector<Characters> lines;
  for (const std::vector<TextPiece>& pieces : page.lines) {
    Characters& line = lines.emplace_back();
    for (const TextPiece& piece : pieces) {
      laidOut.push_back(&piece);
      if (!line.empty()) {
        const HSFixedRect& last = line.back().box;
        line.push_back({' ', {last.right, last.top, piece.characters.front().box.left, last.bottom}});
      }
      line.insert(line.end(), piece.characters.begin(), piece.characters.end());
    }
  }
  std::vector<const TextPiece*> drawn = laidOut;
  std::ranges::stable_sort(drawn, {}, &TextPiece::place);
  const auto read = [&](bool asDrawn, Order order) {
    Characters all;
    if (asDrawn)
      for (const TextPiece* piece : drawn) addLine(all, piece->characters, order);
    else
      for (const Characters& line : lines) addLine(all, line, order);
    return all;
  };
  const bool isDrawnAsLaidOut = drawn == laidOut && laidOut.size() == lines.size();
  const bool isDrawnInOrder = countOfBreaks(drawn) <= countOfBreaks(laidOut) * 6 / 5 + 2;
  Characters best = read(isDrawnInOrder, Order::kUsual), other;
  if (!isDrawnAsLaidOut || std::ranges::any_of(best, &ShownCharacter::runsLeftwards))
    other = read(!isDrawnInOrder, Order::kFromTheRight);
  add(best, page.slanted);
  return {std::move(best), page.slantedQuads, std::move(other), page.toPaper};
}

}  // namespace viewer
