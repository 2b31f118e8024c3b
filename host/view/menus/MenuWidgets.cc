/*
 * Turns the records of menus into GTK widgets. The widget of a submenu starts empty and holds a
 * reference to its record; when it is shown, fill() has the record prepared and makes new item
 * widgets, whose own submenus start empty in the same way. An item widget that is activated notes
 * its record in chosen and then runs it. runMenu() shows a menu in a main loop of its own and
 * answers that note, while shortcutFor() goes the other way, from a key to an item of the menu
 * bar.
 */
#include "host/view/menus/MenuWidgets.h"

#include <gdk/gdkkeysyms.h>

#include <memory>

#include "host/core/IdleCalls.h"
#include "host/view/input/Input.h"
#include "host/view/page/Canvases.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Theme.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

using ItemReference = Reference<HVMenuItemRec>;
using MenuReference = Reference<HVMenuRec>;

// The item that was chosen in the menu that runMenu() shows.
HVMenuItem chosen = nullptr;

// The group only serves the texts beside the titles: windows look up shortcuts themselves.
GtkAccelGroup* shownAccelerators() {
  static GtkAccelGroup* group = gtk_accel_group_new();
  return group;
}

// Looks up what the same physical key types in the same keyboard group at level 0, that is without
// Shift: on a US keyboard, the key that gave "!" is asked again and gives "1". Answers 0 for a
// character outside ASCII.
char characterWithoutShift(GdkEventKey event) {
  const GdkKeymapKey key{event.hardware_keycode, event.group, 0};
  event.keyval = gdk_keymap_lookup_key(nullptr, &key);
  event.state &= guint(~GDK_SHIFT_MASK);
  const guint32 character = gdk_keyval_to_unicode(shortcutKeyOf(event));
  return character <= 0x7F ? char(character) : 0;
}

void showShortcut(GtkWidget* widget, const HVMenuItemRec& item) {
  if (!item.shortcut) return;
  const int state = (item.modifiers & kShiftKey ? GDK_SHIFT_MASK : 0) |
                    (item.modifiers & kControlKey ? GDK_CONTROL_MASK : 0) |
                    (item.modifiers & kAltKey ? GDK_MOD1_MASK : 0);
  // The key values of GDK for ASCII characters are their codes, so the lower-case character can
  // serve as the key itself. Only the named keys need a value of their own.
  const guint key = item.shortcut == kDeleteKey     ? GDK_KEY_Delete
                    : item.shortcut == kSpellingKey ? GDK_KEY_F7
                    : item.shortcut == kHelpKey     ? GDK_KEY_F1
                    : item.shortcut == kReturnKey   ? GDK_KEY_Return
                                                    : guint(g_ascii_tolower(item.shortcut));
  gtk_widget_add_accelerator(widget, "activate", shownAccelerators(), key, GdkModifierType(state), GTK_ACCEL_VISIBLE);
}

// Plug-ins give icons of all sizes; in a menu they have one. Null for one without a picture.
GtkWidget* newMenuImage(HVIconBundle icon) {
  const int room = scaled(16);
  GdkPixbuf* const usual = icon ? newIconPicture(icon, kIconNormal) : nullptr;
  if (!usual) return nullptr;
  int width = gdk_pixbuf_get_width(usual), height = gdk_pixbuf_get_height(usual);
  g_object_unref(usual);
  // Only the height is limited, and the width follows in proportion. With a room of 16, an icon of
  // 48 by 24 becomes 32 by 16: the exchange yields the old height, 24, as the divisor while it
  // stores the new one. A very flat icon keeps at least one pixel of width.
  if (height > room) width = std::max(1, width * room / std::exchange(height, room));
  return newDrawing(width, height, [icon](cairo_t* cairo, int across, int down, const GdkColor& ink) {
    GdkPixbuf* const picture = newIconPicture(icon, kIconNormal, nullptr, &ink);
    if (!picture) return;
    drawImage(cairo, picture, {0, 0, across, down});
    g_object_unref(picture);
  });
}

GtkWidget* newSubmenuWidget(HVMenu menu);

