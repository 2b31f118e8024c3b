// Asks who the user is, for stamps and reviews that bear the name, and stores the answers with the viewer.
#pragma once

#include <span>

#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"

class CTDMIdentityDlg : public CHavrTDMDialog {
 public:
  struct Row {
    HVIdentityField field;
    const char* item;
  };

  // Without an introduction it has that of the layout, which speaks of stamps.
  explicit CTDMIdentityDlg(bool offersDontShowAgain = true, CHSText introduction = nullptr)
      : offersDontShowAgain_(offersDontShowAgain), introduction_(std::move(introduction)) {}

  // True when the identity was saved; false also when the user has turned the dialog off.
  bool DoModal();
  static void FrontIdentityDlgIfNoNameEntered();
  static std::span<const Row> GetIdentityToItemMap();

  void InitSelf() override;
  bool Validate() override;
  void Save() override;
  void DestroySelf() override {}

 private:
  bool offersDontShowAgain_;
  CHSText introduction_;
  bool isSaved_ = false;
  bool isValidating_ = false;
};
