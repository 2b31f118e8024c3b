// The parts of the tracker that show a feed beside its tree: pages, the row of an enclosure, and the feed as a PDF.
#include <atomic>

#include "host/html/HTMLToPDF.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/tracker/pages/EnclosureRow.h"
#include "plugin/tracker/pages/Supplements.h"
#include "plugin/tracker/pages/TrackerFolder.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"
#include "tests/support/WebBrowser.h"

namespace fs = std::filesystem;

namespace {

std::string description(const std::string& html) { return "<description><![CDATA[" + html + "]]></description>"; }

class FeedPagesTest : public TrackerDriver {
 protected:
  void SetUp() override {
    TrackerDriver::SetUp();
    show(kTrackerRootURN);
  }

  // The first that has the text in it.
  std::string lineWith(const std::string& part) {
    std::string found;
    EXPECT_TRUE(waitFor([&] {
      for (const std::string& text : texts())
        if (found.empty() && text.find(part) != std::string::npos) found = text;
      return !found.empty();
    })) << part
        << " is not among " << testing::PrintToString(texts());
    return found;
  }

  // Answers the text of what "Convert To PDF" opens, saved under a name.
  std::string convert(const std::string& row, const std::string& title) {
    rightClick(at(row));
    choose({"Convert To PDF"});
    EXPECT_TRUE(waitFor([] { return bool(HavrView::activeDocument()); }));
    const CHSText name;
    HavrView::documentTitle(HavrView::activeDocument(), name.get());
    EXPECT_EQ(name.utf8(), title);
    const std::string file = viewer::temporaryPlatformPath("pdf");
    viewer::answerNextFileDialog({file});
    run([] { HavrView::saveDocument(HavrView::activeDocument()); });
    return file;
  }
};

TEST_F(FeedPagesTest, anItemShowsItsBlueHeadAndItsTextAndAFeedBecomesAPDF) {
  const WebBrowser browser;
  subscribe(put(
      "a.xml",
      feedOf("Garden/News",
             "<inbox:markUnread>false</inbox:markUnread>" +
                 itemOf("Roses are out",
                        "<link>http://a.invalid/roses?a=1&amp;b=\"2\"</link><author>Zoë</author>"
                        "<comments>http://a.invalid/talk</comments><pubDate>Sun, 06 Nov 1994 08:49:37 GMT</pubDate>" +
                            description(
                                "<p>The <b>first</b> roses of the café's garden opened this morning, a week early. "
                                "<p>Bring:<ul><li>gloves<li>a <a href='shears.html'>pair of shears</a></ul>")) +
                 itemOf("Frost", "<author>Bob</author>" + description("Cover the beans.")) +
                 itemOf("How &lt;script&gt; works", description("Not at all.")) +
                 itemOf("Don&amp;#8217;t prune &amp;amp; dig", description("Wait.")) +
                 itemOf("Only a title", "<link>http://a.invalid/only</link>") +
                 itemOf("Harvest", description("Plums are ripe.")))));
  click("Roses are out");
  const Spot byline = at(lineWith("Written by Zoë "));
  EXPECT_EQ(colorAt(byline.movedBy(200, 0)), 0x316AC5u);
  lineWith("The first roses of the café's garden");
  takePicture("feed-item");
  click(byline.movedBy(200, 0));
  ASSERT_TRUE(waitFor([&] { return browser.links().size() == 1; }));
  click("pair of shears");
  ASSERT_TRUE(waitFor([&] { return browser.links().size() == 2; }));
  click("Comment on this item");
  ASSERT_TRUE(waitFor([&] { return browser.links().size() == 3; }));
  EXPECT_EQ(browser.links(),
            (Rows{"http://a.invalid/roses?a=1&b=\"2\"", server.url("shears.html"), "http://a.invalid/talk"}));
  click("Frost");
  EXPECT_EQ(lineWith("Written by B"), "Written by Bob");

  click("How <script> works");
  lineWith("Not at all.");
  click("Don’t prune & dig");
  lineWith("Wait.");
  click("Only a title");
  lineWith("http://a.invalid/only");

  const std::string file = convert("Garden/News", "Garden-News"), text = printedBy("pdftotext " + file + " -");
  size_t place = 0;
  for (const char* part :
       {"Garden/News", "Roses are out", "first roses", "Frost", "Cover the beans.", "Plums are ripe."})
    EXPECT_NE(place = text.find(part, place), std::string::npos) << part << " in " << text;
  colorAt(Spot());
  takePicture("feed-as-pdf");
  fs::remove(file);
}

TEST_F(FeedPagesTest, aLongFeedGivesManyPagesWithEveryBlockWhole) {
  std::string items = "<inbox:markUnread>false</inbox:markUnread>";
  for (int item = 0; item < 200; item++)
    items +=
        itemOf("Head " + std::to_string(item) + ".", description("One<br>Two<br>Foot " + std::to_string(item) + "."));
  subscribe(put("a.xml", feedOf("Long", items)));
  const std::string file = convert("Long", "Long"), text = printedBy("pdftotext " + file + " -");
  EXPECT_GT(std::ranges::count(text, '\f'), 15);
  for (int item = 0; item < 200; item++) {
    const size_t head = text.find("Head " + std::to_string(item) + "."),
                 foot = text.find("Foot " + std::to_string(item) + ".");
    ASSERT_LT(head, foot) << item;
    EXPECT_LT(foot, text.find('\f', head)) << item;
  }
  if (const char* pictures = getenv("MARQEL_PICTURES"))
    printedBy("pdftoppm -png -r 60 -f 2 -l 2 " + file + " " + pictures + "/long-feed");
  fs::remove(file);
}

TEST_F(FeedPagesTest, theErrorPageHidesTheLoginAndItsLinkRemovesTheSubscription) {
  const std::string other = put("other.xml", feedOf("Other", ""));
  subscribe(other);
  std::string url = server.url("gone%20.xml?a=1&removeFeed=" + other + "&b=+");
  url.insert(url.find("//") + 2, "ann:secret@");
  subscribe(url);
  lineWith("There was an error processing this subscription");
  lineWith("(404)");
  takePicture("feed-error");
  for (const std::string& text : texts()) EXPECT_EQ(text.find("secret"), std::string::npos) << text;
  EXPECT_EQ(rows().size(), 2u);
  click("remove the subscription?");
  ASSERT_TRUE(waitFor([&] { return shows("OK") || rows().size() == 1; }));
  if (shows("OK")) click("OK");
  EXPECT_TRUE(becomes({"Other"}));
}

TEST_F(FeedPagesTest, aStrangersPageFetchesNothingAndGivesNoCommands) {
  const WebBrowser browser;
  const std::string url = server.url("a.xml"), bait = server.url("bait");
  put("a.xml",
      feedOf("Evil",
             "<inbox:markUnread>false</inbox:markUnread>" +
                 itemOf("Trap",
                        "<link>havrela:Inbox?removeFeed=" + url + "</link><comments>x\"&gt;Broke out</comments>" +
                            description(
                                "<script src='" + bait + "'>Script</script><iframe src='" + bait +
                                "'></iframe><img src='" + bait + "'><link rel=stylesheet href='" + bait +
                                "'><style>@import url(" + bait + "); p { background: url(" + bait +
                                ") }</style><p><a href='havrela:Inbox?removeFeed=" + url +
                                "'>Command</a>"
                                "<p><a href='file:///etc/passwd'>File</a><p><a href='HTTPS://a.invalid/'>Web</a>")) +
                 itemOf("Huge " + std::string(1 << 20, 'W'), description("Below"))));
  subscribe(url);
  doubleClick(at("Trap"));
  for (const char* link : {"Command", "File", "Web"}) click(link);
  ASSERT_TRUE(waitFor([&] { return !browser.links().empty(); }));
  EXPECT_EQ(browser.links(), Rows{"HTTPS://a.invalid/"});
  EXPECT_TRUE(shows("Comment on this item"));
  EXPECT_FALSE(shows("OK"));
  click("Evil");
  press("Down", 2);
  lineWith(std::string(40, 'W'));
  ASSERT_TRUE(waitFor([&] { return !shows("Command"); }));
  for (const std::string& request : server.requests()) EXPECT_EQ(request, "GET /a.xml");
  EXPECT_NE(resources().isResourceKnown(url, true), kNoResource);
}

TEST_F(FeedPagesTest, theRowOfAnEnclosureCountsUpAndOpensOnlyWhatIsComplete) {
  std::string pdf = viewer::html::pdfOf({"The plan"});
  pdf.insert(pdf.rfind("startxref"), "%" + std::string(400 * 1024 - pdf.size() - 2, 'x') + "\n");
  std::atomic<size_t> allowed = 1;
  const ScriptedServer slow([&](ScriptedServer::Exchange& exchange) {
    if (exchange.path == "/a.xml")
      return exchange.answer(
          200, feedOf("Files", "<inbox:markUnread>false</inbox:markUnread>" + itemOf("Bare") +
                                   itemOf("Plan", description("See the file.") +
                                                      "<enclosure url='plan.pdf' type='application/pdf' length='1'/>") +
                                   itemOf("Lost", "<enclosure url='lost.pdf' type='application/pdf' length='1'/>")));
    if (exchange.path != "/plan.pdf") return exchange.answer(404);
    exchange.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(pdf.size()) + "\r\n\r\n");
    for (size_t part = 0; part < 4; part++) {
      exchange.holdUntil([&] { return allowed > part; });
      exchange.send(pdf.substr(part * 100 * 1024, 100 * 1024));
    }
  });
  subscribe(slow.url("a.xml"));
  click("Plan");
  lineWith("plan.pdf - 100 Kb of 400 Kb");
  takePicture("enclosure-loading");
  EXPECT_FALSE(shows("Open"));
  GtkWidget* const row = gtk_widget_get_parent(gtk_widget_get_parent(widget("plan.pdf - 100 Kb of 400 Kb")));
  click(at(driver::findWidget([](GtkWidget* widget) { return GTK_IS_IMAGE(widget); }, row)));
  allowed = 2;
  lineWith("plan.pdf - 200 Kb of 400 Kb");
  run([] { TrackerPanelShow(false); });
  allowed = 3;
  show(kTrackerRootURN);
  click("Plan");
  lineWith("plan.pdf - 300 Kb of 400 Kb");
  EXPECT_FALSE(HavrView::activeDocument());
  allowed = 4;
  lineWith("plan.pdf - Complete: 400 Kb");
  takePicture("enclosure-complete");
  click("Lost");
  lineWith("lost.pdf - Error downloading Attachment (");
  click("Bare");
  for (const std::string& text : texts()) EXPECT_EQ(text.find(".pdf - "), std::string::npos);
  click("Plan");
  click("Open");
  EXPECT_TRUE(waitFor([] { return bool(HavrView::activeDocument()); }));
}

