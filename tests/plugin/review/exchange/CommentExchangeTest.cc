/*
 * Takes comments from one document to another by FDF or PDF: exporting, importing, refreshing one
 * author's notes, opening an FDF that names its document, and mailing. The tests build their files
 * from note() and fdfWith(), write them into the fixture's folder and mostly read the outcome as a
 * string of subjects. Dialog answers are queued before the action that asks for them, and the
 * alert log shows whether the person was told once or not at all. Failing input must leave the
 * target as it was.
 */
#include <filesystem>

#include "host/core/Errors.h"
#include "host/script/DocumentScripts.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "tests/plugin/feeds/FeedText.h"
#include "tests/support/MailProgram.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/Review.h"

namespace {

using namespace viewer;
namespace fs = std::filesystem;

// Gives the inside of a dictionary without its brackets, which the caller adds. Name and subject
// are the same, so note("a") shows up as "a" in subjects(). The text is not escaped, so an
// unbalanced parenthesis in it would break the file.
std::string note(const std::string& subject, const std::string& more = "") {
  return "/Subtype /Text /F 4 /Rect [10 10 30 30] /NM (" + subject + ") /Subj (" + subject + ") " + more;
}

// Answers a file as other programs write it: without a table of places.
std::string fdfWith(const std::string& entries) {
  return "%FDF-1.2\n1 0 obj\n<< /FDF << " + entries + " >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n";
}
const std::string kOneNote = "/Annots [<< /Page 0 " + note("new") + " >>]";

class CommentExchangeTest : public WithPlugin {
 protected:
  void SetUp() override { fs::create_directories(folder_ + "/inbox"); }
  // Documents are closed before their files are deleted, and the log is emptied so that the next
  // test counts from zero.
  void TearDown() override {
    for (HVDoc document : shownDocuments()) closeShown(document);
    fs::remove_all(folder_);
    takeAlertLog();
  }

  // Overwrites a file of the same name, which lets a test write the same FDF anew with other
  // contents on each turn of a loop.
  std::string file(const std::string& name, const std::string& bytes) const {
    writeWholeFile(folder_ + "/" + name, bytes);
    return folder_ + "/" + name;
  }
  std::string emptyDocument(const std::string& name) const { return file(name, ShownComments::textOf({{}}).file(1)); }
  CHSPathName pathOf(const std::string& name) const { return CHSPathName::fromPlatformPath(folder_ + "/" + name); }

  // The context makes the given document the one the menu item works on. A failed ASSERT leaves
  // only this helper, not the calling test.
  static void choose(const char* item, HVDoc document, const std::string& path) {
    const DocumentContext context(document);
    answerNextFileDialog({path});
    ASSERT_TRUE(pressMenuItem(item));
  }
  static void exportTo(const std::string& path, HVDoc document) {
    choose("Marqel:ExportToGeneralFileMenu", document, path);
  }
  static void import(const std::string& path, HVDoc document) { choose("Marqel:ImportAnnotsFromFile", document, path); }
  static int32_t countOn(HVDoc document) {
    return PDModel::countAnnotations(CSmartPDPage(HavrView::modelDocumentOf(document), 0));
  }

