// The list that a button opens below itself. It runs no loop of its own, and closes when its owner lets go of it, so
// that nothing can be chosen for a button that is gone.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <string>

#include "host/widgets/Drawings.h"
#include "host/widgets/Widget.h"

namespace viewer {

class ChoiceMenu {
 public:
  // Answers the menu of that button; it closes when the button dies.
  static ChoiceMenu& of(Widget& button);
  ChoiceMenu() = default;
  ~ChoiceMenu() { close(); }
  ChoiceMenu(const ChoiceMenu&) = delete;

  // Takes a new GtkMenu in place of the last one.
  GtkMenu* begin(GtkWidget* menu = gtk_menu_new());
  // An item with a mark, a picture, a title, or both of these. The title is its accessible name in any case.
  struct Item {
    std::string title;
    bool isCurrent = false;
    GtkWidget* picture = nullptr;
    bool showsTitle = true;
  };
  void add(const Item& item, std::function<void()> chosen);
  // Prepares an item that the caller makes and places. When the work runs, the menu has closed.
  void prepare(GtkWidget* item, const std::string& name, bool isCurrent, std::function<void()> chosen);
  void popUp(Widget& button);
  void close();

 private:
  GtkWidget* menu_ = nullptr;
  GtkWidget* current_ = nullptr;
};

}  // namespace viewer
