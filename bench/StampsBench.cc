// Stamps, with 500 of the user's own in 50 files.
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "bench/StartPlugin.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Toolbars.h"
#include "plugin/interaction/tools/CHVToolButton.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/stamps/palette/CHVStampsPalette.h"
#include "plugin/stamps/store/CStamps.h"
#include "tests/support/StampFolder.h"

namespace {

using bench::Desk;
using Work = bench::Measurement::Work;

// Many stamps in a home folder of their own, for as long as this lives.
class ManyStamps {
 public:
  // HOME has to point to the new folder before the stamp files are put in place. They have ten
  // stamps each, numbered throughout: file 7 has #70 to #79. Starting anew at the end makes the
  // plug-in take notice of them.
  ManyStamps() {
    bench::startPlugin();
    if (!mkdtemp(home_.data())) std::abort();
    setenv("HOME", home_.c_str(), 1);
    const StampFolder folder;
    for (int file = 0; file < 50; ++file) {
      std::vector<TestStamp> stamps;
      for (int i = 0; i < 10; ++i) stamps.push_back({"#" + std::to_string(10 * file + i) + "=Stamp"});
      folder.put(std::to_string(file) + ".pdf", stampFileOf("Category " + std::to_string(file), stamps));
    }
    startAnew();
  }
  ~ManyStamps() {
    startAnew();
    setenv("HOME", homeBefore_.c_str(), 1);
    std::filesystem::remove_all(home_);
  }

  // Takes the palette down before the stamps are set up again, and brings it back only after that.
  // Measurements of a first use call it to forget what earlier rounds have loaded.
  static void startAnew() {
    CHVStampsPalette::term();
    CStamps::init();
    CHVStampsPalette::init();
  }

 private:
  const std::string homeBefore_ = g_get_home_dir();
  // mkdtemp needs the six X at the end and replaces them in this very string.
  std::string home_ = std::filesystem::temp_directory_path() / "marqel-bench-XXXXXX";
};

Work placing(const char* name, int pages) {
  const auto stamps = std::make_shared<ManyStamps>();
  // `name` is kept as a pointer, so it must outlive the work; the callers pass literals.
  return [stamps, name, document = std::make_shared<bench::ShownDocument>(bench::fileWithPages(pages))] {
    const CAgg params = CAgg::HSAtomMap{{type_K, Stamp_K}, {page_K, 0}, {AP_K, name}};
    if (!gCPDAnnotFactory->newAnnot(*document, params, kUserEdit)) std::abort();
    // Takes the stamp away again, so that every round places it in a document without one.
    bench::uncounted([&] { viewer::UndoHistory::of(document->shown()).undo(); });
  };
}

Work firstMenu() {
  return [stamps = std::make_shared<ManyStamps>(), desk = std::make_shared<Desk>(500)] {
    // Without this only the first round would measure a first opening.
    bench::uncounted(&ManyStamps::startAnew);
    const HVToolButton button = HavrView::toolbarButtonNamed(nullptr, CHVToolButton::getToolButtonName(Stamp_K));
    GtkWidget* const menu = viewer::newMenuWidget(button->menu.get());
    gtk_widget_show(menu);  // fills it
    GtkRequisition size;
    // The menu is never popped up here, so its size is asked for, to count the layout of its items
    // as well.
    gtk_widget_size_request(menu, &size);
    gtk_widget_destroy(menu);
  };
}

// Opens and draws the palette outside the measured time. What counts is the change to the category
// and the drawing that follows.
Work firstCategory(const char* category) {
  return [category, stamps = std::make_shared<ManyStamps>(), desk = std::make_shared<Desk>(500)] {
    bench::uncounted([&] {
      ManyStamps::startAnew();
      CHVStampsPalette::ShowPaletteMenuItemExec(nullptr);
      desk->draw();
    });
    CHVStampsPalette::GetStampsPalette({})->showCategory(category);
    desk->draw();
  };
}

Work movingGhost() {
  const auto stamps = std::make_shared<ManyStamps>();
  const auto desk = std::make_shared<Desk>(500);
  // Chosen before the tool, so that the tool begins with this stamp.
  CStamps()->setStampAsDefault(CStamps()->getStamp("#DatedApproved"));
  desk->chooseTool("Stamp");
  // Moves by one from 200 to 299 and then starts again at 200, so each step has a new position and
  // the pointer stays in a narrow strip.
  return [stamps, desk, step = 0]() mutable { desk->moveTo(200 + step++ % 100, 800); };
}

const bench::Measurement kMeasurements[] = {
    {"stamps: place Approved, 5,000 pages", [] { return placing("SBApproved", 5000); }},
    {"stamps: place one with name and date, 5,000 pages", [] { return placing("#DatedApproved", 5000); }},
    {"window: stamps: first opening of the menu, 500 stamps", &firstMenu},
    {"window: stamps: first sight of a category in the palette", [] { return firstCategory("Category 7"); }},
    {"window: stamps: the same for those with name and date", [] { return firstCategory("Name and date"); }},
    {"window: stamps: a step of the stamp under the pointer", &movingGhost},
};

}  // namespace
