/*
 * Shows an EntryList in GTK, as a combo box or as a tree view with columns. A change to the
 * entries marks the model stale and queues one idle call, which builds a new GtkTreeStore if
 * needed and then brings the selection in line. The rows carry handles, and the cell functions
 * look up the entry by its handle whenever GTK asks for a cell. In the other direction, GTK's
 * signals lead to takeChoice(), which writes the user's choice into the entries and then sends
 * Changed.
 */
#include "host/widgets/controls/Lists.h"

#include <algorithm>
#include <bit>

#include "host/widgets/HandleTable.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

// Holds the entry's handle, not its address, so that a row which outlives its entry finds null.
constexpr int kHandleColumn = 0;
constexpr size_t kLongestEntry = 300;
constexpr int kWidestPopup = 36;   // characters
constexpr int kMostInMenu = 2000;  // GTK makes a widget of each, in a time that grows with their square

std::string shownText(const Entry& entry, size_t column) {
  std::string text = abridged(entry.text(column), kLongestEntry);
  // Line breaks and tabs become spaces, so that a row stays one line high.
  std::ranges::replace_if(
      text, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
  return text;
}

// The caller owns the picture that is returned. The drawing is a copy, so it stays whole even if
// the painter sets another one on the list.
GdkPixbuf* newDrawnPicture(Entry& entry, const EntryList::Drawing drawing) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, drawing.width, drawing.height);
  cairo_t* cairo = cairo_create(surface);
  shielded([&] { drawing.painter(entry, cairo, {0, 0, drawing.width, drawing.height}); });
  cairo_destroy(cairo);
  // Cairo may hold back drawing until the flush, so the pixels are read only after it.
  cairo_surface_flush(surface);
  GdkPixbuf* picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, drawing.width, drawing.height);
  for (int y = 0; y < drawing.height; ++y) {
    const auto* from = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                         y * cairo_image_surface_get_stride(surface));
    guchar* to = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture);
    for (int x = 0; x < drawing.width; ++x) {
      const uint32_t alpha = from[x] >> 24;
      // Cairo's colours are multiplied by alpha and packed in one word, while a pixbuf wants plain
      // bytes in the order red, green, blue, alpha. A red of 64 at alpha 128 becomes 64 * 255 /
      // 128 = 127. At alpha 0 there is nothing to divide by, and the colour is 0.
      for (int shift : {16, 8, 0}) *to++ = guchar(alpha ? (from[x] >> shift & 0xFF) * 255 / alpha : 0);
      *to++ = guchar(alpha);
    }
  }
  cairo_surface_destroy(surface);
  return picture;
}

}  // namespace

// --- ListControl

ListControl::ListControl() : entries_(*this, [this](EntryList::Change change) { entriesChanged(change); }) {}

void ListControl::dispose() {
  // The queued call holds a bare pointer to this control, so it must not outlive it.
  if (pendingShow_) g_source_remove(std::exchange(pendingShow_, 0));
}

void ListControl::choose(Entry& entry) {
  if (isEnabled()) takeChoice({&entry});
}

// Marks are the program's way of choosing, so they go when the user chooses.
void ListControl::takeChoice(const std::vector<Entry*>& chosen) {
  // Clears the old choice first. In a list that allows one entry, select() would do so by itself,
  // but with many allowed it only adds.
  entries_.selectOnly(nullptr);
  entries_.forEach([](Entry& entry) { entry.mark(false); });
  for (Entry* entry : chosen) entry->select(true);
  // Comes last, so that a listener already finds the new selection in the entries.
  send(WidgetEvent::Changed);
}

