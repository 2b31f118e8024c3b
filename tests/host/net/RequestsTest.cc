// The table "Wirola" as a plug-in uses it.
#include <glib.h>
#include <gtest/gtest.h>

#include <deque>

#include "host/api/HavrSupport.h"
#include "host/api/Wirola.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/files/Files.h"
#include "host/net/requests/LogInAttempts.h"
#include "host/net/requests/RequestFiles.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"

namespace {

// Gives each test a client whose log-in questions, from servers and proxies alike, end in
// answer(). Tests queue the passwords to give, send requests with open() and replyTo(), and
// compare the log of questions. The initializer of client runs before the constructor body, so
// newClient() is called ahead of Wirola::start().
class Requests : public testing::Test {
 protected:
  Requests() {
    Wirola::start();
    passwords.clear();
    questions.clear();
  }
  // A test may have called stop() itself, so deleting the client and stopping again must work
  // after that too.
  ~Requests() override {
    Wirola::deleteClient(client);
    Wirola::stop();
  }

  static int32_t newClient() {
    const int32_t made = Wirola::newClient("agent", "*/*", 5);
    Wirola::setClientAuthentication(made, 1);
    Wirola::setAuthenticationProcedure(made, &answer);
    Wirola::setProxyAuthenticationProcedure(made, &answer);
    return made;
  }

  // Logs the question and hands out the next queued password. With none left it sets neither user
  // nor password, and the tests then expect the plain 401 or 407.
  static void answer(const char*, const char* realm, char** user, char** password, int32_t attempt, int32_t, void* data,
                     int16_t) {
    questions += realm + std::to_string(attempt) + (data ? "+data " : " ");
    if (passwords.empty()) return;
    *user = viewer::heapCopy(DAVServer::kUser);
    *password = viewer::heapCopy(passwords.front());
    passwords.pop_front();
  }

  // Returns nullptr for an address or verb that is refused; bindRequest is skipped then, but
  // writeAll still gets the null file.
  HSFile open(const std::string& url, const char* verb = "GET", const std::string& body = "", void* data = nullptr) {
    const EFSOpenData what{.url = url.c_str(), .verb = verb};
    const HSPath path = HavrSupport::createPath(Wirola::httpFileSystem(), viewer::atom("EFSOpenData"), &what, nullptr);
    HSFile file = nullptr;
    viewer::openFile(Wirola::httpFileSystem(), path, kFileRead | kFileWrite, &file);
    viewer::releasePath(Wirola::httpFileSystem(), path);
    if (file) Wirola::bindRequest(file, client, data);
    viewer::writeAll(file, body);
    return file;
  }

  // "200 body", with the error behind it if there was one. Only a success shows its body.
  static std::string replyTo(HSFile file) {
    std::string body(100, '\0'), all;
    int32_t count;
    while ((count = viewer::readFile(file, body.data(), 100)) > 0) all.append(body, 0, size_t(count));
    // Asked before the file is closed. By now count is 0 at a proper end, or the negative error: a
    // body that breaks off after "half" gives "200 half -9", and a reply that ends within its
    // headers gives "-9 -9".
    const int32_t status = Wirola::responseStatus(file);
    viewer::closeFile(file);
    return std::to_string(status) + (status == 200 ? " " + all : "") + (count ? " " + std::to_string(count) : "");
  }
  std::string get(const std::string& url, void* data = nullptr) { return replyTo(open(url, "GET", "", data)); }

