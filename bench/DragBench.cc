// Pointing, selecting and dragging with the mouse in a real window, with 500 comments on the page.
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "host/api/HavrView.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"

namespace {

using bench::Desk;

// The comments of a file are read in idle time after it opens; that is over before anything is measured.
std::shared_ptr<Desk> quietDesk(int comments) {
  const auto desk = std::make_shared<Desk>(comments);
  CAnnotScannerSyncScanPDDoc(HavrView::modelDocumentOf(desk->shown()));
  return desk;
}

// The drag begins at that point of the first square, and goes to and fro.
bench::Measurement::Work stepsOfDrag(std::shared_ptr<Desk> desk, CFPPoint grip) {
  desk->moveTo(grip.h, grip.v);
  desk->setButton(true);
  return [desk, step = 0]() mutable { desk->moveTo(200 + step++ % 40, 650); };
}

bench::Measurement::Work stepsOfMove(int comments) { return stepsOfDrag(quietDesk(comments), {40, 770}); }

bench::Measurement::Work drops(int comments) {
  return [desk = quietDesk(comments), h = 40]() mutable {
    bench::uncounted([&] {
      desk->moveTo(h, 770);
      desk->setButton(true);
      desk->moveTo(h = 140 - h, 770);
    });
    desk->setButton(false);
    desk->draw();
  };
}

const bench::Measurement step("window: a step of a move, 1,000 comments", [] { return stepsOfMove(1000); });
const bench::Measurement stepInLarge("window: a step of a move, 50,000 comments", [] { return stepsOfMove(50000); });
const bench::Measurement stepOfAll("window: a step of a move of 500 selected comments", [] {
  const auto desk = quietDesk(1000);
  desk->selectAll();
  return stepsOfDrag(desk, {40, 770});
});
const bench::Measurement stretch("window: a step of a stretch, 50,000 comments", [] {
  const auto desk = quietDesk(50000);
  desk->moveTo(40, 770);
  desk->setButton(true);
  desk->setButton(false);
  return stepsOfDrag(desk, {50, 760});
});
const bench::Measurement drop("window: from the drop to the screen, 1,000 comments", [] { return drops(1000); });
const bench::Measurement dropInLarge("window: from the drop to the screen, 50,000 comments",
                                     [] { return drops(50000); });

}  // namespace
