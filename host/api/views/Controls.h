// Buttons, boxes and lists to choose from. What the user does with one is also reported as kViewActivated.
#pragma once

#include "host/api/views/HVView.h"

enum HVCheckBoxState : int16_t { kChecked = 0, kUnchecked = 1 };
using HVCheckBoxProcedure = void(void* clientData, HVCheckBoxState state);

inline HFT gHVPlatformPushButtonViewFTab = nullptr;
namespace HVPlatformPushButtonView {
HOST_OPERATION(gHVPlatformPushButtonViewFTab, 0, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVPlatformPushButtonViewFTab, 1, getText, void(HVView view, HSText text));
HOST_OPERATION(gHVPlatformPushButtonViewFTab, 2, setExecuteProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVPlatformPushButtonViewFTab, 3, setExecuteData, void(HVView view, void* clientData));
HOST_OPERATION(gHVPlatformPushButtonViewFTab, 4, create, HVView(HVView parent, uint32_t id));
}  // namespace HVPlatformPushButtonView

inline HFT gHVCheckBoxViewFTab = nullptr;
namespace HVCheckBoxView {
HOST_OPERATION(gHVCheckBoxViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVCheckBoxViewFTab, 1001, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVCheckBoxViewFTab, 1002, getText, void(HVView view, HSText text));
HOST_OPERATION(gHVCheckBoxViewFTab, 1003, setState, void(HVView view, HVCheckBoxState state));
HOST_OPERATION(gHVCheckBoxViewFTab, 1004, getState, HVCheckBoxState(HVView view));
HOST_OPERATION(gHVCheckBoxViewFTab, 1005, setExecuteProc,
               void(HVView view, HVCheckBoxProcedure* procedure, void* clientData));
// Sets the tool tip of the box.
HOST_OPERATION(gHVCheckBoxViewFTab, 1006, setHelpText, void(HVView view, const char* text));
}  // namespace HVCheckBoxView

// Radio buttons are made by layouts only.
inline HFT gHVRadioButtonViewFTab = nullptr;
namespace HVRadioButtonView {
HOST_OPERATION(gHVRadioButtonViewFTab, 1001, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVRadioButtonViewFTab, 1002, getText, void(HVView view, HSText text));
HOST_OPERATION(gHVRadioButtonViewFTab, 1003, setState, void(HVView view, HVCheckBoxState state));
HOST_OPERATION(gHVRadioButtonViewFTab, 1004, getState, HVCheckBoxState(HVView view));
HOST_OPERATION(gHVRadioButtonViewFTab, 1005, setExecuteProc,
               void(HVView view, HVCheckBoxProcedure* procedure, void* clientData));
}  // namespace HVRadioButtonView

// Sliders are made by layouts only.
inline HFT gHVSliderViewFTab = nullptr;
namespace HVSliderView {
HOST_OPERATION(gHVSliderViewFTab, 1000, setProperties,
               void(HVView view, int16_t minimum, int16_t maximum, int16_t position));
// A null pointer skips that value.
HOST_OPERATION(gHVSliderViewFTab, 1001, getProperties,
               void(HVView view, int16_t* minimum, int16_t* maximum, int16_t* position));
}  // namespace HVSliderView

