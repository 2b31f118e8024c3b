// Reviews as a person meets them: in the Comments menu, on the toolbar, in the message bar, and in their mail program.
#include "host/api/SendMail.h"
#include "host/core/Errors.h"
#include "host/script/ScriptRunner.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/core/url/URLEncoding.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/support/MailProgram.h"
#include "tests/support/WindowDriver.h"

namespace {

using Info = CWorkflowInfo;
using Texts = std::vector<std::string>;

class ReviewsInWindowTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    folder.emplace();
    HavrView::storeAlertAnswer("Viewer:MailAttachment", 1);
  }
  void TearDown() override {
    WindowDriver::TearDown();
    folder.reset();
  }

  void show(const std::string& name, const std::string& bytes = ReviewFolder::pdf()) {
    document = folder->open(name, bytes);
    view = HavrView::pageViewOf(document);
    model = modelOf(document);
    settle();
  }

  bool says(std::string_view beginning) const {
    return std::ranges::any_of(texts(), [&](const std::string& text) { return text.starts_with(beginning); });
  }

  // Answers the menu items between "Upload for Browser Review..." and the next separator.
  Texts reviewItems(const std::string& picture) {
    choose({"Comments"});
    const Texts all = menuItems();
    takePicture(picture);
    press("Escape");
    const auto upload = std::ranges::find(all, "Upload for Browser Review...");
    return upload == all.end() ? all : Texts(upload + 1, std::find(upload, all.end(), "-"));
  }

  std::optional<ReviewFolder> folder;
};

TEST_F(ReviewsInWindowTest, eachSideOfAnEmailReviewGetsItsOwnItemsAndMessage) {
  const char* const kPleaseReview = "Please review this document";
  show("plain.pdf");
  EXPECT_EQ(reviewItems("no-review"), Texts{});
  EXPECT_FALSE(shows("Send Comments"));

  Info* const review = folder->begin(document);
  settle();
  EXPECT_EQ(reviewItems("initiator"), (Texts{"Invite Additional Reviewers...", "Send Review Reminder..."}));
  EXPECT_FALSE(says(kPleaseReview));

  review->setInitiator("bo@example.org");
  review->setDirection(Info::kReceived);
  EXPECT_TRUE(waitFor([&] { return says(kPleaseReview) && shows("Send Comments"); }));
  EXPECT_EQ(reviewItems("reviewer"), Texts{"Send Comments to Review Initiator..."});
  const Texts shown = texts();
  EXPECT_EQ(std::ranges::count(shown, "Send Comments"), 2) << "in the message and on the toolbar, not behind its arrow";
  click("Send Comments");
  EXPECT_EQ(textOf(item("toet")), "bo@example.org");
  takePicture("send-comments");
  const MailProgram mail;
  click("Send");
  EXPECT_TRUE(mail.call().attachment.starts_with("%PDF"));  // and without a warning about mailing it

  review->setWorkflowType(Info::kApproval);
  EXPECT_TRUE(waitFor([&] { return says("Apply your digital identity stamp") && !says(kPleaseReview); }));
  takePicture("approver");
  records().removeInfo(review);
  EXPECT_TRUE(waitFor([&] { return !says("Apply your digital identity stamp"); }));
}

TEST_F(ReviewsInWindowTest, theMessageBarTellsOfTheTypewriterAndOfAnOfflineCopy) {
  const char *const kTypewriter = "This PDF can be completed", *const kOffline = "This document is an offline review";
  show("online.pdf");
  EXPECT_FALSE(says(kTypewriter) || says(kOffline) || says("This document is an online review"));

  folder->write("copy.pdf", ReviewFolder::pdf());
  gCPDOfflineMgr->registerOfflineCopy(model, folder->pathName("copy.pdf"));
  viewer::closeShown(document);
  run([&] { folder->open("copy.pdf"); });
  EXPECT_TRUE(waitFor([&] { return says(kOffline); }));
  takePicture("offline-copy");

  PdfText form;
  form.add("<< /Type /Catalog /Pages 2 0 R /Perms << /UR3 << >> >> >>");
  form.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  form.add("<< /Type /Page /Parent 2 0 R >>");
  show("form.pdf", form.file(1));
  EXPECT_TRUE(waitFor([&] { return says(kTypewriter); }));
  takePicture("typewriter");
}

TEST_F(ReviewsInWindowTest, aSecondCopyOffersToMerge) {
  show("received.pdf");
  const Info* const review = folder->begin(document, Info::kEmailReview, Info::kReceived);
  viewer::closeShown(document);
  run([&] {
    folder->open("copy.pdf",
                 ReviewFolder::pdf("(P) (2)", {"/Subtype /Text /F 4 /Rect [10 10 30 30] /NM (n1) /T (Cy)"}));
  });
  click("OK");  // it may be merged later
  document = HavrView::activeDocument();
  EXPECT_TRUE(waitFor([&] { return says("This is a copy of a PDF file in a managed review"); }));
  EXPECT_EQ(reviewItems("copy"), Texts{"Merge Comments onto Master PDF..."});
  click("Merge Comments onto Master PDF");
  EXPECT_TRUE(waitFor([&] { return review->getPDDoc() && review->getCommentState().has("Cy"); }));
}

