/*
 * Builds the menu that filters, opens and arranges comments, and carries out its commands.
 * AddToMenu fills it and RemoveFromMenu takes it down. The items of the filter submenus point to
 * records in items_, reviewers_ or states_, from which the shared procedures learn what to switch.
 * A choice changes the filter settings of the document, changeFilter redraws the view, and the
 * ticks are read back from the same settings. The submenus for reviewers and states are refilled
 * as they open; their old items must go before the records do.
 */
#include "plugin/ui/filter/CHVFilterMenu.h"

#include <set>

#include "host/api/viewer/Panels.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/CommentTips.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-on-page.h"
#include "resources/strings/filter-menu.h"

namespace {

namespace Interface = HavrViewUserInterface;

constinit const CLazyAtom kCommentPanel("AnnotManager");
constexpr char kListItem[] = "Marqel:ShowButton:CommentPanel";
constexpr char GENERAL_SECTION[] = "HVGeneral";
constexpr char SCALE_TO_FIT_POPUPS[] = "ScaleToFitPopups", SCALE_TO_FIT_COMMENTS[] = "ScaleToFitComments";
constexpr uint16_t kControl = 2, kControlShift = 3;

void append(HVMenu menu, const HFHVMenuItemParts& item) { HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd, item); }
void appendSeparator(HVMenu menu) { HFHVMenuAddSeparator(menu, HavrView::kMenuEnd); }

// Answers null when no document is open.
PDDoc activeModel() { return HavrView::modelDocumentOf(GetAliveDoc({})); }
bool showMenuEnabled(void*) { return bool(activeModel()); }

std::vector<CPDAnnot*> allComments(PDDoc document) {
  // Brings the factory's list up to date before it is read.
  CAnnotScannerSyncScanPDDoc(document);
  return gCPDAnnotFactory->getAnnotVector(document);
}

// --- Changing the filter -------------------------------------------------------------------------

template <class Change>
void changeFilter(const Change& change) {
  // The common path of the commands that change the filter: end the typing, make the change,
  // redraw, warn. Without an open document the change is not called.
  const HVDoc document = GetAliveDoc({});
  if (!document) return;
  HavrView::clearSelection(document, true);  // what is being typed is kept before its comment may vanish
  change(HavrView::modelDocumentOf(document));
  const HVPageView pageView = HavrView::pageViewOf(document);
  Interface::refreshPageView(pageView);
  HavrView::drawNow(pageView);
  showFilterWarning();
}

void hideAllCommentsExecute(void*) {
  // The filter gets a pointer to this local value. That works because changeFilter calls the
  // change before it returns.
  const HSTimeRec now = miTimeGetTime();
  changeFilter([&](PDDoc document) { gCPDAnnotFilter->filterAll(document, &now); });
}
bool hideAllCommentsEnabled(void*) { return activeModel() && !gCPDAnnotFilter->isEmptyRule(activeModel()); }

void showAllCommentsExecute(void*) {
  changeFilter([](PDDoc document) { gCPDAnnotFilter->clearRules(document); });
}
// The empty rule that greys out Hide All enables this one, so with a document open at least one of
// the two can be chosen.
bool showAllCommentsEnabled(void*) {
  const PDDoc document = activeModel();
  return document && (gCPDAnnotFilter->isFilterSet(document) || gCPDAnnotFilter->isEmptyRule(document));
}

// Reviewers are texts, all other values atoms.
void toggle(CAgg& chosen, const CAgg& value) {
  // A chosen value is a key that holds true. Switching it off removes the key instead of storing
  // false, because an empty collection is what stands for "all" in doShowMenuMarked. After Draw_K,
  // Stamp_K and Draw_K again, just Stamp_K is left.
  const auto toggleKey = [&chosen](const auto& key) {
    if (std::as_const(chosen)[key].toHSBool())
      chosen.remove(key);
    else
      chosen[key] = true;
  };
  if (value.getType() == CAgg::kEStr) {
    // Gives the collection the kind that fits its keys before one is looked up; a filter that was
    // not set yet holds no collection.
    chosen.toMap();
    toggleKey(value.toEStr());
  } else {
    chosen.toHSAtomMap();
    toggleKey(value.toHSAtom());
  }
}

