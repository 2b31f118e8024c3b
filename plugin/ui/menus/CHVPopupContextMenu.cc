/*
 * Registers a procedure for the menu of pop-up notes, which finds the annotation's handler, then
 * its comment, and lets that handler add the items.
 */
#include "plugin/ui/menus/CHVPopupContextMenu.h"

#include "host/api/Core.h"
#include "host/api/viewer/NoteMenu.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

void AddContextMenu(HSAtom, HVMenu menu, void*) {
  const PDAnnot annot = HavrView::annotationOfPopupMenu();
  CHVAnnotAnnotHandler* const handler =
      PDModel::isAnnotationValid(annot) ? CHVAnnotAnnotHandler::fromAnnot(annot) : nullptr;
  CPDAnnot* const comment =
      handler ? gCPDAnnotFactory->fromPDAnnot(PDModel::annotationPageNumber(annot), annot) : nullptr;
  // Also reached with null for an invalid annotation or one without a handler, so past this line
  // `handler` is set too.
  if (!comment) return;
  handler->addContextMenuItemsForPopup(*comment, HavrView::pageViewOf(HavrView::documentShowing(comment->getDoc())),
                                       menu);
}

}  // namespace

void CHVPopupToolbarInit() {
  HavrView::registerContextMenuProcedure(Core::atomFromText(kNoteMenuName), &AddContextMenu, nullptr);
}
