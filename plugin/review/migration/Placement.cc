/*
 * Puts a copy of one comment into the new document, where its old surroundings are now.
 * migrateAnnot() picks the way by subtype: marks of text follow the words under them, carets
 * follow a character, and other comments except redactions move along with an anchor point. When
 * that yields no copy, migrateUnmatched() makes one that counts as unsure. migrateReply() needs
 * the copy of the parent first and takes the page from it. Some helpers answer null when they
 * can't make a copy; migrateAnnot() drops that, and required() turns it into an error.
 */
#include "plugin/review/migration/Placement.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "plugin/appearance/layout/DrawLineEnding.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/review/migration/Anchors.h"
#include "plugin/review/migration/PageWords.h"
#include "plugin/tools/text/EditingMarks.h"

namespace Migration {
namespace {

CFPRect rectOf(const CAgg& params) { return params[rect_K].toCFPRect().normalize(); }

bool isTextMarkup(HSAtom subtype) {
  return subtype == Highlight_K || subtype == Squiggly_K || subtype == Underline_K || subtype == StrikeOut_K;
}

// The properties of a copy that lies elsewhere: its pop-up hangs from the new place.
CAgg onPage(CAgg params, int32_t page) {
  params[page_K] = page;
  params.remove(popupRect_K);
  return params;
}

void turnIntoNote(CAgg& params) {
  // The rectangle stays in the properties: copyShifted() still needs it for a reply, while
  // migrateUnmatched() removes it once it has found a better point.
  params[point_K] = rectOf(params).center().toFixedPoint();
  params[type_K] = Text_K;
  params.remove(intent_K);
  params[modDate_K] = miTimeGetTime();
}

CPDAnnot* required(CPDAnnot* copy) {
  if (!copy) raiseHostError(kErrorBadState);
  return copy;
}

// --- By a point ----------------------------------------------------------------------------------

// The plainer ending is the tail.
bool isArrowHeadPair(HSAtom head, HSAtom tail) {
  // Endings of the same rank make no pair, so a line with two arrow heads has no head. An arrow
  // head against a circle is 2 to 1, and a circle against no ending is 1 to 0.
  const auto rank = [](HSAtom ending) {
    return ending == None_K ? 0 : LineEndingStyleOf(ending).isArrowHead() ? 2 : 1;
  };
  return rank(head) > rank(tail);
}

struct Anchor {
  CFPPoint point;
  CFPRect covered = {};  // nothing for what points somewhere
};

Anchor anchorOf(const CAgg& params) {
  const HSAtom subtype = params[type_K].toHSAtom();
  if (const CAgg& callout = params[callout_K]; subtype == FreeText_K && callout[2].getType() != CAgg::kVoid)
    return {{callout[0].todouble(), callout[1].todouble()}};
  if (subtype == Line_K || subtype == PolyLine_K) {
    const CFPPoints points = toPoints(params[subtype == Line_K ? points_K : vertices_K]);
    const HSAtom begin = params[arrowBegin_K].toHSAtom(), end = params[arrowEnd_K].toHSAtom();
    if (!points.empty() && isArrowHeadPair(begin, end)) return {points.front()};
    if (!points.empty() && isArrowHeadPair(end, begin)) return {points.back()};
  }
  // What is drawn under a word belongs to it, and not to the next line.
  constexpr double kAbove = 3;
  const CFPRect rect = rectOf(params);
  // A flat drawing counts as an underline. One of 100 by 10 does, since 20 < 100, and its anchor
  // lies 3 above its top edge; one of 80 by 50 does not, and its anchor is its centre.
  if ((subtype == Ink_K || subtype == Line_K || subtype == PolyLine_K) && rect.height() * 2 < rect.width())
    return {{rect.center().h, rect.top + kAbove}, rect};
  return {rect.center(), rect};
}

// How far a stretch that has left the page must come back, so that a person can get hold of it.
double wayBack(double low, double high, double pageLow, double pageHigh) {
  constexpr double kMargin = 20;
  // On a page from 0 to 600, a stretch from 610 to 650 gets 600 - 20 - 610 = -30 and then lies
  // from 580 to 620. One that still overlaps the page is not moved.
  return high < pageLow ? pageLow + kMargin - high : low > pageHigh ? pageHigh - kMargin - low : 0;
}

CPDAnnot* copyShifted(PDDoc document, const CAgg& params, int32_t page, CFPPoint shift) {
  HSFixedRect cropBox;
  PDModel::pageCropBox(CSmartPDPage(document, page), &cropBox);
  const CFPRect box = CFPRect::fromFixed(cropBox), shifted = rectOf(params).offset(shift.h, shift.v);
  // Corrected before anything is placed, so that the rectangle and the callout move by the same
  // shift and stay together.
  shift.offset(wayBack(shifted.left, shifted.right, box.left, box.right),
               wayBack(shifted.bottom, shifted.top, box.bottom, box.top));

  CAgg place = CAgg::HSAtomMap{{rect_K, rectOf(params).offset(shift.h, shift.v)}};
  if (const CAgg::Vector* callout = params[callout_K].getIf<CAgg::kVector>())
    for (std::size_t i = 0; i < callout->size(); ++i)
      place[callout_K][i] = (*callout)[i].todouble() + (i % 2 ? shift.v : shift.h);
  CPDAnnot* const copy = gCPDAnnotFactory->newAnnot(document, onPage(params, page), kUndoable);
  if (!copy) return nullptr;
  copy->setParams(std::move(place), kNoTrace);
  copy->heelPopup();
  return copy;
}

Placed migrateByAnchorPoint(const CDocComparison& comparison, const CAgg& params) {
  const Anchor anchor = anchorOf(params);
  const std::optional<Landing> found = mapPoint(comparison, {params[page_K].toHSInt32(), anchor.point}, anchor.covered);
  if (!found) return {};
  const auto& [page, point] = found->place;
  // The comment keeps its distance from what it is about: an anchor at (100, 200) that lands on
  // (130, 180) gives a shift of (30, -20).
  return {{copyShifted(comparison.newDocument(), params, page, {point.h - anchor.point.h, point.v - anchor.point.v})},
          found->isSure};
}

// --- Marks of text -------------------------------------------------------------------------------

using WordPart = CDocComparison::CWordPart;

// Lines may climb or fall, as on a scan that lay askew. The box round a mark on such a line holds other lines, too.
bool coversMostOf(const HSFixedQuad& mark, const HSFixedQuad& quad) {
  // The top edge of the letter gives the slope of its line. Both quads are turned back by it
  // before their boxes are taken, so the boxes don't reach into the neighbouring lines. The lower
  // limit of the length avoids a division by zero.
  const CFPPoint along(double(quad.topRight.h) - quad.topLeft.h, double(quad.topRight.v) - quad.topLeft.v);
  const double length = std::max(std::hypot(along.h, along.v), 1.0), cosine = along.h / length, sine = along.v / length;
  const CFPMatrix level{cosine, -sine, sine, cosine};
  const CFPRect letter = boundsOf(quad, level);
  CFPRect common;
  // More than half is needed in both directions: for a letter 10 wide and 12 high, the common part
  // must be wider than 5 and higher than 6. A mark that just brushes the next letter or line
  // doesn't count.
  return boundsOf(mark, level).intersect(letter, common) && common.width() > letter.width() / 2 &&
         common.height() > letter.height() / 2;
}

// The letters of a word that the marks cover, and those between them.
std::optional<WordPart> markedPart(const FixedQuadVector& marks, PDWord word, int32_t page, int32_t index) {
  const int32_t count = PDModel::countWordCharacters(word);
  std::optional<WordPart> part;
  for (int32_t character = 0; character < count; ++character) {
    HSFixedQuad quad;
    if (!PDModel::wordCharacterQuad(word, character, &quad)) continue;
    if (std::ranges::none_of(marks, [&](const HSFixedQuad& mark) { return coversMostOf(mark, quad); })) continue;
    // The first covered letter opens the part and each later one moves its end. With letters 1 and
    // 3 of five covered, it runs from 1 up to 4. When the last letter is covered, the end is
    // kWordEnd, so that the mark reaches the end of the new word even if that has become longer.
    if (!part) part = {page, index, character};
    part->end = character + 1 < count ? character + 1 : CDocComparison::kWordEnd;
  }
  return part;
}

struct MarkedWords {
  std::map<int32_t, std::vector<WordPart>> found;  // by page; empty when all are gone
  bool areSure;
};

MarkedWords matchesOfMarkup(const CDocComparison& comparison, CAgg params) {
  const FixedQuadVector marked = ToQuads(params[quads_K]);
  // Only a quick choice of words by their upright boxes; markedPart() then decides letter by
  // letter.
  const auto isTouched = [&](const HSFixedQuad& quad) {
    CFPRect common;
    return std::ranges::any_of(
        marked, [&](const HSFixedQuad& mark) { return boundsOf(mark).intersect(boundsOf(quad), common); });
  };
  const int32_t page = params[page_K].toHSInt32();
  const PageWords words(comparison.oldDocument(), page);
  std::vector<WordPart> under;
  for (int32_t index = 0; index < words.count(); ++index)
    if (std::ranges::any_of(words.quadsOf(index), isTouched))
      if (const auto part = markedPart(marked, words[index], page, index)) under.push_back(*part);
  // One lost word makes the whole mark unsure, but the other words still get their copy. A mark
  // without any word under it passes as sure here, and migrateAnnot() corrects that because there
  // are no copies.
  const std::size_t gone = std::erase_if(under, [&](const WordPart& part) {
    const auto match = comparison.getMatchingWordToken({page, part.word});
    return !match || !isInContext(comparison, words, part.word, *match);
  });
  MarkedWords marks{{}, gone == 0};
  for (const WordPart& part : under)
    for (const WordPart& match : comparison.matchingParts(part)) {
      std::vector<WordPart>& found = marks.found[match.page];
      // Two old pieces that are one word now are joined: 0 to 4 and 4 to 9 become 0 to 9.
      if (!found.empty() && found.back().word == match.word)  // it was broken over a line
        found.back().end = std::max(found.back().end, match.end);
      else
        found.push_back(match);
    }
  return marks;
}

FixedQuadVector quadsOf(const PageWords& words, const WordPart& part) {
  if (part.first == 0 && part.end == CDocComparison::kWordEnd) return words.quadsOf(part.word);
  FixedQuadVector quads;
  // The end may be kWordEnd, which is no real index. The quads of single letters are joined later,
  // in copyOntoWords().
  const int32_t end = std::min(part.end, PDModel::countWordCharacters(words[part.word]));
  for (int32_t character = part.first; character < end; ++character)
    if (HSFixedQuad quad; PDModel::wordCharacterQuad(words[part.word], character, &quad)) quads.push_back(quad);
  return quads;
}

CPDAnnot* copyOntoWords(PDDoc document, const CAgg& params, int32_t page, const std::vector<WordPart>& parts) {
  const PageWords words(document, page);
  FixedQuadVector quads;
  for (const WordPart& part : parts) std::ranges::copy(quadsOf(words, part), std::back_inserter(quads));
  FixedQuadVectorGlom(quads, {.widestGap = 1});  // the blanks of a typewriter font are wide
  CAgg placed = onPage(params, page);
  placed[quads_K] = quads;
  // It still describes the old place and must not go along with the new quads.
  placed.remove(rect_K);
  return gCPDAnnotFactory->newAnnot(document, std::move(placed), kUndoable);
}

// --- Carets --------------------------------------------------------------------------------------

// The index of the character that the caret stands in front of; the count of them when it stands behind the last.
int32_t characterNear(PDWord word, CFPPoint point) {
  const auto distanceTo = [point](HSFixedPoint top, HSFixedPoint bottom) {
    return std::min(point.distanceTo(CFPPoint::fromFixed(top)), point.distanceTo(CFPPoint::fromFixed(bottom)));
  };
  const int32_t count = PDModel::countWordCharacters(word);
  // Each letter offers two places, its own index at its left edge and the next index at its right
  // edge, so a caret behind the last of 4 letters gives 4. The count is also the answer when no
  // letter has a known place.
  int32_t nearest = count;
  double least = std::numeric_limits<double>::infinity();
  for (int32_t index = 0; index < count; ++index) {
    HSFixedQuad quad;
    if (!PDModel::wordCharacterQuad(word, index, &quad)) continue;
    for (const auto& [place, distance] : {std::pair(index, distanceTo(quad.topLeft, quad.bottomLeft)),
                                          std::pair(index + 1, distanceTo(quad.topRight, quad.bottomRight))})
      if (distance < least) std::tie(nearest, least) = std::pair(place, distance);
  }
  return nearest;
}

CPDAnnot* migrateCaretToCharacter(PDDoc document, const CAgg& params, CDocComparison::CWordToken token) {
  const PageWords words(document, token.page);
  const int32_t count = PDModel::countWordCharacters(words[token.word]), character = token.character;
  HSFixedQuad quad;
  // Place 4 in a word of 4 letters has no letter of its own, so the last letter is taken and its
  // right edge is used below.
  if (!PDModel::wordCharacterQuad(words[token.word], std::min(character, count - 1), &quad)) return nullptr;
  HSFixedRect rect;
  int16_t rotation = 0;
  character < count ? FindCaretBounds(quad.topLeft, quad.bottomLeft, rect, rotation)
                    : FindCaretBounds(quad.topRight, quad.bottomRight, rect, rotation);
  CAgg placed = onPage(params, token.page);
  placed[rect_K] = rect;
  placed[rotate_K] = int32_t(rotation);
  return gCPDAnnotFactory->newAnnot(document, std::move(placed), kUndoable);
}

Placed migrateCaret(const CDocComparison& comparison, const CAgg& params) {
  const CFPRect rect = rectOf(params);
  const int32_t page = params[page_K].toHSInt32();
  const PageWords words(comparison.oldDocument(), page);
  const auto isTouched = [&rect](const HSFixedQuad& quad) {
    CFPRect common;
    return rect.intersect(boundsOf(quad), common);
  };
  for (int32_t index = 0; index < words.count(); ++index) {
    // The first touched word in the order of the list decides. If that one is gone, no later word
    // is tried, and the caret is left to migrateUnmatched().
    if (std::ranges::none_of(words.quadsOf(index), isTouched)) continue;
    const int32_t character = characterNear(words[index], {rect.center().h, rect.top});
    const auto match = comparison.getMatchingWordToken({page, index, character});
    if (!match) return {};
    return {{migrateCaretToCharacter(comparison.newDocument(), params, *match)},
            isInContext(comparison, words, index, *match)};
  }
  return {};
}

// --- Without an anchor ---------------------------------------------------------------------------

CPDAnnot* migrateUnmatched(const CDocComparison& comparison, const CPDAnnot& annot) {
  const PDDoc document = comparison.newDocument();
  CAgg params = annot.getParams();
  if (annot.hasTextRelatedSubtype()) {
    // Without its words, such a comment becomes a note at the place that the neighbours suggest,
    // or at the middle of its old rectangle when they suggest none. Other comments keep their page
    // and place.
    const auto near = mapPointByNeighbours(comparison, {annot.getPage(), rectOf(params).center()});
    turnIntoNote(params);
    if (near) {
      params = onPage(std::move(params), near->page);
      params[point_K] = near->point.toFixedPoint();
      params.remove(rect_K);
    }
  }
  // The new document may be shorter: when it has 5 pages, a comment from page index 7 goes to
  // index 4.
  if (const int32_t last = PDModel::countPages(document) - 1; params[page_K].toHSInt32() > last) {
    params[page_K] = last;
    params[modDate_K] = miTimeGetTime();
  }
  return required(gCPDAnnotFactory->newAnnot(document, std::move(params), kUndoable));
}

}  // namespace

Placed migrateAnnot(const CDocComparison& comparison, const CPDAnnot& annot) {
  const CAgg params = annot.getParams();
  const HSAtom subtype = annot.getSubtype();
  Placed placed;
  if (isTextMarkup(subtype)) {
    const MarkedWords marked = matchesOfMarkup(comparison, params);
    for (const auto& [page, words] : marked.found)
      placed.copies.push_back(copyOntoWords(comparison.newDocument(), params, page, words));
    placed.isSure = marked.areSure;
  } else if (subtype == Caret_K) {
    placed = migrateCaret(comparison, params);
  } else if (subtype != Redact_K) {
    placed = migrateByAnchorPoint(comparison, params);
  }
  std::erase(placed.copies, nullptr);
  return placed.copies.empty() ? Placed{{migrateUnmatched(comparison, annot)}, false} : placed;
}

CPDAnnot* migrateReply(const CDocComparison& comparison, const CPDAnnot& reply, const CPDAnnot& parent,
                       const CPDAnnot& copyOfParent) {
  const PDDoc document = comparison.newDocument();
  const int32_t page = copyOfParent.getPage();
  CAgg params = reply.getParams();
  params[inReplyTo_K] = copyOfParent.getParam(name_K);
  params[page_K] = page;
  const bool showsOnPage = params[refType_K].toHSAtom() == Group_K;
  // When the copy of the parent is a note, there are no marked words that this could strike out.
  if (reply.getSubtype() == StrikeOut_K && copyOfParent.getSubtype() == Text_K) {
    turnIntoNote(params);
  } else if (showsOnPage && isTextMarkup(reply.getSubtype())) {
    // Asked with the untouched properties: params already names the page of the copy, but the
    // words have to be looked up on the page of the old document.
    const auto matches = matchesOfMarkup(comparison, reply.getParams()).found;
    if (matches.contains(page)) return required(copyOntoWords(document, params, page, matches.at(page)));
    turnIntoNote(params);  // it would mark other words
  }
  // A reply outside a group needs no place of its own, so nothing is shifted.
  if (!showsOnPage) return required(gCPDAnnotFactory->newAnnot(document, std::move(params), kUndoable));
  // A group keeps its shape.
  const CFPPoint from = rectOf(parent.getParams({rect_K})).center(),
                 to = rectOf(copyOfParent.getParams({rect_K})).center();
  // The reply moves as far as the centre of its parent did: from (100, 100) to (150, 80) is a
  // shift of (50, -20).
  return required(copyShifted(document, params, page, {to.h - from.h, to.v - from.v}));
}

}  // namespace Migration
