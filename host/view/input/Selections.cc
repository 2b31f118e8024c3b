/*
 * Changes the one selection of a shown document, which is a type with an untyped data pointer.
 * Setting always clears the old selection first, and clearing ends the data in the way its type
 * needs. Notices go out before and after, and their listeners may call back into these functions,
 * so the document is found again after them.
 */
#include "host/view/input/Selections.h"

#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/pdf/Notifications.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {

void clearSelection(HVDoc document) {
  ShownDocument* shown = findShown(document);
  if (!shown || shown->selectionType == kNoAtom) return;
  notify(Notifications::selectionWillBeCleared, document, shown->selectionType, shown->selectionData);
  // A listener may have closed the document or cleared the selection itself; going on with the old
  // state would free the data twice.
  shown = findShown(document);
  if (!shown || shown->selectionType == kNoAtom) return;
  if (shown->selectionType == atom("Annotation")) freeBlock(shown->selectionData);
  // The comments are ended only after the record is empty, because their handlers run then: they
  // find nothing selected, and what they select is not wiped by the lines below.
  void* const comments = shown->selectionType == atom("Authoring") ? shown->selectionData : nullptr;
  if (shown->selectionType == atom("Text"))
    PDModel::destroyTextSelection(static_cast<PDTextSelect>(shown->selectionData));
  shown->selectionType = kNoAtom;
  shown->selectionData = nullptr;
  if (shown->isLive()) shown->view().invalidateAll();
  if (comments) endSelectedComments(document, comments);
  notify(Notifications::selectionWasCleared, document);
  interfaceChanged();
}

// On false the data was not taken and stays with the caller. The old selection may be gone even
// then, as with kNoAtom, which only clears.
bool setSelection(HVDoc document, HSAtom type, void* data) {
  clearSelection(document);
  clearSelection(document);  // an edit that ended with the old selection may have selected its comment
  ShownDocument* shown = findShown(document);
  if (!shown || !shown->isLive() || type == kNoAtom) return false;
  shown->selectionType = type;
  shown->selectionData = data;
  shown->view().invalidateAll();
  // A listener may replace or clear the selection here, so true means that it was set, not that it
  // is still there.
  notify(Notifications::selectionWasSet, document, type, data);
  interfaceChanged();
  return true;
}

void provideSelections() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::selectionType, [](HVDoc document) {
    const ShownDocument* shown = findShown(document);
    return shown ? shown->selectionType : kNoAtom;
  }>();
  view.provide<HavrView::selectionData, [](HVDoc document) -> void* {
    const ShownDocument* shown = findShown(document);
    return shown ? shown->selectionData : nullptr;
  }>();
  view.provide<HavrView::setSelection,
               [](HVDoc document, HSAtom type, void* data, bool) { return setSelection(document, type, data); }>();
  view.provide<HavrView::clearSelection, [](HVDoc document, bool) { clearSelection(document); }>();
}

}  // namespace viewer
