// The tab of subscriptions, as a person uses it.
#include <sys/mount.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>

#include "host/core/files/Files.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/CTrackerData.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/PrivateNetwork.h"

namespace {

// Length and type are the same made-up values for whatever is attached, so a size that a test
// reads on the screen can only come from the download.
std::string enclosure(const std::string& url) { return "<enclosure url='" + url + "' length='1' type='x/y'/>"; }

// Each test begins with the panel open at the subscriptions. restart() leaves the panel hidden, so
// a test that calls it must call show() again before it reads rows.
class Subscriptions : public TrackerDriver {
 protected:
  void SetUp() override {
    TrackerDriver::SetUp();
    show(kTrackerRootURN);
  }

  static std::string pdf() { return pagesOfText({{{"Plan"}}}).file(1); }
};

TEST_F(Subscriptions, aFeedIsReadItemByItem) {
  // Makes the PDF 301 Kb long with blank lines behind its end, then repeats the part from
  // "startxref", which readers look for near the end of a file. The offsets in it stay right,
  // because nothing before the padding moves.
  const std::string file = pdf() + std::string(300 * 1024, '\n') + pdf().substr(pdf().rfind("startxref"));
  std::atomic<bool> mayFinish = false;
  // Sends the first 102400 bytes, which are 100 Kb, and then holds the rest back, so that the
  // progress stands still while the test looks at it. The flag is atomic because the test sets it
  // while the server's handler is waiting for it.
  const ScriptedServer slow([&](ScriptedServer::Exchange& exchange) {
    exchange.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(file.size()) + "\r\n\r\n" +
                  file.substr(0, 102400));
    exchange.holdUntil([&] { return mayFinish.load(); });
    exchange.send(file.substr(102400));
  });
  const std::string url = put(
      "news.xml", feedOf("Office news", "<description>What happens on the third floor</description>" +
                                            itemOf("New printers",
                                                   "<author>Ann</author><description>They staple, too.</description>") +
                                            itemOf("Spring plan", "<description>The plan is attached.</description>" +
                                                                      enclosure(slow.url("plan.pdf"))) +
                                            itemOf("Lunch", "<description>Soup on Friday.</description>")));
  takePicture("tracker-empty");
  subscribe(url);
  ASSERT_TRUE(becomes({"Office news (3)*", "  New printers*", "  Spring plan*", "  Lunch*"}));
  // Reading the feed alone must not fetch what is attached to its items. The download begins when
  // the item is selected.
  EXPECT_TRUE(slow.requests().empty());

  // Space goes to the next unread item and thereby reads it, so the count of the feed falls from 3
  // to 2.
  press("space");
  EXPECT_EQ(rows(), (Rows{"Office news (2)*", "  New printers", "  Spring plan*", "  Lunch*"}));
  EXPECT_TRUE(waitFor([&] { return showsPart("They staple, too."); }));
  press("space");
  ASSERT_TRUE(waitFor([&] { return shows("plan.pdf - 100 Kb of 301 Kb"); }));
  // The button may only appear when the file is complete.
  EXPECT_FALSE(shows("Open"));
  takePicture("tracker-download");
  mayFinish = true;
  ASSERT_TRUE(waitFor([&] { return shows("plan.pdf - Complete: 301 Kb"); }));
  takePicture("tracker-subscriptions");
  click("Open");
  ASSERT_EQ(viewer::shownDocuments().size(), 1u);
  EXPECT_EQ(viewer::shownOf(viewer::shownDocuments()[0]).title(), "plan.pdf");

  restart();
  show(kTrackerRootURN);
  ASSERT_TRUE(becomes({"Office news (1)*", "  New printers", "  Spring plan", "  Lunch*"}));
  // One unread item is left, so one of the two presses has nowhere to go. The selection must still
  // end at Lunch.
  press("space", 2);
  EXPECT_EQ(selectedRow(), "Lunch");
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Next Unread")));

