// The context menu of a comment. Its commands are in CHVAnnotAnnotHandlerCommands.cc.
#include "host/api/CoreTool.h"
#include "host/api/viewer/Panels.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/comments-on-page.h"

namespace {

using Handler = CHVAnnotAnnotHandler;

// The procedure of an item for a member of the handler that is its client data.
template <auto Member>
auto call(void* handler) {
  return (static_cast<Handler*>(handler)->*Member)();
}

// Items of the status submenu carry a CHVStateMenu record, not the handler itself. The record
// lists state before model while the members take model before state, so the two swap places here.
template <auto Member>
auto callForState(void* record) {
  const auto [state, model, handler] = *static_cast<const CHVStateMenu*>(record);
  return (static_cast<Handler*>(handler)->*Member)(model, state);
}

bool doActionEnabled(void* record) {
  return call<&Handler::canEditDoc>(static_cast<CHVStateMenu*>(record)->clientData);
}
// The first argument is the model and the second the state: both commands stay in the Marked_K
// model and differ only in the state they set.
void doCheckMarkExecute(void* handler) { static_cast<Handler*>(handler)->actionExecute(Marked_K, Marked_K); }
void doCheckMarkRemoveExecute(void* handler) { static_cast<Handler*>(handler)->actionExecute(Marked_K, Unmarked_K); }

}  // namespace

bool CHVAnnotAnnotHandler::doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  // A click on a comment that is already selected leaves the selection as it is, so a selection of
  // several survives the right click. Otherwise the clicked comment is selected and the page drawn
  // before the menu comes up.
  if (!IsAnnotSelected(pageView, annot)) {
    updateSelect(click.modifiers, HavrView::documentOfPageView(pageView), commentOf(annot), click.clicks);
    HavrView::drawNow(pageView);
  }
  doContextMenuAtPoint(annot, pageView, click.x, click.y);
  return true;
}

void CHVAnnotAnnotHandler::doContextMenuAtPoint(PDAnnot annotation, HVPageView pageView, int32_t x, int32_t y) {
  HavrViewUserInterface::hideTooltip(pageView);
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return;
  const HVMenuReference menu(HavrView::newMenu("MarqelRightClickMenu", "Marqel:MarqelRightClickMenu", gExtensionID));
  // The context has to be in place before the items are added: addSetStatusItem reads
  // contextDocument() while the menu is being built.
  setContext(pageView, annot);
  addContextMenuItems(*annot, false, pageView, menu.get());
  HavrView::popMenuUp(pageView, menu.get(), x, y);
  setContext({}, nullptr);
}

// The menu is only filled, not popped up, so unlike doContextMenuAtPoint this leaves the context
// set for when an item is chosen.
void CHVAnnotAnnotHandler::addContextMenuItemsForPopup(CPDAnnot& annot, HVPageView pageView, HVMenu menu) {
  setContext(pageView, &annot);
  addContextMenuItems(annot, true, pageView, menu);
}

void CHVAnnotAnnotHandler::setContext(HVPageView pageView, const CPDAnnot* annot) {
  contextPageView_ = pageView;
  contextDocument_ = HavrView::documentOfPageView(pageView);
  contextComment_ = CPDAnnotID(annot);
}

