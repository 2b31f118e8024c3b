// The properties window and the properties toolbar, in real windows.
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "host/script/ScriptRunner.h"
#include "host/view/properties/Properties.h"
#include "host/view/properties/PropertiesBar.h"
#include "host/view/properties/PropertiesWindow.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

using bench::Desk;
using bench::Measurement;
using viewer::PropertiesBar;

// The squares of the first pages.
std::vector<CPDAnnot*> squaresOf(const Desk& desk, int pages) {
  // Collects page by page, so the first entry lies on page 0. The pointers are only good while the
  // document is open, which is why the works that keep them also hold the desk.
  const PDDoc document = HavrView::modelDocumentOf(desk.shown());
  std::vector<CPDAnnot*> squares;
  for (int page = 0; page < pages; ++page) {
    gCPDAnnotFactory->internPage(document, page);
    for (CPDAnnot* square : gCPDAnnotFactory->getAnnotVectorForPage(document, page)) squares.push_back(square);
  }
  return squares;
}

// Runs the viewer until it is idle, because the window and the toolbar may follow a selection
// later. Without this, their work would fall outside the measured time.
void select(const Desk& desk, const std::vector<CPDAnnot*>& annots) {
  MarqelPropsUIUtil::selectAnnots(desk.shown(), annots);
  driver::runViewerUntilIdle();
}

void showWindow(const Desk& desk) {
  viewer::showProperties(desk.shown());
  driver::runViewerUntilIdle();
}

// Until it is drawn, with the handles on the page.
Measurement::Work otherSelections(bool withWindow) {
  const auto desk = std::make_shared<Desk>(50000);
  const std::vector<CPDAnnot*> squares = squaresOf(*desk, 1);
  // The second square differs in width, opacity and author, so that going from one to the other
  // gives the properties new values to show.
  squares[1]->setParams(CAgg::HSAtomMap{{width_K, 4.0}, {opacity_K, 0.5}, {author_K, "Ann"}}, kUserEdit);
  select(*desk, {squares[0]});
  if (withWindow) showWindow(*desk);
  desk->draw();
  // Square 0 is selected beforehand and the turn is raised before use, so the first run picks
  // square 1 and each later run the other one. No run selects what is already selected.
  return [desk, squares, turn = 0]() mutable { select(*desk, {squares[++turn % 2]}); };
}

Measurement::Work scriptChanges(bool withBar) {
  // The script starts at page 1, so the 500 comments of page 0 are left out and 10,000 change. The
  // selected square is on page 0 and is not among them.
  const auto desk = std::make_shared<Desk>(10500);
  // Owns nothing: a shared pointer made with a deleter calls it even for null. The work captures
  // it so that the toolbar is wanted again once the last copy of the work is gone, and later
  // measurements are not left without it.
  const std::shared_ptr<void> barComesBack(nullptr, [](void*) { PropertiesBar::setWanted(true); });
  PropertiesBar::setWanted(withBar);
  select(*desk, {squaresOf(*desk, 1).front()});
  return [desk, barComesBack] {
    // Random subjects make nearly every assignment a real change, also when the same work runs
    // again.
    viewer::runTrustedScript(viewer::TrustedEvent::kBatch, HavrView::modelDocumentOf(desk->shown()),
                             "for (var page = 1; page < this.numPages; page++)"
                             "  this.getAnnots(page).forEach(function (a) { a.subject = String(Math.random()); });",
                             "bench");
    driver::runViewerUntilIdle();
  };
}

// Opens and closes within one run, so that the next one starts without the window again.
const Measurement opening("window: properties open and close, 50,000 comments", [] {
  const auto desk = std::make_shared<Desk>(50000);
  select(*desk, {squaresOf(*desk, 1).front()});
  return [desk] {
    showWindow(*desk);
    // Calls a copy of the handler. Closing may destroy the window that holds the original, and the
    // copy lives until the call has returned.
    std::function(viewer::propertiesWindow()->window().whenAskedToClose)();
    driver::runViewerUntilIdle();
  };
});
const Measurement inWindow("window: properties follow a selection, 50,000 comments",
                           [] { return otherSelections(true); });
const Measurement inBar("window: properties toolbar follows one, 50,000 comments",
                        [] { return otherSelections(false); });

const Measurement coloring("window: properties give 1,000 selected comments a colour", [] {
  const auto desk = std::make_shared<Desk>(1000);
  const std::vector<CPDAnnot*> squares = squaresOf(*desk, 2);
  select(*desk, squares);
  showWindow(*desk);
  // The shade is raised before use and wraps after 255 to 0, so each run gives a colour that
  // differs from the one before and no run sets what is already there.
  return [desk, squares, shade = uint8_t(0)]() mutable {
    MarqelPropsUIUtil::setParams(desk->shown(), squares,
                                 CAgg::HSAtomMap{{strokeColor_K, HFPDColorValueFromRGB(++shade, 0, 0)}});
    driver::runViewerUntilIdle();
  };
});

// The desk is made once, in the capture, while every run builds a toolbar of its own and gives it
// the document.
const Measurement newBar("window: properties toolbar for a new document", [] {
  return [desk = std::make_shared<Desk>(500)] {
    PropertiesBar bar;
    bar.widget();
    bar.setDocument(desk->shown());
    bench::keep(bar.contents().frame());
  };
});
const Measurement with("window: properties toolbar, a script changes 10,000", [] { return scriptChanges(true); });
const Measurement without("window: properties toolbar hidden, the same script", [] { return scriptChanges(false); });

}  // namespace