// The item's own procedures give the size, once, and the picture, at each drawing. The drawing
// holds a reference to the item, because it may be asked to paint as long as the widget lives.
GtkWidget* newDrawnItemWidget(const ItemReference& item) {
  int32_t width = 0, height = 0;
  withMeasuringCanvas([&](HVCanvas canvas) { item->measure.run(canvas, &width, &height); });
  GtkWidget* const widget = item->marked ? gtk_check_menu_item_new() : gtk_menu_item_new();
  if (item->marked) {
    gtk_check_menu_item_set_draw_as_radio(GTK_CHECK_MENU_ITEM(widget), TRUE);  // pictures are there to choose one from
    gtk_check_menu_item_set_active(GTK_CHECK_MENU_ITEM(widget), item->marked.holds(false));
  }
  GtkWidget* const drawing =
      newDrawing(width, height, [item](cairo_t* cairo, int across, int down, const GdkColor& ink) {
        const PDColorValue color = colorValueOf(ink);
        withCanvas(cairo, ink, [&](HVCanvas canvas) { item->draw.run(canvas, &color, across, down); });
      });
  gtk_container_add(GTK_CONTAINER(widget), drawing);
  gtk_widget_show(drawing);
  // The widget has no text that a screen reader could find, so the title is given to it by hand.
  atk_object_set_name(gtk_widget_get_accessible(widget), withoutMnemonic(item->title).c_str());
  return widget;
}

// The order of the cases matters: a separator has nothing to choose, a drawing of the item's own
// goes before mark and icon, and a markable item that has an icon shows the icon as long as it is
// not marked.
GtkWidget* newItemWidget(HVMenuItem item) {
  const std::string label = withMnemonic(item->title);
  GtkWidget* widget = nullptr;
  if (item->isSeparator()) return gtk_separator_menu_item_new();
  if (item->draw) {
    widget = newDrawnItemWidget(item);
  } else if (item->marked && (!item->icon || item->marked.holds(false))) {  // the mark takes the place of the icon
    widget = gtk_check_menu_item_new_with_mnemonic(label.c_str());
    gtk_check_menu_item_set_active(GTK_CHECK_MENU_ITEM(widget), item->marked.holds(false));
  } else if (GtkWidget* const image = newMenuImage(item->icon)) {
    widget = gtk_image_menu_item_new_with_mnemonic(label.c_str());
    gtk_image_menu_item_set_image(GTK_IMAGE_MENU_ITEM(widget), image);
    gtk_image_menu_item_set_always_show_image(GTK_IMAGE_MENU_ITEM(widget), TRUE);
  } else {
    widget = gtk_menu_item_new_with_mnemonic(label.c_str());
  }
  if (item->submenu)
    gtk_menu_item_set_submenu(GTK_MENU_ITEM(widget), newSubmenuWidget(item->submenu.get()));
  else
    showShortcut(widget, *item);
  gtk_widget_set_sensitive(widget, isEnabled(*item));
  // The widget owns a reference to the item. The "activate" handler below gets only the plain
  // pointer and relies on this.
  g_object_set_data_full(G_OBJECT(widget), "item", ItemReference(item).handOver(),
                         [](gpointer data) { ItemReference::release(static_cast<HVMenuItem>(data)); });
  // An item with a submenu only opens it; choosing it runs nothing.
  if (!item->submenu)
    g_signal_connect(widget, "activate", G_CALLBACK(+[](GtkWidget*, gpointer data) {
                       chosen = static_cast<HVMenuItem>(data);
                       chooseMenuItem(chosen);
                     }),
                     item);
  return widget;
}

// Empties the shell and fills it from the record as it is now. The procedure of prepareMenu() may
// change the list of items, so it has to run before the list is read.
void fill(GtkMenuShell* shell, HVMenu menu) {
  const InputPause pause;
  gtk_container_foreach(
      GTK_CONTAINER(shell), [](GtkWidget* child, gpointer) { gtk_widget_destroy(child); }, nullptr);
  prepareMenu(menu);
  // A separator waits until a visible item follows it, so none stands first, last or beside
  // another: "-, Cut, -, -, Copy, -" gives "Cut, -, Copy".
  bool separatorWaits = false;
  bool isEmpty = true;
  // Walks a copy, because the conditions asked on the way are procedures that may add or remove
  // items; the copy also keeps each item alive until the walk is over.
  for (const ItemReference& item : std::vector(menu->items)) {
    if (!item->visible.holds(true)) continue;
    if (item->isSeparator()) {
      separatorWaits = !isEmpty;
      continue;
    }
    if (std::exchange(separatorWaits, false)) gtk_menu_shell_append(shell, gtk_separator_menu_item_new());
    gtk_menu_shell_append(shell, newItemWidget(item.get()));
    isEmpty = false;
  }
  gtk_container_foreach(
      GTK_CONTAINER(shell), [](GtkWidget* child, gpointer) { gtk_widget_show(child); }, nullptr);
}

