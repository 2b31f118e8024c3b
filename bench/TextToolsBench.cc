// Marking and correcting the text of a page, in a real window with 500 comments on that page.
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "host/pdf/documents/UndoHistory.h"

namespace {

using bench::Desk;
using Work = bench::Measurement::Work;

constexpr double kLine = 733;  // the height of the desk's line of text

// Pressing and releasing at one point is a click, which puts the cursor into the line. The pointer
// stays there, and firstLetters() relies on that.
std::shared_ptr<Desk> deskWithCursor(int comments) {
  const auto desk = std::make_shared<Desk>(comments);
  desk->chooseTool("TextEdits");
  desk->moveTo(300, kLine);
  desk->setButton(true);
  desk->setButton(false);
  return desk;
}

// The undo clears the place for the next one; the page is not drawn for it.
void seeAndUndo(Desk& desk) {
  // Drawn before the undo, so that the time includes showing the change.
  desk.draw();
  desk.selectNone();
  // A step that changed nothing would look very fast. Aborting ends the process of this
  // measurement, which is then printed as failed.
  if (!viewer::UndoHistory::of(desk.shown()).canUndo()) std::abort();
  viewer::UndoHistory::of(desk.shown()).undo();
}

Work highlights(int comments) {
  return [desk = std::make_shared<Desk>(comments)] {
    desk->chooseTool("Highlight");
    desk->moveTo(200, kLine);
    desk->setButton(true);
    desk->moveTo(400, kLine);
    desk->setButton(false);
    seeAndUndo(*desk);
  };
}

Work backspaces(int comments) {
  return [desk = deskWithCursor(comments)] {
    desk->press("BackSpace");
    seeAndUndo(*desk);
    // Makes up for the step to the left that Backspace takes; otherwise the runs would wander
    // towards the start of the line.
    desk->press("Right");
  };
}

Work firstLetters(int comments) {
  return [desk = deskWithCursor(comments)] {
    // seeAndUndo() has cleared the selection, so each run clicks again, still at x 300 in the
    // line.
    desk->setButton(true);
    desk->setButton(false);
    desk->press("a");
    seeAndUndo(*desk);
  };
}

Work furtherLetters(int comments) {
  const auto desk = deskWithCursor(comments);
  // The first letter is typed and drawn during preparation, so that the runs meet only further
  // letters.
  desk->press("a");
  desk->draw();
  // Runs 0 to 59 type a letter and runs 60 to 119 delete one, then it starts again: the text never
  // grows by more than 60 letters, however many runs there are.
  return [desk, count = 0]() mutable { desk->press(count++ % 120 < 60 ? "a" : "BackSpace"); };
}

const bench::Measurement kMeasurements[] = {
    {"window: text: highlight and see it, 1,000 comments", [] { return highlights(1000); }},
    {"window: text: highlight and see it, 50,000 comments", [] { return highlights(50000); }},
    {"window: text: Backspace and see it, 1,000 comments", [] { return backspaces(1000); }},
    {"window: text: Backspace and see it, 50,000 comments", [] { return backspaces(50000); }},
    {"window: text: first letter, caret and note, 1,000 comments", [] { return firstLetters(1000); }},
    {"window: text: first letter, caret and note, 50,000 comments", [] { return firstLetters(50000); }},
    {"window: text: a further letter, 1,000 comments", [] { return furtherLetters(1000); }},
    {"window: text: a further letter, 50,000 comments", [] { return furtherLetters(50000); }},
};

}  // namespace
