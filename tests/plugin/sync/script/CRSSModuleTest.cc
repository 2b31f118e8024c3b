// Scripts subscribe to feeds on a real server, through the real Synchronizer.
#include <regex>

#include "host/commands/ScriptConsoleWindow.h"
#include "plugin/sync/CResourceManager.h"
#include "samples/Places.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/DAVServer.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

// All that the Synchronizer may follow, enclosures and the feeds of a list, lies on the same server.
void serveSamples(const DAVServer& server) {
  // A match begins at the end of an attribute such as url, or at the href of an enclosure, and
  // takes the host with its slash; the path behind it is kept. Other links stay as they are.
  const std::regex followed(R"re((rl|"enclosure" href)="http://[a-z.]+/)re");
  for (const auto& file : std::filesystem::directory_iterator(MARQEL_SOURCE "/tests/fixtures/feeds"))
    server.put("plain/" + file.path().filename().string(),
               std::regex_replace(contentsOfFile(file), followed, "$1=\"" + server.url("plain/")));
}

TEST(RSSBatchTest, aScriptSubscribesWaitsAndPrints) {
  const DAVServer server;
  serveSamples(server);
  const SynchronizerHome home;
  // Each call runs a viewer process of its own, so a later script finds only what was kept outside
  // the earlier viewer.
  const auto batch = [&](const std::string& source) {
    const std::string file = home.path() / "script.js";
    viewer::writeWholeFile(file, "var site = '" + server.url("plain/") + "';" + source);
    return printedBy(MARQEL_PROGRAMS "/marqel-viewer --script " + file + " " MARQEL_SAMPLES "/welcome.pdf");
  };
  // The inner loop tries until the contents arrive. After a minute without them, reading Items
  // fails, so the script does not hang. A missing field leaves nothing between its bars: an item
  // without a date gives ||.
  EXPECT_EQ(batch(R"js(
    ["rss091", "rss10", "rss20", "atom03", "atom10", "opml"].forEach(function (name) {
      RSS.addFeed(site + name + ".xml");
      var channel, end = Date.now() + 60000;
      while (!(channel = RSS.getContents(site + name + ".xml")) && Date.now() < end);
      var item = channel.Items[0];
      console.println([channel.Title, item.Title, item.Link, item.ModDate && item.ModDate.toISOString(),
                       item.Description].join("|"));
    });
    RSS.removeFeed(site + "rss10.xml");)js"),
            "Print shop|Café menus & posters|http://print.example.test/menus?size=a4&paper=matt||"
            "The proofs are <b>ready</b>.\n"
            "Νέα της βιβλιοθήκης|Νέο αναγνωστήριο|http://library.example.test/1||<p>Ανοίγει τη <em>Δευτέρα</em>.</p>\n"
            "Team news|年次報告書の草稿|http://team.example.test/report|2026-03-03T00:30:00.000Z|"
            "金曜日までにコメントをお願いします。\n"
            "Garden diary|桜が咲いた|http://garden.example.test/cherry|2026-03-04T06:30:00.000Z|<p>今年は早い</p>\n"
            "Harbour notices|Το λιμάνι κλείνει|http://harbour.example.test/closed||"
            "<div xmlns=\"http://www.w3.org/1999/xhtml\">Άνεμος &gt; 8, 港は閉鎖</div>\n"
            "Morning reading|Δουλειά|||From the office\n");

  // The next viewer has to get the list from a Synchronizer started anew. chart.pdf and report.pdf
  // are in it although no script added them, and rss10.xml, removed above, is not.
  endSynchronizer();
  EXPECT_EQ(batch("console.println(Net.Subscriptions.feeds.sort().join(' ').split(site).join(''))"),
            "atom03.xml atom10.xml chart.pdf opml.xml report.pdf?v=2&full=1 rss091.xml rss20.xml\n");
}

// When there is no window, nobody can be asked whether it may run.
TEST(RSSBatchTest, theScriptOfAFeedIsNoSubscriptionAndNoQuestion) {
  const DAVServer server;
  server.put("plain/ui.js", "event.result = {}");
  server.put("plain/a.xml",
             "<rss version='2.0' xmlns:inbox='http://ns.marqel.invalid/Havrela/RSS/Inbox/'><channel>"
             "<title>Fruit</title><inbox:feedUI>ui.js</inbox:feedUI></channel></rss>");
  const SynchronizerHome home;
  const std::string file = home.path() / "script.js", url = server.url("plain/a.xml");
  // There are at most 300 short waits for the feed, then a longer one that leaves time for
  // fetching ui.js before the viewer ends.
  viewer::writeWholeFile(file, "var url = '" + url + "'; RSS.addFeed(url);" + R"js(
    for (var left = 300; left > 0 && !RSS.getContents(url); --left) viewer.wait(0.1);
    viewer.wait(1);
    console.println(RSS.feeds);)js");
  // With 2>&1 the error output is compared as well, so a warning or a question there would show.
  // The list has the feed alone, while the last request proves that its script was fetched.
  EXPECT_EQ(printedBy(MARQEL_PROGRAMS "/marqel-viewer --script " + file + " " MARQEL_SAMPLES "/welcome.pdf 2>&1"),
            url + "\n");
  EXPECT_EQ(server.requests().back(), "GET /plain/ui.js 200");
}

class RSSObjectTest : public WithPlugin {
 protected:
  void SetUp() override {
    serveSamples(server_);
    document_.run("var url = '" + url_ + "'");
  }
  // Before the contents arrive, the empty object stands in for them: Title is undefined then, and
  // the call is repeated instead of throwing.
  bool titleBecomes(const std::string& title) const {
    return eventually([&] { return document_.run("(RSS.getContents(url) || {}).Title") == title; });
  }

  // Members are built in the order of their declaration, so server_ has to come before url_, which
  // asks it for the address.
  const DAVServer server_;
  const std::string url_ = server_.url("plain/rss20.xml");
  const ScriptComments document_{ShownComments::Page()};
};

TEST_F(RSSObjectTest, aDocumentMayOnlyAskForAnUpdate) {
  // Makes a script whose value is the error code, or done if nothing was thrown. Without rights
  // the five calls below give 11; with rights, a wrong scheme, a relative URL or a missing host
  // gives 5.
  const auto codeOf = [](const std::string& call) { return "try { " + call + "; 'done' } catch (e) { e.errorCode }"; };
  for (const char* call :
       {"addFeed('http://h/')", "removeFeed('')", "getContents('')", "getResourceContents('1')", "feeds"})
    EXPECT_EQ(document_.runWithoutRights(codeOf(std::string("RSS.") + call)), "11") << call;
  for (const char* url : {"file:///etc/passwd", "ftp://h/", "news.xml", "http:///"})
    EXPECT_EQ(document_.run(codeOf(std::string("RSS.addFeed('") + url + "')")), "5") << url;

  document_.run("RSS.addFeed(url); RSS.addFeed(url)");
  ASSERT_TRUE(titleBecomes("Team news"));
  server_.put("plain/rss20.xml", "<rss><channel><title>Later</title></channel></rss>");
  // HTTP dates count whole seconds, so a feed rewritten within the same second could pass for
  // unchanged. Five seconds more make it newer.
  std::filesystem::last_write_time(server_.file("plain/rss20.xml"),
                                   std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
  EXPECT_EQ(document_.runWithoutRights(codeOf("RSS.update('" + url_ + "')")), "done");
  EXPECT_TRUE(titleBecomes("Later"));
  // One removal undoes both calls of addFeed: the length 0 is joined to the type undefined.
  EXPECT_EQ(document_.run("RSS.removeFeed(url); RSS.feeds.length + typeof RSS.getContents(url)"), "0undefined");
}

TEST_F(RSSObjectTest, aFeedOfAReviewCanBeSubscribedToAndOutlivesThat) {
  CResourceManager& manager = *CResourceManager::sm_instance;
  manager.startup();
  const ResourceID reviews = manager.getRootResourceID(kCollaborationRootURN);
  const ResourceID id = manager.addResource(reviews, url_, CResource::kRequest, 0);
  // The feed is already there below the reviews. Removing the subscription empties the list of
  // feeds, yet the contents still arrive, because the review keeps the resource.
  EXPECT_EQ(document_.run("RSS.addFeed(url); RSS.feeds[0]"), url_);
  EXPECT_EQ(document_.run("RSS.removeFeed(url); RSS.feeds.join()"), "");
  ASSERT_TRUE(titleBecomes("Team news"));

  document_.run("var kept = RSS.getResourceContents('" + std::to_string(id) + "')");
  // The text has to be an id to its very end: one followed by x must not pass for the id itself.
  for (const std::string& unknown : {std::to_string(id) + "x", std::string("99999"), std::string("-1"), url_})
    EXPECT_EQ(document_.run("typeof RSS.getResourceContents('" + unknown + "')"), "undefined") << unknown;
  manager.removeDependency(reviews, id);
  // The stream was taken before the last link to the feed went, and must still give the whole
  // text.
  EXPECT_EQ(document_.run("SOAP.stringFromStream(kept)"), server_.get("plain/rss20.xml"));
}

TEST_F(WindowDriver, theConsoleListsAndRemovesFeeds) {
  const DAVServer server;
  serveSamples(server);
  const std::string url = server.url("plain/atom03.xml");
  open({{}});
  run([] { viewer::openScriptConsole(); });
  // The typed line may show in the window, too. It has a quote after the word has or left, where
  // the answer has the value, so only the result can match.
  const auto answers = [&](const std::string& line, const std::string& answer) {
    type(line + "\n");
    return waitFor([&] {
      return std::ranges::any_of(texts(window("Script Console")),
                                 [&](const std::string& text) { return text.find(answer) != text.npos; });
    });
  };
  EXPECT_TRUE(answers("RSS.addFeed('" + url + "'); 'has ' + RSS.feeds", "has " + url));
  EXPECT_TRUE(answers("RSS.removeFeed(RSS.feeds[0]); 'left ' + RSS.feeds.length", "left 0"));
  takePicture("feeds-in-the-console");
}

}  // namespace