void ListControl::entriesChanged(EntryList::Change change) {
  if (isDying()) return;
  // The first change of Contents after a model was shown empties rows_, whose keys may point to
  // entries that are gone. Until the next model is built rows_ stays empty, so further changes
  // need not clear it again.
  if (change == EntryList::Change::Contents && !std::exchange(modelIsStale_, true)) rows_.clear();
  // Before the widget is made there is nothing to show. With a call already queued, this change
  // goes along with it: inserting 1000 entries builds the model once.
  if (!gtkIfMade() || pendingShow_) return;
  pendingShow_ = g_idle_add_full(
      G_PRIORITY_HIGH,
      [](gpointer list) {
        // Zero before showing, since this source ends with the return below. A change made
        // meanwhile can then queue another call.
        static_cast<ListControl*>(list)->pendingShow_ = 0;
        static_cast<ListControl*>(list)->showEntriesNow();
        return gboolean(FALSE);
      },
      this, nullptr);
}

void ListControl::showEntriesNow() {
  if (!gtkIfMade()) return;
  // Held to the end, because GTK emits "changed" for a model or selection set by the program just
  // as for the user's.
  const Quiet quiet(*this);
  // A change of selection alone leaves the model, and with it the scroll position, in place.
  if (std::exchange(modelIsStale_, false)) {
    GtkTreeStore* store = gtk_tree_store_new(2, G_TYPE_UINT64, G_TYPE_STRING);
    fill(store, entries_, nullptr);
    showModel(GTK_TREE_MODEL(store));
    // The view holds its own reference by now.
    g_object_unref(store);
  }
  showSelection();
}

// Fills the store from the back, because it finds its end only by walking there.
void ListControl::fill(GtkTreeStore* store, const EntryList& list, GtkTreeIter* parent) {
  // The limit is for each level of a pop-up list. Entries beyond it get no row, and rowOf() gives
  // null for them.
  const int count = dynamic_cast<ListBox*>(this) ? list.count() : std::min(list.count(), kMostInMenu);
  for (int i = count - 1; i >= 0; --i) {
    const Entry& entry = *list.at(i);
    GtkTreeIter row;
    // Inserting at 0 while counting down leaves the rows in the order of the entries. A row has to
    // exist before its children are filled in below it.
    gtk_tree_store_insert_with_values(store, &row, parent, 0, kHandleColumn, std::bit_cast<guint64>(entry.handle()),
                                      kTextColumn, shownText(entry, 0).c_str(), -1);
    // An iterator of a GtkTreeStore stays valid as long as its row exists, so it can be kept until
    // the model is replaced.
    rows_[&entry] = row;
    if (entry.children()) fill(store, *entry.children(), &row);
  }
}

// Null if the entry has been removed since the row was made. The callers have to check, because
// GTK may ask about old rows until the queued call has run.
Entry* ListControl::entryAt(GtkTreeModel* model, GtkTreeIter* row) {
  guint64 handle = 0;
  gtk_tree_model_get(model, row, kHandleColumn, &handle, -1);
  return Entry::find(std::bit_cast<Entry::Handle>(handle));
}

gboolean ListControl::isSeparator(GtkTreeModel* model, GtkTreeIter* row, gpointer) {
  const Entry* entry = entryAt(model, row);
  return entry && entry->isSeparator();
}

GtkTreeIter* ListControl::rowOf(const Entry* entry) {
  const auto found = rows_.find(entry);
  return found == rows_.end() ? nullptr : &found->second;
}

