/*
 * Finds where a point of the old version of a document belongs in the new one, by comparing words
 * and tagged structure. mapPoint tries three ways in turn: the element that the comment covers,
 * the word nearest to the point, and at last the neighbours of that word. Each works with old
 * positions, asks CDocComparison for matching words, and carries the shift over to the point. A
 * Landing also says whether the match can be relied on, for which isInContext looks at the words
 * round about. The boxes of elements come from BoxCollector, which walks the structure tree.
 */
#include "plugin/review/migration/Anchors.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "host/api/Mox.h"
#include "host/api/PDSRead.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/CFPRect.h"

namespace {
constinit const CLazyAtom MC_K{"MC"};
constinit const CLazyAtom OBJR_K{"OBJR"};
constinit const CLazyAtom StructElem_K{"StructElem"};
}  // namespace

namespace Migration {
namespace {

MoxObj elementAt(PDDoc document, int32_t page, HSFixedPoint point) {
  return PDSRead::elementAtPoint(CSmartPDPage(document, page), &point);
}

// Walks down from one element and gathers the boxes of its content in the order of the tree. The
// range of pages is inclusive at both ends, and an instance serves a single walk, as the visited
// elements are remembered.
class BoxCollector {
 public:
  BoxCollector(PDDoc document, int32_t firstPage, int32_t lastPage, bool includeAnnotations)
      : document_(document), firstPage_(firstPage), lastPage_(lastPage), includeAnnotations_(includeAnnotations) {}

  void visit(MoxObj element, int depth) {
    constexpr int kDeepest = 100;
    // A damaged tree can lead back to itself or be endlessly deep. An element already seen is not
    // entered again, so its boxes are counted once, and below depth 100 the walk gives up.
    if (depth > kDeepest || !visited_.insert(element).second) return;
    for (int32_t index = 0, count = PDSRead::countKids(element); index < count; ++index) {
      MoxObj kid, page;
      // Kids that are elements are followed whatever their page; other content counts only when
      // its page is known.
      const HSAtom kind = PDSRead::elementKid(element, index, &kid, &page);
      if (kind == StructElem_K)
        visit(kid, depth + 1);
      else if (page)
        add(kind, kid, PDModel::pageNumberFromObject(page));
    }
  }

  std::vector<CSourceContext::Box> boxes;

 private:
  void add(HSAtom kind, MoxObj kid, int32_t page) {
    // Stands before the page is acquired below, so pages out of range are never opened for their
    // boxes.
    if (page < firstPage_ || page > lastPage_) return;
    if (HSFixedRect box; kind == MC_K && PDSRead::markedContentBox(kid, CSmartPDPage(document_, page), &box))
      boxes.push_back({page, box});
    // An object reference may point to something other than an annotation, so the annotation is
    // checked before its rectangle is read.
    if (kind == OBJR_K && includeAnnotations_ && PDModel::isAnnotationValid(PDModel::annotationFromObject(kid)))
      boxes.push_back({page, PIMoxGetRect(kid, Rect_K)});
  }