using TrackerFilesTest = WithPlugin;

TEST_F(TrackerFilesTest, sizesAreToldInTheUnitThatFits) {
  const std::tuple<EnclosureState, const char*, int> cases[] = {
      {{"f", 0, 0}, "f - Determining File Size", 0},
      {{"f", 100, 500}, "f - 0 Kb of 0 Kb", 0},
      {{"f", 512'000, 2'048'000}, "f - 0.49 Mb of 1 Mb", 25},
      {{"{nTotal}", 1 << 20, 1 << 20}, "{nTotal} - Complete: 1024 Kb", 100},
      {{"f", 40'000'000, 50'000'000}, "f - 38 Mb of 47 Mb", 79},
      {{"f", INT32_MAX, INT32_MAX}, "f - Complete: 2047 Mb", 100},
  };
  for (const auto& [state, text, percent] : cases) {
    EXPECT_EQ(state.text().utf8(), text);
    EXPECT_EQ(state.percent(), percent) << text;
  }
}

TEST_F(TrackerFilesTest, supplementsComeFromTheViewersFolderIntoAPrivateOne) {
  CHSPathName viewers;
  ASSERT_EQ(viewers.initSpecialFolder(CHSPathName::kApplication, CHSPathName::kRoot, false), 0);
  const fs::path page = fs::directory_iterator(fs::path(viewers.platformPath()) / "HowTo")->path().filename();
  std::optional<TrackerFolder> folder(std::in_place);
  const fs::path place = folder->path();
  EXPECT_EQ(fs::status(place.parent_path()).permissions(), fs::perms::owner_all);
  EXPECT_NE(TrackerFolder().path(), place);
  viewer::writeWholeFile(place / "plan.pdf", "an enclosure");
  const auto files = [&] {
    std::set<fs::path> names;
    for (const auto& entry : fs::directory_iterator(place)) names.insert(entry.path().filename());
    return names;
  };

  Supplements supplements;
  supplements.setFolder(place);
  supplements.set({"/HowTo/" + page.string(), "/etc/passwd", "../../../../../../../../../etc/passwd", "HowTo/", "..",
                   "", "/Tracker/plan.pdf"});
  EXPECT_EQ(files(), (std::set<fs::path>{page, "plan.pdf"}));
  supplements.set({});
  EXPECT_EQ(files(), std::set<fs::path>{"plan.pdf"});
  folder.reset();
  EXPECT_FALSE(fs::exists(place.parent_path()));
}

}  // namespace