// Serves combo boxes and tree view columns alike, as both are a GtkCellLayout. The column is an
// index into the texts of the entry, not a place on the screen. Pictures appear in column 0 only.
void ListControl::addCells(GtkCellLayout* layout, size_t column) {
  if (column == 0) {
    GtkCellRenderer* picture = gtk_cell_renderer_pixbuf_new();
    gtk_cell_layout_pack_start(layout, picture, FALSE);
    gtk_cell_layout_set_cell_data_func(
        layout, picture,
        [](GtkCellLayout*, GtkCellRenderer* cell, GtkTreeModel* model, GtkTreeIter* row, gpointer) {
          Entry* entry = entryAt(model, row);
          // Takes a reference here because newDrawnPicture() returns one too, so that a single
          // unref below fits both cases. A picture of the entry's own goes before the painter.
          GdkPixbuf* shown = entry && entry->picture() ? GDK_PIXBUF(g_object_ref(entry->picture())) : nullptr;
          if (entry && !shown && entry->list().drawing().painter)
            shown = newDrawnPicture(*entry, entry->list().drawing());
          // Without a picture the cell is hidden and takes no room.
          g_object_set(cell, "pixbuf", shown, "visible", gboolean(shown != nullptr), "xpad", 2, nullptr);
          if (shown) g_object_unref(shown);
        },
        nullptr, nullptr);
  }
  GtkCellRenderer* text = gtk_cell_renderer_text_new();
  if (GTK_IS_TREE_VIEW_COLUMN(layout)) gtk_cell_renderer_set_padding(text, scaled(4), scaled(3));
  gtk_cell_layout_pack_start(layout, text, TRUE);
  gtk_cell_layout_set_cell_data_func(
      layout, text,
      [](GtkCellLayout* holder, GtkCellRenderer* cell, GtkTreeModel* model, GtkTreeIter* row, gpointer column) {
        const Entry* entry = entryAt(model, row);
        std::string shown = entry ? shownText(*entry, GPOINTER_TO_SIZE(column)) : "";
        // Outside a tree view the text is cut a second time, to 2 * 36 = 72 characters.
        if (!GTK_IS_TREE_VIEW_COLUMN(holder)) shown = abridged(shown, 2 * kWidestPopup);
        // The mark is part of the text and is put only before column 0, and not on an entry that
        // is selected as well.
        if (entry && entry->isMarked() && !entry->isSelected() && !column) shown = "✓ " + shown;
        // An open pop-up list is as wide as its texts; everywhere else they give way.
        const bool givesWay = !GTK_IS_CELL_VIEW(holder) || !gtk_widget_get_ancestor(GTK_WIDGET(holder), GTK_TYPE_MENU);
        // The text is grey with its list: GTK would write the chosen row of a grey list white on white. A column that
        // is just being removed has no list.
        GtkWidget* const list = GTK_IS_TREE_VIEW_COLUMN(holder)
                                    ? gtk_tree_view_column_get_tree_view(GTK_TREE_VIEW_COLUMN(holder))
                                    : nullptr;
        const bool isSensitive = !list || gtk_widget_is_sensitive(list);
        g_object_set(cell, "text", shown.c_str(), "ellipsize", givesWay ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE,
                     "sensitive", gboolean(isSensitive), nullptr);
      },
      GSIZE_TO_POINTER(column), nullptr);
}

// Looks at the first 200 entries of the top level, which bounds the time for long lists. With
// characters 7 wide, a long text counts as 36 * 7 = 252, and a picture of 16 adds 20, which makes
// 272. Entries without a picture count with the width of the drawing, which is 0 if none is set.
int ListControl::widestText() {
  int widest = 0;
  for (int i = 0; i < std::min(entries_.count(), 200); ++i) {
    const Entry& entry = *entries_.at(i);
    const int picture = entry.picture() ? gdk_pixbuf_get_width(entry.picture()) : entries_.drawing().width;
    widest = std::max(widest, std::min(measureText(shownText(entry, 0)).width, kWidestPopup * characterWidth()) +
                                  (picture ? picture + 4 : 0));
  }
  return widest;
}

// --- PopupList

void PopupList::setText(std::string text) {
  Entry* match = nullptr;
  entries_.forEach([&](Entry& entry) {
    if (!match && !entry.isSeparator() && entry.text() == text) match = &entry;
  });
  entries_.selectOnly(match);
}

std::string PopupList::text() const { return entries_.firstSelected() ? entries_.firstSelected()->text() : ""; }

void PopupList::setFocusOnClick(bool on) {
  focusesOnClick_ = on;
  refresh(false);
}

