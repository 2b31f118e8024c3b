// Making comments with the mouse and typing into them, in a real window with 500 comments on the page.
#include <cmath>
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "host/api/HavrTextServices.h"
#include "host/pdf/documents/UndoHistory.h"

namespace {

using bench::Desk;
using Work = bench::Measurement::Work;

// Begins the drag in the free room above the squares.
void beginDrag(Desk& desk, const char* tool) {
  // Leaves the button down, so endDrag() has to follow.
  desk.chooseTool(tool);
  desk.moveTo(200, 810);
  desk.setButton(true);
  desk.moveTo(400, 760);
}
void endDrag(Desk& desk) {
  desk.setButton(false);
  desk.draw();
}
void drag(Desk& desk, const char* tool) {
  beginDrag(desk, tool);
  endDrag(desk);
}

// Only the release and the drawing after it are timed. Undoing the rectangle keeps the number of
// comments the same for each run, and a run that made none ends the program.
Work rectangles(int comments) {
  return [desk = std::make_shared<Desk>(comments)] {
    bench::uncounted([&] { beginDrag(*desk, "Square"); });
    endDrag(*desk);
    bench::uncounted([&] {
      if (!viewer::UndoHistory::of(desk->shown()).canUndo()) std::abort();
      viewer::UndoHistory::of(desk->shown()).undo();
      desk->draw();
    });
  };
}

Work letters(int comments) {
  const auto desk = std::make_shared<Desk>(comments);
  drag(*desk, "FreeText");
  desk->press("a");
  // Makes sure that the letter reached the text box; otherwise the runs would time keys that go
  // nowhere.
  if (!HavrTextServices::isSessionChanged(HavrTextServices::activeEditSession(desk->shown()))) std::abort();
  // Sixty letters, then sixty deletions: the text swings between 1 and 61 letters and does not
  // grow with the number of runs.
  return [desk, count = 0]() mutable { desk->press(count++ % 120 < 60 ? "a" : "BackSpace"); };
}

// Each step is long enough to become a point of the stroke.
Work stepsOfPencil(int pointsBefore) {
  const auto desk = std::make_shared<Desk>(1000);
  desk->chooseTool("Ink");
  desk->moveTo(200, 780);
  desk->setButton(true);
  auto step = [desk, count = 0]() mutable {
    ++count;
    desk->moveTo(300 + 150 * std::sin(count / 7.0), 780 + 30 * std::sin(count / 2.0));
  };
  // The same closure is returned afterwards with its count, so the timed steps continue the curve
  // where these points end. The button stays down throughout, and the desk releases it at its end.
  for (int i = 0; i < pointsBefore; ++i) step();
  return step;
}

// The file holds squares and no ink, so this times a drag that passes over the page without
// strokes to erase. Choosing the tool is included.
Work erasures(int comments) {
  return [desk = std::make_shared<Desk>(comments)] { drag(*desk, "EraseInk"); };
}

const bench::Measurement kMeasurements[] = {
    {"window: release to new rectangle seen, 1,000 comments", [] { return rectangles(1000); }},
    {"window: release to new rectangle seen, 50,000 comments", [] { return rectangles(50000); }},
    {"window: type a letter into a text box, 1,000 comments", [] { return letters(1000); }},
    {"window: type a letter into a text box, 50,000 comments", [] { return letters(50000); }},
    {"window: a step of the pencil, at the start of a stroke", [] { return stepsOfPencil(0); }},
    {"window: a step of the pencil, after 5,000 points", [] { return stepsOfPencil(5000); }},
    {"window: a drag of the eraser, 1,000 comments", [] { return erasures(1000); }},
    {"window: a drag of the eraser, 50,000 comments", [] { return erasures(50000); }},
};

}  // namespace
