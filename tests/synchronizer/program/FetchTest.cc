/*
 * Runs the real program against servers on this machine and watches it as a viewer would. A test
 * first sets up what a server answers, then starts the program, subscribes to addresses, and reads
 * statuses, dependencies and stored contents back through the viewer. The scripted servers answer
 * whatever a handler says, also broken or endless replies, while DAVServer is a real Apache with
 * files, logins and encryption. What a handler shares with its test is declared before the server,
 * so that it outlives it, and is atomic if it changes during the test.
 */
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/credentials/CredentialStore.h"
#include "synchronizer/shared/db/Database.h"
#include "tests/support/DAVServer.h"
#include "tests/synchronizer/program/WithProgram.h"

namespace {

using ProgramFetchTest = WithProgram;
using Exchange = ScriptedServer::Exchange;

// The outlines lie inside a group, so whoever reads the list must go down a level. The addresses
// are not escaped and must hold no apostrophe, ampersand or angle bracket.
std::string listOfFeeds(const Strings& urls) {
  std::string text = "<opml><body><outline text='group'>";
  for (const std::string& url : urls) text += "<outline type='rss' xmlUrl='" + url + "'/>";
  return text + "</outline></body></opml>";
}

// Gives one item without a guid for each address. Here too the addresses go into the XML
// unescaped.
std::string withEnclosures(const Strings& urls) {
  std::string items;
  for (const std::string& url : urls) items += "<item><enclosure url='" + url + "'/></item>";
  return feedWithItems({}, items);
}

std::string loadModule(const std::string& name) {
  return "LoadModule " + name + "_module /usr/lib/apache2/modules/mod_" + name + ".so\n";
}

// Packs the test user's name and a password for this address into the one string that
// AuthenticateResource takes as authinfo.
std::string login(const std::string& url, const std::string& password) {
  sec::Credential credential(URIReference(url), "");
  credential.userName = DAVServer::kUser;
  credential.password = password;
  return sec::CredentialStore::createCredValue(credential);
}

TEST_F(ProgramFetchTest, whatAServerAnswersBecomesAStatus) {
  const ScriptedServer server([](Exchange& exchange) {
    const std::string& path = exchange.path;
    if (path == "/hop/0") return exchange.answer(200, "arrived");
    // Each hop leads to the next lower digit: for /hop/5 the location is '5' - '1' = 4, relative
    // to /hop/. It works for the digits 1 to 9 only, and /hop/0 must be answered before this line.
    if (path.starts_with("/hop/"))
      return exchange.answer(302, "", "Location: " + std::to_string(path.back() - '1') + "\r\n");
    if (path == "/to-file") return exchange.answer(301, "", "Location: file:///etc/passwd\r\n");
    if (path == "/unasked") return exchange.answer(304);
    if (path == "/page/") return exchange.answer(200, "<html/>");
    // Promises 100 bytes and sends four. The handler then returns, so the transfer ends too early.
    if (path == "/half") exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
    // Neither answer gives a length, so only the program's own limit can end the transfer. The
    // loop goes on until a send fails, once the program has hung up.
    if (path == "/endless" || path == "/endless-error") {
      exchange.send(path == "/endless" ? "HTTP/1.1 200 OK\r\n\r\n" : "HTTP/1.1 404 No\r\n\r\n");
      while (exchange.send(std::string(1 << 20, 'x'))) continue;
    }
  });
  // Apache compresses what it sends. The 65 MiB of one letter therefore travel as a small answer,
  // and a limit that counted only the bytes received would let them through.
  const DAVServer apache(loadModule("alias") + "Redirect /down " + server.url("hop/0") + "\n" + loadModule("filter") +
                         loadModule("deflate") + "SetOutputFilter DEFLATE\n");
  apache.put("small", std::string(5000, 'z'));
  apache.put("bomb", std::string(65 << 20, 'z'));
  // Five redirects are followed and a sixth is not, nor is one to a file or from https to http. A
  // 304 without an earlier copy and a page in place of a folder's listing both count as bad
  // answers, 502. An error keeps its own status though its body never ends. For the wrong host
  // name, the 17 characters cut off are scheme and host, so port and path stay the same.
  const std::tuple<std::string, const char*, std::string> cases[] = {
      {server.url("hop/5"), "200", "arrived"},
      {server.url("hop/6"), "1500", ""},
      {server.url("to-file"), "1500", ""},
      {apache.url("down"), "200", "arrived"},
      {apache.secureURL("down"), "1500", ""},
      {apache.secureURL("small"), "200", std::string(5000, 'z')},
      {"https://localhost" + apache.secureURL("small").substr(17), "1501", ""},  // not the certificate's name
      {apache.url("bomb"), "413", ""},
      {apache.url("missing"), "404", ""},
      {server.url("unasked"), "502", ""},
      {server.url("page/"), "502", ""},
      {server.url("half"), "1500", ""},
      {server.url("nothing"), "1500", ""},
      {server.url("endless"), "413", ""},
      {server.url("endless-error"), "404", ""},
      {"smb://server/share/", "500", ""},
      {"file:///dev/zero", "403", ""},
      {"file:///nowhere/", "404", ""},
      {"urn://some/thing", "304", ""},
  };
  BareViewer& viewer = start();
  for (const auto& [url, status, contents] : cases) {
    const std::string id = viewer.subscribe(url);
    EXPECT_EQ(viewer.status(id), status) << url;
    // After a failure this is the empty string, so that not even the four bytes of the half answer
    // may be kept.
    EXPECT_EQ(stored(id), contents) << url;
  }
}

TEST_F(ProgramFetchTest, aServerGetsSixAtATimeAndASilentOneHoldsUpNoOther) {
  std::atomic<bool> speaks = false;
  // Each answer stops after 4 of its 10 bytes until the test lets it go on, which keeps the
  // transfers open for as long as the checks need.
  const ScriptedServer silent([&](Exchange& exchange) {
    exchange.send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n1234");
    exchange.holdUntil([&] { return bool(speaks); });
    exchange.send("567890");
  });
  const ScriptedServer quick([](Exchange& exchange) { exchange.answer(200, "quick"); });
  BareViewer& viewer = start();
  Strings slow;
  for (int i = 0; i < 9; i++) slow.push_back(viewer.subscribe(silent.url(std::to_string(i))));
  // Waits for the four bytes as well as for the six requests, or the checks of the progress below
  // could come before there is any.
  ASSERT_TRUE(
      eventually([&] { return silent.requests().size() >= 6 && viewer.info(slow[0], "curSynchSoFar") == "4"; }));
  EXPECT_EQ(viewer.status(viewer.subscribe(quick.url("a"))), "200");
  // The quick server has been asked and has answered in the meantime, so a seventh request would
  // have had time to appear.
  EXPECT_EQ(silent.requests().size(), 6u);
  EXPECT_EQ(viewer.info(slow[0], "curSynchSize"), "10");
  EXPECT_EQ(viewer.info(slow[0], "synchStatusCode"), "0");

  viewer.ask("RemoveResource", {{"parent", viewer.root()}, {"id", slow[1]}});  // in its transfer, which makes room
  ASSERT_TRUE(eventually([&] { return silent.requests().size() == 7; }));
  speaks = true;
  // The removed resource gets no further status, so the loop below must not wait for it.
  slow.erase(slow.begin() + 1);
  for (const std::string& id : slow) EXPECT_EQ(viewer.status(id), "200");
  // When the transfer is over its progress goes back to 0, and the size is now that of the stored
  // content.
  EXPECT_EQ(viewer.info(slow[0], "curSynchSize") + " " + viewer.info(slow[0], "contentSize"), "0 10");
}

TEST_F(ProgramFetchTest, aFolderHasItsOwnFeedsAndTheirEnclosuresBelowItAndKeepsThemThroughAFailure) {
  std::atomic<int> listing = 207;
  std::atomic<bool> isOfOtherFolder = false;
  const ScriptedServer server([&](Exchange& exchange) {
    if (exchange.method == "PROPFIND" && isOfOtherFolder)
      return exchange.answer(207, listingOf({"/inner/f/", "/inner/f/x.xml"}));
    // Two of these are feeds of the folder: the one with https and this host, which is taken by
    // its path, and the relative one, whose ending may be in capitals. The others fall away for
    // being the folder itself, no feed, not directly inside, on another host or a file, or for
    // dots that lead out of the folder, escaped or not.
    if (exchange.method == "PROPFIND")
      return exchange.answer(
          listing, listingOf({"/f/", "https://127.0.0.1/f/a%2bb%40c.xml", "%C3%BC%20.XML", "/f/notes.txt",
                              "/other/x.xml", "/f/../x.xml", "/f/%2e%2e/x.xml", "/f/..%2Fx.xml", "/f/deeper/x.xml",
                              "http://elsewhere.invalid/f/x.xml", "file:///f/x.xml"}));
    // Every other request gets this feed, whatever its path. Of its enclosures only the first lies
    // below the folder; the last becomes /3.bin once its dots are resolved.
    exchange.answer(200, withEnclosures({"/f/attachments/1.bin", "/other/2.bin", "file:///etc/passwd", "/f/../3.bin"}));
  });
  BareViewer& viewer = start();
  const std::string folder = viewer.subscribe(server.url("f/"));
  const BareViewer::Text first = viewer.hear();
  EXPECT_EQ(first.getParameterValue("id"), folder);  // before its new dependencies
  EXPECT_EQ(first.getParameterValue("dependencies"), viewer.info(folder, "dependencies"));
  const Strings feeds = {server.url("f/%C3%BC%20.XML"), server.url("f/a+b@c.xml")};
  EXPECT_EQ(viewer.urlsBelow(folder), feeds);

  // A dot segment, plain letters or escapes in small letters make no new address, so both
  // spellings lead to the resource that is already there, and adding it again gives the same id.
  const std::string feed = viewer.idOf(server.url("f/./ü .XML"));
  EXPECT_EQ(viewer.add(folder, server.url("f/%c3%bc .XML"), "suspend"), feed);
  EXPECT_EQ(viewer.status(feed), "200");
  EXPECT_EQ(viewer.urlsBelow(feed), Strings{server.url("f/attachments/1.bin")});
  const std::string enclosure = viewer.idOf(server.url("f/attachments/1.bin"));
  EXPECT_EQ(viewer.status(enclosure), "200");
  EXPECT_EQ(viewer.info(enclosure, "dependencies"), "");  // though it looks like a feed

  listing = 500;
  EXPECT_EQ(viewer.sync(folder), "500");
  // The listing now comes with a good status but describes another folder. Taken at its word it
  // would empty this one, so it has to count as a failure.
  isOfOtherFolder = true;
  EXPECT_EQ(viewer.sync(folder), "502");
  EXPECT_EQ(viewer.urlsBelow(folder), feeds);

  // Removing the folder takes along its feeds and their enclosures, since nothing else holds them,
  // and their content files with them.
  viewer.ask("RemoveResource", {{"parent", viewer.root()}, {"id", folder}});
  EXPECT_EQ(viewer.ask("ListIds").getParameterValue("ids"), viewer.root());
  EXPECT_TRUE(std::filesystem::is_empty(ResourceLock::contentFolder()));
}

TEST_F(ProgramFetchTest, aFeedBringsItsIconsAndCodeFromItsOwnSiteAndItsEnclosuresWait) {
  const ScriptedServer server([](Exchange& exchange) {
    // Relative addresses start from /news/, and the spaces around i.png do not belong to the name.
    // Code and icon from the other host, the local address and the file are to be left out.
    exchange.answer(200, exchange.path != "/news/feed.xml" ? "bytes" : feedWithItems({}, R"(
        <inbox:icon> i.png </inbox:icon> <inbox:supplement>/s1</inbox:supplement> <inbox:supplement>s2</inbox:supplement>
        <item><inbox:feedUI>ui.js</inbox:feedUI><inbox:subfeed>more.xml</inbox:subfeed><enclosure url="big.bin"/></item>
        <item><inbox:feedUI>//other.invalid/x.js</inbox:feedUI><inbox:icon>http://other.invalid/i.png</inbox:icon>
          <inbox:subfeed>local://mine</inbox:subfeed><enclosure url="file:///etc/passwd"/></item>)"));
  });
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("news/feed.xml"));
  ASSERT_EQ(viewer.status(feed), "200");
  // The icon, two supplements, the code, the subfeed and the enclosure of the first item. The four
  // foreign addresses of the second item are missing.
  EXPECT_EQ(viewer.urlsBelow(feed).size(), 6u);
  for (const auto& [path, flags] :
       {std::pair{"news/i.png", "100"}, {"news/ui.js", "80"}, {"news/more.xml", "0"}, {"s1", "0"}, {"news/s2", "0"}}) {
    const std::string id = viewer.idOf(server.url(path));
    EXPECT_EQ(viewer.status(id) + " " + viewer.info(id, "flags"), std::string("200 ") + flags) << path;
  }

  const std::string enclosure = viewer.idOf(server.url("news/big.bin"));
  // Naming the enclosure next to its feed does not fetch it; it stays at status 0 until it is
  // synchronized by itself. The count of requests at the end confirms that it came just once.
  viewer.ask("SyncResource", {{"id", feed + "," + enclosure}});
  EXPECT_EQ(viewer.status(enclosure), "0");
  EXPECT_EQ(viewer.sync(enclosure), "200");
  EXPECT_EQ(stored(enclosure), "bytes");
  EXPECT_EQ(std::ranges::count(server.requests(), "GET /news/big.bin"), 1);
}

TEST_F(ProgramFetchTest, aFeedStaysAFeedThoughAnotherCallsItAnEnclosure) {
  // Once this is set a feed has two items instead of one. An enclosure is not searched for items,
  // so an unread count of 2 proves that the resource was read as a feed.
  std::atomic<bool> hasGrown = false;
  const ScriptedServer server([&](Exchange& exchange) {
    if (exchange.path == "/list.opml") return exchange.answer(200, listOfFeeds({"/listed.xml"}));
    if (exchange.path != "/other.xml")
      return exchange.answer(200, feedWithItems(hasGrown ? Strings{"one", "two"} : Strings{"one"}));
    exchange.answer(200, feedWithItems({}, R"(<item><enclosure url="mine.xml"/></item>
                                              <item><enclosure url="listed.xml"/></item>
                                              <item><enclosure url="later.xml"/></item>)"));
  });
  BareViewer& viewer = start();
  const std::string mine = viewer.subscribe(server.url("mine.xml"));
  ASSERT_EQ(viewer.status(mine), "200");
  const std::string other = viewer.subscribe(server.url("other.xml"));
  ASSERT_EQ(viewer.status(other), "200");
  ASSERT_EQ(viewer.status(mine), "200");  // as its new dependency
  ASSERT_EQ(viewer.sync(other), "200");
  hasGrown = true;
  ASSERT_EQ(viewer.sync(mine), "200");
  EXPECT_EQ(viewer.info(mine, "unreadItemCount"), "2");

  // So far this one is known only as an enclosure of the other feed. Being named in a list of
  // feeds turns it into a feed, under the same id.
  const std::string listed = viewer.idOf(server.url("listed.xml"));
  viewer.subscribe(server.url("list.opml"));
  ASSERT_EQ(viewer.status(listed), "200");
  EXPECT_EQ(viewer.info(listed, "unreadItemCount"), "2");

  // The same change, but this time the person adds the existing resource by its id.
  const std::string later = viewer.idOf(server.url("later.xml"));
  viewer.ask("AddResource", {{"parent", viewer.root()}, {"id", later}});
  ASSERT_EQ(viewer.status(later), "200");
  EXPECT_EQ(viewer.info(later, "unreadItemCount") + viewer.info(later, "state"), "2request");  // and so it stays
}

TEST_F(ProgramFetchTest, listsThatNameThemselvesOrNestWithoutEndComeToAnEnd) {
  const ScriptedServer server([](Exchange& exchange) {
    // Each list names itself, the first list, a new one with a longer name, and a file. Only the
    // new one may become a dependency, so /x leads to /xx, that to /xxx, and so on.
    exchange.answer(200, listOfFeeds({exchange.path, "/x", exchange.path + "x", "file:///etc/passwd"}));
  });
  BareViewer& viewer = start();
  int depth = 0;
  // Follows the one dependency from list to list until a list has none. The bound of 50 ends the
  // test if the program should go on without end.
  for (std::string id = viewer.subscribe(server.url("x")); !id.empty(); depth++) {
    ASSERT_LT(depth, 50);
    id = viewer.hear(id).getParameterValue("dependencies");
    ASSERT_EQ(id.find(','), id.npos);
  }
  EXPECT_EQ(depth, 10);
  // As many requests as lists: the links back to lists already known caused no second fetch.
  EXPECT_EQ(server.requests().size(), 10u);
}

TEST_F(ProgramFetchTest, aSubscriptionBringsTenThousandResourcesAtMost) {
  Strings many;
  for (int i = 0; i < 11'000; i++) many.push_back(std::to_string(i));
  const ScriptedServer server([&](Exchange& exchange) { exchange.answer(200, withEnclosures(many)); });
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  // The ids are joined by commas, so there is one more id than there are commas.
  EXPECT_EQ(std::ranges::count(viewer.hear(feed).getParameterValue("dependencies"), ',') + 1, 10'000);
}

// Else 1,000 feeds that name the same would have a million links, and whoever follows these would take minutes.
TEST_F(ProgramFetchTest, aSubscriptionHasTenThousandLinksAtMost) {
  // Twelve feeds with the same 1000 enclosures make 12,000 links but only about a thousand
  // resources, so it is the limit on links that is reached and not the one on resources.
  Strings feeds, enclosures;
  for (int i = 0; i < 12; i++) feeds.push_back("feed" + std::to_string(i));
  for (int i = 0; i < 1000; i++) enclosures.push_back(std::to_string(i));
  const ScriptedServer server([&](Exchange& exchange) {
    exchange.answer(200, exchange.path == "/list" ? listOfFeeds(feeds) : withEnclosures(enclosures));
  });
  BareViewer& viewer = start();
  viewer.hear(viewer.subscribe(server.url("list")));
  int64_t links = 0;
  for (const std::string& feed : feeds) {
    const std::string id = viewer.idOf(server.url(feed));
    ASSERT_EQ(viewer.status(id), "200");
    const std::string dependencies = viewer.info(id, "dependencies");
    // A feed that got no links has an empty list, for which commas plus one would wrongly give 1.
    links += dependencies.empty() ? 0 : std::ranges::count(dependencies, ',') + 1;
  }
  EXPECT_EQ(links, 10'000);
}

// The windows of a viewer wait for the answers to its commands.
TEST_F(ProgramFetchTest, commandsAreAnsweredWhileLongFeedsComeIn) {
  std::string items;
  for (int i = 0; i < 20'000; i++) items += "<item><guid>" + std::to_string(i) + "</guid></item>";
  const ScriptedServer server([&](Exchange& exchange) { exchange.answer(200, feedWithItems({}, items)); });
  BareViewer& viewer = start();
  Strings feeds;
  for (const char* name : {"a", "b", "c"}) feeds.push_back(viewer.subscribe(server.url(name)));
  viewer.hear();
  // Asks for the state as it is now instead of waiting for a result, so each call is a command
  // that has to be answered while the program is busy.
  const auto hasCome = [&viewer](const std::string& feed) { return viewer.info(feed, "synchStatusCode") == "200"; };
  int rounds = 0;
  while (!std::ranges::all_of(feeds, hasCome)) rounds++;
  // If commands had to wait until a feed of 20,000 items was done, only a few rounds would fit in
  // before all three had come.
  EXPECT_GT(rounds, 20);
}

TEST_F(ProgramFetchTest, aMarkStaysWithItsItemUntilThatChanges) {
  const DAVServer server;
  // The first guid holds an ampersand, an equals sign and what looks like an escape, all of which
  // could be mangled on their way through a command's parameters.
  server.put("a.xml", feedWithItems({"one &amp; a=b%41", "two", "three"}));
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  ASSERT_EQ(viewer.status(feed), "200");
  viewer.ask("SetReadState", {{"id", feed}, {"read", "1"}});
  viewer.ask("SetReadState", {{"id", feed}, {"guid", "three"}, {"read", "0"}});
  // An empty guid with an empty hash names no item, and the next command names no resource.
  // Neither may change a mark, so only "three" is unread.
  viewer.ask("SetReadState", {{"id", feed}, {"guid", ""}, {"hash", ""}, {"read", "0"}});
  viewer.ask("SetReadState", {{"read", "0"}});
  EXPECT_EQ(viewer.info(feed, "unreadItemCount"), "1");

  // The feed breaks off in the middle. It is refused as a whole, and the marks must not be lost as
  // though its items had gone.
  server.put("a.xml", "<rss version='2.0'><channel><item>");
  ASSERT_EQ(viewer.sync(feed), "502");
  // The first item is unchanged and stays read. The second keeps its guid but has a new title and
  // so another hash, which makes it unread again. With the new item that gives 2.
  server.put("a.xml",
             feedWithItems({"new", "one &amp; a=b%41"}, "<item><title>changed</title><guid>two</guid></item>"));
  ASSERT_EQ(viewer.sync(feed), "200");
  EXPECT_EQ(viewer.info(feed, "unreadItemCount"), "2");
  const auto marks = viewer.ask("GetResourceReadState", {{"id", feed}}).getParameters();
  ASSERT_EQ(marks.size(), 1u);
  // The percent sign itself is escaped as %25, so %41 arrives as %2541 and cannot turn into an A.
  EXPECT_TRUE(marks.at("0").starts_with("one%20%26%20a%3db%2541&")) << marks.at("0");
}

TEST_F(ProgramFetchTest, aServerThatWasAwayIsSoonAskedAgain) {
  DAVServer server;
  server.put("a.xml", feedWithItems({"one"}));
  server.stop();
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  // The file is there but nobody listens, so the connection itself fails. The loop then sends no
  // command to fetch: the retry has to come from the program.
  ASSERT_EQ(viewer.status(feed), "1500");
  server.start();
  while (viewer.status(feed) != "200") continue;  // within a minute
}

TEST_F(ProgramFetchTest, aPasswordInAnAddressIsKeptOnlyWhereItIsEnciphered) {
  const DAVServer server;
  server.put("basic/a.xml", feedWithItems({"one"}));
  const std::string url = server.url("basic/a.xml"),
                    withLogin =
                        std::string(url).insert(7, std::string(DAVServer::kUser) + ":" + DAVServer::kPassword + "@");
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(withLogin);
  EXPECT_EQ(viewer.status(feed), "200");
  EXPECT_EQ(viewer.info(feed, "url"), url);
  // Looking up the address with the login finds the resource stored without it, so subscribing
  // again would make no second one.
  EXPECT_EQ(viewer.idOf(withLogin), feed);
  for (const auto& file : std::filesystem::recursive_directory_iterator(home.path()))
    if (file.is_regular_file()) {
      EXPECT_EQ(contentsOfFile(file.path()).find(DAVServer::kPassword), std::string::npos) << file.path();
    }

  // Waits for the end of the old process, so that the next start does not meet it still running.
  const auto restart = [&] {
    leave();
    kill(program, SIGTERM);
    exitStatusOf(program);
  };
  restart();
  // A 304 from a folder that needs a login shows that the password was found again after the
  // restart, and that the earlier copy was still known.
  EXPECT_EQ(start().sync(feed), "304");

  restart();  // with what an earlier version has left
  // With the stored logins gone, the password in the database row is the only one left. The sync
  // below succeeds only if the program moves it from the address to its store at the start. The
  // row can be written from here because the program is not running.
  std::filesystem::remove(home.path() / ".tovra/Havrela/8.0/Synchronizer/Credentials");
  Database::GetConnection().ExecuteUpdate("update resources set url=? where rid=?", withLogin, std::stoll(feed));
  BareViewer& next = start();
  EXPECT_EQ(next.info(feed, "url"), url);
  EXPECT_EQ(next.sync(feed), "304");
}

TEST_F(ProgramFetchTest, reviewsAreLookedAtAsOftenAsThePersonWants) {
  const DAVServer server;
  // A ttl of 43,200 minutes is 30 days, so by the feed's own wish it would not be fetched again
  // during the test.
  server.put("bo.xml", feedWithItems({"one"}, "<ttl>43200</ttl>"));
  BareViewer& viewer = startWithFastClock();
  const std::string reviews =
                        viewer.ask("CreateRootResource", {{"urn", kCollaborationRootURN}}).getParameterValue("id"),
                    review = viewer.add(reviews, "urn://review", "suspend");
  const std::string feed = viewer.add(review, server.url("bo.xml"));
  ASSERT_EQ(viewer.status(feed), "200");
  // The interval is set on the root, two levels above the feed, and still overrides the feed's
  // ttl. The 304 is the result of a second fetch that nobody asked for.
  viewer.ask("SetInterval", {{"id", reviews}, {"min", "1"}});
  EXPECT_EQ(viewer.status(feed), "304");
}

// The person has pressed Cancel, or is not there.
TEST_F(ProgramFetchTest, whatNeedsALoginIsTriedAgainThoughNobodyAnswers) {
  const DAVServer server;
  BareViewer& viewer = startWithFastClock();
  server.put("basic/a.xml", feedWithItems({"one"}));
  // One resource is to be uploaded and the other fetched, as both ways can run into the question
  // for a login.
  const std::string root = viewer.root(), sent = viewer.add(root, server.url("basic/b.xml"), "suspend");
  viewer.ask("SetInterval", {{"id", root}, {"min", "1"}});
  const std::string feed = viewer.subscribe(server.url("basic/a.xml"));
  viewer.write(sent, feedWithItems({"two"}));
  // No question is answered here, so the second and the third can come only from further attempts.
  for (const std::string& id : {feed, sent})
    for (int times = 0; times < 3; times++) EXPECT_EQ(viewer.hear(id).getCmdName(), "AuthenticationRequired");
  // The login is made for the feed's address and given for the feed alone, yet the waiting upload
  // to the same folder must go through with it.
  const std::string answer = login(server.url("basic/a.xml"), DAVServer::kPassword);
  viewer.ask("AuthenticateResource", {{"id", feed}, {"authinfo", answer}});
  EXPECT_TRUE(eventually([&] { return !server.get("basic/b.xml").empty(); })) << "one answer is enough";
}

// Some servers lock out who sends a wrong password a few times.
TEST_F(ProgramFetchTest, aPasswordThatIsNoLongerValidIsSentTwiceAndNotForEachFeed) {
  std::atomic<int> refusals = 0;
  const ScriptedServer server([&](Exchange& exchange) {
    // Counts only the requests that carry a login, as those are what a server would hold against
    // the user.
    refusals += exchange.head.find("Authorization") != std::string::npos;
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // so that they would overlap
    exchange.answer(401, "", "WWW-Authenticate: Basic realm=\"basic\"\r\n");
  });
  sec::Credential old(URIReference(server.url()), "basic");
  old.userName = old.password = "old";
  // The outdated login is stored before the program starts, so that it is there for the very first
  // refusal.
  sec::CredentialStore().addCredential(old);
  BareViewer& viewer = start();
  Strings feeds;
  for (int i = 0; i < 20; i++) feeds.push_back(viewer.subscribe(server.url(std::to_string(i))));
  for (const std::string& feed : feeds) EXPECT_EQ(viewer.hear(feed).getCmdName(), "AuthenticationRequired");
  // Two in all and not two for each of the 20 feeds: once the password has failed, the others have
  // to ask the person without trying it themselves.
  EXPECT_EQ(refusals, 2);
}

TEST_F(ProgramFetchTest, aLoginIsAskedOfOneViewerAndSentToNoOtherSite) {
  std::atomic<bool> sawLogin = false;
  const ScriptedServer other([&](Exchange& exchange) {
    sawLogin = sawLogin || exchange.head.find("Authorization") != std::string::npos;
    exchange.answer(401, "", "WWW-Authenticate: Basic realm=\"basic\"\r\n");
  });
  const DAVServer server(loadModule("alias") + "Redirect /basic/away " + other.url() + "\n");
  for (const char* path : {"basic/a.xml", "digest/a.xml"}) server.put(path, "secret");
  start();
  for (const std::string realm : {"basic", "digest"}) {
    const std::string url = server.url(realm + "/a.xml"), wrong = login(url, "wrong");
    // The fixture's viewer goes, so that the one created below is there to get the question.
    leave();
    std::string feed;
    {
      // This viewer is asked and goes away without an answer. The question must not be lost with
      // it but come to the next viewer.
      BareViewer leaving;
      feed = leaving.subscribe(url);
      EXPECT_EQ(leaving.hear(feed).getUri(), "AuthenticationRequired?id=" + feed + "&realm=" + realm);
    }
    BareViewer next;
    EXPECT_EQ(next.hear(feed).getCmdName(), "AuthenticationRequired");
    next.ask("AuthenticateResource", {{"id", feed}, {"authinfo", wrong}});
    // A wrong login leads to a new question that brings back what was entered.
    EXPECT_EQ(next.hear(feed).getParameterValue("authinfo"), wrong);
    next.ask("AuthenticateResource", {{"id", feed}, {"authinfo", login(url, DAVServer::kPassword)}});
    EXPECT_EQ(next.status(feed), "200");
    EXPECT_EQ(stored(feed), "secret");
    if (realm == "basic") {
      // The login is valid by now, but the redirect leads to another site that asks for one under
      // the same realm name. The result is that site's 401, after a single request without a
      // password.
      EXPECT_EQ(next.status(next.subscribe(server.url("basic/away"))), "401");
    }
  }
  EXPECT_EQ(other.requests().size(), 1u);
  EXPECT_FALSE(sawLogin);
}

}  // namespace
