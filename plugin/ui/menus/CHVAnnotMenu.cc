#include "plugin/ui/menus/CHVAnnotMenu.h"

#include <memory>

#include "host/api/viewer/Toolbars.h"
#include "plugin/appearance/viewer/HFHVGenericBoolProc.h"
#include "plugin/appearance/viewer/HFHVMenu.h"
#include "plugin/appearance/viewer/IconBundles.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/commands/SummarizeCommand.h"
#include "plugin/review/exchange/FormsGlue.h"
#include "plugin/review/migration/CTDMMigrate.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "plugin/ui/menus/CommentingMenuItems.h"

namespace CHVAnnotMenu {
namespace {

constexpr char kMenuName[] = "Marqel:TopLevelMenuComments";
constexpr char kListItem[] = "Marqel:CommentsSummaryPane";
constexpr int32_t kEnd = HavrView::kMenuEnd;

CHVFilterMenu* m_FilterMenuObj = nullptr;

HVMenuReference requiredMenu(const char* name) {
  HVMenuReference menu(HavrView::menuNamed(HavrView::menuBar(), name));
  if (!menu) raiseHostError(kErrorBadState);
  return menu;
}

// The host's item bears the bare name of the toolbar, which here would be taken for the submenu of tools.
void appendToolbarItem(HVMenu menu) {
  const HVToolbar toolbar = HavrView::toolbarNamed("Commenting");
  HVMenuItemReference item(toolbar ? HavrView::toolbarMenuItem(toolbar) : nullptr);
  if (item) HavrView::setMenuItemTitle(item.get(), CHSText(miGetZString(IDS_FILTER_TOOLBAR)).get());
  HFHVMenuAppend(menu, std::move(item));
}

void appendExchangeItems(HVMenu menu) {
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"Marqel:MigrateAnnots", IDS_COMMENTS_MENU_MIGRATE_COMMENTS,
                         &CTDMMigrate::migrateAnnotsExecuteCB, &CTDMMigrate::migrateAnnotsEnabledCB});
  HFHVMenuAddSeparator(menu, kEnd);
  HFHVMenuAddMenuItemEx(
      menu, kEnd,
      {"Marqel:ImportAnnotsFromFile", IDS_IMPORT_COMMENTS_FROM_FILE, &DoImportAnnots, &DoImportAnnotsEnabledProc});
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {"Marqel:ExportToGeneralFileMenu", IDS_EXPORT_COMMENTS_TO_GENERAL_FILE, &DoExportToFileGeneral,
                         &DoExportToFileGeneralEnabledProc});
}

void willShow(HVMenu menu, void*) {
  CHVFilterMenu::UpdateShowHideCommentsListMenuItem(menu, kListItem, IDS_COMMENTS_MENU_SHOW_COMMENT_PANEL,
                                                    IDS_COMMENTS_MENU_HIDE_COMMENT_PANEL);
  // TODO(tracker): the items of web services go behind the second separator.
}

}  // namespace

void createCommentsMenu() {
  const int32_t index = HavrView::menuIndex(HavrView::menuBar(), requiredMenu("Document").get());
  const HVMenuReference menu(HavrView::newMenu(miGetZString(IDS_COMMENTS_MENU).c_str(), kMenuName, gExtensionID));
  HavrView::addMenu(HavrView::menuBar(), menu.get(), index + 1);
}

void initCommentMenu() {
  const HVMenuReference owned = requiredMenu(kMenuName);
  const HVMenu menu = owned.get();
  AddMenuItemAddComment(menu, kEnd);
  appendToolbarItem(menu);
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
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "CommentsTools",
                         .title = IDS_COMMENTS_MENU_COMMENTSTOOLS_TEXT,
                         .submenu = MQTaskMenuCreateCommentingToolsMenu().get()});
  HFHVMenuAddSeparator(menu, kEnd);
  HavrView::setMenuWillShow(menu, &willShow, nullptr);
  // TODO(reviews): Upload for Browser Review, the items of the three kinds of review, and a separator.
  AddMenuSummarizeComments(menu, kEnd);
  HFHVMenuAddMenuItemEx(menu, kEnd,
                        {.name = "Marqel:PrintWithComments",
                         .title = IDS_COMMENTS_MENU_PRINTWITHCOMMENTS,
                         .execute = [](void*) { MarqelSummarize(true); },
                         .enabled = &HFHVGenericBoolProc,
                         .data = HFHVConditions(kMaySummarize),
                         .shortcut = 't',
                         .modifiers = kControlModifier,
                         .icon = miGetIconBundle6FromName("A_PrintComments_Sm_N.png")});
  // TODO(tracker): Search for Additional Services, behind Migrate Comments; Review Tracker, last, behind a separator.
  appendExchangeItems(menu);
}

void clearCommentMenu() {
  delete std::exchange(m_FilterMenuObj, nullptr);
  const HVMenuReference menu(HavrView::menuNamed(HavrView::menuBar(), kMenuName));
  if (!menu) return;
  HavrView::setMenuWillShow(menu.get(), nullptr, nullptr);
  HVClearMenu(menu.get());
}

}  // namespace CHVAnnotMenu