// States are chosen by model. A model of which none is chosen must go: it would hide everything.
void toggleState(CAgg& models, HSAtom model, HSAtom state) {
  // The model's entry is made here if it is new. When its one chosen state is switched off, the
  // entry is empty and the next line takes it out.
  toggle(models.toHSAtomMap()[model], state);
  if (models[model].isCollectionTypeEmpty()) models.remove(model);
}

template <class Edit>
void editFilter(const Edit& edit) {
  // Edits the document's own settings in place, then has the filter take them over. hidden_K is
  // cleared with each choice, and setSimpleFilter comes last so that it sees both changes.
  changeFilter([&](PDDoc document) {
    CAgg& settings = gCPDAnnotFilter->getSettings(document);
    edit(settings[Filter_K].toHSAtomMap());
    settings[hidden_K] = false;
    gCPDAnnotFilter->setSimpleFilter(document);
  });
}

template <class Edit>
void editPart(HSAtom key, const Edit& edit) {
  // Choice and date are written in one edit, so the view is redrawn once, with both in force.
  editFilter([&](CAgg::HSAtomMap& filter) {
    edit(filter[key]);
    filter[Expiration_K] = miTimeGetTime();  // comments made from now on show in any case
  });
}

// Returns a copy, void when no document is open. The settings are read as const, so that asking
// for a tick does not change them.
CAgg partOfFilter(HSAtom key) {
  return activeModel() ? std::as_const(gCPDAnnotFilter->getSettings(activeModel()))[Filter_K][key] : CAgg();
}

void doShowMenuExec(void* data) {
  // A copy, because the record belongs to a submenu that may be refilled; the choice then no
  // longer depends on it.
  const CHVMenuItemState item = *static_cast<CHVMenuItemState*>(data);
  // A record without a value belongs to the item that shows all. Making the part void drops the
  // choices under this key and leaves the other keys alone.
  if (item.value.getType() == CAgg::kVoid)  // hides nothing, so the date stays
    editFilter([&](CAgg::HSAtomMap& filter) { filter[item.key] = CAgg(); });
  else
    editPart(item.key, [&](CAgg& part) { toggle(part, item.value); });
}

bool doShowMenuMarked(void* data) {
  const auto& [key, value] = *static_cast<const CHVMenuItemState*>(data);
  // The item for all is ticked as long as nothing is chosen, whether the part was never set or was
  // emptied again by toggle. With Draw_K chosen, the tick is on Drawing and not on the item for
  // all.
  const CAgg part = partOfFilter(key);
  if (value.getType() == CAgg::kVoid)
    return activeModel() && (part.getType() == CAgg::kVoid || part.isCollectionTypeEmpty());
  // The lookup must use the same kind of key as toggle: text for reviewers, atoms for the rest.
  return (value.getType() == CAgg::kEStr ? part[value.toEStr()] : part[value.toHSAtom()]).toHSBool();
}

void doFilterStateExecute(void* data) {
  // Copied for the same reason as in doShowMenuExec: HVAddStateMenus empties states_ each time the
  // submenu opens.
  const CHVStateMenu item = *static_cast<CHVStateMenu*>(data);
  editPart(state_K, [&](CAgg& models) { toggleState(models, item.model, item.state); });
}
bool doFilterStateMarked(void* data) {
  const auto* const item = static_cast<const CHVStateMenu*>(data);
  const CAgg models = partOfFilter(state_K);
  // A model or state that was not chosen reads as false.
  return models[item->model][item->state].toHSBool();
}
bool doFilterStateEnabled(void*) {
  return activeModel() && gCHVReviewRules->should(GetAliveDoc({}), CPDFilterCategory::kFilterView);
}

// --- Pop-ups, toolbar and settings ---------------------------------------------------------------