  click("Office news");
  click("Convert to PDF");
  // The document plan.pdf is still open, as restart() ends only the tracker and the Synchronizer.
  // The converted feed is therefore the second one.
  EXPECT_TRUE(waitFor([] { return viewer::shownDocuments().size() == 2; }));
}

TEST_F(Subscriptions, anAddressThatFailsShowsItsErrorAndIsRemovedThere) {
  // The first address answers with something that is no feed, the second was never put and answers
  // 404. The second also holds an ampersand, which must come through the row, the error page and
  // the removal unchanged.
  for (const std::string& url :
       {put("page.html", "<html><body>Welcome</body></html>"), server.url("gone.xml?a=1&b=2")}) {
    subscribe(url);
    ASSERT_TRUE(waitFor([&] { return showsPart("There was an error processing this subscription"); }));
    EXPECT_EQ(rows(), Rows{url});
    takePicture("tracker-error");
    click("remove the subscription?");
    click("OK");
    EXPECT_TRUE(becomes({}));
    EXPECT_TRUE(showsPart("You have no subscriptions yet."));
    // The address must be gone from the resource manager as well, not only from the tree.
    EXPECT_EQ(resources().isResourceKnown(url, true), kNoResource);
  }
}

TEST_F(Subscriptions, aListThatCannotBeReadSaysWhy) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();  // where one may have a full disk, too
  subscribe(put("a.xml", feedOf("A", "")));
  ASSERT_TRUE(becomes({"A"}));
  // The program is copied into a string, because the value that getenv points to is replaced by
  // setenv below.
  const std::string folder = ApplicationPaths::CreateUserDirPath(), program = std::getenv("DUDIROZ_EXEC_CMD");
  // Starts anew and expects the reason in both tabs. A list that can't be read must not pass for
  // an empty one, or the user would believe the subscriptions lost.
  const auto expectReason = [&](const std::string& reason) {
    restart();
    show(kTrackerRootURN);
    EXPECT_TRUE(showsPart(reason));
    EXPECT_FALSE(showsPart("You have no subscriptions yet."));
    click("Review Tracker");
    EXPECT_TRUE(showsPart(reason));
  };
  // Each mount lies over the user's folder and hides it: first a file system too small for the
  // list, then one that can't be written. The real list beneath is not touched and is back after
  // umount, which is why "A" can be expected at the end.
  for (const auto& [flags, size, reason] :
       {std::tuple(0, "size=4k", "No space left on device"), {MS_RDONLY, "", "Read-only file system"}}) {
    endSynchronizer();
    ASSERT_EQ(mount("tmpfs", folder.c_str(), "tmpfs", flags, size), 0);
    expectReason(reason);
    takePicture("tracker-unreadable");
    ASSERT_EQ(umount(folder.c_str()), 0);
  }
  // Names a program that does not exist, so the restart finds no Synchronizer to start. The right
  // name must be set again before the last restart.
  setenv("DUDIROZ_EXEC_CMD", "/no/viewer", 1);
  expectReason("the Synchronizer is not running");
  setenv("DUDIROZ_EXEC_CMD", program.c_str(), 1);
  restart();
  show(kTrackerRootURN);
  EXPECT_TRUE(becomes({"A"}));
}

TEST_F(Subscriptions, whatIsNoAddressIsAskedForAgain) {
  // The answer is queued beforehand, because the alert comes up while subscribe() is still typing.
  viewer::answerNextAlert(1);
  subscribe("office news");
  // The dialog stays open with the text as it was typed, so that it can be corrected.
  EXPECT_EQ(textOf(item("line", window("Add Subscription"))), "office news");
  EXPECT_NE(viewer::takeAlertLog().at(0).find("URL: \"office news\"."), std::string::npos);
  press("Escape");
  EXPECT_EQ(rows(), Rows{});

  // An address on the clipboard is offered in the dialog. This is also why subscribe() selects all
  // before it types.
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), "http://example.invalid/feed", -1);
  click("Subscribe");
  EXPECT_EQ(textOf(item("line", window("Add Subscription"))), "http://example.invalid/feed");
}

