/*
 * Checks the copies made of a document under review: archive, offline and published ones.
 * documentOfReview() supplies a small PDF with review scripts, an ID and one comment, and Written
 * reads a result back through qpdf, so the plugin's output is not judged by its own reader. The
 * open document must keep its identity and stay unmodified while copies are made, and a failed or
 * refused copy must leave existing files alone. The last test spans two sessions of the same
 * person, so what the second finds must have been stored by the first.
 */
#include <filesystem>
#include <qpdf/Buffer.hh>
#include <qpdf/QPDFNameTreeObjectHelper.hh>
#include <qpdf/QPDFWriter.hh>

#include "host/api/HavrSupport.h"
#include "host/core/files/Files.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocIdentity.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "tests/support/Cast.h"
#include "tests/support/QueuedAnswers.h"

namespace {

namespace fs = std::filesystem;
using viewer::answerNextAlert;
using viewer::answerNextFileDialog;
using Texts = std::vector<std::string>;

// Objects are numbered from 1 in the order they are added, and the references rely on it: 2 is the
// page tree, 3 the page, 4 the comment, 5 the script. Adding one in between shifts them all. The
// script names stand in sorted order, as a PDF name tree requires.
std::string documentOfReview(const std::string& joiningScript = "") {
  PdfText text;
  text.add(
      "<< /Type /Catalog /Pages 2 0 R /Names << /JavaScript << /Names [(author) 5 0 R "
      "(com.tovra.havrela.SharedReview.Register) << /S /JavaScript /JS (" +
      joiningScript +
      ") >> "
      "(com.tovra.havrela.SharedReview.VersionCheck) 5 0 R] >> >> >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R] >>");
  text.add("<< /Type /Annot /Subtype /Square /Rect [50 50 90 90] /T (Olga) /NM (o) /Contents (old) >>");
  text.add("<< /S /JavaScript /JS (1) >>");
  // The two halves of the ID differ, so a test can tell the permanent part (byte 1) from the
  // instance part (byte 2).
  return text.file(1, "/ID [<01> <02>]");
}

// A file as another program reads it.
struct Written {
  // qpdf throws if the file is missing or the password does not fit, so a copy that was not
  // written fails the test here.
  explicit Written(const std::string& path, const char* password = nullptr) {
    QPDF file;
    file.processFile(path.c_str(), password);
    permanentID = file.getTrailer().getKey("/ID").getArrayItem(0).getStringValue();
    instanceID = file.getTrailer().getKey("/ID").getArrayItem(1).getStringValue();
    for (const auto& [name, script] :
         QPDFNameTreeObjectHelper(file.getRoot().getKey("/Names").getKey("/JavaScript"), file))
      scripts.push_back(name);
    // Looks at the first page only. Annotations without /Contents, such as pop-ups, are passed
    // over, so the texts can be compared as a plain list in page order.
    for (QPDFObjectHandle comment : QPDFObjectHandle(file.getAllPages()[0]).getKey("/Annots").getArrayAsVector())
      if (comment.hasKey("/Contents")) comments.push_back(comment.getKey("/Contents").getUTF8Value());
  }
  std::string permanentID, instanceID;
  Texts scripts, comments;
};

// HOME must be set, since a std::string cannot be made from a null pointer.
std::string inHome(const std::string& name) { return std::string(getenv("HOME")) + "/" + name; }

class ReviewCopiesTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    // The answer is stored ahead, so that the tests of this fixture need not deal with the alert
    // of that name.
    HavrView::storeAlertAnswer("Marqel:SaveArchiveCopy", 1);
  }
};

