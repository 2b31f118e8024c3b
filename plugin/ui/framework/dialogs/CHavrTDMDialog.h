// The base of the plug-in's dialogs: a window of the right layer that belongs to a document, OK and Help, and a
// remembered place. A subclass fills its items in InitSelf and takes them over in Validate and Save.
//
//   const StTDMResourceContext context;
//   if (dialog.Modal(CHavrTDMDialog::DefaultParent(), "name", 10023) == kTDMOKItem) ...
#pragma once

#include <string>

#include "host/api/dialogs/DialogWindows.h"
#include "plugin/ui/framework/dialogs/BaseTDMDialog.h"
#include "plugin/ui/framework/dialogs/BaseTDMItem.h"

class CHavrTDMDialog : public BaseTDMDialog {
 public:
  explicit CHavrTDMDialog(HVDoc document = {});  // null: the active one
  ~CHavrTDMDialog() override;

  int32_t Init() override;
  bool Track(ITDMTracker tracker) override;
  void Notify(ITDMNotifier notifier) override;
  void Destroy() override;

  virtual void Show(bool on = true);
  virtual void Hide();
  virtual void InitSelf() = 0;
  virtual void DestroySelf() = 0;

  // OK closes the dialog only when this is true, so one without a Validate of its own ignores OK.
  virtual bool NotifyOK();
  virtual bool ValidateAndSave();
  virtual bool Validate() { return false; }
  virtual void Save() {}

  virtual void DoHelp();
  virtual void SetContextHelpID(const char* id);
  // Where the dialog opens. All zero means the middle of the screen; without an area only the top left corner counts.
  virtual HVRect GetPrefBounds() { return {}; }
  virtual void SetPrefBounds(HVRect bounds) {}

  // Loops of long work call this: it lets the dialog draw and take input, about ten times a second.
  virtual void ProcessEvent();
  // The flag is set when the user asked to cancel, and never cleared.
  virtual void ProcessEventOrCancelKeystroke(bool& isCancelled);

  virtual HVWindowLayer DetermineHVWindowLayer();
  virtual uint32_t DetermineHVWindowFlags();
  static HVWindowLayer DetermineHVWindowLayer(TDMDialogStyle style);

  // Ends the modal state and destroys the host's window.
  void CleanUp();
  // Hides the dialog, and deletes the object after the present callback.
  void RegisterForDestruction();
  static HVDoc DefaultParent() { return HavrView::activeDocument(); }

 protected:
  // False for a dialog whose items are exchanged while it runs: it calls NotifyOK itself.
  virtual bool keepsItsButtons() const { return true; }

  HVDoc document_;
  HVWindow window_ = nullptr;

 private:
  friend class CHavrTDMDialogButtonItem;
  void restoreBounds();
  void unhookButtons();
  static void DoIdleDelete(void* dialog);

  BaseTDMItem* okItem_ = nullptr;  // both clear their field when they go
  BaseTDMItem* helpItem_ = nullptr;
  std::string helpId_;
  uint32_t lastEventTick_ = 0;
  bool isInModalState_ = false;
  bool awaitsDeletion_ = false;
};
