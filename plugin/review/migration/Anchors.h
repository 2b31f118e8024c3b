// What a point of a page is tied to, a word or an element of the tagged structure, and where that has gone in the new
// version.
#pragma once

#include <optional>
#include <vector>

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/interaction/tools/MigrationUI.h"
#include "plugin/review/migration/CDocComparison.h"

namespace Migration {

using CSourceContext = MigrationUI::Anchor;

// The hint is the subtype of a comment, or "FreeTextCallout", "LineArrow" or "PolyLineWithArrow". Those that point at
// something prefer the word under the point; all others the element.
CSourceContext findSourceContext(PDDoc document, int32_t page, HSFixedPoint point, HSAtom hint);
// Of what it draws on these pages.
std::vector<CSourceContext::Box> getBBoxesFromStructureElement(PDDoc document, MoxObj element, int32_t firstPage,
                                                               int32_t lastPage, bool includeAnnotations);

struct PagePoint {
  int32_t page;
  CFPPoint point;
};
// By a word it goes to the middle of that word; by an element it keeps its distance from the lower left corner.
std::optional<PagePoint> mapPoint(const CDocComparison& comparison, const PagePoint& old, HSAtom hint);

}  // namespace Migration
