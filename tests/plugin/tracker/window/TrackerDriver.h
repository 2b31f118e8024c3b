// Base of the tests of the Review Tracker's window, with the real Synchronizer and a web server for feeds.
#pragma once

#include <map>
#include <mutex>

#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/tracker/sources/CReviewTrackerContainer.h"
#include "plugin/tracker/window/CTrackerModule.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/OnScreen.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

// Reads the tree that is on the screen.
template <class Driver>
class WithTracker : public Driver {
 protected:
  using Rows = std::vector<std::string>;

  // Answers the rows as they are drawn: two blanks for each level, and "*" behind what is bold.
  static Rows rows() {
    // Without a tree the answer is empty, so becomes({}) also holds when a text stands in the
    // place of the tree.
    Rows all;
    GtkWidget* const tree = driver::findWidget([](GtkWidget* widget) { return GTK_IS_TREE_VIEW(widget); });
    if (tree) addRows(GTK_TREE_VIEW(tree), nullptr, "", all);
    return all;
  }

  static std::string selectedRow() {
    GtkTreeView* const tree =
        GTK_TREE_VIEW(driver::findWidget([](GtkWidget* widget) { return GTK_IS_TREE_VIEW(widget); }));
    GtkTreeIter row;
    // The text has the star of a bold row but no indent, as in "B (1)*". It is empty if nothing is
    // selected.
    return gtk_tree_selection_get_selected(gtk_tree_view_get_selection(tree), nullptr, &row) ? rowText(tree, &row) : "";
  }

  testing::AssertionResult becomes(const Rows& wanted) {
    if (this->waitFor([&] { return rows() == wanted; })) return testing::AssertionSuccess();
    // The rows are read once more here, so the message shows what was there when the time was up.
    return testing::AssertionFailure() << "the rows are " << testing::PrintToString(rows());
  }

 private:
  static std::string rowText(GtkTreeView* tree, GtkTreeIter* row) {
    GtkTreeViewColumn* const column = gtk_tree_view_get_column(tree, 0);
    // Has the column fill its cells for this row as it does for drawing. The text and weight read
    // below are thus what a person sees, not what the model holds.
    gtk_tree_view_column_cell_set_cell_data(column, gtk_tree_view_get_model(tree), row, FALSE, FALSE);
    GList* const cells = gtk_cell_layout_get_cells(GTK_CELL_LAYOUT(column));
    gchar* text = nullptr;
    int weight = 0;
    // The text is in the last cell, behind the icon. GLib hands out a copy of the string, so it is
    // freed here, while the list of cells is freed without the cells.
    g_object_get(g_list_last(cells)->data, "text", &text, "weight", &weight, nullptr);
    const std::string shown = std::string(text) + (weight == PANGO_WEIGHT_BOLD ? "*" : "");
    g_free(text);
    g_list_free(cells);
    return shown;
  }

  static void addRows(GtkTreeView* tree, GtkTreeIter* parent, const std::string& indent, Rows& all) {
    GtkTreeModel* const model = gtk_tree_view_get_model(tree);
    GtkTreeIter row;
    // A null parent stands for the top level. Each row is followed by its children before the next
    // one comes, and closed branches are included, so rows() can name rows that are not on the
    // screen.
    for (bool has = gtk_tree_model_iter_children(model, &row, parent); has;
         has = gtk_tree_model_iter_next(model, &row)) {
      all.push_back(indent + rowText(tree, &row));
      addRows(tree, &row, indent + "  ", all);
    }
  }
};

class TrackerDriver : public WithTracker<WindowDriver> {
 protected:
  void TearDown() override {
    WindowDriver::TearDown();
    TrackerPanelShow(false);
  }

  static CResourceManager& resources() { return *CResourceManager::sm_instance; }

  bool showsPart(std::string_view part) const {
    return std::ranges::any_of(texts(), [&](const std::string& text) { return text.find(part) != text.npos; });
  }

  void show(const char* container) {
    run([=] { TrackerPanelShow(container, true); });
  }

  void subscribe(const std::string& url) {
    // The button is only on the tab of subscriptions, so that tab is brought to the front if need
    // be.
    if (!shows("Subscribe")) click("Subscriptions");
    click("Subscribe");
    window("Add Subscription");
    // The dialog may already hold an address from the clipboard, which the typing must replace.
    press("ctrl+a");
    type(url + "\n");
  }

  // All that the tracker and the Synchronizer have in memory goes.
  void restart() {
    // Takes down the window first and the process last, then starts the parts in the opposite
    // order, so that each one finds what it was built on. The panel stays hidden until show() is
    // called.
    TrackerPanelShow(false);
    ReviewPanelDestroy();
    CVORezozuzTerm();
    CResourceManagerTerm();
    endSynchronizer();
    CResourceManagerInit();
    CVORezozuzInit();
    ReviewPanelInit();
    settle();
  }

  // Answers the address. What was not put is answered with 404.
  std::string put(const std::string& name, const std::string& body) {
    // The web server asks for files while the test runs, so each access to the map takes the lock.
    // A second put() under the same name replaces the file for later requests.
    const std::lock_guard lock(mutex_);
    files_["/" + name] = body;
    return server.url(name);
  }
  void remove(const std::string& name) {
    const std::lock_guard lock(mutex_);
    files_.erase("/" + name);
  }

 private:
  std::optional<std::string> fileAt(const std::string& name) {
    const std::lock_guard lock(mutex_);
    // Answers a copy, so that put() may replace the text while the old one is still being sent.
    return files_.contains(name) ? std::optional(files_[name]) : std::nullopt;
  }

  std::mutex mutex_;
  std::map<std::string, std::string> files_;

 protected:
  // Stands behind the lock and the map on purpose of order: members are destroyed from the last to
  // the first, so the server ends before what its handler reads.
  ScriptedServer server{[this](ScriptedServer::Exchange& exchange) {
    const std::optional<std::string> body = fileAt(exchange.path);
    exchange.answer(body ? 200 : 404, body.value_or(""));
  }};
};

inline std::string feedOf(const std::string& title, const std::string& inside) {
  // Title and content go in as they are, so a test can pass markup, and must escape what is meant
  // as text. The namespace lets items use the "inbox:" elements.
  return "<rss version='2.0' xmlns:inbox='" MARQEL_INBOX_NAMESPACE "'><channel><title>" + title + "</title>" + inside +
         "</channel></rss>";
}

inline std::string itemOf(const std::string& title, const std::string& inside = "") {
  // The guid is the start of the title, so items of one feed need titles that differ within the
  // first 40 bytes, or they count as the same item.
  return "<item><title>" + title + "</title><guid>" + title.substr(0, 40) + "</guid>" + inside + "</item>";
}
