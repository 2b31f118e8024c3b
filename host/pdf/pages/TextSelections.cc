/*
 * Turns places that a person points at, or a rectangle, into a selection, and answers what is
 * asked about one: its quadrilaterals, text, ranges, and a widened copy for redaction. A selection
 * holds for each page the shared page text and ranges of words with offsets; most functions turn
 * these into character positions with beginOf and endOf, and back with rangeOf. placesNear settles
 * both ends before selectText walks the pages between them. provideTextSelections puts the
 * functions into the two host tables, where selections travel as raw pointers.
 */
#include "host/pdf/pages/TextSelections.h"

#include <algorithm>
#include <string>

#include "host/api/CoreTool.h"
#include "host/api/viewer/RedactionAids.h"
#include "host/core/Errors.h"

namespace viewer {
namespace {

// The sum of two coordinates may not fit HSFixed, so it is formed in 64 bits. Opposite corners
// give the middle of a tilted parallelogram, too.
HSFixedPoint centreOf(const HSFixedQuad& quad) {
  return {HSFixed((int64_t(quad.topLeft.h) + quad.bottomRight.h) / 2),
          HSFixed((int64_t(quad.topLeft.v) + quad.bottomRight.v) / 2)};
}

void enumerateQuads(PDTextSelect selection, PDModel::QuadVisitor* visit, void* clientData) {
  for (const auto& [page, text, ranges] : selection->parts)
    for (const PDTextSelectRange& range : ranges) {
      const int32_t begin = text->beginOf(range), end = text->endOf(range);
      for (const PDWordRec& word : text->words()) {
        // A selected blank behind the word is marked, too: marks on a line shall not have gaps, and a blank can be
        // marked alone.
        const int32_t from = std::max(begin, word.begin), to = std::min(end, word.end + text->hasBlankAt(word.end));
        // With a word at 5 to 9 and a blank at 9, the range 6 to 20 gives 6 to 10, and the range 9
        // to 10 gives the blank alone.
        if (from >= to) continue;
        const HSFixedQuad quad = text->quadAround(from, to);
        if (!visit(page, &quad, clientData)) return;
      }
    }
}

// Hands over the UTF-16 text with the high byte first, so 'A' becomes 00 41, and counts bytes, not
// characters. The bytes live only during the call, and an empty text causes none.
void enumerateText(PDTextSelect selection, PDModel::TextVisitor* visit, void* clientData) {
  std::string bytes;
  for (const char16_t unit : textOfSelection(*selection)) {
    bytes += char(unit >> 8);
    bytes += char(unit & 0xFF);
  }
  if (!bytes.empty()) visit(reinterpret_cast<const uint8_t*>(bytes.data()), int32_t(bytes.size()), clientData);
}

int32_t countRanges(PDTextSelect selection) {
  size_t count = 0;
  for (const auto& part : selection->parts) count += part.ranges.size();
  return int32_t(count);
}

// The index runs on through all parts: with two ranges in the first part, index 3 is range 1 of
// the second. A negative index only sinks further and ends in the error.
void rangeAt(PDTextSelect selection, int32_t index, PDTextSelectRange* range) {
  for (const auto& part : selection->parts) {
    if (index >= 0 && size_t(index) < part.ranges.size()) {
      *range = part.ranges[size_t(index)];
      return;
    }
    index -= int32_t(part.ranges.size());
  }
  raise(kErrorBadParameter, "the selection has no such range");
}

// The caller owns the new selection, which has no parts, but is not null, when nothing is selected
// on the page.
PDTextSelect partOnPage(PDTextSelect selection, int32_t page) {
  auto* only = new PDTextSelectRec;
  for (const auto& part : selection->parts)
    if (part.page == page) only->parts.push_back(part);
  return only;
}

// Answers whether the middle of the quadrilateral lies in the mark.
bool quadCovers(const HSFixedQuad* mark, const HSFixedQuad* quad) { return contains(*mark, centreOf(*quad)); }

bool isLevel(Document& document, const TextPlace& place) {
  return place.position <= PageText::of(document, place.page)->endOfLevelText();
}

// Under a scan nobody knows where a single letter stands, so a range that touches a recognised
// word grows to all of it: 12 to 14 in a word at 10 to 16 becomes 10 to 16. The given selection
// stays as it is, and empty ranges stay empty.
PDTextSelect newSelectionToRedact(PDTextSelect selection) {
  auto whole = std::make_unique<PDTextSelectRec>(*selection);
  for (auto& [page, text, ranges] : whole->parts)
    for (PDTextSelectRange& range : ranges) {
      int32_t begin = text->beginOf(range), end = text->endOf(range);
      if (begin >= end) continue;
      for (const PDWordRec& word : text->words())
        if (word.begin < end && begin < word.end && text->isRecognised(word.begin)) {
          begin = std::min(begin, word.begin);
          end = std::max(end, word.end);
        }
      range = text->rangeOf(begin, end);
    }
  return whole.release();
}

}  // namespace

std::u16string textOfSelection(const PDTextSelectRec& selection) {
  std::u16string text;
  for (const auto& [page, from, ranges] : selection.parts)
    for (const PDTextSelectRange& range : ranges) {
      // A range that already ends in a line end gets no second one.
      if (!text.empty() && text.back() != u'\n') text += u"\r\n";
      text += from->text(from->beginOf(range), from->endOf(range));
    }
  return text;
}

TextPlace placeNear(Document& document, const TextPoint& at) {
  return {at.page, PageText::of(document, at.page)->positionNear(at.point)};
}

// The start's position counts only on its own page; on another one, -1 stands for none.
TextPlace placeNear(Document& document, const TextPoint& at, const TextPlace& start) {
  return {at.page,
          PageText::of(document, at.page)
              ->positionNear(at.point, isLevel(document, start) ? PageText::Among::kLevelText : PageText::Among::kAll,
                             at.page == start.page ? start.position : -1)};
}

// The end is sought from the start, and then the start again from that end. A slanted start stays,
// since a level end would confine the second search to level text.
std::pair<TextPlace, TextPlace> placesNear(Document& document, const TextPoint& from, const TextPoint& to) {
  const TextPlace start = placeNear(document, from), end = placeNear(document, to, start);
  return {isLevel(document, start) ? placeNear(document, from, end) : start, end};
}

PDTextSelect selectText(Document& document, TextPlace from, TextPlace to, const PagesGoOn& goesOn) {
  // The references that minmax answers stay valid because both places are parameters.
  const auto [first, last] = std::minmax(from, to);
  auto selection = std::make_unique<PDTextSelectRec>();
  for (int32_t page = first.page; page <= last.page; ++page) {
    if (goesOn && !goesOn(page - first.page, last.page - first.page + 1)) raise(kErrorNeedsNoMessage);
    auto text = PageText::of(document, page);
    const int32_t begin = page == first.page ? first.position : 0;
    // Slanted text comes behind the level text and is left out, unless the selection begins at or
    // behind the end of the level text.
    const int32_t endOfPage = begin < text->endOfLevelText() ? text->endOfLevelText() : text->length();
    const int32_t end = page == last.page ? std::min(last.position, text->length()) : endOfPage;
    if (begin < end) selection->parts.push_back({page, text, {text->rangeOf(begin, end)}});
  }
  return selection.release();
}

PDTextSelect selectWordsIn(Document& document, int32_t page, const HSFixedRect& rect) {
  const auto text = PageText::of(document, page);
  std::vector<PDTextSelectRange> ranges;
  // Not -1, or word 0 would seem to continue a range that does not exist yet.
  int32_t previous = -2;
  for (int32_t index = 0; index < int32_t(text->words().size()); ++index) {
    const PDWordRec& word = text->words()[size_t(index)];
    const HSFixedPoint centre = centreOf(text->quadAround(word.begin, word.end));
    if (centre.h < rect.left || centre.h > rect.right || centre.v < rect.bottom || centre.v > rect.top) continue;
    // Neighbouring words share a range: words 2, 3 and 5 give the ranges 2 to 3 and 5 to 5.
    if (index != previous + 1) ranges.push_back({index, index, 0, 0});
    ranges.back().lastWord = previous = index;
    ranges.back().endOffset = word.end - word.begin;
  }
  return ranges.empty() ? nullptr : new PDTextSelectRec{{{page, text, ranges}}};
}

void provideTextSelections() {
  HostTable& model = *gPDModelHFT;
  // Ends the selections that the other entries create with new, so each must be passed here once.
  model.provide<PDModel::destroyTextSelection, [](PDTextSelect selection) { delete selection; }>();
  model.provide<PDModel::enumerateSelectionQuads, &enumerateQuads>();
  model.provide<PDModel::enumerateSelectionText, &enumerateText>();
  model.provide<PDModel::countSelectionRanges, &countRanges>();
  model.provide<PDModel::selectionRange, &rangeAt>();
  model.provide<PDModel::newSelectionToRedact, &newSelectionToRedact>();

  HostTable& tool = *gCoreToolHFT;
  tool.provide<CoreTool::batchTextSelection, [](PDTextSelect, int32_t) {}>();
  tool.provide<CoreTool::textSelectionOnPage, &partOnPage>();
  tool.provide<CoreTool::newTextSelectionInRect, [](PDDoc document, int32_t page, const HSFixedRect* rect) {
    return selectWordsIn(documentOf(document), page, *rect);
  }>();
  tool.provide<CoreTool::nextTextSelection, [](PDTextSelect) { return PDTextSelect(); }>();
  tool.provide<CoreTool::quadCovers, &quadCovers>();
}

}  // namespace viewer
