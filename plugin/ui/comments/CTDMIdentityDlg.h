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

  explicit CTDMIdentityDlg(bool offersDontShowAgain = true) : offersDontShowAgain_(offersDontShowAgain) {}
  // The dialog for a script, which may be that of a document whose window is not the active one. Without an
  // introduction it has that of the layout, which speaks of stamps. With a warning it says that a script asks.
  CTDMIdentityDlg(HVDoc document, bool offersDontShowAgain, CHSText introduction, bool warns)
      : CHavrTDMDialog(document),
        offersDontShowAgain_(offersDontShowAgain),
        introduction_(std::move(introduction)),
        warns_(warns) {}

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
  bool warns_ = false;
  bool isSaved_ = false;
  bool isValidating_ = false;
};
