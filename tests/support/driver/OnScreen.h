// Finds what a person sees in the viewer's windows and menus, by its text or its identifier.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace driver {

struct Sight {
  GtkWidget* widget = nullptr;
  GdkRectangle area = {};  // on the screen; for a row of a list that of its cell
};

GdkRectangle areaOnScreen(GtkWidget* widget);

// The mapped windows: open menus first, then the one with the keyboard, then the others. No tool tips.
std::vector<GtkWidget*> windowsOnScreen();

// The first that has this caption, text, accessible name or tool tip; "&" and "_" of access keys do not count. What
// can be operated comes before a label with the same text. Without a widget to look in: in all windows.
std::optional<Sight> findByText(std::string_view text, GtkWidget* within = nullptr);
// An item of a dialog, or a view.
std::optional<Sight> findById(uint32_t id, GtkWidget* within = nullptr);
GtkWidget* findWidget(const std::function<bool(GtkWidget*)>& matches, GtkWidget* within = nullptr);

// All that findByText could find, in order.
std::vector<std::string> textsOnScreen(GtkWidget* within = nullptr);
// Answers what a label, field, button, menu item or closed list shows.
std::string shownText(GtkWidget* widget);

}  // namespace driver
