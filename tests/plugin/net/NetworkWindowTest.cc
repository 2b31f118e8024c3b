// Servers as a person meets them in the window: addresses, log-ins, waiting, and documents that want to connect.
#include <atomic>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/net/requests/RequestFiles.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "tests/plugin/net/ViewerProgram.h"
#include "tests/plugin/script/ScriptWindow.h"
#include "tests/support/CannedServer.h"
#include "tests/support/DAVServer.h"
#include "tests/support/InPlaceServer.h"

namespace {

constexpr const char* kDocumentLogIn = "Online Comment Server Log-In";

// Works the window as a person does: a test enters an address, answers the log-in if one is asked
// for, and calls takeOverOpened() so that the inherited document, view and model mean the document
// from the server. After that it drags the square, saves and looks at the server's file.
class NetworkWindowTest : public ScriptWindow {
 protected:
  // The objects refer to each other by number, so the order of the add() calls matters: the
  // catalogue is 1, the page tree 2, the page 3 and the square 4. The square reaches from 100 to
  // 200 across and from 600 to 700 up, so its centre is at (150, 650).
  static std::string fileWithASquare() {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Resources << >> /Annots [4 0 R] >>");
    text.add("<< /Type /Annot /Subtype /Square /Rect [100 600 200 700] /IC [1 0 0] /F 4 >>");
    return text.file(1);
  }