TEST_F(Subscriptions, anUpdateKeepsTheSelectionAndWhatIsClosed) {
  subscribe(put("a.xml", feedOf("A", itemOf("one"))));
  subscribe(put("b.xml", feedOf("B", itemOf("two") + itemOf("three"))));
  ASSERT_TRUE(becomes({"A (1)*", "  one*", "B (2)*", "  two*", "  three*"}));
  // Closes the first feed and selects an item of the second, so that the update has both to keep.
  click("A (1)");
  press("Left");
  click("three");
  put("a.xml", feedOf("A", itemOf("one") + itemOf("more")));
  put("b.xml", feedOf("B", itemOf("new") + itemOf("newer") + itemOf("three")));
  // A request for the root makes the feeds below it load again, so the changed files are seen
  // without a new subscription.
  resources().requestResource(resources().getRootResourceID(kTrackerRootURN), true);
  ASSERT_TRUE(becomes({"A (2)*", "  one*", "  more*", "B (2)*", "  new*", "  newer*", "  three"}));
  EXPECT_EQ(selectedRow(), "three");
  // rows() reads closed branches too, so the list above does not tell whether "A" is still closed.
  // Only the text on the screen does.
  EXPECT_FALSE(shows("more"));

  put("b.xml", feedOf("B", itemOf("new")));
  resources().requestResource(resources().getRootResourceID(kTrackerRootURN), true);
  ASSERT_TRUE(becomes({"A (2)*", "  one*", "  more*", "B (1)*", "  new*"}));
  // The selected item has left the feed, so the selection falls back to the feed that held it, not
  // to the first row.
  EXPECT_EQ(selectedRow(), "B (1)*");
}

TEST_F(Subscriptions, newsKeepTheSelectionAlsoInFeedsWithoutGuids) {
  // These items have no guid and share one link, so they can only be told apart by title and text.
  // The two twins differ in their text alone.
  const auto item = [](const std::string& title, const std::string& text) {
    return "<item><title>" + title + "</title><link>http://a.invalid/</link><description>" + text +
           "</description></item>";
  };
  const std::string items = item("one", "First.") + item("twin", "Younger.") + item("twin", "Older.");
  subscribe(put("a.xml", feedOf("A", items)));
  ASSERT_TRUE(becomes({"A (3)*", "  one*", "  twin*", "  twin*"}));
  // The first press reads "one" and the second the upper twin, so the older twin stays unread.
  press("space", 2);
  ASSERT_TRUE(waitFor([&] { return showsPart("Younger."); }));
  put("a.xml", feedOf("A", item("new", "Now.") + item("twin", "Youngest.") + items));
  resources().requestResource(resources().getRootResourceID(kTrackerRootURN), true);
  // The unread ones are the two new items and the older twin, which makes 3. Had the items been
  // matched by place or by title, the marks would have moved to other rows.
  ASSERT_TRUE(becomes({"A (3)*", "  new*", "  twin*", "  one", "  twin", "  twin*"}));
  EXPECT_TRUE(waitFor([&] { return showsPart("Younger."); }));
  press("Down");
  EXPECT_TRUE(waitFor([&] { return showsPart("Older."); }));
}

