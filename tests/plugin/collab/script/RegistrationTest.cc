// Documents enter and leave reviews by mail and approvals through their scripts.
#include "host/api/HavrViewUserInterface.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/MailProgram.h"

namespace {

using CollabRegistrationTest = CollabScriptTest;

// The start script has a byte beyond ASCII in its name, which its removal has to match, and leaves
// "answer" behind for the tests to read. Months count from 0, so the date is 3 March 2026.
const ScriptedDocument::Scripts kInvitation = {
    {"Other", "var kept = 1;"},
    {"Start \xE9", R"(var answer = Collab.registerReview({doc: this, initiator: "a@example.org", invitees: "b@x; c@x",
                        sentDate: new Date(2026, 2, 3), selfDestruct: true});)"}};

TEST_F(CollabRegistrationTest, aMailedCopyRegistersAndLosesItsStartScript) {
  const ScriptedDocument copy(kInvitation);
  EXPECT_EQ(copy.own("answer"), "true");
  const CWorkflowInfo* const record = copy.record();
  ASSERT_TRUE(record);
  EXPECT_EQ(record->getWorkflowType(), CWorkflowInfo::kEmailReview);
  EXPECT_EQ(record->getDirection(), CWorkflowInfo::kReceived);
  EXPECT_EQ(record->getSentDate()->year, 2026);
  EXPECT_TRUE(record->getAutoShowCommentingToolbar() && !record->getAutoShowMeasuringToolbar());
  EXPECT_TRUE(PDModel::documentFlags(copy) & kDocNeedsFullSave);
  expectInConsole(copy, {{"this.Collab.initiatorEmail", "a@example.org"},
                         {"this.Collab.reviewersEmail", "b@x;c@x"},
                         {"[Collab.isEmailReview(this), Collab.isSharedReview(this), Collab.isOnlineReview(this),"
                          " Collab.isApprovalWorkflow(this), Collab.isOfflineReview(this), Collab.isEmailReview({})]",
                          "true,false,false,false,false,false"}});
  // selfDestruct takes effect at idle time, not during the call. Just the script that asked for it
  // goes, and the removal does not leave the document marked as changed.
  viewer::runIdleWork();
  EXPECT_FALSE(copy.hasScript("Start \xE9"));
  EXPECT_TRUE(copy.hasScript("Other"));
  EXPECT_FALSE(PDModel::documentFlags(copy) & kDocNeedsSave) << "whoever only looks at it is asked nothing";
}

TEST_F(CollabRegistrationTest, aCopyTakesThePlaceOfOneWhoseFileHasGone) {
  ScriptedDocument first(kInvitation, "plan");
  viewer::runIdleWork();
  first.close();
  // The record outlives the closed document, but its file is now gone. The next copy with the same
  // permanent identifier therefore takes it over: one record and no alert.
  std::filesystem::remove(first.path());  // as a mail program does
  const ScriptedDocument again(kInvitation, "plan");
  EXPECT_EQ(again.own("answer"), "true");
  EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>());
  EXPECT_TRUE(again.record());
  EXPECT_EQ(countRecords(), 1);
}

TEST_F(CollabRegistrationTest, aDocumentThatClosesBeforeItsScriptIsRemovedIsLeftAlone) {
  ScriptedDocument copy(kInvitation);
  copy.close();
  // The removal is still pending when its own document closes. This one has a script of the same
  // name, which must survive the idle work.
  const ScriptedDocument next(Scripts{{"Start \xE9", "1"}});
  viewer::runIdleWork();
  EXPECT_TRUE(next.hasScript("Start \xE9"));
}

TEST_F(CollabRegistrationTest, aRefusedReviewKeepsItsStartScript) {
  // Set before the copy opens, because the start script registers at opening. When the idle work
  // runs the preference is already restored, and still nothing is removed: the refusal was settled
  // at the call.
  HavrViewUserInterface::setBooleanPreference("Collab", "EnableReviewRegistration", false);
  const ScriptedDocument copy(kInvitation);
  EXPECT_EQ(copy.console("Collab.registerReview(this, {})"), "error 11");
  HavrViewUserInterface::removePreference("Collab", "EnableReviewRegistration");
  viewer::runIdleWork();
  EXPECT_TRUE(copy.hasScript("Start \xE9"));
  EXPECT_EQ(countRecords(), 0);
}

