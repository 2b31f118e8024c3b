// Scripts that feeds bring along, in the tracker's window.
#include "host/core/Console.h"
#include "host/script/ScriptEngine.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"
#include "tests/support/DocumentedExamples.h"
#include "tests/support/WebBrowser.h"

namespace {

class FeedDriversTest : public TrackerDriver {
 protected:
  void SetUp() override {
    TrackerDriver::SetUp();
    viewer::setConsoleWindow({[this](std::string_view text) { printed_ += text; }, nullptr});
    show(kTrackerRootURN);
  }
  void TearDown() override {
    TrackerDriver::TearDown();
    viewer::setConsoleWindow({});
  }

  std::string subscribeWith(const std::string& driver) {
    put("ui.js", "function say(what) { console.println(what) } say('runs'); event.result = " + driver);
    const std::string url = put(
        "a.xml", feedOf("Fruit", "<inbox:feedUI>ui.js</inbox:feedUI><inbox:markUnread>false</inbox:markUnread>" +
                                     itemOf("pear", "<author>Ann</author>") + itemOf("plum", "<author>Bob</author>") +
                                     itemOf("apple", "<author>Ann</author>")));
    subscribe(url);
    EXPECT_TRUE(waitFor([&] { return shows("Allow"); }));
    return url;
  }
  void allow() {
    EXPECT_EQ(printed_, "");
    click("Allow");
    EXPECT_TRUE(says("runs"));
  }
  testing::AssertionResult says(const std::string& line) {
    if (!waitFor([&] { return printed_.find(line + "\n") != std::string::npos; }))
      return testing::AssertionFailure() << "it said: " << printed_;
    printed_.clear();
    return testing::AssertionSuccess();
  }

  std::string printed_;
};

TEST_F(FeedDriversTest, nothingRunsBeforeTheUserAgreesAndThenAllWorksButFilesAndTheNetwork) {
  const std::string url = subscribeWith(R"js({
    shouldSort: function () { return true }, sortCompare: function (s, a, b) { return a.Title < b.Title },
    shouldGroup: function () { return true }, groupItem: function (s) { return s.item.Author },
    getItemContextMenu: function (s) { return [
      {cName: 'eat', cDisplayName: 'Eat ' + s.item.Title, onExecute: function (s) { say('ate ' + s.item.Title) }}] },
    createToolBar: function () { return [
      {cType: 'separator', cName: 'gap'},
      {cName: 'peel', cDisplayName: 'Peel', cTip: 'Peels it', onEnabled: function (s) { return s.type == 'item' },
       onExecute: function (s) { say('peeled ' + s.item.Title) }},
      {cName: 'more', cDisplayName: 'More', getMenu: function () { return [
        {cName: 'out', cDisplayName: 'Break Out', onExecute: function () {
          var global = Function('return this')();
          say('found: ' + ['app', 'util', 'Net', 'SOAP', 'RSS', 'Collab', 'viewer', 'Report', 'Duktape', 'require']
                              .filter(function (name) { return name in global }));
        }}] }},
      {cType: 'textbutton', cName: 'find', cDisplayName: 'Find', getEntries: function () { return ['old'] },
       onExecute: function (s, text) { say('find ' + text) }}] }})js");
  EXPECT_FALSE(shows("Peel"));
  allow();
  ASSERT_TRUE(becomes({"Fruit", "  Ann", "    apple", "    pear", "  Bob", "    plum"}));

  click("Fruit");
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Peel")));
  rightClick(at("pear"));
  EXPECT_EQ(menuItems(), Rows{"Eat pear"});
  choose({"Eat pear"});
  EXPECT_TRUE(says("ate pear"));
  click("Peel");
  EXPECT_TRUE(says("peeled pear"));
  takePicture("feed-driver");

  GtkWidget* const field = driver::findWidget([](GtkWidget* widget) { return GTK_IS_ENTRY(widget); });
  ASSERT_TRUE(field);
  click(field);
  type("seeds\n");
  EXPECT_TRUE(says("find seeds"));
  EXPECT_EQ(textOf(field), "");
  type("stem");
  click("Find");
  EXPECT_EQ(printed_, "find stem\n");

  click("More");
  choose({"Break Out"});
  EXPECT_TRUE(says("found: "));
  for (const std::string& request : server.requests()) EXPECT_TRUE(request == "GET /a.xml" || request == "GET /ui.js");

  subscribe(put("b.xml", feedOf("Plain", itemOf("other"))));
  click("other");
  EXPECT_FALSE(shows("Peel"));
  click("plum");
  EXPECT_TRUE(shows("Peel"));
}

