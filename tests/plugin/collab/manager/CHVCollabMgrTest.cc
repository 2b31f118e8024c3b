// Browser-based reviews from opening to closing, the types of stores, and the models of states.
#include "host/api/HavrViewUserInterface.h"
#include "host/api/QRMPrivHFT.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/net/documents/ReviewDocuments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/SideBySide.h"

namespace {

using enum CPDFilterCategory;

// Bob's note "b" is in the store, whose reviewer is Ann. `log` tells what it was asked.
const std::string kStore = R"(
  log = "";
  info = {collabUser: "Ann"};
  store = {
    enumerate: function () {
      var left = [{type: "Text", name: "b", author: "Bob", contents: "1", page: 0, point: [9, 9], modDate: new Date(1e12)}];
      return {next: function () { return left.shift(); }};
    },
    complete: function () { return true; },
    getDocInfo: function () { return info; },
    update: function (deleted, added) { log += "sent " + added.length + "; "; return true; }
  };
)";

class CHVCollabMgrTest : public WithPlugin, protected CHVCollabMgrObserver {
 protected:
  void SetUp() override {
    server.put("plan.pdf",
               ShownComments::textOf({{"/Subtype /Text /Rect [0 0 20 20] /NM (old) /T (Ann) /Contents (0)"}}).file(1));
    manager().addObserver(this);
    viewer::takeAlertLog();
  }
  void TearDown() override {
    manager().removeObserver(this);
    if (!HavrView::documentIsDead(document)) HavrView::closeDocument(document, true);
  }

  static CHVCollabMgr& manager() { return *gCHVCollabMgr; }
  void open() {
    document = viewer::openForReview(server.url("plan.pdf"));
    model = HavrView::modelDocumentOf(document);
  }
  void join(const std::string& more = "") {
    open();
    ASSERT_EQ(console(model, kStore + "this.collabStore = store;" + more + ";'ready'"), "ready");
    viewer::runIdleWork();
  }
  bool mayChange(const char* name) { return manager().should(document, kFilterModify, noteNamed(model, name)); }

  void didBeginCollab(HVDoc) override { heard += "begin "; }
  void didSyncCollab(HVDoc) override { heard += "sync "; }
  void didEndCollab(HVDoc) override { heard += "end "; }
  void didDirtyCollab(HVDoc shown) override { heard += manager().isDirty(shown) ? "dirty " : "clean "; }

  DAVServer server{"<Location /guarded>\nRequire expr \"%{HTTP_COOKIE} == 'session=7'\"\n</Location>\n"};
  HVDoc document;
  PDDoc model;
  std::string heard;
};

TEST_F(CHVCollabMgrTest, aReviewBeginsSendsWhatHasChangedAndEnds) {
  join();
  EXPECT_TRUE(manager().isOpenForCollab(document));
  EXPECT_EQ(notesOf(model), "b:Bob:1 old:Ann:0");
  EXPECT_EQ(authorOfNewAnnots(document).utf8(), "Ann");
  manager().sync(document, true, true, false);
  EXPECT_EQ(console(model, "log"), "");

  addNote(model, "a", "Ann");
  manager().sync(document, false, true, false);
  EXPECT_TRUE(manager().isDirty(document));
  manager().sync(document, true, true, false);
  EXPECT_EQ(std::exchange(heard, ""), "begin sync dirty sync clean sync ");

  viewer::UndoHistory::of(document).undo();
  EXPECT_TRUE(manager().isDirty(document));
  EXPECT_EQ(console(model, "log"), "sent 1; ");
  HavrView::closeDocument(document, true);
  EXPECT_EQ(heard, "dirty clean sync end ");
  const std::vector<std::string> alerts = viewer::takeAlertLog();
  ASSERT_EQ(alerts.size(), 1u);
  EXPECT_TRUE(alerts[0].starts_with("Your changes have been uploaded"));
  EXPECT_FALSE(manager().isOpenForCollab(document));
}

TEST_F(CHVCollabMgrTest, aFolderStoreGetsTheLastChangesAsTheDocumentCloses) {
  const auto joinAs = [&](const std::string& user) {
    open();
    manager().setUserName(document, user);
    console(model,
            "this.collabStore = new FSAnnotStore(this, '" + user + "', '" + server.url("review") + "', 'CHTTP')");
    viewer::runIdleWork();
  };
  joinAs("Ann");
  addNote(model, "a", "Ann");
  HavrView::closeDocument(document, true);
  joinAs("Bob");
  EXPECT_EQ(notesOf(model), "a:Ann:1 old:Ann:0");
  EXPECT_FALSE(manager().isDirty(document));
  EXPECT_FALSE(mayChange("a"));
}

TEST_F(CHVCollabMgrTest, whatTheStoreRefusesStaysUnsent) {
  join("store.update = function () { return false; }");
  addNote(model, "a", "Ann");
  manager().sync(document, true, true, true);
  EXPECT_TRUE(manager().isDirty(document));
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  manager().end(document, false);
}

