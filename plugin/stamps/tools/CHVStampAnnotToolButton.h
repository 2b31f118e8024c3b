// The button of the Stamp tool. Its arrow opens the stamps menu, and its tool tip shows the stamp that is next.
#pragma once

#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "resources/StrIDS.h"
#include "resources/strings/stamps.h"
#include "resources/strings/toolbars.h"

class CHVStampAnnotToolButton : public CHVAnnotToolButton {
 public:
  explicit CHVStampAnnotToolButton(CHVAnnotTool* tool);
  ~CHVStampAnnotToolButton() override;

  HSAtom getType() const override { return Stamp_K; }
  StrIDS getHelpID() override { return IDS_STAMP_TOOL; }
  StrIDS getShowLabelID() override { return IDS_FLYOUT_STAMP; }
  const char* getIconName() override { return "A_StampDyn_Lg_N.bundle"; }
  const char* getSmallIconName() const override { return "A_StampDyn_Sm_N.bundle"; }
  HSAtom getFlyout() override { return None_K; }
  bool isOkToBeAFavoriteToolBtn() const override { return true; }
  void execute() override;  // also asks who the user is, when nobody knows

 private:
  static HVMenuItem GetMenuItemProc(HVToolButton, void* button);
  static void NotifyTooltip(HVToolButton, void* button);
  static void askForIdentity(void*);

  HVMenuReference menu_;
};
