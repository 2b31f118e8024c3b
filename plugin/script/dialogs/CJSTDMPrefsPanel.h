// A page of the preferences window that a script describes.
#pragma once

#include <optional>

#include "plugin/script/dialogs/CJSTDMCoreImpl.h"
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"

class CJSTDMPrefsPanel : public CHavrTDMPrefsPanel {
 public:
  using Getter = QSObject();  // of the definition; asked when the page is first shown
  CJSTDMPrefsPanel(Getter* getter, std::string name, HSAtom key);

  // The page stays empty, and runs no callback, when its description makes none.
  void Load(UITItem parent, HVRect* bounds) override;
  void Show(bool on) override;
  void InitSelf() override { core_->InitSelf(); }
  bool Validate() override { return JSCB("validate"); }
  void Save() override { JSCB("commit"); }
  void DestroySelf() override { core_->DestroySelf(); }
  void Notify(ITDMNotifier notifier) override;

 private:
  bool JSCB(const char* name) { return !getItem(kTDMRootItem) || core_->JSCB(name); }

  Getter* getter_;  // null once it was asked
  std::optional<CJSTDMCoreImpl> core_;
};
