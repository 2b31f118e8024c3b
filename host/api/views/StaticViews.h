// Views that show a text or a picture. A click for which a view has no procedure goes to its parent.
#pragma once

#include "host/api/views/HVView.h"

// Plain text. Line breaks are kept; a line that has no room ends in dots.
inline HFT gHVStaticTextViewFTab = nullptr;
namespace HVStaticTextView {
HOST_OPERATION(gHVStaticTextViewFTab, 16, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVStaticTextViewFTab, 1000, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVStaticTextViewFTab, 1001, getText, void(HVView view, HSText text));
HOST_OPERATION(gHVStaticTextViewFTab, 1002, setFontFlags, void(HVView view, HVFontFlags flags));
HOST_OPERATION(gHVStaticTextViewFTab, 1003, setTextColor, void(HVView view, const PDColorValue* color));
HOST_OPERATION(gHVStaticTextViewFTab, 1004, setCursor, void(HVView view, HVCursor cursor));
HOST_OPERATION(gHVStaticTextViewFTab, 1010, setClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticTextViewFTab, 1011, setClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVStaticTextViewFTab, 1012, setDoubleClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticTextViewFTab, 1013, setDoubleClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVStaticTextViewFTab, 1014, setRightClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticTextViewFTab, 1015, setRightClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVStaticTextViewFTab, 1016, setHelpText, void(HVView view, const char* text));
}  // namespace HVStaticTextView

// Runs of rich text, wrapped to the width that there is.
inline HFT gHVRichStaticTextViewFTab = nullptr;
namespace HVRichStaticTextView {
// With a number of lines the view shows that many at most.
HOST_OPERATION(gHVRichStaticTextViewFTab, 1000, create,
               HVView(HVView parent, int16_t first, int16_t lines, int16_t third, uint32_t id));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1001, setText, void(HVView view, HSCabinet runs));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1002, getText, void(HVView view, HSCabinet runs));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1003, setFontFlags, void(HVView view, HVFontFlags flags));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1004, setBackgroundColor, void(HVView view, HVBrush brush));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1005, setCursor, void(HVView view, HVCursor cursor));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1010, setClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1011, setClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1012, setDoubleClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1013, setDoubleClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1014, setRightClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVRichStaticTextViewFTab, 1015, setRightClickData, void(HVView view, void* clientData));
}  // namespace HVRichStaticTextView

inline HFT gHVStaticIconViewFTab = nullptr;
namespace HVStaticIconView {
HOST_OPERATION(gHVStaticIconViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
// A null bundle means no icon. The bundle has to last while the view shows it.
HOST_OPERATION(gHVStaticIconViewFTab, 1001, setIcon, void(HVView view, HVIconBundle icon));
// A null colour means the icon's own colours.
HOST_OPERATION(gHVStaticIconViewFTab, 1003, setColor, void(HVView view, const PDColorValue* color));
HOST_OPERATION(gHVStaticIconViewFTab, 1004, getColor, bool(HVView view, PDColorValue* color));
HOST_OPERATION(gHVStaticIconViewFTab, 1005, setCursor, void(HVView view, HVCursor cursor));
HOST_OPERATION(gHVStaticIconViewFTab, 1010, setClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticIconViewFTab, 1011, setClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVStaticIconViewFTab, 1012, setDoubleClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticIconViewFTab, 1013, setDoubleClickData, void(HVView view, void* clientData));
HOST_OPERATION(gHVStaticIconViewFTab, 1014, setRightClickProc, void(HVView view, HVViewProcedure* procedure));
HOST_OPERATION(gHVStaticIconViewFTab, 1015, setRightClickData, void(HVView view, void* clientData));
}  // namespace HVStaticIconView

// A position outside the range shows as the nearer end.
inline HFT gHVProgressBarViewFTab = nullptr;
namespace HVProgressBarView {
HOST_OPERATION(gHVProgressBarViewFTab, 1000, create, HVView(HVView parent));
HOST_OPERATION(gHVProgressBarViewFTab, 1001, setProperties,
               void(HVView view, int16_t minimum, int16_t maximum, int16_t position));
}  // namespace HVProgressBarView

inline HFT gHVHTMLViewFTab = nullptr;
namespace HVHTMLView {
HOST_OPERATION(gHVHTMLViewFTab, 1000, create, HVView(HVView parent));
HOST_OPERATION(gHVHTMLViewFTab, 1002, goToStream, void(HVView view, HSStream stream));
using LinkProcedure = bool(const char* url, void* clientData);  // true: handled, the view stays as it is
HOST_OPERATION(gHVHTMLViewFTab, 1004, setLinkProc,
               void(HVView view, LinkProcedure* procedure, void* clientData, bool flag));
}  // namespace HVHTMLView
