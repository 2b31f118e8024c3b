/*
 * Registers the comments list as a panel and passes on requests from outside to the list of the
 * right document. Work that cannot be done at once is collected per document: annotations to edit
 * wait for a deferred call, documents to list again wait for idle time. Both collections are
 * emptied before they are worked through, so requests that arrive meanwhile are kept for the next
 * round. CHVAnnotPanelHandlerInit must run before any of this, and CHVAnnotPanelHandlerTerm undoes
 * it.
 */
#include "plugin/ui/panel/CHVAnnotPanel.h"

#include <map>
#include <memory>
#include <set>
#include <utility>

#include "host/api/viewer/LongWork.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/CHVCommentPanelToolBar.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-list.h"

namespace {

std::unique_ptr<CHVCommentPanelToolBar> toolBar;
std::map<HVDoc, PDAnnot> annotsToActivate;  // the first for each document

// Document, list and comment may all be gone by now.
void setActiveItemForThisPDAnnotDoIt(void*) {
  // The exchange leaves an empty map behind, so a request made while a row is being opened does
  // not change the map this loop walks through.
  for (const auto& [document, annotation] : std::exchange(annotsToActivate, {})) {
    CHVAnnotPanelHandler* const handler = CHVAnnotPanelHandler::getCHVAnnotPanelHandler(document);
    if (handler) handler->editContents(knownComment(annotation));
  }
}

// Pages of these documents have come, gone or changed: in a redaction thousands, in one call.
std::set<HVDoc> documentsToListAnew;

void listAnew(void*) {
  for (const HVDoc document : std::exchange(documentsToListAnew, {})) {
    // A document at work goes back into the set for the next idle call. With A at work and B not,
    // B is listed now, the set becomes {A}, and the idle call stays registered until A is done
    // too.
    if (HavrViewUserInterface::isAtWork(document))
      documentsToListAnew.insert(document);  // what would be listed may change yet, or go
    else
      CHVAnnotPanelHandlerResort(document);
  }
  if (documentsToListAnew.empty()) HavrView::unregisterIdle(&listAnew, nullptr);
}

}  // namespace

void CHVAnnotPanelHandlerInit() {
  // The tool bar has to exist before the panel is registered, since the registration takes its
  // toolbar() from it.
  toolBar = std::make_unique<CHVCommentPanelToolBar>();
  addCHVPanelHandler({
      .name = AnnotManager_K,
      .selectionType = AnnotPanelSel_K,
      .kind = 1,
      .order = 3,
      .title = CHSText(localized(IDS_PANEL_MENU_TITLE).utf16()),
      .toolTip = CHSText(localized(IDS_PANEL_TOOLTIP).utf16()),
      .largeIcon = miGetIconBundle6FromName("LI_A_NavBarShowComments_Lg_N.png"),
      .smallIcon = miGetIconBundle6FromName("A_NavBarShowComments_Sm_N.png"),
      .toolbar = toolBar->toolbar(),
      .create = [](HVPanelView panel) -> std::unique_ptr<CHVPanelHandler> {
        return std::make_unique<CHVAnnotPanelHandler>(panel);
      },
  });
  CAnnotScannerSetPagesChangedProc([](HVDoc document) {
    // The set holds a document once, so thousands of page changes in one call end in a single
    // rebuild.
    documentsToListAnew.insert(document);
    HavrView::registerIdle(&listAnew, nullptr, 0);
  });
  gSetActiveItemOfAnnotPanel = [](HVDoc, PDAnnot reply) { CHVAnnotPanelSetActiveItemForThisPDAnnot(reply); };
}

void CHVAnnotPanelHandlerTerm() {
  // The callbacks that add new work go first, then the calls already waiting, then their data. The
  // tool bar goes last, after the panel that was given its toolbar.
  CAnnotScannerSetPagesChangedProc(nullptr);
  gSetActiveItemOfAnnotPanel = nullptr;
  HavrViewUserInterface::cancelDeferredCall(&setActiveItemForThisPDAnnotDoIt, nullptr);
  HavrView::unregisterIdle(&listAnew, nullptr);
  annotsToActivate.clear();
  documentsToListAnew.clear();
  removeCHVPanelHandler(AnnotManager_K);
  toolBar.reset();
}

void CHVAnnotPanelHandlerResort(HVDoc document) {
  // Only documents the viewer still has open are compared, so one that was closed while it waited
  // is not found and nothing happens.
  for (int32_t index = 0; index < HavrView::documentCount(); index++) {
    const HVDoc each = HavrView::documentAt(index);
    CHVAnnotPanelHandler* const handler = CHVAnnotPanelHandler::getCHVAnnotPanelHandler(each);
    if (handler && (!document || each == document)) handler->resort();
  }
}

void CHVAnnotPanelSetActiveItemForThisPDAnnot(PDAnnot annot) {
  HVDoc document;
  // If the lookup fails, the document stays null and the request is dropped.
  guarded([&] { document = CPDDoc(annot).getHVDoc(); });
  if (!document) return;
  HavrViewUserInterface::showPanel(document, AnnotManager_K);
  // The panel is shown first because a list that was never shown has no handler to edit in.
  // emplace keeps an earlier entry: if replies 1 and 2 of one document are both requested before
  // the deferred call, the row of reply 1 is edited.
  annotsToActivate.emplace(document, annot);
  HavrViewUserInterface::callDeferred(&setActiveItemForThisPDAnnotDoIt, nullptr);
}
