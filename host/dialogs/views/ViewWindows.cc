/*
 * Gives plug-ins handles to windows and fills the table entries that create, place, show and close
 * them. A handle is the address of the ViewWindow record attached to a Window, and liveWindows()
 * maps it back, so windowBehind can refuse handles that are unknown or gone. handleOfWindow enters
 * a window there and listens for its death, upon which forget saves its place, tells the listeners
 * and withdraws the handle. Windows with a name have their bounds written to the preferences when
 * they are hidden, closed or forgotten while open.
 */
#include "host/dialogs/views/ViewWindows.h"

#include <algorithm>
#include <map>

#include "host/api/views/WindowPlacing.h"
#include "host/core/cabinets/Preferences.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Views.h"

namespace viewer {
namespace {

constexpr const char* kPlacesSection = "Window";
constexpr std::pair<const char*, int32_t HVRect::*> kSides[] = {
    {"left", &HVRect::left}, {"top", &HVRect::top}, {"right", &HVRect::right}, {"bottom", &HVRect::bottom}};

// Deriving from HVWindowRec lets the address of this record serve as the handle. The record is
// attached to its window, so it must not be read once the window is gone.
struct ViewWindow : HVWindowRec {
  using Listener = std::pair<int32_t, Callback<HVWindowEventProcedure>>;

