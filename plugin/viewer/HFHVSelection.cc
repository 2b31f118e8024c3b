/*
 * Changes the selection of a document through the viewer, and opens pop-up notes. The functions
 * for notes select the comment with HFHVSelectAnnot and stop if that fails; HFHVForceNoteOpen does
 * so only on request.
 */
#include "plugin/viewer/HFHVSelection.h"

#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostMemory.h"

bool HFHVSelectAnnot(HVDoc document, PDAnnot annot) {
  // The block comes from the host's allocator because the viewer keeps it once it accepts the
  // selection; when it refuses, HostBlock frees it.
  HostBlock<PDAnnot> selection(static_cast<PDAnnot*>(HavrSupport::allocate(sizeof annot)));
  if (!selection) return false;
  *selection = annot;
  const bool isSelected = HavrView::setSelection(document, Annotation_K, selection.get(), true);
  if (isSelected) selection.release();  // the viewer's now
  return isSelected;
}

void HFHVFocusNote(HVDoc document, PDAnnot comment, PDAnnot popup) {
  if (!HFHVSelectAnnot(document, comment)) return;
  const CSmartPDPage page(HavrView::modelDocumentOf(document), PDModel::annotationPageNumber(comment));
  HavrViewUserInterface::focusPopup(popup, page, 0);
}

void HFHVForceNoteOpen(HVDoc document, PDAnnot comment, PDAnnot popup, bool select) {
  if (select && !HFHVSelectAnnot(document, comment)) return;
  HavrViewUserInterface::openPopup(popup, PDModel::annotationPageNumber(comment));
}

PDTextSelect HFHVPageViewCreateSelectionFromWords(HVPageView pageView) {
  HVInsertionPoint place = HavrViewUserInterface::insertionPoint(pageView);
  if (!place) place = HavrViewUserInterface::secondInsertionPoint(pageView);
  if (!place) return nullptr;
  HavrViewUserInterface::beginWordSelection(place, 0);
  HavrViewUserInterface::endWordSelection(place, 1);
  const HVDoc document = HavrView::documentOfPageView(pageView);
  // The type has to be asked before the cast: for a selected annotation, the data is a block with
  // a PDAnnot in it.
  if (HavrView::selectionType(document) != Text_K) return nullptr;
  return static_cast<PDTextSelect>(HavrView::selectionData(document));
}

PDTextSelect HFHVPageViewTrackText(HVPageView pageView, int32_t x, int32_t y, bool inColumns) {
  return inColumns ? HavrViewUserInterface::trackTextSelectionOtherMode(pageView, x, y, 0)
                   : HavrViewUserInterface::trackTextSelection(pageView, x, y, 0);
}
