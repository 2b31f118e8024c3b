/*
 * Builds the Comments menu in two stages and keeps one stretch of it up to date.
 * createCommentsMenu has to run first; initCommentMenu then finds the menu by name, fills it from
 * top to bottom and remembers where the items of the feed interfaces belong. Before each showing,
 * willShow corrects the title of the comments list item and has those feed items replaced.
 * clearCommentMenu ends the filter object, stops the callback and empties the menu.
 */
#include "plugin/ui/menus/CHVAnnotMenu.h"

#include <memory>

#include "host/api/ScriptStartUp.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/SummarizeCommand.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/review/exchange/FormsGlue.h"
#include "plugin/review/migration/CTDMMigrate.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "plugin/ui/menus/CommentingMenuItems.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-menu.h"
#include "resources/strings/exchange.h"
#include "resources/strings/review-commands.h"
#include "resources/strings/summaries.h"
#include "resources/strings/tracker.h"

namespace CHVAnnotMenu {
namespace {

// The menu is not kept in a variable: filling and clearing look it up in the menu bar by this
// name, so it must be the one given to newMenu.
constexpr char kMenuName[] = "Marqel:TopLevelMenuComments";
// initCommentMenu gives the item this name, and willShow passes it on to have the title of that
// same item switched.
constexpr char kListItem[] = "Marqel:CommentsSummaryPane";
constexpr int32_t kEnd = HavrView::kMenuEnd;

// Owned here, from initCommentMenu to clearCommentMenu. Filling overwrites the pointer without
// deleting the old object, so the two calls have to alternate.
CHVFilterMenu* m_FilterMenuObj = nullptr;
// The stretch of feed items begins at the index and is `count` items long. Both must match the
// menu, or the next showing removes the wrong items.
int32_t gServicesIndex = 0, gServicesCount = 0;

// Raises instead of returning an empty reference, so callers use the result without a test.
// clearCommentMenu does its own lookup, because there a missing menu is no error.
HVMenuReference requiredMenu(const char* name) {
  HVMenuReference menu(HavrView::menuNamed(HavrView::menuBar(), name));
  if (!menu) raiseHostError(kErrorBadState);
  return menu;
}

void appendReviewItems(HVMenu menu) {
  int32_t index = kEnd;
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"Marqel:BrowserBasedReview", IDS_COMMENTS_MENU_BROWSER_BASED_REVIEW,
                         &UploadForBrowserReviewExecute, &UploadForBrowserReviewEnabled});
  InsertMenuItemsForBrowserReview(menu, index, IDS_COMMENTS_MENU_TITLE_RESUMECOLLAB);
  InsertMenuItemsForEmailReview(menu, index, IDS_COMMENTS_MENU_EBR_INVITE_OTHERS, IDS_EMAIL_MERGE_COMMENTS_MENU_TEXT,
                                IDS_COMMENTS_MENU_SEND_COMMENTS_TO_AUTHOR, IDS_COMMENTS_MENU_SEND_REVIEW_REMINDER_TEXT);
  InsertMenuItemsForSharedReview(menu, index, IDS_COMMENTS_MENU_CHECK_FOR_NEW_COMMENTS,
                                 IDS_COMMENTS_MENU_PUBLISH_COMMENTS, IDS_COMMENTS_MENU_WORK_DISCONNECTED);
  HFHVMenuAddSeparator(menu, kEnd);
}

// The command itself is written in script: this calls the global function MLSearchForServices of
// the application context, without arguments.
void SearchForServices(void*) {
  guarded([] { CQS::Context(QSHFT::applicationContext()).globalObject()["MLSearchForServices"](); });
}

