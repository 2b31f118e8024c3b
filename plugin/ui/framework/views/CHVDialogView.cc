#include "plugin/ui/framework/views/CHVDialogView.h"

#include <utility>

#include "plugin/core/HostExceptions.h"

namespace {
constexpr uint32_t kHelpView = 4;
constexpr HVWindowEvent kWindowEvents[] = {kWindowWillBeDestroyed, kWindowAskedToClose};
}  // namespace

CHVDialogView::~CHVDialogView() {
  guarded([this] { MaybeCleanUpHVWindow(); });
}

uint32_t CHVDialogView::Modal() {
  result_ = kCancelled;
  Modeless();
  HavrView::centreWindow(window_);
  HavrView::runWindowModal(window_);
  return result_;
}

void CHVDialogView::Modeless() {
  InitializeView();
  if (!registered_) {
    registered_ = true;
    if (const HVView root = HavrView::windowMainView(window_))
      HVBaseView::registerTreeEvent(root, kViewActivated, &HVViewEventCallback, this);
    for (HVWindowEvent kind : kWindowEvents) HavrView::registerWindowEvent(window_, kind, &HVWindowEventCallback, this);
  }
  HavrView::showWindow(window_);
}

void CHVDialogView::EndModal(uint32_t code) {
  ShutdownView();
  if (window_) {
    HavrView::hideWindow(window_);
    HavrView::endWindowModal(window_, int32_t(code));
  }
  result_ = code;
}

bool CHVDialogView::ValidateAndSave() {
  if (!Validate()) return false;
  Save();
  return true;
}

HVView CHVDialogView::GetViewByID(uint32_t id) const {
  const HVView root = window_ ? HavrView::windowMainView(window_) : HVView{};
  return root ? HVBaseView::findViewById(root, id) : HVView{};
}

void CHVDialogView::SetHVWindow(HVWindow window) {
  if (window == window_) return;
  MaybeCleanUpHVWindow();
  window_ = window;
}

void CHVDialogView::HVViewEventCallback(int32_t kind, HVView view, void* dialog) {
  auto& self = *static_cast<CHVDialogView*>(dialog);
  switch (kind == kViewActivated ? HavrViewUserInterface::idOfView(view) : 0) {
    case kAccepted:
      if (self.ValidateAndSave()) self.EndModal(kAccepted);
      break;
    case kCancelled:
      self.EndModal(kCancelled);
      break;
    case kHelpView:
      break;
    default:
      self.NotifyOfEvent(kind, view);
  }
}

void CHVDialogView::HVWindowEventCallback(int32_t kind, HVWindow, void* dialog) {
  auto& self = *static_cast<CHVDialogView*>(dialog);
  if (kind == kWindowWillBeDestroyed) self.WindowWillBeDestroyed();
  if (kind == kWindowAskedToClose) self.EndModal(kCancelled);
}

void CHVDialogView::WindowWillBeDestroyed() {
  MaybeCleanUpRegistrations();
  window_ = nullptr;
}

void CHVDialogView::MaybeCleanUpRegistrations() {
  if (!window_ || !std::exchange(registered_, false)) return;
  if (const HVView root = HavrView::windowMainView(window_))
    HVBaseView::unregisterTreeEvent(root, kViewActivated, &HVViewEventCallback, this);
  for (HVWindowEvent kind : kWindowEvents) HavrView::unregisterWindowEvent(window_, kind, &HVWindowEventCallback, this);
}

void CHVDialogView::MaybeCleanUpHVWindow() {
  MaybeCleanUpRegistrations();
  if (window_) HavrView::destroyWindow(std::exchange(window_, nullptr));
}
