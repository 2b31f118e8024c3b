// Helpers that the tables of all classes of view share.
#pragma once

#include <utility>

#include "host/api/views/HVView.h"
#include "host/core/Callback.h"
#include "host/core/Texts.h"
#include "host/widgets/Theme.h"
#include "host/widgets/Widget.h"

namespace viewer {

// The settings that a container gives to the children that are made in it from now on.
struct NextChildren {
  Edges offsets;
  Align horizontal = Align::Inherit, vertical = Align::Inherit;
  bool areIgnored = false;
};

// The ink of a root whose icons do not stand on a colour of the theme.
struct IconInk {
  std::optional<GdkColor> color;
};

// Gives a new child what its parent has for it.
void placeAsNextChild(Widget& child);

// Makes a new view as the last child of the parent, which may be null.
template <class Class, class... Arguments>
Class& makeView(HVView parent, uint32_t id, Arguments&&... arguments) {
  Class& view = Widget::make<Class>(parent ? &widgetOf(parent) : nullptr, std::forward<Arguments>(arguments)...);
  view.id = id;
  placeAsNextChild(view);
  return view;
}

inline HVView viewOf(const Widget& widget) { return handleOf<HVView>(&widget); }

template <class Class, class... Arguments>
HVView newView(HVView parent, uint32_t id, Arguments&&... arguments) {
  return viewOf(makeView<Class>(parent, id, std::forward<Arguments>(arguments)...));
}

// A view that has a name for its class, or asks a plug-in how it looks.
class OwnViewClass {
 public:
  virtual ~OwnViewClass() = default;
  virtual const char* viewType() const = 0;
  virtual void askAgain() {}  // for HVBaseView::invalidateRect
};

// While that view shows, askAgain() also runs whenever menus and toolbars are brought up to date.
void followInterface(Widget& view);

// The one listener that a plug-in's procedure has on a view: setting it again replaces it. Slot names the procedure.
template <class Slot>
void replaceListener(Widget& widget, WidgetEvent event, Widget::Listener listener) {
  struct Registration {
    int number = 0;
  };
  int& number = widget.attached<Registration>().number;
  widget.off(number);
  number = listener ? widget.on(event, std::move(listener)) : 0;
}

// A procedure (view, client data) whose two halves are set by two operations.
template <WidgetEvent Event>
struct ViewProcedure : Callback<HVViewProcedure> {
  static void setProcedure(HVView view, HVViewProcedure* procedure) {
    Widget& widget = widgetOf(view);
    widget.attached<ViewProcedure>().procedure = procedure;
    const Widget::Listener call = [](Widget& source) { source.attached<ViewProcedure>().run(viewOf(source)); };
    replaceListener<ViewProcedure>(widget, Event, procedure ? call : nullptr);
  }
  static void setData(HVView view, void* clientData) {
    widgetOf(view).attached<ViewProcedure>().clientData = clientData;
  }
};

void setViewText(HVView view, HSText text);
void getViewText(HVView view, HSText text);
Color colorOfBrush(HVBrush brush);

template <class Value>
void tell(Value* place, Value value) {
  if (place) *place = value;
}

// Calls Work(widget) once after the present call-back, however often it is asked for, unless the widget is gone then.
using WidgetWork = void(void* packedHandle);
void deferWork(Widget& widget, WidgetWork* work);
Widget* unpackedWidget(void* packedHandle);
template <void (*Work)(Widget&)>
void soon(Widget& widget) {
  struct Pending {
    bool isSet = false;
  };
  if (std::exchange(widget.attached<Pending>().isSet, true)) return;
  deferWork(widget, [](void* handle) {
    if (Widget* const found = unpackedWidget(handle)) {
      const auto alive = found->shared_from_this();
      found->attached<Pending>().isSet = false;
      Work(*found);
    }
  });
}

}  // namespace viewer
