// Buttons, boxes and lists to choose from. What the user does with one is also reported as kViewActivated.
#pragma once

#include "host/api/views/HVView.h"

enum HVCheckBoxState : int16_t { kChecked = 0, kUnchecked = 1 };
using HVCheckBoxProcedure = void(void* clientData, HVCheckBoxState state);

inline HFT gHVPlatformPushButtonViewFTab = nullptr;
namespace HVPlatformPushButtonView {
inline constexpr HostOperation<&gHVPlatformPushButtonViewFTab, 0, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVPlatformPushButtonViewFTab, 1, void(HVView view, HSText text)> getText{"getText"};
inline constexpr HostOperation<&gHVPlatformPushButtonViewFTab, 2, void(HVView view, HVViewProcedure* procedure)>
    setExecuteProc{"setExecuteProc"};
inline constexpr HostOperation<&gHVPlatformPushButtonViewFTab, 3, void(HVView view, void* clientData)> setExecuteData{
    "setExecuteData"};
inline constexpr HostOperation<&gHVPlatformPushButtonViewFTab, 4, HVView(HVView parent, uint32_t id)> create{"create"};
}  // namespace HVPlatformPushButtonView

inline HFT gHVCheckBoxViewFTab = nullptr;
namespace HVCheckBoxView {
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1001, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1002, void(HVView view, HSText text)> getText{"getText"};
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1003, void(HVView view, HVCheckBoxState state)> setState{
    "setState"};
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1004, HVCheckBoxState(HVView view)> getState{"getState"};
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1005,
                               void(HVView view, HVCheckBoxProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
// Sets the tool tip of the box.
inline constexpr HostOperation<&gHVCheckBoxViewFTab, 1006, void(HVView view, const char* text)> setHelpText{
    "setHelpText"};
}  // namespace HVCheckBoxView

// Radio buttons are made by layouts only.
inline HFT gHVRadioButtonViewFTab = nullptr;
namespace HVRadioButtonView {
inline constexpr HostOperation<&gHVRadioButtonViewFTab, 1001, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVRadioButtonViewFTab, 1002, void(HVView view, HSText text)> getText{"getText"};
inline constexpr HostOperation<&gHVRadioButtonViewFTab, 1003, void(HVView view, HVCheckBoxState state)> setState{
    "setState"};
inline constexpr HostOperation<&gHVRadioButtonViewFTab, 1004, HVCheckBoxState(HVView view)> getState{"getState"};
inline constexpr HostOperation<&gHVRadioButtonViewFTab, 1005,
                               void(HVView view, HVCheckBoxProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
}  // namespace HVRadioButtonView

// Sliders are made by layouts only.
inline HFT gHVSliderViewFTab = nullptr;
namespace HVSliderView {
inline constexpr HostOperation<&gHVSliderViewFTab, 1000,
                               void(HVView view, int16_t minimum, int16_t maximum, int16_t position)>
    setProperties{"setProperties"};
// A null pointer skips that value.
inline constexpr HostOperation<&gHVSliderViewFTab, 1001,
                               void(HVView view, int16_t* minimum, int16_t* maximum, int16_t* position)>
    getProperties{"getProperties"};
}  // namespace HVSliderView

// A button with a list. Entries count from 0, separators too; -1 is none.
inline HFT gHVPopupButtonViewFTab = nullptr;
namespace HVPopupButtonView {
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 0, void(HVView view)> clearList{"clearList"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 1, void(HVView view, HSText text)> appendItem{"appendItem"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 2, int16_t(HVView view)> getItemCount{"getItemCount"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 3, void*(HVView view, int16_t index)> getItemData{
    "getItemData"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 4, void(HVView view, int16_t index, void* data)> setItemData{
    "setItemData"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 5, void(HVView view, int16_t index)> setSelection{
    "setSelection"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 6, int16_t(HVView view)> getSelection{"getSelection"};
using ExecuteProcedure = void(void* clientData, int16_t index);
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 7,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 8, void(HVView view)> appendSeparator{"appendSeparator"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 9, void(HVView view, int16_t index)> deleteItem{"deleteItem"};
// With this, the keyboard goes back to the document after a choice.
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 10, void(HVView view, bool on)> setDoFocusBounce{
    "setDoFocusBounce"};
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 11, void(HVView view, HSText text)> getTextOfSelection{
    "getTextOfSelection"};
// Answers null when the view with that identifier is missing or of another class.
inline constexpr HostOperation<&gHVPopupButtonViewFTab, 12, HVView(HVView parent, uint32_t id)> findById{"findById"};
}  // namespace HVPopupButtonView

// A field with a list of proposals.
inline HFT gHVComboBoxViewFTab = nullptr;
namespace HVComboBoxView {
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1010, void(HVView view, HSText text)> appendItem{"appendItem"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1011, void(HVView view)> clearList{"clearList"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1012, int32_t(HVView view)> getItemCount{"getItemCount"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1014, void(HVView view, int32_t index)> setSelection{
    "setSelection"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1020, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1021, void(HVView view, HSText text)> getText{"getText"};
using ExecuteProcedure = void(void* clientData, HSText text);
// The procedure is called on Return and when an entry is chosen.
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1030,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
// The only policy is 1, by which setExecuteProc describes the calls.
inline constexpr HostOperation<&gHVComboBoxViewFTab, 1031, void(HVView view, int32_t policy)> setExecutePolicy{
    "setExecutePolicy"};
}  // namespace HVComboBoxView

// Rows and columns whose cells are asked for when they are drawn. Both have identifiers that stay; the first column is
// 0. Such lists are made by layouts only.
inline HFT gHVListBoxViewFTab = nullptr;
namespace HVListBoxView {
inline constexpr HostOperation<&gHVListBoxViewFTab, 1000, uint32_t(HVView view, HSText title, void* data)>
    createLabelColumn{"createLabelColumn"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1001,
                               uint32_t(HVView view, uint32_t column, int16_t width, HSText title, void* data)>
    addColumnAfter{"addColumnAfter"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1010, uint32_t(HVView view)> addRow{"addRow"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1011, void(HVView view, uint32_t row)> removeRow{"removeRow"};
// This calls the selection procedure.
inline constexpr HostOperation<&gHVListBoxViewFTab, 1020, void(HVView view, uint32_t row)> selectRow{"selectRow"};
// Answers the number of selected rows. The array is on the host heap.
inline constexpr HostOperation<&gHVListBoxViewFTab, 1021, uint32_t(HVView view, uint32_t** rows)> getSelectedRows{
    "getSelectedRows"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1030, void(HVView view, uint32_t column)> setSortColumn{
    "setSortColumn"};
// Answers -1 when the list is not sorted.
inline constexpr HostOperation<&gHVListBoxViewFTab, 1031, int32_t(HVView view)> getSortColumn{"getSortColumn"};
using TextProcedure = void(HVView list, uint32_t row, uint32_t column, HSText text, void* clientData);
using IconProcedure = HVIconBundle(HVView list, uint32_t row, uint32_t column, void* clientData);
using CompareProcedure = int32_t(HVView list, uint32_t column, uint32_t row, uint32_t otherRow, void* clientData);
using SelectionProcedure = void(HVView list, uint32_t row, bool selected, void* clientData);
using RowProcedure = void(HVView list, uint32_t row, void* clientData);
inline constexpr HostOperation<&gHVListBoxViewFTab, 1040, void(HVView view, TextProcedure* procedure, void* clientData)>
    setTextProc{"setTextProc"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1042,
                               void(HVView view, CompareProcedure* procedure, void* clientData)>
    setCompareRowsProc{"setCompareRowsProc"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1043,
                               void(HVView view, SelectionProcedure* procedure, void* clientData)>
    setSelectionChangedProc{"setSelectionChangedProc"};
inline constexpr HostOperation<&gHVListBoxViewFTab, 1044, void(HVView view, RowProcedure* procedure, void* clientData)>
    setRowDoubleClickProc{"setRowDoubleClickProc"};
}  // namespace HVListBoxView
