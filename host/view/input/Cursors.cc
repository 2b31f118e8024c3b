/*
 * Turns the numbers and records by which plug-ins know cursors into those of GDK or X, and sets
 * them on the windows of the page areas. show remembers the wanted record in current, and
 * showOnPages sets it through gdkCursor, or through Xlib if it is a platform cursor. While waiting
 * is above 0, show only remembers, and showWaiting brings the remembered cursor back when the
 * count returns to 0.
 */
#include "host/view/input/Cursors.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

#include <map>
#include <utility>

#include "host/api/HavrView.h"
#include "host/view/page/PageArea.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Widget.h"

namespace viewer {
namespace {

struct Shape {
  GdkCursorType type;
  const char* themeName = nullptr;  // preferred, where the desktop's cursors have it
};
const std::map<int32_t, Shape> kShapes = {
    {kArrowCursor, {GDK_LEFT_PTR}},
    {kTextCursor, {GDK_XTERM}},
    {kOpenHandCursor, {GDK_HAND1, "openhand"}},
    {kClosedHandCursor, {GDK_FLEUR, "closedhand"}},
    {33, {GDK_SB_H_DOUBLE_ARROW}},
    {35, {GDK_SB_V_DOUBLE_ARROW}},
    {1000, {GDK_CROSSHAIR}},
    {1100, {GDK_HAND2, "pointer"}},
    {1112, {GDK_WATCH}},
    {1118, {GDK_X_CURSOR, "not-allowed"}},
    {1203, {GDK_BOTTOM_RIGHT_CORNER}},
    {1204, {GDK_BOTTOM_RIGHT_CORNER, "nwse-resize"}},
    {1205, {GDK_BOTTOM_LEFT_CORNER, "nesw-resize"}},
    {1206, {GDK_LEFT_PTR}},
    {1214, {GDK_SB_H_DOUBLE_ARROW}},
    {1215, {GDK_SB_V_DOUBLE_ARROW}},
    {1217, {GDK_FLEUR}},
    {1303, {GDK_DOT}},
};

HVCursor current = nullptr;
int waiting = 0;

// The same number gives the same record each time. A map does not move its entries, and this one
// is never destroyed, so a plug-in can keep the pointer.
HVCursor cursorOfNumber(int32_t number) {
  static auto& records = *new std::map<int32_t, HVCursorRec>;
  return &records.try_emplace(number, HVCursorRec{number, 0}).first->second;
}

GdkCursor* gdkCursor(int32_t number) {
  static auto& cursors = *new std::map<int32_t, GdkCursor*>;
  GdkCursor*& cursor = cursors[number];
  if (cursor) return cursor;
  const auto found = kShapes.find(number);
  // An unknown number gets the arrow, and is kept under its own number like the others.
  const Shape shape = found == kShapes.end() ? Shape{GDK_LEFT_PTR} : found->second;
  GdkDisplay* display = gdk_display_get_default();
  if (shape.themeName) cursor = gdk_cursor_new_from_name(display, shape.themeName);
  // The theme may lack the named cursor; then the name gives null and the shape from the X cursor
  // font serves.
  if (!cursor) cursor = gdk_cursor_new_for_display(display, shape.type);
  return cursor;
}

// GDK gives its cursors to the whole window, where those of the platform would go on hiding them.
void showOnPages(HVCursor cursor) {
  static bool hasPlatformCursor = false;
  // Remembers whether the pages have a platform cursor now, since GDK knows nothing of one set
  // through Xlib and it must be taken off before GDK's can show.
  const bool hadPlatformCursor = std::exchange(hasPlatformCursor, cursor->id == kPlatformCursor);
  PageArea::forEach([&](PageArea& area) {
    GdkWindow* window = area.window();
    if (!window) return;
    if (hasPlatformCursor)
      return void(XDefineCursor(GDK_WINDOW_XDISPLAY(window), GDK_WINDOW_XID(window), cursor->platformCursor));
    if (hadPlatformCursor) XUndefineCursor(GDK_WINDOW_XDISPLAY(window), GDK_WINDOW_XID(window));
    gdk_window_set_cursor(window, gdkCursor(cursor->id));
  });
  gdk_flush();
}

void show(HVCursor cursor) {
  if (!cursor) return;
  // Remembered even without a screen or during a wait, so that showWaiting can show it later.
  current = cursor;
  if (hasScreen() && !waiting) showOnPages(cursor);
}

void showWaiting(bool on) {
  // Waits can be nested: after on, on, off the count is 1 and the wait cursor stays. An off too
  // many leaves it at 0, so the next on still works.
  waiting = std::max(0, waiting + (on ? 1 : -1));
  if (!hasScreen()) return;
  constexpr int32_t kWaitCursor = 1112;
  GList* const windows = gtk_window_list_toplevels();
  for (const GList* each = windows; each; each = each->next)
    if (GdkWindow* surface = gtk_widget_get_window(GTK_WIDGET(each->data)))
      gdk_window_set_cursor(surface, waiting ? gdkCursor(kWaitCursor) : nullptr);
  g_list_free(windows);
  showOnPages(waiting ? cursorOfNumber(kWaitCursor) : current ? current : cursorOfNumber(kArrowCursor));
}

}  // namespace

void setCursor(int32_t number) { show(cursorOfNumber(number)); }

GdkCursor* gdkCursorOf(HVCursor cursor) {
  return cursor && cursor->id != kPlatformCursor && hasScreen() ? gdkCursor(cursor->id) : nullptr;
}

void setViewCursor(HVView view, HVCursor cursor) { widgetOf(view).setCursor(gdkCursorOf(cursor)); }

void provideCursors() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::standardCursor, &cursorOfNumber>();
  view.provide<HavrView::setCursor, &show>();
  view.provide<HavrView::currentCursor, [] { return current; }>();
  view.provide<HavrView::setWaitCursor, &showWaiting>();
}

}  // namespace viewer
