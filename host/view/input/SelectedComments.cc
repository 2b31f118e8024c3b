/*
 * Keeps the selected comments of a shown document as a set, held in the document's selection data.
 * Selecting and deselecting change that set first, then notify with a second set of just the
 * comments that changed, and tell the comments' handlers last. The first comment creates the set
 * and setSelection hands it to the document; clearSelection gives it back through
 * endSelectedComments, which frees it. Listeners and handlers may change the selection or close
 * the view, so both are looked up again after such calls.
 */
#include "host/view/input/SelectedComments.h"

#include <algorithm>
#include <memory>
#include <set>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/pdf/Notifications.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/input/Selections.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// The selection data of the type "Authoring", and the item of its notifications. People may select thousands at once.
using Selected = std::set<PDAnnot>;

// Null both when the document is not shown and when something of another type is selected. The
// type is tested before the cast because selectionData is one untyped pointer for all types of
// selection.
Selected* selectedIn(HVDoc document) {
  const ShownDocument* shown = findShown(document);
  return shown && shown->selectionType == atom("Authoring") ? static_cast<Selected*>(shown->selectionData) : nullptr;
}

// The event is a pointer to a member, so one loop serves both the added and the removed notice.
// The set must not be one the document still holds: a handler that changed the selection would
// then change it during the loop.
void tellHandlers(HVDoc document, const Selected& comments,
                  decltype(HVAnnotHandler::notifyAddedToSelection) HVAnnotHandler::*event) {
  // The handle is kept instead of the view, since a handler may close the view; each step finds it
  // anew and is skipped once it is gone.
  const HVPageView handle = HavrView::pageViewOf(document);
  for (const PDAnnot comment : comments) {
    if (PageView* view = findPageView(handle)) askHandler(*view, comment, event, comment, handle);
    if (PageView* view = findPageView(handle)) view->comments().reconsider(comment);
  }
  if (PageView* view = findPageView(handle)) view->invalidateAll();
  interfaceChanged();
}

// Runs before the removal, while the index still leads to the annotation. One that is not selected
// passes through without any notice.
void willBeRemoved(PDPage page, int32_t index, void*) {
  const PDAnnot annotation = PDModel::annotationAt(page, index);
  deselectComments(HavrView::documentShowing(PDModel::pageDocument(page)), {&annotation, 1});
}

// The array is a copy in the order of the set and does not follow later changes. An empty or
// absent set gives a count of 0 and null, with nothing allocated.
void copyToHeap(const Selected* selected, int32_t* count, PDAnnot** annotations) {
  *count = selected ? int32_t(selected->size()) : 0;
  *annotations = nullptr;
  if (*count == 0) return;
  *annotations = static_cast<PDAnnot*>(allocate(selected->size() * sizeof(PDAnnot)));
  std::ranges::copy(*selected, *annotations);
}

}  // namespace

std::vector<PDAnnot> selectedComments(HVDoc document) {
  const Selected* selected = selectedIn(document);
  return selected ? std::vector(selected->begin(), selected->end()) : std::vector<PDAnnot>();
}

PDAnnot anySelectedComment(HVDoc document) {
  const Selected* selected = selectedIn(document);
  return selected && !selected->empty() ? *selected->begin() : PDAnnot();
}

bool isSelected(HVDoc document, PDAnnot comment) {
  const Selected* selected = selectedIn(document);
  return selected && selected->contains(comment);
}

void selectComments(HVDoc document, std::span<const PDAnnot> comments) {
  Selected* const selected = selectedIn(document);
  Selected added;
  // insert answers false in "second" for a comment that is selected already, so only new ones are
  // announced. With A and B selected, a call with B and C adds and announces C alone. Without a
  // set yet, each comment that has a page counts, and duplicates collapse in "added".
  for (const PDAnnot comment : comments)
    if (pageOfComment(comment) >= 0 && (!selected || selected->insert(comment).second)) added.insert(comment);
  if (added.empty()) return;
  // Only a selection that exists already gets the notice about added items; a first one is
  // announced by setSelection as a new selection.
  if (selected) {
    notify(Notifications::itemWasAddedToSelection, document, atom("Authoring"), selected, &added);
  } else {
    // This is a copy, because "added" is still needed for the handlers even if a listener has
    // ended the new selection by then. If setSelection refuses, the pointer frees the copy; if it
    // accepts, the document owns it and release only lets go.
    auto first = std::make_unique<Selected>(added);
    if (!setSelection(document, atom("Authoring"), first.get())) return;
    first.release();
  }
  tellHandlers(document, added, &HVAnnotHandler::notifyAddedToSelection);
}

void deselectComments(HVDoc document, std::span<const PDAnnot> comments) {
  Selected* selected = selectedIn(document);
  Selected removed;
  for (const PDAnnot comment : comments)
    if (selected && selected->erase(comment)) removed.insert(comment);
  if (removed.empty()) return;
  // The set has already lost the comments here, so listeners may see it empty.
  notify(Notifications::itemWasRemovedFromSelection, document, atom("Authoring"), selected, &removed);
  // The listeners may have ended the selection and freed the set, so the old pointer is not used
  // again. An emptied set is cleared as well, so that the document does not keep a selection type
  // with nothing in it.
  selected = selectedIn(document);
  if (selected && selected->empty()) clearSelection(document);
  tellHandlers(document, removed, &HVAnnotHandler::notifyRemovedFromSelection);
}

void selectComment(HVDoc document, PDAnnot comment) {
  const Selected* selected = selectedIn(document);
  // When exactly this comment is selected, clearing and selecting it again would only send
  // needless notices.
  if (selected && *selected == Selected{comment}) return;
  clearSelection(document);
  selectComments(document, {&comment, 1});
}

// Takes over the set and frees it after the handlers have run. The document's record is emptied
// before this call, so the loop does not walk a set that handlers can still change.
void endSelectedComments(HVDoc document, void* selectionData) {
  const std::unique_ptr<Selected> selected(static_cast<Selected*>(selectionData));
  tellHandlers(document, *selected, &HVAnnotHandler::notifyRemovedFromSelection);
}

void provideSelectedComments() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::selectAnnotations,
                [](HVDoc document, int32_t, const PDAnnot* annotations, int32_t count) {
                  selectComments(document, {annotations, size_t(count)});
                }>();
  table.provide<HavrViewUserInterface::deselectAnnotations,
                [](HVDoc document, const PDAnnot* annotations, int32_t count) {
                  deselectComments(document, {annotations, size_t(count)});
                }>();
  // A selection of another type, such as text, is left alone.
  table.provide<HavrViewUserInterface::clearAnnotationSelection, [](HVDoc document) {
    if (selectedIn(document)) clearSelection(document);
  }>();
  table.provide<HavrViewUserInterface::annotationIsSelected, &isSelected>();
  table.provide<HavrViewUserInterface::selectedAnnotations, [](HVDoc document, int32_t* count, PDAnnot** annotations) {
    copyToHeap(selectedIn(document), count, annotations);
  }>();
  // Works for the data of the whole selection and for the item of the added and removed notices,
  // since both are the same type of set.
  table.provide<HavrViewUserInterface::annotationsOfSelectionData,
                [](void* data, int32_t* count, PDAnnot** annotations) {
                  copyToHeap(static_cast<const Selected*>(data), count, annotations);
                }>();
  Notifications::annotationWillBeRemoved.listen(nullptr, &willBeRemoved, nullptr);
}

}  // namespace viewer