GtkWidget* PopupList::build() {
  GtkWidget* combo = gtk_combo_box_new();
  addCells(GTK_CELL_LAYOUT(combo));
  gtk_combo_box_set_row_separator_func(GTK_COMBO_BOX(combo), &isSeparator, nullptr, nullptr);
  listen<&PopupList::chosen>(combo, "changed");
  return combo;
}

void PopupList::update() {
  gtk_combo_box_set_focus_on_click(GTK_COMBO_BOX(gtk()), focusesOnClick_);
  // Does not wait for the queued call. If one is pending, it will find the model fresh and only
  // check the selection.
  showEntriesNow();
}

void PopupList::entriesChanged(EntryList::Change change) {
  ListControl::entriesChanged(change);
  // The width depends on the texts and the height on the drawing, so new contents need a new
  // layout. A new selection does not.
  if (change == EntryList::Change::Contents) invalidateLayout();
}

// The width comes from the entries themselves: GTK's own idea of the size lags behind them.
Widths PopupList::measureWidths() {
  const int frame = scaled(20) + 26;
  // With a frame of 46 and characters 7 wide, entries 100 wide give {74, 146}, and an empty list
  // gives {74, 74}.
  return {frame + 4 * characterWidth(), frame + std::max(widestText(), 4 * characterWidth())};
}

int PopupList::measureHeight(int width) {
  return std::max({Widget::measureHeight(width), controlHeight(), entries_.drawing().height + 10});
}

void PopupList::showModel(GtkTreeModel* model) { gtk_combo_box_set_model(GTK_COMBO_BOX(gtk()), model); }

void PopupList::showSelection() {
  // A null row leaves the combo box with no active entry. That happens with no selection, and also
  // when the selected entry lies beyond kMostInMenu.
  gtk_combo_box_set_active_iter(GTK_COMBO_BOX(gtk()), rowOf(entries_.firstSelected()));
}

void PopupList::chosen() {
  GtkTreeIter row;
  // "changed" also comes when no row is active any more, which is not a choice.
  if (!gtk_combo_box_get_active_iter(GTK_COMBO_BOX(gtk()), &row)) return;
  if (Entry* entry = entryAt(gtk_combo_box_get_model(GTK_COMBO_BOX(gtk())), &row)) choose(*entry);
}

// --- ListBox

size_t ListBox::addColumn(Column column, int position) {
  const size_t number = columns_.size();
  columns_.push_back(std::move(column));
  order_.insert(position >= 0 && size_t(position) < number ? order_.begin() + position : order_.end(), number);
  columnsAreStale_ = true;
  refresh(false);
  return number;
}

// Takes a column's number, not its place. This only shows the arrow; the entries keep their order.
void ListBox::showSortColumn(int column, bool descending) {
  sortColumn_ = column;
  sortsDescending_ = descending;
  refresh(false);
}

// The scroller is the outer widget that is returned, while view_ is the tree view within it, on
// which the rest of the class works.
GtkWidget* ListBox::build() {
  GtkWidget* scroller = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_AUTOMATIC, GTK_POLICY_AUTOMATIC);
  gtk_scrolled_window_set_shadow_type(GTK_SCROLLED_WINDOW(scroller), GTK_SHADOW_IN);
  view_ = gtk_tree_view_new();
  gtk_tree_view_set_row_separator_func(GTK_TREE_VIEW(view_), &isSeparator, nullptr, nullptr);
  gtk_container_add(GTK_CONTAINER(scroller), view_);
  gtk_widget_show(view_);
  listen<&ListBox::selectionChanged>(gtk_tree_view_get_selection(GTK_TREE_VIEW(view_)), "changed");
  listen<&ListBox::rowActivated>(view_, "row-activated");
  listen<&ListBox::rowExpanded>(view_, "row-expanded");
  listen<&ListBox::rowCollapsed>(view_, "row-collapsed");
  return scroller;
}

