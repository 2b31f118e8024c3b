// The menu that chooses which comments of the active document are shown, and how their pop-ups appear. Whoever offers
// it keeps one of these: the Comments menu, the Show button of the comments list.
//
//   filterMenu_.AddToMenu(menu, {.commentsList = true, .toolbar = true});
//
// It edits the document's simple filter (CPDAnnotFilter.h); page and list follow that filter by themselves.
#pragma once

#include <deque>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/ui/comments/StateMenus.h"
#include "resources/StrIDS.h"

// The data of an item that chooses something: a part of the filter, and a value in it. Void stands for all values.
struct CHVMenuItemState {
  HSAtom key;
  CAgg value;
};

class CHVFilterMenu {
 public:
  struct Options {  // the items that not every such menu has
    bool commentsList = false;
    bool scaleToFit = false;
    bool toolbar = false;
  };

  CHVFilterMenu() = default;
  ~CHVFilterMenu() { RemoveFromMenu(); }
  CHVFilterMenu(const CHVFilterMenu&) = delete;
  CHVFilterMenu& operator=(const CHVFilterMenu&) = delete;

  // Fills an empty menu, and keeps it up to date. The menu that was filled before is empty afterwards.
  void AddToMenu(HVMenu menu, const Options& options);
  void RemoveFromMenu();

  // What all items need that show and hide the comments list of the active document.
  static bool isCommentPanelShown();
  static void doShowCommentPanel(void* clientData);
  static void UpdateShowHideCommentsListMenuItem(HVMenu menu, const char* itemName, StrIDS show, StrIDS hide);

 private:
  struct Choice;

  HVMenu addSubmenu(const char* itemName, StrIDS title, const char* menuName);
  void addChoices(HVMenu submenu, HSAtom key, std::initializer_list<Choice> choices);
  void addFilterItems();
  void addPopupItems(bool scaleToFit);
  void UpdateReviewersMenu(HVMenu submenu);
  void UpdateStatusMenu(HVMenu submenu);

  HVMenu menu_ = nullptr;
  HVMenuItem holder_ = nullptr;  // of the menu, so that it lives as long as its items point here
  std::vector<HVMenu> submenus_;
  std::deque<CHVMenuItemState> items_, reviewers_;
  CHVStateMenus states_;
};

// A name from the file as the title of a menu item: it neither becomes a separator nor loses an ampersand, and it fits
// on the screen.
std::string titleOfReviewer(CEStr name);