  void enterAddress(std::string_view command, const std::string& address) {
    choose({"File", command});
    item("addr");
    // Selects what the field may already hold, so that the typed address replaces it.
    press("ctrl+a");
    type(address);
    takePicture(std::string(command.substr(0, 4)) + "-address");
    press("Return");
  }
  // The name is typed wherever the focus is, so the name field must have it. A test that has
  // clicked something else in the dialog clicks back into that field first.
  void logIn(const char* title, const std::string& password) {
    GtkWidget* dialog = window(title);
    type(DAVServer::kUser);
    click(item("pwrd", dialog));
    type(password);
    takePicture(std::string("log-in ") + title + " " + password);
    press("Return");
  }
  // Expects the fixture's own document and the newly opened one, two in all. A failed assertion
  // leaves only this helper, and the test goes on with the old document.
  void takeOverOpened() {
    ASSERT_TRUE(waitFor([] { return viewer::shownDocuments().size() == 2; }));
    // The old document is closed first, which leaves the new one as the last in the list. Then
    // view and model are fetched again, since they belonged to the closed one.
    viewer::closeShown(document);
    document = viewer::shownDocuments().back();
    view = HavrView::pageViewOf(document);
    model = HavrView::modelDocumentOf(document);
    settle();
  }
  // Grabs the square at its centre and moves it 200 to the right, so its left edge goes from 100
  // to 300, which expectMovedAndFree() looks for.
  void moveTheSquare() { drag(at(150, 650), at(350, 650)); }
  bool isSaved() {
    return waitFor([&] { return !isModified(); });
  }
  // Expects an alert with the message, and presses it away.
  void expectAlert(const std::string& text, const char* button = "OK") {
    widget(text);
    takePicture("alert " + text.substr(0, 24));
    click(button);
  }
  // Takes the file's name twice, as it is on the disk and as it is written in an address. It
  // deletes the file at the end, so it has to be the last check on it.
  static void expectMovedAndFree(const DAVServer& server, const std::string& path, const std::string& escaped) {
    EXPECT_EQ(outputOf("qpdf --check '" + server.file(path).string() + "' > /dev/null"), "");
    QPDF pdf;
    pdf.processFile(server.file(path).c_str());
    EXPECT_NEAR(QPDFObjectHandle(pdf.getAllPages()[0])
                    .getKey("/Annots")
                    .getArrayItem(0)
                    .getKey("/Rect")
                    .getArrayAsRectangle()
                    .llx,
                300, 3);
    // The DELETE carries no lock token and so fails if the save has left a lock. "--anyauth" lets
    // curl find out whether the server wants Basic or Digest, and "--noproxy" keeps it away from a
    // proxy that a test has put into the environment.
    EXPECT_EQ(outputOf("curl -sf --noproxy '*' --anyauth -u ann:s3cret -X DELETE " + server.url(escaped)), "");
  }
};

TEST_F(NetworkWindowTest, aDocumentBehindDigestIsOpenedChangedAndSavedWithOneLogIn) {
  const DAVServer server;
  server.put("digest/report.pdf", fileWithASquare());
  enterAddress("Open Address...", server.secureURL("digest/report.pdf"));
  logIn(kDocumentLogIn, "wrong");
  widget("The server did not accept that name and password. Please try again.");
  logIn(kDocumentLogIn, DAVServer::kPassword);
  takeOverOpened();
  // Exported notes name their document in the entry F, which must be the server's address and not
  // that of some local copy.
  const ExportedNotes exported = MarqelExportNotes(model);
  EXPECT_EQ(CHSText(Mox::entryValue(FDFDictionary(exported.fdf), Core::atomFromText("F"))).utf8(),
            server.secureURL("digest/report.pdf"));
  moveTheSquare();
  ASSERT_TRUE(isModified());
  press("ctrl+s");
  ASSERT_TRUE(isSaved());
  // Starts where the last drag ended and goes straight down, so the left edge stays at 300 for the
  // final check. No log-in is answered for either save, so the one from the opening must hold.
  drag(at(350, 650), at(350, 550));
  press("ctrl+s");
  ASSERT_TRUE(isSaved()) << "our own save is no change by somebody else";
  widget("Saved.");
  expectMovedAndFree(server, "digest/report.pdf", "digest/report.pdf");
}

TEST_F(NetworkWindowTest, theSameWithBasicThroughAProxyAndAnOddName) {
  const DAVServer server;
  server.put("basic/Bericht #2 ü.pdf", fileWithASquare());
  setenv("https_proxy", server.proxyURL().c_str(), 1);
  enterAddress("Open Address...", server.secureURL("basic/Bericht #2 ü.pdf"));
  // The proxy asks first, as the server is only reached through it. Both dialogs have the same
  // title, so the realm tells which of them is open.
  for (const char* realm : {"proxy", "basic"}) {
    widget(realm);
    logIn(kDocumentLogIn, DAVServer::kPassword);
  }
  takeOverOpened();
  EXPECT_EQ(viewer::shownOf(document).title(), "Bericht #2 ü.pdf");
  moveTheSquare();
  press("ctrl+s");
  ASSERT_TRUE(isSaved());
  widget("Saved.");
  takePicture("saved");
  // In the address the blank is %20, the "#" is %23 and the "ü" is its two UTF-8 bytes, %C3%BC.
  expectMovedAndFree(server, "basic/Bericht #2 ü.pdf", "basic/Bericht%20%232%20%C3%BC.pdf");
}

TEST_F(NetworkWindowTest, aSaveThatFailsIsToldAndLosesNothing) {
  DAVServer server;
  server.put("a.pdf", fileWithASquare());
  const std::filesystem::path file = server.file("a.pdf");
  last_write_time(file, last_write_time(file) - std::chrono::minutes(1));  // a date of this very second says nothing
  enterAddress("Open Address...", server.url("a.pdf"));
  takeOverOpened();
  moveTheSquare();

  // Plays another program that holds an exclusive lock: curl throws the body away and prints only
  // the Lock-Token header, which is needed to take the lock off again.
  const std::string token = outputOf(
      "curl -s -o /dev/null -w '%header{lock-token}' -X LOCK -d '<lockinfo xmlns=\"DAV:\"><lockscope><exclusive/>"
      "</lockscope><locktype><write/></locktype></lockinfo>' " +
      server.url("a.pdf"));
  press("ctrl+s");
  expectAlert(
      "The file is locked, by somebody else or by a viewer that did not end as it should. The lock runs out by itself, "
      "mostly within ten minutes.");
  // The token is sent back just as it came. The quotes matter, since it stands in angle brackets,
  // which the shell would take for redirections.
  ASSERT_EQ(outputOf("curl -sf -X UNLOCK -H 'Lock-Token: " + token + "' " + server.url("a.pdf")), "");
  server.stop();
  press("ctrl+s");
  expectAlert("The server cannot be reached.");
  server.start();
  // Neither the save against the lock nor the one without a server may have touched the file.
  EXPECT_EQ(server.get("a.pdf"), fileWithASquare());

  // The bytes stay the same and only the date moves, from a minute ago to 55 seconds ago. That
  // alone must bring up the question.
  last_write_time(file, last_write_time(file) + std::chrono::seconds(5));
  press("ctrl+s");
  expectAlert("Somebody else has changed \"a.pdf\" since it was read.", "Cancel");
  // Now the contents differ too. Cancelling the first question must not have made the viewer
  // forget what it had read, so it asks again.
  server.put("a.pdf", "theirs");
  press("ctrl+s");
  expectAlert("Somebody else has changed \"a.pdf\" since it was read.", "Cancel");
  EXPECT_EQ(server.get("a.pdf"), "theirs");
  ASSERT_TRUE(isModified());
  press("ctrl+s");
  click("Overwrite");
  ASSERT_TRUE(isSaved());
  widget("Saved.");
  expectMovedAndFree(server, "a.pdf", "a.pdf");
}

TEST_F(NetworkWindowTest, whatAnOwnSaveHasLeftOnTheServerIsNoStrangers) {
  using enum InPlaceServer::Fate;
  InPlaceServer server(fileWithASquare(), InPlaceServer::kHasLocks);
  enterAddress("Open Address...", server.url());
  takeOverOpened();
  double x = 150;
  // Sets what the server does with the coming uploads, then makes a fresh change and saves. x
  // follows the square's centre, 150, 200, 250 and so on, so each drag takes hold of it where the
  // last one left it.
  const auto changeAndSave = [&](std::deque<InPlaceServer::Fate> fates) {
    server.expect(std::move(fates));
    drag(at(x, 650), at(x + 50, 650));
    x += 50;
    press("ctrl+s");
  };
  changeAndSave({kStalled});
  click("Cancel");
  // The cancelled upload has to be undone on the server as well, so the old file must be back
  // before the waiting ends.
  ASSERT_TRUE(waitFor([&] { return server.file() == fileWithASquare() && !shows("Cancel"); }));
  settle();
  // The person cancelled, so no alert may tell of it.
  EXPECT_FALSE(shows("OK"));
  ASSERT_TRUE(isModified());

  // The file arrives but the answer does not. The viewer must find out that its save is there and
  // count it.
  changeAndSave({kUnanswered});
  ASSERT_TRUE(isSaved());
  // The upload breaks off and the old contents cannot be put back, so a damaged file stays on the
  // server and the person is told.
  changeAndSave({kCutOff, kRefused, kRefused, kRefused, kRefused});
  widget("OK");
  takePicture("damaged");
  click("OK");
  ASSERT_TRUE(isModified());
  // What lies there now is the viewer's own broken upload. The save must go through without the
  // question about somebody else's change, which nobody here would answer.
  changeAndSave({});
  ASSERT_TRUE(isSaved());
  EXPECT_GT(server.file()->size(), fileWithASquare().size());
  EXPECT_TRUE(server.file()->starts_with(fileWithASquare()));
}

TEST_F(NetworkWindowTest, whatOneTypesWhileAServerTakesASaveGoesOnInTheNote) {
  using enum InPlaceServer::Fate;
  InPlaceServer server(fileWithASquare(), InPlaceServer::kHasLocks);
  server.isSlow = true;
  enterAddress("Open Address...", server.url());
  widget("Cancel");
  press("Escape");
  EXPECT_FALSE(shows("Cancel")) << "nobody writes there";
  server.isSlow = false;
  enterAddress("Open Address...", server.url());
  takeOverOpened();
  press("ctrl+6");
  // The square is annotation 0 on the page, so the new note is number 1. Its text is read from the
  // document itself, not from the editor on the screen.
  const auto noteText = [this] {
    return viewer::annotationDictionary(annotation(0, 1)).getKey("/Contents").getUTF8Value();
  };
  const auto saveSlowly = [&] {
    server.isSlow = true;
    press("ctrl+s");
    widget("Cancel");
  };
  type("a");
  saveSlowly();
  // The typing must reach the note while the save is waiting, and the Escape behind it must not
  // cancel the save: "a" and "b c" make "ab c".
  type("b c");
  press("Escape");
  EXPECT_TRUE(shows("Cancel")) << "that was for the note";
  server.isSlow = false;
  EXPECT_TRUE(waitFor([&] { return noteText() == "ab c"; }));

  press("Return", 2);  // closes the note, and opens it
  saveSlowly();
  type("d ");
  // The fates are set while the server is still slow, so that they are in place when the upload
  // goes on.
  server.expect({kForbidden, kRefused, kRefused, kRefused, kRefused});
  server.isSlow = false;
  widget("OK");
  // Gives the typed "d " time to do harm: had its blank gone to the alert, it could have pressed
  // the button away.
  settle();
  EXPECT_TRUE(shows("OK")) << "that was for the note";
  click("OK");
  press("Escape");
  // Only now is the note closed. "ab c" and "d " make "ab cd ", so neither the save nor its alert
  // has cost a letter.
  EXPECT_TRUE(waitFor([&] { return noteText() == "ab cd "; }));

  saveSlowly();
  const gint64 begin = g_get_monotonic_time();
  // Lets more than two seconds pass, counted in microseconds, with no key pressed. The Escape that
  // follows is then meant for the waiting and cancels the save, unlike the one right after the
  // typing.
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() - begin > 2 * G_USEC_PER_SEC; }));
  press("Escape");
  EXPECT_FALSE(shows("Cancel"));
  EXPECT_TRUE(isModified());
}