  static inline std::deque<std::string> passwords;
  static inline std::string questions;
  int32_t client = newClient();
};

TEST_F(Requests, aLogInIsAskedForUntilItFitsAndThenRemembered) {
  const DAVServer server;
  const std::string large(3 << 20, 'x');  // sent only when the server wants it
  for (const std::string realm : {"basic", "digest"}) {
    // One wrong and one right answer must do for the whole round; a further question would find
    // the queue empty and end in 401.
    passwords = {"wrong", DAVServer::kPassword};
    EXPECT_EQ(replyTo(open(server.secureURL(realm + "/a"), "put", large)), "201");
    EXPECT_TRUE(server.get(realm + "/a") == large);
    EXPECT_EQ(replyTo(open(server.secureURL(realm + "/a"), "PUT", "small")), "204");
    EXPECT_EQ(get(server.secureURL(realm + "/a")), "200 small");
    EXPECT_EQ(std::exchange(questions, ""), realm + "1 " + realm + "2 ");
  }
  EXPECT_EQ(get(server.url("basic/a")), "401") << "another site";
  EXPECT_EQ(get(server.secureURL("basic/a"), this), "401") << "a request with a log-in of its own";
  // The destructor deletes just the current client, so the first one has to be deleted by hand
  // below.
  const int32_t first = std::exchange(client, newClient());
  EXPECT_EQ(get(server.secureURL("basic/a")), "401") << "another client";
  Wirola::deleteClient(first);
}

TEST_F(Requests, aKnownLogInGoesUnaskedOnlyToItsOwnFolder) {
  // Sends the Authorization header back as the body, so a reply shows which log-in came along.
  const CannedServer server([](const CannedServer::Request& got) {
    const bool asks = got.path.starts_with("/team/") && got.header("Authorization").empty();
    return CannedServer::reply(asks ? 401 : 200, got.header("Authorization"), "WWW-Authenticate: Basic realm=team\r\n");
  });
  passwords = {"x"};
  for (const char* path : {"team/a", "team/inner/b"}) EXPECT_EQ(get(server.url(path)), "200 Basic YW5uOng=");
  EXPECT_EQ(get(server.url("team/../other")), "200 ");
  // team/a is refused once and repeated, team/inner/b brings the log-in at once, and the dots are
  // resolved before sending, so /other is asked for without it: 2 + 1 + 1.
  EXPECT_EQ(server.requests().size(), 4u);
}

TEST_F(Requests, whatComesWithARequestIsNotRememberedAndNeverReachesTheProxy) {
  const DAVServer server;
  server.put("basic/a", "a");
  setenv("http_proxy", server.proxyURL().c_str(), 1);
  passwords = {DAVServer::kPassword, DAVServer::kPassword};
  EXPECT_EQ(get(server.url("basic/a"), this), "200 a");
  EXPECT_EQ(get(server.url("basic/a").insert(7, "ann:s3cret@")), "200 a");
  EXPECT_EQ(get(server.url("basic/a")), "401");
  // The proxy is asked about once, and without the data of the request. The log-in within the
  // address raises no question, and the last request has to ask again because neither earlier
  // log-in was kept.
  EXPECT_EQ(questions, "proxy1 basic1+data basic1 ");
}

TEST_F(Requests, aTunnelAsksForItsLogInAndNoProxyIsObeyed) {
  const DAVServer server;
  server.put("a", "a");
  setenv("https_proxy", server.proxyURL().c_str(), 1);
  EXPECT_EQ(get(server.secureURL("a")), "407");
  setenv("no_proxy", "127.0.0.1", 1);
  EXPECT_EQ(get(server.secureURL("a")), "200 a");
  unsetenv("no_proxy");
  passwords = {"wrong", DAVServer::kPassword};
  EXPECT_EQ(get(server.secureURL("a")), "200 a");
  // The log-in for the proxy is known by now, so this failure adds no question to the log.
  EXPECT_EQ(get("https://127.0.0.1:1/"), "-7 -7");
  EXPECT_EQ(questions, "proxy1 proxy1 proxy2 ");
  for (const char* proxy : {"http_proxy", "https_proxy"}) setenv(proxy, "http://127.0.0.1:1", 1);
  // Two outcomes of "-7 -7" run together. A failed connection by way of a proxy is -7, while the
  // direct one below, which no_proxy exempts, is -8.
  EXPECT_EQ(get(server.secureURL("a")) + get(server.url("a")), "-7 -7-7 -7") << "a proxy that is away";
  setenv("no_proxy", "127.0.0.2", 1);
  EXPECT_EQ(get("http://127.0.0.2:2/"), "-8 -8") << "a server that is away";
  unsetenv("no_proxy");
}

TEST_F(Requests, onlyATrustedCertificateOfTheRightNameIsAccepted) {
  const DAVServer server;
  server.put("a", "a");
  EXPECT_EQ(get(server.secureURL("a").replace(8, 9, "localhost")), "-11 -11");
  const std::filesystem::path certificate = getenv("SSL_CERT_FILE"), installation = getenv("HOME");
  unsetenv("SSL_CERT_FILE");
  EXPECT_EQ(get(server.secureURL("a")), "-11 -11");
  std::filesystem::create_directory(installation / "Cert");
  std::filesystem::copy(certificate, installation / "Cert/curl-ca-bundle.crt");
  setenv("HAVR_INSTALL_DIR", installation.c_str(), 1);
  EXPECT_EQ(get(server.secureURL("a")), "200 a");
  unsetenv("HAVR_INSTALL_DIR");
  EXPECT_EQ(open("file:///etc/passwd"), nullptr);
  // A verb with a line break would write header lines of its own, so no file is opened.
  EXPECT_EQ(open(server.url(), "GET / HTTP/1.1\r\nX:"), nullptr);
}

TEST_F(Requests, aBrokenReplyIsAnError) {
  std::string endless = "HTTP/1.1 200 OK\r\n";
  while (endless.size() < 2'000'000) endless += "X-More: of the same\r\n";
  // Where the headers were complete, the status stays 200 and just reading the body fails. An
  // interim 100 alone is no reply, an unknown log-in method passes the 401 on, and a redirect is
  // reported, not followed.
  const std::pair<std::string, const char*> cases[] = {
      {"", "-9 -9"},
      {"no HTTP at all\r\n\r\n", "-9 -9"},
      {"HTTP/1.1 200 OK\r\nContent-Le", "-9 -9"},
      {"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf", "200 half -9"},
      {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n", "200 half -9"},
      {"HTTP/1.1 100 Continue\r\n\r\n", "-9 -9"},
      {endless, "-9 -9"},
      {CannedServer::reply(401, std::string(9 << 20, 'x'), "WWW-Authenticate: Unknown\r\n"), "401"},
      {CannedServer::reply(302, "", "Location: /elsewhere\r\n"), "302"},
      {CannedServer::kSilence, "-5 -5"}};
  for (const auto& [reply, outcome] : cases) {
    const CannedServer server([&](auto&) { return reply; });
    // The short limit is for the silent server alone, so that a slow machine doesn't turn another
    // case into -5.
    const EFSTimeLimits limits{.silence = reply == CannedServer::kSilence ? 1000 : 60'000};
    Wirola::setTimeLimits(client, &limits);
    EXPECT_EQ(get(server.url()), outcome) << reply.substr(0, 60);
  }
  EXPECT_EQ(get("http://127.0.0.1:1/"), "-8 -8");
}

TEST_F(Requests, theServerGetsHeadersAndCookiesAndNothingSmuggled) {
  const CannedServer server([](auto&) { return CannedServer::reply(200, "", "allow: GET\r\nAllow: PUT\r\n"); });
  // a=1 replaces a=old, and cookies set at team/doc count for its whole folder, while c=3 stays
  // with other/.
  for (const char* cookie : {"a=old", "a=1", "b=2"}) Wirola::setCookie(server.url("team/doc").c_str(), cookie);
  Wirola::setCookie(server.url("other/").c_str(), "c=3");
  const HSFile file = open(server.url("team/a b"), "", "body");
  // The line break is taken out of the value, which leaves a single header with the value
  // "1X-Smuggled: 2".
  Wirola::setRequestHeader(file, "X-A", "1\r\nX-Smuggled: 2");
  Wirola::setRequestHeader(file, "X-B: 1\r\nX-Smuggled", "2");
  Wirola::setRequestHeader(file, "Content-Length", "0");
  Wirola::setRequestHeader(file, "host", "neighbour.test");
  Wirola::setRequestHeader(file, "Depth", "1");
  char byte;
  viewer::readFile(file, &byte, 1);
  // The caller owns the returned block and frees it with freeBlock. Both Allow lines come back
  // joined, whatever the case of their names.
  EXPECT_STREQ(
      (std::unique_ptr<char, void (*)(void*)>(Wirola::responseHeader(file, "ALLOW"), &viewer::freeBlock).get()),
      "GET, PUT");
  viewer::closeFile(file);
  viewer::closeFile(open(server.url("closed"), "DELETE"));

  const auto requests = server.requests();
  ASSERT_EQ(requests.size(), 2u);
  EXPECT_EQ(requests[0].verb + requests[0].path + requests[0].body, "POST/team/a%20bbody");
  for (const auto& [name, value] : {std::pair{"X-A", "1X-Smuggled: 2"},
                                    {"X-Smuggled", ""},
                                    {"Depth", "1"},
                                    {"Cookie", "a=1; b=2"},
                                    {"User-Agent", "agent"},
                                    {"Content-Type", ""}})
    EXPECT_EQ(requests[0].header(name), value) << name;
  EXPECT_EQ("http://" + requests[0].header("Host") + "/", server.url());
  EXPECT_EQ(requests[1].verb, "DELETE");
}

// Tells whether GLib's main loop would now block without a limit. It first dispatches all that is
// ready, then lets prepare and query work out the poll time-out, where -1 means that no timer or
// idle source is pending.
bool mainLoopSleeps() {
  while (g_main_context_iteration(nullptr, FALSE)) {
  }
  int priority = 0, timeOut = 0;
  g_main_context_acquire(nullptr);
  g_main_context_prepare(nullptr, &priority);
  g_main_context_query(g_main_context_default(), priority, &timeOut, nullptr, 0);
  g_main_context_release(nullptr);
  return timeOut == -1;
}

// Reads a file to its end by asking for the next piece from within each completion, then closes
// it. The object must stay in place until then, since its address travels as data; status 0 means
// not finished.
struct AsyncReader {
  static void completed(HSFile file, void*, int32_t offset, int32_t, int32_t count, int32_t error, void* data) {
    auto& self = *static_cast<AsyncReader*>(data);
    // count must not be negative here, as it becomes a size_t; an error comes in its own
    // parameter.
    self.bytes.append(self.buffer, size_t(count));
    if (count > 0) return Wirola::readAsync(file, self.buffer, offset + count, sizeof buffer, &completed, data);
    self.status = error ? error : Wirola::responseStatus(file);
    viewer::closeFile(file);
  }
  void start(HSFile file) { Wirola::readAsync(file, buffer, 0, sizeof buffer, &completed, this); }

  char buffer[4096];
  std::string bytes;
  int32_t status = 0;
};

TEST_F(Requests, asynchronousOnesShareALogInAndWaitForASynchronousOne) {
  const DAVServer server;
  std::string large;
  for (int i = 0; large.size() < 12 << 20; ++i) large += std::to_string(i);  // more than is taken in unread
  server.put("digest/large", large);
  server.put("large", large);
  passwords = {DAVServer::kPassword};
  AsyncReader readers[3];
  readers[0].start(open(server.url("large")));
  for (int i : {1, 2}) readers[i].start(open(server.url("digest/large")));
  EXPECT_TRUE(get(server.url("large")) == "200 " + large);
  // The synchronous request finished without running the completions of the others or asking their
  // log-in question.
  EXPECT_EQ(readers[0].bytes.size() + questions.size(), 0u);

  viewer::finishRequests();
  for (const AsyncReader& reader : readers) EXPECT_TRUE(reader.status == 200 && reader.bytes == large) << reader.status;
  // Just one password was queued, so the second digest request had to wait for the log-in of the
  // first.
  EXPECT_EQ(questions, "digest1 ");
  EXPECT_TRUE(mainLoopSleeps());
}

TEST_F(Requests, aRunWaitsForOtherAnswersUntilTheyCameOrTheirTimeIsUp) {
  int came = 0, late = 0;
  Wirola::awaitAnswer(&came, 3600);
  Wirola::awaitAnswer(&late, 1);
  // Ends the wait for came, so that late alone holds up the run, for its one second; otherwise it
  // would last an hour.
  viewer::callDeferred([](void* came) { Wirola::awaitAnswer(came, 0); }, &came);
  const auto start = std::chrono::steady_clock::now();
  viewer::finishRequests();
  EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
}

TEST_F(Requests, afterTheStopNothingIsCalledAndNothingPolls) {
  const CannedServer server([](auto&) { return CannedServer::kSilence; });
  AsyncReader reader;
  const HSFile file = open(server.url());
  reader.start(file);
  while (server.requests().empty()) g_main_context_iteration(nullptr, FALSE);
  // The server has seen the request by now, so its completion is really outstanding when the stop
  // comes.
  Wirola::stop();
  viewer::runIdleWork();
  EXPECT_EQ(reader.status, 0);
  viewer::closeFile(file);
  EXPECT_TRUE(mainLoopSleeps());
}

TEST_F(Requests, theRealmIsThatOfTheChosenMethod) {
  // The word realm inside the quoted nonce doesn't count, names match in any case, and an escaped
  // quote loses its backslash.
  const char* both = R"(Negotiate abc==, Basic charset=x, realm = plain, digest nonce="a, realm=no", Realm="a \"b\"")";
  EXPECT_EQ(viewer::realmIn(both, "Digest"), "a \"b\"");
  EXPECT_EQ(viewer::realmIn(R"(Basic charset=x, realm = plain, Digest realm="d")", "Basic"), "plain");
  EXPECT_EQ(viewer::realmIn("Basic realm=\"cut\\", "Basic"), "cut\\");
}

}  // namespace