// That is no change to the comments: no date, no undoable step, nothing to save. Replies show in their comment's note.
template <bool Open>
void openAllPopups(void*) {
  const HVDoc document = GetAliveDoc({});
  if (!document) return;
  HavrView::clearSelection(document, true);  // what is being typed is a change, and must count as one
  // Lives until the end of the function, and so covers each setParam of the loop.
  const CKeepPDDocFlags keepFlags(HavrView::modelDocumentOf(document));
  // Comments that are already as wanted are passed over. Replies are left out when opening, but
  // not when closing, so that a reply's note that is open gets closed too.
  for (CPDAnnot* annot : allComments(HavrView::modelDocumentOf(document)))
    if (annot->getParam(popupOpen_K).toHSBool() != Open && !(Open && annot->getReferencedAnnot()))
      annot->setParam(popupOpen_K, Open, kNoTrace);
}
// Greyed out while the comments list keeps the pop-ups hidden, when neither command would show any
// effect.
bool openCloseAllPopupsEnabled(void*) { return activeModel() && !summPaneIsHidingPopups(GetAliveDoc({})); }

bool showToolbarMarked(void* name) {
  // Looked up by name at each call, so a toolbar that does not exist just leaves the item without
  // a tick.
  const HVToolbar toolbar = HavrView::toolbarNamed(static_cast<const char*>(name));
  return toolbar && HavrView::toolbarIsShown(toolbar, HavrView::activeDocument());
}
void doShowToolbar(void* name) {
  if (const HVToolbar toolbar = HavrView::toolbarNamed(static_cast<const char*>(name)))
    HavrView::showToolbar(toolbar, HavrView::activeDocument(), !showToolbarMarked(name));
}

bool showConnectorLinesMarked(void*) {
  return CHVPrefMgr::getPref(GENERAL_SECTION, "ShowAnnotConnector", kBooleanEntry).toHSBool();
}
// Writes the opposite of what the tick shows. Both go through the same reading, so they cannot
// disagree.
void doShowConnectorLines(void*) {
  gCHVPrefMgr->setPref(GENERAL_SECTION, "ShowAnnotConnector", kBooleanEntry, !showConnectorLinesMarked(nullptr));
}

bool popupAlignedMarked(void*) { return gCPDAnnotFactory->getSideNotesOn(); }
// Sets the preference, which sets the factory: so the choice lasts, and those who read the preference agree.
void doPopupAligned(void*) { gCHVPrefMgr->setPref("sideNotes", !popupAlignedMarked(nullptr)); }

// The key arrives as client data. It has to be a text that lives as long as the menu, such as the
// constants above.
bool scaleToFitMarked(void* key) {
  return HavrView::booleanPreference(GENERAL_SECTION, static_cast<const char*>(key), false);
}
void doScaleToFit(void* key) {
  Interface::setBooleanPreference(GENERAL_SECTION, static_cast<const char*>(key), !scaleToFitMarked(key));
}

// Client data is not const, but the procedures here that get such a text cast it back to const
// char* and do not write to it.
void* asData(const char* text) { return const_cast<char*>(text); }

}  // namespace

// --- Building the menu ---------------------------------------------------------------------------

struct CHVFilterMenu::Choice {
  const char* name;
  StrIDS title;
  // Left out for the item that shows all; the procedures recognise it by this void value.
  CAgg value = {};
};

void CHVFilterMenu::AddToMenu(HVMenu menu, const Options& options) {
  // Makes a second call harmless: the items, submenus and records of the first are gone before new
  // ones are made.
  RemoveFromMenu();
  menu_ = menu;
  // This item stands in no menu. It has the menu as its submenu and is kept until RemoveFromMenu
  // has emptied the menu.
  holder_ = HavrView::newMenuItem("", "", menu, false, 0, 0, nullptr, gExtensionID);
  if (options.toolbar) {
    // The icon is taken from the toolbar itself; without that toolbar the item has none.
    const HVToolbar toolbar = HavrView::toolbarNamed("Commenting");
    append(menu, {.name = "Marqel:ShowButton:CommentMenu",
                  .title = IDS_FILTER_TOOLBAR,
                  .execute = &doShowToolbar,
                  .marked = &showToolbarMarked,
                  .data = asData("Commenting"),
                  .icon = toolbar ? HavrView::toolbarIcon(toolbar) : nullptr});
    appendSeparator(menu);
  }
  if (options.commentsList) {
    append(menu, {.name = kListItem,
                  .title = IDS_SHOW_COMMENT_PANEL,
                  .execute = &doShowCommentPanel,
                  .enabled = &showMenuEnabled,
                  .icon = miGetIconBundle6FromName("A_CommentList_Sm_N.png")});
    appendSeparator(menu);
  }
  addFilterItems();
  appendSeparator(menu);
  addPopupItems(options.scaleToFit);
  // The comments list can also be opened and closed elsewhere, so the title is chosen anew each
  // time the menu opens. The procedure needs no object and gets null as its data.
  HavrView::setMenuWillShow(
      menu,
      [](HVMenu shown, void*) {
        UpdateShowHideCommentsListMenuItem(shown, kListItem, IDS_SHOW_COMMENT_PANEL, IDS_HIDE_COMMENT_PANEL);
      },
      nullptr);
}