// A button with a list. Entries count from 0, separators too; -1 is none.
inline HFT gHVPopupButtonViewFTab = nullptr;
namespace HVPopupButtonView {
HOST_OPERATION(gHVPopupButtonViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVPopupButtonViewFTab, 0, clearList, void(HVView view));
HOST_OPERATION(gHVPopupButtonViewFTab, 1, appendItem, void(HVView view, HSText text));
HOST_OPERATION(gHVPopupButtonViewFTab, 2, getItemCount, int16_t(HVView view));
HOST_OPERATION(gHVPopupButtonViewFTab, 3, getItemData, void*(HVView view, int16_t index));
HOST_OPERATION(gHVPopupButtonViewFTab, 4, setItemData, void(HVView view, int16_t index, void* data));
HOST_OPERATION(gHVPopupButtonViewFTab, 5, setSelection, void(HVView view, int16_t index));
HOST_OPERATION(gHVPopupButtonViewFTab, 6, getSelection, int16_t(HVView view));
using ExecuteProcedure = void(void* clientData, int16_t index);
HOST_OPERATION(gHVPopupButtonViewFTab, 7, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
HOST_OPERATION(gHVPopupButtonViewFTab, 8, appendSeparator, void(HVView view));
HOST_OPERATION(gHVPopupButtonViewFTab, 9, deleteItem, void(HVView view, int16_t index));
// With this, the keyboard goes back to the document after a choice.
HOST_OPERATION(gHVPopupButtonViewFTab, 10, setDoFocusBounce, void(HVView view, bool on));
HOST_OPERATION(gHVPopupButtonViewFTab, 11, getTextOfSelection, void(HVView view, HSText text));
// Answers null when the view with that identifier is missing or of another class.
HOST_OPERATION(gHVPopupButtonViewFTab, 12, findById, HVView(HVView parent, uint32_t id));
}  // namespace HVPopupButtonView

// A field with a list of proposals.
inline HFT gHVComboBoxViewFTab = nullptr;
namespace HVComboBoxView {
HOST_OPERATION(gHVComboBoxViewFTab, 1000, create, HVView(HVView parent));
HOST_OPERATION(gHVComboBoxViewFTab, 1010, appendItem, void(HVView view, HSText text));
HOST_OPERATION(gHVComboBoxViewFTab, 1011, clearList, void(HVView view));
HOST_OPERATION(gHVComboBoxViewFTab, 1012, getItemCount, int32_t(HVView view));
HOST_OPERATION(gHVComboBoxViewFTab, 1014, setSelection, void(HVView view, int32_t index));
HOST_OPERATION(gHVComboBoxViewFTab, 1020, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVComboBoxViewFTab, 1021, getText, void(HVView view, HSText text));
using ExecuteProcedure = void(void* clientData, HSText text);
// The procedure is called on Return and when an entry is chosen.
HOST_OPERATION(gHVComboBoxViewFTab, 1030, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
// The only policy is 1, by which setExecuteProc describes the calls.
HOST_OPERATION(gHVComboBoxViewFTab, 1031, setExecutePolicy, void(HVView view, int32_t policy));
}  // namespace HVComboBoxView

// Rows and columns whose cells are asked for when they are drawn. Both have identifiers that stay; the first column is
// 0. Such lists are made by layouts only.
inline HFT gHVListBoxViewFTab = nullptr;
namespace HVListBoxView {
HOST_OPERATION(gHVListBoxViewFTab, 1000, createLabelColumn, uint32_t(HVView view, HSText title, void* data));
HOST_OPERATION(gHVListBoxViewFTab, 1001, addColumnAfter,
               uint32_t(HVView view, uint32_t column, int16_t width, HSText title, void* data));
HOST_OPERATION(gHVListBoxViewFTab, 1010, addRow, uint32_t(HVView view));
HOST_OPERATION(gHVListBoxViewFTab, 1011, removeRow, void(HVView view, uint32_t row));
// This calls the selection procedure.
HOST_OPERATION(gHVListBoxViewFTab, 1020, selectRow, void(HVView view, uint32_t row));
// Answers the number of selected rows. The array is on the host heap.
HOST_OPERATION(gHVListBoxViewFTab, 1021, getSelectedRows, uint32_t(HVView view, uint32_t** rows));
HOST_OPERATION(gHVListBoxViewFTab, 1030, setSortColumn, void(HVView view, uint32_t column));
// Answers -1 when the list is not sorted.
HOST_OPERATION(gHVListBoxViewFTab, 1031, getSortColumn, int32_t(HVView view));
using TextProcedure = void(HVView list, uint32_t row, uint32_t column, HSText text, void* clientData);
using IconProcedure = HVIconBundle(HVView list, uint32_t row, uint32_t column, void* clientData);
using CompareProcedure = int32_t(HVView list, uint32_t column, uint32_t row, uint32_t otherRow, void* clientData);
using SelectionProcedure = void(HVView list, uint32_t row, bool selected, void* clientData);
using RowProcedure = void(HVView list, uint32_t row, void* clientData);
HOST_OPERATION(gHVListBoxViewFTab, 1040, setTextProc, void(HVView view, TextProcedure* procedure, void* clientData));
HOST_OPERATION(gHVListBoxViewFTab, 1042, setCompareRowsProc,
               void(HVView view, CompareProcedure* procedure, void* clientData));
HOST_OPERATION(gHVListBoxViewFTab, 1043, setSelectionChangedProc,
               void(HVView view, SelectionProcedure* procedure, void* clientData));
HOST_OPERATION(gHVListBoxViewFTab, 1044, setRowDoubleClickProc,
               void(HVView view, RowProcedure* procedure, void* clientData));
}  // namespace HVListBoxView
