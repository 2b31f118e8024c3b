/*
 * Supplies the review button of the toolbar and builds its menu anew at every showing.
 * AcquireButtonMenu only makes an empty menu with a callback; the callback finds the task by its
 * name and calls fill, which takes everything out and appends the blocks in order. The filter
 * submenu is run by a member that outlives each filling, so it has to be detached before its items
 * are removed. IsVisible decides separately whether the button is shown for the document.
 */
#include "plugin/ui/menus/CHVReviewAndCommentUITask.h"

#include "host/api/viewer/HowTo.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/menus/CHVAnnotMenu.h"
#include "plugin/ui/menus/CommentingMenuItems.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-menu.h"
#include "resources/strings/review-commands.h"
#include "resources/strings/review-tasks.h"
#include "resources/strings/tracker.h"

namespace {

constexpr int32_t kEnd = HavrView::kMenuEnd;

void appendReviewItems(HVMenu menu) {
  // Starts at 0 because fill has just emptied the menu, so there is nothing to replace. The
  // resulting count is dropped: the next filling clears the whole menu anyway.
  int32_t services = 0;
  CHVAnnotMenu::AppendServicesItemsToMenu(menu, HavrView::menuLength(menu), services);
  // Read again after the feed items were added, so that the review items follow them: a length of
  // 6 plus two feed items gives 8.
  int32_t index = HavrView::menuLength(menu);
  InsertMenuItemsForBrowserReview(menu, index, IDS_COMMENTS_MENU_TITLE_RESUMECOLLAB);
  InsertMenuItemsForEmailReview(menu, index, IDS_COMMENTS_MENU_EBR_INVITE_OTHERS, IDS_EMAIL_MERGE_COMMENTS_MENU_TEXT,
                                IDS_COMMENTS_MENU_SEND_COMMENTS_TO_AUTHOR, IDS_TASKMENU_EBR_SEND_REVIEW_REMINDER);
  InsertMenuItemsForSharedReview(menu, index, IDS_COMMENTS_MENU_CHECK_FOR_NEW_COMMENTS,
                                 IDS_COMMENTS_MENU_PUBLISH_COMMENTS, IDS_COMMENTS_MENU_WORK_DISCONNECTED);
}

// The tracker item is hidden, not just grey, when there is no panel. The separator after it has no
// such test and stays.
void appendTrackerAndHelp(HVMenu menu) {
  const auto hasTracker = [](void*) { return ReviewPanelActive(); };
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:Tracker",
                         .title = IDS_COMMENTS_MENU_REVIEWTRACKER,
                         .execute = [](void*) { ReviewPanelShow(); },
                         .enabled = hasTracker,
                         .visible = hasTracker,
                         .icon = miGetIconBundle6FromName("A_ReviewTracker_Sm_N.png")});
  HFHVMenuAddSeparator(menu, kEnd);
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "CollabTaskMenuHowToReviewAndComment",
                         .title = IDS_TASKMENU_HOWTOREVIEWANDCOMMENT_TITLE,
                         .execute = [](void*) { HavrViewUserInterface::openGettingStarted("Comment"); },
                         .visible = &HFHVGenericBoolProc,
                         .data = HFHVConditions(kNotInBrowser)});
}

}  // namespace

// The base gets the name under which the menu callback, and the module when it ends, find this
// task again.
CHVReviewAndCommentUITask::CHVReviewAndCommentUITask() : CHVUITask(CommentTask_K) {}

HVIconBundle CHVReviewAndCommentUITask::GetButtonIcon() {
  return miGetIconBundle6FromName("A_ReviewAndComment_Lg_N.png");
}
HVIconBundle CHVReviewAndCommentUITask::GetButtonMenuIcon() {
  return miGetIconBundle6FromName("A_ReviewAndComment_Sm_N.png");
}

