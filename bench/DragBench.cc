// Pointing, selecting and dragging with the mouse in a real window, with 500 comments on the page.
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "plugin/core/geometry/CFPPoint.h"

namespace {

using bench::Desk;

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
