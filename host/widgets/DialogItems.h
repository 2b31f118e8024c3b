// The items of dialogs, and the way that the user's changes take from an item to whoever holds it.
#pragma once

#include "host/api/dialogs/TDMTypes.h"
#include "host/widgets/Window.h"

struct TDMNotifierRec {
  const char* type;
  TDMItem item;
};

struct TDMTrackerRec {
  int32_t virtualKey;
  int32_t keyCode;
};

namespace viewer {

// The procedures that a plug-in has installed on a dialog or an item.
template <class Handle>
struct Procedures {
  bool (*track)(Handle, TDMTracker) = nullptr;
  void (*notify)(Handle, TDMNotifier) = nullptr;
  void (*destroy)(Handle) = nullptr;
  void* userData = nullptr;
  bool watchesDeath = false;

  static Procedures& of(Widget& widget) { return widget.attached<Procedures>(); }
  static Procedures& of(Handle handle) { return of(widgetOf(handle)); }

  static void setDestroy(Handle handle, void (*procedure)(Handle)) {
    of(handle).destroy = procedure;
    if (std::exchange(of(handle).watchesDeath, true)) return;
    widgetOf(handle).on(WidgetEvent::Dying, [handle](Widget& widget) {
      if (const auto destroy = of(widget).destroy) destroy(handle);
    });
  }
};

// The user's changes of the items below the holder become notifiers. Each goes to the item's own procedure first, and
// comes here when there is none or it passes it on.
using ItemListener = std::function<void(Widget& item, TDMNotifier notifier)>;
void hearItems(Widget& holder, ItemListener listener);
void passToHolder(Widget& item, TDMNotifier notifier);

// Shows a dialog inside another window: its items move into the holder, and the dialog goes. Answers their root, which
// has no margins.
Widget& moveContents(TDMDialog dialog, Widget& holder);

}  // namespace viewer
