// The comments list in its window, with many comments: over 720 pages, and all on one page by one author on one day.
#include <gtk/gtk.h>

#include <deque>
#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/core/IdleCalls.h"
#include "host/core/InterfaceState.h"
#include "host/view/panels/PanelList.h"
#include "host/view/panels/Panels.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "tests/fixtures/ReviewText.h"
#include "tests/support/TestScreen.h"

namespace {

// Every tenth is a reply. The first page has none, so that drawing it takes no part in the figures.
std::string fileOfReview(int count, bool isOneGroup) {
  // With two pages the formula for the page below always gives 1, as i / count is less than one.
  // With 720 it spreads the notes evenly over pages 1 to 719: comment 500 of 1,000 lands on 1 +
  // 500 * 719 / 1000 = 360.
  const int pages = isOneGroup ? 2 : 720;
  ReviewText review(pages);
  for (int i = 0; i < count; i++) {
    // 11 and 20 share no factor, so neighbours differ in author and all twenty occur.
    const std::string author = isOneGroup ? "Ann" : "Reviewer " + std::to_string(i * 11 % 20);
    // Days run from 10 to 29 and minutes from 10 to 59, so both always have the two digits that a
    // PDF date needs.
    const std::string date = "/M (D:202601" + std::to_string(isOneGroup ? 10 : 10 + i * 17 % 20) + "12" +
                             std::to_string(10 + i * 7 % 50) + "00Z)";
    if (i % 10 == 9) {
      // Number i - 1 ends in 8 and is therefore always a note, never itself a reply.
      review.reply(i - 1, author, "Agreed.", date);
    } else {
      review.note(1 + int(int64_t(i) * (pages - 1) / count), 30 + i * 13 % 750, author, "Please check this figure.",
                  date);
    }
  }
  return review.file();
}

class List {
 public:
  // The scan finishes before the comments are collected, so annots_ is complete. Pending GTK
  // events are worked off here and do not fall into the first run.
  List(int count, bool isOneGroup) : document_(fileOfReview(count, isOneGroup)) {
    CAnnotScannerSyncScanPDDoc(document_);
    annots_ = gCPDAnnotFactory->getAnnotVector(document_);
    HavrViewUserInterface::showPanel(document_.shown(), AnnotManager_K);
    handler().resort();
    while (gtk_events_pending()) gtk_main_iteration();
  }
  ~List() { viewer::hidePanel(document_.shown()); }

  PDDoc document() const { return document_; }
  // Looked up on each call, because showAnew() ends the panels and a reference from before could
  // be stale.
  CHVAnnotPanelHandler& handler() const { return *CHVAnnotPanelHandler::getCHVAnnotPanelHandler(document_.shown()); }
  viewer::Panel& panel() const { return *viewer::shownPanelOf(document_.shown()); }
  // 7919 is prime and shares no factor with 1,000, 10,000 or 50,000, so all comments have their
  // turn before one repeats, and successive ones lie far apart: of 1,000 it takes 919, then 838.
  // An empty list would divide by zero.
  CPDAnnot* another() { return annots_[++turn_ * 7919 % annots_.size()]; }
  bool alternately() { return ++turn_ % 2; }

  void showAnew() const {
    viewer::endPanels(document_.shown());
    HavrViewUserInterface::showPanel(document_.shown(), AnnotManager_K);
    // Lays the window out at once instead of leaving it to a later turn of the main loop.
    gtk_container_check_resize(GTK_CONTAINER(gtk_widget_get_toplevel(shown().widget())));
  }
  // Rows, buttons and pixels as they are now.
  void paint() const {
    // The order matters: rows first, then the state of the buttons, then the pixels, which show
    // what the first two changed.
    shown().update();
    viewer::refreshInterfaceNow();
    gdk_window_process_updates(
        gtk_widget_get_window(gtk_bin_get_child(GTK_BIN(gtk_widget_get_toplevel(shown().widget())))), TRUE);
  }

 private:
  viewer::PanelList& shown() const { return *static_cast<viewer::PanelList*>(panel().display()); }

  bench::ShownDocument document_;
  // Bare pointers, so a measured work may destroy no comment but one it has made itself.
  std::vector<CPDAnnot*> annots_;
  size_t turn_ = 0;
};

// The lambdas capture nothing and so convert to plain function pointers; what has to last between
// runs lives in List.
const struct Measured {
  const char* name;
  void (*work)(List&);
} kMeasured[] = {
    {"first rows", [](List& list) { list.showAnew(); }},
    {"fill", [](List& list) { list.handler().resort(); }},
    {"sort by author or date",
     [](List& list) {
       // Alternating makes each run a real change of order, by author first.
       list.handler().setSorting({list.alternately() ? SortType::kSortByAuthor : SortType::kSortByDate});
     }},
    {"filter",
     [](List& list) {
       gCPDAnnotFilter->getSettings(list.document())[Filter_K][Class_K][Comment_K] = true;
       gCPDAnnotFilter->setSimpleFilter(list.document());
     }},
    {"jump", [](List& list) { list.panel().reveal(CHVPanelItem::of(list.another())->item()); }},
    {"change one", [](List& list) { list.another()->setParam(contents_K, "Changed.", kUserEdit); }},
    {"add and delete one",
     [](List& list) {
       const CAgg::HSAtomMap params{{type_K, Text_K}, {page_K, list.another()->getPage()}};
       // Removes what it has just added, so the document keeps its size however often this runs.
       gCPDAnnotFactory->newAnnot(list.document(), params, kUserEdit)->destroy(true);
     }},
    {"expand or collapse all",
     [](List& list) { list.alternately() ? list.handler().expandAll() : list.handler().collapseAll(); }},
    {"select all, then none",
     [](List& list) {
       list.panel().selectAll();
       viewer::runIdleWork();  // the properties toolbar follows
       // The selected state is painted here and the empty one after the work returns, so this
       // figure contains two paintings.
       list.paint();
       list.panel().selectNone();
     }},
};

const std::deque<bench::Measurement> all = [] {
  // A Measurement keeps just the pointer to its name, so the strings must outlive this function. A
  // deque leaves its elements in place as it grows, which keeps both these pointers and the
  // addresses of the measurements valid.
  static std::deque<std::string> names;
  std::deque<bench::Measurement> measurements;
  for (const Measured& one : kMeasured)
    for (const bool isOneGroup : {false, true})
      for (const auto& [count, text] : {std::pair{1'000, " 1,000"}, {10'000, "10,000"}, {50'000, "50,000"}}) {
        names.push_back(std::string("window: list, ") + one.name + (isOneGroup ? ", one group, " : ", 720 pages, ") +
                        text);
        measurements.emplace_back(names.back().c_str(), [one, isOneGroup, count = count]() -> bench::Measurement::Work {
          // The screen is started during preparation, not while the program's static objects are
          // built.
          if (!startTestScreen()) std::abort();
          return [one, list = std::make_shared<List>(count, isOneGroup)] {
            one.work(*list);
            list->paint();
          };
        });
      }
  return measurements;
}();

}  // namespace
