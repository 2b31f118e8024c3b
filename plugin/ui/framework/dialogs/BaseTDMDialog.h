// The root of all dialog classes: it binds an object to one dialog of the host, and turns the dialog manager's
// callbacks into virtual methods. No host error passes from them back into the host.
//
// An object that runs Modal belongs to its caller. Any other is deleted when the host destroys its dialog, and destroys
// the dialog when it is deleted first.
#pragma once

#include "plugin/ui/framework/dialogs/ITDMHandles.h"

class BaseTDMDialog : public ITDMDialog {
 public:
  BaseTDMDialog() = default;
  virtual ~BaseTDMDialog();
  BaseTDMDialog(const BaseTDMDialog&) = delete;
  BaseTDMDialog& operator=(const BaseTDMDialog&) = delete;

  // 0, or an error that gives the dialog up. An override calls this one first.
  virtual int32_t Init();
  virtual void Draw(ITDMDrawer drawer);
  virtual bool Track(ITDMTracker tracker);
  virtual void Notify(ITDMNotifier notifier);
  virtual void Destroy() {}
  // Runs a dialog that exists already. Answers the id of the item that ended it.
  virtual int32_t DisplayAsModal();

  // Builds the dialog from that layout and runs it. Answers the id of the item that ended it. Call it inside a
  // StTDMResourceContext.
  int32_t Modal(HVDoc document, const char* name, int32_t layout, TDMDialogStyle style = kTDMModalStyle,
                int32_t options = 0);
  static _GtkWidget* GetAppropriateParentWindow(HVDoc document, TDMDialogStyle style);

  // The init procedure of a dialog whose user data is a BaseTDMDialog.
  static int32_t InitProc(TDMDialog dialog);

 private:
  static BaseTDMDialog* objectOf(TDMDialog dialog);
  static void DrawProc(TDMDialog dialog, TDMDrawer drawer);
  static bool TrackProc(TDMDialog dialog, TDMTracker tracker);
  static void NotifyProc(TDMDialog dialog, TDMNotifier notifier);
  static void DestroyProc(TDMDialog dialog);

  bool isModal_ = false;
  bool isInitialised_ = false;
};
