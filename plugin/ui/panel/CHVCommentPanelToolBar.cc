/*
 * Builds the comments-list toolbar with the menus behind its buttons, and passes clicks on to the
 * panel handler of the active document. The constructor creates the menus first, then the buttons
 * that carry them. The status and sort menus are emptied and refilled whenever they are about to
 * open, because their choices depend on the state of that moment. Sort items carry pointers to
 * records kept in the toolbar object, so a record has to outlive the item that points to it.
 */
#include "plugin/ui/panel/CHVCommentPanelToolBar.h"

#include <set>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/StateModels.h"
#include "plugin/ui/panel/PanelProcedures.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-list.h"
#include "resources/strings/summaries.h"

namespace {

using Handler = CHVAnnotPanelHandler;
using enum Handler::SelectionDir;
using enum SortType;

constexpr int32_t kButtonFlags = 3;

// A row of the button table. The defaults make a bare name enough for a separator, while a button
// that only opens a menu leaves execute null and sets menu.
struct ButtonParts {
  const char* name;
  const char* icon = nullptr;  // null: a separator
  StrIDS label = kNoTitle;
  int16_t labelPriority = 0;
  StrIDS help = kNoTitle;
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  HVMenu menu = nullptr;
};

// The icon decides the kind: without one, the button is made as a separator and gets no label,
// help or callbacks. Visibility is set for both kinds, so separators disappear together with the
// buttons when there is no active panel.
void addButton(HVToolbar toolbar, const ButtonParts& parts) {
  const HVToolButton button = HavrView::newButton(
      Core::atomFromText(parts.name), parts.icon ? miGetIconBundle6FromName(parts.icon) : nullptr, 0, !parts.icon);
  if (parts.icon) {
    HavrView::setButtonLabel(button, CHSText(localized(parts.label).utf16()).get(), parts.labelPriority);
    HavrView::setButtonHelpText(button, localized(parts.help).utf8().c_str());
    HavrView::setButtonExecute(button, parts.execute, nullptr);
    HavrView::setButtonEnabled(button, parts.enabled, nullptr);
  }
  if (parts.menu) HavrView::setButtonMenu(button, parts.menu);
  HavrView::setButtonFlags(button, kButtonFlags);
  HavrView::setButtonVisible(
      button, [](void*) { return activePanelHandler() != nullptr; }, nullptr);
  HavrView::addButton(toolbar, button, false, nullptr);
}

// Prints is a template argument because a menu item takes a plain function pointer: each value
// yields its own execute function with the choice built in. One condition serves for both enabled
// and visible, so an item that cannot be used is hidden rather than greyed.
template <bool Prints>
void addSummaryItem(HVMenu menu, const char* name, StrIDS title) {
  HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd,
                        {.name = name,
                         .title = title,
                         .execute = doExecute<&Handler::summExecute, Prints>,
                         .enabled = holds<&Handler::summEnabled>,
                         .visible = holds<&Handler::summEnabled>});
}

// The cast checks nothing, so record has to be the address of a CommentSorting, as the sort items
// get from sortRecords_.
const CommentSorting& sortingOf(void* record) { return *static_cast<const CommentSorting*>(record); }

// The handler is looked up at the click, so one item serves whichever document is active by then.
// Without a handler the click does nothing.
void doSortExecute(void* record) {
  if (Handler* const handler = activePanelHandler()) handler->sortExecute(sortingOf(record));
}
// Compares records rather than sort types, since the items of all reviewers share kSortByState and
// differ only in the person.
bool doSortMarked(void* record) {
  const Handler* const handler = activePanelHandler();
  return handler && handler->sorting() == sortingOf(record);
}

// The people who have given a review state to any comment.
std::set<CEStr, CEStrLessNumbersFirst> reviewersOf(PDDoc document) {
  // The set drops repeats: someone who has reviewed three comments gets one entry.
  std::set<CEStr, CEStrLessNumbersFirst> people;
  const CHVActionHandler* const model = findStateModel(document, Review_K);
  // The empty set returned here leaves the reviewers' submenu without items, which disables it.
  if (!model || model->isHidden()) return people;
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    // A review state is kept as a hidden reply to the comment it judges, so visible annotations
    // and those that answer nothing are passed over.
    if (!(PDModel::annotationFlags(annot->getAnnot()) & kAnnotHidden) || !annot->isInReplyTo()) continue;
    CAgg params = annot->getParams({author_K, stateModel_K});
    // A reply of another state model does not make its author a reviewer, and one without a name
    // could not be offered as a choice.
    if (params[stateModel_K].toHSAtom() == Review_K && !params[author_K].toEStr().isEmpty())
      people.insert(CEStr(params[author_K].toEStr().utf8()));
  }
  return people;
}

}  // namespace

