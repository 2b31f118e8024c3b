/*
 * Shows the children that are set visible as pages of a GTK notebook, each inside a holder that
 * holders_ remembers. update() walks the children in order and adds those without a holder.
 * childChanged() throws away a child's holder and asks for a refresh, so that the tab is made anew
 * with the present text. The page in front is kept in selected_, which both select() and GTK's
 * switch-page signal set.
 */
#include "host/widgets/controls/Notebook.h"

#include <algorithm>

#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kFrameWidth = 2;  // at most, round the pages

}  // namespace

Widget* Notebook::current() const {
  // A selected page that has moved to another parent or been hidden no longer counts; the first
  // shown page takes its place.
  if (selected_ && selected_->parent() == this && selected_->isSetVisible()) return selected_.get();
  const auto first = std::ranges::find_if(children(), &Widget::isSetVisible);
  return first != children().end() ? *first : nullptr;
}

void Notebook::select(Widget& page) {
  selected_ = &page;
  refresh(false);
}

GtkWidget* Notebook::build() {
  GtkWidget* const notebook = gtk_notebook_new();
  listen<&Notebook::switched>(notebook, "switch-page");
  return notebook;
}

// The holder asks GTK for no room, so what the GTK notebook asks for is the room of its tabs and its frame.
void Notebook::addPage(Widget& page, int position) {
  GtkWidget* const holder = holders_[&page] = gtk_alignment_new(0, 0, 1, 1);
  gtk_widget_set_size_request(holder, 0, 0);
  gtk_container_add(GTK_CONTAINER(holder), page.gtk());
  gtk_widget_show(holder);
  GtkWidget* const title = gtk_label_new(page.text().c_str());
  gtk_misc_set_padding(GTK_MISC(title), scaled(kFieldSpacing), scaled(1));
  gtk_notebook_insert_page(GTK_NOTEBOOK(gtk()), holder, title, position);
}

void Notebook::update() {
  // Counts shown pages only, as GTK does: with the second of three children hidden, the third is
  // page 1.
  int position = 0;
  for (Widget* page : children()) {
    if (!page->isSetVisible()) continue;
    if (!holders_.contains(page)) addPage(*page, position);
    if (page == current()) gtk_notebook_set_current_page(GTK_NOTEBOOK(gtk()), position);
    ++position;
  }
}

void Notebook::childChanged(Widget& child) {
  const Quiet quiet(*this);
  if (const auto held = holders_.extract(&child)) {
    // The page must leave the holder first, since destroying a GTK container destroys what is in
    // it.
    if (GtkWidget* page = gtk_bin_get_child(GTK_BIN(held.mapped())))
      gtk_container_remove(GTK_CONTAINER(held.mapped()), page);
    gtk_widget_destroy(held.mapped());
  }
  refresh();
}

void Notebook::switched(gpointer, guint number) {
  GtkWidget* const holder = gtk_notebook_get_nth_page(GTK_NOTEBOOK(gtk()), gint(number));
  selected_ = owning(gtk_bin_get_child(GTK_BIN(holder)));
}

Widths Notebook::measureWidths() {
  int width = Widget::measureWidths().least;
  // The widest page decides, also when it is behind: pages of 200 and 300 need 304 with the frame.
  for (Widget* page : children())
    if (page->isSetVisible()) width = std::max(width, page->widths().natural + 2 * kFrameWidth);
  return {width, width};
}

int Notebook::measureHeight(int width) {
  int height = 0;
  for (Widget* page : children())
    if (page->isSetVisible()) height = std::max(height, page->heightAt(width - 2 * kFrameWidth));
  return Widget::measureHeight(width) + height;
}

}  // namespace viewer