  const std::string folder_ = temporaryPlatformPath("");
};

TEST_F(CommentExchangeTest, everyKindArrivesAsItLeftOnceAndOneUndoTakesItBack) {
  const Review sender, receiver;
  sender.write();
  // The filter is on during the export and cleared afterwards. Comments it holds back must still
  // be written, or the counts below would differ.
  gCPDAnnotFilter->filterAll(sender, nullptr);
  exportTo(folder_ + "/notes.fdf", sender.shown());
  gCPDAnnotFilter->clearRules(sender);
  // The file carries comments only, not the pages of the sender.
  EXPECT_EQ(readWholeFile(folder_ + "/notes.fdf").find("/Pages"), std::string::npos);

  import(folder_ + "/notes.fdf", receiver.shown());
  receiver.history().undo();
  EXPECT_TRUE(receiver.comments().empty());
  // The second round imports the same file again. The number must stay that of the sender, so
  // comments already present are not doubled.
  for (int round = 0; round < 2; ++round) {
    import(folder_ + "/notes.fdf", receiver.shown());
    CAgg::Vector sent = sender.records(), arrived = receiver.records();
    ASSERT_EQ(arrived.size(), sent.size());
    // Compares field by field. The sequence number and the keys that end in "MoxObj" are left out,
    // as they may differ between two documents.
    for (std::size_t i = 0; i < sent.size(); ++i)
      for (const auto& [key, value] : sent[i].toMap())
        if (key != "seqNum" && !key.utf8().ends_with("MoxObj")) {
          EXPECT_EQ(shown(arrived[i][key]), shown(value)) << shown(sent[i][type_K]) << " " << key.utf8();
        }
  }
  EXPECT_TRUE(receiver.pixels() == sender.pixels());
  EXPECT_EQ(takeAlertLog(), std::vector<std::string>());
}

TEST_F(CommentExchangeTest, aReplyToACommentWithoutANameStaysAReplyAlsoOutOfAnotherDocument) {
  // The first comment has no /NM, so the link of the reply cannot be carried over by name.
  const ShownComments source{{"/Subtype /Text /Rect [10 10 30 30] /Subj (first)", note("reply", "/IRT A1")}};
  exportTo(folder_ + "/notes.fdf", source.shown());
  // Imports once from the exported FDF and once straight from the source's PDF, since both ways
  // have to rebuild the link.
  for (const std::string& path : {folder_ + "/notes.fdf", shownOf(source.shown()).path()}) {
    const ShownComments target{{}};
    import(path, target.shown());
    ASSERT_EQ(target.subjects(0), "first reply ");
    EXPECT_EQ(gCPDAnnotFactory->getAnnotVectorForPage(target, 0).back()->getInReplyTo(), target.comment(0, 0));
  }
}

TEST_F(CommentExchangeTest, aBadFileGivesOneMessageAndChangesNothing) {
  const std::string whole = fdfWith(kOneNote);
  // No FDF at all, a file cut in half, /Annots that is no array, and a good note next to one on a
  // page the target lacks. The last shows that nothing is taken in halves unless the person
  // agrees.
  for (const std::string& bytes :
       {std::string("Dear Ann"), whole.substr(0, whole.size() / 2), fdfWith("/Annots 7"),
        fdfWith("/Annots [<< /Page 0 " + note("a") + " >> << /Page 1 " + note("b") + " >>]")}) {
    const ShownComments target{{}};
    import(file("bad.fdf", bytes), target.shown());
    EXPECT_EQ(takeAlertLog().size(), 1u) << bytes;
    EXPECT_FALSE(target.isModified()) << bytes;
  }
}

TEST_F(CommentExchangeTest, aDocumentThatForbidsItTakesNothing) {
  const ShownComments target{{note("own")}};
  // Denies importing and grants everything else, so a refusal can only come from that one
  // permission.
  PDModel::setPermissionFilter(
      target, [](PDDoc, int32_t, int32_t operation) { return operation == kPermImport ? kPermDenied : kPermGranted; });
  file("notes.fdf", fdfWith(kOneNote));
  EXPECT_FALSE(pressMenuItem("Marqel:ImportAnnotsFromFile"));
  // The function is called without the menu too: it has to check the permission itself and reports
  // the refusal as a negative error code.
  EXPECT_EQ(CollabRefreshFDFNotes(target, {}, pathOf("notes.fdf")), -PDModel::kErrorImportForbidden);
  EXPECT_FALSE(target.isModified());
}

TEST_F(CommentExchangeTest, anOpenedFileFindsItsDocumentUnaskedOnlyInItsOwnFolder) {
  emptyDocument("inbox/plan.pdf");
  emptyDocument("secret.pdf");
  const auto open = [&](const std::string& name) {
    HVDoc document;
    shielded([&] { document = openShown(file("inbox/notes.fdf", fdfWith(kOneNote + " /F " + name))); });
    return document;
  };
  // Only the last part of the name counts: the folder in the second one is ignored, and plan.pdf
  // is taken from beside the FDF. The third writes the name as a file specification dictionary.
  for (const char* name : {"(plan.pdf)", "(/home/somebody/else/plan.pdf)", "<< /F (plan.pdf) >>"}) {
    const HVDoc document = open(name);
    ASSERT_TRUE(document) << name;
    EXPECT_EQ(shownOf(document).path(), folder_ + "/inbox/plan.pdf");
    EXPECT_EQ(countOn(document), 1);
    closeShown(document);
  }
  EXPECT_TRUE(takeAlertLog().empty());

  // None of these may be opened unasked: a file in the parent folder, a device that never ends,
  // the FDF itself, a web address, and no name at all.
  for (const char* name : {"(../secret.pdf)", "(/dev/zero)", "(notes.fdf)", "(http://127.0.0.1:1/plan.pdf)", "null"}) {
    EXPECT_FALSE(open(name)) << name;
    EXPECT_EQ(takeAlertLog().size(), 1u) << name;
    EXPECT_TRUE(shownDocuments().empty()) << name;
  }
  answerNextAlert(3);  // Look for It
  // The same file that was refused above is accepted here, because now the person has chosen it.
  answerNextFileDialog({folder_ + "/secret.pdf"});
  EXPECT_EQ(countOn(open("(gone.pdf)")), 1);
}

TEST_F(CommentExchangeTest, itsScriptsRunOnTheDocumentWithoutRights) {
  runScriptsOfOpenedDocuments();
  emptyDocument("plan.pdf");
  const FDFDocument fdf = FDFCreate();
  const HSAtom key = Core::atomFromText("AfterPermsReady");
  FDFSetFile(fdf, "plan.pdf");
  for (const char* subject : {"é", "second", "withdrawn"})
    FDFAddJavaScript(fdf, key, "this.addAnnot({type: 'Text', subject: '" + std::string(subject) + "'})");
  // Three scripts were added under one key, and one call takes away one of them, so two are left
  // to run.
  FDFRemoveJavaScript(fdf, key);
  FDFSaveToFile(fdf, pathOf("invitation.fdf"));

  const auto commentsAfterOpening = [&] {
    const PDDoc document = HavrView::modelDocumentOf(openShown(folder_ + "/invitation.fdf"));
    return gCPDAnnotFactory->getAnnotVectorForPage(document, 0);
  };
  const auto made = commentsAfterOpening();
  ASSERT_EQ(made.size(), 2u);
  EXPECT_EQ(made[0]->getParamAsText(subject_K).utf8(), "é");
  EXPECT_EQ(made[0]->getParamAsText(author_K).utf8(), "") << "it has signed with the person's name";
  EXPECT_TRUE(takeAlertLog().empty());

  // By now there are comments that the scripts could delete.
  for (const auto& [answer, count] : {std::pair{2, 2u}, std::pair{1, 4u}}) {
    // Answer 2 keeps the scripts from running, so the two comments stay as they are. Answer 1 lets
    // both run again: 2 + 2 = 4.
    answerNextAlert(answer);
    EXPECT_EQ(commentsAfterOpening().size(), count);
    EXPECT_EQ(takeAlertLog().size(), 1u);
  }
}

TEST_F(CommentExchangeTest, onlyOnesOwnCommentsPassWhereThatIsAsked) {
  const ShownComments probe{{}};
  const std::string own = "/T (" + CHVActionHandler::getUserName(probe).utf8() + ")";
  // A note without an author does not count as one's own, so one of the three passes, both when
  // exporting and when importing.
  const ShownComments source{{note("mine", own), note("hers", "/T (Ann)"), note("nobody's")}}, target{{}};
  EXPECT_EQ(MarqelExportNotes(source, {.ownOnly = true}).count, 1);
  EXPECT_EQ(CollabImportMoxDocNotes(target, MarqelExportNotes(source).fdf, {.ownOnly = true}), 1);
  EXPECT_EQ(target.subjects(0), "mine ");
}

TEST_F(CommentExchangeTest, aCommentThatIsNamedAsAPopUpDoesNotGoAlong) {
  const ShownComments source{{note("chosen"), note("private")}}, target{{}};
  const auto dictionary = [&](int index) { return PDModel::annotationObject(source.comment(0, index)->getAnnot()); };
  // The chosen note now names the private one as its pop-up. An export that followed this entry
  // blindly would give away a comment nobody selected.
  Mox::putEntry(dictionary(0), Popup_K, dictionary(1));
  CollabImportMoxDocNotes(target, MarqelExportNotes(std::vector{source.comment(0, 0)}).fdf);
  EXPECT_EQ(target.subjects(0), "chosen ");
}

TEST_F(CommentExchangeTest, aFileThatCannotBeReadOrWrittenCostsNoComment) {
  const ShownComments document{{note("old", "/T (Ann)"), note("other", "/T (Bob)")}};
  for (int index : {0, 1}) document.comment(0, index)->setWasAdded(true);
  EXPECT_LT(ExportNotesTo(MarqelExportNotes(document), pathOf("nowhere/notes.fdf")), 0);
  // The file has to be read before Ann's comments are removed. Otherwise a missing file would cost
  // her "old".
  EXPECT_LT(CollabRefreshFDFNotes(document, "Ann", pathOf("missing.fdf")), 0);
  EXPECT_EQ(document.subjects(0), "old other ");

  file("ann.fdf", fdfWith(kOneNote));
  // Ann's "old" gives way to the note in the file, while Bob's "other" is not touched.
  EXPECT_EQ(CollabRefreshFDFNotes(document, "Ann", pathOf("ann.fdf")), 1);
  EXPECT_EQ(document.subjects(0), "other new ");
}

TEST_F(CommentExchangeTest, aMailedFileIsWholeAndKeepsItsName) {
  const MailProgram program;
  const ShownComments source{{note("first")}}, target{{}};
  const ExportedNotes notes = MarqelExportNotes(source);
  // A message of 65537 characters is refused with an error, and the mail program must not have
  // been started by then.
  EXPECT_FALSE(guarded([&] { FDFMailTo(notes.fdf, {.message = std::string(65537, 'x')}); }));
  EXPECT_FALSE(program.wasCalled());

  FDFMailTo(notes.fdf, {.attachmentName = "../plan.fdf", .to = "ann@x.org"});
  const MailProgram::Call call = program.call();
  EXPECT_TRUE(call.arguments[2].ends_with("/plan.fdf"));
  import(file("arrived.fdf", call.attachment), target.shown());
  EXPECT_EQ(target.subjects(0), "first ");
}

}  // namespace
