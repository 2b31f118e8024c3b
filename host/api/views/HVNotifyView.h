// A panel that floats over the pages of a document's window, with an announcement. It starts hidden, and dies with the
// window or when that shows another document. Its texts wrap; on its colour the ink of icons is white.
#pragma once

#include "host/api/views/HVView.h"

inline HFT gHVNotifyViewFTab = nullptr;
namespace HVNotifyView {
// Answers null for a window without pages.
HOST_OPERATION(gHVNotifyViewFTab, 0, create, HVView(HVWindow window, const PDColorValue* background, int32_t option));
// Sets the container that the panel shows, and destroys with itself.
HOST_OPERATION(gHVNotifyViewFTab, 1, setContainerView, void(HVView view, HVView container));
HOST_OPERATION(gHVNotifyViewFTab, 2, setAlpha, void(HVView view, float opacity));
// The procedure gets the clicks that no child takes. Return and Space click, too.
using ClickProcedure = bool(HVView view, int32_t clicks, uint32_t modifiers, void* clientData);
HOST_OPERATION(gHVNotifyViewFTab, 3, setClickProc, void(HVView view, ClickProcedure* procedure, void* clientData));
HOST_OPERATION(gHVNotifyViewFTab, 4, setRightClickProc, void(HVView view, ClickProcedure* procedure, void* clientData));
}  // namespace HVNotifyView