void CHVAnnotAnnotHandler::addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) {
  const auto add = [&](const char* name, StrIDS title, HavrView::ExecuteProcedure* execute,
                       HavrView::ConditionProcedure* enabled, HavrView::ConditionProcedure* visible = nullptr) {
    HFHVMenuAddMenuItemEx(
        menu, 0,
        {.name = name, .title = title, .execute = execute, .enabled = enabled, .visible = visible, .data = this});
  };
  const auto separate = [menu] { HFHVMenuAddSeparator(menu, 0); };
  const PDAnnot master = CoreTool::firstOfGroup(annot.getPDPage(), annot.getAnnot());
  // Members of a group are also in reply to another comment, but with Group as the reference type
  // in place of R, so both tests are needed to tell a true reply.
  const bool isReply = annot.isInReplyTo() && annot.getParam(refType_K).toHSAtom() == R_K;

  if (annot.getIntent() != FreeTextTypewriter_K) {
    add("Marqel:Properties", IDS_MENU_PROPERTIES, &call<&Handler::propertiesExecute>,
        &call<&Handler::propertiesEnabled>);
    add("Marqel:MakeDefaults", IDS_MENU_MAKE_DEFAULTS, &call<&Handler::makeDefaultsExecute>,
        &call<&Handler::makeDefaultsEnabled>, &call<&Handler::makeDefaultsVisible>);
    separate();
  }
  if (!fromPopup && !isReply) {
    add("Marqel:Ungroup", IDS_MENU_UNGROUP, &call<&Handler::ungroupExecute>, &call<&Handler::ungroupEnabled>);
    add("Marqel:Group", IDS_MENU_GROUP, &call<&Handler::groupExecute>, &call<&Handler::groupEnabled>);
    separate();
  }
  // The title follows the panel's state at the moment the menu is built, while the name and the
  // procedure stay the same for both titles.
  const bool listIsShown = HavrViewUserInterface::panelIsShown(HavrView::documentOfPageView(pageView), AnnotManager_K);
  add("Marqel:ShowCommentPanel", listIsShown ? IDS_HIDE_COMMENT_PANEL : IDS_SHOW_COMMENT_PANEL,
      &call<&Handler::showCommentPanelExecute>, nullptr);
  separate();
  if (isReply)
    add("Marqel:ReplyToOrig", IDS_MENU_REPLY_TO_ORIG, &call<&Handler::replyToOrigExecute>,
        &call<&Handler::replyEnabled>);
  add("Marqel:Reply", isReply ? IDS_MENU_REPLY_TO_REPLY : IDS_MENU_REPLY, &call<&Handler::replyExecute>,
      &call<&Handler::replyEnabled>);
  separate();
  add("Marqel:Delete", isReply ? IDS_MENU_DELETE_REPLY : IDS_MENU_DELETE, &call<&Handler::deleteExecute>,
      &call<&Handler::deleteEnabled>);
  if (isReply)
    add("Marqel:Delete", IDS_MENU_DELETE_ORIG, &call<&Handler::deleteRootExecute>, &call<&Handler::deleteRootEnabled>);
  separate();
  add("Marqel:Reset Note Window Location", IDS_MENU_RESET_LOCATION, &call<&Handler::resetLocationExecute>,
      &call<&Handler::resetLocationEnabled>);
  // The note is looked up for the first comment of the group, so a right click on another member
  // gives the same answer. opensNote_ keeps the choice after the menu has been built.
  opensNote_ = !isNoteShown(HavrView::documentOfPageView(pageView), master);
  add(opensNote_ ? "Marqel:Open Note" : "Marqel:Close Note", opensNote_ ? IDS_MENU_OPEN_NOTE : IDS_MENU_CLOSE_NOTE,
      &call<&Handler::openNoteExecute>, &call<&Handler::openNoteEnabled>);
  separate();

  // Without a registered handler for Marked_K neither item is added; with one, its state decides
  // which of the two appears.
  if (const auto marks = gCHVActionHandlers.find(Marked_K); marks != gCHVActionHandlers.end()) {
    if (marks->second.isStateSet(&annot, Marked_K))
      add("Marqel:Remove Checkmark", IDS_MENU_REMOVE_CHECKMARK, &doCheckMarkRemoveExecute, &call<&Handler::canEditDoc>);
    else
      add("Marqel:Mark with Checkmark", IDS_MENU_MARK_WITH_CHECKMARK, &doCheckMarkExecute, &call<&Handler::canEditDoc>);
  }
  // Without the right to edit, the whole submenu is left out, while the checkmark items above are
  // only disabled.
  if (canEditDoc()) addSetStatusItem(menu);
}

void CHVAnnotAnnotHandler::addSetStatusItem(HVMenu menu) {
  constexpr const char* kName = "Marqel:Set Status";
  const HVMenuReference states(HavrView::newMenu(miGetZString(IDS_MENU_SET_STATUS).c_str(), kName, gExtensionID));
  // stateMenus_ has to outlive this function, since an item is chosen only after the menu is
  // complete. The handler goes in as the client data that doActionEnabled and callForState take
  // out of the record.
  HVAddStateMenus(states.get(), contextDocument(), stateMenus_, &callForState<&Handler::actionExecute>,
                  &doActionEnabled, &callForState<&Handler::actionSelected>, this, 0,
                  gCHVReviewRules->getStateFilterProc(contextDocument()));
  HFHVMenuAddMenuItemEx(menu, 0, {.name = kName, .title = IDS_MENU_SET_STATUS, .submenu = states.get()});
}