  const PDDoc document_;
  const int32_t firstPage_, lastPage_;
  const bool includeAnnotations_;
  std::set<MoxObj> visited_;
};

// Tells whether the comment lies over more than half of the element under its anchor, as a markup
// over a paragraph does and a small note does not.
bool covers(const CFPRect& covered, PDDoc document, const PagePoint& place) {
  const MoxObj element = elementAt(document, place.page, place.point.toFixedPoint());
  if (!element) return false;
  const auto boxes = getBBoxesFromStructureElement(document, element, place.page, place.page, false);
  if (boxes.empty()) return false;
  CFPRect all = CFPRect::fromFixed(boxes.front().rect), common;
  for (const auto& box : boxes) all = all.unionWith(CFPRect::fromFixed(box.rect));
  // For an element of 100 by 20 the overlap must exceed 1000. A markup of 60 by 20 inside it has
  // 1200 and covers it; a note of 20 by 20 has 400 and does not.
  return all.intersect(covered, common) && common.width() * common.height() > all.width() * all.height() / 2;
}

// The box of the element under the point: of several the one that holds the point, else the first.
std::optional<CFPRect> structureBoxAt(PDDoc document, const PagePoint& place) {
  const HSFixedPoint point = place.point.toFixedPoint();
  const MoxObj element = elementAt(document, place.page, point);
  if (!element) return std::nullopt;
  const auto boxes = getBBoxesFromStructureElement(document, element, place.page, place.page, false);
  if (boxes.empty()) return std::nullopt;
  const auto around = std::ranges::find_if(boxes, [&](const auto& box) { return HFFixedPointInRect(box.rect, point); });
  return CFPRect::fromFixed(around != boxes.end() ? around->rect : boxes.front().rect);
}

// The box of an element goes by the letters, that of a word by its font: so the middle of a word decides.
std::vector<int32_t> wordsInRect(PDDoc document, int32_t page, const CFPRect& rect) {
  const PageWords words(document, page);
  std::vector<int32_t> inside;
  for (int32_t index = 0; index < words.count(); ++index)
    if (rect.contains(calculateCenter(words.quadsOf(index)))) inside.push_back(index);
  return inside;
}

PagePoint centerOfWords(PDDoc document, int32_t page, const std::vector<int32_t>& indexes) {
  const PageWords words(document, page);
  FixedQuadVector quads;
  for (const int32_t index : indexes) std::ranges::copy(words.quadsOf(index), std::back_inserter(quads));
  return {page, calculateCenter(quads)};
}

bool liesOnText(PDDoc document, int32_t page, const CFPRect& rect) {
  // Works with the upright bounds of each quad, so for slanted words it also counts the corners
  // beside the letters.
  const PageWords words(document, page);
  for (int32_t index = 0; index < words.count(); ++index)
    for (const HSFixedQuad& quad : words.quadsOf(index))
      if (CFPRect common; rect.intersect(boundsOf(quad), common)) return true;
  return false;
}

// What stood beside the text must not hide it where lines have become longer: it goes up and down with its line then,
// and not across.
void keepBesideText(const CDocComparison& comparison, const PagePoint& old, const CFPRect& covered, double height,
                    Landing& landing) {
  // Moves the covered area by as much as the anchor would move, then looks for text under it on
  // the page where the comment lands.
  const auto hidesText = [&](const CFPPoint& point) {
    const CFPRect there = CFPRect(covered).offset(point.h - old.point.h, point.v - old.point.v);
    return liesOnText(comparison.newDocument(), landing.place.page, there);
  };
  // Nothing is corrected when the new place is free of text, or when the comment lay on text
  // before and may do so again.
  if (!hidesText(landing.place.point) || liesOnText(comparison.oldDocument(), old.page, covered)) return;
  // Old distance from the left, new height: from (50, 700) with a word that moved to height 650
  // the comment goes to (50, 650). If text is there too, the first place is kept but no longer
  // called sure.
  const CFPPoint beside(old.point.h, height);
  if (hidesText(beside))
    landing.isSure = false;
  else
    landing.place.point = beside;
}

// The comment keeps its distance from the word, unless that would bring it to another one.
std::optional<Landing> mapPointByWord(const CDocComparison& comparison, const PagePoint& old, const CFPRect& covered) {
  const auto nearest = findNearestWordPoint(comparison.oldDocument(), old.page, old.point.toFixedPoint());
  const auto match = nearest ? comparison.getMatchingWordToken({old.page, nearest->wordIndex}) : std::nullopt;
  if (!match) return std::nullopt;
  const CFPPoint from = calculateCenter(nearest->quads);
  PagePoint place = centerOfWords(comparison.newDocument(), match->page, {match->word});
  // Adds the way the word has gone. If its centre went from (100, 700) to (130, 650), the point
  // (110, 705) goes to (140, 655).
  const CFPPoint moved = CFPPoint(old.point).offset(place.point.h - from.h, place.point.v - from.v);
  const auto next = findNearestWordPoint(comparison.newDocument(), match->page, moved.toFixedPoint());
  // In a new layout the same distance may end nearer to a different word. The point then stays on
  // the centre of the matching word, as set above.
  if (next && next->wordIndex == match->word) place.point = moved;
  Landing landing{place,
                  isInContext(comparison, PageWords(comparison.oldDocument(), old.page), nearest->wordIndex, *match)};
  // Gets the height of the shifted point even if the centre of the word was chosen, so a comment
  // moved aside keeps its old distance from the line.
  keepBesideText(comparison, old, covered, moved.v, landing);
  return landing;
}

// Recognises an element by its words: those inside the old box are matched, and the element at the
// centre of their matches is taken for the new one. Without a box on either side, or without a
// match, the caller goes on to the nearest word.
std::optional<Landing> mapPointByStructure(const CDocComparison& comparison, const PagePoint& old) {
  const std::optional<CFPRect> oldBox = structureBoxAt(comparison.oldDocument(), old);
  if (!oldBox) return std::nullopt;
  const std::vector<int32_t> oldWords = wordsInRect(comparison.oldDocument(), old.page, *oldBox);
  const auto matches = comparison.matchWordTokens(old.page, oldWords);
  if (matches.empty()) return std::nullopt;
  // Only the first page of matches is used. Words that went elsewhere count against the share
  // below.
  const auto& [page, words] = *matches.begin();
  const std::optional<CFPRect> newBox =
      structureBoxAt(comparison.newDocument(), centerOfWords(comparison.newDocument(), page, words));
  if (!newBox) return std::nullopt;
  // Measured from the lower left corner: if that goes from (72, 500) to (72, 420), the point drops
  // by 80.
  const CFPPoint moved = CFPPoint(old.point).offset(newBox->left - oldBox->left, newBox->bottom - oldBox->bottom);
  // Sure when more than half of the words have come along: 6 of 10 give 12 > 10, while 5 of 10
  // give 10 and fall short.
  return Landing{{page, moved}, words.size() * 2 > oldWords.size()};
}

}  // namespace

CSourceContext findSourceContext(PDDoc document, int32_t page, HSFixedPoint point, HSAtom) {
  // The element is kept even when a word is found; the kind then says that the word leads.
  CSourceContext context{.element = elementAt(document, page, point)};
  if (context.element) context.kind = CSourceContext::kStructureElement;
  const std::optional<CPDWordPoint> word = findNearestWordPoint(document, page, point);
  if (!word) return context;
  context.kind = CSourceContext::kWord;
  context.wordPage = page;
  context.wordQuads = word->quads;
  return context;
}

std::vector<CSourceContext::Box> getBBoxesFromStructureElement(PDDoc document, MoxObj element, int32_t firstPage,
                                                               int32_t lastPage, bool includeAnnotations) {
  BoxCollector collector(document, firstPage, lastPage, includeAnnotations);
  collector.visit(element, 0);
  // A member is not moved out by itself on return, so without std::move the whole list would be
  // copied.
  return std::move(collector.boxes);
}

bool isInContext(const CDocComparison& comparison, const PageWords& oldWords, int32_t oldWord,
                 const CDocComparison::CWordToken& match) {
  constexpr int32_t kFarthest = 2;  // a word may have come in between, or broken
  constexpr int32_t kLettersOfWord = 5;
  const auto lettersOf = [&](int32_t word) {
    // An ordinary word weighs 5 and a word of one character 1. As more than 5 are needed, two
    // ordinary words suffice, but single characters have to be six in a row.
    return PDModel::countWordCharacters(oldWords[word]) == 1 ? 1 : kLettersOfWord;
  };
  int32_t letters = lettersOf(oldWord);
  for (const int32_t step : {-1, 1}) {
    // Each direction starts again from the match, while the weight adds up over both. The second
    // one is not walked once the first has brought enough.
    int32_t last = match.word;
    for (int32_t word = oldWord + step; word >= 0 && word < oldWords.count() && letters <= kLettersOfWord;
         word += step) {
      const auto next = comparison.getMatchingWordToken({oldWords.page(), word});
      // The neighbour must have its match on the same page, within two places of the previous one:
      // after 20, a match at 22 continues the chain and one at 23 ends it.
      if (!next || next->page != match.page || std::abs(next->word - last) > kFarthest) break;
      last = next->word;
      letters += lettersOf(word);
    }
  }
  // The only word of a page has no neighbours that could confirm it, so it counts by itself.
  return letters > kLettersOfWord || oldWords.count() == 1;
}

std::optional<PagePoint> mapPointByNeighbours(const CDocComparison& comparison, const PagePoint& old) {
  const PDDoc document = comparison.oldDocument();
  const auto nearest = findNearestWordPoint(document, old.page, old.point.toFixedPoint());
  if (!nearest) return std::nullopt;
  const PageWords words(document, old.page);
  // Starts at 1 because the nearest word itself is the one that is gone, and widens evenly, trying
  // the word before ahead of the word behind. Going up to count - 1 reaches the far end of the
  // page even from its first or last word.
  for (int32_t distance = 1; distance < words.count(); ++distance)
    for (const int32_t word : {nearest->wordIndex - distance, nearest->wordIndex + distance})
      if (const auto match = comparison.getMatchingWordToken({old.page, word});
          match && isInContext(comparison, words, word, *match))
        return centerOfWords(comparison.newDocument(), match->page, {match->word});
  return std::nullopt;
}

std::optional<Landing> mapPoint(const CDocComparison& comparison, const PagePoint& old, const CFPRect& covered) {
  std::optional<Landing> found;
  // Failing to follow the element is not final: the nearest word is tried next.
  if (covers(covered, comparison.oldDocument(), old)) found = mapPointByStructure(comparison, old);
  if (!found) found = mapPointByWord(comparison, old, covered);
  if (found) return found;
  const std::optional<PagePoint> near = mapPointByNeighbours(comparison, old);
  // A place found through neighbours is only close by, so it is never called sure.
  return near ? std::optional(Landing{*near, false}) : std::nullopt;
}

}  // namespace Migration
