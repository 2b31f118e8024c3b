#include <sys/stat.h>

#include <fstream>
#include <mutex>

#include "synchronizer/shared/credentials/CredentialStore.h"
#include "tests/support/DAVServer.h"
#include "tests/synchronizer/program/WithProgram.h"

namespace {

using ProgramUploadTest = WithProgram;
using Exchange = ScriptedServer::Exchange;

TEST_F(ProgramUploadTest, attachmentsGoFirstIntoFoldersThatAreMadeAndADeleteRemoves) {
  const DAVServer server;
  BareViewer& viewer = start();
  const std::string feed = viewer.add(viewer.root(), server.url("new/review/a.xml"), "suspend");
  const std::string attachment = viewer.add(feed, server.url("new/review/attachments/1.bin"), "suspend");
  BareViewer::store(attachment, "bytes");
  viewer.write(feed, feedWithItems({"one"}));
  EXPECT_EQ(viewer.hear().getParameterValue("id"), attachment);
  EXPECT_EQ(viewer.hear().getUri(),
            "ResourceUpdate?dependencies=" + attachment + "&id=" + feed + "&state=request&status=201");
  EXPECT_EQ(server.get("new/review/attachments/1.bin"), "bytes");
  EXPECT_EQ(server.get("new/review/a.xml"), feedWithItems({"one"}));

  viewer.ask("SetState", {{"id", attachment}, {"state", "delete"}});
  EXPECT_EQ(viewer.status(attachment), "204");
  EXPECT_FALSE(exists(server.file("new/review/attachments/1.bin")));
}

TEST_F(ProgramUploadTest, aLargeFileGetsThroughProxyAndStoredLogin) {
  const DAVServer server;
  const std::string large(3 << 20, 'x');
  for (const char* variable : {"http_proxy", "https_proxy"})
    setenv(variable,
           server.proxyURL().insert(7, std::string(DAVServer::kUser) + ":" + DAVServer::kPassword + "@").c_str(), 1);
  BareViewer& viewer = start();
  for (const auto& [realm, url] :
       {std::pair{"basic", server.url("basic/new/a")}, {"digest", server.secureURL("digest/new/a")}}) {
    sec::Credential login(URIReference(url), realm);
    login.userName = DAVServer::kUser;
    login.password = DAVServer::kPassword;
    sec::CredentialStore().addCredential(login);
    const std::string id = viewer.add(viewer.root(), url, "suspend");
    viewer.write(id, large);
    EXPECT_EQ(viewer.status(id), "201");
    EXPECT_TRUE(server.get(std::string(realm) + "/new/a") == large);
  }
  EXPECT_GT(std::ranges::count(server.requests(), "proxy PUT " + server.url("basic/new/a") + " 201"), 0);
}

TEST_F(ProgramUploadTest, aServerThatAsksForTheLoginOnlyToReadGetsTheWholeFile) {
  const DAVServer server("<Location /digest>\nRequire method PUT\nRequire valid-user\n</Location>");
  server.put("digest/a.xml", feedWithItems({"one"}));
  const std::filesystem::path file = server.file("digest/a.xml");
  last_write_time(file, last_write_time(file) - std::chrono::minutes(1));  // so that its tag is a strong one
  sec::Credential login(URIReference(server.url("digest/a.xml")), "digest");
  login.userName = DAVServer::kUser;
  login.password = DAVServer::kPassword;
  sec::CredentialStore().addCredential(login);
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("digest/a.xml"));
  ASSERT_EQ(viewer.status(feed), "200");
  viewer.write(feed, feedWithItems({"one", "two"}));
  EXPECT_EQ(viewer.status(feed), "204");
  EXPECT_EQ(server.get("digest/a.xml"), feedWithItems({"one", "two"}));
}

TEST_F(ProgramUploadTest, whatIsWrittenDuringATransferIsNeitherReplacedNorForgotten) {
  std::atomic<std::size_t> released = 0, begun = 0;
  Strings bodies;
  const ScriptedServer server([&](Exchange& exchange) {
    // Some servers read nothing after the question whether to go on.
    bodies.push_back(exchange.head.find("Expect:") == std::string::npos ? exchange.readBody() : "");
    exchange.holdUntil([&, number = ++begun] { return released >= number; });
    exchange.answer(exchange.method == "GET" ? 200 : 204, exchange.method == "GET" ? "from the server" : "");
  });
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  ASSERT_TRUE(eventually([&] { return begun == 1; }));
  BareViewer::store(feed, "first");  // by a viewer that dies before it can say so
  released++;
  ASSERT_TRUE(eventually([&] { return begun == 2; }));
  viewer.write(feed, "second");
  viewer.ask("SetState", {{"id", feed}, {"state", "request"}});
  released = 3;
  EXPECT_EQ(viewer.status(feed), "204");
  EXPECT_EQ(server.requests(), (Strings{"GET /a.xml", "PUT /a.xml", "PUT /a.xml"}));
  EXPECT_EQ(bodies, (Strings{"", "first", "second"}));
  EXPECT_EQ(stored(feed), "second");
}

