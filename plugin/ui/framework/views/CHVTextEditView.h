// The wrapper of the editor of plain and rich text.
#pragma once

#include "host/api/views/HVTextEditView.h"
#include "plugin/ui/framework/views/CHVBaseView.h"
#include "plugin/ui/framework/views/CHVViewProcedure.h"

class CHVTextEditView : public CHVBaseView {
  CHVViewProcedure<HVTextEditView::setChangeProc, HVTextEditView::setChangeData, void> change_;
  CHVViewProcedure<HVTextEditView::setCommitProc, HVTextEditView::setCommitData, bool, HSCabinet> commit_;
  CHVViewProcedure<HVTextEditView::setCancelProc, HVTextEditView::setCancelData, void, int16_t> cancel_;
  CHVViewProcedure<HVTextEditView::setContextMenuProc, HVTextEditView::setContextMenuData, void, int32_t, int32_t>
      contextMenu_;

  void withdrawProcedures() final {
    change_.withdraw(view());
    commit_.withdraw(view());
    cancel_.withdraw(view());
    contextMenu_.withdraw(view());
  }

 public:
  using CHVBaseView::CHVBaseView;
  ~CHVTextEditView() override { withdrawProcedures(); }

  CHV_KEPT_PROCEDURE(Change, change_)
  CHV_KEPT_PROCEDURE(Commit, commit_)
  CHV_KEPT_PROCEDURE(Cancel, cancel_)
  CHV_KEPT_PROCEDURE(ContextMenu, contextMenu_)

  CHV_FORWARD(GetSelectionAttribs, HVTextEditView::getSelectionAttributes)
  CHV_FORWARD(SetSelectionAttribs, HVTextEditView::setSelectionAttributes)
  CHV_FORWARD(SetRichText, HVTextEditView::setRichText)
  CHV_FORWARD(GetRichText, HVTextEditView::getRichText)
  CHV_FORWARD(SetText, HVTextEditView::setText)
  CHV_FORWARD(GetText, HVTextEditView::getText)
  CHV_FORWARD(SetFontFlags, HVTextEditView::setFontFlags)
  CHV_FORWARD(SetBackgroundColor, HVTextEditView::setBackgroundColor)
  CHV_FORWARD(SetTextColor, HVTextEditView::setTextColor)
  CHV_FORWARD(SetTextLimit, HVTextEditView::setTextLimit)
  CHV_FORWARD(SetAutoResize, HVTextEditView::setAutoResize)
  CHV_FORWARD(SetCommitOnEnter, HVTextEditView::setCommitOnEnter)
  CHV_FORWARD(SetCommitOnDeactivate, HVTextEditView::setCommitOnDeactivate)
  CHV_FORWARD(SetCancelOnEscape, HVTextEditView::setCancelOnEscape)
  CHV_FORWARD(SetMinimumWidth, HVTextEditView::setMinimumWidth)
  CHV_FORWARD(SetMaximumWidth, HVTextEditView::setMaximumWidth)
  CHV_FORWARD(SelectAll, HVTextEditView::selectAll)
  CHV_FORWARD(SetFocus, HVTextEditView::setFocus)
  CHV_FORWARD(PerformOp, HVTextEditView::performOperation)
  CHV_FORWARD(CanPerformOp, HVTextEditView::canPerformOperation)
};