// Some themes leave the edge of a menu to the shadow of a compositor; without one, white would lie on a white page.
void outline(GtkWidget* menu) {
  if (gtk_widget_is_composited(menu)) return;
  gtk_container_set_border_width(GTK_CONTAINER(menu), 1);
  const auto paint = +[](GtkWidget* widget, GdkEventExpose* event, gpointer) -> gboolean {
    // A menu consists of several windows, and the line belongs on the edge of the widget's own.
    if (event->window != gtk_widget_get_window(widget)) return FALSE;
    cairo_t* const cairo = gdk_cairo_create(event->window);
    cairo_set_source_rgb(cairo, 0.6, 0.6, 0.6);
    cairo_rectangle(cairo, 0, 0, gdk_window_get_width(event->window), gdk_window_get_height(event->window));
    // The line of cairo is 2 wide unless told otherwise and is centred on the edge of the window,
    // so its inner half, 1 pixel, shows and just fills the border set above.
    cairo_stroke(cairo);
    cairo_destroy(cairo);
    return FALSE;
  };
  // Connected to run after the drawing of the theme, which would otherwise cover the line.
  g_signal_connect_after(menu, "expose-event", G_CALLBACK(paint), nullptr);
}

// Filled each time it opens.
GtkWidget* newSubmenuWidget(HVMenu menu) {
  GtkWidget* widget = gtk_menu_new();
  outline(widget);
  // Keeps the menu alive for the "show" handler, which gets it as a plain pointer.
  g_object_set_data_full(G_OBJECT(widget), "menu", MenuReference(menu).handOver(),
                         [](gpointer data) { MenuReference::release(static_cast<HVMenu>(data)); });
  g_signal_connect(widget, "show", G_CALLBACK(+[](GtkWidget* shell, gpointer data) {
                     fill(GTK_MENU_SHELL(shell), static_cast<HVMenu>(data));
                   }),
                   menu);
  return widget;
}

// Puts the menu below and to the right of its place; where the screen ends there, above it or to the left. The place
// itself may lie off the screen, as that of a comment that is not scrolled into view.
void placeMenu(GtkMenu* menu, gint* x, gint* y, gboolean* pushIn, gpointer data) {
  const MenuPlace& place = *static_cast<const MenuPlace*>(data);
  GdkScreen* const screen = gtk_widget_get_screen(GTK_WIDGET(menu));
  GdkRectangle room;
  gdk_screen_get_monitor_geometry(screen, gdk_screen_get_monitor_at_point(screen, place.x, place.y), &room);
  GtkRequisition size;
  gtk_widget_size_request(GTK_WIDGET(menu), &size);
  // These are the last places where the whole menu still fits on its monitor. On one 1000 wide and
  // 800 high, a menu of 200 by 300 has right 800 and bottom 500; for the place 900, 600 with 24
  // above, it goes to 700, 276. A menu larger than the monitor starts at the monitor's top left
  // corner, so that its beginning can be seen.
  const int right = room.x + room.width - size.width, bottom = room.y + room.height - size.height;
  *x = std::max(room.x, std::min(right, place.x <= right ? place.x : place.x - size.width));
  *y = std::max(room.y, std::min(bottom, place.y <= bottom ? place.y : place.y - place.above - size.height));
  *pushIn = FALSE;
}

}  // namespace

GtkWidget* newMenuItemWidget(HVMenuItem item) { return newItemWidget(item); }

GtkWidget* newMenuWidget(HVMenu menu) { return newSubmenuWidget(menu); }

