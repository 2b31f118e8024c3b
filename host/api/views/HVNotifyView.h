// A panel that floats over the pages of a document's window, with an announcement. It starts hidden, and dies with the
// window or when that shows another document. Its texts wrap; on its colour the ink of icons is white.
#pragma once

#include "host/api/views/HVView.h"

inline HFT gHVNotifyViewFTab = nullptr;
namespace HVNotifyView {
// Answers null for a window without pages.
inline constexpr HostOperation<&gHVNotifyViewFTab, 0,
                               HVView(HVWindow window, const PDColorValue* background, int32_t option)>
    create{"create"};
// Sets the container that the panel shows, and destroys with itself.
inline constexpr HostOperation<&gHVNotifyViewFTab, 1, void(HVView view, HVView container)> setContainerView{
    "setContainerView"};
inline constexpr HostOperation<&gHVNotifyViewFTab, 2, void(HVView view, float opacity)> setAlpha{"setAlpha"};
// The procedure gets the clicks that no child takes. Return and Space click, too.
using ClickProcedure = bool(HVView view, int32_t clicks, uint32_t modifiers, void* clientData);
inline constexpr HostOperation<&gHVNotifyViewFTab, 3, void(HVView view, ClickProcedure* procedure, void* clientData)>
    setClickProc{"setClickProc"};
inline constexpr HostOperation<&gHVNotifyViewFTab, 4, void(HVView view, ClickProcedure* procedure, void* clientData)>
    setRightClickProc{"setRightClickProc"};
}  // namespace HVNotifyView