TEST_F(Subscriptions, newsMoveNoRowUnderThePointerAndOpenNoClosedGroup) {
  const auto by = [](const std::string& author, const std::string& title) {
    return itemOf(title, "<author>" + author + "</author>");
  };
  std::string items = by("Bo", "first");
  for (int i = 0; i < 60; i++) items += by("Cy", "item " + std::to_string(i));
  const auto publish = [&](const std::string& all) {
    return put("a.xml", feedOf("A", "<inbox:groupBy>Author</inbox:groupBy>" + all));
  };
  subscribe(publish(items));
  // These are the feed, the groups Bo and Cy, the item of Bo and the 60 of Cy, together 64.
  ASSERT_TRUE(waitFor([] { return rows().size() == 64; }));
  GtkWidget* const tree = driver::findWidget([](GtkWidget* widget) { return GTK_IS_TREE_VIEW(widget); });
  // Clicks the little arrow at the left of the group Bo, which closes it.
  click({driver::areaOnScreen(tree).x + 24, at("Bo").y});
  ASSERT_FALSE(shows("first"));
  // Scrolls down so that the new rows will come in above what is seen.
  wheel(at("item 2"), 8);
  const int place = at("item 30").y;
  publish(by("Al", "new") + by("Al", "newer") + items);
  resources().requestResource(resources().getRootResourceID(kTrackerRootURN), true);
  // The group Al and its two items make 3 more rows.
  ASSERT_TRUE(waitFor([] { return rows().size() == 67; }));
  // The rows are in the model before the tree has laid them out and scrolled, so the place is only
  // measured after this.
  settle();
  EXPECT_EQ(at("item 30").y, place);
  // Scrolls back to the top, where the new group must be open and Bo still closed.
  wheel(at("item 30"), -20);
  EXPECT_TRUE(shows("newer"));
  EXPECT_FALSE(shows("first"));
}

TEST_F(Subscriptions, menuAndKeysGoOnFromTheItemThatIsSelectedNow) {
  const std::string link = "<link>http://a.invalid/</link>";
  const std::string items = itemOf("one") + itemOf("two") + itemOf("three", link);
  const auto publish = [&](const std::string& all) {
    put("a.xml", feedOf("A", link + all));
    resources().requestResource(resources().getRootResourceID(kTrackerRootURN), true);
  };
  subscribe(put("a.xml", feedOf("A", link + items)));
  ASSERT_TRUE(becomes({"A (3)*", "  one*", "  two*", "  three*"}));
  // The click selects "two" and so reads it, and the menu stays open while the feed changes
  // beneath it.
  rightClick(at("two"));
  publish(itemOf("new") + itemOf("newer") + items);
  ASSERT_TRUE(becomes({"A (4)*", "  new*", "  newer*", "  one*", "  two", "  three*"}));
  // The item has moved from the third row to the fifth. The command must follow the item and not
  // the place where the menu was opened.
  choose({"Mark As Unread"});
  EXPECT_EQ(rows()[4], "  two*");
  click("new");
  // From "new" the two presses lead to "newer" and then to "one", and Up goes back one row to
  // "newer". This holds only if the arrow keys start from the row that Space has reached.
  press("space", 2);
  press("Up");
  EXPECT_EQ(selectedRow(), "newer") << "Space has gone on from there, too";

  GtkClipboard* const clipboard = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
  gtk_clipboard_set_text(clipboard, "before", -1);
  rightClick(at("three"));
  // Now the item of the open menu vanishes altogether.
  publish(itemOf("new"));
  ASSERT_TRUE(becomes({"A", "  new"}));
  // The feed has a link as well, so a command that fell back from the lost item to its feed would
  // overwrite "before".
  choose({"Copy URL"});
  gchar* const copied = gtk_clipboard_wait_for_text(clipboard);
  EXPECT_STREQ(copied, "before") << "the item has gone, and its feed is not meant";
  g_free(copied);
}

TEST_F(Subscriptions, aClickDuringAnUpdateIsForTheItemThatWasSeen) {
  const std::string url = put("a.xml", feedOf("A", itemOf("one") + itemOf("two") + itemOf("three")));
  subscribe(url);
  ASSERT_TRUE(becomes({"A (3)*", "  one*", "  two*", "  three*"}));
  // Data and cursor change in one step of the viewer's thread, so the tree has no chance to redraw
  // in between. The path 0:0 still shows "one", while the first item in the data is already
  // "three".
  run([&] {
    const ResourceID feed = resources().isResourceKnown(url, true);
    CAgg turned = resources().getContents(feed);
    std::ranges::reverse(turned[Items_K].toVector());
    resources().setContents(feed, std::move(turned), CResource::kRSS);
    auto* const tree = driver::findWidget([](GtkWidget* widget) { return GTK_IS_TREE_VIEW(widget); });
    GtkTreePath* const one = gtk_tree_path_new_from_string("0:0");
    gtk_tree_view_set_cursor(GTK_TREE_VIEW(tree), one, nullptr, FALSE);
    gtk_tree_path_free(one);
  });
  // Exactly "one" is read and selected, though it is now the last. Taking the path as a place in
  // the new data would have chosen "three".
  EXPECT_TRUE(becomes({"A (2)*", "  three*", "  two*", "  one"}));
  EXPECT_EQ(selectedRow(), "one");
}