GtkWidget* newMenuBarWidget() {
  GtkWidget* bar = gtk_menu_bar_new();
  for (const ItemReference& item : menuBar()->items) {
    // Asked once, when the bar is made; the menus themselves fill up only when they open.
    if (!item->visible.holds(true)) continue;
    GtkWidget* title = gtk_menu_item_new_with_mnemonic(withMnemonic(item->title).c_str());
    gtk_menu_item_set_submenu(GTK_MENU_ITEM(title), newSubmenuWidget(item->submenu.get()));
    gtk_menu_shell_append(GTK_MENU_SHELL(bar), title);
  }
  gtk_widget_show_all(bar);
  return bar;
}

// The widget must be realized, for its window gives the origin, and it should have no window of
// its own, since its allocation is added to that origin. Its height goes into the result, so that
// a menu without room below opens above the widget and not over it.
MenuPlace placeBelow(GtkWidget* widget) {
  GtkAllocation place;
  gtk_widget_get_allocation(widget, &place);
  int x = 0, y = 0;
  gdk_window_get_origin(gtk_widget_get_window(widget), &x, &y);
  return {x + place.x, y + place.y + place.height, 0, place.height};
}

// Shift is part of typing "+", and of nothing else that is no letter.
HVMenuItem shortcutFor(const GdkEventKey& event) {
  uint16_t modifiers = modifiersOf(event.state);
  if (event.keyval == GDK_KEY_F1 || event.keyval == GDK_KEY_Help) return findShortcut(menuBar(), kHelpKey, modifiers);
  if (event.keyval == GDK_KEY_F7) return findShortcut(menuBar(), kSpellingKey, modifiers);
  guint32 character =
      keyCodeOf(event) == kReturnKey ? guint32(kReturnKey) : gdk_keyval_to_unicode(shortcutKeyOf(event));
  // Apart from F1 and F7, a key without Control or Alt is typing and never a shortcut.
  if (character == 0 || character > 0x7F || !(modifiers & (kControlKey | kAltKey))) return nullptr;
  if (character == '=') character = '+';
  // Shift stays among the modifiers here, so an item with Control, Shift and "1" is found although
  // the event says "!".
  if (modifiers & kShiftKey)  // a digit with Shift types something else
    if (HVMenuItem item = findShortcut(menuBar(), characterWithoutShift(event), modifiers)) return item;
  // Now Shift counts as part of the character: Control, Shift and the key that types "+" find an
  // item that asks for "+" with Control alone. For letters it still makes a difference.
  if (!g_ascii_isalpha(char(character))) modifiers &= ~kShiftKey;
  return findShortcut(menuBar(), char(character), modifiers);
}

HVMenuItem runMenu(HVMenu menu, const MenuPlace& place) {
  const ModalLoop modal;
  // Forgets the choice of an earlier menu; closing without a choice has to answer null.
  chosen = nullptr;
  const MenuReference held(menu);
  // This reference of our own keeps the widget in existence past gtk_widget_destroy(), until the
  // last unref.
  GtkWidget* widget = GTK_WIDGET(g_object_ref_sink(gtk_menu_new()));
  outline(widget);
  fill(GTK_MENU_SHELL(widget), menu);  // before it has the mouse: asking for the clipboard lets events in
  GMainLoop* loop = g_main_loop_new(nullptr, FALSE);
  // However it closes. The chosen item runs before the loop gets to its end.
  g_signal_connect_swapped(widget, "hide", G_CALLBACK(&g_main_loop_quit), loop);
  // GTK keeps the address and hands it to placeMenu(), so the place lives in this frame as long as
  // the menu is open.
  MenuPlace where = place;
  gtk_menu_popup(GTK_MENU(widget), nullptr, nullptr, &placeMenu, &where, place.button, eventTime());
  // When GTK cannot take hold of the pointer it does not show the menu. Then no "hide" will come,
  // and a loop started here would not end.
  if (gtk_widget_get_visible(widget)) g_main_loop_run(loop);
  // Comes before the loop is released, because destroying a widget that still shows sends "hide",
  // whose handler uses the loop.
  gtk_widget_destroy(widget);
  g_main_loop_unref(loop);
  g_object_unref(widget);
  return chosen;
}

}  // namespace viewer
