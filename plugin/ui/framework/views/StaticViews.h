// Wrappers of the views that show a text or a picture.
#pragma once

#include "host/api/views/StaticViews.h"
#include "plugin/ui/framework/views/CHVBaseView.h"
#include "plugin/ui/framework/views/CHVViewProcedure.h"

// What texts and icons share: a procedure with its data for a click, a double click and a right click.
template <const auto& SetClick, const auto& SetClickDataOf, const auto& SetDoubleClick,
          const auto& SetDoubleClickDataOf, const auto& SetRightClick, const auto& SetRightClickDataOf>
class CHVClickableView : public CHVBaseView {
  // Each field is tied to one gesture by a pair of host setters, procedure first and data second.
  // The template parameters are `const auto&`, so the template itself does not check that a setter
  // belongs to its gesture; the order in the base lists below decides it.
  CHVViewProcedure<SetClick, SetClickDataOf, void> click_;
  CHVViewProcedure<SetDoubleClick, SetDoubleClickDataOf, void> doubleClick_;
  CHVViewProcedure<SetRightClick, SetRightClickDataOf, void> rightClick_;

  // Being final, this cannot be extended by a derived class. One that keeps a further procedure
  // has to withdraw it by other means.
  void withdrawProcedures() final {
    click_.withdraw(view());
    doubleClick_.withdraw(view());
    rightClick_.withdraw(view());
  }

 public:
  using CHVBaseView::CHVBaseView;
  // The withdrawal has to happen here and not be left to the base destructor: by then the three
  // fields are gone, and a virtual call would no longer reach this class.
  ~CHVClickableView() override { withdrawProcedures(); }

  CHV_KEPT_PROCEDURE(Click, click_)
  CHV_KEPT_PROCEDURE(DoubleClick, doubleClick_)
  CHV_KEPT_PROCEDURE(RightClick, rightClick_)
};

// The name CHVClickableView in the using line stands for the base with exactly these six setters,
// so the constructors come over without the list being repeated.
class CHVStaticTextView
    : public CHVClickableView<HVStaticTextView::setClickProc, HVStaticTextView::setClickData,
                              HVStaticTextView::setDoubleClickProc, HVStaticTextView::setDoubleClickData,
                              HVStaticTextView::setRightClickProc, HVStaticTextView::setRightClickData> {
 public:
  using CHVClickableView::CHVClickableView;

  CHV_FORWARD(SetText, HVStaticTextView::setText)
  CHV_FORWARD(GetText, HVStaticTextView::getText)
  CHV_FORWARD(SetFontFlags, HVStaticTextView::setFontFlags)
  CHV_FORWARD(SetHelpText, HVStaticTextView::setHelpText)
  CHV_FORWARD(SetCursor, HVStaticTextView::setCursor)
  CHV_FORWARD(SetTextColor, HVStaticTextView::setTextColor)
};

// Its base is another instantiation than that of CHVStaticTextView, so the two texts have only
// CHVBaseView in common and cannot stand in for each other.
class CHVRichStaticTextView
    : public CHVClickableView<HVRichStaticTextView::setClickProc, HVRichStaticTextView::setClickData,
                              HVRichStaticTextView::setDoubleClickProc, HVRichStaticTextView::setDoubleClickData,
                              HVRichStaticTextView::setRightClickProc, HVRichStaticTextView::setRightClickData> {
 public:
  using CHVClickableView::CHVClickableView;

  CHV_FORWARD(SetText, HVRichStaticTextView::setText)
  CHV_FORWARD(GetText, HVRichStaticTextView::getText)
  CHV_FORWARD(SetFontFlags, HVRichStaticTextView::setFontFlags)
  CHV_FORWARD(SetBackgroundColor, HVRichStaticTextView::setBackgroundColor)
  CHV_FORWARD(SetCursor, HVRichStaticTextView::setCursor)
};

class CHVStaticIconView
    : public CHVClickableView<HVStaticIconView::setClickProc, HVStaticIconView::setClickData,
                              HVStaticIconView::setDoubleClickProc, HVStaticIconView::setDoubleClickData,
                              HVStaticIconView::setRightClickProc, HVStaticIconView::setRightClickData> {
 public:
  using CHVClickableView::CHVClickableView;

  CHV_FORWARD(SetIcon, HVStaticIconView::setIcon)
  CHV_FORWARD(SetColor, HVStaticIconView::setColor)
  CHV_FORWARD(GetColor, HVStaticIconView::getColor)
  CHV_FORWARD(SetCursor, HVStaticIconView::setCursor)
};

// Derives straight from CHVBaseView, so it has none of the click procedures and needs no
// destructor to withdraw them.
class CHVProgressBarView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetProperties, HVProgressBarView::setProperties)
};

// The link procedure is forwarded and not kept in a field as click procedures are; this class does
// not withdraw it when it ends.
class CHVHTMLView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetHandleHTMLLink, HVHTMLView::setLinkProc)
  CHV_FORWARD(GoToStream, HVHTMLView::goToStream)
};
