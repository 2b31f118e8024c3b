// The menus of the comments list: its options, that of the selected comments, and that of the editor in a row.
#include <memory>

#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/review/exchange/FormsGlue.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/ui/framework/views/CHVTextEditView.h"
#include "plugin/ui/panel/PanelProcedures.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/comments-list.h"
#include "resources/strings/comments-on-page.h"
#include "resources/strings/exchange.h"
#include "resources/strings/summaries.h"
#include "resources/strings/tracker.h"

namespace {

using Handler = CHVAnnotPanelHandler;

// Deleter for OwnedMenu: a menu that is still being filled is released when the function that
// builds it is left early, for example by an exception.
struct ReleaseMenu {
  void operator()(HVMenu menu) const { HavrView::releaseMenu(menu); }
};
using OwnedMenu = std::unique_ptr<HVMenuRec, ReleaseMenu>;

// The untranslated title serves as the language-independent name as well, with "Marqel:" in front:
// "Set Status" becomes "Marqel:Set Status". Scripts may know menus by these names, so changing a
// title here changes the name too.
OwnedMenu newMenu(const std::string& title) {
  return OwnedMenu(HavrView::newMenu(title.c_str(), ("Marqel:" + title).c_str(), gExtensionID));
}
void add(HVMenu menu, const HFHVMenuItemParts& item) { HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd, item); }
void addSeparator(HVMenu menu) { HFHVMenuAddSeparator(menu, HavrView::kMenuEnd); }

// Brings its own separator, so callers put none before it. Only the title differs between the
// menus; the command is deleteSelection() in both.
void addDeleteItem(HVMenu menu, StrIDS title) {
  addSeparator(menu);
  add(menu, {"Marqel:Delete", title, doExecute<&Handler::deleteSelection>, holds<&Handler::canDeleteSelection>});
}

// Without an open document there is no collaboration setting to ask, so the answer then rests on
// ReviewPanelActive() alone.
bool doManageReviewsVisible(void*) {
  const HVDoc shown = HavrView::activeDocument();
  return ReviewPanelActive() && !(shown && CollabDisabled(shown));
}

// Looked up afresh at each use and not kept, because the edit may end while a menu still refers to
// it. Null when there is no active panel, no edited row, or no editor in that row.
const CHVTextEditView* activeEditor() {
  const Handler* const handler = activePanelHandler();
  return handler && handler->editedRow() ? handler->editedRow()->editor() : nullptr;
}

// The operation is a template argument so that the two callbacks need neither a capture nor a
// record: each instance has its own pair with the operation built in.
template <HVEditOperation Operation>
void addEditItem(HVMenu menu, const char* name, StrIDS title) {
  // Both callbacks ask for the editor themselves. When it has gone between the opening of the menu
  // and the choice, the item is disabled and choosing it does nothing.
  add(menu, {name, title,
             [](void*) {
               if (activeEditor()) activeEditor()->PerformOp(Operation);
             },
             [](void*) { return activeEditor() && activeEditor()->CanPerformOp(Operation); }});
}

// The cast is unchecked: use it only in callbacks whose record is an entry of CHVStateMenus.
const CHVStateMenu& stateOf(void* record) { return *static_cast<const CHVStateMenu*>(record); }

}  // namespace

// The callbacks get their record back as a bare pointer and read the model and state from it, so
// the records have to live as long as the menu can be used. The caller therefore owns them.
void addSetStatusItems(HVMenu menu, CHVStateMenus& records) {
  const auto doSetStatusExecute = [](void* record) {
    if (Handler* const handler = activePanelHandler())
      handler->setStatusExecute(stateOf(record).model, stateOf(record).state);
  };
  const auto doSetStatusMarked = [](void* record) {
    Handler* const handler = activePanelHandler();
    return handler && handler->setStatusMarked(stateOf(record).model, stateOf(record).state);
  };
  const HVDoc document = HavrView::activeDocument();
  HVAddStateMenus(menu, document, records, doSetStatusExecute, holds<&Handler::hasAppendableAnnotSelection>,
                  doSetStatusMarked, nullptr, 0, gCHVReviewRules->getStateFilterProc(document));
}

HVMenu CHVAnnotPanelHandler::getMenu(HVPanelMenu which) {
  // A context menu asked for with no comment selected is the options menu, since the items of the
  // other one act on selected comments.
  return which == kPanelContextMenu && hasAnnotSelection() ? createContextMenu() : createPullRightMenu();
}

