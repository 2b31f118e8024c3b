// What a point of a page is tied to, a word or an element of the tagged structure, and where that has gone in the new
// version.
#pragma once

#include <optional>
#include <vector>

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/interaction/tools/MigrationUI.h"
#include "plugin/review/migration/CDocComparison.h"
#include "plugin/review/migration/PageWords.h"

namespace Migration {

using CSourceContext = MigrationUI::Anchor;

// The anchor of a comment as small as a note, whatever its subtype: the word next to it, or else the element.
CSourceContext findSourceContext(PDDoc document, int32_t page, HSFixedPoint point, HSAtom subtype);
// The boxes of what the element draws on these pages.
std::vector<CSourceContext::Box> getBBoxesFromStructureElement(PDDoc document, MoxObj element, int32_t firstPage,
                                                               int32_t lastPage, bool includeAnnotations);

struct PagePoint {
  int32_t page;
  CFPPoint point;
};
struct Landing {
  PagePoint place;
  bool isSure;
};
// Where the anchor of a comment goes. One that covers an element keeps its distance from the lower left corner of that;
// any other goes with the word next to it, or else to what stood round that word. None when the whole page is gone.
std::optional<Landing> mapPoint(const CDocComparison& comparison, const PagePoint& old, const CFPRect& covered);
// The same by what stood round that word, for a comment whose text is gone.
std::optional<PagePoint> mapPointByNeighbours(const CDocComparison& comparison, const PagePoint& old);

// A lone common word may stand anywhere, so it counts only together with the one before it or behind it. Words of one
// letter, as in Chinese, need more of them.
bool isInContext(const CDocComparison& comparison, const PageWords& oldWords, int32_t oldWord,
                 const CDocComparison::CWordToken& match);

}  // namespace Migration