TEST_F(FeedDriversTest, itsOwnPanelFollowsTheSelectionButGivesNoCommands) {
  const WebBrowser browser;
  const std::string url = subscribeWith(R"js({
    getIdlePeriod: function () { return 1 }, idle: function () { say('idle') },
    createContext: function () { return {
      description: {elements: [{type: 'static_text', item_id: 'name', alignment: 'align_fill'},
                               {type: 'html_view', item_id: 'page'}]},
      onSelectionChanged: function (view) {
        var code = 0;
        try { view.getSelection({cType: 'Item'}) } catch (error) { code = error.errorCode }
        view.load({name: [view.getSelection().Title, view.isItemSelection(), code].join(' '),
                   page: '<p><a href="havrela:Inbox?removeFeed=' + view.getFeed().URL + '">Command</a>' +
                         '<p><a href="havrela:internal?x">Inner</a><p><a href="https://a.invalid/">Web é</a>'});
      },
      handleLink: function (view, url) { say(url) },
      destroy: function (view) { say('destroy ' + view.getFeed()) }} }})js");
  allow();
  click("plum");
  EXPECT_TRUE(shows("plum true 0"));
  click("Fruit");
  EXPECT_TRUE(shows("Fruit false 5"));
  EXPECT_TRUE(says("idle"));
  for (const char* link : {"Command", "Web é", "Inner"}) click(link);
  EXPECT_TRUE(says("havrela:internal?x"));
  ASSERT_TRUE(waitFor([&] { return !browser.links().empty(); }));
  EXPECT_EQ(browser.links(), Rows{"https://a.invalid/"});
  EXPECT_NE(resources().isResourceKnown(url, true), kNoResource);
  EXPECT_FALSE(shows("Cancel"));
  takePicture("feed-driver-panel");
  run([] { TrackerPanelShow(false); });
  EXPECT_TRUE(says("destroy undefined"));
}

TEST_F(FeedDriversTest, theDocumentedOneGroupsAndCounts) {
  put("ui.js", examplesIn("docs/feed-drivers.md", "js").at(0));
  subscribe(put("a.xml", "<rss version='2.0'>" + examplesIn("docs/feed-drivers.md", "xml").at(0) +
                             "<title>Fruit</title><inbox:markUnread>false</inbox:markUnread>" +
                             itemOf("pear", "<author>Ann</author>") + itemOf("plum", "<author>Bob</author>") +
                             "</channel></rss>"));
  ASSERT_TRUE(waitFor([&] { return shows("Allow"); }));
  click("Allow");
  ASSERT_TRUE(becomes({"Fruit", "  Ann", "    pear", "  Bob", "    plum"}));
  click("Fruit");
  click("Count");
  EXPECT_TRUE(says("2"));
}

// The console's window stands in for a dialog, in whose loop the person can close the tracker.
TEST_F(FeedDriversTest, theWindowMayCloseInsideACall) {
  subscribeWith(R"js({
    getItemTitle: function (s) { return s.item.Title + '!' },
    onSelectItem: function () { say('select') },
    createToolBar: function () { say('toolbar'); return [
      {cName: 'b', cDisplayName: 'Go', onEnabled: function () { say('enabled'); return true },
       onExecute: function () { say('execute') }}] },
    createContext: function () { say('context'); return {
      description: {elements: [{type: 'html_view', item_id: 'page'}]},
      initialize: function (view) { say('initialize'); view.load({page: 'Page'}) },
      onSelectionChanged: function (view) { say('changed'); view.load({page: 'Page'}) }} }})js");
  allow();
  ASSERT_TRUE(waitFor([&] { return shows("plum!"); }));
  for (const std::string call : {"toolbar", "context", "initialize", "enabled", "select", "changed", "execute"}) {
    SCOPED_TRACE(call);
    run([] { TrackerPanelShow(false); });
    bool hasClosed = false;
    viewer::setConsoleWindow({[&](std::string_view text) {
                                if (text.starts_with(call) && !std::exchange(hasClosed, true)) TrackerPanelShow(false);
                              },
                              nullptr});
    show(kTrackerRootURN);
    for (const char* text : {"plum!", "Go"})
      if (waitFor([&] { return hasClosed || shows(text); }) && !hasClosed) click(text);
    EXPECT_TRUE(waitFor([&] { return hasClosed; }));
    EXPECT_FALSE(TrackerPanelActive());
    viewer::setConsoleWindow({});
  }
  show(kTrackerRootURN);
  click("plum!");
  EXPECT_TRUE(waitFor([&] { return shows("Page"); }));
  EXPECT_EQ(std::ranges::count(texts(), "Go"), 1);
}

}  // namespace
