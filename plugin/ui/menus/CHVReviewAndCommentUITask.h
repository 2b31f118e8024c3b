// The button "Review & Comment" of the main toolbar. Its menu has what a reviewer needs most, also where the menu bar
// is far away.
#pragma once

#include "plugin/review/tasks/CHVUITask.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "resources/StrIDS.h"
#include "resources/strings/review-tasks.h"

class CHVReviewAndCommentUITask final : public CHVUITask {
 public:
  CHVReviewAndCommentUITask();

 private:
  bool AvailableInBrowser() override { return true; }
  HSAtom GetButtonName() override { return GetHowToPanelName(); }
  StrIDS GetButtonHelpTextID() override { return IDS_TASK_TOOLBUTTON_HELPTEXT; }
  StrIDS GetButtonLabelID() override { return IDS_TASK_TOOLBUTTON_LABEL; }
  int32_t GetButtonLabelPriority() override { return 700; }
  uint32_t GetButtonOrder() override { return 900; }
  HVIconBundle GetButtonIcon() override;
  HVIconBundle GetButtonMenuIcon() override;
  HVMenu AcquireButtonMenu() override;
  bool IsVisible() override;

  void fill(HVMenu menu);
  void appendViewItems(HVMenu menu);

  CHVFilterMenu filterMenu_;
};
