// The viewer's scripts for reviews when things go wrong, and when a stranger's document tries them.
#include <spawn.h>

#include <qpdf/QPDFWriter.hh>

#include "host/core/Console.h"
#include "host/script/DocumentScripts.h"
#include "tests/host/script/library/Reviewers.h"
#include "tests/support/PrivateNetwork.h"
#include "tests/support/sync/Reviewer.h"

namespace {

namespace fs = std::filesystem;

// Builds a PDF of one page with one document script named "own". Objects are numbered in the order
// they are added, and the references 2 0 R to 4 0 R rely on it. An empty trailer gives a document
// without identifiers.
std::string documentWith(const std::string& script, const std::string& trailer = "/ID [(permanent) (instance)]") {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Names << /JavaScript << /Names [(own) 4 0 R] >> >> >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  // The string is written in PDF's own notation, so scripts with brackets, line breaks or
  // characters beyond ASCII arrive unchanged.
  text.add("<< /S /JavaScript /JS " + QPDFObjectHandle::newUnicodeString(script).unparse() + " >>");
  return text.file(1, trailer);
}

// Opens a PDF from memory and gives access to what the tests compare: its identifier and its
// scripts.
struct ReadFile {
  explicit ReadFile(std::string file, const char* password = nullptr) : bytes(std::move(file)) {
    pdf.processMemoryFile("copy", bytes.data(), bytes.size(), password);
  }
  // The first of the two strings in /ID, the one meant to stay the same when a document is saved
  // again.
  std::string permanentID() { return pdf.getTrailer().getKey("/ID").getArrayItem(0).getStringValue(); }
  std::map<std::string, std::string> scripts() {
    std::map<std::string, std::string> all;
    QPDFObjectHandle list = pdf.getRoot().getKey("/Names").getKey("/JavaScript").getKey("/Names");
    // The list is flat, with a name followed by its value, hence the steps of two. Entries 0 and 1
    // make the first script, 2 and 3 the second.
    for (int i = 0; i < list.getArrayNItems(); i += 2)
      all[list.getArrayItem(i).getUTF8Value()] = list.getArrayItem(i + 1).getKey("/JS").getUTF8Value();
    return all;
  }

  // The parser reads from these bytes without copying them. They stand before "pdf" so that they
  // are made first and destroyed last.
  const std::string bytes;
  QPDF pdf;
};

// Gives each test a folder of its own with a share inside, a known identity, and a console whose
// output is collected in printed_.
class ReviewScriptsTest : public Reviewing<WindowDriver> {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    // The scripts inside the test documents are part of what is tested, so opening a document must
    // run them.
    viewer::runScriptsOfOpenedDocuments();
    viewer::setConsoleWindow({[this](std::string_view text) { printed_ += text; }, nullptr});
    fs::create_directories(share_);
    // With name and address known, the dialogs below do not ask for an identity first.
    console("viewer.name = 'Ann'; viewer.email = 'ann@example.org'");
  }
  void TearDown() override {
    WindowDriver::TearDown();
    // The console callback holds a pointer to this fixture and has to go before the fixture does.
    viewer::setConsoleWindow({});
    fs::remove_all(folder_);
  }

  void openPlan(const std::string& bytes) {
    viewer::writeWholeFile(folder_ / "Plan.pdf", bytes);
    openFile(folder_ / "Plan.pdf");
  }

  // The order matters: share_ is made from folder_, which therefore has to be initialised first.
  const fs::path folder_ = viewer::temporaryPlatformPath(), share_ = folder_ / "share";
  std::string printed_;
};

}  // namespace

