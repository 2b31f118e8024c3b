// Dialogs from their layout to the screen. The names sort last, as those of all measurements with windows.
#include "bench/Bench.h"
#include "host/widgets/controls/Lists.h"
#include "host/widgets/layout/LayoutBuilder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

using namespace viewer;

void show(Window& window) {
  window.open();
  driver::runViewerUntilIdle();
}

const bench::Measurement fifty("window: a dialog of 50 elements", [] {
  startTestScreen();
  std::string layout = "dialog() { grid(columns: 5) {";
  // Ten rows of five make the 50 elements of the name; the OK and Cancel buttons come on top.
  for (int row = 0; row < 10; ++row)
    layout += "static_text(name: 'Label:'); edit_text(); popup(); check_box(name: 'Box'); slider();";
  return [layout = layout + "} ok_cancel(); }"] {
    // Parsing, filling and showing are all timed, and so is the end of the window, which this run
    // owns.
    const OwnedWindow window(&Widget::make<Window>(nullptr));
    fillWindow(*window.get(), parseLayout(layout));
    show(*window.get());
  };
});

const bench::Measurement rows("window: 5,000 rows into a list on the screen", [] {
  startTestScreen();
  const auto window = std::make_shared<OwnedWindow>(&Widget::make<Window>(nullptr));
  ListBox& list = Widget::make<ListBox>(window->get());
  show(*window->get());
  // The list belongs to the window, so the captured pointer to the window is what keeps the
  // reference to the list valid.
  return [window, &list] {
    // From the second run on, this also removes the 5,000 rows of the run before.
    list.entries()->clear();
    for (int row = 0; row < 5000; ++row) list.entries()->insert("Row " + std::to_string(row));
    driver::runViewerUntilIdle();
  };
});

}  // namespace