void ListBox::makeColumns() {
  GtkTreeView* view = GTK_TREE_VIEW(view_);
  while (GtkTreeViewColumn* old = gtk_tree_view_get_column(view, 0)) gtk_tree_view_remove_column(view, old);
  // A list without declared columns still gets one, with no title, for text 0.
  for (size_t number : order_.empty() ? std::vector<size_t>{0} : order_) {
    const Column wanted = order_.empty() ? Column{} : columns_[number];
    GtkTreeViewColumn* column = gtk_tree_view_column_new();
    addCells(GTK_CELL_LAYOUT(column), number);
    GtkWidget* title = gtk_label_new(abridged(wanted.title, kLongestEntry).c_str());  // "_" is no access key here
    gtk_widget_show(title);
    gtk_tree_view_column_set_widget(column, title);
    gtk_tree_view_column_set_resizable(column, order_.size() > 1);
    // A width of 0 or less means that the column shares the spare room; others are fixed at their
    // width.
    gtk_tree_view_column_set_expand(column, wanted.width <= 0);
    if (wanted.width > 0) {
      gtk_tree_view_column_set_sizing(column, GTK_TREE_VIEW_COLUMN_FIXED);
      gtk_tree_view_column_set_fixed_width(column, wanted.width);
    }
    listen<&ListBox::headingClicked>(column, "clicked");
    gtk_tree_view_append_column(view, column);
  }
  gtk_tree_view_set_headers_visible(view, std::ranges::any_of(columns_, [](auto& one) { return !one.title.empty(); }));
}

void ListBox::update() {
  // Columns come first, since the headings are set on them and the rows are drawn through them.
  if (std::exchange(columnsAreStale_, false)) makeColumns();
  showHeadings();
  showEntriesNow();
}

void ListBox::showHeadings() {
  for (size_t place = 0; place < order_.size(); ++place) {
    GtkTreeViewColumn* column = gtk_tree_view_get_column(GTK_TREE_VIEW(view_), int(place));
    gtk_tree_view_column_set_clickable(column, bool(whenHeadingIsClicked));
    // Compares numbers: makeColumns() appends the columns in the order of order_, so the place
    // leads to the number.
    gtk_tree_view_column_set_sort_indicator(column, int(order_[place]) == sortColumn_);
    gtk_tree_view_column_set_sort_order(column, sortsDescending_ ? GTK_SORT_DESCENDING : GTK_SORT_ASCENDING);
  }
}

Widths ListBox::measureWidths() { return {10 * characterWidth(), 26 * characterWidth()}; }

int ListBox::measureHeight(int) { return placement().minHeight > 0 ? 0 : 6 * (lineHeight() + 6); }

void ListBox::showModel(GtkTreeModel* model) {
  GtkTreeView* view = GTK_TREE_VIEW(view_);
  gtk_tree_selection_set_mode(gtk_tree_view_get_selection(view),
                              entries_.allowsMany() ? GTK_SELECTION_MULTIPLE : GTK_SELECTION_SINGLE);
  GtkTreePath* firstShown = nullptr;
  // Read before the old model goes, to return to the same row afterwards. A view that is not
  // realized has no visible range.
  if (gtk_widget_get_realized(view_)) gtk_tree_view_get_visible_range(view, &firstShown, nullptr);
  gtk_tree_view_set_model(view, model);
  showHeadings();  // GTK drops the arrow of the sort column with the old model
  // Typing in the list searches this column of the store; the cells themselves read the entry.
  gtk_tree_view_set_search_column(view, kTextColumn);
  bool hasLevels = false;
  entries_.forEach([&](const Entry& entry) { hasLevels |= entry.children() != nullptr; });
  gtk_tree_view_set_show_expanders(view, hasLevels);
  // The path is a position, so it finds no row if the new list is shorter, and the view is then
  // not scrolled to it.
  if (GtkTreeIter row; firstShown && gtk_tree_model_get_iter(model, &row, firstShown))
    gtk_tree_view_scroll_to_cell(view, firstShown, nullptr, TRUE, 0, 0);
  gtk_tree_path_free(firstShown);
}

