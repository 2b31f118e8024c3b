// Subscribing as a person does: in the console of the window, and with the viewer as a program of its own.
#include <fstream>

#include "host/api/HavrViewUserInterface.h"
#include "host/widgets/Window.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/sync/FeedCode.h"
#include "plugin/sync/link/CCommands.h"
#include "samples/Places.h"
#include "synchronizer/shared/credentials/CredentialStore.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/DAVServer.h"
#include "tests/support/WindowDriver.h"

namespace {

class SubscribingTest : public WindowDriver, protected ResourceClient {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open({{}});
  }
  // Only the main loop runs here: nothing but the reader's bell can make the viewer look at an event.
  bool runUntil(const std::function<bool()>& condition) override { return waitFor(condition); }

  void enter(const std::string& line) {
    click(at(0, 0));
    choose({"View", "Console"});
    type(line + "\n");
  }
  bool consoleShows(const std::string& text) {
    return std::ranges::any_of(texts(window("Script Console")),
                               [&](auto& shown) { return shown.find(text) != shown.npos; });
  }
  void logIn(const std::string& password, bool remember) {
    GtkWidget* const prompt = window("Log In");
    click(item("name", prompt));
    press("ctrl+a");
    type(std::string(DAVServer::kUser) + "\t" + password);
    if (gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(widget("Remember this log-in", prompt))) != remember)
      click("Remember this log-in");
    takePicture("log-in");
    press("Return");
  }
  void restartBoth() {
    restartViewer();
    endSynchronizer();
  }

  DAVServer server;
};

TEST_F(SubscribingTest, aFeedIsFetchedOnceKeepsItsMarksAndIsThereOffline) {
  const std::string url = server.url("news.xml"),
                    list = "RSS.getContents(u).Items.map(function (i) { return i.Title }).join('+')";
  server.put("news.xml", feedWithItems({"old"}));
  enter("u = '" + url + "'; RSS.addFeed(u)");
  const ResourceID feed = manager().isResourceKnown(url, true);
  ASSERT_TRUE(waitFor([&] { return manager().findInDependencyCache(feed, true)->getStatus() == 200; }));
  manager().addReference(feed);
  type("RSS.update(u)\n");
  EXPECT_EQ(nextStatus(feed), 200);
  ASSERT_TRUE(waitFor([&] { return server.requests().size() == 2; }));
  EXPECT_EQ(server.requests(), (Strings{"GET /news.xml 200", "GET /news.xml 304"}));

  manager().setIsRead(feed, 0, true);
  server.put("news.xml", feedWithItems({"new", "old"}));
  type("RSS.update(u)\n");
  EXPECT_EQ(nextStatus(feed), 200);
  EXPECT_EQ(titles(feed), (Strings{"new", "old*"}));

  server.stop();
  restartBoth();
  type(list + "\n");
  EXPECT_TRUE(consoleShows("new+old"));
  takePicture("console");
  manager().addReference(feed);
  EXPECT_EQ(update(feed), 1500);
  EXPECT_EQ(titles(feed), (Strings{"new", "old*"}));
}

TEST_F(SubscribingTest, aRememberedLoginIsNotAskedForAgainAndLiesNowhereInTheClear) {
  server.put("digest/a.xml", feedWithItems({"secret"}));
  const ResourceID feed = subscribe(server.url("digest/a.xml"));
  EXPECT_NE(widget("Realm: digest", window("Log In")), nullptr);
  EXPECT_FALSE(shows("The server did not accept that name and password. Please try again."));
  logIn("wrong", true);
  at("The server did not accept that name and password. Please try again.");
  EXPECT_EQ(textOf(item("name")), DAVServer::kUser);
  logIn(DAVServer::kPassword, true);
  EXPECT_EQ(nextStatus(feed), 200);

  restartBoth();
  manager().addReference(feed);
  EXPECT_EQ(update(feed), 200);
  for (const auto& file : std::filesystem::recursive_directory_iterator(home.path()))
    EXPECT_FALSE(file.is_regular_file() && contentsOfFile(file).find(DAVServer::kPassword) != std::string::npos)
        << file;

  const ResourceID refused = subscribe(server.url("basic/a.xml")), alsoRefused = subscribe(server.url("basic/b.xml"));
  click(at("Cancel", window("Log In")));
  EXPECT_EQ(nextStatus(refused), 401);
  EXPECT_EQ(nextStatus(alsoRefused), 401);
  EXPECT_EQ(update(refused), 401);
  EXPECT_FALSE(showsWindow("Log In"));
}

TEST_F(SubscribingTest, aLoginThatNobodyWaitsForLetsThePersonFinishTheirNote) {
  server.put("basic/a.xml", feedWithItems({"secret"}));
  const ResourceID root = manager().getRootResourceID("urn://root");
  click("Sticky Note");
  click(at(100, 700));
  manager().commands().addResource(root, server.url("basic/a.xml"), kRequest, 0);  // as the Synchronizer does by itself
  ASSERT_TRUE(waitFor([&] { return !server.requests().empty(); }));
  for (const char* word : {"One ", "sentence ", "without ", "a gap"}) {
    EXPECT_FALSE(showsWindow("Log In"));
    type(word);
  }
  press("Escape", 2);
  window("Log In");
  takePicture("log-in-later");
  click("Cancel");
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(model).front()->getParam(contents_K).toEStr().utf8(),
            "One sentence without a gap");
}

