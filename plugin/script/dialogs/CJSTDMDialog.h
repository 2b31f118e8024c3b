// A dialog that a script describes.
#pragma once

#include "plugin/script/dialogs/CJSTDMCoreImpl.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"

class CJSTDMDialog : public CHavrTDMDialog {
 public:
  CJSTDMDialog(QSObject definition, bool warn, HVDoc document);

  // Each of these three raises when the description makes no dialog. Call them inside a StTDMResourceContext.
  int32_t run();     // the id that ended it
  HVRect measure();  // without any callback
  // The running dialog shows our items and runs our callbacks from now on.
  void continueIn(CJSTDMDialog& running);

  // The dialog behind a "TDMDialog" object, while it runs.
  static CJSTDMDialog* running(QSObject dialogObject);
  bool warns() const { return core_.warns(); }
  void end(int32_t id);

  void InitSelf() override;
  void DestroySelf() override;
  bool Validate() override { return core_.JSCB("validate"); }
  void Save() override { core_.JSCB("commit"); }
  void Notify(ITDMNotifier notifier) override;

 protected:
  bool keepsItsButtons() const override { return false; }

 private:
  void createUnseen();
  void resizeTo(const HVRect& old, int32_t width, int32_t height);

  CJSTDMCoreImpl core_;
  bool isRunning_ = false, isStarting_ = false, hasEnded_ = false, alreadyCentered_ = false;
};