TEST_F(NetworkWindowTest, aYesToOverwriteHoldsForOneSave) {
  using enum InPlaceServer::Fate;
  InPlaceServer server(fileWithASquare(), InPlaceServer::kHasLocks);
  enterAddress("Open Address...", server.url());
  takeOverOpened();
  moveTheSquare();
  const std::string theirs = fileWithASquare() + "theirs";
  // Saved after the document was opened, so each save from here on finds a file that is not the
  // one it has read.
  server.othersSave(theirs);
  const std::string question = "Somebody else has changed \"a.pdf\" since it was read.";
  // The second time theirs is not there, but kept on this computer.
  for (const std::deque<InPlaceServer::Fate>& fates :
       {std::deque{kStalled}, {kCutOff, kRefused, kRefused, kRefused, kRefused}}) {
    server.expect(fates);
    press("ctrl+s");
    widget(question);
    click("Overwrite");
    // The single fate is the stalled upload, which the person cancels, and theirs must be back on
    // the server. With the longer list the save fails by itself and an alert tells of it.
    if (fates.size() == 1) {
      click("Cancel");
      ASSERT_TRUE(waitFor([&] { return server.file() == theirs && !shows("Cancel"); }));
    } else {
      click("OK");
    }
    settle();
    // The earlier "Overwrite" was given for a save that came to nothing, so it is used up and the
    // same question must come again.
    press("ctrl+s");
    expectAlert(question, "Cancel");
    ASSERT_TRUE(isModified());
  }
  press("ctrl+s");
  click("Overwrite");
  ASSERT_TRUE(isSaved());
}