TEST_F(SubscribingTest, whoAsksForNewsAndWritesOnKeepsTheirWords) {
  server.put("basic/a.xml", feedWithItems({"secret"}));
  click("Sticky Note");
  click(at(100, 700));
  subscribe(server.url("basic/a.xml"));
  ASSERT_TRUE(waitFor([] { return viewer::Window::frontModal() != nullptr; }));
  type("A sentence");
  EXPECT_FALSE(showsWindow("Log In"));
  press("Escape", 2);
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(model).front()->getParam(contents_K).toEStr().utf8(), "A sentence");
  window("Log In");
  click("Cancel");
}

TEST_F(SubscribingTest, oneAnswerServesAllFeedsOfARealmWhenTheStoredLoginIsOld) {
  sec::Credential old(URIReference(server.url()), "basic");
  old.userName = old.password = "old";
  sec::CredentialStore().addCredential(old);
  IDs feeds;
  for (const std::string name : {"a", "b", "c"}) {
    server.put("basic/" + name, feedWithItems({name}));
    feeds.push_back(subscribe(server.url("basic/" + name)));
  }
  logIn(DAVServer::kPassword, false);
  for (const ResourceID feed : feeds) EXPECT_EQ(nextStatus(feed), 200);
  EXPECT_FALSE(sec::CredentialStore().lookupCredential(old)) << "without a tick it is forgotten";

  restartBoth();
  const std::string store = ApplicationPaths::CreateUserDirPath() + "Credentials";
  std::filesystem::remove(store);
  std::filesystem::create_directory(store);  // and now nothing can be remembered
  manager().addReference(feeds[0]);
  manager().requestResource(feeds[0], false);
  logIn(DAVServer::kPassword, true);
  EXPECT_EQ(nextStatus(feeds[0]), 200);
}

TEST_F(SubscribingTest, aPasswordThatAServerTakesAgainIsAskedForOnce) {
  std::atomic<bool> isOutOfOrder = true;
  const ScriptedServer moody([&](ScriptedServer::Exchange& exchange) {
    const bool isLoggedIn = !isOutOfOrder && exchange.head.find("Authorization") != std::string::npos;
    exchange.answer(isLoggedIn ? 200 : 401, feedWithItems({"one"}), "WWW-Authenticate: Basic realm=\"basic\"\r\n");
  });
  sec::Credential known(URIReference(moody.url()), "basic");
  known.userName = DAVServer::kUser, known.password = DAVServer::kPassword;
  sec::CredentialStore().addCredential(known);
  IDs feeds;
  for (const char* name : {"a", "b", "c", "d"}) feeds.push_back(subscribe(moody.url(name)));
  window("Log In");
  ASSERT_TRUE(waitFor([&] { return moody.requests().size() >= 3; }));
  isOutOfOrder = false;
  logIn(DAVServer::kPassword, true);
  for (const ResourceID feed : feeds) EXPECT_EQ(nextStatus(feed), 200);
  EXPECT_FALSE(showsWindow("Log In"));
}

TEST_F(SubscribingTest, aFeedsScriptWaitsForAnAnswer) {
  server.put("a.xml", feedWithItems({}, "<inbox:feedUI>ui.js</inbox:feedUI>"));
  server.put("ui.js", "({})");
  bool hasRun = false;
  manager().feedCode().setRunner([&](const CEStr&, const CEStr&) { hasRun = true; });
  subscribe(server.url("a.xml"));
  const Spot allow = at("Allow");
  takePicture("feed-script");
  EXPECT_FALSE(hasRun);
  click(allow);
  EXPECT_TRUE(waitFor([&] { return hasRun; }));
  HavrViewUserInterface::removePreference("VORezozuz", "LoadOnStart");
}

TEST(SubscribingInBatchTest, aPipeEndsWithTheViewerAndTheNextOneHasTheFeed) {
  const SynchronizerHome home;
  DAVServer server;
  server.put("news.xml", feedWithItems({"one"}));
  std::ofstream(home.path() / "x.js")
      << "var u = '" << server.url("news.xml") << "', feed; RSS.addFeed(u);"
      << "while (!(feed = RSS.getContents(u)) || !feed.Items); console.println(feed.Items[0].Title)";
  const std::string command =
      "cd ~ && env -u DUDIROZ_EXEC_CMD " MARQEL_PROGRAMS "/marqel-viewer --script x.js " MARQEL_PROGRAMS
      "/../samples/welcome.pdf 2>&1 | cat >> printed";
  ASSERT_EQ(std::system(command.c_str()), 0);
  EXPECT_NE(synchronizerProcess(), 0);
  server.stop();
  endSynchronizer(SIGKILL);
  ASSERT_EQ(std::system(command.c_str()), 0);
  EXPECT_EQ(contentsOfFile(home.path() / "printed"), "one\none\n");
}

}  // namespace
