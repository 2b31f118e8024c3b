/*
 * Lays out the search row and turns what is typed or clicked there into searches. Return,
 * Shift+Return and the two direction buttons all end in find(), which reads the entry afresh and
 * hands on the document and scope that open() stored. So open() has to come before a search.
 */
#include "host/view/window/FindBar.h"

#include <gdk/gdkkeysyms.h>

#include <string>
#include <utility>

#include "host/core/Encodings.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

GtkWidget* addButton(GtkWidget* row, const char* label) {
  GtkWidget* button = gtk_button_new_with_mnemonic(label);
  gtk_box_pack_start(GTK_BOX(row), button, FALSE, FALSE, 0);
  return button;
}

}  // namespace

FindBar::FindBar(std::function<void()> whenClosed) : whenClosed_(std::move(whenClosed)) {
  row_ = gtk_hbox_new(FALSE, 6);
  gtk_container_set_border_width(GTK_CONTAINER(row_), 4);
  entry_ = gtk_entry_new();
  gtk_entry_set_width_chars(GTK_ENTRY(entry_), 30);
  answer_ = gtk_label_new("");
  atk_object_set_name(gtk_widget_get_accessible(entry_), "Find");
  label_ = gtk_label_new("");
  gtk_box_pack_start(GTK_BOX(row_), label_, FALSE, FALSE, 4);
  gtk_box_pack_start(GTK_BOX(row_), entry_, FALSE, FALSE, 0);
  connect<&FindBar::next>(entry_, "activate", this);
  connect<&FindBar::typed>(entry_, "key-press-event", this);
  connect<&FindBar::previous>(addButton(row_, "_Previous"), "clicked", this);
  connect<&FindBar::next>(addButton(row_, "_Next"), "clicked", this);
  gtk_box_pack_start(GTK_BOX(row_), answer_, FALSE, FALSE, 6);
  GtkWidget* const closer = newCloseButton("Close (Esc)");
  gtk_box_pack_end(GTK_BOX(row_), closer, FALSE, FALSE, 0);
  connect<&FindBar::close>(closer, "clicked", this);
  gtk_widget_show_all(row_);
  // The children stay marked as shown and only the row is hidden, so open() needs to show nothing
  // but the row.
  gtk_widget_hide(row_);
}

void FindBar::open(HVDoc document, FindIn where) {
  document_ = document;
  where_ = where;
  gtk_label_set_text(GTK_LABEL(label_), where == FindIn::kComments ? "Find in comments:" : "Find:");
  gtk_label_set_text(GTK_LABEL(answer_), "");
  gtk_widget_show(row_);
  gtk_widget_grab_focus(entry_);  // and selects what was looked for last
}

void FindBar::close() {
  gtk_widget_hide(row_);
  whenClosed_();
}

void FindBar::find(FindDirection direction) {
  const std::u16string text = fromUTF8(gtk_entry_get_text(GTK_ENTRY(entry_)));
  bool isStopped = false;
  // An empty entry starts no search, and one that the person stopped counts as done. "Not found"
  // is left for a search that ran through without a match.
  const bool isDone = text.empty() || findNext(document_, text, direction, where_, &isStopped) || isStopped;
  gtk_label_set_text(GTK_LABEL(answer_), isDone ? "" : "Not found");
}

// Runs before the entry's own handling. Plain Return gives FALSE, so the entry goes on to emit
// "activate", which calls next(); Shift+Return is taken here and searches backwards.
gboolean FindBar::typed(GdkEventKey* event) {
  const bool isReturn = event->keyval == GDK_KEY_Return || event->keyval == GDK_KEY_KP_Enter;
  if (event->keyval == GDK_KEY_Escape) {
    close();
  } else if (isReturn && event->state & GDK_SHIFT_MASK) {
    previous();
  } else {
    return FALSE;
  }
  return TRUE;
}

}  // namespace viewer
