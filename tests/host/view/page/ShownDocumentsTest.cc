/*
 * Checks what opening, saving and closing do to documents and to their files, with small PDF files
 * at temporary paths. A test queues the answers that dialogs will get, runs a command and then
 * looks at the open documents, the alerts and the file. The Title is the marker: setting it makes
 * a document modified, and reading it from the file tells whether the change was saved. The queued
 * answers, the alert log and the list of shown documents are shared, so a test has to use up its
 * answers and close what it opened.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <qpdf/QPDFWriter.hh>

#include "host/api/Notifications.h"
#include "host/api/viewer/Printing.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/DocumentCommands.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/FileDialogs.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/QueuedAnswers.h"

namespace {

// Has no Title, so titleIn() gives "" until a test saves one. References such as 3 0 R rest on the
// objects being numbered in the order of the add() calls. The destructor removes whatever lies at
// the path by then, also what a test has written over it.
class SavedFile {
 public:
  SavedFile() : path_(viewer::temporaryPlatformPath("pdf")) {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
    text.add("<< /Type /Page /Parent 2 0 R >>");
    viewer::writeWholeFile(path_, text.file(1));
  }
  ~SavedFile() { std::filesystem::remove(path_); }
  const std::string& path() const { return path_; }

 private:
  std::string path_;
};

void change(HVDoc document) { PDModel::setDocumentInfo(HavrView::modelDocumentOf(document), "Title", "Changed", 7); }

// Every call here comes after the window is closed, so that the title comes from the file and not
// from a document still in memory. The path is given back as soon as the document is open.
std::string titleIn(const std::string& path) {
  const HSPath file = viewer::newLocalPath(path);
  const PDDoc document = PDModel::openDocument(file, nullptr, nullptr, false);
  viewer::releasePath(nullptr, file);
  char title[100] = "";
  PDModel::documentInfo(document, "Title", title, sizeof title);
  PDModel::closeDocument(document);
  return title;
}

// Empty: the callback below gives no verdict and the viewer decides by itself. Otherwise this is
// the verdict, true for closing. It stands outside the test because the registered lambda captures
// nothing.
std::optional<bool> pluginSays;

TEST(ShownDocuments, unsavedChangesAreAskedAbout) {
  // The callback stays registered after this test, which is why pluginSays is emptied after each
  // case: it then returns false and leaves closes alone.
  HavrView::registerCanClose(
      [](HVDoc, int32_t, bool* closes, void*) {
        if (pluginSays) *closes = *pluginSays;
        return pluginSays.has_value();
      },
      nullptr);
  constexpr int kSave = 1, kLose = 2, kCancel = 3;
  // In the last case a plug-in agrees although there is a change: nothing is asked, the document
  // closes and the change is lost, so the verdict replaces the question about saving.
  const struct {
    const char* what;
    bool changed;
    std::optional<bool> plugin;
    int answer;  // 0: must not ask
    bool closes;
    const char* title;
  } cases[] = {
      {"nothing changed", false, {}, 0, true, ""},
      {"saved", true, {}, kSave, true, "Changed"},
      {"lost", true, {}, kLose, true, ""},
      {"cancelled", true, {}, kCancel, false, ""},
      {"a plug-in keeps it open", false, false, 0, false, ""},
      {"a plug-in has asked already", true, true, 0, true, ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    const SavedFile file;
    const HVDoc document = viewer::openShown(file.path());
    if (one.changed) change(document);
    pluginSays = one.plugin;
    viewer::takeAlertLog();
    if (one.answer) viewer::answerNextAlert(one.answer);
    EXPECT_EQ(viewer::askAndClose(document), one.closes);
    EXPECT_EQ(viewer::takeAlertLog().size(), one.answer ? 1u : 0u);
    EXPECT_EQ(HavrView::documentIsDead(document), one.closes);
    pluginSays = {};
    // After a refusal the document is still open. It is closed by force and without saving, so the
    // file has no title here either.
    if (!one.closes) HavrView::closeDocument(document, true);
    EXPECT_EQ(titleIn(file.path()), one.title);
  }
}

// Each handler adds one word, or "wrong" if the state it expects at that moment does not hold. One
// comparison thus checks both the order and the states.
std::string events;

TEST(ShownDocuments, closingIsAnnouncedWhileTheDocumentIsThere) {
  // Closing again from inside the announcement must have no effect: a second round would add
  // another "will " to events.
  const auto willClose = [](HVDoc document, void*) {
    events += HavrView::modelDocumentOf(document) && !HavrView::documentIsDead(document) ? "will " : "wrong ";
    HavrView::closeDocument(document, true);  // closes already
  };
  const auto modelCloses = [](PDDoc document, void*) {
    events += PDModel::countPages(document) == 1 ? "model " : "wrong ";
  };
  const auto viewGoes = [](HVPageView view, void*) {
    events += HavrView::firstShownPage(view) == 0 ? "view " : "wrong ";
  };
  const auto didClose = [](HVDoc document, void*) {
    events += HavrView::documentIsDead(document) && !HavrView::modelDocumentOf(document) ? "did" : "wrong";
  };
  Notifications::documentWillClose.listen(nullptr, willClose, nullptr);
  Notifications::modelDocumentWillClose.listen(nullptr, modelCloses, nullptr);
  Notifications::pageViewWillBeDestroyed.listen(nullptr, viewGoes, nullptr);
  Notifications::documentDidClose.listen(nullptr, didClose, nullptr);
  const SavedFile file;
  const HVDoc document = viewer::openShown(file.path());
  EXPECT_EQ(viewer::openShown(file.path()), document) << "a file has one window";
  EXPECT_EQ(HavrView::documentShowing(HavrView::modelDocumentOf(document)), document);
  HavrView::closeDocument(document, true);
  EXPECT_EQ(events, "will model view did");
  EXPECT_FALSE(HavrView::pageViewOf(document));
  // willClose closes by force the document it hears of, so it must not outlive this test.
  Notifications::documentWillClose.stopListening(nullptr, willClose, nullptr);
  Notifications::modelDocumentWillClose.stopListening(nullptr, modelCloses, nullptr);
  Notifications::pageViewWillBeDestroyed.stopListening(nullptr, viewGoes, nullptr);
  Notifications::documentDidClose.stopListening(nullptr, didClose, nullptr);
}

// The password is "secret".
void protect(const SavedFile& locked) {
  // A second file is needed as the source: QPDF still reads objects from it while the writer is
  // writing, so source and target cannot be the same file.
  const SavedFile plain;
  QPDF pdf;
  pdf.processFile(plain.path().c_str());
  QPDFWriter writer(pdf, locked.path().c_str());
  // The first password opens the file, the second is the owner's. All permissions are granted, so
  // that nothing but the password stands in the way.
  writer.setR6EncryptionParameters("secret", "owner", true, true, true, true, true, true, qpdf_r3p_full, true);
  writer.write();
}

TEST(ShownDocuments, whoDoesNotKnowThePasswordHearsOfNoError) {
  const SavedFile locked;
  protect(locked);
  const size_t before = viewer::shownDocuments().size();
  viewer::takeAlertLog();
  for (const char* password : {"wrong", ""}) viewer::answerNextPassword(password);
  viewer::openFiles({locked.path()});
  EXPECT_EQ(viewer::takeAlertLog().size(), 0u);
  EXPECT_EQ(viewer::shownDocuments().size(), before);
  // One openFiles() uses up both answers: the wrong password leads to a second question, and the
  // right one then opens the document.
  for (const char* password : {"wrong", "secret"}) viewer::answerNextPassword(password);
  viewer::openFiles({locked.path()});
  ASSERT_EQ(viewer::shownDocuments().size(), before + 1);
  HavrView::closeDocument(viewer::shownDocuments().back(), true);
  viewer::answerNextAlert(1);
  viewer::openFiles({"/no/such/file.pdf"});
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u) << "other failures are told";
}

// Person opens the same file again from inside the password question. That inner opening must
// return without a question of its own and without a new document, so the two outer openings make
// exactly 2 questions. If it asked too, givePassword() would call itself without end.
TEST(ShownDocuments, aFileWhosePasswordIsBeingAskedForOpensOnce) {
  const SavedFile locked;
  protect(locked);
  // The second opening comes while the password is asked for, as after two clicks in the file manager.
  struct Person : viewer::Answerer {
    std::optional<std::string> givePassword() override {
      ++questions;
      viewer::openFiles({path});
      EXPECT_EQ(viewer::shownDocuments().size(), before);
      return answer;
    }
    std::string path, answer;
    size_t before = viewer::shownDocuments().size();
    int questions = 0;
  } person;
  person.path = locked.path();
  viewer::takeAlertLog();
  // person is local, so the usual answerer has to be back before the test ends. Only EXPECT checks
  // stand in between, as a failing ASSERT would return early and leave gAnswerer pointing to a
  // dead object.
  viewer::Answerer* const usual = std::exchange(viewer::gAnswerer, &person);
  viewer::openFiles({locked.path()});
  EXPECT_EQ(viewer::shownDocuments().size(), person.before) << "cancelled";
  person.answer = "secret";
  viewer::openFiles({locked.path()});
  viewer::gAnswerer = usual;
  EXPECT_EQ(person.questions, 2);
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  ASSERT_EQ(viewer::shownDocuments().size(), person.before + 1);
  const HVDoc shown = viewer::shownDocuments().back();
  EXPECT_EQ(PDModel::countPages(viewer::shownOf(shown).document()), 1);
  viewer::closeShown(shown);
}

TEST(ShownDocuments, aFileThatAnotherProgramHasWrittenIsReadAnew) {
  constexpr int kReadAnew = 1, kKeep = 2;
  const struct {
    const char* what;
    bool isChangedHere;
    int answer;  // 0: must not ask
    const char* title;
  } cases[] = {{"unchanged here", false, 0, "Theirs"},
               {"changed here, and kept", true, kKeep, "Changed"},
               {"changed here, and given up", true, kReadAnew, "Theirs"}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    const SavedFile file, theirs;
    const HVDoc first = viewer::openShown(theirs.path());
    PDModel::setDocumentInfo(HavrView::modelDocumentOf(first), "Title", "Theirs", 6);
    viewer::saveShown(first);
    viewer::closeShown(first);

    const HVDoc before = viewer::openShown(file.path());
    // All three cases expect this zoom and this place again at the end, so a document that is read
    // anew must take them over too.
    viewer::shownOf(before).view().setZoom(16);
    viewer::shownOf(before).view().scrollTo(20, 30);
    if (one.isChangedHere) change(before);
    // Just the header is there, as if the other program were still writing. Opening has to fail,
    // and the document already shown must stay.
    viewer::writeWholeFile(file.path(), "%PDF-1.4 and the rest will come");
    EXPECT_FALSE(viewer::shielded([&] { viewer::openShown(file.path()); }));
    EXPECT_TRUE(viewer::findShown(before)) << "what is not whole takes nobody's place";
    viewer::writeWholeFile(file.path(), viewer::readWholeFile(theirs.path()));
    viewer::takeAlertLog();
    if (one.answer) viewer::answerNextAlert(one.answer);
    const HVDoc after = viewer::openShown(file.path());
    EXPECT_EQ(viewer::takeAlertLog().size(), one.answer ? 1u : 0u);
    char title[100] = "";
    PDModel::documentInfo(HavrView::modelDocumentOf(after), "Title", title, sizeof title);
    EXPECT_STREQ(title, one.title);
    // Modified in the second case alone, where the answer is 2; with 0 and 1 the contents are
    // those of the file.
    EXPECT_EQ(viewer::shownOf(after).isModified(), one.answer == kKeep);
    const viewer::PageView& view = viewer::shownOf(after).view();
    EXPECT_EQ(std::tuple(view.zoom(), view.scrollX(), view.scrollY()), std::tuple(16., 20, 30));
    viewer::closeShown(after);
  }
}

TEST(ShownDocuments, saveAsTiesTheDocumentToItsNewFile) {
  const SavedFile file, other;
  const HVDoc document = viewer::openShown(file.path());
  change(document);
  viewer::answerNextFileDialog({});
  EXPECT_FALSE(viewer::saveShownAs(document)) << "cancelled";
  EXPECT_TRUE(viewer::shownOf(document).isModified());
  viewer::answerNextFileDialog({other.path()});
  EXPECT_TRUE(viewer::saveShownAs(document));
  EXPECT_FALSE(viewer::shownOf(document).isModified());
  EXPECT_EQ(viewer::shownOf(document).title(), std::filesystem::path(other.path()).filename());
  const SavedFile open;
  const HVDoc neighbour = viewer::openShown(open.path());
  // Two targets that must fail: one in a folder that does not exist, and one that is open in
  // another window.
  for (const std::string& path : {std::string("/no/such/folder/x.pdf"), open.path()}) {
    viewer::answerNextFileDialog({path});
    viewer::answerNextAlert(1);
    viewer::takeAlertLog();
    EXPECT_FALSE(viewer::saveShownAs(document)) << path;
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u) << "the failure is told";
  }
  HavrView::closeDocument(neighbour, true);
  HavrView::closeDocument(document, true);
  // The change went to other alone: file was left as it was, and open was refused as a target.
  EXPECT_EQ(titleIn(open.path()), "");
  EXPECT_EQ(titleIn(file.path()), "");
  EXPECT_EQ(titleIn(other.path()), "Changed");
}

TEST(ShownDocuments, nothingElseReplacesTheFileOfAnOpenOne) {
  const SavedFile file;
  const HVDoc document = viewer::openShown(file.path());
  const viewer::OwnedPath path(viewer::newLocalPath(file.path()));
  HVPrintParameters toFile{.path = path.get()};
  HVFileDialog dialog;
  HSFileSystem chosenSystem = nullptr;
  HSPath chosen = nullptr;
  const struct {
    const char* what;
    std::function<void()> attempt;
  } cases[] = {{"an attached file", [&] { viewer::askAnyFileToSave(document, "Save Attached File", "notes.txt"); }},
               {"a plug-in's", [&] { HavrView::saveFileDialog(&dialog, &chosenSystem, &chosen); }},
               {"printed pages", [&] { HavrView::printWithParameters(document, &toFile); }}};
  for (const auto& [what, attempt] : cases) {
    // Queued for each case, although printing takes its path from toFile. That one answer is left
    // over and is used up after the loop, or it would answer a dialog of a later test.
    viewer::answerNextFileDialog({file.path()});
    EXPECT_FALSE(viewer::shielded(attempt)) << what;
    EXPECT_EQ(viewer::lastErrorCode(), kErrorFileAccess) << what;
  }
  viewer::gAnswerer->chooseFiles();  // which printing did not ask for
  HavrView::closeDocument(document, true);
}

}  // namespace

TEST(ShownDocuments, anotherProgramsSaveIsOverwrittenOnlyOnRequest) {
  constexpr int kSaveAs = 1, kCancel = 2, kOverwrite = 3;
  for (const int answer : {kSaveAs, kCancel, kOverwrite}) {
    const SavedFile file, other;
    const HVDoc document = viewer::openShown(file.path());
    // A line that starts with % is a comment in PDF, so the bytes differ while the document stays
    // the same.
    const std::string theirs = viewer::readWholeFile(file.path()) + "% somebody's work\n";
    viewer::writeWholeFile(file.path(), theirs);
    change(document);
    // This way of saving asks nobody, so it has to fail and leave the question to saveShown().
    PDSaveParameters unasked;
    EXPECT_FALSE(viewer::shielded([&] { HavrView::saveDocumentWithParameters(document, &unasked); }));

    viewer::answerNextAlert(answer);
    if (answer == kSaveAs) viewer::answerNextFileDialog({other.path()});
    EXPECT_EQ(viewer::saveShown(document), answer != kCancel);
    EXPECT_EQ(viewer::readWholeFile(file.path()) == theirs, answer != kOverwrite);
    viewer::takeAlertLog();
    // Left out after cancelling, when the foreign change still stands between the document and its
    // file.
    if (answer != kCancel) viewer::saveShown(document);
    EXPECT_TRUE(viewer::takeAlertLog().empty()) << "its own save is no foreign change";
    viewer::closeShown(document);
    EXPECT_EQ(titleIn(other.path()), answer == kSaveAs ? "Changed" : "");
  }
}

TEST(ShownDocuments, aSignatureIsBrokenOnlyOnRequest) {
  constexpr int kSaveAnyway = 1, kCancel = 2;
  PdfText text;
  // The value with a /ByteRange is what makes this a signed file. It sits in a kid of the field,
  // so it has to be looked for down the field tree.
  text.add("<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [<< /Kids [<< /V << /ByteRange [] >> >>] >>] >> >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 7 /MediaBox [0 0 100 100] >>");  // has to be repaired
  text.add("<< /Type /Page /Parent 2 0 R >>");
  const SavedFile file;
  viewer::writeWholeFile(file.path(), text.file(1));
  const HVDoc document = viewer::openShown(file.path());
  viewer::takeAlertLog();
  viewer::runIdleWork();
  EXPECT_FALSE(viewer::shownOf(document).isModified()) << "mending it is no change of the person's";
  // Cancelling comes first, as it is checked against the original bytes, which saving then
  // replaces.
  for (const int answer : {kCancel, kSaveAnyway}) {
    viewer::answerNextAlert(answer);
    EXPECT_EQ(viewer::saveShown(document), answer == kSaveAnyway);
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
    EXPECT_EQ(viewer::readWholeFile(file.path()) == text.file(1), answer == kCancel);
  }
  viewer::closeShown(document);
}
