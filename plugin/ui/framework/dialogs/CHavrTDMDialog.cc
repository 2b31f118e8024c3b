/*
 * Puts a viewer window around a host dialog and adds working OK and Help buttons, remembered
 * bounds and deferred deletion. Init makes the window, enters the modal state if the layer asks
 * for it, hooks the buttons and restores the bounds before InitSelf runs. A click on OK goes
 * through NotifyOK to Validate and Save. Destroy and the destructor share CleanUp and
 * unhookButtons, which may therefore run twice.
 */
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"

#include <sys/resource.h>

#include "host/api/HavrViewMallowin.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"

class CHavrTDMDialogButtonItem : public BaseTDMItem {
 public:
  CHavrTDMDialogButtonItem(ITDMItem item, CHavrTDMDialog& dialog) : BaseTDMItem(item, &dialog), dialog_(dialog) {}
  // Clears the dialog's pointer, so that unhookButtons does not delete the button again. Whatever
  // is not okItem_ counts as helpItem_.
  ~CHavrTDMDialogButtonItem() override { (dialog_.okItem_ == this ? dialog_.okItem_ : dialog_.helpItem_) = nullptr; }

 protected:
  CHavrTDMDialog& dialog_;
};

namespace {

constexpr int32_t kArrowCursor = 0;
constexpr uint32_t kTicksBetweenEvents = 6;

class CHavrTDMDialogOKButtonItem : public CHavrTDMDialogButtonItem {
 public:
  using CHavrTDMDialogButtonItem::CHavrTDMDialogButtonItem;
  void Notify(ITDMNotifier notifier) override {
    const ITDMItem item = *this;  // saving may end this object
    // If NotifyOK answers false, the click is not passed on and the dialog stays open.
    if (!notifier.isUserChange() || dialog_.NotifyOK()) TDMItemSuite::defaultNotify(item, notifier);
  }
};

class CHavrTDMDialogHelpButtonItem : public CHavrTDMDialogButtonItem {
 public:
  using CHavrTDMDialogButtonItem::CHavrTDMDialogButtonItem;
  void Notify(ITDMNotifier notifier) override {
    if (notifier.isUserChange()) dialog_.DoHelp();
    BaseTDMItem::Notify(notifier);
  }
};

// The time that the process has worked, in units of 16 ms; never 0.
uint32_t currentTick() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  // 1 s and 250000 microseconds make 1250 ms; 1250 >> 4 is 78, and the answer 79. The 1 added
  // keeps 0 free for ProcessEvent, where it means that no tick is stored yet.
  return uint32_t((usage.ru_utime.tv_sec * 1000 + usage.ru_utime.tv_usec / 1000) >> 4) + 1;
}

}  // namespace

CHavrTDMDialog::CHavrTDMDialog(HVDoc document) : document_(document ? document : DefaultParent()) {}

CHavrTDMDialog::~CHavrTDMDialog() {
  // The deferred call would otherwise delete this object again.
  if (awaitsDeletion_) guarded([this] { HavrViewUserInterface::cancelDeferredCall(&DoIdleDelete, this); });
  CleanUp();
  unhookButtons();
}

HVWindowLayer CHavrTDMDialog::DetermineHVWindowLayer(TDMDialogStyle style) {
  return (style >= 2 && style <= 5) || style == 7 ? kFloatingLayer : kModalLayer;
}

HVWindowLayer CHavrTDMDialog::DetermineHVWindowLayer() {
  return DetermineHVWindowLayer(call(TDMDialogSuite::getStyle));
}

uint32_t CHavrTDMDialog::DetermineHVWindowFlags() {
  switch (int32_t(call(TDMDialogSuite::getStyle))) {
    case 0:
    case 10:
      return 0x8A000000;
    case 2:
    case 3:
      return 0x5A000000;
    case 4:
    case 5:
      return 0xDA000000;
    case 7:
      return 0x1A000000;
    default:
      return 0x08000000;
  }
}

int32_t CHavrTDMDialog::Init() {
  if (const int32_t error = BaseTDMDialog::Init()) return error;
  const bool hasWindow = guarded([this] {
    const HVWindowLayer layer = DetermineHVWindowLayer();
    window_ = HavrView::newWindowAroundDialog(layer, DetermineHVWindowFlags(), nullptr, gExtensionID,
                                              TDMDialogSuite::getPlatformWindow(handle_));
    if (layer != kModalLayer) return;
    HavrViewUserInterface::beginModal(window_, document_);
    // Set only after beginModal has succeeded, so that CleanUp never ends a state that was not
    // begun.
    isInModalState_ = true;
  });
  if (!hasWindow) return Core::errorCode();
  if (const ITDMItem ok = getItem(kTDMOKItem); ok && keepsItsButtons())
    okItem_ = new CHavrTDMDialogOKButtonItem(ok, *this);
  if (const ITDMItem help = getItem(kTDMHelpItem); help && keepsItsButtons())
    helpItem_ = new CHavrTDMDialogHelpButtonItem(help, *this);
  // isInitialised_ is still false, so the moves made here do not reach this class's Notify and are
  // not stored as new bounds.
  restoreBounds();
  InitSelf();
  HavrView::setCursor(HavrView::standardCursor(kArrowCursor));
  return 0;
}

