// Pop-up notes in a real window, on a page with 500 comments.
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/Desk.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/view/page/PageView.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

// Opens the pop-ups of the first count comments on page 0, so count may not exceed the comments
// there, and at least one must exist for the focus. The drawing at the end keeps the first
// appearance of the notes out of the measured work.
std::shared_ptr<bench::Desk> deskWithOpenNotes(size_t count) {
  auto desk = std::make_shared<bench::Desk>(1000);
  const auto comments = gCPDAnnotFactory->getAnnotVectorForPage(HavrView::modelDocumentOf(desk->shown()), 0);
  for (size_t i = 0; i < count; ++i) PDModel::setPopupOpen(comments[i]->getPopup(), true);
  HavrViewUserInterface::focusPopup(comments[0]->getAnnot(), {}, 0);
  desk->draw();
  return desk;
}

bench::Measurement::Work scrolling(size_t notes) {
  return [desk = deskWithOpenNotes(notes), way = 20]() mutable {
    viewer::PageView& view = viewer::pageViewOf(HavrView::pageViewOf(desk->shown()));
    // exchange returns the old step and stores its opposite: the first run goes 20 down, the
    // second 20 up. However many runs there are, the view never wanders to the end of the page.
    view.scrollTo(0, view.scrollY() + std::exchange(way, -way));
    desk->draw();
  };
}

const bench::Measurement measurements[] = {
    {"window: notes: type a letter and erase it",
     [] {
       const auto desk = deskWithOpenNotes(1);
       const PDDoc document = HavrView::modelDocumentOf(desk->shown());
       // Cleared first, so that the flag can only come from the key pressed next.
       PDModel::clearDocumentFlags(document, kDocNeedsSave);
       desk->press("x");
       if (!(PDModel::documentFlags(document) & kDocNeedsSave)) std::abort();  // the keys do not reach the note
       // Each run erases the letter it typed, so the note keeps its length from run to run.
       return [desk] {
         desk->press("x");
         desk->press("BackSpace");
       };
     }},
    {"window: notes: scroll a step, 10 open", [] { return scrolling(10); }},
    {"window: notes: scroll a step, 500 open", [] { return scrolling(500); }},
};

}  // namespace
