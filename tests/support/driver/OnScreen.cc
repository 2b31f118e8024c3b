/*
 * Walks the mapped GTK widgets of the viewer and collects each text with the widget and screen
 * area it belongs to. Windows are visited front to back, and within one the parent comes before
 * its children. namesIn gathers the texts of labels, fields, list rows and HTML pages into one
 * ordered list, on which both findByText and textsOnScreen rest. Searches by identifier or by a
 * condition use the same walk without the texts. Nothing is cached, so a Sight describes the
 * moment of the call, and its area is out of date once something moves.
 */
#include "tests/support/driver/OnScreen.h"

#include <algorithm>

#include "host/html/HTMLView.h"
#include "host/widgets/Widget.h"

namespace driver {
namespace {

struct Named {
  std::string text;
  Sight sight;
};

// Takes over a string that GLib allocated and frees it; null becomes an empty text.
std::string taken(gchar* text) {
  const std::string copy = text ? text : "";
  g_free(text);
  return copy;
}

// Frees the list but not its items, so it suits calls that hand over only the list itself.
template <class Item>
std::vector<Item*> itemsOf(GList* list) {
  std::vector<Item*> items;
  for (GList* link = list; link; link = link->next) items.push_back(static_cast<Item*>(link->data));
  g_list_free(list);
  return items;
}

void walk(GtkWidget* widget, const std::function<void(GtkWidget*)>& visit) {
  // An unmapped widget hides its whole subtree, so the pages of a notebook that are not in front
  // are left out.
  if (!gtk_widget_get_mapped(widget)) return;
  visit(widget);
  if (!GTK_IS_CONTAINER(widget)) return;
  // Unlike gtk_container_foreach, this also reaches the internal children that a container made
  // for itself.
  gtk_container_forall(
      GTK_CONTAINER(widget),
      [](GtkWidget* child, gpointer outer) {
        walk(child, *static_cast<const std::function<void(GtkWidget*)>*>(outer));
      },
      const_cast<void*>(static_cast<const void*>(&visit)));
}

void walkAll(GtkWidget* within, const std::function<void(GtkWidget*)>& visit) {
  for (GtkWidget* root : within ? std::vector{within} : windowsOnScreen()) walk(root, visit);
}

std::string textOfCells(gpointer layout) {
  std::string text;
  for (GtkCellRenderer* cell : itemsOf<GtkCellRenderer>(gtk_cell_layout_get_cells(GTK_CELL_LAYOUT(layout)))) {
    gchar* own = nullptr;
    if (GTK_IS_CELL_RENDERER_TEXT(cell)) g_object_get(cell, "text", &own, nullptr);
    // With several text cells the last one that is not empty wins.
    if (std::string found = taken(own); !found.empty()) text = found;
  }
  return text;
}

// The cells are shared between the rows of a list; measuring a row fills them with its values.
std::string textOfCellView(GtkCellView* view) {
  GtkTreePath* const row = gtk_cell_view_get_displayed_row(view);
  if (!row) return {};
  GtkRequisition size;
  gtk_cell_view_get_size_of_row(view, row, &size);
  gtk_tree_path_free(row);
  return textOfCells(view);
}

std::string ownText(GtkWidget* widget) {
  if (GTK_IS_LABEL(widget)) return gtk_label_get_text(GTK_LABEL(widget));
  if (GTK_IS_ENTRY(widget)) return gtk_entry_get_text(GTK_ENTRY(widget));
  if (GTK_IS_CELL_VIEW(widget)) return textOfCellView(GTK_CELL_VIEW(widget));
  if (GTK_IS_TEXT_VIEW(widget)) {
    gchar* text = nullptr;
    g_object_get(gtk_text_view_get_buffer(GTK_TEXT_VIEW(widget)), "text", &text, nullptr);
    return taken(text);
  }
  return {};
}

// Adds the rows depth first, with one entry for each column, and goes into a row's children only
// while it is expanded. A null parent stands for the top level.
void addRows(GtkTreeView* list, GtkTreeIter* parent, std::vector<Named>& all) {
  GtkTreeModel* const model = gtk_tree_view_get_model(list);
  GtkTreeIter row;
  for (bool more = model && gtk_tree_model_iter_children(model, &row, parent); more;
       more = gtk_tree_model_iter_next(model, &row)) {
    GtkTreePath* const path = gtk_tree_model_get_path(model, &row);
    int left = 0, top = 0;
    // Cell areas are relative to the bin window, which moves as the list scrolls, so its origin
    // already accounts for the scrolling.
    gdk_window_get_origin(gtk_tree_view_get_bin_window(list), &left, &top);
    for (GtkTreeViewColumn* column : itemsOf<GtkTreeViewColumn>(gtk_tree_view_get_columns(list))) {
      GdkRectangle cell;
      gtk_tree_view_get_cell_area(list, path, column, &cell);
      // The renderers hold the values of one row at a time, so they must be filled before
      // textOfCells reads them.
      gtk_tree_view_column_cell_set_cell_data(column, model, &row, false, false);
      all.push_back({textOfCells(column), {GTK_WIDGET(list), {left + cell.x, top + cell.y, cell.width, cell.height}}});
    }
    if (gtk_tree_view_row_expanded(list, path)) addRows(list, &row, all);
    gtk_tree_path_free(path);
  }
}

// The button or menu item that a caption belongs to; else the widget itself.
GtkWidget* operatedThrough(GtkWidget* widget) {
  for (GtkWidget* outer = widget; outer; outer = gtk_widget_get_parent(outer))
    if (GTK_IS_BUTTON(outer) || GTK_IS_MENU_ITEM(outer)) return outer;
  return widget;
}

// Adds the texts of an HTML page: the words of each link, then the lines, as far as they are scrolled into view.
void addPage(const viewer::html::HTMLView& view, GtkWidget* canvas, std::vector<Named>& all) {
  using namespace viewer::html;
  const LaidOutPage& page = view.page();
  const Area shown = view.shownArea();
  const GdkRectangle origin = areaOnScreen(canvas);
  // Joins the visible words within a room into lines, one entry each. A word counts as visible
  // only for the part inside both the room and the shown area.
  const auto addLinesIn = [&](const Area& room) {
    Area last;
    for (const LaidOutPage::Mark& mark : page.marks) {
      const Area word = mark.area.cutTo(room).cutTo(shown);
      if (mark.kind != LaidOutPage::Mark::kText || word.isEmpty()) continue;
      // From page to screen: with the canvas at 400, the page scrolled to 100 and a word at 130, x
      // is 430.
      const int x = origin.x + word.left - shown.left, y = origin.y + word.top - shown.top;
      // A word that lies below the last one, or further left, begins a new line; its width is set
      // when the word is added.
      if (last.isEmpty() || word.top >= last.bottom || word.left < last.left)
        all.push_back({"", {canvas, {x, y, 0, word.height()}}});
      else if (word.left > last.right)
        all.back().text += ' ';
      all.back().text += page[mark.text];
      // The area grows to the right end of the newest word: a line from 430 with a word at 480
      // that is 30 wide becomes 80 wide.
      all.back().sight.area.width = x + word.width() - all.back().sight.area.x;
      last = word;
    }
  };
  // Links come first, so a search for a link's words meets the link before a line with the same
  // text.
  for (const LaidOutPage::LinkArea& link : page.links) addLinesIn(link.area);
  addLinesIn(shown);
}

std::vector<Named> namesIn(GtkWidget* root) {
  std::vector<Named> all;
  walk(root, [&](GtkWidget* widget) {
    const char* const accessible = atk_object_get_name(gtk_widget_get_accessible(widget));
    GtkWidget* const target = operatedThrough(widget);
    for (const std::string& text :
         {ownText(widget), std::string(accessible ? accessible : ""), taken(gtk_widget_get_tooltip_text(widget))})
      if (!text.empty() && (all.empty() || all.back().text != text || all.back().sight.widget != target))
        all.push_back({text, {target, areaOnScreen(target)}});
    if (GTK_IS_TREE_VIEW(widget)) addRows(GTK_TREE_VIEW(widget), nullptr, all);
    // A page still being laid out is passed over, and the drawing area is the one widget of the
    // view that stands for the page.
    if (const auto* view = dynamic_cast<viewer::html::HTMLView*>(viewer::Widget::owning(widget));
        view && !view->isLayingOut() && GTK_IS_DRAWING_AREA(widget))
      addPage(*view, widget, all);
  });
  return all;
}

// Lower is further in front: the popup that has the grab, other popups, the active window, the
// rest.
int rankOf(GtkWidget* window) {
  if (gtk_window_get_window_type(GTK_WINDOW(window)) == GTK_WINDOW_POPUP) {
    GtkWidget* const grab = gtk_grab_get_current();
    return grab && gtk_widget_get_toplevel(grab) == window ? 0 : 1;
  }
  return gtk_window_is_active(GTK_WINDOW(window)) ? 2 : 3;
}

}  // namespace

GdkRectangle areaOnScreen(GtkWidget* widget) {
  GdkRectangle area;
  gtk_widget_get_allocation(widget, &area);
  GtkWidget* const top = gtk_widget_get_toplevel(widget);
  int left = 0, topEdge = 0;
  // An allocation is relative to the parent's GdkWindow, but that of a top-level window to its
  // own. With that origin at 200, an allocation at 15 lies at 215 on the screen.
  gdk_window_get_origin(widget == top ? gtk_widget_get_window(top) : gtk_widget_get_parent_window(widget), &left,
                        &topEdge);
  return {left + area.x, topEdge + area.y, area.width, area.height};
}

std::vector<GtkWidget*> windowsOnScreen() {
  std::vector<GtkWidget*> windows = itemsOf<GtkWidget>(gtk_window_list_toplevels());
  std::erase_if(windows, [](GtkWidget* window) {
    return !gtk_widget_get_mapped(window) || GTK_IS_OFFSCREEN_WINDOW(window) ||
           gtk_window_get_type_hint(GTK_WINDOW(window)) == GDK_WINDOW_TYPE_HINT_TOOLTIP;
  });
  // Stable, so windows of equal rank keep GTK's order.
  std::ranges::stable_sort(windows, {}, &rankOf);
  return windows;
}

// The first window with a match decides: a mere label there wins over a button with the same text
// in a window further back.
std::optional<Sight> findByText(std::string_view text, GtkWidget* within) {
  for (GtkWidget* root : within ? std::vector{within} : windowsOnScreen()) {
    std::optional<Sight> label;
    for (const Named& named : namesIn(root)) {
      if (named.text != text) continue;
      GtkWidget* const found = named.sight.widget;
      const bool isFurtherOut = GTK_IS_TOOLBAR(found);  // and may be called as a button in it
      if (!isFurtherOut && (gtk_widget_get_can_focus(found) || GTK_IS_CONTAINER(found))) return named.sight;
      // Kept in reserve while the rest of this window is searched for something that can be
      // operated.
      if (!label) label = named.sight;
    }
    if (label) return label;
  }
  return std::nullopt;
}

GtkWidget* findWidget(const std::function<bool(GtkWidget*)>& matches, GtkWidget* within) {
  GtkWidget* found = nullptr;
  walkAll(within, [&](GtkWidget* widget) {
    // The walk cannot be stopped early, so later matches are ignored.
    if (!found && matches(widget)) found = widget;
  });
  return found;
}

std::optional<Sight> findById(uint32_t id, GtkWidget* within) {
  GtkWidget* const found = findWidget(
      [id](GtkWidget* widget) {
        const viewer::Widget* const owner = viewer::Widget::owning(widget);
        // Widgets inside a view may have the same owner; this lets through just the one that the
        // owner itself names.
        return owner && owner->id == id && owner->gtkIfMade() == widget;
      },
      within);
  return found ? std::optional(Sight{found, areaOnScreen(found)}) : std::nullopt;
}

std::vector<std::string> textsOnScreen(GtkWidget* within) {
  std::vector<std::string> texts;
  for (GtkWidget* root : within ? std::vector{within} : windowsOnScreen())
    for (Named& named : namesIn(root))
      if (!named.text.empty()) texts.push_back(std::move(named.text));
  return texts;
}

// Parents come first, so a button without a text of its own answers that of its label. Null or an
// unmapped widget gives an empty text.
std::string shownText(GtkWidget* widget) {
  std::string text;
  if (widget)
    walk(widget, [&](GtkWidget* part) {
      if (text.empty()) text = ownText(part);
    });
  return text;
}

}  // namespace driver