void CHavrTDMDialog::restoreBounds() {
  const HVRect bounds = GetPrefBounds();
  // All zeros centre the window. Bounds without a size, such as left and right 40, top and bottom
  // 60, move the dialog to (40, 60) and leave its size alone.
  if (bounds == HVRect{})
    HavrView::centreWindow(window_);
  else if (bounds.right > bounds.left && bounds.bottom > bounds.top)
    TDMDialogSuite::setBounds(handle_, &bounds);
  else
    TDMDialogSuite::moveTo(handle_, bounds.left, bounds.top);
  HavrView::moveWindowOntoScreen(window_);
}

bool CHavrTDMDialog::Track(ITDMTracker tracker) {
  if (helpItem_ && tracker.getAction() == kTDMKeystrokeAction && tracker.getVirtualKey() == kTDMHelpKey) DoHelp();
  return BaseTDMDialog::Track(tracker);
}

void CHavrTDMDialog::Notify(ITDMNotifier notifier) {
  BaseTDMDialog::Notify(notifier);
  if (notifier.isType(kTDMWindowMovedNotifier) || notifier.isType(kTDMBoundsChangedNotifier))
    SetPrefBounds(getBounds());
}

void CHavrTDMDialog::Destroy() {
  // Runs while the window and the buttons still exist; a host error in it does not stop the
  // cleaning up.
  guarded([this] { DestroySelf(); });
  CleanUp();
  unhookButtons();
}

void CHavrTDMDialog::unhookButtons() {
  // Each destructor sets its pointer to null, so a second call deletes nothing.
  delete okItem_;
  delete helpItem_;
}

void CHavrTDMDialog::CleanUp() {
  // Undoes Init in reverse order, and resets each member before the call, so that a second run
  // does nothing.
  if (std::exchange(isInModalState_, false)) guarded([this] { HavrViewUserInterface::endModal(document_); });
  if (const HVWindow window = std::exchange(window_, nullptr)) guarded([&] { HavrView::destroyWindow(window); });
}

void CHavrTDMDialog::Show(bool on) {
  if (!on) return Hide();
  if (window_) guarded([this] { HavrView::showWindow(window_); });
  call(TDMDialogSuite::showDialog, true);
}

void CHavrTDMDialog::Hide() {
  if (window_) guarded([this] { HavrView::hideWindow(window_); });
  call(TDMDialogSuite::showDialog, false);
}

bool CHavrTDMDialog::NotifyOK() {
  TDMHostSuite::beforeValidate();
  return ValidateAndSave();
}

bool CHavrTDMDialog::ValidateAndSave() {
  if (!Validate()) return false;
  Save();
  return true;
}

void CHavrTDMDialog::DoHelp() { HavrView::showHelp(nullptr, helpId_.empty() ? nullptr : helpId_.c_str()); }

void CHavrTDMDialog::SetContextHelpID(const char* id) {
  helpId_ = id ? id : "";
  call(TDMDialogSuite::setHelpIdentifier, id);
}

void CHavrTDMDialog::ProcessEvent() {
  const uint32_t now = currentTick();
  if (lastEventTick_ == 0) lastEventTick_ = now;
  // The first call only stores its tick. After 79, calls up to tick 84 return at once, and one at
  // 85 lets events through.
  if (now - lastEventTick_ < kTicksBetweenEvents) return;
  lastEventTick_ = now;
  if (const TDMWindow window = call(TDMDialogSuite::getPlatformWindow)) HavrViewMallowin::processEvents(window);
}

// Sets isCancelled but never resets it, so the caller has to start with false.
void CHavrTDMDialog::ProcessEventOrCancelKeystroke(bool& isCancelled) {
  void* clientData = nullptr;
  if (auto* isAskedToCancel = HavrView::cancelProcedure(&clientData); isAskedToCancel && isAskedToCancel(clientData))
    isCancelled = true;
  else
    ProcessEvent();
}

// Hides the dialog at once but deletes it later, as a method of it may still be running. A second
// request adds no second call. Only for an object made with new, not for one that its caller owns.
void CHavrTDMDialog::RegisterForDestruction() {
  Hide();
  if (!std::exchange(awaitsDeletion_, true)) HavrViewUserInterface::callDeferred(&DoIdleDelete, this);
}

void CHavrTDMDialog::DoIdleDelete(void* dialog) { delete static_cast<CHavrTDMDialog*>(dialog); }