// Whether a feed interface has items in the Comments menu: those of this machine do, and those with a name that a
// subscription has brought.
bool offersServices(const CEStr& key, CRSSFeedUI& ui) {
  // Answered before the resources are consulted, so a local interface is offered even when its
  // initiate name is empty.
  if (isLocalURL(key.utf8())) return true;
  CResourceManager& resources = *CResourceManager::sm_instance;
  const CResource *const root = resources.findInDependencyCache(kTrackerRootURN), *const script =
                                                                                      resources.findInDependencyCache(
                                                                                          key);
  // The order of the tests matters: either lookup may have returned null, and getID may be called
  // only after both were found.
  return root && script && resources.hasDependency(root->getID(), script->getID(), false) &&
         !ui.getInitiateName().isEmpty();
}

// The separator and the item share one visibility test, so they come and go together and no lone
// line is left at the end of the menu.
void appendTrackerItem(HVMenu menu) {
  const auto isOffered = [](void*) { return ReviewPanelActive(); };
  HFHVMenuAddSeparator(menu, kEnd, isOffered);
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:ReviewTracker",
                         .title = IDS_COMMENTS_MENU_REVIEWTRACKER,
                         .execute = [](void*) { ReviewPanelShow(); },
                         .visible = isOffered,
                         .icon = miGetIconBundle6FromName("A_ReviewTracker_Sm_N.png")});
}

void appendExchangeItems(HVMenu menu) {
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"Marqel:MigrateAnnots", IDS_COMMENTS_MENU_MIGRATE_COMMENTS,
                         &CTDMMigrate::migrateAnnotsExecuteCB, &CTDMMigrate::migrateAnnotsEnabledCB});
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"SOAP:InitSearchForServices", IDS_INITIATE_SEARCH_FOR_SERVICES_TITLE, &SearchForServices});
  HFHVMenuAddSeparator(menu, kEnd);
  HFHVMenuAddMenuItemEx(
      menu, kEnd,
      {"Marqel:ImportAnnotsFromFile", IDS_IMPORT_COMMENTS_FROM_FILE, &DoImportAnnots, &DoImportAnnotsEnabledProc});
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"Marqel:ExportToGeneralFileMenu", IDS_EXPORT_COMMENTS_TO_GENERAL_FILE, &DoExportToFileGeneral,
                         &DoExportToFileGeneralEnabledProc});
}

// Hands gServicesCount over by reference: the call removes as many items as were added at the last
// showing and leaves the new number for the next one.
void willShow(HVMenu menu, void*) {
  CHVFilterMenu::UpdateShowHideCommentsListMenuItem(menu, kListItem, IDS_COMMENTS_MENU_SHOW_COMMENT_PANEL,
                                                    IDS_COMMENTS_MENU_HIDE_COMMENT_PANEL);
  AppendServicesItemsToMenu(menu, gServicesIndex, gServicesCount);
}

}  // namespace

void createCommentsMenu() {
  // With "Document" at position 3 the new menu goes to 4. The temporary reference from
  // requiredMenu lasts until the end of this statement, long enough for the lookup.
  const int32_t index = HavrView::menuIndex(HavrView::menuBar(), requiredMenu("Document").get());
  const HVMenuReference menu(HavrView::newMenu(miGetZString(IDS_COMMENTS_MENU).c_str(), kMenuName, gExtensionID));
  HavrView::addMenu(HavrView::menuBar(), menu.get(), index + 1);
}