TEST_F(CollabRegistrationTest, theInvitationOpenedAgainTellsOfTheFirstFile) {
  const ScriptedDocument first(kInvitation, "plan"), second(kInvitation, "plan");
  viewer::runIdleWork();
  EXPECT_EQ(second.own("answer"), "false");
  const std::vector<std::string> alerts = viewer::takeAlertLog();
  ASSERT_EQ(alerts.size(), 1u) << "and no question about a merge";
  EXPECT_TRUE(alerts[0].starts_with("You have already saved comments"));
  EXPECT_EQ(countRecords(), 1);
  // The strict search does not count the second file as the review; with bLax the record of the
  // first file is found for it.
  expectInConsole(second,
                  {{"[Collab.isEmailReview(this), Collab.isEmailReview({doc: this, bLax: true})]", "false,true"}});
}

TEST_F(CollabRegistrationTest, anAnswerThatStillHasItsStartScriptIsOfferedForMerging) {
  ScriptedDocument original({}, "plan");
  original.console("Collab.registerReview(this, {})");
  original.close();
  // Queued before the file opens, since the alert may come up as soon as its start script runs.
  // The original was registered as the initiator's and its file still exists, so the question is
  // about merging, not about an invitation opened twice.
  viewer::answerNextAlert(2);
  const ScriptedDocument answer(kInvitation, "plan");
  viewer::runIdleWork();
  const std::vector<std::string> alerts = viewer::takeAlertLog();
  ASSERT_EQ(alerts.size(), 1u);
  EXPECT_NE(alerts[0].find("merge any comments"), std::string::npos) << alerts[0];
}

TEST_F(CollabRegistrationTest, aSecondCallAddsToTheLists) {
  const ScriptedDocument original;
  // A comma separates invitees, a semicolon inside quotes does not, and of a name with an address
  // in angle brackets the address is kept, so the list begins as a;b. The empty initiator makes
  // this a review started here.
  original.console(
      "Collab.registerReview({doc: this, initiator: {}, invitees: 'a, \"B; Bo\" <b>', toolbars: {Measuring: true}})");
  const CWorkflowInfo* const record = original.record();
  ASSERT_TRUE(record);
  EXPECT_EQ(record->getDirection(), CWorkflowInfo::kInitiated);
  EXPECT_TRUE(record->getAutoShowMeasuringToolbar());
  EXPECT_FALSE(PDModel::documentFlags(original) & kDocNeedsFullSave);
  // B counts as b, and c is trimmed and kept once, so a;b grows to a;b;c. The initiator stays
  // unset although this call names one.
  expectInConsole(original, {{"Collab.registerReview(this, 'x@y', 'script', 'B;c ;c', 'd', '')", "true"},
                             {"this.Collab.reviewersEmail", "a;b;c"},
                             {"Collab.getCCaddr(this)", "d"},
                             {"typeof this.Collab.initiatorEmail", "undefined"}});
  EXPECT_EQ(record->getInitJS().utf8(), "script");
}

TEST_F(CollabRegistrationTest, onlyADateOfOurTimesIsADeadline) {
  // A year of 0 stands for no deadline, as value_or then falls back on an empty time. An old date
  // or a value that is no Date still registers the review, whereas the invalid Date below prevents
  // it.
  const std::pair<const char*, int> cases[] = {
      {"new Date(2030, 5, 1)", 2030}, {"new Date(1899, 5, 1)", 0}, {"'D:20300601'", 0}, {"{}", 0}};
  for (const auto& [given, year] : cases) {
    const ScriptedDocument document;
    document.own(std::string("Collab.registerReview({doc: this, initiator: 'a', deadDate: ") + given + "})");
    EXPECT_EQ(document.record()->getDeadDate().value_or(HSTimeRec()).year, year) << given;
  }
  const ScriptedDocument document;
  document.own("Collab.registerReview({doc: this, initiator: 'a', deadDate: new Date(NaN)})");
  EXPECT_EQ(document.record(), nullptr) << "no review without its deadline";
}

