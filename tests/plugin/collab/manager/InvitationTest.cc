// Invitations that no inviter sends.
#include "host/net/documents/ReviewDocuments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/core/url/URLEncoding.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/DAVServer.h"
#include "tests/support/MailProgram.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/WindowDriver.h"

namespace {

// Gives the same answer to each invitation and counts how often it was asked. With notHandled the
// manager has to send the mail itself.
struct FixedInviter : CHVInviter {
  explicit FixedInviter(InviteResult answer) : answer(answer) {}
  InviteResult invite(HVDoc, MoxDoc, EmailReviewTDMDialogInfoRec&) override { return ++calls, answer; }
  InviteResult answer;
  int calls = 0;
};

using ManagerInvitationTest = WindowDriver;

TEST_F(ManagerInvitationTest, theLocationIsMailedWithoutItsLogIn) {
  const DAVServer server;
  const MailProgram mail;
  server.put("basic/our plan.pdf", ShownComments::textOf({{}}).file(1));
  const std::string url = server.url("basic/our%20plan.pdf");
  const HVDoc shown = viewer::openForReview(std::string(url).insert(7, "ann:s3cret@"));
  FixedInviter inviter(InviteResult::notHandled);
  gCHVCollabMgr->setInviter(shown, &inviter);

  viewer::answerNextAlert(1);
  run([&] { gCHVCollabMgr->invite(shown, nullptr, "Invite", "A review of %docname% at %url%"); });
  window("Invite");
  // The name of the document is shown decoded, with its space, while the address keeps its %20.
  EXPECT_TRUE(shows("A review of our plan.pdf at " + url));
  type("bob@example.org");
  takePicture("invitation");
  click("Send");
  ASSERT_TRUE(waitFor([&] { return mail.wasCalled(); }));
  const MailProgram::Call call = mail.call();
  // Decoded once, as the mail arguments are encoded as a whole; the %20 that belongs to the
  // address must survive this.
  const std::string all = PercentDecodeURL(inOneLine(call.arguments));
  for (const std::string& wanted : {url, std::string("bob@example.org"), std::string("review of our plan.pdf")})
    EXPECT_NE(all.find(wanted), all.npos) << wanted << " in " << all;
  EXPECT_NE(call.attachment.find(url), all.npos);
  // The log-in may appear neither in the arguments nor in the attached file.
  EXPECT_EQ((all + call.attachment).find("ann:"), all.npos);
}

TEST_F(ManagerInvitationTest, aLocalPathNeedsAYes) {
  open({{}});
  FixedInviter inviter(InviteResult::sent);
  gCHVCollabMgr->setInviter(document, &inviter);
  viewer::answerNextAlert(2);
  EXPECT_EQ(gCHVCollabMgr->invite(document, nullptr, "Invite", nullptr), InviteResult::cancelled);
  // One answer is queued for two invitations, so the second must go out without a question.
  viewer::answerNextAlert(1, true);
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(gCHVCollabMgr->invite(document, nullptr, "Invite", nullptr), InviteResult::sent);
  // Two calls, both from the loop: the cancelled invitation never reached the inviter.
  EXPECT_EQ(inviter.calls, 2);
}

}  // namespace
