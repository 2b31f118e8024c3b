#include "plugin/review/migration/Anchors.h"

#include <algorithm>
#include <set>

#include "host/api/Mox.h"
#include "host/api/PDSRead.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/review/migration/PageWords.h"

namespace {
constinit const CLazyAtom MC_K{"MC"};
constinit const CLazyAtom OBJR_K{"OBJR"};
constinit const CLazyAtom StructElem_K{"StructElem"};
}  // namespace

namespace Migration {
namespace {

bool pointsAtSomething(HSAtom hint) {
  return hint == FreeTextCallout_K || hint == FileAttachment_K || hint == LineArrow_K || hint == PolyLineWithArrow_K ||
         hint == Sound_K || hint == Text_K;
}

MoxObj elementAt(PDDoc document, int32_t page, HSFixedPoint point) {
  return PDSRead::elementAtPoint(CSmartPDPage(document, page), &point);
}

class BoxCollector {
 public:
  BoxCollector(PDDoc document, int32_t firstPage, int32_t lastPage, bool includeAnnotations)
      : document_(document), firstPage_(firstPage), lastPage_(lastPage), includeAnnotations_(includeAnnotations) {}

  void visit(MoxObj element, int depth) {
    constexpr int kDeepest = 100;
    if (depth > kDeepest || !visited_.insert(element).second) return;
    for (int32_t index = 0, count = PDSRead::countKids(element); index < count; ++index) {
      MoxObj kid, page;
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
    if (page < firstPage_ || page > lastPage_) return;
    if (HSFixedRect box; kind == MC_K && PDSRead::markedContentBox(kid, CSmartPDPage(document_, page), &box))
      boxes.push_back({page, box});
    if (kind == OBJR_K && includeAnnotations_ && PDModel::isAnnotationValid(PDModel::annotationFromObject(kid)))
      boxes.push_back({page, PIMoxGetRect(kid, Rect_K)});
  }

  const PDDoc document_;
  const int32_t firstPage_, lastPage_;
  const bool includeAnnotations_;
  std::set<MoxObj> visited_;
};

// Of the element under the point: the one that holds the point, else the first.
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

std::optional<PagePoint> mapPointByWord(const CDocComparison& comparison, const PagePoint& old) {
  const auto nearest = findNearestWordPoint(comparison.oldDocument(), old.page, old.point.toFixedPoint());
  const auto match = nearest ? comparison.getMatchingWordToken({old.page, nearest->wordIndex}) : std::nullopt;
  if (!match) return std::nullopt;
  return centerOfWords(comparison.newDocument(), match->page, {match->word});
}

std::optional<PagePoint> mapPointByStructure(const CDocComparison& comparison, const PagePoint& old) {
  const std::optional<CFPRect> oldBox = structureBoxAt(comparison.oldDocument(), old);
  if (!oldBox) return std::nullopt;
  const auto matches = comparison.matchWordTokens(old.page, wordsInRect(comparison.oldDocument(), old.page, *oldBox));
  if (matches.empty()) return std::nullopt;
  const auto& [page, words] = *matches.begin();
  const std::optional<CFPRect> newBox =
      structureBoxAt(comparison.newDocument(), centerOfWords(comparison.newDocument(), page, words));
  if (!newBox) return std::nullopt;
  return PagePoint{page, CFPPoint(old.point).offset(newBox->left - oldBox->left, newBox->bottom - oldBox->bottom)};
}

}  // namespace

CSourceContext findSourceContext(PDDoc document, int32_t page, HSFixedPoint point, HSAtom hint) {
  CSourceContext context{.element = elementAt(document, page, point)};
  if (context.element) context.kind = CSourceContext::kStructureElement;
  const std::optional<CPDWordPoint> word = findNearestWordPoint(document, page, point);
  if (!word) return context;
  context.wordPage = page;
  context.wordQuads = word->quads;
  const auto holdsPoint = [point](const HSFixedQuad& quad) { return HFFixedPointInQuad(quad, point); };
  if (!context.element || (pointsAtSomething(hint) && std::ranges::any_of(word->quads, holdsPoint)))
    context.kind = CSourceContext::kWord;
  return context;
}

std::vector<CSourceContext::Box> getBBoxesFromStructureElement(PDDoc document, MoxObj element, int32_t firstPage,
                                                               int32_t lastPage, bool includeAnnotations) {
  BoxCollector collector(document, firstPage, lastPage, includeAnnotations);
  collector.visit(element, 0);
  return std::move(collector.boxes);
}

std::optional<PagePoint> mapPoint(const CDocComparison& comparison, const PagePoint& old, HSAtom hint) {
  auto first = &mapPointByWord, second = &mapPointByStructure;
  if (findSourceContext(comparison.oldDocument(), old.page, old.point.toFixedPoint(), hint).kind !=
      CSourceContext::kWord)
    std::swap(first, second);
  const std::optional<PagePoint> found = first(comparison, old);
  return found ? found : second(comparison, old);
}

}  // namespace Migration