void CHVFilterMenu::RemoveFromMenu() {
  // menu_ is null before the first AddToMenu and after each removal, so a repeated call does
  // nothing.
  if (!menu_) return;
  // The procedures go first, so that none can run on a menu that is half taken down.
  HavrView::setMenuWillShow(menu_, nullptr, nullptr);
  // submenus_ is emptied in the same step, so no released menu stays in the list.
  for (const HVMenu submenu : std::exchange(submenus_, {})) {
    HavrView::setMenuWillShow(submenu, nullptr, nullptr);
    HavrView::releaseMenu(submenu);
  }
  HVClearMenu(std::exchange(menu_, nullptr));
  HavrView::releaseMenuItem(holder_);
  // The records go last: until the menu was cleared, its items still pointed to them.
  items_.clear();
}

HVMenu CHVFilterMenu::addSubmenu(const char* itemName, StrIDS title, const char* menuName) {
  // The list keeps the menu until RemoveFromMenu releases it. Callers may fill the menu they get
  // back, but must not release it.
  const HVMenu submenu = submenus_.emplace_back(HavrView::newMenu("", menuName, gExtensionID));
  append(menu_, {.name = itemName, .title = title, .submenu = submenu});
  return submenu;
}

void CHVFilterMenu::addChoices(HVMenu submenu, HSAtom key, std::initializer_list<Choice> choices) {
  // The item keeps the address of its record. So items_ has to be a container whose elements stay
  // in place while it grows, as later submenus add to it.
  for (const Choice& choice : choices)
    append(submenu, {choice.name, choice.title, &doShowMenuExec, &showMenuEnabled, &doShowMenuMarked, nullptr,
                     &items_.emplace_back(key, choice.value)});
}

