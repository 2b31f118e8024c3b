/*
 * Turns a place, which is a page and a position between two characters, into another place or into
 * the line that a cursor draws. Positions count along the page's text in reading order, where '\n'
 * separates lines, and run from 0 to the end of the last word. stepped is the base: line ranges
 * and steps between lines are put together from it. It clamps the place it is given first, and the
 * helpers for words and characters rely on that and on its test for the page's edge.
 */
#include "host/view/text/TextPlaces.h"

#include <glib.h>

#include <algorithm>
#include <cmath>

#include "host/core/FixedNumbers.h"

namespace viewer {
namespace {

int32_t pageCount(Document& document) { return document.part<PageList>().count(); }

// Answers the place behind the last word; a line end may follow it.
int32_t endOf(const PageText& text) { return text.words().empty() ? 0 : text.words().back().end; }

// Answers where the text begins, or ends, on the first page from this one on that has any.
std::optional<TextPlace> enterPages(Document& document, int32_t page, bool forward) {
  // Pages without words are passed over. A page number outside the document ends the loop at once,
  // which is how a step beyond the first or last page comes to nothing.
  for (; page >= 0 && page < pageCount(document); page += forward ? 1 : -1)
    if (const int32_t end = endOf(*PageText::of(document, page))) return TextPlace{page, forward ? 0 : end};
  return std::nullopt;
}

std::optional<TextPlace> enterNextPage(Document& document, int32_t page, bool forward) {
  return enterPages(document, page + (forward ? 1 : -1), forward);
}

// An accent that is a character of its own goes with its letter.
int32_t overCharacter(const PageText& text, int32_t position, bool forward) {
  // Moves by at least one, so the caller must not stand at the edge already. With "e" at 0 and a
  // combining accent at 1, a step forward from 0 goes on to 2.
  do position += forward ? 1 : -1;
  while (position > 0 && position < endOf(text) && g_unichar_ismark(text.characterAt(position)));
  return position;
}

int32_t overWord(const PageText& text, int32_t position, bool forward) {
  const auto& words = text.words();
  // Finds the first word that ends behind the position. With words at 0 to 5 and 6 to 11, position
  // 3 leads to 5, and 5 leads to 11. At the end of the text there is no such word to dereference.
  if (forward) return std::ranges::upper_bound(words, position, {}, &PDWordRec::end)->end;
  // The last word that begins before the position: in the same text, 8 leads back to 6, and 6 to
  // 0.
  return std::prev(std::ranges::lower_bound(words, position, {}, &PDWordRec::begin))->begin;
}

// The end of a line lies before its '\n' and the beginning behind the previous one, so one more
// character is needed to cross over.
int32_t lineEdge(const PageText& text, int32_t position, bool forward) {
  if (forward)
    while (position < endOf(text) && text.characterAt(position) != '\n') ++position;
  else
    while (position > 0 && text.characterAt(position - 1) != '\n') --position;
  return position;
}

// Answers whether the word was divided at the end of its line.
bool goesOnInNextLine(const PageText& text, const PDWordRec& word) {
  constexpr char32_t kSoftHyphen = 0xAD, kHyphen = 0x2010;
  // The test for the text's length also guards the look at the first character of the next line
  // below.
  if (word.end - word.begin < 2 || word.end + 1 >= text.length() || text.characterAt(word.end) != '\n') return false;
  const char32_t last = text.characterAt(word.end - 1);
  return (last == '-' || last == kSoftHyphen || last == kHyphen) && g_unichar_isalpha(text.characterAt(word.end - 2)) &&
         g_unichar_isalpha(text.characterAt(word.end + 1));
}

// Blanks have no box to rely on: next to one, the cursor keeps to the word.
CaretLine caretLineIn(const PageText& text, int32_t position) {
  // Behind a character the cursor takes that character's box, otherwise the box of the one that
  // follows.
  const bool followsWord = position > 0 && !g_unichar_isspace(text.characterAt(position - 1));
  const int32_t beside = followsWord ? position - 1 : position;
  const HSFixedQuad& quad = text.quad(beside);
  const bool runsLeftwards = text.runsLeftwards(beside);
  // Behind a character means its right edge in rightward text and its left edge in leftward text;
  // before a character it is the other way round.
  return followsWord != runsLeftwards ? CaretLine{quad.topRight, quad.bottomRight, runsLeftwards}
                                      : CaretLine{quad.topLeft, quad.bottomLeft, runsLeftwards};
}

// How far the point lies beside the cursor, along the text.
double distanceBeside(const CaretLine& caret, const HSFixedPoint& point) {
  // The cross product with the cursor's direction, divided by its length, is the distance at right
  // angles to it, also in turned text. For an upright cursor 12 high and a point 5 to the right,
  // that is 5 * 12 / 12 = 5. The lower bound keeps a box without height from dividing by zero.
  const double upX = toDouble(caret.top.h) - toDouble(caret.base.h),
               upY = toDouble(caret.top.v) - toDouble(caret.base.v);
  const double x = toDouble(point.h) - toDouble(caret.base.h), y = toDouble(point.v) - toDouble(caret.base.v);
  return std::abs(x * upY - y * upX) / std::max(std::hypot(upX, upY), 0.001);
}

// The page's text may have changed since the place was taken.
TextPlace insideText(const PageText& text, TextPlace place) {
  return {place.page, std::clamp(place.position, 0, endOf(text))};
}

}  // namespace

TextPlace stepped(Document& document, TextPlace from, TextStep step, bool forward) {
  const auto text = PageText::of(document, from.page);
  from = insideText(*text, from);
  if (step == TextStep::kLineEdge) return {from.page, lineEdge(*text, from.position, forward)};
  // The last page is entered from behind, hence !forward: going forward, the search runs back from
  // the last page and answers the end of the text there.
  if (step == TextStep::kDocumentEdge)
    return enterPages(document, forward ? pageCount(document) - 1 : 0, !forward).value_or(from);
  // Has to come before the steps by word and character, which need something left on the page in
  // their direction.
  if (from.position == (forward ? endOf(*text) : 0)) return enterNextPage(document, from.page, forward).value_or(from);
  return {from.page, (step == TextStep::kWord ? overWord : overCharacter)(*text, from.position, forward)};
}

// Goes to the edge of the line, one character across it, and then compares the positions of the
// line found there. The point stays the same over a run of steps, so a short line in between does
// not shift the cursor for good.
TextPlace inNextLine(Document& document, TextPlace from, const HSFixedPoint& column, bool forward) {
  const TextPlace edge = stepped(document, from, TextStep::kLineEdge, forward);
  const TextPlace beyond = stepped(document, edge, TextStep::kCharacter, forward);
  if (beyond == edge) return edge;
  const auto [begin, end] = lineAround(document, beyond);
  const auto text = PageText::of(document, beyond.page);
  int32_t nearest = begin.position;
  const auto distance = [&](int32_t position) { return distanceBeside(caretLineIn(*text, position), column); };
  // Tries each position of the line; at equal distance the earlier one stays.
  for (int32_t position = nearest + 1; position <= end.position; ++position)
    if (distance(position) < distance(nearest)) nearest = position;
  return {beyond.page, nearest};
}

TextRange wordAround(Document& document, TextPlace place) {
  const auto text = PageText::of(document, place.page);
  const auto& words = text->words();
  // Comparing with the end lets a place right behind a word belong to it: 5 finds the word from 0
  // to 5.
  auto word = std::ranges::lower_bound(words, place.position, {}, &PDWordRec::end);
  if (word == words.end()) return {place, place};
  // A word divided over lines is taken whole, whichever part was hit: "infor-" and "mation" give
  // one range, hyphen and line end included.
  auto last = word;
  while (word != words.begin() && goesOnInNextLine(*text, *std::prev(word))) --word;
  while (std::next(last) != words.end() && goesOnInNextLine(*text, *last)) ++last;
  // The punctuation round a word is not part of it.
  int32_t begin = word->begin, end = last->end;
  while (begin < end && g_unichar_ispunct(text->characterAt(begin))) ++begin;
  while (begin < end && g_unichar_ispunct(text->characterAt(end - 1))) --end;
  // A word that is all punctuation, such as a dash, would shrink to nothing and is answered as it
  // is.
  if (begin == end) return {{place.page, word->begin}, {place.page, word->end}};
  return {{place.page, begin}, {place.page, end}};
}

TextRange lineAround(Document& document, TextPlace place) {
  return {stepped(document, place, TextStep::kLineEdge, false), stepped(document, place, TextStep::kLineEdge, true)};
}

std::optional<CaretLine> caretLineAt(Document& document, TextPlace place) {
  const auto text = PageText::of(document, place.page);
  if (text->words().empty()) return std::nullopt;
  return caretLineIn(*text, insideText(*text, place).position);
}

}  // namespace viewer
