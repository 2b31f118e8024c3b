// The operations that every view has: on its place, its state, its events, the keyboard.
#include <algorithm>

#include "host/core/HostStart.h"
#include "host/dialogs/views/HoldingViews.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/widgets/Box.h"
#include "host/widgets/Views.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Label.h"
#include "host/widgets/controls/PictureArea.h"
#include "host/widgets/controls/Ranges.h"
#include "host/widgets/controls/TextField.h"

// What the plug-in's handle of a width group points to. newWidthGroup allocates it and
// destroyWidthGroup frees it.
struct HVWidthGroupRec {
  std::shared_ptr<viewer::WidthGroup> group = std::make_shared<viewer::WidthGroup>();
};

namespace viewer {
namespace {

// --- Events

struct EventProcedures {
  // Plug-ins unregister by kind, procedure and client data, while the widget wants the number it
  // gave out. Each entry ties the two together.
  struct One {
    int32_t kind;
    Callback<HVViewEventProcedure> callback;
    int registration;
  };
  std::vector<One> all;
};

void registerEvent(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData) {
  if (kind != kViewDies && kind != kViewResized && kind != kViewActivated) raise(kErrorBadParameter, "no such event");
  // kViewActivated is the kind left over after the check above, and it listens to Changed.
  const WidgetEvent event = kind == kViewDies      ? WidgetEvent::Dying
                            : kind == kViewResized ? WidgetEvent::Resized
                                                   : WidgetEvent::Changed;
  const Callback<HVViewEventProcedure> callback{procedure, clientData};
  Widget& widget = widgetOf(view);
  // The listener has its own copies of the kind and the callback, so it does not depend on the
  // entry stored below.
  const int registration = widget.on(event, [=](Widget& source) { callback.call(kind, viewOf(source)); });
  widget.attached<EventProcedures>().all.push_back({kind, callback, registration});
}

// Takes away the first entry that matches in all three values, so a procedure that was registered
// twice needs two calls. A view that is no longer found, or an unknown registration, is passed
// over without an error.
void unregisterEvent(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData) {
  Widget* const widget = findWidget(view);
  if (!widget) return;
  auto& all = widget->attached<EventProcedures>().all;
  const auto found = std::ranges::find_if(all, [&](const EventProcedures::One& one) {
    return one.kind == kind && one.callback == Callback<HVViewEventProcedure>{procedure, clientData};
  });
  if (found == all.end()) return;
  // Must come before the erasing, which makes the iterator invalid.
  widget->off(found->registration);
  all.erase(found);
}

bool forwardClick(HVView view) {
  Click* const click = currentClick();
  // The single equals sign is an assignment: if a click is being handled and the view has a
  // parent, the click is marked as forwarded and the answer is true. Otherwise nothing is marked.
  return click && widgetOf(view).parent() && (click->isForwarded = true);
}

// --- Place

HVRect clientRect(HVView view) {
  // Moves the frame to the view's own origin: {10, 20, 110, 70} becomes {0, 0, 100, 50}.
  const HVRect frame = widgetOf(view).frame();
  return {0, 0, frame.right - frame.left, frame.bottom - frame.top};
}

// A view scrolls if it is a ScrollView or lies directly in one. Ancestors further up are not
// asked, and the answer is null if neither holds.
ScrollView* scrollerOf(Widget& widget) {
  auto* const own = dynamic_cast<ScrollView*>(&widget);
  return own ? own : dynamic_cast<ScrollView*>(widget.parent());
}

ScrollView& requiredScroller(HVView view) {
  ScrollView* const scroller = scrollerOf(widgetOf(view));
  if (!scroller) raise(kErrorBadParameter, "this view does not scroll");
  return *scroller;
}

// The part of the view that its scrolling parent shows, or the whole view if the parent does not
// scroll.
HVRect aperture(HVView view) {
  auto* const scroller = dynamic_cast<ScrollView*>(widgetOf(view).parent());
  return scroller ? scroller->shownPart() : clientRect(view);
}

// Changes the point in place, from the view's coordinates to those of the screen. A view without a
// realized widget has no position yet, and the point stays as it was.
void toScreenPoint(HVView view, int32_t* x, int32_t* y) {
  GtkWidget* const shown = widgetOf(view).gtkIfMade();
  if (!shown || !gtk_widget_get_realized(shown)) return;
  int left = 0, top = 0;
  // An allocation is relative to the parent's GDK window, so the sum starts from the origin of
  // that window. With the origin at (300, 200) and the allocation at (10, 5), the point (1, 1)
  // becomes (311, 206).
  gdk_window_get_origin(gtk_widget_get_parent_window(shown), &left, &top);
  *x += left + shown->allocation.x;
  *y += top + shown->allocation.y;
}

void invalidate(HVView view, const HVRect*) {
  if (auto* own = dynamic_cast<OwnViewClass*>(&widgetOf(view))) own->askAgain();
  // The handle is looked up once more, in the way that can answer null, in case askAgain has ended
  // the view. The rectangle is not used: the whole view is redrawn.
  if (Widget* const widget = findWidget(view)) widget->redraw();
}

// --- The tree

HVView findById(HVView view, uint32_t id) {
  Widget& root = widgetOf(view);
  // The view itself is passed over, so it is not found by its own id.
  return handleOf<HVView>(root.search([&](Widget& one) { return &one != &root && one.id == id; }));
}

void enumerate(HVView view, HVBaseView::Visitor* visit, void* clientData) {
  Widget& root = widgetOf(view);
  // A visitor that returns false ends the walk, as the negation makes this a hit for the search.
  // For the root the first condition fails, so the visitor is not called with it.
  root.search(
      [&](Widget& one) { return &one != &root && !visit(handleOf<HVView>(one.parent()), viewOf(one), clientData); });
}

template <class Class>
bool isA(const Widget& widget) {
  return dynamic_cast<const Class*>(&widget);
}

const char* typeOf(const Widget& widget) {
  if (const auto* own = dynamic_cast<const OwnViewClass*>(&widget)) return own->viewType();
  if (const auto* field = dynamic_cast<const TextField*>(&widget))
    return field->kind() == TextField::Kind::Combo ? "HVComboBox" : "HVTextEdit";
  // The casts accept subclasses too and the first match wins. A new class therefore has to stand
  // above its base, or it would be reported under the name of the base.
  constexpr std::pair<bool (*)(const Widget&), const char*> kTypes[] = {
      // subclasses first
      {&isA<RadioButton>, "HVRadioButton"},   {&isA<CheckBox>, "HVCheckBox"},
      {&isA<Button>, "HVPlatformPushButton"}, {&isA<PopupList>, "HVPopupButton"},
      {&isA<ListBox>, "HVListView"},          {&isA<Label>, "HVStaticText"},
      {&isA<PictureArea>, "HVStaticIcon"},    {&isA<Slider>, "HVSlider"},
      {&isA<ProgressBar>, "HVProgressBar"},   {&isA<Gap>, "HVGap"}};
  for (const auto& [matches, name] : kTypes)
    if (matches(widget)) return name;
  return "HVContainer";
}

// --- Keyboard

// Gives the keyboard to the view, or to the first or last one below it that takes it.
void giveFocus(HVFocusReason reason, HVView view) {
  Widget* found = nullptr;
  widgetOf(view).search([&](Widget& one) {
    if (one.canTakeFocus()) found = &one;
    // With Shift+Tab this is false throughout, so the walk goes on to the end and the last match
    // remains; for other reasons it stops at the first. Among fields A, B and C, Shift+Tab leads
    // to C and Tab to A. If none takes the keyboard, the focus stays where it is.
    return found && reason != kFocusByShiftTab;
  });
  if (found) found->focus();
}

bool descendantHasFocus(HVView view) { return std::ranges::any_of(widgetOf(view).children(), &Widget::hasFocus); }

void provideWidthGroups(HostTable& table) {
  using namespace HavrViewUserInterface;
  table.provide<newWidthGroup, [] { return new HVWidthGroupRec; }>();
  table
      .provide<addToWidthGroup, [](HVWidthGroup group, HVView view) { widgetOf(view).joinWidthGroup(group->group); }>();
  table.provide<destroyWidthGroup, [](HVWidthGroup group) {
    // Frees the record on every way out. A null group is allowed and does nothing.
    const std::unique_ptr<HVWidthGroupRec> owned(group);
    if (!owned) return;
    // Runs over a copy, since leaving the group may change the list of members. The members are
    // handles and not pointers, so those whose widget no longer exists are skipped.
    for (WidgetHandle member : std::vector(owned->group->members))
      if (Widget* const widget = Widget::find(member)) widget->joinWidthGroup(nullptr);
  }>();
}

}  // namespace

void provideBaseViews() {
  HostTable& table = *gHVBaseViewFTab;
  table.provide<HVBaseView::getSize, [](HVView view, int32_t* width, int32_t* height) {
    // The rectangle starts at 0, so its right and bottom are the width and the height.
    const HVRect own = clientRect(view);
    tell(width, own.right);
    tell(height, own.bottom);
  }>();
  table.provide<HVBaseView::getClientRect, &clientRect>();
  table.provide<HVBaseView::getParentRect, [](HVView view) { return widgetOf(view).frame(); }>();
  table.provide<HVBaseView::getAperture, &aperture>();
  table.provide<HVBaseView::toScreenPoint, &toScreenPoint>();
  table.provide<HVBaseView::invalidateRect, &invalidate>();
  table.provide<HVBaseView::scrollTo,
                [](HVView view, int32_t x, int32_t y) { requiredScroller(view).scrollTo(x, y); }>();
  table.provide<HVBaseView::destroyView, [](HVView view) { widgetOf(view).destroy(); }>();
  table.provide<HVBaseView::findViewById, &findById>();
  table.provide<HVBaseView::enumerateViews, &enumerate>();
  table.provide<HVBaseView::getViewType, [](HVView view) { return atom(typeOf(widgetOf(view))); }>();

  table.provide<HVBaseView::showView, [](HVView view, bool on) { widgetOf(view).show(on); }>();
  table.provide<HVBaseView::isVisible, [](HVView view) { return widgetOf(view).isVisible(); }>();
  table.provide<HVBaseView::enableView, [](HVView view, bool on) { widgetOf(view).enable(on); }>();
  table.provide<HVBaseView::setText, &setViewText>();
  table.provide<HVBaseView::getText, &getViewText>();

  // One function serves both buttons, because it marks whichever click is being handled at the
  // moment.
  table.provide<HVBaseView::forwardClickToParent, &forwardClick>();
  table.provide<HVBaseView::forwardRightClickToParent, &forwardClick>();
  table.provide<HVBaseView::registerTreeEvent, &registerEvent>();
  table.provide<HVBaseView::unregisterTreeEvent, &unregisterEvent>();

  table.provide<HVBaseView::setFocus, &giveFocus>();
  // A container does not count as having the keyboard when one of its children has it, so the
  // children are asked as well.
  table.provide<HVBaseView::hasFocus,
                [](HVView view) { return widgetOf(view).hasFocus() && !descendantHasFocus(view); }>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  // Both tables share the same functions and the same entries on the widget, so what was
  // registered through one can be unregistered through the other.
  interface.provide<HavrViewUserInterface::registerViewEvent, &registerEvent>();
  interface.provide<HavrViewUserInterface::unregisterViewEvent, &unregisterEvent>();
  interface.provide<HavrViewUserInterface::idOfView, [](HVView view) { return widgetOf(view).id; }>();
  provideWidthGroups(interface);
}

}  // namespace viewer