void ListBox::showSelection() {
  GtkTreeView* view = GTK_TREE_VIEW(view_);
  GtkTreeSelection* selection = gtk_tree_view_get_selection(view);
  const auto withPath = [&](const Entry& entry, auto use) {
    // Needs a row for the entry. fill() sets no limit for a ListBox, and showEntriesNow() renews
    // stale rows before it comes here.
    GtkTreePath* path = gtk_tree_model_get_path(gtk_tree_view_get_model(view), rowOf(&entry));
    use(path);
    gtk_tree_path_free(path);
  };
  // Expansion goes before selection, since GTK cannot select a row below a collapsed one.
  // forEach() visits parents first, which expanding needs too.
  entries_.forEach([&](Entry& entry) {
    if (!entry.children()) return;
    withPath(entry, [&](GtkTreePath* path) {
      entry.isExpanded() ? gtk_tree_view_expand_row(view, path, FALSE) : gtk_tree_view_collapse_row(view, path);
    });
  });
  std::vector<Entry*> wanted;
  entries_.forEach([&](Entry& entry) {
    if (entry.isSelected()) wanted.push_back(&entry);
  });
  // Both lists are in the order of the tree, so they can be compared directly. Stopping here when
  // they agree keeps the cursor and the scroll position where the user left them.
  if (wanted == shownSelection()) return;
  gtk_tree_selection_unselect_all(selection);
  if (wanted.empty()) return;
  // Setting the cursor selects its row alone, so it has to come before the others are added.
  withPath(*wanted.front(), [&](GtkTreePath* path) { gtk_tree_view_set_cursor(view, path, nullptr, FALSE); });
  for (const Entry* entry : wanted) gtk_tree_selection_select_iter(selection, rowOf(entry));
}

std::vector<Entry*> ListBox::shownSelection() const {
  std::vector<Entry*> selected;
  gtk_tree_selection_selected_foreach(
      gtk_tree_view_get_selection(GTK_TREE_VIEW(view_)),
      [](GtkTreeModel* model, GtkTreePath*, GtkTreeIter* row, gpointer all) {
        if (Entry* entry = entryAt(model, row)) static_cast<std::vector<Entry*>*>(all)->push_back(entry);
      },
      &selected);
  return selected;
}

void ListBox::selectionChanged() {
  const std::vector<Entry*> selected = shownSelection();
  // GTK may emit "changed" when nothing is different. The same count, with each shown entry
  // already selected, means the same set, and no event is sent.
  if (int(selected.size()) == entries_.selectedCount() && std::ranges::all_of(selected, &Entry::isSelected)) return;
  takeChoice(selected);
}

void ListBox::rowActivated(GtkTreePath*, GtkTreeViewColumn*) { send(WidgetEvent::Activated); }

void ListBox::rowExpanded(GtkTreeIter* row, GtkTreePath*) {
  // Records what the user did, so that the next showSelection() does not collapse the row again.
  if (Entry* entry = entryAt(gtk_tree_view_get_model(GTK_TREE_VIEW(view_)), row)) entry->expand(true);
}

void ListBox::rowCollapsed(GtkTreeIter* row, GtkTreePath*) {
  if (Entry* entry = entryAt(gtk_tree_view_get_model(GTK_TREE_VIEW(view_)), row)) entry->expand(false);
}

void ListBox::headingClicked() {
  for (size_t place = 0; place < order_.size(); ++place) {
    GtkTreeViewColumn* column = gtk_tree_view_get_column(GTK_TREE_VIEW(view_), int(place));
    if (!g_signal_get_invocation_hint(column)) continue;  // only the one whose signal is under way has one
    // Works on copies, so the callee may add columns or replace whenHeadingIsClicked. It gets the
    // column's number, not its place.
    shielded([number = order_[place], tell = whenHeadingIsClicked] { tell(number); });
    return;
  }
}

}  // namespace viewer