// A document at a web address is only there to be read, unless a review says otherwise.
bool CHVReviewAndCommentUITask::IsVisible() {
  const HVDoc view = GetHVDoc();
  // Outside a browser the button is always visible, and no review is looked up.
  if (!HVDocIsInBrowser(view) || gCHVReviewRules->isOpenForCollab(view)) return true;
  const CWorkflowInfo* const review = CWorkflowMgr::get().findInfoForDoc(GetPDDoc());
  // Reached only in a browser, when the document is not open for collaboration. An email review,
  // for example, shows the button at once; a browser review, or none at all, leaves the decision
  // to the review rules.
  return (review && review->getWorkflowType() != CWorkflowInfo::kBrowserReview) ||
         gCHVReviewRules->getShowAnnotToolsWhenNoCollab(view);
}

// Returns the bare handle and does not release it, unlike the submenu below, which is held in a
// local reference.
HVMenu CHVReviewAndCommentUITask::AcquireButtonMenu() {
  const HVMenu menu = HavrView::newMenu("CollabTaskMenu", "Marqel:CollabTaskMenu", gExtensionID);
  // Captures nothing, since the host takes a plain procedure. It looks the task up at each showing
  // instead of keeping a pointer to it; when none is found the menu stays as it is. The cast
  // requires that only this class uses the name CommentTask_K.
  const auto willShow = [](HVMenu shown, void*) {
    if (CHVUITask* const task = FindTask(CommentTask_K)) static_cast<CHVReviewAndCommentUITask*>(task)->fill(shown);
  };
  HavrView::setMenuWillShow(menu, willShow, nullptr);
  return menu;
}

void CHVReviewAndCommentUITask::fill(HVMenu menu) {
  // Has to precede the loop, while the submenu that the filter object was added to is still in
  // place. It also runs at the first showing, before anything was added.
  filterMenu_.RemoveFromMenu();
  // Takes away the first item until none is left; the length is asked anew each time because every
  // removal shortens the menu.
  while (HavrView::menuLength(menu) > 0)
    HavrView::removeMenuItem(HVMenuItemReference(HavrView::menuItemAt(menu, 0)).get());
  AddMenuItemAddComment(menu, kEnd);
  appendViewItems(menu);
  HFHVMenuAddSeparator(menu, kEnd);
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "TaskMenuCommentsToolbar",
                         .title = IDS_COMMENTS_MENU_COMMENTSTOOLS_TEXT,
                         .submenu = MQTaskMenuCreateCommentingToolsMenu().get()});
  HFHVMenuAddSeparator(menu, kEnd);
  appendReviewItems(menu);
  HFHVMenuAddSeparator(menu, kEnd);
  AddMenuSummarizeComments(menu, kEnd);
  HFHVMenuAddSeparator(menu, kEnd);
  appendTrackerAndHelp(menu);
}

void CHVReviewAndCommentUITask::appendViewItems(HVMenu menu) {
  AppendCommentingToolbarItem(menu);
  // The title can be chosen right here because the menu is rebuilt for each showing. The Comments
  // menu, which is filled once, has to correct its title in a callback.
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "TaskMenuCommentsList",
                         .title = CHVFilterMenu::isCommentPanelShown() ? IDS_COMMENTS_MENU_HIDE_COMMENT_PANEL
                                                                       : IDS_COMMENTS_MENU_SHOW_COMMENT_PANEL,
                         .execute = &CHVFilterMenu::doShowCommentPanel,
                         .enabled = [](void*) { return bool(GetAliveDoc({})); },
                         .icon = miGetIconBundle6FromName("A_CommentList_Sm_N.png")});
  // The local reference ends with this function, so the submenu is filled and attached while it is
  // still held.
  const HVMenuReference filters(HavrView::newMenu("", "Marqel:ReviewAndComment:FilterSubmenu", gExtensionID));
  filterMenu_.AddToMenu(filters.get(), {.commentsList = true});
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:ReviewAndComment:FilterSubmenuItem",
                         .title = IDS_COMMENTS_MENU_COMMENTS_AND_MARKUPS_TEXT,
                         .submenu = filters.get()});
}