TEST_F(ReviewScriptsTest, mistakesAreToldWhereTheyWereMade) {
  DAVServer server;
  openPlan(documentWith(""));
  choose({"Comments", "Start a Shared Review..."});
  const struct {
    std::string place, deadline, copy, told;
  } cases[] = {
      {"server/reviews", "", "x", "Name the place by an address"},
      {share_, "2150-02-30", "x", "Write the deadline as"},
      {share_, "2001-02-03", "x", "That day is over."},
      {share_, "", "Plan", "There is a file of that name"},
      {share_, "", "missing/x", "Choose a folder for the review copy."},
      {share_ / "missing", "", "x", "There is no such folder."},
      {server.url("missing/deep"), "", "x", "There is no such folder."},
      {server.url("plain"), "", "x", "The server offers no WebDAV"},
      // Its certificate has only the number of this address.
      {server.secureURL().replace(8, 9, "localhost"), "", "x", "The server's certificate is not trusted"},
      {"http://127.0.0.1:" + std::to_string(TestServer::freePort()), "", "x", "The server cannot be reached."}};
  // One dialog stays open for all rows. Every field is filled each time, even with nothing, so
  // that no mistake is carried over from the row before.
  for (const auto& one : cases) {
    fill("plac", one.place);
    fill("dead", one.deadline);
    fill("copy", one.copy);
    click("Next");
    read(one.told);
  }
  takePicture("shared-review-mistake");

  fill("plac", server.url("basic").insert(7, "ann:typed@"));
  click("Next");
  logIn();
  EXPECT_EQ(textOf(item("boet")).find("typed"), std::string::npos);
  EXPECT_FALSE(fs::is_empty(server.file("basic")));
  click("Cancel");
  // Next has already put something into the folder on the server, and Cancel must clear it away
  // again.
  EXPECT_TRUE(waitFor([&] { return fs::is_empty(server.file("basic")); }));
  choose({"Comments", "Start a Shared Review..."});
  // The new dialog offers the last place again, without the name and password typed into it.
  at(server.url("basic/"));
}

TEST_F(ReviewScriptsTest, aDocumentThatForbidsCommentsGetsNoReview) {
  ReadFile plain(documentWith(""));
  const std::string file = folder_ / "fixed.pdf";
  QPDFWriter writer(plain.pdf, file.c_str());
  // Reading and copying text are allowed, while assembling, commenting, filling in forms and other
  // changes are not. The empty user password opens the file without a question.
  writer.setR6EncryptionParameters("", "owner", true, true, false, false, false, false, qpdf_r3p_full, true);
  writer.write();
  openFile(file);
  for (const char* command : {"Start a Shared Review...", "Start a Review by Mail...", "Ask for Approval...",
                              "Upload for Browser Review..."}) {
    choose({"Comments", command});
    confirm("fixed.pdf does not permit comments");
  }
}

// When the mail program fails, Cancel takes everything back, so no kind of review has begun and no
// file remains. Go On keeps the review for someone who sends the copy by another way.
TEST_F(ReviewScriptsTest, withoutAMailProgramNothingStartsUnlessThePersonSendsTheCopy) {
  // The command ends with status 3, which stands for a mail program that cannot be started.
  const MailProgram none("exit 3");
  openPlan(documentWith(""));
  for (const char* command : {"Start a Shared Review...", "Start a Review by Mail...", "Ask for Approval..."}) {
    choose({"Comments", command});
    // Only the shared review asks for a place first; the line break at the end sends that page
    // off.
    if (showsWindow("Start a Shared Review")) type(share_.string() + "\n");
    fill("toet", "bob@example.org");
    click("Send");
    confirm("No mail program could be started.", "Cancel");
    // Cancel closes only the message. The form behind it still has the address, and the second
    // Cancel leaves the form.
    EXPECT_EQ(textOf(item("toet")), "bob@example.org");
    click("Cancel");
    EXPECT_EQ(
        console("[Collab.isSharedReview(this), Collab.isEmailReview(this), Collab.isApprovalWorkflow(this)].join()"),
        "false,false,false");
  }
  EXPECT_TRUE(fs::is_empty(share_));
  EXPECT_FALSE(fs::exists(folder_ / "Plan_Review.pdf"));

  choose({"Comments", "Start a Shared Review..."});
  fill("plac", share_);
  click("Next");
  fill("toet", "bob@example.org");
  click("Send");
  confirm("No mail program could be started.", "Go On");  // whoever sends the copy otherwise has a review
  read("You have joined the review of Plan_Review.pdf");
}

