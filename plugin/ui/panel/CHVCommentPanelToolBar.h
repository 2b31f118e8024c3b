// The toolbar of the comments list. There is one for all windows; its buttons act on the list of the active document.
#pragma once

#include <deque>

#include "plugin/ui/comments/StateMenus.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "plugin/ui/panel/CommentOrder.h"

class CHVCommentPanelToolBar {
 public:
  CHVCommentPanelToolBar();
  ~CHVCommentPanelToolBar();
  CHVCommentPanelToolBar(const CHVCommentPanelToolBar&) = delete;
  CHVCommentPanelToolBar& operator=(const CHVCommentPanelToolBar&) = delete;

  HVToolbar toolbar() const { return toolbar_; }

 private:
  void createToolBar();
  void willPopupSort(HVMenu menu);
  void addPeople(HVMenu menu, PDDoc document);

  const HVToolbar toolbar_;
  const HVMenu statusMenu_, showMenu_, sortMenu_, printMenu_;
  CHVFilterMenu filterMenu_;
  // What the items of the menus point to, from one opening to the next.
  CHVStateMenus statusRecords_;
  std::deque<CommentSorting> sortRecords_;
};
