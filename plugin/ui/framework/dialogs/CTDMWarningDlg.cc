/*
 * Skips the dialog and answers the stored value when the host holds a yes under the message's
 * number; otherwise OK saves the state of the box there.
 */
#include "plugin/ui/framework/dialogs/CTDMWarningDlg.h"

#include "plugin/ui/framework/dialogs/TDMUtils.h"

int32_t CTDMWarningDlg::DoModal() {
  if (HavrView::alertAnswer(key().c_str())) return storedAnswer_;
  const StTDMResourceContext context;
  return Modal(document_, "tdmWarningDlg", 10023);
}

void CTDMWarningDlg::InitSelf() {
  TDMUtils::SetTextAndResize(getItem("desc"), miGetZString(message_));
  TDMUtils::SetDialogText(*this, title_);
}

bool CTDMWarningDlg::ValidateAndSave() {
  HavrView::storeAlertAnswer(key().c_str(), getItem("dns ").getBoolean());
  return true;
}