HVMenu CHVAnnotPanelHandler::createPullRightMenu() {
  OwnedMenu menu = newMenu("MarqelPullRightMenu");
  // One test decides both whether it is enabled and whether it is visible, so that the item
  // disappears instead of turning grey.
  add(menu.get(), {.name = "Marqel:Summarize",
                   .title = IDS_PANEL_SUMMARIZE,
                   .execute = doExecute<&Handler::summExecute, false>,
                   .enabled = holds<&Handler::summEnabled>,
                   .visible = holds<&Handler::summEnabled>});
  addSeparator(menu.get());
  // The separator is inside the condition too. Otherwise a document that does not permit new
  // comments would show two separators in a row.
  if (HavrView::documentPermits(getHVDoc(), kPermAnnotations, kPermCreate)) {
    add(menu.get(), {"Marqel:Import", IDS_IMPORT_COMMENTS_FROM_FILE, &DoImportAnnots, &DoImportAnnotsEnabledProc});
    add(menu.get(),
        {"Marqel:Export", IDS_PANEL_EXPORT, doExecute<&Handler::exportExecute>, holds<&Handler::exportEnabled>});
    addSeparator(menu.get());
  }
  add(menu.get(), {.name = "Marqel:Reviews",
                   .title = IDS_PANEL_REVIEW_TRACKER,
                   .execute = [](void*) { ReviewPanelShow(); },
                   .visible = &doManageReviewsVisible});
  // Takes the same visibility test as the item above it, so that both come and go together and no
  // separator is left over.
  HFHVMenuAddSeparator(menu.get(), HavrView::kMenuEnd, &doManageReviewsVisible);
  add(menu.get(), {"Marqel:Scan", IDS_PANEL_SCAN, doExecute<&Handler::scanExecute>, holds<&Handler::scanEnabled>});
  // Gives the menu to the caller, who has to release it from here on. Returning get() would hand
  // out a menu that the destructor releases at once.
  return menu.release();
}

HVMenu CHVAnnotPanelHandler::createContextMenu() {
  OwnedMenu menu = newMenu("MarqelPanelContextMenu");
  // With no comment or several selected, singleSelection() is null, and the menu falls through to
  // Expand, which hasSingleSelection then governs.
  const CHVPanelItem* const row = CHVPanelAnnotItem::of(singleSelection());
  if (row && row->isOpen()) {
    add(menu.get(),
        {"Marqel:Collapse", IDS_PANEL_COLLAPSE, doExecute<&Handler::collapse>, holds<&Handler::hasSingleSelection>});
  } else {
    add(menu.get(),
        {"Marqel:Expand", IDS_PANEL_EXPAND, doExecute<&Handler::expand>, holds<&Handler::hasSingleSelection>});
  }
  if (HavrView::documentPermits(getHVDoc(), kPermAnnotations, kPermCreate)) {
    addReviewItems(menu.get());
    addDeleteItem(menu.get(), IDS_PANEL_DELETE);
    addSeparator(menu.get());
  }
  add(menu.get(), {"Marqel:Properties", IDS_PANEL_PROPERTIES, doExecute<&Handler::propertiesExecute>,
                   holds<&Handler::hasAnnotSelection>});
  return menu.release();
}

void CHVAnnotPanelHandler::addReviewItems(HVMenu menu) {
  // Static because the items use the records after this function has returned. The context menu
  // and the editor's menu share them.
  static CHVStateMenus records;  // one of these menus is open at a time
  addSeparator(menu);
  add(menu,
      {"Marqel:Reply", IDS_PANEL_REPLY, doExecute<&Handler::replyExecute>, holds<&Handler::hasReplyableSelection>});
  const OwnedMenu states = newMenu("Set Status");
  addSetStatusItems(states.get(), records);
  add(menu, {.name = "Marqel:Set Status", .title = IDS_MENU_SET_STATUS, .submenu = states.get()});
  // Whether the next item adds or removes the check mark depends on the state of one comment.
  // Several may differ, so they get no such item.
  if (!singleSelection()) return;
  // Scripts know these two by names that say the opposite of their titles.
  const bool removes = isMarked(*singleSelection());
  // Both variants run the same toggle; name and title tell what it will do, judged by the mark at
  // the time the menu is built.
  add(menu, {removes ? "Marqel:MarkWithCheckmark" : "Marqel:UnmarkCheckmark",
             removes ? IDS_MENU_REMOVE_CHECKMARK : IDS_MENU_MARK_WITH_CHECKMARK,
             doExecute<&Handler::markedToggleSelection>, holds<&Handler::hasAppendableAnnotSelection>});
}

// The menu is owned here and released on return, after it has been shown. The position is narrowed
// to 16 bits, so both coordinates have to lie between -32768 and 32767.
void CHVAnnotPanelHandler::popUpEditMenu(int32_t x, int32_t y) {
  const OwnedMenu owned = newMenu("MarqelPanelTextEditContextMenu");
  const HVMenu menu = owned.get();
  addEditItem<kEditUndo>(menu, "Marqel:Undo", IDS_UNDO_MENU_ITEM);
  addEditItem<kEditRedo>(menu, "Marqel:Redo", IDS_REDO_MENU_ITEM);
  addSeparator(menu);
  addEditItem<kEditCut>(menu, "Marqel:Cut", IDS_MENU_EDIT_CUT);
  addEditItem<kEditCopy>(menu, "Marqel:Copy", IDS_MENU_EDIT_COPY);
  addEditItem<kEditPaste>(menu, "Marqel:Paste", IDS_MENU_EDIT_PASTE);
  addEditItem<kEditDelete>(menu, "Marqel:Delete", IDS_MENU_EDIT_DELETE);
  addSeparator(menu);
  addEditItem<kEditSelectAll>(menu, "Marqel:SelectAll", IDS_MENU_EDIT_SELECTALL);
  addReviewItems(menu);
  // Deletes the selected comments as a whole, unlike the Delete above, which works on the text in
  // the editor.
  addDeleteItem(menu, IDS_PANEL_DELETE_NOTE);
  HavrView::popMenuUpOnScreen(menu, int16_t(x), int16_t(y), true);
}