  HVWindowHandler handler;
  std::vector<Listener> listeners;
  std::string name;  // under which its place is kept
  // Set for a handle around an existing dialog; destroy then closes that window instead of
  // destroying it.
  bool belongsToDialog = false;
};

// The map is allocated once and never deleted, so no static destructor can take it away from a
// late caller.
std::map<HVWindow, WidgetPtr<Window>>& liveWindows() {
  static auto& all = *new std::map<HVWindow, WidgetPtr<Window>>;
  return all;
}

// The handle is looked up before anything is read through it. An entry whose WidgetPtr has become
// null raises just like a missing one.
Window& windowBehind(HVWindow handle) {
  const auto found = liveWindows().find(handle);
  if (found == liveWindows().end() || !found->second)
    raise(kErrorBadParameter, "this is no window of views, or it is gone");
  return *found->second;
}

ViewWindow& recordOf(HVWindow handle) { return windowBehind(handle).attached<ViewWindow>(); }

// Answers false when nobody listens.
bool announce(Window& window, HVWindowEvent kind) {
  // A listener may destroy the window; this reference keeps it, and the record attached to it,
  // until the loop is done.
  const auto alive = window.shared_from_this();
  ViewWindow& record = window.attached<ViewWindow>();
  bool isHeard = false;
  // The loop runs over a copy because listeners may register or unregister while it runs. If A and
  // B listen and A removes B, the copy still holds B, but the count in the live list is 0 and B is
  // skipped. One that is added meanwhile waits for the next event.
  for (const ViewWindow::Listener& listener : std::vector(record.listeners))
    if (listener.first == kind && std::ranges::count(record.listeners, listener)) {
      // This records only that somebody listened; what the listener answers is not looked at.
      isHeard = true;
      listener.second.run(int32_t(kind), HVWindow(&record));
    }
  return isHeard;
}

void keepPlace(Window& window) {
  const std::string& name = window.attached<ViewWindow>().name;
  // A closed window leaves the kept place as it is, so forgetting a window after hiding it does
  // not write twice.
  if (name.empty() || !window.isOpen()) return;
  OwnedCabinet place = newCabinet();
  for (const auto& [key, side] : kSides) place->put(key, window.bounds().*side);
  setPreference(kPlacesSection, name.c_str(), std::move(place));
}

void restorePlace(Window& window, const char* name) {
  // The name is set even if no place is kept yet, so that the first hide can store one.
  window.attached<ViewWindow>().name = name;
  // The pointer is null, and the bounds stay untouched, if the preference is missing or is not a
  // cabinet.
  const auto* const place = std::get_if<OwnedCabinet>(preference(kPlacesSection, name));
  if (!place) return;
  HVRect bounds;
  for (const auto& [key, side] : kSides) bounds.*side = (*place)->valueOr<int32_t>(key, 0);
  window.setBounds(bounds);
}

void hide(HVWindow handle) {
  // The place must be kept before closing, since keepPlace ignores windows that are not open.
  keepPlace(windowBehind(handle));
  windowBehind(handle).close();
}

void close(HVWindow handle) {
  // Returning early for a closed window keeps didClose from being called a second time.
  if (!windowBehind(handle).isOpen()) return;
  // The handler is copied because the record may be reset or gone by the time didClose is called.
  const HVWindowHandler handler = recordOf(handle).handler;
  if (windowBehind(handle).isModal()) windowBehind(handle).endModal(0);
  hide(handle);
  if (handler.didClose) shielded([&] { handler.didClose(handle); });
}

void forget(Window& window) {
  const HVWindow handle = &window.attached<ViewWindow>();
  // destroy calls this directly for a dialog, and the Dying listener may call it again later; the
  // second call finds no handle and stops here.
  if (!liveWindows().contains(handle)) return;
  keepPlace(window);
  // Listeners receive the handle and may use it, so it is erased only after they have run.
  announce(window, kWindowWillBeDestroyed);
  liveWindows().erase(handle);
  window.attached<ViewWindow>() = {};
}

void destroy(HVWindow handle) {
  Window& window = windowBehind(handle);
  if (!recordOf(handle).belongsToDialog) return window.destroy();
  // Listeners called by forget may destroy the dialog, in which case this pointer is null
  // afterwards.
  const WidgetPtr<Window> dialog = &window;
  forget(window);
  if (dialog) dialog->close();
}

// The handler is copied, so the caller's structure need not outlive the call. Null leaves the
// present handler in place.
HVWindow withHandler(Window& window, const HVWindowHandler* handler) {
  const HVWindow handle = handleOfWindow(window);
  if (handler) recordOf(handle).handler = *handler;
  return handle;
}

HVWindow newWindow(HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler, HSExtension) {
  using enum Window::Kind;
  // Any layer other than top level and floating, the modal one included, becomes a Dialog.
  Window& window = Widget::make<Window>(nullptr, layer == kTopLevelLayer   ? TopLevel
                                                 : layer == kFloatingLayer ? Palette
                                                                           : Dialog);
  window.setResizable(flags & kWindowResizable);
  const HVWindow handle = withHandler(window, handler);
  window.whenAskedToClose = [handle] {
    // Once anybody listens for this event, the window stays open unless a listener closes it;
    // close is only the default.
    if (!announce(windowBehind(handle), kWindowAskedToClose)) close(handle);
  };
  window.whenResized = [handle] {
    const HVRect bounds = windowBehind(handle).bounds();
    if (const auto didResize = recordOf(handle).handler.didResize) didResize(handle, &bounds);
  };
  return handle;
}

HVWindow newNamedWindow(const char* name, HVWindowLayer layer, uint32_t flags, const HVWindowHandler* handler,
                        HSExtension owner) {
  const HVWindow handle = newWindow(layer, flags, handler, owner);
  // Modal windows and those without a name keep an empty name, so their place is never stored.
  if (name && layer != kModalLayer) restorePlace(windowBehind(handle), name);
  return handle;
}

HVView mainView(HVWindow handle) {
  const auto& children = windowBehind(handle).children();
  return children.empty() ? HVView{} : viewOf(*children.front());
}

void setMainView(HVWindow handle, HVView view) {
  const HVView before = mainView(handle);
  // Without this return, setting the same view again would destroy it below as the former one.
  if (view == before) return;
  if (view) {
    widgetOf(view).moveTo(&windowBehind(handle));
    widgetOf(view).place().horizontal = widgetOf(view).place().vertical = Align::Fill;
  }
  // The former view was looked up before the new one moved in, as the first child may differ by
  // now. A null view only removes the former one.
  if (before) widgetOf(before).destroy();
}

void setIcon(HVWindow handle, HVIconBundle icon) {
  GtkWindow* const window = windowBehind(handle).gtkWindow();
  if (!window) return;
  GdkPixbuf* const picture = icon ? newIconPicture(icon, kIconNormal) : nullptr;
  gtk_window_set_icon(window, picture);
  // GTK holds its own reference to the icon, so ours is released. Without a bundle, the null
  // picture clears the window's icon.
  if (picture) g_object_unref(picture);
}

bool isMinimized(HVWindow handle) {
  GtkWidget* const window = recordOf(handle).widget;
  // An unrealized widget has no GdkWindow to ask, so it counts as not minimized.
  return window && gtk_widget_get_realized(window) &&
         gdk_window_get_state(gtk_widget_get_window(window)) & GDK_WINDOW_STATE_ICONIFIED;
}

void unregisterEvent(HVWindow handle, int32_t kind, HVWindowEventProcedure* procedure, void* clientData) {
  auto& listeners = recordOf(handle).listeners;
  // Kind, procedure and client data must all match. Only the first match goes, so a listener
  // registered twice must be removed twice.
  const auto found = std::ranges::find(listeners, ViewWindow::Listener{kind, {procedure, clientData}});
  if (found != listeners.end()) listeners.erase(found);
}

// The rectangle is read as well as written: its left and top choose the monitor. With a second
// monitor of 1920 by 1080 at x = 1920, a left of 2000 and top of 100 give 1920, 0, 3840, 1080.
// Without a screen it stays unchanged.
void desktopBounds(HVRect* rect) {
  GdkScreen* const screen = gdk_screen_get_default();
  if (!screen) return;
  GdkRectangle room;
  gdk_screen_get_monitor_geometry(screen, gdk_screen_get_monitor_at_point(screen, rect->left, rect->top), &room);
  *rect = {room.x, room.y, room.x + room.width, room.y + room.height};
}

void beginResizing(HVWindow handle) {
  GtkWindow* const window = windowBehind(handle).gtkWindow();
  if (!window) return;
  int x = 0, y = 0;
  gdk_display_get_pointer(gdk_display_get_default(), nullptr, &x, &y, nullptr);
  gtk_window_begin_resize_drag(window, GDK_WINDOW_EDGE_SOUTH_EAST, 1, x, y, gtk_get_current_event_time());
}

int32_t runModal(HVWindow handle) {
  // The window may be destroyed while its modal loop runs; the pointer is then null and the answer
  // is 0.
  const WidgetPtr<Window> window = &windowBehind(handle);
  const int code = window->runModal();
  return window ? code : 0;
}

}  // namespace

HVWindow handleOfWindow(Window& window) {
  ViewWindow& record = window.attached<ViewWindow>();
  // Insertion succeeds only for a window not yet known, so the widget and the Dying listener are
  // set up once and later calls just return the same address.
  if (liveWindows().try_emplace(&record, &window).second) {
    record.widget = GTK_WIDGET(window.gtkWindow());
    replaceListener<HVWindowRec>(window, WidgetEvent::Dying, [&window](Widget&) { forget(window); });
  }
  return &record;
}

void provideViewWindows() {
  HostTable& table = *gHavrViewHFT;
  table.provide<HavrView::newWindow, &newWindow>();
  table.provide<HavrView::newNamedWindow, &newNamedWindow>();
  table.provide<HavrView::newWindowAroundDialog,
                [](HVWindowLayer, uint32_t, const HVWindowHandler* handler, HSExtension, TDMWindow dialog) {
                  const HVWindow handle = withHandler(widgetOf<Window>(dialog), handler);
                  // From here on, destroying through this handle only closes the dialog.
                  recordOf(handle).belongsToDialog = true;
                  return handle;
                }>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::newDocumentWindow,
                                     [](const char* name, HVDoc document, HVWindowLayer layer, uint32_t flags,
                                        const HVWindowHandler* handler, HSExtension owner) {
                                       const HVWindow handle = newNamedWindow(name, layer, flags, handler, owner);
                                       windowBehind(handle).setOwner(parentWindow(document));
                                       return handle;
                                     }>();
  table.provide<HavrView::destroyWindow, &destroy>();
  table.provide<HavrView::showWindow, [](HVWindow handle) { windowBehind(handle).open(); }>();
  table.provide<HavrView::hideWindow, &hide>();
  table.provide<HavrView::setWindowTitle,
                [](HVWindow handle, HSText title) { windowBehind(handle).setText(utf8Of(title)); }>();
  table.provide<HavrView::setWindowIcon, &setIcon>();

  table.provide<HavrView::setWindowFrame,
                [](HVWindow handle, const HVRect* frame) { windowBehind(handle).setBounds(*frame); }>();
  table
      .provide<HavrView::windowFrame, [](HVWindow handle, HVRect* frame) { *frame = windowBehind(handle).bounds(); }>();
  table.provide<HavrView::desktopBounds, &desktopBounds>();
  table.provide<HavrView::beginResizingWindow, &beginResizing>();
  table.provide<HavrView::centreWindow, [](HVWindow handle) { windowBehind(handle).centre(); }>();
  table.provide<HavrView::moveWindowOntoScreen, [](HVWindow handle) { windowBehind(handle).moveOntoScreen(); }>();
  table.provide<HavrView::bringWindowToFront, [](HVWindow handle) {
    // Opening again is what raises the window; one that is closed is left closed.
    if (windowBehind(handle).isOpen()) windowBehind(handle).open();
  }>();
  table.provide<HavrView::windowIsMinimized, &isMinimized>();
  table.provide<HavrView::restoreWindow, [](HVWindow handle) {
    if (GtkWindow* const window = windowBehind(handle).gtkWindow()) gtk_window_deiconify(window);
  }>();

  table.provide<HavrView::windowMainView, &mainView>();
  table.provide<HavrView::setWindowMainView, &setMainView>();
  table.provide<HavrView::viewInWindow, [](HVWindow handle, uint32_t id) {
    return HVBaseView::findViewById(viewOf(windowBehind(handle)), id);
  }>();
  table.provide<HavrView::registerWindowEvent,
                [](HVWindow handle, int32_t kind, HVWindowEventProcedure* procedure, void* clientData) {
                  recordOf(handle).listeners.push_back({kind, {procedure, clientData}});
                }>();
  table.provide<HavrView::unregisterWindowEvent, &unregisterEvent>();
  table.provide<HavrView::runWindowModal, &runModal>();
  table.provide<HavrView::endWindowModal, [](HVWindow handle, int32_t code) {
    if (windowBehind(handle).isModal()) windowBehind(handle).endModal(code);
  }>();
}

}  // namespace viewer