TEST_F(ProgramUploadTest, aWaitingUploadOutlastsItsListingAndItsRoot) {
  std::atomic<int> answer = 302;  // to a page that would take the upload and answer 200
  const ScriptedServer server([&](Exchange& exchange) {
    if (exchange.method == "PROPFIND") return exchange.answer(207, listingOf({}));
    exchange.answer(exchange.path == "/login" ? 200 : int(answer), "", "Location: /login\r\n");
  });
  BareViewer& viewer = start();
  const std::string folder = viewer.subscribe(server.url("f/"));
  const std::string feed = viewer.add(folder, server.url("f/a.xml"), "suspend");
  ASSERT_EQ(viewer.status(folder), "207");
  ASSERT_EQ(viewer.sync(folder), "207");  // between linking and writing
  viewer.write(feed, "mine");
  EXPECT_EQ(viewer.status(feed), "1500");
  ASSERT_EQ(viewer.sync(folder), "207");
  EXPECT_EQ(viewer.info(folder, "dependencies"), feed);

  viewer.ask("RemoveResource", {{"parent", viewer.root()}, {"id", folder}});
  EXPECT_EQ(stored(feed), "mine");
  answer = 201;
  while (viewer.status(feed) != "201") continue;  // unasked
  EXPECT_EQ(viewer.idOf(server.url("f/a.xml")), "");
  EXPECT_FALSE(std::filesystem::exists(ResourceLock::contentPath(std::stoi(feed))));
}

// One person at two computers, which have both seen "one" and "two".
TEST_F(ProgramUploadTest, twoComputersOfOnePersonDoNotOverwriteEachOther) {
  const DAVServer server;
  const std::filesystem::path share = home.path() / "share";
  create_directory(share);
  const std::string places[] = {server.url("review/a.xml"), "file://" + (share / "a.xml").string()};
  server.put("review/a.xml", feedWithItems({"one", "two"}));
  std::ofstream(share / "a.xml") << feedWithItems({"one", "two"});

  for (const std::string& url : places) {
    BareViewer& viewer = start();
    const std::string feed = viewer.subscribe(url);
    ASSERT_EQ(viewer.status(feed), "200");
    {
      const SynchronizerHome other("other");
      const pid_t process = launch();
      BareViewer there;
      const std::string copy = there.subscribe(url);
      ASSERT_EQ(there.status(copy), "200");
      there.write(copy, feedWithItems({"one", "two", "from there"}));
      EXPECT_EQ(there.status(copy), "204");
      kill(process, SIGTERM);
      exitStatusOf(process);
    }
    home.makeCurrent();
    viewer.write(feed, feedWithItems({"two", "from here"}));
    EXPECT_EQ(viewer.status(feed), "204");
    const std::string joined = url == places[0] ? server.get("review/a.xml") : contentsOfFile(share / "a.xml");
    EXPECT_EQ(
        std::ranges::count(Strings{"one", "two", "from here", "from there"}, true,
                           [&](const std::string& title) { return joined.find(">" + title + "<") != joined.npos; }),
        3)
        << joined;
    EXPECT_EQ(joined.find(">one<"), joined.npos);
    EXPECT_EQ(stored(feed), joined);

    viewer.write(feed, feedWithItems({"two", "from there"}));  // what was taken in counts as known
    EXPECT_EQ(viewer.status(feed), "204");
    EXPECT_EQ(stored(feed), feedWithItems({"two", "from there"}));
    leave();
    kill(program, SIGTERM);
    exitStatusOf(program);
  }
}

TEST_F(ProgramUploadTest, whatSomebodyWritesBetweenLookAndUploadIsTakenInToo) {
  std::mutex mutex;
  std::string contents;
  int version = 0;      // 0: there is no file
  std::string quicker;  // who writes before the next upload
  const ScriptedServer server([&](Exchange& exchange) {
    const std::string body = exchange.readBody();
    const std::scoped_lock lock(mutex);
    if (exchange.method != "PUT")
      return exchange.answer(version ? 200 : 404, contents, "ETag: \"" + std::to_string(version) + "\"\r\n");
    if (!quicker.empty()) contents = feedWithItems({std::exchange(quicker, "")}), version++;
    const std::string condition = version ? "If-Match: \"" + std::to_string(version) + "\"" : "If-None-Match: *";
    if (exchange.head.find(condition + "\r\n") == std::string::npos) return exchange.answer(412);
    contents = body;
    version++;
    exchange.answer(204);
  });
  BareViewer& viewer = start();
  const std::string feed = viewer.add(viewer.root(), server.url("a.xml"), "suspend");
  for (const auto& [mine, theirs] : {std::pair{"first", "Ann"}, {"second", "Bo"}}) {
    {
      const std::scoped_lock lock(mutex);
      quicker = theirs;
    }
    viewer.write(feed, feedWithItems({mine}));
    EXPECT_EQ(viewer.status(feed), "204");
    const std::scoped_lock lock(mutex);
    EXPECT_EQ(contents, feedWithItems({mine, std::string(theirs)}));
  }
}

