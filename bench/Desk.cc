/*
 * Writes a PDF full of square comments, opens it in a window on the test screen and works the
 * viewer with simulated mouse and keyboard input. The preparation of screen and plug-in is tied to
 * making the file, so it is over before the document opens. Each input is followed by running the
 * viewer until it is idle, so a caller's clock covers the whole response. Choosing a tool and
 * selecting go directly to the viewer's interface and do not wait.
 */
#include "bench/Desk.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

#include "bench/StartPlugin.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/view/page/PageArea.h"
#include "host/view/render/PageRenderer.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/viewer/CHVPoint.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/TestScreen.h"
#include "tests/support/driver/InputDevices.h"
#include "tests/support/driver/ViewerLoop.h"

namespace bench {
namespace {

constexpr int kOnEachPage = 500;

// The count should be a multiple of 500: the division drops the rest, and fewer than 500 give no
// page at all.
std::string fileWithSquares(int count) {
  const int pages = count / kOnEachPage;
  // Objects 1 to 4 are the catalog, the page tree, the shared appearance and the shared content.
  // Each page is followed by its 500 comments, so the first is object 5 with comments 6 to 505,
  // and the second is 506. The calls of add() below must keep this order.
  const auto pageNumber = [](int page) { return 5 + page * (kOnEachPage + 1); };
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  std::string kids;
  for (int page = 0; page < pages; ++page) kids += std::to_string(pageNumber(page)) + " 0 R ";
  text.add("<< /Type /Pages /MediaBox [0 0 595 842] /Count " + std::to_string(pages) + " /Kids [" + kids + "] >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "1 0 0 rg 0 0 10 10 re f");
  text.addStream("", "BT /F 10 Tf 100 730 Td (" + std::string(70, 'x') + ") Tj ET");
  for (int page = 0; page < pages; ++page) {
    std::string list;
    for (int i = 1; i <= kOnEachPage; ++i) list += std::to_string(pageNumber(page) + i) + " 0 R ";
    text.add(
        "<< /Type /Page /Parent 2 0 R /Annots [" + list +
        "] /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
    for (int i = 0; i < kOnEachPage; ++i) {
      // Number 26 stands in column 1 of row 1, at (52, 678). Number 0 is lifted to 760, which
      // leaves its place in the grid empty.
      const int x = 30 + i % 25 * 22, y = i ? 700 - i / 25 * 22 : 760;
      text.add("<< /Type /Annot /Subtype /Square /IC [1 0 0] /T (Ann) /Contents (Comment) /AP << /N 3 0 R >> /NM (" +
               std::to_string(i) + ") /Rect [" + std::to_string(x) + " " + std::to_string(y) + " " +
               std::to_string(x + 20) + " " + std::to_string(y + 20) + "] >>");
    }
  }
  return text.file(1);
}

std::string start(int comments) {
  viewer::prepareDrawing();  // as the program does
  if (!startTestScreen()) std::abort();
  startPlugin();
  // With no time allowed for a double click, quick successive presses remain single clicks.
  gtk_settings_set_long_property(gtk_settings_get_default(), "gtk-double-click-time", 0, "bench");
  return fileWithSquares(comments);
}

}  // namespace

Desk::Desk(int comments) : document_(start(comments)), view_(HavrView::pageViewOf(shown())) {
  draw();
  driver::focusWindow(GDK_WINDOW_XID(gdk_window_get_toplevel(viewer::PageArea::of(view_)->window())));
  driver::runViewerUntilIdle();
}

// A drag may still be going on, as some measurements never release the button. Both steps run
// while the document is open, so the next desk starts with the button up.
Desk::~Desk() {
  setButton(false);
  chooseTool("Hand");
}

void Desk::moveTo(double h, double v) {
  // The driver wants screen coordinates, so the window's origin is added to the point within the
  // view.
  int left = 0, top = 0;
  gdk_window_get_origin(viewer::PageArea::of(view_)->window(), &left, &top);
  const CHVPoint point(view_, {h, v});
  driver::movePointer(left + point.x, top + point.y);
  driver::runViewerUntilIdle();
}

void Desk::setButton(bool down) {
  driver::setButton(1, down);
  driver::runViewerUntilIdle();
}

void Desk::press(std::string_view keys) {
  driver::setKeys(keys, true);
  driver::setKeys(keys, false);
  driver::runViewerUntilIdle();
}

void Desk::draw() {
  // Lets pending changes arrive first, so that the drawing includes them.
  driver::runViewerUntilIdle();
  HavrView::drawNow(view_);
  driver::runViewerUntilIdle();
}

void Desk::chooseTool(const char* type) {
  HavrView::setActiveTool(HavrView::toolOfType(Core::atomFromText(type)), true);
}

void Desk::selectNone() { HavrView::clearSelection(shown(), true); }

void Desk::selectAll() {
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(document_, 0)) {
    const PDAnnot annotation = comment->getAnnot();
    HavrViewUserInterface::selectAnnotations(shown(), 0, &annotation, 1);
  }
}

}  // namespace bench