// The order of the calls is the order of the items, since nearly everything is added at the end.
void initCommentMenu() {
  // `owned` holds the reference for the whole function; `menu` is only the bare handle and must
  // not be used beyond it.
  const HVMenuReference owned = requiredMenu(kMenuName);
  const HVMenu menu = owned.get();
  AddMenuItemAddComment(menu, kEnd);
  AppendCommentingToolbarItem(menu);
  // The title given here is only the first one; willShow changes it to fit whether the panel is
  // open.
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = kListItem,
                         .title = IDS_COMMENTS_MENU_SHOW_COMMENT_PANEL,
                         .execute = &CHVFilterMenu::doShowCommentPanel,
                         .enabled = [](void*) { return bool(GetAliveDoc({})); },
                         .icon = miGetIconBundle6FromName("A_CommentList_Sm_N.png")});

  const HVMenuReference view(HavrView::newMenu(miGetZString(IDS_COMMENTS_MENU_COMMENTS_AND_MARKUPS_TEXT).c_str(),
                                               "Marqel:CommentsAndMarkupsMenu", gExtensionID));
  m_FilterMenuObj = new CHVFilterMenu;
  m_FilterMenuObj->AddToMenu(view.get(), {.commentsList = true});
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:CommentsAndMarkupsMenuItem",
                         .title = IDS_COMMENTS_MENU_COMMENTS_AND_MARKUPS_TEXT,
                         .submenu = view.get()});
  HFHVMenuAddSeparator(menu, kEnd);
  // The submenu's reference is a temporary, so its handle is good for this call only and cannot be
  // used again further down.
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "CommentsTools",
                         .title = IDS_COMMENTS_MENU_COMMENTSTOOLS_TEXT,
                         .submenu = MQTaskMenuCreateCommentingToolsMenu().get()});
  HFHVMenuAddSeparator(menu, kEnd);
  // Taken after the separator and before the review items, so the feed items appear between them.
  // With 9 items so far the index is 9, and three feed items take 9 to 11 and push the review
  // items down. An item later inserted above would make the index wrong.
  gServicesIndex = HavrView::menuLength(menu);
  gServicesCount = 0;
  HavrView::setMenuWillShow(menu, &willShow, nullptr);
  appendReviewItems(menu);
  AddMenuSummarizeComments(menu, kEnd);
  // HFHVGenericBoolProc serves many items; which conditions it tests for this one is given in
  // `data`.
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:PrintWithComments",
                         .title = IDS_COMMENTS_MENU_PRINTWITHCOMMENTS,
                         .execute = [](void*) { MarqelSummarize(true); },
                         .enabled = &HFHVGenericBoolProc,
                         .data = HFHVConditions(kMaySummarize),
                         .shortcut = 't',
                         .modifiers = kControlModifier,
                         .icon = miGetIconBundle6FromName("A_PrintComments_Sm_N.png")});
  appendExchangeItems(menu);
  appendTrackerItem(menu);
}

void AppendServicesItemsToMenu(HVMenu menu, int32_t index, int32_t& count) {
  // The index stays the same because the following items move up: a count of 2 at index 9 removes
  // position 9 twice. If the menu is shorter than expected nothing is removed, but the count still
  // falls to 0, from which the additions below start.
  for (; count > 0; count--)
    if (index < HavrView::menuLength(menu))
      HavrView::removeMenuItem(HVMenuItemReference(HavrView::menuItemAt(menu, index)).get());
  QSHFT::prepareEngine();
  // Without a manager the old items are already gone and the count is 0, so the caller's numbers
  // still fit the menu.
  if (!CRSSFeedUIManager::sm_instance) return;
  for (const CEStr& key : CRSSFeedUIManager::sm_instance->getFeedUIs()) {
    const auto ui = CRSSFeedUIManager::sm_instance->getFeedUI(key);
    // An interface that is not offered is not even asked for its menu. Null therefore means either
    // not offered or without a menu, and both are skipped.
    const HVMenuReference items(offersServices(key, *ui) ? ui->getInitiateMenu() : nullptr);
    if (!items) continue;
    HVCopyMenu(menu, items.get(), index);
    // Counts items, not interfaces: menus of 2 and 3 items make 5, which is what the next call has
    // to remove.
    count += HavrView::menuLength(items.get());
  }
}

void clearCommentMenu() {
  // Done before the menu is looked up, so the object is deleted even when the menu no longer
  // exists. The pointer is null afterwards, and a second call deletes nothing.
  delete std::exchange(m_FilterMenuObj, nullptr);
  const HVMenuReference menu(HavrView::menuNamed(HavrView::menuBar(), kMenuName));
  if (!menu) return;
  // The callback goes before the items; otherwise a later showing would run willShow on the
  // emptied menu with an index and count that no longer fit.
  HavrView::setMenuWillShow(menu.get(), nullptr, nullptr);
  HVClearMenu(menu.get());
}

}  // namespace CHVAnnotMenu
