#include "host/core/Errors.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/support/MailProgram.h"
#include "tests/support/SideBySide.h"
#include "tests/support/TimeZone.h"

namespace {

using namespace viewer;
using Info = CWorkflowInfo;

struct Listener : CWorkflowMgr::CWorkflowMgrObserver {
  Listener() { records().addObserver(this); }
  ~Listener() override { records().removeObserver(this); }
  void didChange() override { heard += "changed "; }
  void willRemove(Info* info) override { heard += "-" + info->getDocName().utf8() + " "; }
  void didAdd(Info* info) override { heard += "+" + info->getDocName().utf8() + " "; }
  std::string take() { return std::exchange(heard, ""); }
  std::string heard;
};

std::string fdfWith(const std::string& entries) {
  return "%FDF-1.2\n1 0 obj\n<< /FDF << " + entries + " >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n";
}
const std::string kNote = "/Subtype /Text /F 4 /Rect [10 10 30 30] /T (Zo\\353) /NM (n1)";
const std::string kOneNote = "/Annots [<< /Page 0 " + kNote + " >>]";

class CWorkflowMgrTest : public WithPlugin {
 protected:
  const ReviewFolder folder;
};

TEST_F(CWorkflowMgrTest, aCopyLeadsToItsReviewOnlyLoosely) {
  const HVDoc master = folder.open("master.pdf");
  Info* const review = folder.begin(master);
  review->addProxy(DocIdentity{.permanentID = "X", .instanceID = "1x"});
  review->addProxy(DocIdentity{.permanentID = "Y", .instanceID = "1y"});
  const struct {
    const char *name, *identifiers;
    bool isFound;
  } copies[] = {{"copy.pdf", "(P) (2)", true},
                {"first.pdf", "(X) (3)", true},
                {"second.pdf", "(Y) (4)", true},
                {"other.pdf", "(Z) (5)", false}};
  for (const auto& [name, identifiers, isFound] : copies) {
    const PDDoc copy = modelOf(folder.open(name, folder.pdf(identifiers)));
    EXPECT_EQ(records().findInfoForDoc(copy), nullptr) << name;
    EXPECT_EQ(records().findInfoForDoc(copy, CWorkflowMgr::kLoose), isFound ? review : nullptr) << name;
  }
  EXPECT_EQ(review->getProxy().permanentID, "X");
  EXPECT_EQ(records().findInfoForDocID(""), nullptr);

  // Another document takes the master's place.
  closeShown(master);
  const HVDoc stranger = folder.open("master.pdf", folder.pdf("(Q) (6)"));
  EXPECT_EQ(records().findInfoForDoc(modelOf(stranger)), nullptr);
  const Info* const fresh = folder.begin(stranger);
  EXPECT_EQ(records().findInfoForDoc(modelOf(stranger)), fresh);
  EXPECT_TRUE(fresh->getProxy().permanentID.empty());
}

TEST_F(CWorkflowMgrTest, theRecordFollowsSaveAsButNotACopyNorAFailure) {
  const HVDoc view = folder.open("a.pdf");
  Info* const review = folder.begin(view);
  const HSTimeRec deadline = miTimeGetTime(1'800'000'000);
  review->setInvitees("Zoë <z@example.org>");
  review->setDeadDate(deadline);
  review->addProxy(DocIdentity{.permanentID = "X"});
  const std::string firstID = review->getDocID();
  Listener listener;

  CPDDoc(modelOf(view)).save(folder.pathName("copy.pdf"), kSaveFull | kSaveCopy);
  EXPECT_FALSE(shielded([&] { CPDDoc(modelOf(view)).save(folder.pathName("missing/b.pdf"), kSaveFull); }));
  EXPECT_EQ(listener.take(), "");
  EXPECT_EQ(records().findInfoForDocID(firstID), review);

  CPDDoc(modelOf(view)).save(folder.pathName("b.pdf"), kSaveFull);
  EXPECT_EQ(listener.take(), "changed ");
  EXPECT_EQ(records().findInfoForDoc(modelOf(view)), review);
  EXPECT_EQ(records().findInfoForDocID(firstID), nullptr);
  EXPECT_EQ(review->getProxy().permanentID, "X");

  const CDocDataStoreTemp nextRun("Collab", "Workflows");
  const HSCabinet stored = nextRun.findDoc(DocIdentity{.docID = CollabDocIDFromPathName(folder.pathName("b.pdf"))});
  ASSERT_TRUE(stored);
  EXPECT_EQ(Info(stored).getLocalPath().platformPath(), folder.path("b.pdf"));
  EXPECT_EQ(Info(stored).getInvitees().utf8(), "z@example.org");
  EXPECT_EQ(getHTTPDateString(Info(stored).getDeadDate().value()), getHTTPDateString(deadline));
}

// Else the drafts of who has travelled count as comments from before the review, and are published unasked.
TEST_F(CWorkflowMgrTest, datesKeepTheirMomentOnAJourney) {
  Info* const review = folder.begin(folder.open("a.pdf"));
  constexpr std::time_t kSent = 1'719'814'500;
  {
    const TimeZone home(kBerlin);
    review->setSentDate(miTimeGetTime(kSent));
  }
  const TimeZone abroad(kKathmandu);
  EXPECT_EQ(miTimeSeconds(review->getSentDate().value()), kSent);
}

TEST_F(CWorkflowMgrTest, aFileThatHasNotJoinedNeitherMovesNorEndsASharedReview) {
  const HVDoc view = folder.open("a.pdf");
  folder.begin(view, Info::kSharedReview)->setDocID("review-1");
  closeShown(view);

  const HVDoc archive = folder.open("archive.pdf");
  CPDDoc(modelOf(archive)).save(folder.pathName("edited archive.pdf"), kSaveFull);
  CPDDoc(modelOf(archive)).setFlags(kDocTemporary);
  closeShown(archive);
  const Info* const review = records().findInfoForDocID("review-1");
  ASSERT_TRUE(review);
  EXPECT_EQ(review->getLocalPath().platformPath(), folder.path("a.pdf"));
}

TEST_F(CWorkflowMgrTest, aSharedReviewKeepsItsIDAndNoPassword) {
  const HVDoc view = folder.open("a.pdf");
  Info* const review = folder.begin(view, Info::kSharedReview);
  review->setDocID("review-1");
  review->setCommentSourceURL("https://ann:secret@dav.example.org/comments/");
  review->setCommentDestinationURL("https://ann:secret@dav.example.org/comments/ann.xml");
  CPDDoc(modelOf(view)).save(folder.pathName("b.pdf"), kSaveFull);
  EXPECT_EQ(records().findInfoForDocID("review-1"), review);
  EXPECT_EQ(review->getDocName().utf8(), "b.pdf");
  EXPECT_EQ(review->getCommentServer().utf8(), "dav.example.org");
  EXPECT_TRUE(review->isCommentSourceURL("https://bo:other@dav.example.org/comments/"));
  EXPECT_EQ(review->getCommentDestinationURL().utf8(), "https://dav.example.org/comments/ann.xml");
}

TEST_F(CWorkflowMgrTest, aClosedDocumentLeavesItsLastValuesAndAPassingOneNothing) {
  const HVDoc view = folder.open(
      "a.pdf", folder.pdf("(P) (1)", {kNote, kNote + " /NM (n2)", "/Subtype /Text /Rect [0 0 9 9] /T (0)"}));
  const std::string title(3000, 't');
  CPDDoc(modelOf(view)).setInfo("Title", title);
  Info* const review = folder.begin(view);
  closeShown(view);
  EXPECT_FALSE(review->getPDDoc());
  EXPECT_EQ(review->getTitle().utf8(), title);
  EXPECT_EQ(review->getCommentState(), CAgg(CAgg::Map{{"Zoë", 2}, {"0", 1}}));
  const HVDoc again = review->openForCollab(false);
  EXPECT_EQ(review->getPDDoc(), modelOf(again));

  const std::string id = review->getDocID();
  PDModel::setDocumentFlags(modelOf(again), kDocTemporary);
  closeShown(again);
  EXPECT_EQ(records().findInfoForDocID(id), nullptr);
}

TEST_F(CWorkflowMgrTest, aReceivedCopyInAMailProgramsFolderIsForgottenUnlessItIsSavedElsewhere) {
  const std::string mailed = ".cache/evolution/tmp/evolution-1/a.pdf";
  std::filesystem::create_directories(std::filesystem::path(folder.path(mailed)).parent_path());
  for (const auto type : {Info::kEmailReview, Info::kApproval, Info::kSharedReview}) {
    HVDoc view = folder.open(mailed);
    std::string id = folder.begin(view, type, Info::kReceived)->getDocID();
    closeShown(view);
    EXPECT_FALSE(records().findInfoForDocID(id)) << "opened from the mail again, it can be answered";

    view = folder.open(mailed);
    const std::string bytes = viewer::readWholeFile(folder.path(mailed));
    Info* const review = folder.begin(view, type, Info::kReceived);
    PDModel::setDocumentFlags(modelOf(view), kDocNeedsSave);
    const std::string kept = folder.path("kept " + std::to_string(type) + ".pdf");
    viewer::answerNextFileDialog({kept});
    EXPECT_TRUE(viewer::saveShown(view));
    EXPECT_EQ(viewer::readWholeFile(folder.path(mailed)), bytes) << "Save is Save As";
    id = review->getDocID();
    closeShown(view);
    ASSERT_EQ(records().findInfoForDocID(id), review);
    EXPECT_EQ(review->getLocalPath().platformPath(), kept);
  }
}

TEST_F(CWorkflowMgrTest, eachFileOfAReviewHasItsOwnDraftsAlsoAfterAnEarlierVersion) {
  const HVDoc first = folder.open("a.pdf"), second = folder.open("b.pdf", ReviewFolder::pdf("(P) (2)"));
  Info* const review = folder.begin(first, Info::kSharedReview);
  HSExtra::putText(review->getCab(), "drafts", CHSText("old").release());
  EXPECT_EQ(review->getUnsent(modelOf(first)).drafts, "old");
  review->setUnsent(modelOf(first), {.drafts = "first"});
  review->setUnsent(modelOf(second), {.drafts = "second", .deletions = "gone"});
  review->setUnsent(modelOf(first), {});
  EXPECT_EQ(review->getUnsent(modelOf(first)), Info::Unsent());
  const Info::Unsent ofSecond{.drafts = "second", .deletions = "gone"};
  EXPECT_EQ(review->getUnsent(modelOf(second)), ofSecond);

  closeShown(first);
  const HVDoc inItsPlace = folder.open("a.pdf", ReviewFolder::pdf("(P) (2)"));
  EXPECT_EQ(review->getUnsent(modelOf(inItsPlace)), ofSecond) << "a file was moved or copied there";
  review->setUnsent(modelOf(inItsPlace), {});
  EXPECT_EQ(review->getUnsent(modelOf(inItsPlace)), Info::Unsent());
  EXPECT_EQ(review->getUnsent(modelOf(second)), ofSecond);
}

TEST_F(CWorkflowMgrTest, namesComeFromPathOrAddress) {
  const struct {
    int type;
    const char *url, *name;
  } cases[] = {{-1, "http://host/a/My%20Doc.pdf?v=2", "My Doc.pdf"},
               {Info::kSharedReview, "http://host/a/", "http://host/a/"},
               {Info::kApproval, "http://host/a.pdf", ""},
               {Info::kEmailReview, "http://host/a.pdf", ""}};
  for (const auto& [type, url, name] : cases) {
    const HSCabinetOwner record(HSExtra::newCabinet());
    HSExtra::putInteger(record.get(), "workflow_type", type);
    HSCabPutString(record.get(), "remoteURL", url);
    EXPECT_EQ(Info(record.get()).getDocName().utf8(), name) << type;
  }
}

TEST_F(CWorkflowMgrTest, whatAnotherViewerDoesKeepsTheObjectsOfRecordsThatStay) {
  const HVDoc view = folder.open("stays.pdf");
  Info* const stays = folder.begin(view);
  stays->setInvitees("ours@example.org");
  stays->addProxy(DocIdentity{.permanentID = "X"});
  Info* const goes = folder.begin(folder.open("goes.pdf", folder.pdf("(G) (3)")));
  sideBySide(1, [&](int) {
    records().removeInfo(goes);
    folder.begin(folder.open("comes.pdf", folder.pdf("(C) (2)")));
    stays->setInvitees("theirs@example.org");
    stays->addProxy(DocIdentity{.permanentID = "Y"});
    return true;
  });
  stays->setCCed("ours@example.org");
  EXPECT_EQ(records().findInfoForDocID(goes->getDocID()), nullptr);
  Listener listener;
  records().reload();
  EXPECT_EQ(listener.take(), "-goes.pdf +comes.pdf changed ");
  EXPECT_EQ(records().findInfoForDoc(modelOf(view)), stays);
  EXPECT_EQ(stays->getPDDoc(), modelOf(view));
  EXPECT_EQ(stays->getInvitees().utf8(), "theirs@example.org");
  EXPECT_EQ(stays->getCCed().utf8(), "ours@example.org");
  EXPECT_EQ(records().findInfoForDoc(modelOf(folder.open("y.pdf", folder.pdf("(Y) (4)"))), CWorkflowMgr::kLoose),
            stays);
}

TEST_F(CWorkflowMgrTest, aRemovedFolderReleasesItsReviewsInOneChange) {
  Info* const review = folder.begin(folder.open("a.pdf"));
  review->setFolder("Später");
  Listener listener;
  for (const char* name : {"Später", "Now", "Später"}) records().addWorkflowFolder("urn://a/b", name);
  EXPECT_EQ(listener.take(), "changed changed ");
  records().removeWorkflowFolder("urn://a/b", "Später");
  EXPECT_EQ(listener.take(), "changed ");
  EXPECT_TRUE(review->getFolder().isEmpty());
  EXPECT_EQ(records().getWorkflowFolders("urn://a/b"), std::vector<CHSText>{"Now"});
  EXPECT_TRUE(records().getWorkflowFolders("urn://a").empty());
}

TEST_F(CWorkflowMgrTest, aMissingDocumentIsLookedForUntilOneIsFree) {
  const HVDoc view = folder.open("a.pdf");
  Info* const review = folder.begin(view);
  closeShown(view);
  std::filesystem::rename(folder.path("a.pdf"), folder.path("moved.pdf"));
  const HVDoc taken = folder.open("taken.pdf", folder.pdf("(T) (2)"));
  folder.begin(taken);
  EXPECT_FALSE(review->openForCollab(false));

  answerNextAlert(1);
  for (const std::string& chosen :
       {folder.write("junk.pdf", "junk"), folder.path("taken.pdf"), folder.path("moved.pdf")})
    answerNextFileDialog({chosen});
  const HVDoc found = review->openForCollab(true);
  EXPECT_EQ(takeAlertLog().size(), 3u);
  EXPECT_TRUE(HavrView::documentIsLive(taken));
  EXPECT_EQ(records().findInfoForDoc(modelOf(found)), review);
  EXPECT_EQ(review->getDocName().utf8(), "moved.pdf");
}

TEST_F(CWorkflowMgrTest, aNameOutOfAnAddressIsOnlyTheNameOfTheAttachment) {
  const HVDoc view = folder.open("a.pdf");
  Info* const review = folder.begin(view, Info::kSharedReview, Info::kReceived);
  review->setOriginalDoc();
  EXPECT_FALSE(review->returnToInitiator("s", "m"));
  review->setInitiator("bo@example.org");
  HSExtra::removeEntry(review->getCab(), "localPathName");
  for (const auto& [written, name] : {std::pair{"..%2F..%2Fx%0A.pdf", "x_.pdf"}, {"a%2F..", "document.pdf"}}) {
    HSCabPutString(review->getCab(), "remoteURL", std::string("http://host/") + written);
    const MailProgram mail;
    ASSERT_TRUE(review->returnToInitiator("s", "m"));
    EXPECT_EQ(std::filesystem::path(mail.call().arguments.at(2)).filename(), name);
  }
  EXPECT_TRUE(review->isOriginalDoc());
}

// --- Files of comments -------------------------------------------------------------------------------

TEST_F(CWorkflowMgrTest, commentsFindTheirReviewAndUndoTakesTheDateBack) {
  const HVDoc closed = folder.open("master.pdf");
  const Info* const review = folder.begin(closed);
  closeShown(closed);
  const HVDoc view = openShown(folder.write("notes.fdf", fdfWith("/F (elsewhere.pdf) /ID [(P) (9)] " + kOneNote)));
  ASSERT_EQ(review->getPDDoc(), modelOf(view));
  EXPECT_EQ(review->getCommentState(), CAgg(CAgg::Map{{"Zoë", 1}}));
  EXPECT_TRUE(review->getRespondedDate());
  UndoHistory::of(view).undo();
  EXPECT_TRUE(review->getCommentState().isCollectionTypeEmpty());
  EXPECT_FALSE(review->getRespondedDate());
  UndoHistory::of(view).redo();
  EXPECT_TRUE(review->getRespondedDate());

  const std::string later = folder.write(
      "later.fdf",
      fdfWith("/F (elsewhere.pdf) /ID [(P) (9)] /Annots [<< /Page 0 /Subtype /Square /F 4 /Rect [50 50 70 70] "
              "/T (Ann) /NM (n2) /M (D:20260102) >>]"));
  for (int time = 0; time < 2; time++) openShown(later);
  UndoHistory::of(view).undo();
  EXPECT_EQ(review->getCommentState(), CAgg(CAgg::Map{{"Zoë", 1}})) << "the second time has changed nothing";

  const CHSPathName onServer =
      CHSPathName::fromPlatformPath(folder.write("web.fdf", fdfWith("/F (http://host/a.pdf) /ID [(P) (9)]")));
  EXPECT_EQ(records().findInfoForFDF(FDFOpen(onServer)), nullptr);

  closeShown(view);
  std::filesystem::remove(folder.path("master.pdf"));
  takeAlertLog();
  answerNextAlert(2);
  EXPECT_FALSE(shielded([&] { openShown(folder.path("notes.fdf")); }));
  EXPECT_TRUE(takeAlertLog().back().starts_with("The comments could not be imported because"));
}

TEST_F(CWorkflowMgrTest, aCopyInsideAFileOfCommentsOpensInAPrivateFolder) {
  const HVDoc master = folder.open("master.pdf");
  folder.begin(master);
  PdfText text;
  const int catalog = text.add(
      "<< /FDF << /ID [(P) (9)] /F << /Type /Filespec /F (../../reviews/master.pdf) /EF << /F 2 0 R >> >> >> >>");
  text.addStream("", folder.pdf("(P) (9)", {kNote}));
  const HVDoc view = openShown(folder.write("back.fdf", text.file(catalog).replace(0, 8, "%FDF-1.2")));
  const std::string copy = shownOf(view).path();
  EXPECT_TRUE(copy.starts_with(temporaryFolder()) && copy.ends_with("/master.pdf")) << copy;
  EXPECT_EQ(readWholeFile(folder.path("master.pdf")), folder.pdf());
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(modelOf(view), 0)), 1);
  closeShown(view);
  EXPECT_FALSE(std::filesystem::exists(copy));
}

}  // namespace
