// The editor of plain and rich text: in fields, in the rows of the comments list and in pop-up notes.
//
// Rich text is a cabinet of runs, as in HavrTextServices.h. Attributes of a selection are one cabinet with the keys of
// a run: "text", "fontWeight", "fontStyle", "textSize", "subscript", "superscript", "underline", "textColor", "paradir"
// and "alignment".
#pragma once

#include "host/api/views/HVView.h"

enum HVEditOperation : int32_t {
  kEditCut = 0,
  kEditCopy = 1,
  kEditPaste = 2,
  kEditDelete = 3,
  kEditSelectAll = 4,
  kEditUndo = 7,
  kEditRedo = 8,
};
enum HVEditCancelReason : int16_t { kCancelledByEscape = 27 };

struct HVTextEditOptions {
  bool oneLine = false;  // a framed field for plain text; else rich text, wrapped
};

// A field is the text of the pop-up note that has the keyboard.
using HVTextField = HVView;

inline HFT gHVTextEditViewFTab = nullptr;
namespace HVTextEditView {
inline constexpr HostOperation<&gHVTextEditViewFTab, 39, HVView(HVView parent, HVTextEditOptions options)> create{
    "create"};
// Gives the attributes on which the whole selection agrees. Without a selection it gives those of what is typed next.
inline constexpr HostOperation<&gHVTextEditViewFTab, 0, void(HVView view, HSCabinet attributes)> getSelectionAttributes{
    "getSelectionAttributes"};
// A missing key leaves its attribute alone.
inline constexpr HostOperation<&gHVTextEditViewFTab, 1, void(HVView view, HSCabinet attributes)> setSelectionAttributes{
    "setSelectionAttributes"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 2, void(HVView view, HSCabinet runs)> setRichText{"setRichText"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 4, void(HVView view, HSCabinet runs)> getRichText{"getRichText"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 5, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 6, void(HVView view, HSText text)> getText{"getText"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 7, void(HVView view, HVFontFlags flags)> setFontFlags{
    "setFontFlags"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 8, void(HVView view, HVBrush brush)> setBackgroundColor{
    "setBackgroundColor"};
// The colour is a number of HavrViewUserInterface::interfaceColor.
inline constexpr HostOperation<&gHVTextEditViewFTab, 10, void(HVView view, int16_t color)> setTextColor{"setTextColor"};

inline constexpr HostOperation<&gHVTextEditViewFTab, 11, void(HVView view, HVViewProcedure* procedure)> setChangeProc{
    "setChangeProc"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 12, void(HVView view, void* clientData)> setChangeData{
    "setChangeData"};
using CommitProcedure = bool(HVView view, HSCabinet runs,
                             void* clientData);  // true: accepted; the runs stay the host's
inline constexpr HostOperation<&gHVTextEditViewFTab, 13, void(HVView view, CommitProcedure* procedure)> setCommitProc{
    "setCommitProc"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 14, void(HVView view, void* clientData)> setCommitData{
    "setCommitData"};
using CancelProcedure = void(HVView view, int16_t reason, void* clientData);
inline constexpr HostOperation<&gHVTextEditViewFTab, 15, void(HVView view, CancelProcedure* procedure)> setCancelProc{
    "setCancelProc"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 16, void(HVView view, void* clientData)> setCancelData{
    "setCancelData"};
using ContextMenuProcedure = void(HVView view, int32_t x, int32_t y, void* clientData);
// The procedure's menu takes the place of the host's.
inline constexpr HostOperation<&gHVTextEditViewFTab, 30, void(HVView view, ContextMenuProcedure* procedure)>
    setContextMenuProc{"setContextMenuProc"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 31, void(HVView view, void* clientData)> setContextMenuData{
    "setContextMenuData"};

// Sets how many characters can be typed or pasted; 0 means any number.
inline constexpr HostOperation<&gHVTextEditViewFTab, 17, void(HVView view, int32_t count)> setTextLimit{"setTextLimit"};
// With "height" the editor is as high as its text, else it scrolls.
inline constexpr HostOperation<&gHVTextEditViewFTab, 20, void(HVView view, bool width, bool height, bool shrinks)>
    setAutoResize{"setAutoResize"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 21, void(HVView view, bool on)> setCommitOnEnter{
    "setCommitOnEnter"};
// Then the editor commits, once, when it loses the keyboard to another view. A menu or another window does not take the
// keyboard in that sense.
inline constexpr HostOperation<&gHVTextEditViewFTab, 22, void(HVView view, bool on)> setCommitOnDeactivate{
    "setCommitOnDeactivate"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 24, void(HVView view, bool on)> setCancelOnEscape{
    "setCancelOnEscape"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 27, void(HVView view, int32_t pixels)> setMinimumWidth{
    "setMinimumWidth"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 28, void(HVView view, int32_t pixels)> setMaximumWidth{
    "setMaximumWidth"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 29, void(HVView view)> selectAll{"selectAll"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 32, void(HVView view)> setFocus{"setFocus"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 34, void(HVView view, HVEditOperation operation)> performOperation{
    "performOperation"};
inline constexpr HostOperation<&gHVTextEditViewFTab, 35, bool(HVView view, HVEditOperation operation)>
    canPerformOperation{"canPerformOperation"};
// The range is counted in characters. The result changes with every change of the text or of its attributes.
inline constexpr HostOperation<&gHVTextEditViewFTab, 1000, int32_t(HVView view, int32_t* start, int32_t* end)>
    getSelectionRange{"getSelectionRange"};
}  // namespace HVTextEditView

namespace HavrViewUserInterface {
// Answers null while nobody types in a pop-up note.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 192, HVTextField(HVPageView pageView)> activeTextField{
    "activeTextField"};
// Answers the comment whose note the field belongs to; null for any other field.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1300, PDAnnot(HVTextField field)> annotationOfTextField{
    "annotationOfTextField"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1301, HVView(HVTextField field)> viewOfTextField{
    "viewOfTextField"};
}  // namespace HavrViewUserInterface
