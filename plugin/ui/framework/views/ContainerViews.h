// Wrappers of the views that hold other views.
#pragma once

#include "host/api/views/Containers.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

class CHVContainerView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetTopOffset, HVContainerView::setTopOffset)
  CHV_FORWARD(SetLeftOffset, HVContainerView::setLeftOffset)
  CHV_FORWARD(SetRightOffset, HVContainerView::setRightOffset)
  CHV_FORWARD(SetInnerMargins, HVContainerView::setInnerMargins)
  CHV_FORWARD(ResetOffsets, HVContainerView::resetOffsets)
  CHV_FORWARD(SetHAlign, HVContainerView::setHorizontalAlignment)
  CHV_FORWARD(SetVAlign, HVContainerView::setVerticalAlignment)
  CHV_FORWARD(SetBorderThicknesses, HVContainerView::setBorderThicknesses)
  CHV_FORWARD(SetBackgroundBrush, HVContainerView::setBackgroundBrush)
  CHV_FORWARD(SetForwardClicksToParent, HVContainerView::setForwardClicksToParent)
  CHV_FORWARD(SetExpandAndPadHorizontally, HVContainerView::setExpandAndPadHorizontally)
  CHV_FORWARD(SetExpandAndPadVertically, HVContainerView::setExpandAndPadVertically)
  CHV_FORWARD(SetCursor, HVContainerView::setCursor)
  CHV_FORWARD(SetMinWidth, HVContainerView::setMinWidth)
  CHV_FORWARD(SetUsualWidth, HVContainerView::setUsualWidth)

  void SetGlobalOffsets(const HVRect& room) const {
    forward(HVContainerView::setGlobalOffsets, room.left, room.top, room.right, room.bottom);
  }
  void SetBorderColor(const PDColorValue& color) const { forward(HVContainerView::setBorderColor, &color); }
  using CHVBaseView::SetFocus;
  void SetFocus() const { forward(HVContainerView::setContainerFocus); }
};

class CHVTableContainerView : public CHVContainerView {
 public:
  using CHVContainerView::CHVContainerView;

  CHV_FORWARD(SetNumColumns, HVTableContainerView::setColumns)
  CHV_FORWARD(GetNumColumns, HVTableContainerView::getColumns)
  CHV_FORWARD(SetGutters, HVTableContainerView::setGutters)
};

class CHVFlipContainerView : public CHVContainerView {
 public:
  using CHVContainerView::CHVContainerView;

  CHV_FORWARD(ShowChild, HVFlipContainerView::showChild)
};

class CHVGapView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetMinWidth, HVGapView::setMinWidth)
};

class CHVScrollView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetShowHorz, HVScrollView::showHorizontalScrollBar)
  CHV_FORWARD(SetDrawable, HVScrollView::setDrawable)
};

class CHVSplitterView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetLeftView, HVSplitterView::setLeftView)
  CHV_FORWARD(SetRightView, HVSplitterView::setRightView)
  CHV_FORWARD(SetLeftWidth, HVSplitterView::setLeftWidth)
  CHV_FORWARD(GetLeftWidth, HVSplitterView::getLeftWidth)
};

class CHVTabStripView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetMargins, HVTabStripView::setMargins)
  CHV_FORWARD(SetTabGap, HVTabStripView::setTabGap)
};

class CHVGenericTabView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVGenericTabView::setExecuteProc)
  CHV_FORWARD(SetComputeProc, HVGenericTabView::setComputeMarkedProc)
  CHV_FORWARD(ShowTitle, HVGenericTabView::showTitle)
};

class CHVToolBarView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(GetHVToolBar, HVToolBarView::getToolBar)
  CHV_FORWARD(GetHVDoc, HVToolBarView::getDocument)
};
