// Pointing, selecting and dragging with the mouse in a real window, with 500 comments on the page. The names sort last:
// from the first of these on, documents have windows.
#include <gtk/gtk.h>

#include <memory>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "bench/StartPlugin.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/view/page/PageArea.h"
#include "plugin/appearance/viewer/CHVPoint.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/TestScreen.h"
#include "tests/support/driver/InputDevices.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

constexpr int kOnEachPage = 500;

// Filled squares in rows of 25, the first at (30, 760).
std::string fileWithSquares(int count) {
  const int pages = count / kOnEachPage;
  const auto pageNumber = [](int page) { return 4 + page * (kOnEachPage + 1); };
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  std::string kids;
  for (int page = 0; page < pages; ++page) kids += std::to_string(pageNumber(page)) + " 0 R ";
  text.add("<< /Type /Pages /MediaBox [0 0 595 842] /Count " + std::to_string(pages) + " /Kids [" + kids + "] >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "1 0 0 rg 0 0 10 10 re f");
  for (int page = 0; page < pages; ++page) {
    std::string list;
    for (int i = 1; i <= kOnEachPage; ++i) list += std::to_string(pageNumber(page) + i) + " 0 R ";
    text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "] >>");
    for (int i = 0; i < kOnEachPage; ++i) {
      const int x = 30 + i % 25 * 22, y = i ? 700 - i / 25 * 22 : 760;
      text.add("<< /Type /Annot /Subtype /Square /IC [1 0 0] /T (Ann) /Contents (Comment) /AP << /N 3 0 R >> /NM (" +
               std::to_string(i) + ") /Rect [" + std::to_string(x) + " " + std::to_string(y) + " " +
               std::to_string(x + 20) + " " + std::to_string(y + 20) + "] >>");
    }
  }
  return text.file(1);
}

class Desk {
 public:
  explicit Desk(int comments) : document_(start(comments)), view_(HavrView::pageViewOf(document_.shown())) { draw(); }
  ~Desk() { setButton(false); }
  Desk(const Desk&) = delete;
  Desk& operator=(const Desk&) = delete;

  void moveTo(double h, double v) {
    int left = 0, top = 0;
    gdk_window_get_origin(viewer::PageArea::of(view_)->window(), &left, &top);
    const CHVPoint point(view_, {h, v});
    driver::movePointer(left + point.x, top + point.y);
    driver::runViewerUntilIdle();
  }
  void setButton(bool down) {
    driver::setButton(1, down);
    driver::runViewerUntilIdle();
  }
  void draw() {
    driver::runViewerUntilIdle();
    HavrView::drawNow(view_);
    driver::runViewerUntilIdle();
  }
  void selectNone() { HavrView::clearSelection(document_.shown(), true); }
  void selectAll() {
    for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(document_, 0)) {
      const PDAnnot annotation = comment->getAnnot();
      HavrViewUserInterface::selectAnnotations(document_.shown(), 0, &annotation, 1);
    }
  }

 private:
  static std::string start(int comments) {
    if (!startTestScreen()) std::abort();
    bench::startPlugin();
    gtk_settings_set_long_property(gtk_settings_get_default(), "gtk-double-click-time", 0, "bench");
    return fileWithSquares(comments);
  }

  bench::ShownDocument document_;
  HVPageView view_;
};

// The drag begins at that point of the first square, and goes to and fro.
bench::Measurement::Work stepsOfDrag(std::shared_ptr<Desk> desk, CFPPoint grip) {
  desk->moveTo(grip.h, grip.v);
  desk->setButton(true);
  return [desk, step = 0]() mutable { desk->moveTo(200 + step++ % 40, 650); };
}

bench::Measurement::Work stepsOfMove(int comments) { return stepsOfDrag(std::make_shared<Desk>(comments), {40, 770}); }

bench::Measurement::Work drops(int comments) {
  return [desk = std::make_shared<Desk>(comments), h = 40]() mutable {
    desk->moveTo(h, 770);
    desk->setButton(true);
    desk->moveTo(h = 140 - h, 770);
    desk->setButton(false);
    desk->draw();
  };
}

// From one square to the next: a tool tip is made each time.
bench::Measurement::Work movesOfPointer(int comments) {
  return [desk = std::make_shared<Desk>(comments), step = 0]() mutable { desk->moveTo(40 + step++ % 25 * 22, 600); };
}

bench::Measurement::Work selections(int comments) {
  return [desk = std::make_shared<Desk>(comments)] {
    desk->selectNone();
    desk->selectAll();
    desk->draw();
  };
}

const bench::Measurement pointing("window: a move of the pointer, 1,000 comments", [] { return movesOfPointer(1000); });
const bench::Measurement pointingInLarge("window: a move of the pointer, 50,000 comments",
                                         [] { return movesOfPointer(50000); });
const bench::Measurement selecting("window: select 500 one by one, 1,000 comments", [] { return selections(1000); });
const bench::Measurement selectingInLarge("window: select 500 one by one, 50,000 comments",
                                          [] { return selections(50000); });
const bench::Measurement step("window: a step of a move, 1,000 comments", [] { return stepsOfMove(1000); });
const bench::Measurement stepInLarge("window: a step of a move, 50,000 comments", [] { return stepsOfMove(50000); });
const bench::Measurement stepOfAll("window: a step of a move of 500 selected comments", [] {
  const auto desk = std::make_shared<Desk>(1000);
  desk->selectAll();
  return stepsOfDrag(desk, {40, 770});
});
const bench::Measurement stretch("window: a step of a stretch, 50,000 comments", [] {
  const auto desk = std::make_shared<Desk>(50000);
  desk->moveTo(40, 770);
  desk->setButton(true);
  desk->setButton(false);
  return stepsOfDrag(desk, {50, 760});
});
const bench::Measurement drop("window: press, drag, drop and see it, 1,000 comments", [] { return drops(1000); });
const bench::Measurement dropInLarge("window: press, drag, drop and see it, 50,000 comments",
                                     [] { return drops(50000); });

}  // namespace
