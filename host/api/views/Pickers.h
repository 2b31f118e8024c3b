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
HOST_OPERATION(gHVColorSelectViewFTab, 1000, create, HVView(HVView parent, HVColorPickerType type, uint32_t id));
// A null colour shows "mixed", too.
HOST_OPERATION(gHVColorSelectViewFTab, 1010, setColor, void(HVView view, const PDColorValue* color, bool mixed));
HOST_OPERATION(gHVColorSelectViewFTab, 1011, getColor, void(HVView view, PDColorValue* color));
using ExecuteProcedure = void(const PDColorValue* color, void* clientData);
HOST_OPERATION(gHVColorSelectViewFTab, 1012, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
// Adds the entry "No Color"; at first only a picker of fill colours has it.
HOST_OPERATION(gHVColorSelectViewFTab, 1020, showTransparentButton, void(HVView view, bool on));
HOST_OPERATION(gHVColorSelectViewFTab, 1031, setTextAttributes,
               void(HVView view, const char* label, bool shown, int32_t priority));
}  // namespace HVColorSelectView

inline HFT gHVLineStyleSelectViewFTab = nullptr;
namespace HVLineStyleSelectView {
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
using DrawProcedure = void(HVCanvas canvas, int32_t width, int32_t height, const HVLineStyle* style, int32_t value);
// The record is copied. Without a procedure the host draws the style.
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1010, addLineStyle,
               void(HVView view, const HVLineStyle* style, DrawProcedure* draw));
// The entry for no line stays.
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1013, clearLineStyleList, void(HVView view));
// Null without "mixed" is the entry for no line.
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1020, setLineStyle,
               void(HVView view, const HVLineStyle* style, bool mixed, bool flag));
using ExecuteProcedure = void(const HVLineStyle* style, void* clientData);  // as it was added; null for no line
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1022, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1030, setHasNoLine, void(HVView view, bool on));
HOST_OPERATION(gHVLineStyleSelectViewFTab, 1031, setNoLineText, void(HVView view, HSText text));
}  // namespace HVLineStyleSelectView

// The list of weights is in order, and has 1, 2 and 3 points at first.
inline HFT gHVLineWeightSelectViewFTab = nullptr;
namespace HVLineWeightSelectView {
HOST_OPERATION(gHVLineWeightSelectViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
// A weight that is there already gets the new label.
HOST_OPERATION(gHVLineWeightSelectViewFTab, 1010, addLineWeight, void(HVView view, HSFixed weight, HSText label));
HOST_OPERATION(gHVLineWeightSelectViewFTab, 1020, setLineWeight,
               void(HVView view, HSFixed weight, bool mixed, bool flag));
using ExecuteProcedure = void(HSFixed weight, void* clientData);
HOST_OPERATION(gHVLineWeightSelectViewFTab, 1022, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
}  // namespace HVLineWeightSelectView

// Opacities run from 0 to 1.
inline HFT gHVTransparencySelectViewFTab = nullptr;
namespace HVTransparencySelectView {
HOST_OPERATION(gHVTransparencySelectViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVTransparencySelectViewFTab, 1001, setTransparency, void(HVView view, double opacity, bool mixed));
using ExecuteProcedure = void(float opacity, void* clientData);
HOST_OPERATION(gHVTransparencySelectViewFTab, 1003, setExecuteProc,
               void(HVView view, ExecuteProcedure* procedure, void* clientData));
}  // namespace HVTransparencySelectView

// A flat button with an icon, a label or both. With a menu it opens that; with a menu and a procedure it is split in
// two. The compute procedures are asked when it shows, and after HVBaseView::invalidateRect.
inline HFT gHVPropertyButtonViewFTab = nullptr;
namespace HVPropertyButtonView {
HOST_OPERATION(gHVPropertyButtonViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1010, setLabel, void(HVView view, HSText text, bool shown, int32_t priority));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1011, setTextAttributes,
               void(HVView view, const char* label, bool shown, int32_t priority));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1012, setHelpText, void(HVView view, const char* text));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1013, setIcon, void(HVView view, HVIconBundle icon));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1020, setExecuteProc,
               void(HVView view, HVViewProcedure* procedure, void* clientData));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1021, setComputeEnabledProc,
               void(HVView view, HavrView::ConditionProcedure* procedure, void* clientData));
using IconProcedure = HVIconBundle(void* clientData);
HOST_OPERATION(gHVPropertyButtonViewFTab, 1022, setComputeIconProc,
               void(HVView view, IconProcedure* procedure, void* clientData));
// The button takes a reference of its own.
HOST_OPERATION(gHVPropertyButtonViewFTab, 1030, setMenu, void(HVView view, HVMenu menu));
HOST_OPERATION(gHVPropertyButtonViewFTab, 1041, setShouldMark, void(HVView view, bool on));
}  // namespace HVPropertyButtonView

namespace HavrViewUserInterface {
using MenuItemDrawProcedure = void(HVCanvas canvas, const PDColorValue* textColor, int32_t width, int32_t height,
                                   void* clientData);
using MenuItemMeasureProcedure = void(HVCanvas canvas, int32_t* width, int32_t* height, void* clientData);
// The drawing takes the place of icon and title; the title stays its accessible name. The host draws the mark.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1160, setMenuItemDrawing,
               void(HVMenuItem item, MenuItemDrawProcedure* draw, MenuItemMeasureProcedure* measure, void* clientData));
}  // namespace HavrViewUserInterface