TEST_F(Subscriptions, feedsAreDraggedIntoAnOrderThatLastsAndRemovedAfterAQuestion) {
  for (const std::string name : {"A", "B", "C"}) subscribe(put(name, feedOf(name, "")));
  ASSERT_TRUE(becomes({"A", "B", "C"}));
  // Eight pixels above the middle is the upper part of the row, where a drop means before "A" and
  // not behind it.
  drag(at("C"), at("A").movedBy(0, -8));
  ASSERT_TRUE(becomes({"C", "A", "B"}));
  restart();
  show(kTrackerRootURN);
  ASSERT_TRUE(becomes({"C", "A", "B"}));

  click("A");
  press("Delete");
  EXPECT_TRUE(showsPart("remove the subscription \"A\"?"));
  click("Cancel");
  EXPECT_EQ(rows(), (Rows{"C", "A", "B"}));
  click("Remove");
  click("OK");
  EXPECT_TRUE(becomes({"C", "B"}));
  EXPECT_EQ(selectedRow(), "B") << "the neighbour, and not the first";
  rightClick(at("B"));
  choose({"Remove"});
  click("OK");
  EXPECT_TRUE(becomes({"C"}));
}

TEST_F(Subscriptions, aListOfAnotherProgramShowsItsFoldersAndAllItsFeeds) {
  // Makes an entry for a feed of the test's server. The other attributes are left to the caller,
  // because lists differ in whether they give a type or a text.
  const auto outline = [&](const std::string& name, const std::string& entries) {
    return "<outline " + entries + " xmlUrl='" + server.url(name) + "'/>";
  };
  put("a.xml", feedOf("A", itemOf("one")));
  put("nameless.xml", feedOf("", itemOf("", "<link>http://example.org/2</link>")));
  put("page.html", "<html><body>Welcome</body></html>");
  subscribe(put("list.opml", "<opml><body><outline title='News'><outline text='Local'>" +
                                 outline("a.xml", "type='RSS'") + "</outline>" +
                                 outline("nameless.xml", "text='Called so'") + "</outline><outline text='Empty'/>" +
                                 outline("a.xml", "type='atom'") + outline("page.html", "text='A page'") +
                                 outline("gone.xml", "text='Gone'") + "</body></opml>"));
  // The list has no title and shows its address. A folder without feeds gets no row, a feed
  // without a title takes the text of its entry, and an item without a title takes its link. The
  // feed "A" is listed twice because the list names it in two places.
  const Rows all = {
      server.url("list.opml"),       "  News",   "    Local", "      A (1)*", "        one*", "    Called so (1)*",
      "      http://example.org/2*", "  A (1)*", "    one*",  "  A page",     "  Gone"};
  ASSERT_TRUE(becomes(all));
  takePicture("tracker-list");
  for (const auto& [name, reason] : {std::pair("A page", "not a valid RSS"), {"Gone", "(404)"}}) {
    click(name);
    EXPECT_TRUE(waitFor([&] { return showsPart(reason); })) << name;
    EXPECT_FALSE(showsPart("remove the subscription?")) << "it belongs to the list";
    EXPECT_FALSE(gtk_widget_is_sensitive(widget("Remove")));
  }

  // The feed that failed now exists. Its item becomes the last row, which shows that a refresh
  // also tries again what has failed.
  put("gone.xml", feedOf("Back", itemOf("three")));
  click("Refresh");
  EXPECT_TRUE(waitFor([&] { return rows().back() == "    three*"; }));

  click(server.url("list.opml"));
  // A list has no items of its own to convert, so the button is off.
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Convert to PDF")));
  const Rows before = rows();
  remove("list.opml");
  click("Refresh");
  // The rows are not meant to change, so they can't tell when the refresh is over. The status of
  // the list does.
  EXPECT_TRUE(waitFor(
      [&] { return resources().getStatusCode(resources().isResourceKnown(server.url("list.opml"), true)) == 404; }));
  settle();
  EXPECT_EQ(rows(), before) << "the feeds are still there";
}

