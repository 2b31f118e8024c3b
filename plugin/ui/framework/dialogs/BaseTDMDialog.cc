/*
 * Connects a host dialog with its C++ object through the dialog's user data. InitProc stores the
 * handle and calls Init, which installs the other four procedures; each of these finds the object
 * again with objectOf and calls its virtual method. Until Init has returned, tracking and
 * notifying bypass the overrides. DestroyProc ends the connection.
 */
#include "plugin/ui/framework/dialogs/BaseTDMDialog.h"

#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"

BaseTDMDialog::~BaseTDMDialog() {
  // DestroyProc has cleared handle_ if the host destroyed the dialog first; a modal dialog is left
  // to runModal.
  if (!handle_ || isModal_ || !getTDMDialog()) return;
  guarded([this] {
    TDMDialogSuite::setUserData(handle_, nullptr);  // so no procedure finds this object any more
    TDMDialogSuite::destroyDialog(handle_);
  });
}

int32_t BaseTDMDialog::Init() {
  AcquireTDMSuites();
  TDMDialogSuite::setDrawProc(handle_, &DrawProc);
  TDMDialogSuite::setTrackProc(handle_, &TrackProc);
  TDMDialogSuite::setNotifyProc(handle_, &NotifyProc);
  TDMDialogSuite::setDestroyProc(handle_, &DestroyProc);
  return 0;
}

void BaseTDMDialog::Draw(ITDMDrawer drawer) { call(TDMDialogSuite::defaultDraw, drawer.get()); }
bool BaseTDMDialog::Track(ITDMTracker tracker) { return call(TDMDialogSuite::defaultTrack, tracker.get()); }
void BaseTDMDialog::Notify(ITDMNotifier notifier) { call(TDMDialogSuite::defaultNotify, notifier.get()); }
int32_t BaseTDMDialog::DisplayAsModal() { return call(TDMDialogSuite::runDialog); }

int32_t BaseTDMDialog::Modal(HVDoc document, const char* name, int32_t layout, TDMDialogStyle style, int32_t options) {
  if (!getTDMUITConversionSuite()) return kTDMCancelItem;
  // Set before the dialog exists, because DestroyProc may read it before runModal returns, and
  // must not delete the caller's object.
  isModal_ = true;
  isInitialised_ = false;
  return TDMUITConversionSuite::runModal(GetMLPlugin(), name, layout, style, &InitProc, this, options,
                                         GetAppropriateParentWindow(document, kTDMModalStyle));
}

_GtkWidget* BaseTDMDialog::GetAppropriateParentWindow(HVDoc document, TDMDialogStyle style) {
  return CHavrTDMDialog::DetermineHVWindowLayer(style) == kModalLayer ? Unix::documentWindow(document)
                                                                      : Unix::applicationWindow();
}

// Answers null also for an object that is bound to another dialog.
BaseTDMDialog* BaseTDMDialog::objectOf(TDMDialog dialog) {
  auto* object = getTDMDialog() ? static_cast<BaseTDMDialog*>(TDMDialogSuite::getUserData(dialog)) : nullptr;
  return object && object->handle_ == dialog ? object : nullptr;
}

int32_t BaseTDMDialog::InitProc(TDMDialog dialog) {
  // Stays the answer when there is no object or a host error breaks off Init.
  int32_t result = kTDMBadParameter;
  guarded([&] {
    // objectOf would answer null here, since handle_ is not set to this dialog yet.
    auto* object = static_cast<BaseTDMDialog*>(TDMDialogSuite::getUserData(dialog));
    if (!object) return;
    object->handle_ = dialog;
    result = object->Init();
    object->isInitialised_ = true;
  });
  return result;
}

void BaseTDMDialog::DrawProc(TDMDialog dialog, TDMDrawer drawer) {
  guarded([&] {
    if (BaseTDMDialog* object = objectOf(dialog)) object->Draw(drawer);
  });
}

bool BaseTDMDialog::TrackProc(TDMDialog dialog, TDMTracker tracker) {
  bool isHandled = false;
  guarded([&] {
    // The qualified call skips the override, which may rely on things that its Init has not made
    // yet.
    if (BaseTDMDialog* object = objectOf(dialog))
      isHandled = object->isInitialised_ ? object->Track(tracker) : object->BaseTDMDialog::Track(tracker);
  });
  return isHandled;
}

void BaseTDMDialog::NotifyProc(TDMDialog dialog, TDMNotifier notifier) {
  guarded([&] {
    if (BaseTDMDialog* object = objectOf(dialog))
      object->isInitialised_ ? object->Notify(notifier) : object->BaseTDMDialog::Notify(notifier);
  });
}

void BaseTDMDialog::DestroyProc(TDMDialog dialog) {
  BaseTDMDialog* object = objectOf(dialog);
  if (!object) return;
  guarded([&] { object->Destroy(); });
  // Cleared after Destroy, which may still need the handle, and before the delete, whose
  // destructor would otherwise destroy the dialog again.
  object->handle_ = {};
  if (!object->isModal_) delete object;
}
