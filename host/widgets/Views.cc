/*
 * Backs the tables of view classes with shared helpers: placing new children, passing texts,
 * turning brushes into colours, and putting work off. It also keeps a list of views that are asked
 * again when the interface changes. Views enter through followInterface(), and those that are gone
 * drop out at the next change.
 */
#include "host/widgets/Views.h"

#include <bit>

#include "host/api/views/CanvasBrushes.h"
#include "host/core/IdleCalls.h"
#include "host/core/InterfaceState.h"

namespace viewer {

namespace {

// On the heap and never deleted, so it outlasts the destructors of other static objects.
std::vector<WidgetPtr<>>& followers() {
  static auto& all = *new std::vector<WidgetPtr<>>;
  return all;
}

void askFollowersAgain() {
  std::erase_if(followers(), [](const WidgetPtr<>& view) { return !view; });
  // Goes through a copy, since askAgain() may add followers. A follower has to be an OwnViewClass,
  // or the cast throws.
  for (const WidgetPtr<>& view : std::vector(followers()))
    if (view && view->gtkIfMade() && gtk_widget_get_mapped(view->gtk())) dynamic_cast<OwnViewClass&>(*view).askAgain();
}

}  // namespace

void followInterface(Widget& view) {
  [[maybe_unused]] static const bool listens = (whenInterfaceChanges(&askFollowersAgain), true);
  if (!std::ranges::count(followers(), &view, &WidgetPtr<>::get)) followers().push_back(&view);
}

void placeAsNextChild(Widget& child) {
  if (!child.parent()) return;
  const NextChildren& next = child.parent()->attached<NextChildren>();
  Placement& placement = child.place();
  placement.margins = next.offsets;
  placement.isIgnored = next.areIgnored;
  // Inherit leaves the alignment that the child has already.
  if (next.horizontal != Align::Inherit) placement.horizontal = next.horizontal;
  if (next.vertical != Align::Inherit) placement.vertical = next.vertical;
}

void setViewText(HVView view, HSText text) { widgetOf(view).setText(utf8Of(text)); }
void getViewText(HVView view, HSText text) { setText(text, widgetOf(view).text()); }

Color colorOfBrush(HVBrush brush) {
  if (brush == kBrushSelection) return ThemeColor::Selection;
  if (brush == kBrushPaper) return GdkColor{0, 0xFFFF, 0xFFFF, 0xFFFF};
  switch (brush) {
    case kBrushFrame:
      return ThemeColor::Frame;
    case kBrushStripe:
      return ThemeColor::Stripe;
    case kBrushList:
      return ThemeColor::Base;
    default:
      return ThemeColor::Window;
  }
}

// Passes the handle, not the address: if the widget is gone by then, unpackedWidget() finds
// nothing.
void deferWork(Widget& widget, WidgetWork* work) { callDeferred(work, std::bit_cast<void*>(widget.handle())); }
Widget* unpackedWidget(void* packedHandle) { return Widget::find(std::bit_cast<WidgetHandle>(packedHandle)); }

}  // namespace viewer
