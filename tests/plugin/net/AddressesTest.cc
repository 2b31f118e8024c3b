// Documents on a server, by the viewer's command line.
#include <gtest/gtest.h>

#include "tests/plugin/net/ViewerProgram.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"
#include "tests/support/InPlaceServer.h"

namespace {

// Adds a text note on the first page, so the document differs from what was read and a save has
// something to send.
const std::string kComment = "this.addAnnot({type: 'Text', page: 0, contents: 'added'});";

std::string sample() { return viewer::readWholeFile(MARQEL_SAMPLES "/welcome.pdf"); }
std::string withLogIn(std::string url, const std::string& password) {
  return url.insert(url.find("//") + 2, "ann:" + password + "@");
}

TEST(Addresses, aSaveLocksComparesSendsAndUnlocks) {
  DAVServer server;
  server.put("a.pdf", sample());
  // The fragment "#page=2" is for the viewer alone, so the log below must show a plain "/a.pdf".
  EXPECT_EQ(runScript(kComment, "--save " + server.url("a.pdf") + " " + server.url("a.pdf#page=2")), "");
  // A save appends to the file: the bytes that were read stay in front, and the note makes it
  // longer.
  EXPECT_TRUE(server.get("a.pdf").starts_with(sample()) && server.get("a.pdf").size() > sample().size());
  server.stop();
  // A multiset leaves the order open but counts repeats, so a second GET or PUT would fail the
  // comparison.
  std::multiset<std::string> requests;
  for (const std::string& request : server.requests())
    if (!request.starts_with("PROPFIND")) requests.insert(request);
  EXPECT_EQ(requests,
            (std::multiset<std::string>{"GET /a.pdf 200", "LOCK /a.pdf 200", "PUT /a.pdf 204", "UNLOCK /a.pdf 204"}));
}

TEST(Addresses, aLogInInTheAddressIsUsedAndNeverShown) {
  const DAVServer server;
  server.put("digest/a.pdf", sample());
  const std::string url = server.secureURL("digest/a.pdf");
  // The script prints the document's path and address, the likeliest places for the password to
  // show up. Only its absence from the whole output is checked here.
  EXPECT_EQ(runScript("say(this.path + this.URL)",
                      "--save " + server.secureURL("basic/b.pdf") + " " + withLogIn(url, "s3cret"))
                .find("s3cret"),
            std::string::npos);
  // Standard output is thrown away, but outputOf() still catches the error stream and the exit
  // code, so "" means that qpdf had nothing to complain about.
  EXPECT_EQ(outputOf("qpdf --check " + server.file("basic/b.pdf").string() + " > /dev/null"), "");
  // The message names the address without a log-in. The run with a wrong password must give the
  // very same text, which shows that neither name nor password is repeated.
  const std::string refusal =
      "marqel-viewer: " + url + ": The server needs a log-in, and did not get one that it accepts.|exit 1";
  EXPECT_EQ(runScript("", url), refusal);
  EXPECT_EQ(runScript("", withLogIn(url, "wrong")), refusal);
}

TEST(Addresses, eachFailureIsOneLineWithItsReason) {
  const DAVServer server("<Location /forbidden>\nRequire all denied\n</Location>");
  server.put("plain/a.pdf", sample());
  server.put("empty.pdf", "");
  server.put("page.pdf", "<!DOCTYPE html><html><body>Log in</body></html>");
  const std::string local = " " MARQEL_SAMPLES "/welcome.pdf";
  const std::pair<std::string, const char*> cases[] = {
      {server.url("missing.pdf"), "no such file"},
      {server.url("plain/missing.pdf"), "no such file"},
      {server.url("empty.pdf"), "too damaged"},
      {server.url("page.pdf"), "answers with a web page"},
      {server.url(), "a folder"},
      {server.url("forbidden/a.pdf"), "does not permit"},
      {"http://127.0.0.1:1/a.pdf", "cannot be reached"},
      {"'https://ann:pa/ss@ /a.pdf'", "https:// /a.pdf: This is no valid address"},
      {"--save " + server.url("nowhere/a.pdf") + local, "no such folder"},
      {"--save " + server.url("forbidden/a.pdf") + local, "does not permit"},
      {"--save " + server.url("plain/a.pdf") + " " + server.url("plain/a.pdf"), "takes no files"}};
  for (const auto& [arguments, reason] : cases) {
    const std::string output = runScript("", arguments);
    // The first "|" must be followed by "exit 1" and nothing else, so a second line of output
    // fails the test.
    EXPECT_TRUE(output.find(reason) != output.npos && output.substr(output.find('|')) == "|exit 1")
        << arguments << output;
  }
}

TEST(Addresses, whatEverybodyMayReadOpensWithoutALogIn) {
  // Either of the two Require lines is enough: GET is open to all, while every other method, such
  // as the PUT of a save, needs a log-in.
  const DAVServer server("<Location /basic>\nRequire method GET\nRequire valid-user\n</Location>");
  server.put("basic/a.pdf", sample());
  const std::string url = server.url("basic/a.pdf");
  EXPECT_EQ(runScript("", url), "");
  // The address to save to has no log-in. The one in the address that was opened has to serve for
  // the PUT as well.
  EXPECT_EQ(runScript(kComment, "--save " + url + " " + withLogIn(url, "s3cret")), "");
  EXPECT_GT(server.get("basic/a.pdf").size(), sample().size());
}

TEST(Addresses, whatSomebodySavedMeanwhileIsNotOverwritten) {
  const DAVServer server;
  server.put("a.pdf", sample());
  const std::string url = server.url("a.pdf");
  const std::string output =
      runScript("Net.HTTP.request('PUT', '" + url + "', Net.streamFromString('theirs'));", "--save " + url + " " + url);
  EXPECT_TRUE(output.ends_with("has changed the file since it was read. Save under another name.|exit 1")) << output;
  EXPECT_EQ(server.get("a.pdf"), "theirs");
  // With -f curl ends with an error on a refusal. A DELETE that carries no lock token is refused
  // while a lock is held, so "" proves that the failed save has given its lock back.
  EXPECT_EQ(outputOf("curl -sf -X DELETE " + url), "") << "it is not left locked";
}

TEST(Addresses, aChangeIsNoticedAlsoWhereTheServerKnowsNoWebDAV) {
  // GET dates the file 10:00 and HEAD dates it 11:00, as if somebody had saved in between. Other
  // methods get 501, so there is no lock to rely on, and PUT would succeed if it were tried.
  const CannedServer server([](const CannedServer::Request& got) {
    if (got.verb == "GET")
      return CannedServer::reply(200, sample(), "Last-Modified: Mon, 01 Jun 2026 10:00:00 GMT\r\n");
    if (got.verb == "HEAD") return CannedServer::reply(200, "", "Last-Modified: Mon, 01 Jun 2026 11:00:00 GMT\r\n");
    return CannedServer::reply(got.verb == "PUT" ? 204 : 501);
  });
  const std::string output = runScript(kComment, "--save " + server.url("a.pdf") + " " + server.url("a.pdf"));
  EXPECT_TRUE(output.ends_with("Save under another name.|exit 1")) << output;
  EXPECT_EQ(std::ranges::count(server.requests(), "PUT", &CannedServer::Request::verb), 0);
}

TEST(Addresses, aServerWithoutLocksTakesTheFileOnlyInPlaceOfTheOneThatWasCompared) {
  // The version stays the same at every look, so the viewer goes on to PUT. That is refused with
  // 412 only if it carries a condition: If-Match with the tag "1" for a.pdf, or If-None-Match "*"
  // for new.pdf, which HEAD reports as missing. Without a condition the answer is 204, the save
  // succeeds and the expected message is missing.
  const CannedServer server([](const CannedServer::Request& got) {
    const std::string version = "ETag: \"1\"\r\nLast-Modified: Mon, 01 Jun 2026 10:00:00 GMT\r\n";
    if (got.verb == "GET") return CannedServer::reply(200, sample(), version);
    if (got.verb == "HEAD" && got.path == "/new.pdf") return CannedServer::reply(404);
    if (got.verb == "HEAD") return CannedServer::reply(200, "", version);
    if (got.verb != "PUT") return CannedServer::reply(501);
    return CannedServer::reply(got.header("If-Match") == "\"1\"" || got.header("If-None-Match") == "*" ? 412 : 204);
  });
  for (const char* name : {"a.pdf", "new.pdf"}) {
    const std::string output = runScript(kComment, "--save " + server.url(name) + " " + server.url("a.pdf"));
    EXPECT_NE(output.find("at this very moment"), output.npos) << output;
  }
}

TEST(Addresses, aServerWithoutLocksIsSavedToAndAPutThatSucceededIsASave) {
  // Declared before the server, whose handler refers to it, so that it outlives the server.
  bool isSaved = false;
  const CannedServer server([&](const CannedServer::Request& got) -> std::string {
    // Once the PUT has had its 204, whatever else is asked gets an empty answer. The save must
    // count nevertheless, and the PUT must not be repeated.
    if (isSaved) return "";
    isSaved = got.verb == "PUT";
    return got.verb == "GET" ? CannedServer::reply(200, sample()) : CannedServer::reply(isSaved ? 204 : 501);
  });
  EXPECT_EQ(runScript(kComment, "--save " + server.url("a.pdf") + " " + server.url("a.pdf")), "");
  EXPECT_EQ(std::ranges::count(server.requests(), "PUT", &CannedServer::Request::verb), 1);
}

// Saves with the added note to the server's address. Without a second argument the document is
// also read from there, otherwise from the given file.
std::string saved(const InPlaceServer& server, const std::string& from = "") {
  return runScript(kComment, "--save " + server.url() + " " + (from.empty() ? server.url() : from));
}

TEST(Addresses, whateverBecomesOfAnUploadAWholeFileIsThere) {
  using enum InPlaceServer::Fate;
  for (const bool hasLocks : {true, false}) {
    InPlaceServer unanswered(sample(), hasLocks, {kUnanswered});
    EXPECT_EQ(saved(unanswered), "");
    EXPECT_TRUE(unanswered.file()->starts_with(sample()) && unanswered.file()->size() > sample().size());
    // Only the first element spells out its type: the others are bare braces, from which the
    // list's type cannot be deduced.
    for (const std::deque<InPlaceServer::Fate>& fates :
         {std::deque{kCutOff}, {kSentAgain}, {kCutOff, kCutOff, kUnanswered}}) {
      InPlaceServer cutOff(sample(), hasLocks, fates);
      EXPECT_TRUE(saved(cutOff).ends_with("cannot be understood.|exit 1"));
      // After a failed upload the file must be the old one again, byte for byte, not a part of the
      // new one.
      EXPECT_TRUE(cutOff.file() == sample()) << hasLocks << fates.size();
    }
  }
  // Here the document comes from a local file, so what must come back is the server's "theirs" and
  // not the document that was read.
  const InPlaceServer theirs("theirs", false, {kCutOff, kCutOff});
  EXPECT_TRUE(saved(theirs, MARQEL_SAMPLES "/welcome.pdf").ends_with("cannot be understood.|exit 1"));
  EXPECT_EQ(theirs.file(), "theirs");
  // There was no file at this address before, so after the failure there must be none: a part left
  // behind would fail.
  const InPlaceServer free(std::nullopt, true, {kCutOff});
  EXPECT_TRUE(saved(free, MARQEL_SAMPLES "/welcome.pdf").ends_with("cannot be understood.|exit 1"));
  EXPECT_EQ(free.file(), std::nullopt);
}

TEST(Addresses, whateverTheServerSaysOfAnUploadAWholeFileIsThere) {
  using enum InPlaceServer::Fate;
  // Each row is what becomes of the upload, whether the server has locks, and how the message must
  // end. With kConfirmed the message speaks of a part being kept, so the viewer has to look at
  // more than the server's answer.
  const std::tuple<InPlaceServer::Fate, bool, const char*> halves[] = {
      {kFull, InPlaceServer::kHasLocks, "takes no files at this address."},
      {kFull, false, "takes no files at this address."},
      {kForbidden, InPlaceServer::kHasLocks, "does not permit it."},
      {kPage, false, "want a log-in in a browser first."},
      {kConfirmed, InPlaceServer::kHasLocks, "has kept only a part of the file."}};
  for (const auto& [fate, hasLocks, reason] : halves) {
    const InPlaceServer server(sample(), hasLocks, {fate});
    EXPECT_TRUE(saved(server).ends_with(std::string(reason) + "|exit 1")) << reason;
    EXPECT_TRUE(server.file() == sample()) << reason;
  }
  const InPlaceServer changing(sample(), InPlaceServer::kHasLocks, {kChanged});
  EXPECT_EQ(saved(changing), "") << "some servers change what they get";
  EXPECT_EQ(changing.file(), "%PDF-2.0");
}

TEST(Addresses, aLargeFileArrivesAlsoWhereNothingIsReadAfterAQuestion) {
  const InPlaceServer server(std::nullopt, InPlaceServer::kHasLocks);
  // Joining 2,000,000 empty elements gives 1,999,999 letters, so the file passes the 2,000,000
  // bytes checked below only together with the rest of the document.
  const std::string large = "this.addAnnot({type: 'Text', page: 0, contents: new Array(2000000).join('x')});";
  EXPECT_EQ(runScript(large, "--save " + server.url() + " " MARQEL_SAMPLES "/welcome.pdf"), "");
  EXPECT_GT(server.file()->size(), 2'000'000u);
}

TEST(Addresses, afterARefusalThatHasChangedNothingNothingIsFetched) {
  // Only PUT is denied, so reading and locking still work and the refusal comes at the upload
  // itself.
  DAVServer server("<Location /a.pdf>\n<Limit PUT>\nRequire all denied\n</Limit>\n</Location>");
  server.put("a.pdf", sample());
  const std::string output = runScript(kComment, "--save " + server.url("a.pdf") + " " + server.url("a.pdf"));
  EXPECT_TRUE(output.ends_with("does not permit it.|exit 1")) << output;
  server.stop();
  // The one GET is the opening of the document. A second would mean that the file was fetched
  // again after the refusal.
  EXPECT_EQ(std::ranges::count(server.requests(), "GET /a.pdf 200"), 1);
}

TEST(Addresses, aFileFromTheFutureIsNobodyElsesChange) {
  const DAVServer server;
  server.put("a.pdf", sample());
  const std::filesystem::path file = server.file("a.pdf");
  // The date is moved before the viewer first reads the file, so it sees the same future date at
  // the opening and at the save.
  last_write_time(file, last_write_time(file) + std::chrono::hours(1));
  EXPECT_EQ(runScript(kComment, "--save " + server.url("a.pdf") + " " + server.url("a.pdf")), "");
  EXPECT_GT(server.get("a.pdf").size(), sample().size());
}

TEST(Addresses, whereTheOldFileLiesIsToldWhenItCannotGoBack) {
  using enum InPlaceServer::Fate;
  // The upload breaks off, and the refusals behind it keep the old contents from being put back.
  const InPlaceServer server(sample(), true, {kCutOff, kRefused, kRefused, kRefused, kRefused});
  const std::string output = saved(server), place = "What was in it lies in ";
  const size_t start = output.find(place);
  ASSERT_NE(start, output.npos) << output;
  // The path runs from behind the 23 characters of the sentence to the line end, which outputOf()
  // turns into "|". The assertion above is needed because the sum means nothing if the sentence is
  // missing.
  const std::string path = output.substr(start + place.size(), output.find('|') - start - place.size());
  EXPECT_TRUE(path.ends_with("/a.pdf") && viewer::readWholeFile(path) == sample()) << path;
}

TEST(Addresses, withoutLocksASaveWithinTheSameSecondIsNoticed) {
  InPlaceServer server(sample(), false);
  server.looksUntilOthersSave = 2;
  const std::string output = saved(server);
  EXPECT_TRUE(output.ends_with("Save under another name.|exit 1")) << output;
  // The other person's version is the sample with "theirs" behind it, and it must be left exactly
  // so.
  EXPECT_TRUE(server.file() == sample() + "theirs");
}

}  // namespace