// Reviewers and states change with the document: their submenus are filled each time they open.
void CHVFilterMenu::addFilterItems() {
  append(menu_, {.name = "Marqel:Hide All Comments",
                 .title = IDS_FILTER_HIDE_ALL,
                 .execute = &hideAllCommentsExecute,
                 .enabled = &hideAllCommentsEnabled,
                 .shortcut = '8',
                 .modifiers = kControlShift});
  append(menu_, {.name = "Marqel:Show All Comments",
                 .title = IDS_FILTER_SHOW_ALL,
                 .execute = &showAllCommentsExecute,
                 .enabled = &showAllCommentsEnabled,
                 .shortcut = '8',
                 .modifiers = kControl});
  // The values are the keys that toggle sets under Class_K. Several can be chosen together, as
  // each item switches its own key.
  addChoices(addSubmenu("Marqel:Show Types", IDS_FILTER_BY_TYPE, "Marqel:FilterTypesMenu"), Class_K,
             {{"Marqel:Show all Types", IDS_FILTER_ALL_TYPES},
              {"Marqel:Comments", IDS_FILTER_NOTES, Comment_K},
              {"Marqel:Drawing", IDS_FILTER_DRAWINGS, Draw_K},
              {"Marqel:Markup", IDS_FILTER_TEXT_MARKUPS, Markup_K},
              {"Marqel:Stamp", IDS_FILTER_STAMPS, Stamp_K},
              {"Marqel:Attachments", IDS_FILTER_ATTACHMENTS, FileAttachment_K}});

  const HVMenu reviewers = addSubmenu("Marqel:Show Reviewers", IDS_FILTER_BY_REVIEWER, "Marqel:FilterAuthorMenu");
  // This must stay the first item of the submenu, and the only fixed one: removeAllButFirstItem
  // keeps it and clears whatever follows.
  addChoices(reviewers, Author_K, {{"Marqel:Show all Reviewers", IDS_FILTER_ALL_REVIEWERS}});
  // The procedure holds a bare pointer to this object, so RemoveFromMenu has to run before the
  // object goes.
  HavrView::setMenuWillShow(
      reviewers, [](HVMenu menu, void* self) { static_cast<CHVFilterMenu*>(self)->UpdateReviewersMenu(menu); }, this);
  const HVMenu states = addSubmenu("Marqel:Show Status", IDS_FILTER_BY_STATUS, "Marqel:FilterStateMenu");
  // First for the same reason as in the reviewers' submenu.
  addChoices(states, state_K, {{"Marqel:Show all Status", IDS_FILTER_ALL_STATUS}});
  HavrView::setMenuWillShow(
      states, [](HVMenu menu, void* self) { static_cast<CHVFilterMenu*>(self)->UpdateStatusMenu(menu); }, this);

  // Marked and unmarked are two keys that can both be chosen; with neither, the item for all has
  // the tick.
  addChoices(addSubmenu("Marqel:Show Marked", IDS_FILTER_BY_CHECKED_STATE, "Marqel:CheckedReadMenu"), Marked_K,
             {{"Marqel:Show all Marked", IDS_FILTER_CHECKED_AND_UNCHECKED},
              {"Marqel:Marked", IDS_FILTER_CHECKED, Marked_K},
              {"Marqel:Unmarked", IDS_FILTER_UNCHECKED, Unmarked_K}});
}

void CHVFilterMenu::addPopupItems(bool scaleToFit) {
  append(menu_, {"Marqel:OpenPopups", IDS_FILTER_OPEN_POPUPS, &openAllPopups<true>, &openCloseAllPopupsEnabled});
  append(menu_, {.name = "Marqel:ClosePopups",
                 .title = IDS_FILTER_CLOSE_POPUPS,
                 .execute = &openAllPopups<false>,
                 .enabled = &openCloseAllPopupsEnabled,
                 .shortcut = '7',
                 .modifiers = kControl});
  appendSeparator(menu_);
  append(menu_, {"Marqel:ConnectorLines", IDS_FILTER_CONNECTOR_LINES, &doShowConnectorLines, nullptr,
                 &showConnectorLinesMarked});
  append(menu_, {"Marqel:AlignPopups", IDS_FILTER_ALIGN_POPUPS, &doPopupAligned, nullptr, &popupAlignedMarked});
  if (!scaleToFit) return;
  // Both scaling items share their procedures and differ in the preference key that they hand
  // over.
  append(menu_, {"Marqel:ScaleToFitPopups", IDS_FILTER_SCALE_POPUPS, &doScaleToFit, nullptr, &scaleToFitMarked, nullptr,
                 asData(SCALE_TO_FIT_POPUPS)});
  append(menu_, {"Marqel:ScaleToFitMarkups", IDS_FILTER_SCALE_MARKUPS, &doScaleToFit, nullptr, &scaleToFitMarked,
                 nullptr, asData(SCALE_TO_FIT_COMMENTS)});
}

// --- What changes --------------------------------------------------------------------------------

namespace {

void removeAllButFirstItem(HVMenu menu) {
  // This reference keeps the item alive while the menu is cleared, and is given back once the menu
  // holds the item again. The menu must not be empty.
  const HVMenuItem first = HavrView::menuItemAt(menu, 0);
  HVClearMenu(menu);
  HavrView::addMenuItem(menu, first, 0);
  HavrView::releaseMenuItem(first);
}

}  // namespace

