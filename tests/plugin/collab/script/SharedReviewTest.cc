// Scripts join a shared review in a folder, through the real Synchronizer, and read who takes part.
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

// Checks how scripts join a shared review and read its account, while the real Synchronizer works
// on a folder on disk. The name of the running test serves as review ID and as folder name below
// HOME, so tests do not meet in records or files. joining() builds the registration script, and
// writeFeed() plays the other reviewers by putting RSS files into that folder. Answers arrive
// later than the calls, so becomes() runs idle work until the console says what is expected.
// TearDown() unregisters the review before it deletes the folder.
class CollabSharedReviewTest : public CollabScriptTest {
 protected:
  void SetUp() override {
    CollabScriptTest::SetUp();
    // Creating the attachments folder creates the review folder above it as well, so feeds can be
    // written before anybody has joined.
    std::filesystem::create_directories(folder_ + "/attachments");
    document_.console("viewer.name = 'Ann'; viewer.email = 'ann@example.org'");
  }
  void TearDown() override {
    // A test may have unregistered its review itself. The answer is therefore not looked at.
    document_.console("Collab.unregisterReview('" + id_ + "')");
    CollabScriptTest::TearDown();
    std::filesystem::remove_all(folder_);
  }

  std::string joining(const std::string& more, const std::string& folder) const {
    // The further properties are pasted in before the closing brace, for example "ui: false". The
    // source ends in a slash and so names the folder, not a feed in it.
    return "Collab.registerReview({doc: this, initiator: 'bo@example.org', id: '" + id_ + "', source: 'file://" +
           folder + "/', " + more + "})";
  }
  std::string joining(const std::string& more) const { return joining(more, folder_); }

  void writeFeed(const std::string& email, const std::string& name, int items,
                 const std::string& moreItems = "") const {
    // Address and name go into the XML as they are, so callers must keep markup out of them. The
    // items carry no author, just a title such as Bo0 and Bo1 for two items of Bo.
    std::string text =
        "<rss version='2.0' xmlns:r='" MARQEL_REVIEWS_NAMESPACE
        "'><channel><title>t</title>"
        "<r:reviewInfo><r:reviewer><r:email>" +
        email + "</r:email><r:displayName>" + name +
        "</r:displayName><r:title>Editor</r:title><r:isAdmin>false</r:isAdmin></r:reviewer></r:reviewInfo>";
    for (int item = 0; item < items; ++item) text += "<item><title>" + name + std::to_string(item) + "</title></item>";
    viewer::writeWholeFile(folder_ + "/" + name + ".xml", text + moreItems + "</channel></rss>");
  }

  bool becomes(const std::string& script, const std::string& answer) const {
    // The comma operator drops the result of the idle work and leaves the comparison as the
    // condition. Without idle work before each look, the wait could see the same old answer until
    // its time is up.
    return eventually([&] { return viewer::runIdleWork(), document_.console(script) == answer; });
  }

  // The order of these members matters: folder_ is built from id_, and both are initialised in the
  // order of their declaration.
  const std::string id_ = testing::UnitTest::GetInstance()->current_test_info()->name();
  const std::string folder_ = std::string(getenv("HOME")) + "/" + id_;
  const ScriptedDocument document_;
};

TEST_F(CollabSharedReviewTest, aKnownReviewIsJoinedAgainWithoutAQuestion) {
  ASSERT_EQ(document_.console(joining("ui: false, invitees: 'ann@example.org', requireSave: true")), "true");
  EXPECT_TRUE(gCHVCollabMgr->isSharedReview(document_.shown()));
  EXPECT_EQ(document_.record()->getDirection(), CWorkflowInfo::kReceived);
  EXPECT_TRUE(document_.record()->isOriginalDoc());

  // The answer to the question is no, since there is no window.
  const ScriptedDocument elsewhere(Scripts{{"Join", joining("invitees: 'evil@example.org', initScript: 'x'", "/tmp")}});
  // This document claims the known ID for another source. It must stay outside, and the record
  // looked at below must have taken neither its invitee nor its address nor its initScript.
  EXPECT_FALSE(gCHVCollabMgr->isSharedReview(elsewhere.shown()));
  const ScriptedDocument again(Scripts{{"Join", joining("invitees: 'cy@example.org'")}});
  // Same ID and same source, so nobody is asked. What the second script adds is merged: Ann from
  // the first call and Cy from this one give the list of two invitees below.
  EXPECT_TRUE(gCHVCollabMgr->isSharedReview(again.shown()));

  ASSERT_EQ(countRecords(), 1);
  const CWorkflowInfo& record = *CWorkflowMgr::get().findInfoForDocID(id_);
  EXPECT_EQ(record.getInvitees().utf8(), "ann@example.org;cy@example.org");
  EXPECT_EQ(record.getCommentSourceURL().utf8(), "file://" + folder_ + "/");
  EXPECT_TRUE(record.getInitJS().isEmpty());

  CResourceManager& resources = *CResourceManager::sm_instance;
  EXPECT_NE(resources.isResourceKnown(CollaborationURN(id_), true), kNoResource);
  EXPECT_EQ(document_.console("Collab.unregisterReview('" + id_ + "')"), "true");
  // The call returns before the Synchronizer has forgotten the resource, hence the wait.
  EXPECT_TRUE(eventually([&] { return resources.commands().getResourceID(CollaborationURN(id_)) == kNoResource; }));
}