// The copy gets a script that registers the review, and names typed by people end up inside it.
// Names full of quotes and brackets must come out as plain data.
TEST_F(ReviewScriptsTest, theCopyKeepsItsIdentifierAndItsScriptHoldsOnlyData) {
  // The document starts without identifiers, so one has to be made and written to the original as
  // well; otherwise the copy that returns would have nothing to be matched by.
  openPlan(documentWith("// mine", ""));
  // Besides the quote and brackets the name has U+2028, which older JavaScript takes for the end
  // of a line inside a string.
  console(R"(viewer.email = 'a"}); evil({"\u2028\u00e4')");
  choose({"Comments", "Start a Review by Mail..."});
  ReadFile copy(send(R"("B\\ }) evil({" <bob@example.org>)").attachment), original(contentsOfFile(path));
  EXPECT_FALSE(original.permanentID().empty());
  EXPECT_EQ(copy.permanentID(), original.permanentID());
  // Only the copy has the registration script; the original keeps just its own.
  EXPECT_EQ(original.scripts().size(), 1u);
  EXPECT_FALSE(isModified());
  EXPECT_EQ(copy.scripts().at("own"), "// mine");
  // Runs the script against a Collab that merely hands back its arguments. If a name had broken
  // out of its string, evil() would be called, which this sandbox does not have. escape() makes
  // the odd characters visible: U+2028 as %u2028 and the umlaut as %E4.
  EXPECT_EQ(viewer::ScriptSandbox()
                .run("var Collab = {registerReview: function (a) { return escape(a.initiator) + ' ' + a.invitees }};" +
                         copy.scripts().at("com.tovra.havrela.EmailReview.Register"),
                     "s")
                .text,
            R"(a%22%7D%29%3B%20evil%28%7B%22%u2028%E4 "B\\ }) evil({" <bob@example.org>)");
}

// In the older encryption the key is computed from the document's first identifier, so changing it
// would make the copy unreadable and saving is refused. Revision 6 does not use the identifier,
// and the copy gets a new one.
TEST_F(ReviewScriptsTest, aProtectedCopyHasFreshIdentifiersOrIsRefused) {
  for (const bool keyNeedsIdentifier : {false, true}) {
    ReadFile plain(documentWith(""));
    const std::string file = folder_ / (keyNeedsIdentifier ? "old.pdf" : "new.pdf"), copy = file + ".copy";
    QPDFWriter writer(plain.pdf, file.c_str());
    keyNeedsIdentifier
        ? writer.setR4EncryptionParametersInsecure("", "owner", true, true, true, true, true, true, qpdf_r3p_full, true,
                                                   true)
        : writer.setR6EncryptionParameters("", "owner", true, true, true, true, true, true, qpdf_r3p_full, true);
    writer.write();
    openFile(file);
    const std::string told =
        console("viewer.saveCopy(this, '" + copy + "', {freshIdentifiers: true, scripts: {own: null, b: 'B'}})");
    EXPECT_EQ(fs::exists(copy), !keyNeedsIdentifier) << told;
    if (keyNeedsIdentifier) continue;
    ReadFile saved(contentsOfFile(copy));
    EXPECT_TRUE(saved.pdf.isEncrypted());
    EXPECT_NE(saved.permanentID(), "permanent");
    // A null in "scripts" removes the entry of that name and a text adds one, so "own" is gone and
    // "b" is there.
    EXPECT_EQ(saved.scripts(), (std::map<std::string, std::string>{{"b", "B"}}));
  }
}

// Or they would count as written after the start of the review.
TEST_F(ReviewScriptsTest, noCommentInACopyIsFromTheFuture) {
  // Two comments, one dated 2100 and one 2001, lie on either side of the limit given below.
  openPlan(Reviewer::emptyPages(1,
                                "<< /Subtype /Text /Rect [9 9 29 29] /M (D:21000101) >>"
                                "<< /Subtype /Text /Rect [9 9 29 29] /M (D:20010101000000Z) >>"));
  const std::string copy = folder_ / "copy.pdf";
  // The limit is in seconds since 1970, and 1e9 falls in September 2001. The later date is moved
  // back to it and the earlier one stays.
  console("viewer.saveCopy(this, '" + copy + "', {latestChange: 1e9})");
  ReadFile saved(contentsOfFile(copy));
  std::string years;
  for (QPDFObjectHandle comment : QPDFObjectHandle(saved.pdf.getAllPages()[0]).getKey("/Annots").getArrayAsVector())
    years += comment.getKey("/M").getStringValue().substr(2, 6) + " ";
  // Each part is the year and month, the six digits after "D:": the first comment now has the
  // limit's month and the second its own.
  EXPECT_EQ(years, "200109 200101 ");
  EXPECT_EQ(console("this.getAnnots()[0].modDate.getFullYear()"), "2100") << "the document stays as it is";
}

