/*
 * Keeps a styled text as a list of paragraphs, takes edits to it, breaks it into lines and maps
 * between positions and points. An edit replaces the paragraphs it touches or empties their lines;
 * layOut then sets those without lines again and adds up the heights. Questions about lines,
 * carets and boxes read that result, so layOut has to run after a change and before them.
 * Positions count across the whole text, while the runs, lines and units of a paragraph count from
 * its own start; placeOf leads from one to the other.
 */
#include "host/text/EditableText.h"

#include <pango/pango.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/core/Encodings.h"

namespace viewer {
namespace {

constexpr double kWidthOfLineEnd = 3;  // in a selection

// Each of these closes a paragraph in split, which drops the unit itself; runs() later writes a
// carriage return for it, whichever it was.
bool isLineEnd(char16_t unit) {
  return unit == u'\r' || unit == u'\n' || unit == u'\v' || unit == u'\f' || unit == 0x85 || unit == 0x2028 ||
         unit == 0x2029;
}

std::u16string textOf(const RichText& runs) {
  std::u16string text;
  for (const RichRun& run : runs) text += run.text;
  return text;
}

// Joins neighbours of one style. An empty last run only holds a style until something follows, and
// gives way here. A run that ends a paragraph stays as it is, even when empty, or its mark would
// be lost.
void append(RichText& runs, RichRun run) {
  if (!runs.empty() && runs.back().text.empty() && !runs.back().endsParagraph) runs.pop_back();
  if (!runs.empty() && !runs.back().endsParagraph && runs.back().style == run.style)
    runs.back().text += run.text;
  else
    runs.push_back(std::move(run));
}

// Cuts out the units from start up to, but not including, end; an end behind the text is clamped.
// From "abc" and "def", 2 to 5 gives "c" and "de". Empty runs overlap nothing and drop out, so the
// result may have no runs at all.
RichText part(const RichText& runs, size_t start, size_t end) {
  RichText result;
  size_t at = 0;
  for (const RichRun& run : runs) {
    const size_t from = std::max(start, at), to = std::min(end, at + run.text.size());
    if (from < to) append(result, {run.text.substr(from - at, to - from), run.style});
    at += run.text.size();
  }
  return result;
}

// Answers for each UTF-16 unit of a text, and for its end, what a caret and a double click want to know.
std::vector<PangoLogAttr> stopsIn(const std::u16string& text) {
  const std::string utf8 = toUTF8(text);
  // Pango wants one entry more than there are characters; the last one describes the end of the
  // text.
  std::vector<PangoLogAttr> characters(size_t(g_utf8_strlen(utf8.data(), gssize(utf8.size()))) + 1);
  pango_get_log_attrs(utf8.data(), int(utf8.size()), -1, pango_language_get_default(), characters.data(),
                      int(characters.size()));
  std::vector<PangoLogAttr> stops(text.size() + 1);
  size_t character = 0;
  for (size_t unit = 0; unit < text.size() && character < characters.size(); ++unit) {
    // Pango counts characters, positions count units. The second half of a surrogate pair keeps a
    // zeroed entry, so no caret stops inside the pair: "a", an emoji and "b" have entries at 0, 1,
    // 3 and, for the end, 4.
    const bool isSecond =
        unit > 0 && text[unit] >= 0xDC00 && text[unit] < 0xE000 && text[unit - 1] >= 0xD800 && text[unit - 1] < 0xDC00;
    if (!isSecond) stops[unit] = characters[character++];
  }
  stops[text.size()] = characters.back();
  return stops;
}

}  // namespace

// --- The text -----------------------------------------------------------------------------------------

size_t EditableText::Paragraph::length() const {
  return std::transform_reduce(runs.begin(), runs.end(), size_t(0), std::plus(),
                               [](const RichRun& run) { return run.text.size(); });
}

EditableText::EditableText(const RichText& text, RunStyle defaults) : defaults_(std::move(defaults)) {
  // replace needs a paragraph with a run to work on. From here on there is always at least one
  // paragraph, and each has at least one run.
  paragraphs_.emplace_back().runs = {{u"", defaults_}};
  replace(0, 0, text);
}

// Cuts a text at its line ends into one paragraph or more. A line end at the very end leaves an
// empty paragraph behind it: "a\r" gives "a" and "".
std::vector<EditableText::Paragraph> EditableText::split(const RichText& text) {
  std::vector<Paragraph> paragraphs(1);
  for (const RichRun& run : text) {
    size_t start = 0;
    const auto add = [&](size_t end) {
      // Empty pieces are added too, as they carry the style of an empty paragraph.
      append(paragraphs.back().runs, {run.text.substr(start, end - start), run.style});
    };
    for (size_t i = 0; i < run.text.size(); ++i) {
      if (!isLineEnd(run.text[i])) continue;
      add(i);
      // The pair counts as one line end: in "a\r\nb" the next piece starts at 3.
      if (run.text[i] == u'\r' && i + 1 < run.text.size() && run.text[i + 1] == u'\n') ++i;
      start = i + 1;
      // The mark belongs to the line end that closes the run. Earlier ones in the same run merely
      // break lines.
      paragraphs.back().endsParagraph = run.endsParagraph && start == run.text.size();
      paragraphs.emplace_back();
    }
    add(run.text.size());
    // A marked run without a line end of its own also starts a new paragraph, unless it is the
    // last; otherwise the text would gain an empty paragraph at its end.
    if (run.endsParagraph && (run.text.empty() || !isLineEnd(run.text.back())) && &run != &text.back())
      paragraphs.emplace_back();
  }
  return paragraphs;
}

// The end of a paragraph still belongs to it, and the position after that starts the next: with
// "abc" and "de", 3 is in the first and 4 in the second. Positions behind the text fall into the
// last paragraph. The top adds up heights from the latest layout.
EditableText::Place EditableText::placeOf(size_t position) const {
  Place place{0, 0, 0};
  while (place.paragraph + 1 < paragraphs_.size()) {
    const Paragraph& paragraph = paragraphs_[place.paragraph];
    const size_t length = paragraph.length();
    if (position <= place.start + length) break;
    place.start += length + 1;
    place.top += paragraph.height;
    ++place.paragraph;
  }
  return place;
}

size_t EditableText::length() const {
  size_t length = paragraphs_.size() - 1;
  for (const Paragraph& paragraph : paragraphs_) length += paragraph.length();
  return length;
}

RichText EditableText::runs(size_t start, size_t end) const {
  RichText result;
  if (start >= end) return result;
  for (Place place = placeOf(start); place.paragraph < paragraphs_.size() && place.start < end; ++place.paragraph) {
    const Paragraph& paragraph = paragraphs_[place.paragraph];
    const size_t lineEnd = place.start + paragraph.length();
    RichText runs = part(paragraph.runs, std::max(start, place.start) - place.start, end - place.start);
    // The range reaches past this paragraph, so it includes the separator. With "abc" and "de", 2
    // to 5 gives "c\r" and "d". The mark goes along, so split can restore it when the runs are put
    // back.
    if (lineEnd < end && place.paragraph + 1 < paragraphs_.size()) {
      // The range starts right at the separator, which needs a run to stand in.
      if (runs.empty()) runs.push_back({u"", paragraph.runs.back().style});
      runs.back().text += u'\r';
      runs.back().endsParagraph = paragraph.endsParagraph;
    }
    std::ranges::move(runs, std::back_inserter(result));
    place.start = lineEnd + 1;
  }
  return result;
}

std::u16string EditableText::units(size_t start, size_t end) const { return textOf(runs(start, end)); }

RunStyle EditableText::styleAt(size_t position) const {
  const Place place = placeOf(position);
  const RichText& runs = paragraphs_[place.paragraph].runs;
  size_t end = place.start;
  // Between two runs the earlier one wins, so typing goes on in the style of what stands to the
  // left in reading order; at the start of a paragraph it is that of the first run.
  for (const RichRun& run : runs)
    if ((end += run.text.size()) >= position) return run.style;
  return runs.back().style;
}

// Builds new paragraphs from what stays of the first one, the new text and what stays of the last
// one, then swaps them in. Replacing 2 to 5 of "abc" and "def" by "X\rY" gives "abX" and "Yef".
// They come without lines, which tells layOut to set them. Start must not lie behind end.
void EditableText::replace(size_t start, size_t end, const RichText& text) {
  const Place first = placeOf(start), last = placeOf(end);
  const Paragraph& before = paragraphs_[first.paragraph];
  const Paragraph& after = paragraphs_[last.paragraph];
  std::vector<Paragraph> changed = split(text);
  for (Paragraph& paragraph : changed)
    for (RichRun& run : paragraph.runs) run.style.fillFrom(defaults_);

  RichText head = part(before.runs, 0, start - first.start);
  for (RichRun& run : changed.front().runs) append(head, std::move(run));
  changed.front().runs = std::move(head);
  // The new text may be a single paragraph, then front and back are the same one; the head has to
  // be joined before the tail.
  for (RichRun& run : part(after.runs, end - last.start, after.length())) append(changed.back().runs, std::move(run));
  changed.back().endsParagraph = after.endsParagraph;
  // Happens when everything in a paragraph is deleted. It keeps a run, so that styleAt and the
  // layout find a style.
  for (Paragraph& paragraph : changed)
    if (paragraph.runs.empty()) paragraph.runs.push_back({u"", before.runs.back().style});

  // The references before and after point into this vector and are dead from here on.
  const auto place = paragraphs_.erase(paragraphs_.begin() + ptrdiff_t(first.paragraph),
                                       paragraphs_.begin() + ptrdiff_t(last.paragraph) + 1);
  paragraphs_.insert(place, std::make_move_iterator(changed.begin()), std::make_move_iterator(changed.end()));
}

// Splits the runs of each paragraph in the range into three parts, changes the middle one and
// joins them again, which also merges runs that have become alike.
void EditableText::restyle(size_t start, size_t end, const std::function<void(RunStyle&)>& change) {
  size_t paragraphStart = 0;
  for (Paragraph& paragraph : paragraphs_) {
    const size_t length = paragraph.length();
    if (paragraphStart <= end && paragraphStart + length >= start) {
      const size_t from = std::max(start, paragraphStart) - paragraphStart;
      const size_t to = std::min(end - paragraphStart, length);
      RichText runs = part(paragraph.runs, 0, from), middle = part(paragraph.runs, from, to);
      // part would drop the empty run, yet its style is the one in which typing starts there.
      if (length == 0) middle = paragraph.runs;
      for (RichRun& run : middle) {
        change(run.style);
        append(runs, std::move(run));
      }
      for (RichRun& run : part(paragraph.runs, to, length)) append(runs, std::move(run));
      paragraph.runs = std::move(runs);
      paragraph.lines.clear();
    }
    paragraphStart += length + 1;
  }
}

// --- Lines --------------------------------------------------------------------------------------------

void EditableText::setWidth(double width, bool isFixed) {
  if (width == width_ && isFixed == isFixed_) return;
  width_ = width;
  isFixed_ = isFixed;
  hasMoved_ = true;
  for (Paragraph& paragraph : paragraphs_) paragraph.lines.clear();
}

void EditableText::setLines(Paragraph& paragraph) const {
  paragraph.lines = TextLayout(paragraph.runs, defaults_).lines(width_);
  // Counts on at least one line, even for an empty paragraph; so do lineOf and positionAt.
  paragraph.height = paragraph.lines.back().top + paragraph.lines.back().height;
  paragraph.width = 0;
  for (const TextLine& line : paragraph.lines) paragraph.width = std::max(paragraph.width, line.width);

  // Lines and their characters count bytes of UTF-8, so this table leads from bytes to units. "a",
  // "é" and an emoji, of 1, 2 and 4 bytes, give 0, 1 1, 2 2 2 2, and 4 for the end.
  paragraph.units.clear();
  size_t unit = 0;
  for (const char byte : toUTF8(textOf(paragraph.runs))) {
    const bool isFirst = (byte & 0xC0) != 0x80;
    if (isFirst) paragraph.units.push_back(unit);
    if (!isFirst) paragraph.units.push_back(paragraph.units.back());
    // A first byte of this form starts four bytes, which are a surrogate pair in UTF-16.
    if (isFirst) unit += (byte & 0xF8) == 0xF0 ? 2 : 1;
  }
  paragraph.units.push_back(unit);
}

// Sets only paragraphs without lines, but stacks all of them, since a new height moves what
// follows. If the middle one of three, each 20 high, grows to 40 and the width stays, the change
// reaches from 20 to 80.
EditableText::Extent EditableText::layOut() {
  Extent extent;
  const double heightBefore = height_, longestBefore = longest_;
  bool isFirst = true;
  height_ = longest_ = 0;
  for (Paragraph& paragraph : paragraphs_) {
    const double top = height_;
    const bool isNew = paragraph.lines.empty();
    if (isNew) setLines(paragraph);
    height_ += paragraph.height;
    longest_ = std::max(longest_, paragraph.width);
    if (!isNew) continue;
    if (std::exchange(isFirst, false)) extent.changedTop = top;
    extent.changedBottom = height_;
  }
  extent.width = isFixed_ ? width_ : longest_;
  extent.height = height_;
  // In a box as wide as its longest line, a new longest line shifts the others as well, through
  // leftOf.
  if (hasMoved_ || (!isFixed_ && longest_ != longestBefore)) extent.changedTop = 0;
  // Whatever stands below has moved. The larger height also covers the strip that a shorter text
  // leaves behind.
  if (hasMoved_ || height_ != heightBefore || extent.changedTop == 0)
    extent.changedBottom = std::max(height_, heightBefore);
  hasMoved_ = false;
  return extent;
}

// Lines know their place in the widest box; this one may be as narrow as its longest line.
double EditableText::leftOf(const TextLine& line) const {
  const double room = width_ - line.width;
  if (isFixed_ || room <= 0 || !std::isfinite(room)) return line.x;
  // Keeps the share of free room on the left: a line of 100 centred in 300 has x = 100; if the
  // longest is 200, it moves to 100 * 100 / 200 = 50.
  return line.x * (longest_ - line.width) / room;
}

void EditableText::forEachLine(double top, double bottom,
                               const std::function<void(const TextLine&, double, double)>& visit) const {
  double at = 0;
  for (const Paragraph& paragraph : paragraphs_) {
    if (at >= bottom) return;
    if (at + paragraph.height > top)
      for (const TextLine& line : paragraph.lines)
        if (at + line.top < bottom && at + line.top + line.height > top) visit(line, leftOf(line), at + line.top);
    at += paragraph.height;
  }
}

// --- The caret ----------------------------------------------------------------------------------------

// If a line breaks at the position, the caret stands at the start of the next line.
EditableText::LinePlace EditableText::lineOf(size_t position) const {
  const Place place = placeOf(position);
  const Paragraph& paragraph = paragraphs_[place.paragraph];
  LinePlace found{&paragraph, &paragraph.lines.front(), place.start, place.top};
  for (const TextLine& line : paragraph.lines) {
    const LinePlace next{&paragraph, &line, place.start, place.top + line.top};
    if (next.first() > position) break;
    found = next;
  }
  return found;
}

double EditableText::xOf(const LinePlace& place, size_t position) const {
  const double left = leftOf(*place.line);
  const LineCharacter* last = nullptr;
  for (const LineCharacter& character : place.line->places) {
    const size_t start = place.start + place.paragraph->units[character.start];
    const size_t end = place.start + place.paragraph->units[character.end];
    if (position >= start && position < end) {
      // A character may cover several units, as a ligature does; a position within takes its share
      // of the width, so the middle of two units in a width of 10 is at 5. From right to left this
      // counts from the right edge.
      const double into = character.width * double(position - start) / double(end - start);
      return left + character.x + (character.isRightToLeft ? character.width - into : into);
    }
    if (end == position) last = &character;
  }
  // Nothing starts or ends here, as on an empty line. Otherwise the position is the end of the
  // line, on the far side of its last character.
  if (!last) return left;
  return left + last->x + (last->isRightToLeft ? 0 : last->width);
}

EditableText::Caret EditableText::caretAt(size_t position) const {
  const LinePlace place = lineOf(position);
  return {xOf(place, position), place.top, place.line->height};
}

size_t EditableText::positionAt(double x, double y) const {
  size_t start = 0;
  double top = 0;
  const Paragraph* paragraph = &paragraphs_.front();
  for (const Paragraph& one : paragraphs_) {
    paragraph = &one;
    // Points above the text fall into the first paragraph, those below into the last.
    if (y < top + one.height || &one == &paragraphs_.back()) break;
    top += one.height;
    start += one.length() + 1;
  }
  const TextLine* line = &paragraph->lines.front();
  for (const TextLine& one : paragraph->lines)
    if (y >= top + one.top) line = &one;

  const LinePlace place{paragraph, line, start, top + line->top};
  size_t nearest = place.first();
  double distance = TextLayout::kUnlimited;
  const std::vector<PangoLogAttr> stops = stopsIn(textOf(paragraph->runs));
  for (size_t position = place.first(); position <= place.last(); ++position) {
    // lineOf puts the end of a broken line at the start of the next one, so a caret there would
    // jump away from the point.
    const bool isOnNextLine = position == place.last() && line != &paragraph->lines.back();
    if (!stops[position - start].is_cursor_position || isOnNextLine) continue;
    const double away = std::abs(xOf(place, position) - x);
    // Of two equally near places the earlier one stays.
    if (away >= distance) continue;
    nearest = position;
    distance = away;
  }
  return nearest;
}

// Joins characters that touch into one box for each line. Where directions mix, a range may fall
// apart into several boxes on the same line.
std::vector<EditableText::Box> EditableText::boxesOf(size_t start, size_t end) const {
  std::vector<Box> boxes;
  if (start >= end) return boxes;
  Place place = placeOf(start);
  for (; place.paragraph < paragraphs_.size() && place.start < end; ++place.paragraph) {
    const Paragraph& paragraph = paragraphs_[place.paragraph];
    for (const TextLine& line : paragraph.lines) {
      const double left = leftOf(line), top = place.top + line.top;
      const size_t firstOfLine = boxes.size();
      for (const LineCharacter& character : line.places) {
        const size_t position = place.start + paragraph.units[character.start];
        // A character is marked as a whole, by its first unit.
        if (position < start || position >= end) continue;
        Box* const last = boxes.size() > firstOfLine ? &boxes.back() : nullptr;
        if (last && std::abs(last->left + last->width - left - character.x) < 0.01)
          last->width += character.width;
        else
          boxes.push_back({left + character.x, top, character.width, line.height});
      }
    }
    const size_t lineEnd = place.start + paragraph.length();
    // A selected separator shows as a narrow strip behind the text; the last paragraph has none.
    if (lineEnd >= start && lineEnd < end && place.paragraph + 1 < paragraphs_.size()) {
      const Caret caret = caretAt(lineEnd);
      boxes.push_back({caret.x, caret.top, kWidthOfLineEnd, caret.height});
    }
    place.start = lineEnd + 1;
    place.top += paragraph.height;
  }
  return boxes;
}

size_t EditableText::before(size_t position, Unit unit) const {
  const Place place = placeOf(position);
  if (unit == Unit::kParagraph) return place.start;
  if (unit == Unit::kLine) return lineOf(position).first();
  // Steps over the separator to the end of the previous paragraph, for words as well.
  if (position == place.start) return position > 0 ? position - 1 : 0;
  const std::vector<PangoLogAttr> stops = stopsIn(textOf(paragraphs_[place.paragraph].runs));
  // Starts one unit before the position, so a caret already at a word's start goes on to the
  // previous word: in "one two", 7 leads to 4 and 4 to 0.
  for (size_t at = position - place.start; at-- > 0;)
    if (unit == Unit::kWord ? stops[at].is_word_start : stops[at].is_cursor_position) return place.start + at;
  return place.start;
}

size_t EditableText::after(size_t position, Unit unit) const {
  const Place place = placeOf(position);
  const Paragraph& paragraph = paragraphs_[place.paragraph];
  const size_t end = place.start + paragraph.length();
  if (unit == Unit::kParagraph) return end;
  if (unit == Unit::kLine) {
    const LinePlace line = lineOf(position);
    // The end of a broken line is also the start of the next, where lineOf would show the caret.
    // So a line from 0 to 4 answers the stop before, such as 3. An empty line has nothing to step
    // back over.
    return line.last() == end || line.last() == line.first() ? line.last() : before(line.last(), Unit::kCharacter);
  }
  // Steps over the separator, but not past the end of the text.
  if (position == end) return std::min(position + 1, length());
  const std::vector<PangoLogAttr> stops = stopsIn(textOf(paragraph.runs));
  for (size_t at = position - place.start + 1; at < stops.size(); ++at)
    if (unit == Unit::kWord ? stops[at].is_word_end : stops[at].is_cursor_position) return place.start + at;
  return end;
}

size_t EditableText::toTheSide(size_t position, bool right, Unit unit) const {
  const LinePlace place = lineOf(position);
  bool isRightToLeft = false;
  for (const LineCharacter& character : place.line->places) {
    const size_t start = place.start + place.paragraph->units[character.start];
    const size_t end = place.start + place.paragraph->units[character.end];
    // Between two characters both match, and the later one in the list decides. An empty line
    // counts as left to right.
    if (position >= start && position <= end) isRightToLeft = character.isRightToLeft;
  }
  // In text from right to left, going right means going back.
  return right != isRightToLeft ? after(position, unit) : before(position, unit);
}

}  // namespace viewer