TEST_F(ProgramUploadTest, aPageForEveryRequestTakesNothingAndReplacesNothing) {
  std::atomic<bool> isGateway = false;
  std::mutex mutex;
  std::map<std::string, std::string> files = {{"/a.xml", feedWithItems({"one"})}, {"/1.bin", "older"}};
  const ScriptedServer server([&](Exchange& exchange) {
    const std::string body = exchange.readBody();
    if (isGateway && (exchange.method == "PUT" || exchange.path == "/a.xml"))
      return exchange.answer(200, "<html><body>Please log in</body></html>");
    const std::scoped_lock lock(mutex);
    std::string& file = files[exchange.path];
    if (exchange.method == "PUT") file = body;  // and 200, as some servers say
    exchange.answer(200, exchange.method == "GET" ? file : "", "ETag: \"1\"\r\n");
  });
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe(server.url("a.xml"));
  ASSERT_EQ(viewer.status(feed), "200");
  isGateway = true;
  EXPECT_EQ(viewer.sync(feed), "502");
  EXPECT_EQ(stored(feed), feedWithItems({"one"}));
  const std::string attachment = viewer.add(feed, server.url("1.bin"), "suspend");
  viewer.write(attachment, "bytes");
  EXPECT_EQ(viewer.status(attachment), "502");
  viewer.write(feed, feedWithItems({"one", "two"}));
  EXPECT_EQ(viewer.status(feed), "502");
  EXPECT_EQ(viewer.info(feed, "state"), "create");

  isGateway = false;
  while (viewer.status(feed) != "204") continue;  // unasked
  EXPECT_EQ(stored(feed), feedWithItems({"one", "two"}));
  const std::scoped_lock lock(mutex);
  EXPECT_EQ(files["/a.xml"], feedWithItems({"one", "two"}));
  EXPECT_EQ(files["/1.bin"], "bytes");
}

TEST_F(ProgramUploadTest, othersCanReadWhatGoesIntoASharedFolderAndAMissingOneIsNotMade) {
  using std::filesystem::perms;
  const std::filesystem::path share = home.path() / "share";
  const mode_t former = umask(077);
  BareViewer& viewer = start();
  const std::string folder = viewer.subscribe("file://" + share.string() + "/");
  const std::string feed = viewer.add(folder, "file:" + share.string() + "/a.xml", "suspend");
  const std::string attachment = viewer.add(feed, "file:" + share.string() + "/attachments/1.bin", "suspend");
  viewer.write(feed, "mine");
  EXPECT_EQ(viewer.status(feed), "409");

  create_directory(share);  // mounted
  permissions(share, perms(02755));
  while (viewer.sync(feed) != "201") continue;
  EXPECT_EQ(status(share / "a.xml").permissions(), perms(0644));
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(share), {}), 1);

  viewer.write(attachment, "bytes");
  EXPECT_EQ(viewer.status(attachment), "201");
  EXPECT_EQ(status(share / "attachments").permissions(), perms(02755));
  EXPECT_EQ(status(share / "attachments/1.bin").permissions(), perms(0644));

  permissions(share / "a.xml", perms(0600));  // as a former version has left it
  viewer.write(feed, "mine, too");
  EXPECT_EQ(viewer.status(feed), "204");
  EXPECT_EQ(status(share / "a.xml").permissions(), perms(0644));
  umask(former);
}

TEST_F(ProgramUploadTest, whatFindsNoPlaceInASharedFolderIsNoSuccess) {
  constexpr std::size_t kLongestPath = 4095;
  std::string folder = home.path() / "share";
  while (folder.size() + 10 < kLongestPath)
    folder += "/" + std::string(std::min<std::size_t>(kLongestPath - folder.size() - 10, 200), 'x');
  std::filesystem::create_directories(folder);  // there is room for the feed, but not for the name it has at first
  std::ofstream(folder + "/a.xml") << feedWithItems({"one"});
  BareViewer& viewer = start();
  const std::string feed = viewer.subscribe("file://" + folder + "/a.xml");
  ASSERT_EQ(viewer.status(feed), "200");
  viewer.write(feed, feedWithItems({"one", "two"}));
  EXPECT_EQ(viewer.status(feed), "500");
  EXPECT_EQ(viewer.info(feed, "state"), "create");
  EXPECT_EQ(stored(feed), feedWithItems({"one", "two"}));
}

}  // namespace