TEST_F(Subscriptions, anAddressNeedNotBeComplete) {
  put("a.xml", feedOf("A", ""));
  const std::string address = server.url("a.xml").substr(std::string("http://").size());
  // The three spellings lead to the same address, so the feed must be there once and not three
  // times.
  for (const std::string& typed : {address, "feed://" + address, "feed:http://" + address}) {
    subscribe(typed);
    EXPECT_TRUE(becomes({"A"})) << typed;
  }
  // A path on the disk is accepted too, even with a blank in it.
  const std::string file = std::string(getenv("HOME")) + "/my list.opml";
  viewer::writeWholeFile(file, "<opml><head><title>Mine</title></head><body/></opml>");
  subscribe(file);
  EXPECT_TRUE(becomes({"A", "Mine"}));
}

TEST_F(Subscriptions, groupsSubfeedsAndHiddenItems) {
  put("replies.xml", feedOf("Replies", itemOf("yes") + itemOf("no")));
  // Two items of Bo come into one group. The only item of Ann is hidden, so her group stays
  // without rows. The third has no author and stands directly below the feed, with the items of
  // its subfeed under it. The address of the subfeed is relative to the feed.
  subscribe(put("a.xml", feedOf("A", "<inbox:groupBy>Author</inbox:groupBy>" + itemOf("one", "<author>Bo</author>") +
                                         itemOf("two", "<author>Ann</author><inbox:hidden>true</inbox:hidden>") +
                                         itemOf("three", "<inbox:subfeed>replies.xml</inbox:subfeed>") +
                                         itemOf("four", "<author>Bo</author>"))));
  // The replies have an address of their own and are fetched separately, so the test waits for
  // both of them before it compares rows.
  ASSERT_TRUE(waitFor(
      [&] { return resources().countArticles(resources().isResourceKnown(server.url("replies.xml"), true)) == 2; }));
  click("Refresh");
  ASSERT_TRUE(becomes({"A (4)*", "  Bo", "    one*", "    four*", "  Ann", "  three*", "    yes*", "    no*"}));
  // Selects by guid, which itemOf() makes from the title.
  run([&] { TrackerPanelSelect(nullptr, server.url("a.xml").c_str(), "four"); });
  EXPECT_EQ(selectedRow(), "four");
  run([&] { TrackerPanelSelect(nullptr, server.url("a.xml").c_str(), "none"); });
  // An unknown guid selects the feed itself. The count is 3 because "four" was read when it was
  // selected.
  EXPECT_EQ(selectedRow(), "A (3)*");
}

// --- Bad input ---------------------------------------------------------------------------------------------

TEST_F(Subscriptions, listsAndSubfeedsThatContainThemselvesEnd) {
  // Builds three circles: the outer list contains itself, the inner list contains the outer one,
  // and an item has its own feed as subfeed.
  const auto outline = [&](const std::string& name) {
    return "<outline type='rss' xmlUrl='" + server.url(name) + "'/>";
  };
  put("loop.xml", feedOf("Loop", itemOf("again", "<inbox:subfeed>loop.xml</inbox:subfeed>")));
  put("inner.opml",
      "<opml><head><title>Inner</title></head><body>" + outline("outer.opml") + outline("loop.xml") + "</body></opml>");
  subscribe(put("outer.opml", "<opml><head><title>Outer</title></head><body>" + outline("outer.opml") +
                                  "<outline text='a group'/>" + outline("inner.opml") + "</body></opml>"));
  // An address that is already open further up gets no second row, so the tree ends at "again".
  // The empty group is left out as well.
  EXPECT_TRUE(becomes({"Outer", "  Inner", "    Loop (1)*", "      again*"}));
}