TEST_F(CollabSharedReviewTest, aDocumentComesBackToItsReviewAtEachOpening) {
  ASSERT_EQ(document_.console(joining("ui: false")), "true");
  ScriptedDocument copy(Scripts{{"Join", joining("selfDestruct: true")}});
  viewer::runIdleWork();
  // The script asks for selfDestruct, yet it has to outlast its own run: the copy is saved, closed
  // and opened again below, and must then be in the review once more.
  EXPECT_TRUE(copy.hasScript("Join"));
  viewer::saveShown(copy.shown());
  copy.close();
  copy.open();
  EXPECT_TRUE(gCHVCollabMgr->isSharedReview(copy.shown()));
}

TEST_F(CollabSharedReviewTest, theAccountFollowsTheFeeds) {
  // Bo brings two comments. The feed without an address holds five more, which must not count: the
  // account has to say 2 and not 7.
  writeFeed("bo@example.org", "Bo", 2);
  writeFeed("", "Nobody", 5);
  // Two ways to write an invitee. The second has a comma inside the quoted name, which must not
  // split the entry in two.
  document_.console(joining(
      "ui: false, invitees: 'Cy Low <Cy@Example.org>, \"Hi, Di\" <di@example.org>', deadDate: new Date(2030, 0, 2)"));
  // Nothing but the object has the handler, which must see the new numbers.
  document_.console("var info = Collab.getReviewInfo('" + id_ + R"('), seen;
    info.setHandler({oHandler: {didUpdateReview: function () {
      var all = info.oReviewers;
      seen = Object.keys(all).sort().map(function (a) { return a[0] + ' ' + all[a].cStatus + ' ' + all[a].nComments; }) + '';
    }}});)");
  ASSERT_TRUE(becomes("info.nComments", "2"));
  expectInConsole(
      document_,
      {{"[info.cInitiatorName, info.nConnectionStatus, info.bHasEverConnected]", "Bo,200,true"},
       {"var bo = info.oReviewers['bo@example.org']; [bo.cTitle, bo.bIsAdmin, bo.bIsCurrentReviewer]",
        "Editor,false,false"},
       {"[info.oDeadline.getFullYear(), info.nDraftComments, typeof info.aComments]", "2030,0,undefined"},
       {"info.setMetadata('x', {n: 3}); [info.getMetadata('x').n, typeof info.getMetadata('y')]", "3,undefined"},
       {"info.getMetadata.call({}, 'x')", "error 1"}});

  CResourceManager& resources = *CResourceManager::sm_instance;
  // The feed as a whole is marked as read and then one item of it as unread again, so Bo has two
  // comments of which one is new.
  const ResourceID feed = resources.isResourceKnown("file://" + folder_ + "/Bo.xml", true);
  resources.setIsRead(feed, true);
  resources.setIsRead(feed, 1, false);
  EXPECT_EQ(document_.console("bo = info.oReviewers['bo@example.org']; [bo.nComments, bo.nNewComments]"), "2,1");

  writeFeed("cy@example.org", "Cy", 1);
  // The folder is already known, so it is requested anew to have Cy's feed noticed. The handler
  // then fills "seen", sorted by address. A person without a feed has the count undefined and not
  // 0, as Di shows.
  resources.requestResource(resources.isResourceKnown("file://" + folder_ + "/", true), true);
  EXPECT_TRUE(becomes("seen", "b Initiator 2,c Required 1,d Required undefined")) << document_.console("seen");
  // A second registration without an ID reaches the same account and its handler. The expected
  // text has 20 characters, which is what slice(-20) cuts off the end.
  EXPECT_EQ(document_.console("Collab.registerReview({doc: this, initiator: {}, invitees: 'ed@x'}); seen.slice(-20)"),
            "e Required undefined");
}

TEST_F(CollabSharedReviewTest, commentsCountForWhoWroteThemAndStatusesForNobody) {
  // This item stands in Bo's feed but names Cy as its author, and its guid begins with 0 like that
  // of a comment on the first page.
  const std::string old = "<item><author>Cy (cy@example.org)</author><guid>0-old</guid></item>",
                    status =
                        "<item><text xmlns='" MARQEL_XFDF_NAMESPACE "' statemodel='Review' state='Accepted'/></item>";
  writeFeed("bo@example.org", "Bo", 2, old + status);
  writeFeed("cy@example.org", "Cy", 1, status);
  document_.console(joining("ui: false"));
  document_.console("var info = Collab.getReviewInfo('" + id_ + "')");
  // Bo's feed has two plain items, Cy's old one and a status; Cy's has one item and a status.
  // Without the statuses that makes 2 + 1 + 1 = 4 in all, 2 for Bo and 1 + 1 = 2 for Cy. The empty
  // object stands in until Cy's entry exists, so that an early look does not raise an error.
  EXPECT_TRUE(
      becomes("[info.nComments, info.oReviewers['bo@example.org'].nComments, "
              "(info.oReviewers['cy@example.org'] || {}).nComments]",
              "4,2,2"));
}

TEST_F(CollabSharedReviewTest, anAccountOutlivesTheResourceManager) {
  writeFeed("bo@example.org", "Bo", 2);
  {
    const ScriptedDocument joined;
    joined.console(joining("ui: false"));
    // The handler refers to the account and the account to its handler. This ring has to come
    // apart although the script keeps info alive.
    document_.console("var info = Collab.getReviewInfo('" + id_ + "'); info.setHandler({oHandler: {own: info}});");
    ASSERT_TRUE(becomes("info.nComments", "2"));
  }
  CResourceManagerTerm();
  // With the resource manager gone, the object must still take calls without an error, and its
  // count falls from 2 to 0.
  EXPECT_EQ(document_.console("info.setMetadata('x', 1); info.setHandler({oHandler: {}});"
                              "var count = info.nComments; info = null; count"),
            "0");
  // TearDown() unregisters the review and later tests need the manager too, so it is started
  // again.
  CResourceManagerInit();
}

}  // namespace
