/*
 * Builds a popup menu for a button, places it beside the button and destroys it again. The calls
 * come in order: of() finds the button's menu and ties its end to the button, begin() takes a
 * fresh GtkMenu, add() or prepare() fills it, and popUp() shows it. These steps share menu_ and
 * current_, and close() resets both, whether begin(), the dying button or the destructor calls it.
 */
#include "host/dialogs/views/pickers/ChoiceMenu.h"

#include <algorithm>

#include "host/widgets/Alerts.h"
#include "host/widgets/Views.h"

namespace viewer {
namespace {

// Opens the menu below the button, or above it where there is more room.
void placeMenu(GtkMenu* menu, gint* x, gint* y, gboolean* pushIn, gpointer anchor) {
  GtkWidget* const button = GTK_WIDGET(anchor);
  const GtkAllocation& place = button->allocation;
  GtkRequisition size;
  GdkRectangle monitor;
  GdkScreen* const screen = gtk_widget_get_screen(button);
  gtk_widget_size_request(GTK_WIDGET(menu), &size);
  gdk_screen_get_monitor_geometry(screen, gdk_screen_get_monitor_at_window(screen, button->window), &monitor);
  gdk_window_get_origin(button->window, x, y);
  *x = std::max(monitor.x, std::min(*x + place.x, monitor.x + monitor.width - size.width));
  // With a monitor 1080 high and a button from 900 to 924, 156 pixels remain below; a menu 300
  // high then opens upwards at y = 600, as there is more room above.
  const int top = *y + place.y, bottom = top + place.height, roomBelow = monitor.y + monitor.height - bottom;
  *y = size.height > roomBelow && top - monitor.y > roomBelow ? top - size.height : bottom;
  *pushIn = FALSE;
}

}  // namespace

ChoiceMenu& ChoiceMenu::of(Widget& button) {
  replaceListener<ChoiceMenu>(button, WidgetEvent::Dying, [](Widget& dying) { dying.attached<ChoiceMenu>().close(); });
  return button.attached<ChoiceMenu>();
}

GtkMenu* ChoiceMenu::begin(GtkWidget* menu) {
  close();
  // This reference keeps menu_ a valid pointer even if GTK destroys the menu first; close() gives
  // it back.
  menu_ = GTK_WIDGET(g_object_ref_sink(menu));
  return GTK_MENU(menu_);
}

void ChoiceMenu::add(const Item& item, std::function<void()> chosen) {
  GtkWidget* const entry = gtk_check_menu_item_new();
  gtk_check_menu_item_set_draw_as_radio(GTK_CHECK_MENU_ITEM(entry), TRUE);
  // Setting the mark emits "activate" in GTK 2, so it must come before prepare() connects the
  // handler, or building the list would already choose the item.
  gtk_check_menu_item_set_active(GTK_CHECK_MENU_ITEM(entry), item.isCurrent);
  GtkWidget* const row = gtk_hbox_new(FALSE, scaled(10));
  if (item.picture) gtk_box_pack_start(GTK_BOX(row), item.picture, FALSE, FALSE, 0);
  if (item.showsTitle) gtk_box_pack_start(GTK_BOX(row), gtk_label_new(item.title.c_str()), FALSE, FALSE, 0);
  gtk_container_add(GTK_CONTAINER(entry), row);
  gtk_menu_shell_append(GTK_MENU_SHELL(menu_), entry);
  prepare(entry, item.title, item.isCurrent, std::move(chosen));
}

void ChoiceMenu::prepare(GtkWidget* item, const std::string& name, bool isCurrent, std::function<void()> chosen) {
  using Work = std::function<void()>;
  atk_object_set_name(gtk_widget_get_accessible(item), name.c_str());
  gtk_widget_show_all(item);
  if (isCurrent) current_ = item;
  // The closure owns the heap copy and deletes it with the item. The handler passes on a copy of
  // its own, as the work may open a new menu and so destroy this item.
  g_signal_connect_data(
      item, "activate", G_CALLBACK(+[](GtkWidget*, Work* work) { startedByPerson(Work(*work)); }),
      new Work(std::move(chosen)), [](gpointer work, GClosure*) { delete static_cast<Work*>(work); }, GConnectFlags(0));
}

void ChoiceMenu::popUp(Widget& button) {
  GtkWidget* const anchor = button.gtkIfMade();
  if (!menu_ || !anchor || !gtk_widget_get_mapped(anchor)) return;
  // The list belongs to what the button showed when it opened.
  g_signal_connect_object(anchor, "unmap", G_CALLBACK(&gtk_menu_shell_deactivate), menu_, G_CONNECT_SWAPPED);
  gtk_menu_popup(GTK_MENU(menu_), nullptr, nullptr, &placeMenu, anchor, 0, gtk_get_current_event_time());
  // The popup can fail to get its grab, and handlers that run meanwhile can close the menu, so
  // both are looked at again.
  if (!menu_ || !gtk_widget_get_visible(menu_)) return;
  for (GList* item = GTK_MENU_SHELL(menu_)->children; item && !current_; item = item->next)  // of a plug-in's menu
    if (GTK_IS_CHECK_MENU_ITEM(item->data) && gtk_check_menu_item_get_active(GTK_CHECK_MENU_ITEM(item->data)))
      current_ = GTK_WIDGET(item->data);
  if (current_)
    gtk_menu_shell_select_item(GTK_MENU_SHELL(menu_), current_);
  else
    gtk_menu_shell_select_first(GTK_MENU_SHELL(menu_), TRUE);
}

void ChoiceMenu::close() {
  current_ = nullptr;
  // menu_ is cleared first, so a close() that comes in from the signals below finds nothing left
  // to do.
  GtkWidget* const menu = std::exchange(menu_, nullptr);
  if (!menu) return;
  gtk_menu_shell_deactivate(GTK_MENU_SHELL(menu));
  gtk_widget_destroy(menu);
  g_object_unref(menu);
}

}  // namespace viewer
