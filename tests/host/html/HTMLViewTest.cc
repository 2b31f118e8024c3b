// The HTML view in a window of the test's own, and HTML as PDF.
#include <poppler.h>

#include "host/api/viewer/HTML.h"
#include "host/core/files/Streams.h"
#include "host/html/HTMLToPDF.h"
#include "host/html/HTMLView.h"
#include "host/widgets/Typing.h"
#include "host/widgets/Window.h"
#include "plugin/viewer/IconBundles.h"
#include "tests/support/MailProgram.h"
#include "tests/support/WebBrowser.h"
#include "tests/support/WindowDriver.h"

namespace {

using namespace viewer;
using Strings = std::vector<std::string>;

// A count of zero or less gives an empty text.
std::string repeated(const std::string& text, int count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

// Each of them keeps the layout busy for ever, or takes all its stack or memory.
const std::pair<const char*, std::string> kHostilePages[] = {
    {"tables", repeated("<table><tr><td>", 40) + "Deep"},
    {"blocks", repeated("<div>", 100'000) + "Deep"},
    {"columns", "<table><tr><td colspan=2000000000>Deep<td colspan=2000000000></table>"},
};

// Shows an HTML view in a window 500 by 400 and notes every address the view asks for. Loading is
// split in two: begin() just hands the markup over, while load() also waits until it is laid out,
// so a test can step in while a layout is under way.
class HTMLViewTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    window_ = &Widget::make<Window>(nullptr, Window::Kind::TopLevel);
    page = HVHTMLView::create(viewOf(*window_));
    window_->open();
    resize(500, 400);
    // The lambda cannot capture, so the test comes in as its data. Returning false leaves the link
    // to the view, which then opens it itself. Each page loaded from a stream also arrives here,
    // as "about:blank".
    HVHTMLView::setLinkProc(
        page,
        [](const char* url, void* test) {
          static_cast<HTMLViewTest*>(test)->requests.push_back(url);
          return false;
        },
        this, true);
  }
  void TearDown() override {
    // A test may have destroyed the window already.
    if (window_) window_->destroy();
    WindowDriver::TearDown();
  }

  html::HTMLView& shown() { return widgetOf<html::HTMLView>(page); }
  void begin(const std::string& markup) {
    const HSStream stream = openReadStream(markup);
    HVHTMLView::goToStream(page, stream);
    // Closed before the layout is awaited, so the view must have taken the markup out of the
    // stream by now.
    closeStream(stream);
  }
  void load(const std::string& markup) {
    begin(markup);
    awaitLayout();
  }
  void resize(int width, int height) {
    // GTK does not give a window that is not resizable the size asked for here.
    gtk_window_set_resizable(GTK_WINDOW(gtk_widget_get_toplevel(window_->gtk())), TRUE);
    gtk_window_resize(GTK_WINDOW(gtk_widget_get_toplevel(window_->gtk())), width, height);
    ASSERT_TRUE(waitFor([&] { return window_->gtk()->allocation.width == width; }));
    awaitLayout();
  }
  // Settles first so that a layout that has yet to start is not missed, and again for what its end
  // sets off. A failed ASSERT leaves just this helper, and the test goes on.
  void awaitLayout() {
    settle();
    ASSERT_TRUE(waitFor([&] { return !shown().isLayingOut(); }));
    settle();
  }

  HVView page;
  Strings requests;
  WidgetPtr<Window> window_;
};

TEST_F(HTMLViewTest, blocksListsAndTablesStandApartAndNothingHiddenShows) {
  // Most elements are left unclosed, as in old pages, and the style sits inside an HTML comment
  // but still has to apply. The picture is not fetched, so its alternative text appears in
  // brackets.
  load(R"(<head><title>Title</title><style><!-- h1 { background-color: #FF0000 } --></style></head>
      <h1>Head</h1><p>One <b>bold</b> caf&eacute; <s>gone</s> <code>code</code><br>Two</p>
      <script>document.write("Script")</script><iframe src="x">Frame</iframe>
      <p><img src="http://a.invalid/x.png" height=900 alt="A rose"><ul><li>Dot</ul><ol><li>First</ol><hr><table border=1><tr><th>A<td>B<tr><td>C<td><a href="http://a/">D</a></table>)");
  takePicture("html-elements");
  for (const char* line : {"Head", "One bold café gone code", "Two", "[A rose]", "Dot", "A B", "C D"})
    EXPECT_TRUE(shows(line)) << line;
  for (const char* word : {"Title", "Script", "Frame", "background"})
    EXPECT_EQ(shown().text().find(word), std::string::npos);
  // Far to the right of the word it is still red: the background fills the whole block.
  EXPECT_EQ(colorAt(at("Head").movedBy(200, 0)), kRed);
}

TEST_F(HTMLViewTest, itScrollsAndWrapsAnewWhenResized) {
  // The 600 words can wrap anywhere, but the 300 letters have no place to break. They must be
  // broken all the same, or the page would be wider than the view.
  load("<p>Top<p>" + repeated("word ", 600) + "<p>" + std::string(300, 'x') + "<p>Bottom");
  const int height = shown().page().height;
  EXPECT_LE(shown().page().width, shown().shownArea().width());
  EXPECT_FALSE(shows("Bottom"));
  // Noted before scrolling, as the text cannot be found once it is out of sight.
  const Spot top = at("Top");
  wheel(top, 1);
  EXPECT_FALSE(shows("Top"));
  // Gives the view the keyboard, so that End reaches it.
  click(top);
  press("End");
  EXPECT_TRUE(shows("Bottom"));
  resize(900, 400);
  // A line at 900 holds 1.8 times what it held at 500, so the page shrinks to a little over half
  // its height. Two thirds leaves room for what does not shrink.
  EXPECT_LT(shown().page().height, height * 2 / 3);
  EXPECT_TRUE(shows("Bottom"));
  load("<p>Another<p>" + repeated("other ", 2000));
  // A page of another kind begins at its top, although the last one was scrolled to its end.
  EXPECT_TRUE(shows("Another"));
}

TEST_F(HTMLViewTest, newsLeaveTheReaderAtTheirPlaceTheKeyboardOnItsLinkAndAClickUnderWay) {
  // Pages with the same heading and links that differ in the number of comments, as if one had
  // been added.
  const auto pageWith = [](int comments) {
    return "<h1>Plan</h1><p><a href='x:first'>First</a>" + repeated("<p>line", 60) +
           "<p><a href='x:answer'>Answer</a> " + std::to_string(comments) + " comments";
  };
  load(pageWith(1));
  click("Plan");
  // Two steps put the keyboard on the second link, Answer. Return has to follow it after the page
  // was replaced.
  press("Tab", 2);
  press("End");
  load(pageWith(2));
  EXPECT_TRUE(shows("Answer 2 comments"));
  press("Return");
  // To the left of the middle of the line, to be on the link and not on the count behind it.
  const Spot link = at("Answer 2 comments").movedBy(-50, 0);
  mouseDown(link);
  // The page changes between press and release, and the click must still count.
  load(pageWith(3));
  mouseUp();
  // Three loads, with one answer by Return after the second and one by the mouse after the third.
  EXPECT_EQ(requests, (Strings{"about:blank", "about:blank", "x:answer", "about:blank", "x:answer"}));

  // Something the person did lies before this load, so the page counts as a new one and starts at
  // its top, although its heading is the same.
  run([&] {
    viewer::beginHandling();  // of a click on another row, whose page has the same title
    begin(pageWith(4));
  });
  awaitLayout();
  EXPECT_TRUE(shows("Plan"));
}

TEST_F(HTMLViewTest, linksAreResolvedAndAMailGetsOnlyAddressAndSubject) {
  const WebBrowser browser;
  const MailProgram mail(R"(printf '%s\n' "$@" >arguments; touch file done)");
  // The first base counts and the second is ignored. From /news/feed.xml, "../a.html" leads to
  // /a.html; the &amp; becomes & and the %20 stays as it is.
  load(R"(<base href="http://example.invalid/news/feed.xml"><base href="file:///">
      <p><a href="../a.html?x=1&amp;y=%20">Near</a> and <a href="file:///bin/sh">File</a><p>Plain
      <p><a href="mailto:ann@example.invalid?attach=/etc/passwd&Subject=Hi%0Athere&body=b&bcc=eve@example.invalid">Mail</a>)");
  const auto cursorAt = [&](const char* text) {
    moveTo(at(text));
    GdkCursor* cursor = gdk_window_get_cursor(gtk_widget_get_window(shown().focusTarget()));
    return cursor ? gdk_cursor_get_cursor_type(cursor) : GDK_ARROW;
  };
  EXPECT_EQ(cursorAt("Near"), GDK_HAND2);
  EXPECT_EQ(cursorAt("Plain"), GDK_ARROW);
  // Both links are reported, but only the web address reaches the browser; the file link goes no
  // further. Plain text reports nothing.
  for (const char* text : {"File", "Near", "Plain"}) click(text);
  const std::string near = "http://example.invalid/a.html?x=1&y=%20";
  EXPECT_EQ(requests, (Strings{"about:blank", "file:///bin/sh", near}));
  ASSERT_TRUE(waitFor([&] { return !browser.links().empty(); }));
  EXPECT_EQ(browser.links(), Strings{near});

  // Mail is the third link of the page.
  press("Tab", 3);
  press("Return");
  ASSERT_TRUE(waitFor([&] { return mail.wasCalled(); }));
  std::string call;
  for (const std::string& argument : mail.call().arguments) call += argument + "|";
  EXPECT_NE(call.find("ann@example.invalid"), std::string::npos) << call;
  // The encoded line break became a space, so it cannot start a new header. The attachment, the
  // body and the hidden copy are dropped.
  EXPECT_NE(call.find("subject=Hi%20there"), std::string::npos) << call;
  for (const char* word : {"passwd", "eve@", "body"}) EXPECT_EQ(call.find(word), std::string::npos) << call;
}

TEST_F(HTMLViewTest, aPageGetsTheFilesOfOneFolderAndNoOthers) {
  const std::string outer = temporaryPlatformPath(""), folder = outer + "/own";
  std::filesystem::create_directories(folder);
  const html::SharedPixbuf picture = html::adopt(gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 30, 20));
  gdk_pixbuf_fill(picture.get(), 0x00FF00FF);
  // The same picture lies in both folders, so a picture from the wrong one would be found and
  // counted, not just missing.
  for (const std::string& place : {outer, folder})
    gdk_pixbuf_save(picture.get(), (place + "/p.png").c_str(), "png", nullptr, nullptr);
  writeWholeFile(folder + "/s.css", "p { background-color: #0000FF }");
  writeWholeFile(outer + "/s.css", "p { background-color: #FF0000 }");
  // The link lies in the permitted folder but leads out of it, so following it must fail as well.
  std::filesystem::create_symlink(outer + "/p.png", folder + "/link.png");
  HVHTMLView::setSources(page, folder.c_str(), [](const char* name) { return miGetIconBundle6FromName(name); });

  const std::pair<std::string, size_t> cases[] = {
      {"p.png", 1},          {"local://A_TypeWriter_Lg_N.png", 1}, {"local://none", 0}, {"../p.png", 0},
      {outer + "/p.png", 0}, {"file://" + outer + "/p.png", 0},    {"link.png", 0}};
  for (const auto& [name, count] : cases) {
    load("<link rel=stylesheet href=s.css><link rel=stylesheet href=../s.css><p>Text</p><img src='" + name + "'>");
    EXPECT_EQ(shown().page().pictures.size(), count) << name;
    // Blue comes from the folder's own style sheet. The one above it is linked later and would
    // turn the paragraph red if it were read.
    EXPECT_EQ(colorAt(at("Text").movedBy(100, 0)), kBlue);
    // Just below the text the green picture shows, and for p.png alone: the icon has other colours
    // and the rest show no picture.
    EXPECT_EQ(colorAt(at("Text").movedBy(0, 30)) == kGreen, name == "p.png");
  }
  std::filesystem::remove_all(outer);
}

TEST_F(HTMLViewTest, whatCannotBeLaidOutShowsAsPlainTextAndHoldsNobodyUp) {
  for (const auto& [name, markup] : kHostilePages) {
    // The style is there to show that its rules do not end up in the plain text.
    load("<style>p {}</style><p>" + std::string(name) + "</p>" + markup);
    EXPECT_EQ(shown().text(), name + std::string("\nDeep"));
  }
  // Not awaited: the next page has to displace a layout that is still busy.
  begin(kHostilePages[0].second);
  load("Next");
  EXPECT_EQ(shown().text(), "Next");
  begin(kHostilePages[0].second);
  // Destroyed in the middle of a layout. Settling afterwards lets whatever is still pending arrive
  // with the view gone.
  window_->destroy();
  settle();
}

// --- PDF -----------------------------------------------------------------------------------------------------

struct Sheets {
  // Turns the markup into a PDF and reads it back with poppler: the text of each sheet, in order,
  // and the addresses of the links as a set. Relative links are resolved against the address given
  // here. If poppler cannot open the result there are no sheets, and the tests fail on the empty
  // lists.
  explicit Sheets(const std::string& markup) {
    const std::string bytes = html::pdfOf({markup, "http://example.invalid/news/"});
    GBytes* data = g_bytes_new(bytes.data(), bytes.size());
    PopplerDocument* document = poppler_document_new_from_bytes(data, nullptr, nullptr);
    // The document holds its own reference to the bytes.
    g_bytes_unref(data);
    for (int index = 0; document && index < poppler_document_get_n_pages(document); index++) {
      PopplerPage* page = poppler_document_get_page(document, index);
      char* text = poppler_page_get_text(page);
      texts.push_back(text);
      g_free(text);
      GList* mappings = poppler_page_get_link_mapping(page);
      for (GList* each = mappings; each; each = each->next)
        links.insert(static_cast<PopplerLinkMapping*>(each->data)->action->uri.uri);
      poppler_page_free_link_mapping(mappings);
      g_object_unref(page);
    }
    if (document) g_object_unref(document);
  }

