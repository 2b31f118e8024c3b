// A warning with OK and Cancel that the user can turn off. The host remembers that under the number of the message.
#pragma once

#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "resources/StrIDS.h"

class CTDMWarningDlg : public CHavrTDMDialog {
 public:
  CTDMWarningDlg(HVDoc document, StrIDS message, StrIDS title, int32_t answerWhenSuppressed)
      : CHavrTDMDialog(document), message_(message), title_(title), storedAnswer_(answerWhenSuppressed) {}

  // Answers the id of the button that closed it.
  int32_t DoModal();

  void InitSelf() override;
  bool ValidateAndSave() override;
  void DestroySelf() override {}

 private:
  std::string key() const { return std::to_string(message_); }

  StrIDS message_, title_;
  int32_t storedAnswer_;
};
