// Plug-ins that draw dialogs and items themselves.
#pragma once

#include "host/api/dialogs/TDMTypes.h"
#include "host/widgets/Widget.h"

namespace viewer {

// The procedure draws the widget from now on; null gives that back to the widget.
void drawWith(Widget& widget, std::function<void(TDMDrawer)> procedure);
// Called inside such a procedure, this lets the widget draw itself.
void drawAsUsual();

template <class Handle>
void setDrawProcedure(Handle handle, void (*procedure)(Handle, TDMDrawer)) {
  drawWith(widgetOf(handle), procedure ? std::bind_front(procedure, handle) : std::function<void(TDMDrawer)>());
}

}  // namespace viewer