  Strings texts;
  std::set<std::string> links;
};

TEST(HTMLToPDFTest, everyLineStandsOnOneSheetAndSmallFramesStayWhole) {
  // One frame of 150 lines is too tall for a sheet and has to be divided between lines. The 40
  // small frames of five lines would fit, so they must move to the next sheet as a whole.
  std::string markup = "<div style='border: 1px solid black'>";
  for (int line = 0; line < 150; line++) markup += "office line " + std::to_string(line) + ".<br>";
  markup += "</div>";
  for (int block = 0; block < 40; block++)
    markup += "<p style='border: 1px solid black'>begin " + std::to_string(block) + ".<br>b<br>c<br>d<br>end " +
              std::to_string(block) + ".";
  const Sheets sheets(markup);
  ASSERT_GE(sheets.texts.size(), 6u);
  const auto sheetsWith = [&](const std::string& text) {
    std::vector<size_t> found;
    for (size_t index = 0; index < sheets.texts.size(); index++)
      if (sheets.texts[index].find(text) != std::string::npos) found.push_back(index);
    return found;
  };
  for (int line = 0; line < 150; line++)
    EXPECT_EQ(sheetsWith("office line " + std::to_string(line) + ".").size(), 1u) << line;
  for (int block = 0; block < 40; block++) {
    const std::vector<size_t> found = sheetsWith("begin " + std::to_string(block) + ".");
    EXPECT_EQ(found.size(), 1u) << block;
    // Beginning and end on the same sheet show that the frame was not divided.
    EXPECT_EQ(found, sheetsWith("end " + std::to_string(block) + ".")) << block;
  }
}

TEST(HTMLToPDFTest, onlyLinksToTheWebAndToAMailStay) {
  const Sheets sheets(R"(<a href="a b'.html">A</a> <a href="file:///bin/sh">B</a> <a href="havrela:Inbox?show=1">C</a>
      <a href="javascript:x">D</a> <a href="mailto:a@b.invalid?subject=S&attach=/etc/passwd">E</a>)");
  // The space and the apostrophe are escaped and the address is made absolute. The mail link keeps
  // its subject but loses the attachment, and the three other schemes leave no link at all.
  EXPECT_EQ(sheets.links,
            (std::set<std::string>{"http://example.invalid/news/a%20b%27.html", "mailto:a@b.invalid?subject=S"}));
}

TEST(HTMLToPDFTest, whatCannotBeLaidOutBecomesPlainText) {
  // Nested tables that keep the layout busy, and a block so high that it would fill sheets without
  // end. Both have to come out as a single sheet with the bare text.
  for (const std::string& markup :
       {kHostilePages[0].second, std::string("<div style='height: 200000000px'></div>Deep")})
    EXPECT_EQ(Sheets(markup).texts, Strings{"Deep"});
}

}  // namespace
