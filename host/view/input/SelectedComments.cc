#include "host/view/input/SelectedComments.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <memory>
#include <set>
#include <utility>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationExchange.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Input.h"
#include "host/view/input/Selections.h"
#include "host/view/menus/InterfaceState.h"
#include "host/view/page/PageView.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// The selection data of the type "Authoring". People may select thousands at once.
using Selected = std::set<PDAnnot>;

Selected* selectedIn(HVDoc document) {
  const ShownDocument* shown = findShown(document);
  return shown && shown->selectionType == atom("Authoring") ? static_cast<Selected*>(shown->selectionData) : nullptr;
}

void refresh(HVDoc document) {
  if (ShownDocument* shown = findShown(document); shown && shown->isLive()) shown->view().invalidateAll();
  interfaceChanged();
}

void select(HVDoc document, PDAnnot comment) {
  Selected* selected = selectedIn(document);
  if (!selected) {
    auto first = std::make_unique<Selected>(Selected{comment});
    if (setSelection(document, atom("Authoring"), first.get())) first.release();
    return;
  }
  if (!selected->insert(comment).second) return;
  notify(Notifications::itemWasAddedToSelection, document, atom("Authoring"), selected, &comment);
  refresh(document);
}

void deselect(HVDoc document, PDAnnot comment) {
  Selected* selected = selectedIn(document);
  if (!selected || selected->erase(comment) == 0) return;
  notify(Notifications::itemWasRemovedFromSelection, document, atom("Authoring"), selected, &comment);
  selected = selectedIn(document);
  if (selected && selected->empty()) clearSelection(document);
  refresh(document);
}

void willBeRemoved(PDPage page, int32_t index, void*) {
  const PDAnnot annotation = PDModel::annotationAt(page, index);
  const PDDoc document = PDModel::pageDocument(page);
  for (HVDoc shown : shownDocuments())
    if (shownOf(shown).document() == document) deselect(shown, annotation);
}

void copyToHeap(const Selected& selected, int32_t* count, PDAnnot** annotations) {
  *count = int32_t(selected.size());
  *annotations = nullptr;
  if (selected.empty()) return;
  *annotations = static_cast<PDAnnot*>(allocate(selected.size() * sizeof(PDAnnot)));
  std::ranges::copy(selected, *annotations);
}

HVRect deviceRect(const PageView& view, PDAnnot annotation) {
  HVRect rect;
  HavrView::annotationToDevice(view.handle(), annotation, &rect);
  return rect;
}

// Also a little beside it: thin lines are hard to hit.
bool isHit(const HVRect& rect, int x, int y) {
  constexpr int kMargin = 2;
  return x >= rect.left - kMargin && x < rect.right + kMargin && y >= rect.top - kMargin && y < rect.bottom + kMargin;
}

// Whether the mouse goes on moving before its button is released.
bool startsDrag(HVPageView view, int x, int y) {
  int32_t distance = 0, time = 0;
  HavrViewUserInterface::doubleClickLimits(&distance, &time);
  while (isMouseButtonHeld() && findPageView(view)) {
    int32_t nowX = x, nowY = y;
    HavrView::pointerPosition(view, &nowX, &nowY);
    if (std::abs(nowX - x) > distance || std::abs(nowY - y) > distance) return true;
  }
  return false;
}

}  // namespace

void freeSelectedComments(void* selectionData) { delete static_cast<Selected*>(selectionData); }

std::vector<PDAnnot> selectedComments(HVDoc document) {
  const Selected* selected = selectedIn(document);
  return selected ? std::vector(selected->begin(), selected->end()) : std::vector<PDAnnot>();
}

void selectComment(HVDoc document, PDAnnot comment) {
  const Selected* selected = selectedIn(document);
  if (selected && *selected == Selected{comment}) return;
  clearSelection(document);
  select(document, comment);
}

PDAnnot commentAt(PageView& view, int x, int y) {
  const PDPage page = view.currentPageReference();
  PDAnnot found;
  std::pair<HSFixed, int64_t> rank{0, std::numeric_limits<int64_t>::min()};
  const AnnotationList& list = annotationsOf(page).list;
  for (int32_t index = 0; index < list.count(); ++index) {
    const PDAnnot annotation = list.at(index);
    if (!isComment(annotation) || PDModel::annotationFlags(annotation) & (kAnnotHidden | kAnnotNoView)) continue;
    const HVRect rect = deviceRect(view, annotation);
    if (!isHit(rect, x, y)) continue;
    // Within a layer the smallest one: a large shape often has others inside.
    const int64_t size = int64_t{rect.right - rect.left} * (rect.bottom - rect.top);
    const std::pair own(handlerOf(annotation).layer(annotation, page), -size);
    if (own < rank) continue;
    rank = own;
    found = annotation;
  }
  return found;
}

bool clickComment(PageView& view, int x, int y) {
  const HVDoc document = view.shownDocument();
  const PDAnnot comment = view.layout().count() ? commentAt(view, x, y) : PDAnnot();
  if (comment) {
    selectComment(document, comment);
    return !startsDrag(view.handle(), x, y);
  }
  if (selectedIn(document)) clearSelection(document);
  return false;
}

void paintSelectedComments(cairo_t* cairo, PageView& view, int page) {
  constexpr int kDistance = 3;
  const Selected* selected = selectedIn(view.shownDocument());
  if (!selected) return;
  const int before = view.setConversionPage(page);
  for (PDAnnot comment : *selected) {
    if (!isAnnotation(comment) || PDModel::annotationPageNumber(comment) != page) continue;
    const HVRect rect = deviceRect(view, comment);
    cairo_rectangle(cairo, rect.left - kDistance + 0.5, rect.top - kDistance + 0.5,
                    rect.right - rect.left + 2 * kDistance - 1, rect.bottom - rect.top + 2 * kDistance - 1);
  }
  view.setConversionPage(before);
  cairo_set_source_rgb(cairo, 0.15, 0.45, 0.85);
  cairo_set_line_width(cairo, 1);
  cairo_stroke(cairo);
}

void provideSelectedComments() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::selectAnnotations,
                [](HVDoc document, int32_t, const PDAnnot* annotations, int32_t count) {
                  for (int32_t i = 0; i < count; ++i) select(document, annotations[i]);
                }>();
  table.provide<HavrViewUserInterface::deselectAnnotations,
                [](HVDoc document, const PDAnnot* annotations, int32_t count) {
                  for (int32_t i = 0; i < count; ++i) deselect(document, annotations[i]);
                }>();
  table.provide<HavrViewUserInterface::clearAnnotationSelection, [](HVDoc document) {
    if (selectedIn(document)) clearSelection(document);
  }>();
  table.provide<HavrViewUserInterface::annotationIsSelected, [](HVDoc document, PDAnnot annotation) {
    const Selected* selected = selectedIn(document);
    return selected && selected->contains(annotation);
  }>();
  table.provide<HavrViewUserInterface::selectedAnnotations, [](HVDoc document, int32_t* count, PDAnnot** annotations) {
    const Selected* selected = selectedIn(document);
    copyToHeap(selected ? *selected : Selected(), count, annotations);
  }>();
  table.provide<HavrViewUserInterface::annotationsOfSelectionData,
                [](void* data, int32_t* count, PDAnnot** annotations) {
                  copyToHeap(*static_cast<const Selected*>(data), count, annotations);
                }>();
  Notifications::annotationWillBeRemoved.listen(nullptr, &willBeRemoved, nullptr);
}

}  // namespace viewer