TEST_F(CHVCollabMgrTest, ownCommentsThatTheFirstLoadMissedAreNotDeleted) {
  join(R"(var list = store.enumerate;
          info.collabUser = "Bob";
          store.enumerate = function () { store.enumerate = list; };
          store.update = function (deleted) { log += "deleted " + deleted.length; return true; })");
  manager().setUserName(document, "Bob");
  addNote(model, "c", "Bob");
  manager().sync(document, true, false, false);
  EXPECT_EQ(console(model, "log"), "deleted 0");
  EXPECT_EQ(notesOf(model), "b:Bob:1 c:Bob:1 old:Ann:0");
}

TEST_F(CHVCollabMgrTest, norAreTheyWhenEveryLoadFails) {
  join(R"(store.init = function () { return false; };
          store.update = function (deleted, added) { log += deleted.length + "/" + added.length + " "; return true; })");
  manager().setUserName(document, "Bob");
  for (const char* name : {"c", "d"}) {
    addNote(model, name, "Bob");
    manager().sync(document, true, false, false);
  }
  EXPECT_EQ(console(model, "log"), "0/1 0/2 ");
}

TEST_F(CHVCollabMgrTest, aSyncBeginsTheReviewFirst) {
  open();
  viewer::runIdleWork();
  EXPECT_FALSE(manager().isOpenForCollab(document));
  EXPECT_FALSE(mayChange("old")) << "outside a review there is no commenting in a browser";
  manager().setShowAnnotToolsWhenNoCollab(document, true);
  EXPECT_TRUE(mayChange("old"));

  manager().setUserName(document, "Ann");
  addNote(model, "a", "Ann");
  console(model, kStore + "this.collabStore = store");
  manager().sync(document, true, false, false);
  EXPECT_EQ(console(model, "log"), "sent 1; ");
  EXPECT_EQ(heard, "begin clean sync ");
}

TEST_F(CHVCollabMgrTest, aReviewerChangesOnlyOwnCommentsOfTheReview) {
  join();
  addNote(model, "a", "Ann");
  EXPECT_EQ((std::array{mayChange("a"), mayChange("b"), mayChange("old")}), (std::array{true, false, false}));
  EXPECT_TRUE(manager().should(document, kFilterView, noteNamed(model, "b")));
  manager().setHaveAdminPrivs(document, true);
  EXPECT_EQ((std::array{mayChange("a"), mayChange("b"), mayChange("old")}), (std::array{true, true, false}));

  CAgg pasted = noteRecord("p", "Bob");
  gCPDAnnotFactory->adjustParamsForPaste(model, pasted);
  EXPECT_EQ(pasted[author_K].toEStr().utf8(), "Ann");
  manager().end(document, false);
}

TEST_F(CHVCollabMgrTest, aLocalFileAndADocumentThatClosesFirstGetNoReview) {
  const ShownComments local{{}, {}};
  console(local, kStore + "this.collabStore = store");
  manager().begin(local.shown());
  open();
  HavrView::closeDocument(document, true);
  viewer::runIdleWork();
  EXPECT_EQ(heard, "");
  EXPECT_EQ(notesOf(local), "");
}

class FailingStore : public CAnnotStore {
 public:
  using CAnnotStore::CAnnotStore;
  std::unique_ptr<CAnnotEnum> enumerate(bool forSync) override {
    hadAccess = gCHVCollabMgr->shouldAllowCollabUserPropAccess(HavrView::documentShowing(document_));
    if (forSync) raiseHostError(kErrorGeneric);
    return nullptr;
  }
  bool update(const Refs&, const Records&, const Records&) override { return false; }
  bool complete(Records&) override { return false; }
  static inline bool hadAccess = false;
};

void renewManager() {
  CHVCollabMgrTerm();
  CHVCollabMgrInit();
}

TEST_F(CHVCollabMgrTest, aStoreThatRaisesLeavesNothingBehind) {
  const HSAtom type = Core::atomFromText("Failing");
  manager().addAnnotStore(
      type, "Failing",
      [](HSAtom, PDDoc document, const CEStr& user) -> std::unique_ptr<CAnnotStore> {
        return std::make_unique<FailingStore>(document, user);
      },
      false);
  manager().setDefaultAnnotStore(type);
  open();
  viewer::runIdleWork();
  manager().setHaveAdminPrivs(document, true);
  addNote(model, "a", "Ann");
  EXPECT_FALSE(guarded([&] { manager().sync(document, true, true, false); }));
  EXPECT_TRUE(FailingStore::hadAccess);
  EXPECT_FALSE(manager().shouldAllowCollabUserPropAccess(document));

  HavrView::closeDocument(document, true);
  EXPECT_EQ(heard, "begin dirty end ");
  EXPECT_FALSE(manager().getHaveAdminPrivs(document) || manager().isOpenForCollab(document));
  renewManager();
}