TEST_F(NetworkWindowTest, savingToATakenAddressAsksAndSaveThenGoesThere) {
  const DAVServer server;
  openBytes(fileWithASquare());
  server.put("taken.pdf", "theirs");
  enterAddress("Save to Address...", server.url("taken.pdf"));
  expectAlert("The server has a file \"taken.pdf\" there already.", "Cancel");
  EXPECT_EQ(server.get("taken.pdf"), "theirs");
  enterAddress("Save to Address...", server.url("taken.pdf"));
  click("Replace");
  widget("Saved as taken.pdf.");
  // After "Save to Address..." the document belongs to the new address, so a plain save goes there
  // and asks nothing.
  moveTheSquare();
  press("ctrl+s");
  widget("Saved.");
  expectMovedAndFree(server, "taken.pdf", "taken.pdf");
}

TEST_F(NetworkWindowTest, whatCannotBeOpenedIsToldUnlessThePersonCancelled) {
  const DAVServer server;
  const CannedServer silent([](auto&) { return CannedServer::kSilence; });
  enterAddress("Open Address...", server.url("missing.pdf"));
  expectAlert("The server has no such file.");
  // Without this variable the test server's certificate is unknown, so the secure connection must
  // be refused.
  unsetenv("SSL_CERT_FILE");
  enterAddress("Open Address...", server.secureURL("a.pdf"));
  expectAlert("The server's certificate is not trusted: it may not be the server that it claims to be.");
  enterAddress("Open Address...", server.url("basic/a.pdf"));
  // Cancelling the log-in must not bring an alert, which would stand in the way of the next
  // address.
  click(at("Cancel", window(kDocumentLogIn)));

  enterAddress("Open Address...", silent.url("a.pdf"));
  const std::string waiting = "Waiting for " + silent.url().substr(7, silent.url().size() - 8) + "...";
  widget(waiting);
  // Static because the callback is a plain function pointer and the lambda may capture nothing. It
  // is set again on the next line, as its initial value holds only for the first run in a process.
  static bool hasRun;
  hasRun = false;
  HavrViewUserInterface::callDeferred([](void*) { hasRun = true; }, nullptr);
  press("space");
  takePicture("waiting");
  // Deferred work must rest while the window waits for the server, and run once the waiting is
  // cancelled.
  EXPECT_FALSE(hasRun);
  click("Cancel");
  ASSERT_TRUE(waitFor([] { return hasRun; }));
  EXPECT_FALSE(shows(waiting) || shows("OK"));
  EXPECT_EQ(viewer::shownDocuments().size(), 1u);
}

