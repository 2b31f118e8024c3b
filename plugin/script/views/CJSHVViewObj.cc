#include "plugin/script/views/CJSHVViewObj.h"

bool CJSHVViewObj::DoSetupOfHVView() {
  if (!core_.CreateViewHierarchy()) return false;
  HavrViewUserInterface::registerViewEvent(core_.rootView(), kViewDies, &HVEventCallback, this);
  HVBaseView::registerTreeEvent(core_.rootView(), kViewActivated, &HVEventCallback, this);
  registered_ = true;
  InitializeView();
  return true;
}

void CJSHVViewObj::unregister() {
  if (!std::exchange(registered_, false)) return;
  guarded([this] {
    HavrViewUserInterface::unregisterViewEvent(core_.rootView(), kViewDies, &HVEventCallback, this);
    HVBaseView::unregisterTreeEvent(core_.rootView(), kViewActivated, &HVEventCallback, this);
  });
}

void CJSHVViewObj::NotifyOfEvent(int32_t kind, HVView view) {
  if (kind == kViewActivated) return core_.viewWasActivated(view);
  if (kind != kViewDies) return;
  unregister();
  ShutdownView();
}

void CJSHVViewObj::ShutdownView() {
  const auto core = core_.lifetime();
  core_.DoJSCallback("commit");
  if (!core.expired()) core_.DoJSCallback("destroy");
}

void CJSHVViewObj::HVEventCallback(int32_t kind, HVView view, void* object) {
  guarded([&] { static_cast<CJSHVViewObj*>(object)->NotifyOfEvent(kind, view); });
}
