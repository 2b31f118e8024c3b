#include "plugin/ui/framework/views/CHVBaseView.h"

#include "host/api/views/ViewTables.h"

CHVBaseView::~CHVBaseView() { forgetView(); }

void CHVBaseView::SetHVBaseView(HVView view) {
  if (view == view_) return;
  if (view_) withdrawProcedures();
  forgetView();
  if (view) HavrViewUserInterface::registerViewEvent(view, kViewDies, &MarkDeadCallback, this);
  view_ = view;
}

void CHVBaseView::forgetView() {
  if (view_) HavrViewUserInterface::unregisterViewEvent(std::exchange(view_, {}), kViewDies, &MarkDeadCallback, this);
}

void CHVBaseView::MarkDeadCallback(int32_t, HVView view, void* wrapper) {
  auto& self = *static_cast<CHVBaseView*>(wrapper);
  if (self.view_ == view) self.forgetView();
}

void CHVBaseView::DestroyView() {
  const HVView view = view_;
  SetHVBaseView({});
  if (view) HVBaseView::destroyView(view);
}

void CHVBaseView::SetFocus(HVFocusReason reason) const {
  if (view_) HVBaseView::setFocus(reason, view_);
}

void importViewTables() {
  forEachViewTable([]<HFT * Table, const auto & Getter>(const char*) { *Table = Getter(); });
}