TEST_F(NetworkWindowTest, aScriptsLogInIsAskedThreeTimesAndKeptOnlyIfWanted) {
  const DAVServer server;
  server.put("basic/a", "basic");
  server.put("digest/a", "digest");
  // Builds a script that prints the body of the answer or, if the request failed, its error, such
  // as 401.
  const auto fetch = [&](const char* path) {
    return "Net.HTTP.request('GET', '" + server.url(path) +
           "', undefined, {response: function (r, n, e) { say(e.error || Net.stringFromStream(r)) }});";
  };
  const auto outcome = [&] { return waitFor([&] { return hasPrinted(); }) ? printed() : "nothing"; };
  console(fetch("basic/a"));
  widget("Realm: basic");
  click("Remember this log-in");
  // The click on the box has taken the focus, and logIn() types the name into whatever has it.
  click(item("name"));
  for (int attempt = 0; attempt < 3; ++attempt) logIn("Log In", "wrong" + std::to_string(attempt));
  EXPECT_EQ(outcome(), "401");
  // The log-in is asked for again although it was to be remembered, as a wrong one is not kept.
  // This time the box stays empty.
  console(fetch("basic/a"));
  logIn("Log In", DAVServer::kPassword);
  EXPECT_EQ(outcome(), "basic");

  console(fetch("digest/a"));
  click("Remember this log-in");
  click(item("name"));
  logIn("Log In", DAVServer::kPassword);
  EXPECT_EQ(outcome(), "digest");
  // Each call starts a viewer of its own, which knows only what was stored. The Digest log-in was
  // to be remembered and works; the Basic one was not, so that request ends in 401.
  EXPECT_EQ(runScript(fetch("digest/a")) + runScript(fetch("basic/a")), "digest|401|") << "in another viewer";
}

