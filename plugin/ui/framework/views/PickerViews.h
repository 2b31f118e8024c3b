// Wrappers of the pickers and buttons of the properties toolbar.
#pragma once

#include "host/api/views/Pickers.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

class CHVColorSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVColorSelectView::setExecuteProc)
  CHV_FORWARD(GetColor, HVColorSelectView::getColor)
  CHV_FORWARD(GetType, HVColorSelectView::getType)
  CHV_FORWARD(SetType, HVColorSelectView::setType)
  CHV_FORWARD(ShowTransparentButton, HVColorSelectView::showTransparentButton)
  CHV_FORWARD(ShowMoreColorsButton, HVColorSelectView::showMoreColorsButton)
  CHV_FORWARD(LinkStyleView, HVColorSelectView::linkStyleView)
  CHV_FORWARD(SetTextAttributes, HVColorSelectView::setTextAttributes)
  CHV_FORWARD(SetLabelText, HVColorSelectView::setLabelText)

  // Null shows "mixed".
  void SetColor(const PDColorValue* colour, bool mixed = false) const {
    forward(HVColorSelectView::setColor, colour, mixed);
  }
};

class CHVLineStyleSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVLineStyleSelectView::setExecuteProc)
  CHV_FORWARD(SetLineStyle, HVLineStyleSelectView::setLineStyle)
  CHV_FORWARD(AddLineStyle, HVLineStyleSelectView::addLineStyle)
  CHV_FORWARD(RemoveLineStyle, HVLineStyleSelectView::removeLineStyle)
  CHV_FORWARD(SetLineStyleList, HVLineStyleSelectView::setLineStyleList)
  CHV_FORWARD(ClearLineStyleList, HVLineStyleSelectView::clearLineStyleList)
  CHV_FORWARD(GetNoLineText, HVLineStyleSelectView::getNoLineText)
  CHV_FORWARD(SetHasNoLine, HVLineStyleSelectView::setHasNoLine)
  CHV_FORWARD(SetNoLineText, HVLineStyleSelectView::setNoLineText)
  CHV_FORWARD(SetLabelText, HVLineStyleSelectView::setLabelText)

  const HVLineStyle* GetLineStyle() const {
    static constexpr HVLineStyle s_TheDefaultLineStyle{.style = 0};
    return view() ? HVLineStyleSelectView::getLineStyle(view()) : &s_TheDefaultLineStyle;
  }
};

class CHVLineWeightSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVLineWeightSelectView::setExecuteProc)
  CHV_FORWARD(SetLineWeight, HVLineWeightSelectView::setLineWeight)
  CHV_FORWARD(GetLineWeight, HVLineWeightSelectView::getLineWeight)
  CHV_FORWARD(LinkStyleView, HVLineWeightSelectView::linkStyleView)
  CHV_FORWARD(AddLineWeight, HVLineWeightSelectView::addLineWeight)
  CHV_FORWARD(RemoveLineWeight, HVLineWeightSelectView::removeLineWeight)
  CHV_FORWARD(SetLabelText, HVLineWeightSelectView::setLabelText)
};

class CHVTransparencySelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVTransparencySelectView::setExecuteProc)
  CHV_FORWARD(GetTransparency, HVTransparencySelectView::getTransparency)

  void SetTransparency(double opacity, bool mixed = false) const {
    forward(HVTransparencySelectView::setTransparency, opacity, mixed);
  }
};

class CHVPropertyButtonView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecProc, HVPropertyButtonView::setExecuteProc)
  CHV_FORWARD(MakeSeparator, HVPropertyButtonView::makeSeparator)
  CHV_FORWARD(IsSeparator, HVPropertyButtonView::isSeparator)
  CHV_FORWARD(SetShouldMark, HVPropertyButtonView::setShouldMark)
  CHV_FORWARD(GetShouldMark, HVPropertyButtonView::getShouldMark)
  CHV_FORWARD(GetShouldEnable, HVPropertyButtonView::getShouldEnable)
  CHV_FORWARD(SetComputeEnabledProc, HVPropertyButtonView::setComputeEnabledProc)
  CHV_FORWARD(SetLabel, HVPropertyButtonView::setLabel)
  CHV_FORWARD(SetTextAttributes, HVPropertyButtonView::setTextAttributes)
  CHV_FORWARD(SetIcon, HVPropertyButtonView::setIcon)
  CHV_FORWARD(SetHelpText, HVPropertyButtonView::setHelpText)
  CHV_FORWARD(GetMenu, HVPropertyButtonView::getMenu)
  CHV_FORWARD(SetMenu, HVPropertyButtonView::setMenu)
  CHV_FORWARD(SetCompanionView, HVPropertyButtonView::setCompanionView)
  CHV_FORWARD(SetComputeIconProc, HVPropertyButtonView::setComputeIconProc)
  CHV_FORWARD(AcquireMenu, HVPropertyButtonView::acquireMenu)
  CHV_FORWARD(GetPropertyWindow, HVPropertyButtonView::getPropertyWindow)
  CHV_FORWARD(ShouldSplit, HVPropertyButtonView::shouldSplit)
  CHV_FORWARD(GetSplitRect, HVPropertyButtonView::getSplitRect)
};
