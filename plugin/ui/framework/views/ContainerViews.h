// Wrappers of the views that hold other views.
#pragma once

#include "host/api/views/Containers.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

class CHVContainerView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetTopOffset, HVContainerView::setTopOffset)
  CHV_FORWARD(SetLeftOffset, HVContainerView::setLeftOffset)
  CHV_FORWARD(SetBottomOffset, HVContainerView::setBottomOffset)
  CHV_FORWARD(SetRightOffset, HVContainerView::setRightOffset)
  CHV_FORWARD(SetInnerMargins, HVContainerView::setInnerMargins)
  CHV_FORWARD(ResetOffsets, HVContainerView::resetOffsets)
  CHV_FORWARD(SetHAlign, HVContainerView::setHorizontalAlignment)
  CHV_FORWARD(SetVAlign, HVContainerView::setVerticalAlignment)
  CHV_FORWARD(ResetAlignments, HVContainerView::resetAlignments)
  CHV_FORWARD(HasBorder, HVContainerView::hasBorder)
  CHV_FORWARD(SetBorderThicknesses, HVContainerView::setBorderThicknesses)
  CHV_FORWARD(GetBorderThicknesses, HVContainerView::getBorderThicknesses)
  CHV_FORWARD(ClearBorder, HVContainerView::clearBorder)
  CHV_FORWARD(SetBackgroundBrush, HVContainerView::setBackgroundBrush)
  CHV_FORWARD(SetIgnoreChild, HVContainerView::setIgnoreChild)
  CHV_FORWARD(SetForwardClicksToParent, HVContainerView::setForwardClicksToParent)
  CHV_FORWARD(SetExpandAndPadHorizontally, HVContainerView::setExpandAndPadHorizontally)
  CHV_FORWARD(SetExpandAndPadVertically, HVContainerView::setExpandAndPadVertically)
  CHV_FORWARD(SetCursor, HVContainerView::setCursor)
  CHV_FORWARD(SetMinWidth, HVContainerView::setMinWidth)
  CHV_FORWARD(SetFramedView, HVContainerView::setFramedView)
  CHV_FORWARD(GetFirstChild, HVContainerView::getFirstChild)

  void SetGlobalOffsets(const HVRect& room) const {
    forward(HVContainerView::setGlobalOffsets, room.left, room.top, room.right, room.bottom);
  }
  void SetBorderColor(const PDColorValue& colour) const { forward(HVContainerView::setBorderColor, &colour); }
  const PDColorValue* GetBorderColor() const {
    return view() ? HVContainerView::getBorderColor(view()) : &s_TheDefaultColor;
  }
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

  CHV_FORWARD(SetSizePolicy, HVFlipContainerView::setSizePolicy)
  CHV_FORWARD(ShowChild, HVFlipContainerView::showChild)
};

class CHVGapView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetMinWidth, HVGapView::setMinWidth)
  CHV_FORWARD(SetMaxWidth, HVGapView::setMaxWidth)
  CHV_FORWARD(SetDesiredWidth, HVGapView::setDesiredWidth)
  CHV_FORWARD(GetMinWidth, HVGapView::getMinWidth)
  CHV_FORWARD(GetMaxWidth, HVGapView::getMaxWidth)
  CHV_FORWARD(SetMinHeight, HVGapView::setMinHeight)
  CHV_FORWARD(SetMaxHeight, HVGapView::setMaxHeight)
  CHV_FORWARD(SetDesiredHeight, HVGapView::setDesiredHeight)
  CHV_FORWARD(GetMinHeight, HVGapView::getMinHeight)
  CHV_FORWARD(GetMaxHeight, HVGapView::getMaxHeight)
};

class CHVScrollView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetShowHorz, HVScrollView::showHorizontalScrollBar)
  CHV_FORWARD(SetShowVert, HVScrollView::showVerticalScrollBar)
  CHV_FORWARD(SetDrawable, HVScrollView::setDrawable)
};

class CHVSplitterView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetTopView, HVSplitterView::setTopView)
  CHV_FORWARD(SetBottomView, HVSplitterView::setBottomView)
  CHV_FORWARD(SetLeftView, HVSplitterView::setLeftView)
  CHV_FORWARD(SetRightView, HVSplitterView::setRightView)
  CHV_FORWARD(SetTopLeftView, HVSplitterView::setTopLeftView)
  CHV_FORWARD(SetTopRightView, HVSplitterView::setTopRightView)
  CHV_FORWARD(SetBottomLeftView, HVSplitterView::setBottomLeftView)
  CHV_FORWARD(SetBottomRightView, HVSplitterView::setBottomRightView)
  CHV_FORWARD(SetOnly, HVSplitterView::setOnly)
  CHV_FORWARD(SetLeftWidth, HVSplitterView::setLeftWidth)
  CHV_FORWARD(GetLeftWidth, HVSplitterView::getLeftWidth)
  CHV_FORWARD(SetHorizontalOpenToSize, HVSplitterView::setHorizontalOpenToSize)
  CHV_FORWARD(SetVerticalOpenToSize, HVSplitterView::setVerticalOpenToSize)
  CHV_FORWARD(GetHorizontalOpenToSize, HVSplitterView::getHorizontalOpenToSize)
  CHV_FORWARD(GetVerticalOpenToSize, HVSplitterView::getVerticalOpenToSize)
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
  CHV_FORWARD(ShowIcon, HVGenericTabView::showIcon)
};

class CHVToolBarView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(GetHVToolBar, HVToolBarView::getToolBar)
  CHV_FORWARD(GetHVDoc, HVToolBarView::getDocument)
  CHV_FORWARD(IsFloating, HVToolBarView::isFloating)
  CHV_FORWARD(AcquireContextMenu, HVToolBarView::acquireContextMenu)
  CHV_FORWARD(GetCloseButton, HVToolBarView::getCloseButton)
  CHV_FORWARD(Dock, HVToolBarView::dock)
  CHV_FORWARD(AcquireOptionsMenu, HVToolBarView::acquireOptionsMenu)
};