// The menus have to exist before createToolBar hands them to the buttons. The callbacks registered
// here keep the addresses of this object and of statusRecords_, which is why the object cannot be
// copied and must stay in place until the destructor detaches them.
CHVCommentPanelToolBar::CHVCommentPanelToolBar()
    : toolbar_(HavrView::newToolbar("CommentPanelToolbar", localized(IDS_MARQEL_COMMENTTOOLBAR).utf8().c_str())),
      statusMenu_(HavrView::newMenu("StatusButtonMenu", "Marqel:StatusByButtonMenu", gExtensionID)),
      showMenu_(HavrView::newMenu("ShowButtonMenu", "Marqel:ShowButtonMenu", gExtensionID)),
      sortMenu_(HavrView::newMenu("SortByButtonMenu", "Marqel:SortByButtonMenu", gExtensionID)),
      printMenu_(HavrView::newMenu("SummarizeButtonMenu", "Marqel:SummarizeButtonMenu", gExtensionID)) {
  // Clearing first keeps the items of earlier openings from piling up.
  HavrView::setMenuWillShow(
      statusMenu_,
      [](HVMenu menu, void* records) {
        HVClearMenu(menu);
        addSetStatusItems(menu, *static_cast<CHVStateMenus*>(records));
      },
      &statusRecords_);
  filterMenu_.AddToMenu(showMenu_, {.commentsList = true, .toolbar = true});
  HavrView::setMenuWillShow(
      sortMenu_, [](HVMenu menu, void* self) { static_cast<CHVCommentPanelToolBar*>(self)->willPopupSort(menu); },
      this);
  // Added once, unlike the status and sort items: only their conditions depend on the active
  // document.
  addSummaryItem<true>(printMenu_, "Marqel:Summarize print", IDS_PANEL_SUMM_PRINT);
  addSummaryItem<false>(printMenu_, "Marqel:Summarize view", IDS_PANEL_SUMM_VIEW);
  createToolBar();
}

// The callbacks go first, so that no opening can reach this object any more. The items go next,
// while the records they point to still exist: members are destroyed only after this body has run.
CHVCommentPanelToolBar::~CHVCommentPanelToolBar() {
  for (HVMenu menu : {statusMenu_, showMenu_, sortMenu_, printMenu_}) {
    HavrView::setMenuWillShow(menu, nullptr, nullptr);
    HVClearMenu(menu);
    HavrView::releaseMenu(menu);
  }
}

// Buttons are added in table order, so moving a row moves its button. Next and Previous share one
// handler method, with the direction bound as a template argument. The print button has the same
// condition as the items of its menu, so it is disabled whenever they would be hidden.
void CHVCommentPanelToolBar::createToolBar() {
  const ButtonParts buttons[] = {
      {"Marqel:ExpandAll", "A_ExpandAll_Md_N.png", IDS_PANEL_EXPAND_ALL_LABEL, 1000, IDS_PANEL_EXPAND_ALL_HELP,
       doExecute<&Handler::expandAll>},
      {"Marqel:CollapseAll", "A_CollapseAll_Md_N.png", IDS_PANEL_COLLAPSE_ALL_LABEL, 625, IDS_PANEL_COLLAPSE_ALL_HELP,
       doExecute<&Handler::collapseAll>},
      {"Marqel:Next", "A_Down_Md_N.png", IDS_PANEL_NEXT_LABEL, 950, IDS_PANEL_NEXT_HELP,
       doExecute<&Handler::changeSelection, kSelectNext>, holds<&Handler::canChangeSelection, kSelectNext>},
      {"Marqel:Previous", "A_Up_Md_N.png", IDS_PANEL_PREVIOUS_LABEL, 650, IDS_PANEL_PREVIOUS_HELP,
       doExecute<&Handler::changeSelection, kSelectPrevious>, holds<&Handler::canChangeSelection, kSelectPrevious>},
      {"Marqel:S1"},
      {"Marqel:Reply", "A_ReplyComments_Md_N.png", IDS_PANEL_REPLY_LABEL, 900, IDS_PANEL_REPLY_HELP,
       doExecute<&Handler::replyExecute>, holds<&Handler::canPressReply>},
      {"Marqel:Delete", "A_Delete_Md_N.png", IDS_PANEL_DELETE_LABEL, 600, IDS_PANEL_DELETE_HELP,
       doExecute<&Handler::deleteSelection>, holds<&Handler::hasEditableAnnotSelection>},
      {"Marqel:Status", "A_Status_Md_N.png", IDS_PANEL_STATUS_LABEL, 850, IDS_PANEL_STATUS_HELP, nullptr, nullptr,
       statusMenu_},
      {"Marqel:Mark", "A_OnCheckmark_Md_N.png", IDS_PANEL_MARK_LABEL, 800, IDS_PANEL_MARK_HELP,
       doExecute<&Handler::markedToggleSelection>, holds<&Handler::hasAppendableAnnotSelection>},
      {"Marqel:S2"},
      {"Marqel:Show", "A_ShowComments_Md_N.png", IDS_PANEL_SHOW_LABEL, 1000, IDS_PANEL_SHOW_HELP, nullptr, nullptr,
       showMenu_},
      {"Marqel:SortBy", "A_Sort_Md_N.png", IDS_PANEL_SORT_LABEL, 925, IDS_PANEL_SORT_HELP, nullptr, nullptr, sortMenu_},
      {"Marqel:Find", "A_SearchComments_Md_N.png", IDS_PANEL_SEARCH_LABEL, 700, IDS_PANEL_SEARCH_HELP,
       doExecute<&Handler::searchExecute>},
      {"Marqel:PrintComments", "A_PrintComments_Md_N.png", IDS_PANEL_PRINT_LABEL, 750, IDS_PANEL_PRINT_HELP, nullptr,
       holds<&Handler::summEnabled>, printMenu_},
  };
  for (const ButtonParts& button : buttons) addButton(toolbar_, button);
  HavrView::finishToolbar(toolbar_);
}

