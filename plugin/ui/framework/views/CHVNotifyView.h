// Wrapper of the panel that floats over the pages of a document.
#pragma once

#include "host/api/views/HVNotifyView.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

class CHVNotifyView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetContainerView, HVNotifyView::setContainerView)
  CHV_FORWARD(SetAlpha, HVNotifyView::setAlpha)
  CHV_FORWARD(SetClickProc, HVNotifyView::setClickProc)
  CHV_FORWARD(SetRightClickProc, HVNotifyView::setRightClickProc)
};
