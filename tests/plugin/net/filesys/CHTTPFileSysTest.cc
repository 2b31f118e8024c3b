/*
 * Drives the file system that CHTTP_K names through the host's own file calls, with URLs as paths.
 * Where the stored result matters, a DAVServer keeps real files that the tests compare. Where the
 * answers matter, a CannedServer or ScriptedServer replies from a function in the test, and the
 * CannedServer also records the requests it got. The fixture's helpers turn URLs into paths, wrap
 * writing so that a raised error becomes false, and reduce a folder to a set of short texts.
 */
#include <sys/mount.h>

#include <atomic>

#include "host/api/HavrSupport.h"
#include "host/core/files/Files.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/values/HSCab.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"
#include "tests/support/PrivateNetwork.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPlugin.h"

namespace {

class CHTTPFileSysTest : public WithPlugin {
 protected:
  static HSFileSystem fileSystem() { return HavrSupport::fileSystemOfName(CHTTP_K); }
  static CHSPathName pathOf(const std::string& url) { return CHSPathName::fromDIPath(url, fileSystem()); }
  // The cabinet serves both ways: "checkin" takes its comment from it, and "history" puts the
  // versions into it.
  static int32_t perform(const std::string& url, const char* operation, HSCabinet cabinet = nullptr) {
    return fileSystem()->performOpOnItem(pathOf(url).get(), operation, cabinet);
  }
  static bool write(const CHSPathName& path, std::string_view bytes, int16_t mode = kFileWrite | kFileCreate) {
    return guarded([&] {
      CHSFile file(path, mode);
      file.write(bytes);
      // Closed inside the guarded function, so that an error raised on closing counts as a failed
      // write too.
      file.close();
    });
  }
  // "name:length" and "folder/", without the start that all URLs share.
  static std::set<std::string> listing(const std::string& folder, const std::string& start) {
    std::set<std::string> items;
    HSItemProperties properties;
    HSPath item = nullptr;
    // Opening the folder already delivers the first item, and a null item means that there is
    // none. That is why the loop asks for the next one only after its body.
    const HSFolderIterator walk = HavrSupport::openFolder(fileSystem(), pathOf(folder).get(), &properties, &item);
    for (bool hasItem = item; hasItem; hasItem = HavrSupport::nextFolderItem(walk, &properties, &item)) {
      // The path takes over the item that the walk handed out, so each round releases its own.
      const std::string url = CHSPathName::adopt(item, fileSystem()).urlPath();
      // An item that does not begin with the expected start keeps its whole URL and so stands out
      // in a comparison.
      items.insert(url.substr(url.starts_with(start) ? start.size() : 0) +
                   (properties.kind == kItemFolder ? "/" : ":" + std::to_string(properties.length)));
    }
    HavrSupport::closeFolder(walk);
    return items;
  }
  // The default namespace puts the elements made by response() into DAV: although they carry no
  // prefix.
  static std::string multistatus(const std::string& responses) {
    return CannedServer::reply(207, "<multistatus xmlns='DAV:'>" + responses + "</multistatus>");
  }
  static std::string response(const std::string& href, const std::string& properties = "") {
    return "<response><href>" + href + "</href><propstat><prop>" + properties + "</prop></propstat></response>";
  }
};

TEST_F(CHTTPFileSysTest, pathsAreURLs) {
  const auto inFolder = [](const char* folder, const char* name) {
    return CHSPathName::adopt(HavrSupport::createPath(fileSystem(), InFolder_K, pathOf(folder).get(), name),
                              fileSystem())
        .urlPath();
  };
  // The password is dropped and the user name stays. Blank and # are escaped because they belong
  // to the file's name here, not to the syntax of a URL.
  EXPECT_EQ(pathOf("http://ann:secret@a/Bericht #2 ü.pdf").urlPath(), "http://ann@a/Bericht%20%232%20%C3%BC.pdf");
  EXPECT_EQ(pathOf("http://[::1]:81/[a]").urlPath(), "http://[::1]:81/%5Ba%5D");
  EXPECT_FALSE(pathOf("name"));
  // A name is one step below the folder. Its slashes are escaped, so "//evil/x" cannot lead to
  // another host, but a final slash stays and marks a folder. "%2e%2E" stands for ".." and gives
  // no path at all.
  for (const auto& [name, url] : {std::pair{"c:d?e#f", "http://a/b/c%3Ad%3Fe%23f"},
                                  {"//evil/x", "http://a/b/%2F%2Fevil%2Fx"},
                                  {"sub/", "http://a/b/sub/"},
                                  {"%2e%2E", ""}})
    EXPECT_EQ(inFolder("http://a/b", name), url);
  // A parent keeps its final slash, and the root of a server has none above it.
  for (const auto& [url, parent] :
       {std::pair{"http://a/b/c", "http://a/b/"}, {"http://a/b/", "http://a/"}, {"http://a/", ""}})
    EXPECT_EQ(pathOf(url).getParent().urlPath(), parent);
  // Case of the host, the default port and the way of escaping make no difference to equality; the
  // query in the next check does.
  EXPECT_TRUE(pathOf("http://A:80/%c3%bc%28") == pathOf("http://a/ü("));
  EXPECT_FALSE(pathOf("http://a/b?1") == pathOf("http://a/b?2"));
}

TEST_F(CHTTPFileSysTest, filesAndFoldersLiveOnTheServer) {
  const DAVServer server;
  CHSPathName folder = pathOf(server.url("team")), file = folder;
  file.appendFile("a:b #1 ü(x).txt");
  EXPECT_FALSE(write(file, "lost")) << "its folder is missing";
  EXPECT_TRUE(folder.createFolder(false));
  EXPECT_FALSE(pathOf(server.url("missing/inner")).createFolder(false));
  // Opening a missing file for reading gives an empty one and does not create it on the server, as
  // the next check shows.
  EXPECT_EQ(CHSFile(file, kFileRead).getEOF(), 0);
  EXPECT_FALSE(file.isExistingFile());

  EXPECT_TRUE(write(file, "0123456789"));
  // Without kFileCreate the old content stays and is overwritten from the start: "ab" over
  // "0123456789" gives "ab23456789". With kFileCreate, further down, only the 3 bytes of "new"
  // remain.
  EXPECT_TRUE(write(file, "ab", kFileRead | kFileWrite));
  EXPECT_EQ(server.get("team/a:b #1 ü(x).txt"), "ab23456789");
  HSItemProperties properties;
  EXPECT_TRUE(file.getProps(properties) && properties.exists && properties.length == 10 &&
              properties.modificationDateKnown);
  EXPECT_TRUE(write(file, "new", kFileRead | kFileWrite | kFileCreate));
  server.put("team/sub/deep", "");
  // The walk covers one level: sub/ is listed, the file inside it is not.
  EXPECT_EQ(listing(server.url("team"), server.url("team/")),
            (std::set<std::string>{"a:b%20%231%20%C3%BC(x).txt:3", "sub/"}));
  // Removing a file that is already gone counts as done.
  EXPECT_TRUE(file.rmFile() && file.rmFile());
  EXPECT_FALSE(std::filesystem::exists(server.file("team/a:b #1 ü(x).txt")));

  server.put("plain/a", "a");
  EXPECT_TRUE(pathOf(server.url("plain/a")).isExistingFile());
  EXPECT_FALSE(pathOf(server.url("plain/b")).isExistingFile());
}

TEST_F(CHTTPFileSysTest, aLockKeepsOthersOutAndLetsUsIn) {
  const DAVServer server;
  server.put("a", "old");
  const auto othersCanWrite = [&] {
    // With -f curl ends with an error for a refusal by the server, so its exit status tells
    // whether a client that does not know the lock could write.
    return std::system(("curl -sf -o /dev/null -X PUT -d x " + server.url("a")).c_str()) == 0;
  };
  EXPECT_EQ(perform(server.url("a"), "versioning"), 1);
  ASSERT_EQ(perform(server.url("a"), "lock"), 0);
  EXPECT_FALSE(othersCanWrite());
  EXPECT_TRUE(write(pathOf(server.url("a")), "ours"));
  EXPECT_EQ(server.get("a"), "ours");
  EXPECT_EQ(perform(server.url("a"), "lock"), 0) << "one of ours that was left behind is no obstacle";
  // One unlock is enough although the file was locked twice.
  EXPECT_EQ(perform(server.url("a"), "unlock"), 0);
  EXPECT_TRUE(othersCanWrite());
}

TEST_F(CHTTPFileSysTest, aLockThatIsStillInUseIsGivenUpLater) {
  bool isInUse = true;
  const CannedServer server([&](const CannedServer::Request& got) {
    if (got.verb == "LOCK") return CannedServer::reply(200, "", "Lock-Token: <a:b>\r\n");
    // A request without the token from LOCK gets 400. With it, the first is told 423, that the
    // resource is locked, and later ones succeed with 204.
    return CannedServer::reply(got.header("Lock-Token") != "<a:b>" ? 400 : std::exchange(isInUse, false) ? 423 : 204);
  });
  // The 423 fails the first unlock but must not lose the token, or the second could not succeed.
  // After that success the token has to be forgotten: were it sent again, this server would answer
  // 204 and the last result would be 0.
  for (const auto& [operation, result] : {std::pair{"lock", 0}, {"unlock", -1}, {"unlock", 0}, {"unlock", -1}})
    EXPECT_EQ(perform(server.url("a"), operation), result);
}

TEST_F(CHTTPFileSysTest, noFailureIsTakenForASuccess) {
  const CannedServer server([](const CannedServer::Request& got) {
    // Promises 9 bytes and sends 4, so the status alone looks like a success.
    return got.path == "/cut" ? "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf" : CannedServer::reply(500);
  });
  for (const std::string& url : {server.url("cut"), server.url("failing"), std::string("ftp://no.request/is/made")}) {
    EXPECT_FALSE(guarded([&] { CHSFile(pathOf(url), kFileRead); })) << url;
    // One alert for each failed opening, and not a second one from another layer.
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
    if (url.ends_with("cut")) continue;
    EXPECT_FALSE(write(pathOf(url), "x") || pathOf(url).rmFile() || pathOf(url).createFolder(false)) << url;
    // Neither opening for writing alone nor the write itself raises, even for a URL that no
    // request is made for. The failure has to come out at the reopening for reading, as a null
    // file and an error code.
    CHSFile file(pathOf(url), kFileWrite);
    file.write("x");
    int32_t error = 0;
    EXPECT_EQ(fileSystem()->reopen(viewer::clientFileOf(file.get()), kFileRead, &error), nullptr);
    EXPECT_NE(error, 0);
  }
}

TEST_F(CHTTPFileSysTest, aServerThatNeverStopsLeavesRoomOnTheDiskAndNothingElse) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();  // where one may have a small disk, too
  const std::string folder = viewer::temporaryFolder();
  // A file system of its own, so that a disk of 40 MB can be filled without touching the real one.
  ASSERT_EQ(mount("tmpfs", folder.c_str(), "tmpfs", 0, "size=40m"), 0);
  const auto room = [&] { return std::filesystem::space(folder).available; };
  const uintmax_t before = room();
  // Atomic because the server's function lowers it while the test is held in openFile.
  std::atomic<uintmax_t> least = before;
  const ScriptedServer server([&](ScriptedServer::Exchange& exchange) {
    // Without a Content-Length the body lasts until the connection closes. Sending fails once the
    // client has gone away, which ends the loop.
    exchange.send("HTTP/1.1 200 OK\r\n\r\n");
    while (exchange.send(std::string(100'000, 'x'))) least = std::min<uintmax_t>(least, room());
  });
  HSFile file = nullptr;
  EXPECT_EQ(HavrSupport::openFile(fileSystem(), pathOf(server.url("endless")).get(), kFileRead, &file), kErrorFileFull);
  // Of about 40 MB at least 2 must have stayed free, while the next check wants more than half to
  // have been used, which proves that the download really ran up against the reserve.
  EXPECT_GT(least, before / 20);
  EXPECT_LT(least, before / 2);
  // The room is back, so the partial file is gone and not merely out of sight in the folder.
  EXPECT_EQ(room(), before);
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  HSItemProperties properties;
  // The answer to a request for properties has no end either and must fail in the same way.
  EXPECT_FALSE(pathOf(server.url("listing")).getProps(properties));
  umount(folder.c_str());
}

TEST_F(CHTTPFileSysTest, aPageForEveryRequestIsNoFileThatWasSaved) {
  std::string saved = "ours";
  bool isGateway = true;
  const CannedServer server([&](const CannedServer::Request& got) {
    // GET tells the truth in both phases, so a client that reads the file back can see whether its
    // bytes arrived.
    if (got.verb == "GET") return CannedServer::reply(200, saved);
    if (isGateway) return CannedServer::reply(200, got.verb == "HEAD" ? "" : "<html>Please log in</html>");
    if (got.verb == "PUT") saved = got.body;
    return CannedServer::reply(200);
  });
  HSItemProperties properties;
  // A page with status 200 is no answer to a question about properties.
  EXPECT_FALSE(pathOf(server.url("a")).getProps(properties));
  EXPECT_FALSE(write(pathOf(server.url("a")), "mine"));
  isGateway = false;  // a server that answers 200 when it has replaced a file
  EXPECT_TRUE(write(pathOf(server.url("a")), "mine"));
  EXPECT_EQ(saved, "mine");
}

TEST_F(CHTTPFileSysTest, aHostileListingGivesWhatItCanUnlessItBreaksOff) {
  const std::string longName(3000, 'n');
  std::string deep;
  // Elements nested 50,000 deep and never closed, for the second reply.
  for (int i = 0; i < 50'000; ++i) deep += "<response>";
  // The counter lives in the function itself: the first reply is whole, later ones end in the deep
  // nesting and a broken tag.
  const CannedServer server([&, count = 0](auto&) mutable {
    return multistatus(
        response("https://127.0.0.1/%66/") + response("/f/" + longName) + response(".evil.test/x") +
        response("/f/minus", "<getcontentlength>-5</getcontentlength><getlastmodified>x</getlastmodified>") +
        "<response/>" + response("http://[") + (count++ == 0 ? "" : deep + "<broken"));
  });
  // Left out are the folder itself, which the reply names with %66 for f and another scheme, the
  // empty response and the href that is no URL. ".evil.test/x" is taken as a name in the folder,
  // not as an ending of the host. A length of -5 becomes 0.
  EXPECT_EQ(listing(server.url("f"), server.url("f/")),
            (std::set<std::string>{longName + ":0", ".evil.test/x:0", "minus:0"}));
  EXPECT_EQ(server.requests()[0].header("Depth"), "1");
  // What was read before the break is not passed off as a whole listing.
  EXPECT_FALSE(guarded([&] { listing(server.url("f"), server.url("f/")); }));
}

TEST_F(CHTTPFileSysTest, versionsAreCheckedOutAndInAndListed) {
  const CannedServer server([](const CannedServer::Request& got) {
    // The blanks around the commas are uneven on purpose; the names still have to be recognised.
    if (got.verb == "OPTIONS") return CannedServer::reply(200, "", "Allow: LOCK, REPORT,VERSION-CONTROL , CHECKIN\r\n");
    if (got.verb != "REPORT") return CannedServer::reply(got.verb == "CHECKIN" ? 201 : 200);
    return multistatus(response("/v/1", "<version-name>1</version-name><comment>Zoë's</comment>") +
                       response("/v/2", "<creator-displayname>Ann</creator-displayname>"));
  });
  const std::string url = server.url("a");
  EXPECT_EQ(perform(url, "versioning"), 2 + 16);
  // Zero only if both operations gave 0.
  EXPECT_EQ(perform(url, "checkout") | perform(url, "uncheckout"), 0);
  EXPECT_EQ(perform(url, "checkin", CAgg2HSCab(CAgg::Map{{"Comment", "a < b"}}).get()), 0);
  // Nothing was locked here, yet UNLOCK is sent, and the plain 200 does not count as success.
  EXPECT_EQ(perform(url, "unlock"), -1);
  // An unknown operation fails without a request: no verb for it appears in the list below.
  EXPECT_EQ(perform(url, "label"), -1);
  const HSCabinetOwner history = CAgg2HSCab(CAgg::Map());
  ASSERT_EQ(perform(url, "history", history.get()), 0);
  CAgg versions = HSCab2CAgg(history.get());
  EXPECT_EQ(versions[0]["Comment"].toEStr().utf8() + versions[0]["Name"].toEStr().utf8(), "Zoë's1");
  // The href "/v/2" has become a full URL on the same server, followed here by the creator.
  EXPECT_EQ(versions[1]["URL"].toEStr().utf8() + versions[1]["Creator"].toEStr().utf8(), server.url("v/2Ann"));
  // A property that the server leaves out is missing from the map, not present as an empty text.
  EXPECT_FALSE(versions[1].has("Comment"));

  std::string verbs;
  for (const auto& request : server.requests()) verbs += request.verb + " ";
  // The order is the point: a check-in puts the file under version control and sets the comment
  // before CHECKIN is sent.
  EXPECT_EQ(verbs, "OPTIONS VERSION-CONTROL CHECKOUT UNCHECKOUT VERSION-CONTROL PROPPATCH CHECKIN UNLOCK REPORT ");
  // Request 5, counted from 0, is the PROPPATCH. The comment's < must be escaped or the body would
  // not be well-formed XML.
  EXPECT_NE(server.requests()[5].body.find("<D:comment>a &lt; b</D:comment>"), std::string::npos);
}

}  // namespace