TEST_F(CollabRegistrationTest, anApproverKnowsTheInitiatorAndCannotChangeComments) {
  const ScriptedDocument copy(
      Scripts{{"Start", R"(Collab.registerApproval({doc: this, initiator: "a@example.org", cc: "d@x",
                                              initiatorEmail: false, selfDestruct: true});)"}});
  viewer::runIdleWork();
  EXPECT_FALSE(copy.hasScript("Start"));
  EXPECT_EQ(copy.record()->getDirection(), CWorkflowInfo::kReceived);
  // The order counts: the approval can be ended once, so the second call gives false, and the
  // review registered afterwards is not ended as an approval. That review is the one record left.
  expectInConsole(copy, {{"[Collab.isApprovalWorkflow(this), this.Collab.initiatorEmail]", "true,a@example.org"},
                         {"[Collab.getCCaddr(this), Collab.hasInitiatorEmailRequest(this)]", "d@x,false"},
                         {"this.getAnnots()[0].readOnly", "true"},
                         {"Collab.unregisterApproval({})", "error 5"},
                         {"[Collab.unregisterApproval(this), Collab.unregisterApproval(this)]", "true,false"},
                         {"Collab.registerReview(this, {}); Collab.unregisterApproval(this)", "false"}});
  EXPECT_EQ(countRecords(), 1);
}

TEST_F(CollabRegistrationTest, anApprovalOfTheSameDocumentEndsNoReviewAndEachFileFindsItsOwn) {
  const ScriptedDocument::Scripts approval = {
      {"Start", "Collab.registerApproval({doc: this, initiator: 'cy@example.org', selfDestruct: true});"}};
  const struct {
    CWorkflowInfo::WorkflowType type;
    CWorkflowInfo::ReviewDirection direction;
  } reviews[] = {{CWorkflowInfo::kEmailReview, CWorkflowInfo::kInitiated},
                 {CWorkflowInfo::kSharedReview, CWorkflowInfo::kInitiated},
                 {CWorkflowInfo::kSharedReview, CWorkflowInfo::kReceived}};
  for (const auto& [type, direction] : reviews)
    for (const bool isOpen : {true, false}) {
      SCOPED_TRACE(std::to_string(type) + std::to_string(direction) + std::to_string(isOpen));
      ScriptedDocument reviewed({}, "plan");
      reviewed.console("Collab.registerReview(this, {})");
      CWorkflowInfo* const review = reviewed.record();
      review->setDirection(direction);
      review->setWorkflowType(type);
      // The shared review gets an ID other than the one it was registered with, so finding it
      // cannot rest on the file's ID alone.
      if (type == CWorkflowInfo::kSharedReview) review->setDocID("shared");
      if (!isOpen) reviewed.close();
      // The first round's copy is closed and its file deleted before the second opens, so the new
      // approval takes the old one's place. Review and approval make 2 records in both rounds.
      for (int round : {1, 2}) {
        const ScriptedDocument copy(approval, "plan");
        viewer::runIdleWork();
        EXPECT_EQ(viewer::takeAlertLog(), std::vector<std::string>());
        ASSERT_TRUE(copy.record());
        EXPECT_EQ(copy.record()->getWorkflowType(), CWorkflowInfo::kApproval);
        EXPECT_EQ(countRecords(), 2) << "in round " << round;
      }
      if (!isOpen) reviewed.open();
      EXPECT_EQ(reviewed.record(), review);
      // This further copy has registered nothing itself; the loose search must lead it to the
      // review, not to the approval.
      const ScriptedDocument answer({}, "plan");
      EXPECT_EQ(CWorkflowMgr::get().findInfoForDoc(answer, CWorkflowMgr::kLoose), review);
      viewer::runIdleWork();
      viewer::takeAlertLog();
      // The visitor removes the record and, by the comma, returns true to go on, so the next
      // combination starts without records. "review" must not be used after this.
      CWorkflowMgr::get().visitDocs([](CWorkflowInfo* record) { return CWorkflowMgr::get().removeInfo(record), true; });
    }
}

