// The pages of the Review Tracker: from the record of an item to the screen, and a feed as a PDF.
#include <gtk/gtk.h>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "host/api/views/StaticViews.h"
#include "host/html/HTMLToPDF.h"
#include "host/html/HTMLView.h"
#include "host/widgets/Window.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"
#include "plugin/tracker/pages/FeedPages.h"
#include "tests/support/TestScreen.h"

namespace {

using namespace viewer;

// Serves both as the address of the feed that the pages are made for and as the link in each item.
constexpr const char* kFeed = "http://example.invalid/news.xml";

// Builds the description as HTML. Every fiftieth step opens a paragraph with bold text and a link
// instead of adding a word, so 200 words give four paragraphs, at 0, 50, 100 and 150. The other
// words vary by number: word 1 becomes "word919".
CAgg itemOf(int words) {
  std::string text;
  for (int word = 0; word < words; word++)
    text += word % 50 == 0 ? "<p><b>Bold</b> <a href='x'>link</a> " : "word" + std::to_string(word * 7919 % 1000) + " ";
  return CAgg::HSAtomMap{{Title_K, "A title"}, {Author_K, "Ann"}, {Link_K, kFeed}, {Description_K, text}};
}

bench::Measurement::Work showing(int words) {
  // GTK needs a display before a widget can be made, so the screen comes first.
  startTestScreen();
  bench::startPlugin();
  // The window is ended by destroy() and not by delete. The returned work shares it, so it stays
  // open until the last copy of the work is gone.
  const std::shared_ptr<Window> window(&Widget::make<Window>(nullptr, Window::Kind::TopLevel),
                                       [](Window* ending) { ending->destroy(); });
  const HVView view = HVHTMLView::create(viewOf(*window));
  window->open();
  gtk_window_set_resizable(GTK_WINDOW(gtk_widget_get_toplevel(window->gtk())), TRUE);
  // A resize is only a request. The loop below handles events until the width has arrived, so that
  // no run includes the first change of size.
  gtk_window_resize(GTK_WINDOW(gtk_widget_get_toplevel(window->gtk())), 700, 600);
  while (window->gtk()->allocation.width != 700) gtk_main_iteration();
  return [window, view, item = itemOf(words)] {
    // Loading does not finish the layout, so the loop below turns the main loop until the view
    // says it is done. Only then can the marks be checked and drawn.
    HVHTMLView::goToStream(view, HostStream(StreamFromData(RecordPage(kFeed, item))).get());
    const auto& page = widgetOf<html::HTMLView>(view);
    while (page.isLayingOut()) gtk_main_iteration();
    if (page.page().marks.empty()) std::abort();
    // Draws what is pending now instead of at the next frame, and the flush waits for the display,
    // so that the drawing belongs to the measured time.
    gdk_window_process_all_updates();
    gdk_flush();
  };
}

bench::Measurement::Work converting(int items) {
  bench::startPlugin();
  // The parentheses matter: they ask for that many copies of one item of 50 words, where braces
  // could be read as a list of two elements.
  const CAgg channel = CAgg::HSAtomMap{{Title_K, "News"}, {Items_K, CAgg::Vector(items, itemOf(50))}};
  return [channel] {
    if (html::pdfOf({PrintablePage(kFeed, channel, -1)}).empty()) std::abort();
  };
}

const bench::Measurement shortPage("feed page: appears, 200 words", [] { return showing(200); });
const bench::Measurement longPage("feed page: appears, 5,000 words", [] { return showing(5000); });
const bench::Measurement smallPDF("feed page: PDF of 20 items", [] { return converting(20); });
const bench::Measurement largePDF("feed page: PDF of 200 items", [] { return converting(200); });

}  // namespace
