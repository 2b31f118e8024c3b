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
HOST_OPERATION(gHVTextEditViewFTab, 39, create, HVView(HVView parent, HVTextEditOptions options));
// Gives the attributes on which the whole selection agrees. Without a selection it gives those of what is typed next.
HOST_OPERATION(gHVTextEditViewFTab, 0, getSelectionAttributes, void(HVView view, HSCabinet attributes));
// A missing key leaves its attribute alone.
HOST_OPERATION(gHVTextEditViewFTab, 1, setSelectionAttributes, void(HVView view, HSCabinet attributes));
HOST_OPERATION(gHVTextEditViewFTab, 2, setRichText, void(HVView view, HSCabinet runs));
HOST_OPERATION(gHVTextEditViewFTab, 4, getRichText, void(HVView view, HSCabinet runs));
HOST_OPERATION(gHVTextEditViewFTab, 5, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVTextEditViewFTab, 6, getText, void(HVView view, HSText text));
HOST_OPERATION(gHVTextEditViewFTab, 7, setFontFlags, void(HVView view, HVFontFlags flags));
HOST_OPERATION(gHVTextEditViewFTab, 8, setBackgroundColor, void(HVView view, HVBrush brush));
// The colour is a number of HavrViewUserInterface::interfaceColor.
HOST_OPERATION(gHVTextEditViewFTab, 10, setTextColor, void(HVView view, int16_t color));

HOST_OPERATION(gHVTextEditViewFTab, 11, setChangeProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVTextEditViewFTab, 12, setChangeData, void(HVView view, void* clientData));
using CommitProcedure = bool(HVView view, HSCabinet runs,
                             void* clientData);  // true: accepted; the runs stay the host's
HOST_OPERATION(gHVTextEditViewFTab, 13, setCommitProc, void(HVView view, CommitProcedure* procedure));
HOST_OPERATION(gHVTextEditViewFTab, 14, setCommitData, void(HVView view, void* clientData));
using CancelProcedure = void(HVView view, int16_t reason, void* clientData);
HOST_OPERATION(gHVTextEditViewFTab, 15, setCancelProc, void(HVView view, CancelProcedure* procedure));
HOST_OPERATION(gHVTextEditViewFTab, 16, setCancelData, void(HVView view, void* clientData));
using ContextMenuProcedure = void(HVView view, int32_t x, int32_t y, void* clientData);
// The procedure's menu takes the place of the host's.
HOST_OPERATION(gHVTextEditViewFTab, 30, setContextMenuProc, void(HVView view, ContextMenuProcedure* procedure));
HOST_OPERATION(gHVTextEditViewFTab, 31, setContextMenuData, void(HVView view, void* clientData));

// Sets how many characters can be typed or pasted; 0 means any number.
HOST_OPERATION(gHVTextEditViewFTab, 17, setTextLimit, void(HVView view, int32_t count));
// With "height" the editor is as high as its text, else it scrolls.
HOST_OPERATION(gHVTextEditViewFTab, 20, setAutoResize, void(HVView view, bool width, bool height, bool shrinks));
HOST_OPERATION(gHVTextEditViewFTab, 21, setCommitOnEnter, void(HVView view, bool on));
// Then the editor commits, once, when it loses the keyboard to another view. A menu or another window does not take the
// keyboard in that sense.
HOST_OPERATION(gHVTextEditViewFTab, 22, setCommitOnDeactivate, void(HVView view, bool on));
HOST_OPERATION(gHVTextEditViewFTab, 24, setCancelOnEscape, void(HVView view, bool on));
HOST_OPERATION(gHVTextEditViewFTab, 27, setMinimumWidth, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVTextEditViewFTab, 28, setMaximumWidth, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVTextEditViewFTab, 29, selectAll, void(HVView view));
HOST_OPERATION(gHVTextEditViewFTab, 32, setFocus, void(HVView view));
HOST_OPERATION(gHVTextEditViewFTab, 34, performOperation, void(HVView view, HVEditOperation operation));
HOST_OPERATION(gHVTextEditViewFTab, 35, canPerformOperation, bool(HVView view, HVEditOperation operation));
// The range is counted in characters. The result changes with every change of the text or of its attributes.
HOST_OPERATION(gHVTextEditViewFTab, 1000, getSelectionRange, int32_t(HVView view, int32_t* start, int32_t* end));
}  // namespace HVTextEditView

namespace HavrViewUserInterface {
// Answers null while nobody types in a pop-up note.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 192, activeTextField, HVTextField(HVPageView pageView));
// Answers the comment whose note the field belongs to; null for any other field.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1300, annotationOfTextField, PDAnnot(HVTextField field));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1301, viewOfTextField, HVView(HVTextField field));
}  // namespace HavrViewUserInterface
