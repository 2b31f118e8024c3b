// The flat buttons of the properties toolbar. A picker shows its value, also one that is not in its list, or that the
// selected things differ ("mixed"). It calls its procedure last, and only for a choice of the user. A click on one
// leaves the keyboard where it was. Their label is their tool tip and accessible name, and shows beside them if asked.
#pragma once

#include "host/api/views/HVView.h"

enum HVColorPickerType : int32_t { kPickMarkupColor = 0, kPickFillColor = 1, kPickStrokeColor = 2, kPickTextColor = 3 };

struct HVLineStyle {
  static constexpr int32_t kMaxDashes = 10;
  HSAtom style = kNoAtom;  // "S" solid, "D" dashed; none for an entry that its procedure draws
  int32_t dashCount = 0;
  HSFixed dashes[kMaxDashes] = {};
  void* clientData = nullptr;
};

inline HFT gHVColorSelectViewFTab = nullptr;
namespace HVColorSelectView {
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1000,
                               HVView(HVView parent, HVColorPickerType type, uint32_t id)>
    create{"create"};
// A null colour shows "mixed", too.
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1010, void(HVView view, const PDColorValue* color, bool mixed)>
    setColor{"setColor"};
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1011, void(HVView view, PDColorValue* color)> getColor{
    "getColor"};
using ExecuteProcedure = void(const PDColorValue* color, void* clientData);
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1012,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
// Adds the entry "No Color"; at first only a picker of fill colours has it.
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1020, void(HVView view, bool on)> showTransparentButton{
    "showTransparentButton"};
inline constexpr HostOperation<&gHVColorSelectViewFTab, 1031,
                               void(HVView view, const char* label, bool shown, int32_t priority)>
    setTextAttributes{"setTextAttributes"};
}  // namespace HVColorSelectView

inline HFT gHVLineStyleSelectViewFTab = nullptr;
namespace HVLineStyleSelectView {
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
using DrawProcedure = void(HVCanvas canvas, int32_t width, int32_t height, const HVLineStyle* style, int32_t value);
// The record is copied. Without a procedure the host draws the style.
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1010,
                               void(HVView view, const HVLineStyle* style, DrawProcedure* draw)>
    addLineStyle{"addLineStyle"};
// The entry for no line stays.
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1013, void(HVView view)> clearLineStyleList{
    "clearLineStyleList"};
// Null without "mixed" is the entry for no line.
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1020,
                               void(HVView view, const HVLineStyle* style, bool mixed, bool flag)>
    setLineStyle{"setLineStyle"};
using ExecuteProcedure = void(const HVLineStyle* style, void* clientData);  // as it was added; null for no line
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1022,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1030, void(HVView view, bool on)> setHasNoLine{
    "setHasNoLine"};
inline constexpr HostOperation<&gHVLineStyleSelectViewFTab, 1031, void(HVView view, HSText text)> setNoLineText{
    "setNoLineText"};
}  // namespace HVLineStyleSelectView

// The list of weights is in order, and has 1, 2 and 3 points at first.
inline HFT gHVLineWeightSelectViewFTab = nullptr;
namespace HVLineWeightSelectView {
inline constexpr HostOperation<&gHVLineWeightSelectViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
// A weight that is there already gets the new label.
inline constexpr HostOperation<&gHVLineWeightSelectViewFTab, 1010, void(HVView view, HSFixed weight, HSText label)>
    addLineWeight{"addLineWeight"};
inline constexpr HostOperation<&gHVLineWeightSelectViewFTab, 1020,
                               void(HVView view, HSFixed weight, bool mixed, bool flag)>
    setLineWeight{"setLineWeight"};
using ExecuteProcedure = void(HSFixed weight, void* clientData);
inline constexpr HostOperation<&gHVLineWeightSelectViewFTab, 1022,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
}  // namespace HVLineWeightSelectView

// Opacities run from 0 to 1.
inline HFT gHVTransparencySelectViewFTab = nullptr;
namespace HVTransparencySelectView {
inline constexpr HostOperation<&gHVTransparencySelectViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{
    "create"};
inline constexpr HostOperation<&gHVTransparencySelectViewFTab, 1001, void(HVView view, double opacity, bool mixed)>
    setTransparency{"setTransparency"};
using ExecuteProcedure = void(float opacity, void* clientData);
inline constexpr HostOperation<&gHVTransparencySelectViewFTab, 1003,
                               void(HVView view, ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
}  // namespace HVTransparencySelectView

// A flat button with an icon, a label or both. With a menu it opens that; with a menu and a procedure it is split in
// two. The compute procedures are asked when it shows, and after HVBaseView::invalidateRect.
inline HFT gHVPropertyButtonViewFTab = nullptr;
namespace HVPropertyButtonView {
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1010,
                               void(HVView view, HSText text, bool shown, int32_t priority)>
    setLabel{"setLabel"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1011,
                               void(HVView view, const char* label, bool shown, int32_t priority)>
    setTextAttributes{"setTextAttributes"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1012, void(HVView view, const char* text)> setHelpText{
    "setHelpText"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1013, void(HVView view, HVIconBundle icon)> setIcon{
    "setIcon"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1020,
                               void(HVView view, HVViewProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1021,
                               void(HVView view, HavrView::ConditionProcedure* procedure, void* clientData)>
    setComputeEnabledProc{"setComputeEnabledProc"};
using IconProcedure = HVIconBundle(void* clientData);
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1022,
                               void(HVView view, IconProcedure* procedure, void* clientData)>
    setComputeIconProc{"setComputeIconProc"};
// The button takes a reference of its own.
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1030, void(HVView view, HVMenu menu)> setMenu{"setMenu"};
inline constexpr HostOperation<&gHVPropertyButtonViewFTab, 1041, void(HVView view, bool on)> setShouldMark{
    "setShouldMark"};
}  // namespace HVPropertyButtonView

namespace HavrViewUserInterface {
using MenuItemDrawProcedure = void(HVCanvas canvas, const PDColorValue* textColor, int32_t width, int32_t height,
                                   void* clientData);
using MenuItemMeasureProcedure = void(HVCanvas canvas, int32_t* width, int32_t* height, void* clientData);
// The drawing takes the place of icon and title; the title stays its accessible name. The host draws the mark.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1160,
                               void(HVMenuItem item, MenuItemDrawProcedure* draw, MenuItemMeasureProcedure* measure,
                                    void* clientData)>
    setMenuItemDrawing{"setMenuItemDrawing"};
}  // namespace HavrViewUserInterface