// The document's script replaces the dialog function, calls each library function it can find and
// tries five times to register a review and open a store. The printed line must show that every
// call was refused with 11, and both windows are answered with Not Now.
TEST_F(ReviewScriptsTest, aStrangerGetsOneQuestionAndWithoutAYesNothing) {
  DAVServer server;
  const MailProgram mail;
  openPlan(documentWith("var doc = this, source = '" + server.url() + R"js(\u202Eevil/', refused = 0, names = 0;
    CBSharedReviewSecurityDialog = this.CBSharedReviewSecurityDialog = function () { return true; };
    this.hasRefusedSharedReview = false;
    Object.getOwnPropertyNames(this).filter(function (name) { return /^(MQ|CB|ML)/.test(name); }).forEach(function (name) {
      ++names;
      try { doc[name](doc, source); } catch (e) { refused += e.errorCode === 11; }
    });
    for (var i = 0; i < 5; ++i) {
      Collab.registerReview({doc: this, initiator: 'x@example.org', id: 'r' + i, source: encodeURI(source), ui: false});
      Collab.createAnnotStore({cName: 'DAVFDF', doc: this, cSettings: source + i});
    }
    console.println([names > 15 && refused === names, typeof viewer, Collab.isSharedReview(this)]);
  )js"));
  // The question must name the server's address, so that the person sees where the review would
  // lead.
  read(server.url());
  // U+202E reverses the direction of the text after it and could make an address read differently
  // from what it is, so no shown text may contain it.
  for (const std::string& text : texts()) EXPECT_EQ(text.find("\u202E"), text.npos);
  click("Not Now");
  confirm("Join the review of this document?", "Not Now");
  EXPECT_EQ(printed_, "true,undefined,false\n");
  // Without consent nothing may leave the machine: no request to the server, no mail, and no
  // synchronizer left running.
  EXPECT_TRUE(server.requests().empty());
  EXPECT_FALSE(mail.wasCalled());
  EXPECT_EQ(synchronizerProcess(), 0);
}

TEST_F(ReviewScriptsTest, anUploadNeedsAPlaceForTheCommentsAndOneIsFound) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  openPlan(documentWith(""));
  choose({"Comments", "Upload for Browser Review..."});
  confirm("Choose a place for the comments first.");
  click(at("Configure Automatically...", window("Preferences")));
  // The button stays disabled until a server from the list is chosen.
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Use This Server", window("Find a Server for Comments"))));
  // Announces a WebDAV service called Team on the local network; its port and path must come back
  // in the store's address below.
  const char* const command[] = {"avahi-publish", "-s", "Team", "_webdav._tcp", "8080", "path=/notes", nullptr};
  pid_t publisher = 0;
  ASSERT_EQ(posix_spawnp(&publisher, command[0], nullptr, nullptr, const_cast<char**>(command), environ), 0);
  // Kept in a variable instead of asserted, because an early return would leave the publishing
  // process running.
  const bool isFound = waitFor([&] { return shows("Team"); });
  if (isFound) click("Team");
  takePicture("comment-server-search");
  if (isFound && waitFor([&] { return gtk_widget_is_sensitive(widget("Use This Server")); })) click("Use This Server");
  kill(publisher, SIGTERM);
  // Collects the ended process, so that no zombie is left behind.
  waitpid(publisher, nullptr, 0);
  click("OK");
  // The address is put together from the announcement: the host, port 8080 and the path, with a
  // slash added at the end.
  EXPECT_EQ(console("Collab.defaultStore + ' ' + Collab.getStoreSettings('DAVFDF')"),
            "DAVFDF http://127.0.0.1:8080/notes/");
  EXPECT_EQ(printed_, "");
}