TEST_F(ReviewsInWindowTest, aReminderReachesTheMailProgramAsItWasWritten) {
  show("Zoë $(id).pdf");
  Info* const review = folder->begin(document);
  review->setCCed("cy@example.org");
  const MailProgram mail(R"(printf '%s\n' "$@" >arguments; touch file done)");
  choose({"Comments", "Send Review Reminder..."});
  EXPECT_FALSE(mail.wasCalled());

  review->setInvitees("Zoë <zoe@example.org>;bo@example.org");
  choose({"Comments", "Send Review Reminder..."});
  const Texts arguments = mail.call().arguments;
  ASSERT_EQ(arguments.size(), 2u);
  EXPECT_TRUE(PercentDecodeURL(arguments[1])
                  .starts_with("mailto:zoe@example.org,bo@example.org?cc=cy@example.org"
                               "&subject=REMINDER: Please review and comment on Zoë $(id).pdf"
                               "&body=This is a reminder to please review and comment on Zoë $(id).pdf, which was"))
      << arguments[1];

  const MailProgram none("exit 3");
  choose({"Comments", "Send Review Reminder..."});
  EXPECT_TRUE(waitFor([&] { return says("No mail program could be started"); }));
}

TEST_F(ReviewsInWindowTest, whoWorksOfflineInASharedReviewMailsTheWholeDocument) {
  for (const auto& [field, text] : {std::pair{kName, "Ann"}, {kEmail, "ann@example.org"}})
    HavrView::setIdentityText(field, CHSText(text).get());
  std::filesystem::create_directories(folder->path("comments"));
  show("Zoë $(id).pdf");
  run([&] {
    viewer::runTrustedScript(
        viewer::TrustedEvent::kConsole, model,
        "Collab.registerReview({doc: this, initiator: 'bo@example.org', id: 'offline-review', ui: false,"
        " source: 'file://" +
            folder->path("comments") + "/'})",
        "join.js");
  });
  ASSERT_TRUE(waitFor([] { return HVDocSharedReviewVisible(nullptr); }));
  EXPECT_EQ(reviewItems("shared"), (Texts{"Publish Comments", "Check for New Comments", "Work Offline"}));
  choose({"File"});
  EXPECT_TRUE(shows("Save as Archive Copy..."));
  press("Escape");
  choose({"Comments", "Work Offline"});

  rightClick(at(200, 600));
  takePicture("page-menu");
  choose({"Add Sticky Note"});
  type("Is this right?");
  click(at(500, 200));
  takePicture("offline");
  const MailProgram mail;
  click("Send Comments");

  const MailProgram::Call call = mail.call();
  EXPECT_TRUE(PercentDecodeURL(call.arguments.back())
                  .starts_with("mailto:bo@example.org?subject=Problems contributing to the review of Zoë $(id).pdf&"))
      << call.arguments.back();
  EXPECT_EQ(std::filesystem::path(call.arguments.at(2)).filename(), "Zoë $(id).pdf");
  QPDF sent;
  sent.processMemoryFile("attachment", call.attachment.data(), call.attachment.size());
  QPDFObjectHandle note = QPDFObjectHandle(sent.getAllPages().at(0)).getKey("/Annots").getArrayItem(0);
  EXPECT_EQ(note.getKey("/Contents").getUTF8Value(), "Is this right?");
  EXPECT_NEAR(note.getKey("/Rect").getArrayAsRectangle().llx, 200, 25);
  EXPECT_FALSE(sent.anyWarnings());
}

TEST_F(ReviewsInWindowTest, anyOtherMailFromAReceivedReviewIsAskedAbout) {
  show("received.pdf");
  folder->begin(document, Info::kEmailReview, Info::kReceived);
  const CHSPathName file = folder->pathName("received.pdf");
  const MailProgram mail;
  for (const bool goesOn : {false, true}) {
    std::optional<bool> wasSent;
    run([&] {
      wasSent = viewer::shielded([&] {
        SendMail::sendMailWithFile({}, true, nullptr, nullptr, nullptr, nullptr, nullptr, file.getFileSystem(),
                                   file.get());
      });
    });
    click(at(goesOn ? "Yes" : "No", window("Finished Reviewing?")));
    EXPECT_EQ(wasSent, goesOn);
  }
  EXPECT_EQ(mail.call().attachment, ReviewFolder::pdf());
}

TEST_F(ReviewsInWindowTest, theMailDialogWantsARecipientAndGivesBackWhatWasTyped) {
  show("a.pdf");
  EmailReviewTDMDialogInfoRec mail{
      .firstText =
          "You have chosen to send a.pdf for review. Each reviewer gets a copy of it, and sends it back with comments.",
      .to = "",
      .alternativeTo = "Enter addresses",
      .cc = "old@example.org",
      .bcc = "kept@example.org",
      .subject = "Please review",
      .bccReadOnly = true,
      .selectTo = true,
      .useAlternativeTo = true,
      .message = "Dear all,",
      .attachmentName = "a.pdf"};
  std::optional<bool> isConfirmed;
  run([&] { isConfirmed = ShowEmailReviewTDMDialog(document, mail); });
  takePicture("mail-dialog");
  press("BackSpace");
  click("Send");
  EXPECT_TRUE(says("The email message could not be sent"));
  click("OK");
  type("\"Lee, Ann\" <a@example.org>, b@example.org\n");
  EXPECT_FALSE(isConfirmed);
  click(item("ccet"));
  press("ctrl+a");
  press("BackSpace");
  click("Reply To All");
  click("Send");
  EXPECT_EQ(isConfirmed, true);
  EXPECT_EQ(
      (Texts{mail.to.utf8(), mail.cc.utf8(), mail.bcc.utf8(), mail.subject.utf8(), mail.message.utf8()}),
      (Texts{"\"Lee, Ann\" <a@example.org>;b@example.org", "", "kept@example.org", "Please review", "Dear all,"}));
  EXPECT_TRUE(mail.replyAll);
}

}  // namespace
