#include "host/view/menus/ToolbarWidgets.h"

#include <algorithm>

#include "host/core/HostStart.h"
#include "host/view/menus/Icons.h"
#include "host/view/menus/MenuWidgets.h"

namespace viewer {
namespace {

GtkWidget* newIcon(const HVToolButtonRec& button) {
  if (!button.icon) return newOwnIcon(atomText(button.name));
  GdkPixbuf* picture = newIconPicture(button.icon, kIconNormal);
  if (!picture) return nullptr;
  GtkWidget* image = gtk_image_new_from_pixbuf(picture);
  g_object_unref(picture);
  return image;
}

void showMenuBelow(GtkWidget* widget, HVMenu menu) {
  GtkAllocation place;
  gtk_widget_get_allocation(widget, &place);
  int x = 0, y = 0;
  gdk_window_get_origin(gtk_widget_get_window(widget), &x, &y);
  runMenu(menu, {x + place.x, y + place.y + place.height});
}

void clicked(GtkWidget* widget, gpointer data) {
  auto* button = static_cast<HVToolButton>(data);
  if (!isButton(button)) return;
  if (button->execute)
    pressButton(button);
  else if (button->menu)
    showMenuBelow(widget, button->menu.get());
}

// The buttons that stand behind the arrow of another one.
Reference<HVMenuRec> flyoutMenu(HVToolbar flyout) {
  const Reference<HVMenuRec> menu = newContextMenu("Flyout");
  for (HVToolButton button : std::vector(flyout->buttons)) {
    if (!button->visible.holds(true) || !isButton(button)) continue;
    HVMenuItem item =
        addMenuItem(menu.get(), {.title = button->label.empty() ? button->helpText.c_str() : button->label.c_str(),
                                 .name = atomText(button->name)});
    item->execute = {[](void* data) { pressButton(static_cast<HVToolButton>(data)); }, button};
    item->enabled = button->enabled;
    item->marked = button->marked;
    item->icon = button->icon;
  }
  return menu;
}

void showFlyout(GtkMenuToolButton* widget, gpointer data) {
  auto* button = static_cast<HVToolButton>(data);
  if (isButton(button) && button->flyout) showMenuBelow(GTK_WIDGET(widget), flyoutMenu(button->flyout).get());
}

void setMarked(GtkToolItem* widget, bool marked) {
  auto* toggle = GTK_TOGGLE_TOOL_BUTTON(widget);
  if (gtk_toggle_tool_button_get_active(toggle) == gboolean(marked)) return;
  g_signal_handlers_block_matched(widget, G_SIGNAL_MATCH_FUNC, 0, 0, nullptr, reinterpret_cast<gpointer>(&clicked),
                                  nullptr);
  gtk_toggle_tool_button_set_active(toggle, marked);
  g_signal_handlers_unblock_matched(widget, G_SIGNAL_MATCH_FUNC, 0, 0, nullptr, reinterpret_cast<gpointer>(&clicked),
                                    nullptr);
}

}  // namespace

ToolbarWidget::ToolbarWidget(HVToolbar toolbar, OwnWidgets ownWidgets)
    : toolbar_(toolbar), ownWidgets_(std::move(ownWidgets)), widget_(gtk_toolbar_new()) {
  g_object_ref_sink(widget_);
  gtk_toolbar_set_style(GTK_TOOLBAR(widget_), GTK_TOOLBAR_BOTH_HORIZ);
  rebuild();
}

ToolbarWidget::~ToolbarWidget() { g_object_unref(widget_); }

GtkToolItem* ToolbarWidget::newItem(HVToolButton button) {
  if (auto own = ownWidgets_.find(atomText(button->name)); own != ownWidgets_.end()) {
    GtkToolItem* item = gtk_tool_item_new();
    gtk_container_add(GTK_CONTAINER(item), own->second());
    return item;
  }
  if (button->isSeparator) return gtk_separator_tool_item_new();
  GtkWidget* icon = newIcon(*button);
  const char* label = button->label.empty() ? nullptr : button->label.c_str();
  GtkToolItem* item = nullptr;
  if (button->flyout) {
    item = gtk_menu_tool_button_new(icon, label);
    gtk_menu_tool_button_set_menu(GTK_MENU_TOOL_BUTTON(item), gtk_menu_new());
    g_signal_connect(item, "show-menu", G_CALLBACK(&showFlyout), button);
  } else {
    item = button->marked ? gtk_toggle_tool_button_new() : gtk_tool_button_new(icon, label);
    if (icon) gtk_tool_button_set_icon_widget(GTK_TOOL_BUTTON(item), icon);
    gtk_tool_button_set_label(GTK_TOOL_BUTTON(item), label);
  }
  gtk_tool_item_set_is_important(item, label != nullptr);
  g_signal_connect(item, "clicked", G_CALLBACK(&clicked), button);
  return item;
}

void ToolbarWidget::rebuild() {
  for (const Item& item : std::exchange(items_, {})) gtk_widget_destroy(GTK_WIDGET(item.widget));
  for (HVToolButton button : toolbar_->buttons) {
    GtkToolItem* widget = newItem(button);
    gtk_widget_show_all(GTK_WIDGET(widget));
    gtk_toolbar_insert(GTK_TOOLBAR(widget_), widget, -1);
    items_.push_back({button, widget, button->icon});
  }
}

void ToolbarWidget::refresh() {
  const auto isCurrent = [this] {
    return std::ranges::equal(items_, toolbar_->buttons, [](const Item& item, HVToolButton button) {
      return item.button == button && item.icon == button->icon;
    });
  };
  if (!isCurrent()) rebuild();
  for (const Item& item : std::vector(items_)) {
    HVToolButton button = item.button;
    const bool visible = isButton(button) && button->visible.holds(true);
    const bool enabled = isButton(button) && button->enabled.holds(true);
    const bool marked = isButton(button) && button->marked.holds(false);
    if (!isButton(button)) continue;  // one of its own procedures destroyed it
    gtk_widget_set_visible(GTK_WIDGET(item.widget), visible);
    gtk_widget_set_sensitive(GTK_WIDGET(item.widget), enabled);
    gtk_tool_item_set_tooltip_text(item.widget, button->helpText.empty() ? nullptr : button->helpText.c_str());
    if (GTK_IS_TOGGLE_TOOL_BUTTON(item.widget)) setMarked(item.widget, marked);
  }
}

}  // namespace viewer
