// Views that show a text or a picture. A click for which a view has no procedure goes to its parent.
#pragma once

#include "host/api/views/HVView.h"

// Plain text. Line breaks are kept; a line that has no room ends in dots.
inline HFT gHVStaticTextViewFTab = nullptr;
namespace HVStaticTextView {
inline constexpr HostOperation<&gHVStaticTextViewFTab, 16, HVView(HVView parent, uint32_t id)> create{"create"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1000, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1001, void(HVView view, HSText text)> getText{"getText"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1002, void(HVView view, HVFontFlags flags)> setFontFlags{
    "setFontFlags"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1003, void(HVView view, const PDColorValue* color)> setTextColor{
    "setTextColor"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1004, void(HVView view, HVCursor cursor)> setCursor{"setCursor"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1010, void(HVView view, HVViewProcedure* procedure)>
    setClickProc{"setClickProc"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1011, void(HVView view, void* clientData)> setClickData{
    "setClickData"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1012, void(HVView view, HVViewProcedure* procedure)>
    setDoubleClickProc{"setDoubleClickProc"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1013, void(HVView view, void* clientData)> setDoubleClickData{
    "setDoubleClickData"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1014, void(HVView view, HVViewProcedure* procedure)>
    setRightClickProc{"setRightClickProc"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1015, void(HVView view, void* clientData)> setRightClickData{
    "setRightClickData"};
inline constexpr HostOperation<&gHVStaticTextViewFTab, 1016, void(HVView view, const char* text)> setHelpText{
    "setHelpText"};
}  // namespace HVStaticTextView

// Runs of rich text, wrapped to the width that there is.
inline HFT gHVRichStaticTextViewFTab = nullptr;
namespace HVRichStaticTextView {
// With a number of lines the view shows that many at most.
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1000,
                               HVView(HVView parent, int16_t first, int16_t lines, int16_t third, uint32_t id)>
    create{"create"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1001, void(HVView view, HSCabinet runs)> setText{"setText"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1002, void(HVView view, HSCabinet runs)> getText{"getText"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1003, void(HVView view, HVFontFlags flags)> setFontFlags{
    "setFontFlags"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1004, void(HVView view, HVBrush brush)> setBackgroundColor{
    "setBackgroundColor"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1005, void(HVView view, HVCursor cursor)> setCursor{
    "setCursor"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1010, void(HVView view, HVViewProcedure* procedure)>
    setClickProc{"setClickProc"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1011, void(HVView view, void* clientData)> setClickData{
    "setClickData"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1012, void(HVView view, HVViewProcedure* procedure)>
    setDoubleClickProc{"setDoubleClickProc"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1013, void(HVView view, void* clientData)>
    setDoubleClickData{"setDoubleClickData"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1014, void(HVView view, HVViewProcedure* procedure)>
    setRightClickProc{"setRightClickProc"};
inline constexpr HostOperation<&gHVRichStaticTextViewFTab, 1015, void(HVView view, void* clientData)> setRightClickData{
    "setRightClickData"};
}  // namespace HVRichStaticTextView

inline HFT gHVStaticIconViewFTab = nullptr;
namespace HVStaticIconView {
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
// A null bundle means no icon. The bundle has to last while the view shows it.
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1001, void(HVView view, HVIconBundle icon)> setIcon{"setIcon"};
// A null colour means the icon's own colours.
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1003, void(HVView view, const PDColorValue* color)> setColor{
    "setColor"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1004, bool(HVView view, PDColorValue* color)> getColor{
    "getColor"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1005, void(HVView view, HVCursor cursor)> setCursor{"setCursor"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1010, void(HVView view, HVViewProcedure* procedure)>
    setClickProc{"setClickProc"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1011, void(HVView view, void* clientData)> setClickData{
    "setClickData"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1012, void(HVView view, HVViewProcedure* procedure)>
    setDoubleClickProc{"setDoubleClickProc"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1013, void(HVView view, void* clientData)> setDoubleClickData{
    "setDoubleClickData"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1014, void(HVView view, HVViewProcedure* procedure)>
    setRightClickProc{"setRightClickProc"};
inline constexpr HostOperation<&gHVStaticIconViewFTab, 1015, void(HVView view, void* clientData)> setRightClickData{
    "setRightClickData"};
}  // namespace HVStaticIconView

// A position outside the range shows as the nearer end.
inline HFT gHVProgressBarViewFTab = nullptr;
namespace HVProgressBarView {
inline constexpr HostOperation<&gHVProgressBarViewFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVProgressBarViewFTab, 1001,
                               void(HVView view, int16_t minimum, int16_t maximum, int16_t position)>
    setProperties{"setProperties"};
}  // namespace HVProgressBarView

inline HFT gHVHTMLViewFTab = nullptr;
namespace HVHTMLView {
inline constexpr HostOperation<&gHVHTMLViewFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVHTMLViewFTab, 1002, void(HVView view, HSStream stream)> goToStream{"goToStream"};
using LinkProcedure = bool(const char* url, void* clientData);  // true: handled, the view stays as it is
inline constexpr HostOperation<&gHVHTMLViewFTab, 1004,
                               void(HVView view, LinkProcedure* procedure, void* clientData, bool flag)>
    setLinkProc{"setLinkProc"};
}  // namespace HVHTMLView
