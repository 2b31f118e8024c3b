// Wrappers of the pickers and buttons of the properties toolbar.
#pragma once

#include "host/api/views/Pickers.h"
#include "plugin/ui/framework/views/CHVBaseView.h"

// Gives the host's picker and button calls the form of methods. Each wrapper takes its
// constructors from CHVBaseView and adds no field of its own, so what a picker shows or offers is
// not remembered here. Calls that need a default argument are written out with forward; the others
// are declared with CHV_FORWARD.
class CHVColorSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVColorSelectView::setExecuteProc)
  CHV_FORWARD(GetColor, HVColorSelectView::getColor)
  CHV_FORWARD(ShowTransparentButton, HVColorSelectView::showTransparentButton)
  CHV_FORWARD(SetTextAttributes, HVColorSelectView::setTextAttributes)

  // Null shows "mixed".
  void SetColor(const PDColorValue* color, bool mixed = false) const {
    // Both values go on unchanged. As `mixed` may be left out, SetColor(&c) arrives as (&c,
    // false).
    forward(HVColorSelectView::setColor, color, mixed);
  }
};

class CHVLineStyleSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVLineStyleSelectView::setExecuteProc)
  CHV_FORWARD(SetLineStyle, HVLineStyleSelectView::setLineStyle)
  CHV_FORWARD(AddLineStyle, HVLineStyleSelectView::addLineStyle)
  CHV_FORWARD(ClearLineStyleList, HVLineStyleSelectView::clearLineStyleList)
  CHV_FORWARD(SetHasNoLine, HVLineStyleSelectView::setHasNoLine)
  CHV_FORWARD(SetNoLineText, HVLineStyleSelectView::setNoLineText)
};

// Unlike the wrapper for line styles, this one has no call that empties the list, so weights once
// added cannot be taken out through it.
class CHVLineWeightSelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVLineWeightSelectView::setExecuteProc)
  CHV_FORWARD(SetLineWeight, HVLineWeightSelectView::setLineWeight)
  CHV_FORWARD(AddLineWeight, HVLineWeightSelectView::addLineWeight)
};

class CHVTransparencySelectView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetExecuteProc, HVTransparencySelectView::setExecuteProc)

  void SetTransparency(double opacity, bool mixed = false) const {
    // The value is called opacity here but goes to setTransparency without conversion: 0.25
    // arrives as 0.25, not as 0.75.
    forward(HVTransparencySelectView::setTransparency, opacity, mixed);
  }
};

class CHVPropertyButtonView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  // Named SetExecProc, where the pickers above say SetExecuteProc, though it is bound to a host
  // function of the same name as theirs.
  CHV_FORWARD(SetExecProc, HVPropertyButtonView::setExecuteProc)
  CHV_FORWARD(SetShouldMark, HVPropertyButtonView::setShouldMark)
  CHV_FORWARD(SetComputeEnabledProc, HVPropertyButtonView::setComputeEnabledProc)
  CHV_FORWARD(SetLabel, HVPropertyButtonView::setLabel)
  CHV_FORWARD(SetTextAttributes, HVPropertyButtonView::setTextAttributes)
  CHV_FORWARD(SetIcon, HVPropertyButtonView::setIcon)
  CHV_FORWARD(SetHelpText, HVPropertyButtonView::setHelpText)
  CHV_FORWARD(SetMenu, HVPropertyButtonView::setMenu)
  CHV_FORWARD(SetComputeIconProc, HVPropertyButtonView::setComputeIconProc)
};
