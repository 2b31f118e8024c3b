#include "host/widgets/controls/CheckList.h"

#include <gdk/gdkkeysyms.h>

#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// The model has only the number of each row, and the words of its last cell for type-ahead and screen readers.
enum ModelColumn { kNumber, kWords };

const CheckList::Row* rowAt(GtkTreeModel* model, GtkTreeIter* place, gpointer list) {
  guint number = 0;
  gtk_tree_model_get(model, place, kNumber, &number, -1);
  const std::vector<CheckList::Row>& rows = static_cast<CheckList*>(list)->rows();
  return number < rows.size() ? &rows[number] : nullptr;
}

void fillBox(GtkTreeViewColumn*, GtkCellRenderer* cell, GtkTreeModel* model, GtkTreeIter* place, gpointer list) {
  if (const CheckList::Row* row = rowAt(model, place, list))
    g_object_set(cell, "active", gboolean(row->isTicked), "sensitive", gboolean(row->isEnabled), nullptr);
}

void fillText(GtkTreeViewColumn*, GtkCellRenderer* cell, GtkTreeModel* model, GtkTreeIter* place, gpointer list) {
  const size_t column = GPOINTER_TO_SIZE(g_object_get_data(G_OBJECT(cell), "column"));
  if (const CheckList::Row* row = rowAt(model, place, list))
    g_object_set(cell, "markup", row->cells.at(column).c_str(), "sensitive", gboolean(row->isEnabled), nullptr);
}

}  // namespace

void CheckList::setRows(std::vector<Row> rows) {
  rows_ = std::move(rows);
  modelIsStale_ = true;
  refresh(false);
}

void CheckList::tickAll(bool on) {
  for (Row& row : rows_)
    if (row.isEnabled) row.isTicked = on;
  refresh(false);
}

void CheckList::toggle(size_t number) {
  if (!isEnabled() || number >= rows_.size() || !rows_[number].isEnabled) return;
  rows_[number].isTicked = !rows_[number].isTicked;
  refresh(false);
  send(WidgetEvent::Changed);
}

GtkWidget* CheckList::build() {
  GtkWidget* scroller = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_scrolled_window_set_shadow_type(GTK_SCROLLED_WINDOW(scroller), GTK_SHADOW_IN);
  view_ = gtk_tree_view_new();
  addColumns();
  gtk_container_add(GTK_CONTAINER(scroller), view_);
  gtk_widget_show(view_);
  listen<&CheckList::keyPressed>(view_, "key-press-event");
  listen<&CheckList::cursorMoved>(view_, "cursor-changed");
  return scroller;
}

void CheckList::addColumns() {
  GtkTreeView* view = GTK_TREE_VIEW(view_);
  GtkCellRenderer* box = gtk_cell_renderer_toggle_new();
  listen<&CheckList::boxClicked>(box, "toggled");
  gtk_tree_view_insert_column_with_data_func(view, -1, "", box, &fillBox, this, nullptr);
  for (size_t column = 0; column < titles_.size(); ++column) {
    GtkCellRenderer* text = gtk_cell_renderer_text_new();
    gtk_cell_renderer_set_padding(text, scaled(4), scaled(3));
    g_object_set_data(G_OBJECT(text), "column", GSIZE_TO_POINTER(column));
    if (column + 1 == titles_.size()) g_object_set(text, "ellipsize", PANGO_ELLIPSIZE_END, nullptr);
    gtk_tree_view_insert_column_with_data_func(view, -1, titles_[column].c_str(), text, &fillText, this, nullptr);
  }
}

void CheckList::update() {
  gtk_widget_queue_draw(view_);
  if (!std::exchange(modelIsStale_, false)) return;
  GtkListStore* store = gtk_list_store_new(2, G_TYPE_UINT, G_TYPE_STRING);
  for (guint number = 0; number < rows_.size(); ++number) {
    char* words = nullptr;
    pango_parse_markup(rows_[number].cells.back().c_str(), -1, 0, nullptr, &words, nullptr, nullptr);
    gtk_list_store_insert_with_values(store, nullptr, int(number), kNumber, number, kWords, words, -1);
    g_free(words);
  }
  gtk_tree_view_set_model(GTK_TREE_VIEW(view_), GTK_TREE_MODEL(store));
  gtk_tree_view_set_search_column(GTK_TREE_VIEW(view_), kWords);
  g_object_unref(store);
}

Widths CheckList::measureWidths() { return {20 * characterWidth(), 40 * characterWidth()}; }

int CheckList::measureHeight(int) { return placement().minHeight > 0 ? 0 : 6 * (lineHeight() + 6); }

void CheckList::boxClicked(const char* path) { toggle(std::stoul(path)); }

gboolean CheckList::keyPressed(GdkEventKey* event) {
  const std::optional<size_t> row = event->keyval == GDK_KEY_space ? rowOfCursor() : std::nullopt;
  if (row) toggle(*row);
  return row.has_value();
}

void CheckList::cursorMoved() {
  if (const std::optional<size_t> row = rowOfCursor(); row && whenRowIsChosen) shielded([&] { whenRowIsChosen(*row); });
}

std::optional<size_t> CheckList::rowOfCursor() const {
  GtkTreePath* path = nullptr;
  gtk_tree_view_get_cursor(GTK_TREE_VIEW(view_), &path, nullptr);
  if (!path) return std::nullopt;
  const auto row = size_t(gtk_tree_path_get_indices(path)[0]);
  gtk_tree_path_free(path);
  return row;
}

}  // namespace viewer