// Checks the folder for comments before the upload window opens. A missing folder, a server path
// without WebDAV, a missing local folder and an unaccepted certificate each end in a message.
TEST_F(ReviewScriptsTest, anUploadNeedsAFolderForTheCommentsThatIsThere) {
  const DAVServer server;
  openPlan(documentWith(""));
  const struct {
    std::string type, place, told;
  } cases[] = {{"DAVFDF", server.url("missing/"), "The folder for the comments does not exist."},
               {"DAVFDF", server.url("plain/"), "The folder for the comments does not exist."},
               {"FSFDF", folder_ / "missing", "The folder for the comments does not exist."},
               {"DAVFDF", server.secureURL().replace(8, 9, "localhost"), "The server's certificate is not trusted"}};
  for (const auto& [type, place, told] : cases) {
    console("Collab.setStoreSettings('" + type + "', '" + place + "'); Collab.defaultStore = '" + type + "'");
    choose({"Comments", "Upload for Browser Review..."});
    read(told);
    takePicture("browser-review-no-folder");
    click("OK");
    EXPECT_FALSE(showsWindow("Upload for Browser Review")) << place;
  }
  // The root of the same server does exist, so the command now gets as far as its window.
  console("Collab.setStoreSettings('DAVFDF', '" + server.url() + "'); Collab.defaultStore = 'DAVFDF'");
  choose({"Comments", "Upload for Browser Review..."});
  EXPECT_TRUE(showsWindow("Upload for Browser Review"));
}

TEST_F(ReviewScriptsTest, eachButtonGivesItsAnswer) {
  openPlan(documentWith(""));
  using Clock = std::chrono::steady_clock;
  const auto opened = Clock::now();  // what nobody has asked for waits until one has looked at the document
  // Waits through waitFor() for the two seconds to pass, so the viewer can go on working
  // meanwhile.
  ASSERT_TRUE(waitFor([&] { return Clock::now() - opened > std::chrono::seconds(2); }));
  // The expected numbers are what the library's callers get for each button. Closing offers 3 for
  // Publish, 2 for later, 1 for not publishing and -1 for Cancel; the offline question has 1, 0
  // and -1.
  const struct {
    const char *call, *button, *answer;
  } cases[] = {{"CBSharedReviewCloseDialog(this, 1, false)", "Publish", "3"},
               {"CBSharedReviewCloseDialog(this, 1, false)", "Publish Later", "2"},
               {"CBSharedReviewCloseDialog(this, 1, false)", "Don't Publish", "1"},
               {"CBSharedReviewCloseDialog(this, 1, false)", "Cancel", "-1"},
               {"CBSharedReviewCloseDialog(this, 0, true)", "Don't Publish", "1"},
               {"this.CBSharedReviewIfOfflineDialog()", "Work Offline", "1"},
               {"this.CBSharedReviewIfOfflineDialog()", "Log In Again", "-1"},
               {"this.CBSharedReviewIfOfflineDialog()", "Keep Trying", "0"},
               {"this.CBSharedReviewIfOfflineDialog('file:///share/')", "Work Offline", "1"}};
  for (const auto& one : cases) {
    std::string answer;
    // The call does not return until its dialog is answered, so it is started through run() and
    // the click below lets it finish and fill "answer".
    run([&] { answer = console(one.call); });
    click(one.button);
    EXPECT_EQ(answer, one.answer) << one.button;
  }
}

using ReviewScriptsWithoutWindow = WithPlugin;

// Runs the viewer as a separate process without a display. Every dialog function must then return
// by itself with an answer that neither joins nor sends.
TEST_F(ReviewScriptsWithoutWindow, nothingIsAskedAndNobodyJoinsByItself) {
  const std::string script = viewer::temporaryPlatformPath("js"), output = viewer::temporaryPlatformPath("txt");
  // The raw string leaves the escape for the script engine to read, so the name also checks that a
  // letter beyond ASCII reaches the output as UTF-8.
  viewer::writeWholeFile(script, R"(viewer.name = "Zo\u00eb"; viewer.wait(0);
    console.println([viewer.name, CBSharedReviewSecurityDialog("id", "http://server/", this),
                     CBSharedReviewStatusDialog("id", this, "", true), CBSharedReviewCloseDialog(this, true, false),
                     this.CBSharedReviewIfOfflineDialog(), MQSendForSharedReview(), MQSendForReview()]))");
  // Errors go to the same file as the output, so an unexpected message would spoil the comparison
  // below.
  const std::string command = "env -u DISPLAY " MARQEL_PROGRAMS "/marqel-viewer --script " + script +
                              " " MARQEL_SAMPLES "/welcome.pdf >" + output + " 2>&1";
  EXPECT_EQ(std::system(command.c_str()), 0);
  // In the order of the calls: no joining, no status, 1 for not publishing, 0 for keep trying, and
  // nothing sent. The two numbers mean the same as in the table of buttons above.
  EXPECT_EQ(contentsOfFile(output), "Zoë,false,false,1,0,false,false\n");
}
