/*
 * Connects procedures of plug-ins to the events of a widget. Ordinary events become listeners of
 * the widget, while procedures for kUITDraw are kept in a record attached to it, which
 * sendDrawEvent runs through. A PictureArea gets a painter that calls sendDrawEvent; for other
 * widgets someone else has to call it. The number from registerToolkitEvent is what
 * unregisterToolkitEvent needs.
 */
#include "host/dialogs/suites/ToolkitEvents.h"

#include "host/view/page/Canvases.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

// Drawing procedures have negative registrations, those of the widget's own events are positive.
struct DrawProcedures {
  // Numbers count down from -1, so the descending order runs procedures in the order of their
  // registration.
  std::map<int32_t, std::pair<UITEventProcedure*, void*>, std::greater<>> registered;
  int32_t last = 0;
};

WidgetEvent eventOf(const Widget& item, UITEventNumber number) {
  switch (number) {
    case kUITClicked:
      return item.takesFocus() ? WidgetEvent::Changed : WidgetEvent::Click;
    case kUITPointerIn:
      return WidgetEvent::PointerIn;
    case kUITPointerOut:
      return WidgetEvent::PointerOut;
    case kUITDeleted:
      return WidgetEvent::Dying;
    default:
      raise(kErrorBadParameter, "there is no such event");
  }
}

}  // namespace

int32_t registerToolkitEvent(Widget& item, UITEventNumber number, UITEventProcedure* procedure, void* clientData) {
  if (!procedure) raise(kErrorBadParameter, "an event needs a procedure");
  if (number != kUITDraw)
    return item.on(eventOf(item, number), [=](Widget&) {
      const UITEventRec event{clientData};
      procedure(&event);
    });
  // A second registration sets the same painter again, which does no harm: it looks the procedures
  // up at each painting.
  if (auto* picture = dynamic_cast<PictureArea*>(&item))
    picture->setPainter([picture](cairo_t* cairo, int width, int height) {
      sendDrawEvent(*picture, cairo, {0, 0, width, height});
    });
  DrawProcedures& procedures = item.attached<DrawProcedures>();
  procedures.registered[--procedures.last] = {procedure, clientData};
  return procedures.last;
}

void unregisterToolkitEvent(Widget& item, int32_t registration) {
  item.off(registration);
  item.attached<DrawProcedures>().registered.erase(registration);
}

void sendDrawEvent(Widget& item, cairo_t* cairo, const HVRect& rectangle, int32_t entryId) {
  // Keeps the widget in memory if a procedure destroys it.
  const auto alive = item.shared_from_this();
  const auto& registered = item.attached<DrawProcedures>().registered;
  UITPortRec port{cairo};
  // Runs over a copy, because a procedure may register or unregister others while it draws. One
  // removed meanwhile is skipped by the check against the live map, and one added waits for the
  // next drawing.
  for (const auto& [registration, call] : std::map(registered)) {
    const UITEventRec event{call.second, &port, rectangle, entryId};
    if (registered.contains(registration) && !item.isDying())
      shielded([&, procedure = call.first] { procedure(&event); });
  }
}

}  // namespace viewer
