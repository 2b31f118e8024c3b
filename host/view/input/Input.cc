#include "host/view/input/Input.h"

#include <gdk/gdkkeysyms.h>
#include <gtk/gtk.h>

#include <deque>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/view/Screen.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/PageArea.h"

namespace viewer {
namespace {

constexpr gulong kRest = 4000;  // microseconds

struct State {
  std::deque<HavrViewUserInterface::HVMouseEvent> mouse;  // since the click began
  std::vector<GdkEvent*> postponed;
  bool escapePressed = false;
  int clicks = 0;
};
State& state() {
  static State& instance = *new State;
  return instance;
}

void bringBackPostponed() {
  for (GdkEvent* event : std::exchange(state().postponed, {})) {
    gdk_event_put(event);
    gdk_event_free(event);
  }
}

// For after the loop that takes in events: the main loop is reached only then.
void postpone(GdkEvent* event) {
  if (state().postponed.empty())
    g_idle_add(
        [](gpointer) -> gboolean {
          bringBackPostponed();
          return G_SOURCE_REMOVE;
        },
        nullptr);
  state().postponed.push_back(gdk_event_copy(event));
}

void takeIn(GdkEvent* event) {
  using enum HavrViewUserInterface::HVMouseEvent;
  const bool isForPage = event->any.window && PageArea::isPageWindow(event->any.window);
  switch (event->type) {
    case GDK_BUTTON_PRESS:
      if (isForPage)
        state().mouse.push_back(event->button.button == 3 ? kContextPress : kMousePress);
      else
        postpone(event);
      break;
    case GDK_BUTTON_RELEASE:
      if (isForPage) state().mouse.push_back(kMouseRelease);
      gtk_main_do_event(event);
      break;
    case GDK_2BUTTON_PRESS:
    case GDK_3BUTTON_PRESS:
      break;
    case GDK_KEY_PRESS:
      if (event->key.keyval == GDK_KEY_Escape)
        state().escapePressed = true;
      else
        postpone(event);
      break;
    case GDK_KEY_RELEASE:
    case GDK_DELETE:
    case GDK_SCROLL:
      postpone(event);
      break;
    default:
      gtk_main_do_event(event);
  }
}

}  // namespace

ClickScope::ClickScope() {
  if (state().clicks++) return;
  state().mouse.clear();
  state().escapePressed = false;
}
ClickScope::~ClickScope() { --state().clicks; }

void takeInEvents() {
  if (!hasScreen()) return;
  bool isIdle = true;
  while (gdk_events_pending())
    if (GdkEvent* event = gdk_event_get()) {
      takeIn(event);
      gdk_event_free(event);
      isIdle = false;
    }
  PageArea::takeInPictures();
  gdk_window_process_all_updates();
  gdk_flush();
  if (isIdle) gInsteadOfRest ? gInsteadOfRest() : g_usleep(kRest);
}

bool isMouseButtonHeld() {
  if (!hasScreen()) return false;
  takeInEvents();
  GdkModifierType mask;
  gdk_display_get_pointer(gdk_display_get_default(), nullptr, nullptr, nullptr, &mask);
  return mask & (GDK_BUTTON1_MASK | GDK_BUTTON2_MASK | GDK_BUTTON3_MASK);
}

uint16_t modifiersOf(guint mask) {
  return uint16_t((mask & GDK_SHIFT_MASK ? kShiftKey : 0) | (mask & GDK_CONTROL_MASK ? kControlKey : 0) |
                  (mask & GDK_LOCK_MASK ? kCapsLock : 0) | (mask & GDK_MOD1_MASK ? kAltKey : 0));
}

uint16_t modifierKeysNow() {
  if (!hasScreen()) return 0;
  GdkModifierType mask;
  gdk_display_get_pointer(gdk_display_get_default(), nullptr, nullptr, nullptr, &mask);
  return modifiersOf(mask);
}

uint16_t keyCodeOf(const GdkEventKey& event) {
  switch (event.keyval) {
    case GDK_KEY_BackSpace:
      return kBackspaceKey;
    case GDK_KEY_Tab:
    case GDK_KEY_ISO_Left_Tab:
      return kTabKey;
    case GDK_KEY_Return:
      return kReturnKey;
    case GDK_KEY_KP_Enter:
      return kEnterKey;
    case GDK_KEY_Home:
    case GDK_KEY_KP_Home:
      return kHomeKey;
    case GDK_KEY_End:
    case GDK_KEY_KP_End:
      return kEndKey;
    case GDK_KEY_Page_Up:
    case GDK_KEY_KP_Page_Up:
      return kPageUpKey;
    case GDK_KEY_Page_Down:
    case GDK_KEY_KP_Page_Down:
      return kPageDownKey;
    case GDK_KEY_Escape:
      return kEscapeKey;
    case GDK_KEY_Left:
    case GDK_KEY_KP_Left:
      return kLeftKey;
    case GDK_KEY_Right:
    case GDK_KEY_KP_Right:
      return kRightKey;
    case GDK_KEY_Up:
    case GDK_KEY_KP_Up:
      return kUpKey;
    case GDK_KEY_Down:
    case GDK_KEY_KP_Down:
      return kDownKey;
    case GDK_KEY_Delete:
    case GDK_KEY_KP_Delete:
      return kDeleteKey;
    default:
      return uint16_t(gdk_keyval_to_unicode(event.keyval));
  }
}

void provideInput() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::modifierKeys, [] { return int32_t(modifierKeysNow()); }>();
  view.provide<HavrView::mouseButtonHeld, &isMouseButtonHeld>();
  view.provide<HavrView::cancelRequested, [](int32_t mode) {
    takeInEvents();
    const bool requested = state().escapePressed;
    if (mode == 1) state().escapePressed = false;
    return requested;
  }>();
  view.provide<HavrView::cancelProcedure, [](void** clientData) -> HavrView::CancelProcedure* {
    if (clientData) *clientData = nullptr;
    return [](void*) { return HavrView::cancelRequested(0); };
  }>();
  view.provide<HavrView::isDeletionKey,
               [](uint16_t key, uint16_t) { return key == kBackspaceKey || key == kDeleteKey; }>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::nextMouseEvent, [](HVPageView) {
    takeInEvents();
    auto& events = state().mouse;
    if (events.empty()) return HavrViewUserInterface::kNoMouseEvent;
    const HavrViewUserInterface::HVMouseEvent first = events.front();
    events.pop_front();
    return first;
  }>();
  interface.provide<HavrViewUserInterface::doubleClickLimits, [](int32_t* distance, int32_t* time) {
    gint pixels = 5, milliseconds = 400;
    if (hasScreen())
      g_object_get(gtk_settings_get_default(), "gtk-double-click-distance", &pixels, "gtk-double-click-time",
                   &milliseconds, nullptr);
    *distance = pixels;
    *time = milliseconds;
  }>();
}

}  // namespace viewer