std::string titleOfReviewer(CEStr name) {
  constexpr int32_t kLongest = 60;
  // Cut before "&" is doubled, so that no pair is split. "R&D" becomes "R&&D", which a menu shows
  // with one ampersand. The result is for display; the filter compares the full name in the
  // record.
  name = cutAfter(name, kLongest);
  name.replace("\r", " ").replace("\n", " ").replace("&", "&&");
  // A title is never a bare hyphen; the blank keeps such a name apart from it.
  return name == "-" ? "- " : name.utf8();
}

void CHVFilterMenu::UpdateReviewersMenu(HVMenu submenu) {
  constexpr std::size_t kMostReviewers = 500;  // a long menu takes seconds to open, and nobody finds a name in it
  // The old items point into reviewers_, so they go before it is cleared.
  removeAllButFirstItem(submenu);
  reviewers_.clear();
  if (!activeModel()) return;
  // Many comments share an author, so the names are first reduced to distinct ones; the second set
  // then puts them in the order of the menu.
  std::set<CEStr, CEStrLess> distinct;
  for (const CPDAnnot* annot : allComments(activeModel())) distinct.insert(annot->getParam(author_K).toEStr());
  std::set<CEStr, CEStrLessNumbersFirst> authors;
  for (const CEStr& author : distinct)
    if (!CEStr(author).strip().isEmpty()) authors.insert(author.utf8());
  for (const CEStr& author : authors) {
    // Checked before a name is added: 500 reviewers all get an item and no note, and the 501st
    // brings the note in its place.
    if (reviewers_.size() == kMostReviewers) {
      constexpr auto kNever = [](void*) { return false; };
      append(submenu, {.name = "Marqel:MoreReviewers", .title = IDS_FILTER_MORE_REVIEWERS, .enabled = kNever});
      break;
    }
    // Numbered from 0 in menu order, so the item's name does not depend on what the author's name
    // contains.
    const std::string name = "Marqel:Reviewer:" + std::to_string(reviewers_.size());
    // The address goes to both procedures below, so earlier records must not move when another is
    // added.
    CHVMenuItemState* const record = &reviewers_.emplace_back(Author_K, author);
    const HVMenuItem item = HavrView::newMenuItem(titleOfReviewer(author).c_str(), name.c_str(), nullptr, false, 0, 0,
                                                  nullptr, gExtensionID);
    HavrView::setMenuItemExecute(item, &doShowMenuExec, record);
    HavrView::setMenuItemMarked(item, &doShowMenuMarked, record);
    HavrView::addMenuItem(submenu, item, HavrView::kMenuEnd);
    // Gives up this function's own hold; the menu has the item by now.
    HavrView::releaseMenuItem(item);
  }
}

void CHVFilterMenu::UpdateStatusMenu(HVMenu submenu) {
  // Comes before HVAddStateMenus, which empties the records that the old items point to.
  removeAllButFirstItem(submenu);
  const HVDoc document = GetAliveDoc({});
  HVAddStateMenus(submenu, document, states_, &doFilterStateExecute, &doFilterStateEnabled, &doFilterStateMarked, this,
                  0, gCHVReviewRules->getStateFilterProc(document));
}

bool CHVFilterMenu::isCommentPanelShown() {
  const HVDoc document = GetAliveDoc({});
  return document && Interface::panelIsShown(document, kCommentPanel);
}

void CHVFilterMenu::doShowCommentPanel(void*) {
  const HVDoc document = GetAliveDoc({});
  if (!document) return;
  // The state is read at the moment of the click, not taken from the title, which dates from when
  // the menu opened.
  isCommentPanelShown() ? Interface::hidePanel(document, kCommentPanel) : Interface::showPanel(document, kCommentPanel);
}

void CHVFilterMenu::UpdateShowHideCommentsListMenuItem(HVMenu menu, const char* itemName, StrIDS show, StrIDS hide) {
  // Finds nothing when AddToMenu was told to leave the comments list out; the menu still calls
  // this each time it opens.
  const HVMenuItem item = Interface::menuItemNamed(menu, itemName);
  if (!item) return;
  HavrView::setMenuItemTitle(item, CHSText(miGetZString(isCommentPanelShown() ? hide : show)).get());
  HavrView::releaseMenuItem(item);
}