void CHVCommentPanelToolBar::willPopupSort(HVMenu menu) {
  // The old items point into sortRecords_, so they have to go before the records are cleared
  // below.
  HVClearMenu(menu);
  const PDDoc document = HavrView::modelDocumentOf(HavrView::activeDocument());
  // Sorting by checkmark needs a user as well as a model, because the state is looked up per user;
  // here it is the current one.
  const struct {
    const char* name;
    StrIDS title;
    CommentSorting sorting;
  } orders[] = {
      {"Marqel:Sort by type", IDS_PANEL_SORT_TYPE, {kSortByType}},
      {"Marqel:Sort by page", IDS_PANEL_SORT_PAGE, {kSortByPage}},
      {"Marqel:Sort by author", IDS_PANEL_SORT_AUTHOR, {kSortByAuthor}},
      {"Marqel:Sort by date", IDS_PANEL_SORT_DATE, {kSortByDate}},
      {"Marqel:Sort by color", IDS_PANEL_SORT_COLOR, {kSortByColor}},
      {"Marqel:Sort by marked",
       IDS_PANEL_SORT_MARKED,
       {kSortByMarked, Marked_K, CHVActionHandler::getUserName(document)}},
  };
  sortRecords_.clear();
  // A deque leaves its elements in place when it grows at the end, so the address given to one
  // item stays valid while later records are added, also by addPeople. A vector could move them
  // and leave the items dangling.
  for (const auto& [name, title, sorting] : orders)
    HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd,
                          {.name = name,
                           .title = title,
                           .execute = &doSortExecute,
                           .marked = &doSortMarked,
                           .data = &sortRecords_.emplace_back(sorting)});

  const HVMenu people = HavrView::newMenu("SortByStateMenu", "Marqel:SortByStateMenu", gExtensionID);
  // The submenu is also the data of its own item, so the condition can count the reviewers when it
  // is asked: a length of 0 disables the item. The count is right although the submenu is filled
  // only afterwards.
  HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd,
                        {.name = "Marqel:Sort by state",
                         .title = IDS_PANEL_SORT_STATE,
                         .enabled = [](void* list) { return HavrView::menuLength(static_cast<HVMenu>(list)) > 0; },
                         .data = people,
                         .submenu = people});
  HavrView::releaseMenu(people);  // its item holds it
  addPeople(people, document);
}

// Adds an item for each reviewer. Their names come from the file, so the items are named by numbers.
void CHVCommentPanelToolBar::addPeople(HVMenu menu, PDDoc document) {
  for (const CEStr& person : reviewersOf(document)) {
    // The length is the number of reviewers added so far, so the first item is "Marqel:Sort by
    // state:0" and the next ends in 1.
    const std::string name = "Marqel:Sort by state:" + std::to_string(HavrView::menuLength(menu));
    const HVMenuItem item = HavrView::newMenuItem(titleOfReviewer(person).c_str(), name.c_str(), nullptr, false, 0, 0,
                                                  nullptr, gExtensionID);
    // Reviewers' records follow the six fixed ones, so two reviewers make eight. Both callbacks
    // get the same record, so the tick matches the order that a click sets.
    void* const record = &sortRecords_.emplace_back(CommentSorting{kSortByState, Review_K, person});
    HavrView::setMenuItemExecute(item, &doSortExecute, record);
    HavrView::setMenuItemMarked(item, &doSortMarked, record);
    HavrView::addMenuItem(menu, item, HavrView::kMenuEnd);
    HavrView::releaseMenuItem(item);
  }
}