TEST_F(Subscriptions, hugeTitlesAndRemoteContentDoNoHarm) {
  const std::string remote = server.url("remote");
  // Four kinds of content that a browser would fetch by itself: a picture, a frame, a script and a
  // style sheet. Each has its own address, so the list of requests would name the one that got
  // through.
  const std::string markup = "<![CDATA[harmless<img src='" + remote + "1'><iframe src='" + remote +
                             "2'></iframe><script src='" + remote + "3'></script><link rel=stylesheet href='" + remote +
                             "4'>]]>";
  subscribe(put("a.xml", feedOf("A", itemOf(std::string(1 << 20, 'x')) +
                                         itemOf("b", "<description>" + markup + "</description>"))));
  ASSERT_TRUE(waitFor([] { return rows().size() == 3; }));
  // The title has 1048576 letters, but the row must be cut to a length that can be drawn.
  EXPECT_LT(rows()[1].size(), 500u);
  press("space", 2);
  ASSERT_TRUE(waitFor([&] { return showsPart("harmless"); }));
  // The text of the item is already on the screen here, so a fetch of what it contains would have
  // been asked for. The feed remains the only request.
  EXPECT_EQ(server.requests(), Rows{"GET /a.xml"});
}

TEST_F(Subscriptions, aRowTellsHowManyItemsAreNotListed) {
  std::string items;
  for (int i = 0; i < 50'003; ++i) items += itemOf(std::to_string(i));
  subscribe(put("a.xml", feedOf("A", items)));
  ASSERT_TRUE(waitFor([] { return rows().size() > 5000; }));
  // 5000 items are listed, and with the feed and the closing note this makes 5002 rows. The note
  // counts the rest: 50003 less 5000 is 45003.
  EXPECT_EQ(rows().size(), 5002u);
  EXPECT_EQ(rows().back(), "  Not listed: 45003 more");
}

TEST_F(Subscriptions, whatAChannelSaysForAllItsItemsIsBounded) {
  // One channel asks for 1000 levels of grouping and for a driver whose name is a megabyte long.
  // Both would weigh on each item of the feed.
  std::string keys;
  for (int count = 0; count < 1000; count++) keys += "<inbox:grouping>Title</inbox:grouping>";
  const std::string url =
      put("a.xml", feedOf("A", "<inbox:feedUI>urn://" + std::string(1 << 20, 'x') + "</inbox:feedUI><inbox:groupBy>" +
                                   keys + "</inbox:groupBy>" + itemOf("one")));
  subscribe(url);
  ASSERT_TRUE(waitFor([] { return rows().size() > 2; }));
  // The long name is dropped as a whole and not cut, since a shortened name would be another name.
  EXPECT_EQ(driverNamedBy(resources().isResourceKnown(url, true), -1).charLen(), 0);
  EXPECT_LT(CRSSFeedUIManager::sm_instance->getDefaultFeedUI()->groupBy(url, 0).size(), 100u);
}

TEST_F(Subscriptions, aStrangersFeedDoesNotGetTheDriverOfReviews) {
  // The feed names the driver of reviews for the channel and for the item, and the link of the
  // item looks like that of a review.
  const std::string driver = std::string("<inbox:feedUI>") + kTrackerRootURN + "UI/ReviewTracker</inbox:feedUI>";
  subscribe(put("a.xml", feedOf("A", driver + itemOf("one", driver + "<link>havrela:Review?preference=1</link>"))));
  rightClick(at("one"));
  // This also proves that the menu is open. Without it, the missing "Write to All" would say
  // nothing.
  EXPECT_TRUE(shows("Mark As Unread"));
  EXPECT_FALSE(shows("Write to All"));
}

TEST_F(Subscriptions, anEnclosureThatIsNoPDFIsOnlySaved) {
  put("x", "#!/bin/sh\n");
  // The addresses are relative to the folder of the feed: the first goes up to "/x", the second
  // ends in a slash and so has no file name, and the third was never put.
  subscribe(put("feeds/a.xml", feedOf("A", itemOf("script", enclosure("../x")) + itemOf("nameless", enclosure("sub/")) +
                                               itemOf("missing", enclosure("gone.pdf")))));
  click("script");
  // The file has 10 bytes, which are shown as 0 Kb.
  ASSERT_TRUE(waitFor([&] { return shows("x - Complete: 0 Kb"); }));
  const std::string saved = std::string(getenv("HOME")) + "/saved";
  // What is no PDF is not shown in the viewer. "Open" asks where to save it, so the answer for the
  // file dialog must be queued first.
  viewer::answerNextFileDialog({saved});
  click("Open");
  EXPECT_EQ(contentsOfFile(saved), "#!/bin/sh\n");
  // A script from a feed must not become a program that a click can start.
  EXPECT_NE(access(saved.c_str(), X_OK), 0);
  EXPECT_TRUE(viewer::shownDocuments().empty());

  // The path goes through a plain file as if it were a folder, so writing must fail.
  viewer::answerNextFileDialog({saved + "/in a file"});
  viewer::answerNextAlert(1);
  click("Open");
  EXPECT_EQ(viewer::takeAlertLog(), Rows{"The attachment \"x\" could not be written."});

  click("nameless");
  EXPECT_FALSE(shows("Open"));
  click("missing");
  EXPECT_TRUE(waitFor([&] { return showsPart("gone.pdf - Error downloading Attachment"); }));
}

TEST_F(Subscriptions, anEnclosureHasTheNameOfItsFileWhateverItsAddressHolds) {
  // The query holds a slash. Whoever took all behind the last slash would call the file "a", so
  // the query has to go first, and then %20 becomes a blank.
  put("Plan%20B.pdf?from=feeds/a", pdf());
  subscribe(put("a.xml", feedOf("A", itemOf("plan", enclosure("Plan%20B.pdf?from=feeds/a")))));
  click("plan");
  ASSERT_TRUE(waitFor([&] { return showsPart("Plan B.pdf - Complete"); }));
  click("Open");
  ASSERT_EQ(viewer::shownDocuments().size(), 1u);
  EXPECT_EQ(viewer::shownOf(viewer::shownDocuments()[0]).title(), "Plan B.pdf");
}

TEST_F(Subscriptions, theSynchronizerMayDieAndTheWindowCloseDuringADownload) {
  // Promises 500000 bytes, which are 488 Kb, sends 100 Kb and then stalls, so the download is
  // still going on when the window closes.
  const ScriptedServer stalling([](ScriptedServer::Exchange& exchange) {
    exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 500000\r\n\r\n" + std::string(102400, 'x'));
    exchange.holdUntil();
  });
  subscribe(put("a.xml", feedOf("A", itemOf("one") + itemOf("big", enclosure(stalling.url("big.pdf"))))));
  ASSERT_TRUE(becomes({"A (2)*", "  one*", "  big*"}));
  // Killed and not asked to end, so the Synchronizer can't store anything or say goodbye. The
  // items read after this must still count as read at the end.
  endSynchronizer(SIGKILL);
  click("one");
  click("big");
  ASSERT_TRUE(waitFor([&] { return shows("big.pdf - 100 Kb of 488 Kb"); }));

  CEStr folder;
  GetTrackerTempDIPath(folder);
  // Makes sure that the folder is there during the download, or its absence after closing would
  // prove nothing.
  ASSERT_TRUE(std::filesystem::is_directory(folder.utf8()));
  // Closes by the frame of the window, as a person does, and not by a call to the panel.
  closeFromFrame(window("Subscriptions"));
  EXPECT_FALSE(TrackerPanelActive());
  EXPECT_FALSE(showsWindow("Subscriptions"));
  EXPECT_FALSE(std::filesystem::exists(folder.utf8()));
  show(kTrackerRootURN);
  EXPECT_TRUE(becomes({"A", "  one", "  big"}));
}

}  // namespace