TEST_F(ReviewCopiesTest, copiesOfAProtectedDocumentOpenWithItsPassword) {
  const std::string plain = documentOfReview();
  QPDF file;
  // qpdf reads from this buffer without copying it, so plain has to live as long as file.
  file.processMemoryFile("plain", plain.data(), plain.size());
  QPDFWriter writer(file, inHome("protected.pdf").c_str());
  writer.setR4EncryptionParametersInsecure("key", "key", true, true, true, true, true, true, qpdf_r3p_full, true, true);
  writer.write();
  for (int i = 0; i < 2; i++) viewer::answerNextPassword("key");
  openCopyOf(inHome("protected.pdf"));

  // Both commands must write a copy that the same password opens, with the comment in it.
  for (const auto saveCopy : {&HVDocSharedReviewDoSaveAnArchiveCopy, &CollabSaveAndWorkOffline}) {
    answerNextFileDialog({inHome("copy.pdf")});
    saveCopy(document);
    EXPECT_EQ(Written(inHome("copy.pdf"), "key").comments, Texts{"old"});
    // Otherwise the second command could pass on the copy that the first one left.
    fs::remove(inHome("copy.pdf"));
  }
}

TEST_F(ReviewCopiesTest, aFailedArchiveLeavesNoFileAndDestroysNone) {
  openBytes(documentOfReview());
  viewer::writeWholeFile(inHome("archive.pdf"), "the former one");
  using Open = HavrSupport::FunctionOf<PDModel::openDocument>;
  // Static, because the lambda below has to become a plain function pointer and therefore cannot
  // capture a local variable.
  static std::string draft;
  // Stands in for the opening of a document: it notes which file was to be opened and then fails
  // as if memory had run out.
  Open* const failing = [](HSPath path, HSFileSystem fileSystem, auto...) -> PDDoc {
    draft = CHSPathName(path, fileSystem).platformPath();
    raiseHostError(kErrorNoMemory);
  };
  HavrSupport::replace<PDModel::openDocument>(gPDModelHFT, failing, nullptr);
  answerNextFileDialog({inHome("archive.pdf")});
  EXPECT_FALSE(guarded([&] { HVDocSharedReviewDoSaveAnArchiveCopy(document); }));
  EXPECT_EQ(Core::errorCode(), kErrorNoMemory);
  // The replacement acts on the shared function table, so it must go before another test opens a
  // document. guarded() catches the error, so this line is reached.
  HavrSupport::withdraw<PDModel::openDocument>(gPDModelHFT, failing);
  EXPECT_EQ(viewer::readWholeFile(inHome("archive.pdf")), "the former one");
  // An empty draft means that the replacement was never called, which must fail the test as well.
  EXPECT_FALSE(draft.empty() || fs::exists(draft));
}

TEST_F(ReviewCopiesTest, noCopyTakesThePlaceOfAReviewsDocumentOrChangesTheOpenOne) {
  openBytes(documentOfReview());
  const std::string taken = inHome("taken.pdf");
  viewer::writeWholeFile(taken, documentOfReview());
  const HVDoc other = viewer::openShown(taken);
  CWorkflowMgr::get()
      .addInfoForDoc(HavrView::modelDocumentOf(other), false)
      ->setWorkflowType(CWorkflowInfo::kEmailReview);
  // Closed again, so the conflict has to be found through the review's record and not through an
  // open document.
  HavrView::closeDocument(other, true);
  // Two choices are queued with one alert answer each: a file that belongs to another review, then
  // a folder that does not exist. Each must be refused, hence two alerts.
  for (const std::string& choice : {taken, std::string("/no/such/folder.pdf")})
    answerNextFileDialog({choice}), answerNextAlert(1);
  CollabSaveAndWorkOffline(document);
  const Texts alerts = viewer::takeAlertLog();
  ASSERT_EQ(alerts.size(), 2u);
  EXPECT_EQ(alerts[0], "The document selected is already part of a different review");
  EXPECT_EQ(viewer::readWholeFile(taken), documentOfReview());

  CollabPublish(model, CHSPathName::fromPlatformPath(inHome("published.pdf")));
  EXPECT_NE(viewer::readWholeFile(inHome("published.pdf")).find("/Linearized"), std::string::npos);
  // Publishing writes a linearized copy under another name. The open document keeps both parts of
  // its ID, bytes 1 and 2, and is not marked as changed.
  EXPECT_EQ(DocIdentity::of(model).permanentID + DocIdentity::of(model).instanceID, "\1\2");
  EXPECT_FALSE(isModified());
}

