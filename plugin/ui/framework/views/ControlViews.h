// Wrappers of buttons, boxes and lists to choose from.
#pragma once

#include "host/api/views/Controls.h"
#include "plugin/ui/framework/views/CHVBaseView.h"
#include "plugin/ui/framework/views/CHVViewProcedure.h"

class CHVPlatformPushButtonView : public CHVBaseView {
  CHVViewProcedure<HVPlatformPushButtonView::setExecuteProc, HVPlatformPushButtonView::setExecuteData, void> execute_;

  void withdrawProcedures() final { execute_.withdraw(view()); }

 public:
  using CHVBaseView::CHVBaseView;
  ~CHVPlatformPushButtonView() override { withdrawProcedures(); }

  CHV_FORWARD(SetText, HVPlatformPushButtonView::setText)
  CHV_FORWARD(GetText, HVPlatformPushButtonView::getText)
  CHV_KEPT_PROCEDURE(Exe, execute_)
};

class CHVCheckBoxView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetText, HVCheckBoxView::setText)
  CHV_FORWARD(GetText, HVCheckBoxView::getText)
  CHV_FORWARD(SetHelpText, HVCheckBoxView::setHelpText)
  CHV_FORWARD(SetState, HVCheckBoxView::setState)
  CHV_FORWARD(SetExecuteProc, HVCheckBoxView::setExecuteProc)

  HVCheckBoxState GetState() const { return view() ? HVCheckBoxView::getState(view()) : kUnchecked; }
};

class CHVRadioButtonView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetText, HVRadioButtonView::setText)
  CHV_FORWARD(GetText, HVRadioButtonView::getText)
  CHV_FORWARD(SetState, HVRadioButtonView::setState)
  CHV_FORWARD(SetExecuteProc, HVRadioButtonView::setExecuteProc)

  HVCheckBoxState GetState() const { return view() ? HVRadioButtonView::getState(view()) : kUnchecked; }
};

class CHVSliderView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(SetProperties, HVSliderView::setProperties)
};

class CHVPopupButtonView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(ClearList, HVPopupButtonView::clearList)
  CHV_FORWARD(Append, HVPopupButtonView::appendItem)
  CHV_FORWARD(GetNumItems, HVPopupButtonView::getItemCount)
  CHV_FORWARD(GetItemData, HVPopupButtonView::getItemData)
  CHV_FORWARD(SetItemData, HVPopupButtonView::setItemData)
  CHV_FORWARD(SetSelection, HVPopupButtonView::setSelection)
  CHV_FORWARD(GetSelection, HVPopupButtonView::getSelection)
  CHV_FORWARD(SetExecuteProc, HVPopupButtonView::setExecuteProc)
  CHV_FORWARD(AppendSeparator, HVPopupButtonView::appendSeparator)
  CHV_FORWARD(DeleteItem, HVPopupButtonView::deleteItem)
  CHV_FORWARD(SetDoFocusBounce, HVPopupButtonView::setDoFocusBounce)
};

class CHVComboBoxView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(Append, HVComboBoxView::appendItem)
  CHV_FORWARD(ClearList, HVComboBoxView::clearList)
  CHV_FORWARD(GetNumItems, HVComboBoxView::getItemCount)
  CHV_FORWARD(SetSelection, HVComboBoxView::setSelection)
  CHV_FORWARD(SetText, HVComboBoxView::setText)
  CHV_FORWARD(GetText, HVComboBoxView::getText)
  CHV_FORWARD(SetExecuteProc, HVComboBoxView::setExecuteProc)
  CHV_FORWARD(SetExecutePolicy, HVComboBoxView::setExecutePolicy)
};

class CHVListBoxView : public CHVBaseView {
 public:
  using CHVBaseView::CHVBaseView;

  CHV_FORWARD(CreateLabelColumn, HVListBoxView::createLabelColumn)
  CHV_FORWARD(AddColumnAfter, HVListBoxView::addColumnAfter)
  CHV_FORWARD(AddRow, HVListBoxView::addRow)
  CHV_FORWARD(RemoveRow, HVListBoxView::removeRow)
  CHV_FORWARD(GetSelectedRows, HVListBoxView::getSelectedRows)
  CHV_FORWARD(SelectRow, HVListBoxView::selectRow)
  CHV_FORWARD(SetGetTextProc, HVListBoxView::setTextProc)
  CHV_FORWARD(SetSelectionChangedProc, HVListBoxView::setSelectionChangedProc)
  CHV_FORWARD(SetRowDoubleClickProc, HVListBoxView::setRowDoubleClickProc)
  CHV_FORWARD(SetSortColumn, HVListBoxView::setSortColumn)
  CHV_FORWARD(SetCompareRowsProc, HVListBoxView::setCompareRowsProc)
  CHV_FORWARD(GetSortColumn, HVListBoxView::getSortColumn)
};