TEST_F(CHVCollabMgrTest, anOfflineCopyRemembersTheReviewer) {
  join("info.isAdmin = true");
  const std::string path = server.file("copy.pdf");
  gCPDOfflineMgr->beginGoingOffline();
  CPDDoc(model).save(CHSPathName::fromPlatformPath(path), kSaveFull | kSaveCopy);
  gCPDOfflineMgr->endGoingOffline();
  HavrView::closeDocument(document, true);

  document = viewer::openShown(path);
  model = HavrView::modelDocumentOf(document);
  ASSERT_TRUE(manager().isOpenForOfflineCollab(document));
  EXPECT_EQ(authorOfNewAnnots(document).utf8(), "Ann");
  EXPECT_TRUE(manager().getHaveAdminPrivs(document));
  EXPECT_FALSE(gCPDOfflineMgr->getOfflineWarningState(model) & kOfflineUnsentChanges);

  const ShownComments other{{"/Subtype /Text /Rect [0 0 20 20] /NM (e) /T (Eve) /Subj (Note)"}};
  EXPECT_EQ(CollabImportNotes(model, other), 1);
  EXPECT_EQ(noteNamed(model, "e")->getParam(subject_K).toEStr().utf8(), "[Eve] Note");
  EXPECT_TRUE(manager().ownAnnot(document, noteNamed(model, "e")));
  EXPECT_EQ(noteNamed(model, "e")->getParam(author_K).toEStr().utf8(), "Ann");
  EXPECT_TRUE(gCPDOfflineMgr->getOfflineWarningState(model) & kOfflineUnsentChanges);
  gCPDOfflineMgr->removeOfflineInfo(model);
}

TEST_F(CHVCollabMgrTest, aBrowsersCookiesNameTheStoreAndAComment) {
  static HSCabinetOwner cookies;
  static std::string text;
  cookies = CAgg2HSCab(CAgg::Map{{"collab", CHSText("Baked@a@b")}, {"page", CHSText("1")}, {"comment", CHSText("b")}});
  text = server.url() + "; session=7 ";
  HostTable browser("QRMPrivHFT", 1, nullptr);
  browser.provide<QRMPrivHFT::browserName, [](HVDoc) { return "Standalone"; }>();
  browser.provide<QRMPrivHFT::fileCookies, [](HSFile) { return cookies.get(); }>();
  browser.provide<QRMPrivHFT::cookieText, [](HSCabinet) { return CHSText(text).release(); }>();
  console({}, kStore + R"(Collab.addAnnotStore("Baked", "Baked", {
    create: function (doc, user, settings) { doc.baked = String(settings); return store; }}))");

  gQRMPrivHFT = &browser;
  open();
  viewer::runIdleWork();
  gQRMPrivHFT = nullptr;
  cookies.reset();
  EXPECT_EQ(console(model, "this.baked"), "a@b");
  EXPECT_EQ(hvDocSelectionToCPDAnnotVector(document), std::vector{noteNamed(model, "b")});
  HavrView::closeDocument(document, true);

  server.put("guarded/plan.pdf", server.get("plan.pdf"));
  EXPECT_TRUE(viewer::shielded([&] { document = viewer::openForReview(server.url("guarded/plan.pdf")); }));
  HavrView::closeDocument(document, true);
  renewManager();
}

using StoreTypesTest = WithPlugin;

TEST_F(StoreTypesTest, theDefaultAndTheSettingsLastOverSessions) {
  const HSAtom disk = Core::atomFromText("Disk"), web = Core::atomFromText("Web"), odd = Core::atomFromText("Odd");
  const auto add = [](HSAtom type) { return gCHVCollabMgr->addAnnotStore(type, "First name", nullptr, true); };
  renewManager();
  add(disk);
  *add(web) = "of this session";
  EXPECT_EQ(gCHVCollabMgr->addAnnotStore(web, "Second name", nullptr, false), nullptr);
  EXPECT_EQ(gCHVCollabMgr->getAnnotStoreUIName(web).utf8(), "First name");
  gCHVCollabMgr->setDefaultAnnotStore(odd);
  EXPECT_EQ(gCHVCollabMgr->getDefaultAnnotStore(), disk);
  gCHVCollabMgr->setDefaultAnnotStore(web);
  gCHVCollabMgr->setAnnotStoreSettings(disk, "http://ann:s3cret@server/folder/");
  // Another viewer, which has not read it, sets that of another type.
  sideBySide(1, [&](int) { return gCHVCollabMgr->setAnnotStoreSettings(web, "chosen"), true; });

  renewManager();  // a session in which the default is not registered
  EXPECT_EQ(add(disk)->utf8(), "http://server/folder/");
  renewManager();
  add(disk);
  EXPECT_EQ(add(web)->utf8(), "chosen");
  EXPECT_EQ(gCHVCollabMgr->getDefaultAnnotStore(), web);

  gCHVCollabMgr->setAnnotStoreFSBased(odd, true);
  EXPECT_EQ(add(odd), nullptr);
  EXPECT_EQ(gCHVCollabMgr->getAnnotStoreVector().size(), 3u);
  EXPECT_TRUE(gCHVCollabMgr->isAnnotStoreHidden(web));
  HavrViewUserInterface::setBooleanPreference("Collab", "ShowHiddenStores", true);
  EXPECT_FALSE(gCHVCollabMgr->isAnnotStoreHidden(web));
  HavrViewUserInterface::setBooleanPreference("Collab", "ShowHiddenStores", false);
  renewManager();
}

}  // namespace