TEST_F(NetworkWindowTest, aDocumentReachesOnlyTheSitesThatThePersonAllows) {
  const auto answer = [](auto&) { return CannedServer::reply(202); };
  const CannedServer allowed(answer), refused(answer);
  const auto question = [](const CannedServer& server) {
    return "Allow this document to connect to " + server.url().substr(0, server.url().size() - 1) + "?";
  };
  // The script makes four attempts: from the reading of the request body, and three from the
  // response. Those at the refused server end in error 11, and only the last, at the allowed one,
  // prints "sent". The allowed server therefore gets two requests, the PUT and the SOAP request.
  guest("var allowed = '" + allowed.url() + "', refused = '" + refused.url() + R"(';
    function attempt(work) { try { work(); say("sent") } catch (e) { say(e.errorCode) } }
    function sneak() { attempt(function () { SOAP.response(refused, {}) }); return "" }
    Net.HTTP.request("PUT", allowed, {read: sneak}, {response: function () {
      sneak();
      attempt(function () { SOAP.connect(refused) });
      attempt(function () { SOAP.request(allowed + "again", {}) });
    }});)");
  expectAlert(question(allowed), "Yes");
  expectAlert(question(refused), "No");
  std::string lines;
  // Output may come in pieces, so each poll adds what has been printed until the last line is
  // there.
  ASSERT_TRUE(waitFor([&] { return (lines += hasPrinted() ? printed() + "|" : "").ends_with("sent|"); }));
  EXPECT_EQ(lines, "11|11|11|sent|");
  EXPECT_EQ(allowed.requests().size(), 2u);
  EXPECT_TRUE(refused.requests().empty());

  // What a person types into the console connects without a question, even to the server that was
  // just refused to the document.
  console("SOAP.response('" + refused.url() + "', {}); 'not asked'");
  ASSERT_TRUE(waitFor([&] { return hasPrinted(); }));
  EXPECT_EQ(printed(), "not asked");

  open({{}});
  // The document closes itself while its question is still open. Saying "Yes" afterwards must do
  // no harm, and its "late" must not be printed.
  guest("Net.HTTP.request('GET', '" + allowed.url() +
        "', undefined, {response: function () { say('late') }}); this.close()");
  expectAlert(question(allowed), "Yes");
  settle();
  model = {};
  console("SOAP.response('" + allowed.url() + "', {}); 'alive'");
  ASSERT_TRUE(waitFor([&] { return hasPrinted(); }));
  settle();
  EXPECT_EQ(printed(), "alive");
}

TEST_F(NetworkWindowTest, aDocumentHasAFewRequestsAtATimeAndTheyEndWithIt) {
  // The server's handler reads this while the test changes it, hence atomic. It stands before the
  // server so that it outlives it.
  std::atomic<bool> answers = true;
  const CannedServer server([&](auto&) { return answers ? CannedServer::reply(200) : CannedServer::kSilence; });
  // Sends until a request is refused. The throw skips ++count, so count is the number of requests
  // accepted, and "all" is printed when each of them has been answered.
  const std::string flood = "var count = 0, answered = 0, url = '" + server.url() + R"(';
    try {
      for (; count < 1000; ++count)
        Net.HTTP.request('GET', url, undefined, {response: function () { if (++answered == count) say('all') }});
    } catch (e) { say(e.errorCode) })";
  guest(flood);
  expectAlert("Allow this document to connect to " + server.url().substr(0, server.url().size() - 1) + "?", "Yes");
  std::string lines;
  ASSERT_TRUE(waitFor([&] { return (lines += hasPrinted() ? printed() + "|" : "").ends_with("all|"); }));
  EXPECT_EQ(lines, "14|all|");
  const size_t before = server.requests().size();
  EXPECT_LT(before, 100u);

  answers = false;
  guest(flood);
  ASSERT_TRUE(waitFor([&] { return server.requests().size() > before; }));
  settle();
  // The server is silent now, so what arrives is what the viewer sends at a time: fewer than ten,
  // though the script has asked for far more.
  EXPECT_LT(server.requests().size(), before + 10);
  viewer::closeShown(document);
  model = {};
  const auto start = std::chrono::steady_clock::now();
  viewer::finishRequests();
  // The server still owes its answers, so this ends in time only if closing the document has given
  // its requests up.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

}  // namespace
