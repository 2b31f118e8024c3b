// The base of the wrappers through which the plug-in uses the host's views.
//
// A wrapper holds one view and notices when the host destroys it. From then on, and before it has one, its methods do
// nothing and answer zero, so an owner may keep wrappers of a window that is gone. It never destroys the view by
// itself.
//
//   CHVStaticTextView author(HVStaticTextView::create(row.view(), 0));
//   author.SetText(name.get());
#pragma once

#include <type_traits>
#include <utility>

#include "host/api/views/HVView.h"

// A method that hands the view and its own arguments to an operation. The operation's header tells types and meaning.
#define CHV_FORWARD(Method, operation)                                \
  template <class... Arguments>                                       \
  auto Method(Arguments&&... arguments) const {                       \
    return forward(operation, std::forward<Arguments>(arguments)...); \
  }

class CHVBaseView {
 public:
  CHVBaseView() = default;
  explicit CHVBaseView(HVView view) { SetHVBaseView(view); }
  virtual ~CHVBaseView();
  CHVBaseView(const CHVBaseView&) = delete;
  CHVBaseView& operator=(const CHVBaseView&) = delete;

  // Null detaches.
  void SetHVBaseView(HVView view);
  HVView view() const { return view_; }
  // Has the host destroy the view, with its children.
  void DestroyView();

  CHV_FORWARD(InvalidateRect, HVBaseView::invalidateRect)
  CHV_FORWARD(GetParentRect, HVBaseView::getParentRect)
  CHV_FORWARD(GetAperture, HVBaseView::getAperture)
  CHV_FORWARD(GetClientRect, HVBaseView::getClientRect)
  CHV_FORWARD(GetSize, HVBaseView::getSize)
  CHV_FORWARD(ToScreenPoint, HVBaseView::toScreenPoint)
  CHV_FORWARD(Show, HVBaseView::showView)
  CHV_FORWARD(IsVisible, HVBaseView::isVisible)
  CHV_FORWARD(Enable, HVBaseView::enableView)
  CHV_FORWARD(ScrollTo, HVBaseView::scrollTo)
  CHV_FORWARD(HasFocus, HVBaseView::hasFocus)
  CHV_FORWARD(GetText, HVBaseView::getText)
  CHV_FORWARD(SetText, HVBaseView::setText)

  void SetFocus(HVFocusReason reason) const;

 protected:
  template <class Operation, class... Arguments>
  auto forward(const Operation& operation, Arguments&&... arguments) const {
    using Result = std::invoke_result_t<const Operation&, HVView, Arguments...>;
    if (!view_) return Result();
    return operation(view_, std::forward<Arguments>(arguments)...);
  }

  // The view lives on without this wrapper: procedures that point to the wrapper have to go from it.
  virtual void withdrawProcedures() {}

  static constexpr PDColorValue s_TheDefaultColor{kColorGray, {0, 0, 0, 0}};

 private:
  static void MarkDeadCallback(int32_t kind, HVView view, void* wrapper);
  void forgetView();

  HVView view_;
};

// Asks the host for the tables of its views. Called once, before the first view is made.
void importViewTables();
