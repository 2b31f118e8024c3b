/*
 * Runs a dialog that a script describes, measures one unseen, or puts its contents into a dialog
 * already running. Each way begins with the core converting the description; the host then builds
 * the items, and control comes back through InitSelf(), Notify() and DestroySelf(). The flags link
 * these steps: isRunning_ lets running() find the dialog, isStarting_ and alreadyCentered_ choose
 * how it is resized, and hasEnded_ makes Notify() stop.
 */
#include "plugin/script/dialogs/CJSTDMDialog.h"

#include "host/api/dialogs/DialogPages.h"
#include "plugin/core/Temporarily.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/script/ScriptClick.h"

CJSTDMDialog::CJSTDMDialog(QSObject definition, bool warn, HVDoc document)
    : CHavrTDMDialog(document),
      core_(
          definition, warn, [this](int32_t id) { return getItem(id); }, this) {}

int32_t CJSTDMDialog::run() {
  core_.ConvertAndSaveJSFile();
  const Temporarily running(isRunning_, true);
  return Modal(document_, CJSTDMCoreImpl::kLayoutName, 0);
}

// The dialog goes with this object.
void CJSTDMDialog::createUnseen() {
  // Silenced before the conversion and the creation, so that neither can reach a callback of the
  // script.
  core_.silence();
  core_.ConvertAndSaveJSFile();
  if (!TDMUITConversionSuite::createDialog(GetMLPlugin(), CJSTDMCoreImpl::kLayoutName, 0, kTDMPanelStyle, &InitProc,
                                           static_cast<BaseTDMDialog*>(this), 0,
                                           GetAppropriateParentWindow(document_, kTDMPanelStyle)))
    raiseHostError(kErrorGeneric);
}

HVRect CJSTDMDialog::measure() {
  createUnseen();
  return getBounds();
}

void CJSTDMDialog::continueIn(CJSTDMDialog& running) {
  const HVRect size = measure(), old = running.getBounds();
  running.core_.takeDefinitionOf(core_);
  TDMDialogSuite::exchangeContents(running, *this);
  running.setText(getText());
  running.resizeTo(old, size.right - size.left, size.bottom - size.top);
}

// Grows round its middle at first. Later the lower right corner stays, and with it the buttons under the pointer.
void CJSTDMDialog::resizeTo(const HVRect& old, int32_t width, int32_t height) {
  const int32_t x = (old.left + old.right) / 2, y = (old.top + old.bottom) / 2;
  // With old {100, 100, 300, 200} and a new size of 240 by 140, the first resize gives {80, 80,
  // 320, 220} and a later one {60, 60, 300, 200}. While the dialog starts, alreadyCentered_ is not
  // touched, so the first resize after that is still the centred one.
  const HVRect bounds = isStarting_ ? HVRect{0, 0, width, height}  // it finds its place when it opens
                        : std::exchange(alreadyCentered_, true)
                            ? HVRect{old.right - width, old.bottom - height, old.right, old.bottom}
                            : HVRect{x - width / 2, y - height / 2, x + width / 2, y + height / 2};
  TDMDialogSuite::setBounds(handle_, &bounds);
  HavrView::moveWindowOntoScreen(window_);
}

CJSTDMDialog* CJSTDMDialog::running(QSObject dialogObject) {
  const CJSTDMCoreImpl* core = ScriptFace<CJSTDMCoreImpl>::ownerOf(dialogObject);
  CJSTDMDialog* dialog = core ? core->ownerDialog() : nullptr;
  return dialog && dialog->isRunning_ ? dialog : nullptr;
}

void CJSTDMDialog::end(int32_t id) {
  hasEnded_ = true;
  call(TDMDialogSuite::endModal, id, false);
}

void CJSTDMDialog::InitSelf() {
  const Temporarily starting(isStarting_, true);
  core_.InitSelf();
}

void CJSTDMDialog::DestroySelf() {
  // Cleared first, so that running() no longer finds this dialog while the core is taken down.
  isRunning_ = false;
  core_.DestroySelf();
}

// After a callback the item may be gone with its page.
void CJSTDMDialog::Notify(ITDMNotifier notifier) {
  const int32_t id = notifier.isUserChange() ? notifier.getItem().getId() : 0;
  {
    const ScriptClick click;
    core_.runCallbackOf(id);
    if (hasEnded_) return;  // by its script
    const bool isLeftToScript = id == call(TDMDialogSuite::getDefaultItem) || id == call(TDMDialogSuite::getCancelItem);
    // OK ends the dialog only if NotifyOK() agrees, cancel does so without a question, and the
    // other button does unless it is the default or cancel item.
    if ((id == kTDMOKItem && NotifyOK()) || id == kTDMCancelItem || (id == kTDMOtherItem && !isLeftToScript)) end(id);
  }
  core_.idle();
}