TEST_F(CollabRegistrationTest, noScriptOfADocumentEndsASharedReview) {
  const ScriptedDocument document;
  document.console("Collab.registerReview(this, {})");
  document.record()->setWorkflowType(CWorkflowInfo::kSharedReview);
  // The refusal is a plain false, not an error, and the record stays.
  EXPECT_EQ(document.own("Collab.unregisterReview(this)"), "false");
  EXPECT_TRUE(document.record());
}

TEST_F(CollabRegistrationTest, commentsBecomeReadOnlyAtOpening) {
  const ScriptedDocument copy(Scripts{{"Lock", "Collab.makeAllCommentsReadOnly({doc: this, selfDestruct: true})"}});
  viewer::runIdleWork();
  EXPECT_EQ(copy.console("this.getAnnots()[0].readOnly"), "true");
  EXPECT_FALSE(copy.hasScript("Lock"));
  EXPECT_EQ(countRecords(), 0);
}

TEST_F(CollabRegistrationTest, aReviewIsFoundByItsDocumentItsURLAndItsID) {
  const ScriptedDocument document;
  // "id" is the script variable that the first case sets, so the third round passes the ID itself.
  // Each round ends unregistered, which lets the next one register anew.
  for (const std::string& reference : {std::string("this"), "'file://" + document.path() + "'", std::string("id")})
    expectInConsole(document, {{"var id = this.Collab.docID; Collab.registerReview(this, {})", "true"},
                               {"Collab.setReviewFolder('Mine', " + reference + ", 'Urgent')", ""},
                               {"Collab.getReviewFolder('Mine', " + reference + ")", "Urgent"},
                               {"Collab.unregisterReview(" + reference + ")", "true"},
                               {"Collab.unregisterReview(" + reference + ")", "false"},
                               {"Collab.getReviewFolder('Mine', " + reference + ")", "error 5"}});
}

TEST_F(CollabRegistrationTest, recordsKeepProxiesAndDates) {
  const ScriptedDocument document;
  // An odd last digit is dropped and a zero byte does not end the proxy: '0A001b7' is kept as 0a
  // 00 1b. "info" follows its record, so it shows a date set after it was fetched and loses
  // nComments once the review ends. c@x is both invitee and cc, and comes out as Optional.
  expectInConsole(document,
                  {{"Collab.registerProxy(this, '0A1b')", "error 5"},
                   {"Collab.registerReview({doc: this, initiator: {}, invitees: 'b@x;c@x', cc: 'c@x'})", "true"},
                   {"typeof Collab.getProxy(this)", "undefined"},
                   {"Collab.registerProxy(this, '0A001b7'); String(Collab.getProxy(this))", "0a001b"},
                   {"var info = Collab.getReviewInfo(this.Collab.docID); typeof info.oLastUpdate", "undefined"},
                   {"Collab.setReviewRespondedDate(this, new Date(2027, 0, 9)); info.oLastUpdate.getDate()", "9"},
                   {"[info.oReviewers['b@x'].cStatus, info.oReviewers['c@x'].cStatus, 'oDeadline' in info]",
                    "Required,Optional,false"},
                   {"Collab.unregisterReview(this); typeof info.nComments", "undefined"},
                   {"typeof Collab.getReviewInfo('unknown')", "undefined"},
                   {"Collab.returnToInitiator('unknown')", "error 5"}});
}

TEST_F(CollabRegistrationTest, aDocumentGoesBackToItsInitiatorByMail) {
  const MailProgram mail;
  const ScriptedDocument own, received(kInvitation);
  // A review started here has no initiator to send the document back to, hence error 14.
  EXPECT_EQ(own.console("Collab.registerReview(this, {}); Collab.returnToInitiator(this.Collab.docID)"), "error 14");
  EXPECT_EQ(received.console("Collab.returnToInitiator(this.Collab.docID)"), "");
  const MailProgram::Call call = mail.call();
  EXPECT_TRUE(call.attachment.starts_with("%PDF"));
  const std::string name = std::filesystem::path(received.path()).filename();
  // The subject is percent-encoded but the file name is compared as it stands, so this needs
  // temporary names without characters to encode.
  EXPECT_TRUE(call.arguments.back().starts_with(
      "mailto:a@example.org?subject=Problems%20contributing%20to%20the%20review%20of%20" + name))
      << call.arguments.back();
}

}  // namespace