using ArchiveRoadTest = Cast;

TEST_F(ArchiveRoadTest, archiveThenSaveAsThenRestart) {
  const auto facts = [] {
    const CWorkflowInfo* const review = CWorkflowMgr::get().findInfoForDocID("plan");
    return !review
               ? "none"
               : review->getCommentSourceURL().utf8() + " " + review->getInvitees().utf8() + " " +
                     std::to_string(review->getSentDate()->year) + " " + std::to_string(review->getDeadDate()->year);
  };
  const std::string source = "file://" + commonFolder().string() + "/";
  as("Ann", [&] {
    HavrView::setIdentityText(kEmail, CHSText("ann@example.org").get());
    viewer::writeWholeFile(inHome("Plan_Review.pdf"), documentOfReview());
    document = viewer::openShown(inHome("Plan_Review.pdf"));
    model = HavrView::modelDocumentOf(document);
    // Script months count from 0, so both dates are 1 June. That is far from the turn of the year,
    // and no time zone can change the years compared later.
    viewer::runTrustedScript(
        viewer::TrustedEvent::kConsole, model,
        "Collab.registerReview({doc: this, initiator: {}, ui: false, id: 'plan', source: '" + source +
            "', "
            "invitees: 'bob@example.org', sentDate: new Date(2020, 5, 1), deadDate: new Date(2036, 5, 1)});"
            "this.addAnnot({type: 'Square', page: 0, rect: [100, 600, 200, 700], contents: 'mine'});",
        "");
    ASSERT_TRUE(gCHVCollabMgr->isSharedReview(document));
    settle();

    choose({"File", "Save as Archive Copy*"});
    ASSERT_TRUE(waitFor([&] { return shows("Plan_Archive.pdf"); }));
    takePicture("archive-dialog");
    // Selects the proposed name, so that the full path typed next replaces it.
    press("ctrl+a");
    type(inHome("Plan_Archive.pdf") + "\n");
    ASSERT_TRUE(waitFor([&] { return shows("Do not show this message again"); }));
    takePicture("archive-saved");
    click("OK");
    const Written archive(inHome("Plan_Archive.pdf"));
    // Of the three scripts only the author's own may survive: the two that tie the file to the
    // review are taken out of an archive.
    EXPECT_EQ(archive.scripts, Texts{"author"});
    EXPECT_EQ(archive.comments, (Texts{"old", "mine"}));
    // The archive gets an ID of its own, 16 bytes for each part, while the open document keeps its
    // single byte.
    EXPECT_EQ(archive.permanentID.size(), 16u);
    EXPECT_EQ(archive.instanceID.size(), 16u);
    EXPECT_EQ(DocIdentity::of(model).permanentID, "\1");

    answerNextFileDialog({inHome("Renamed.pdf")});
    choose({"File", "Save As*"});
    // Save As, unlike the archive, keeps all three scripts: the renamed file is still the review's
    // document, and the record must follow it to the new path.
    EXPECT_EQ(Written(inHome("Renamed.pdf")).scripts.size(), 3u);

    press("ctrl+comma");
    click("Reviewing");
    press("alt+d");
    press("Home");
    click("Automatically Open Toolbars for Reviews");
    press("alt+f");
    type("12");
    click("OK");
  });
  // The program has to end here, so that the second session can know the review and the
  // preferences from storage alone.
  quits("Ann");
  as("Ann", [&] {
    ASSERT_EQ(facts(), source + " bob@example.org 2020 2036");
    EXPECT_EQ(CWorkflowMgr::get().findInfoForDocID("plan")->getLocalPath().platformPath(), inHome("Renamed.pdf"));
    open({{}});
    press("ctrl+comma");
    click("Reviewing");
    EXPECT_EQ(textOf(item("olbl")), "Every 2 minutes when the document is open");
    EXPECT_EQ(textOf(item("mxps")), "12");
    EXPECT_FALSE(gCHVPrefMgr->getPref("openToolbarsForReviews").toHSBool());
  });
}

}  // namespace
