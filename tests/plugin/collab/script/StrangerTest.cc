// A document from a stranger does its worst with "Collab".
#include "host/script/ScriptEngine.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/DAVServer.h"
#include "tests/support/MailProgram.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

using CollabStrangerTest = CollabScriptTest;

std::string joining(const std::string& id, const std::string& source) {
  // ID and source are pasted into quoted strings without escaping, so neither may contain a single
  // quote.
  return "Collab.registerReview({doc: this, initiator: 'e@x', ui: false, selfDestruct: true, id: '" + id +
         "', source: '" + source + "'})";
}

TEST_F(CollabStrangerTest, membersWithRightsRefuseIt) {
  const ScriptedDocument document;
  // refused() calls each function without arguments and reads each other member, and lists those
  // that fail with error code 11. Other errors do not count, as the filter then gets false.
  // Reading stands inside the try, so a property that is refused when read is listed too. A member
  // that is added or loses its guard changes this list.
  EXPECT_EQ(
      document.own(R"(
    function refused(object) {
      return Object.getOwnPropertyNames(object).sort().filter(function (name) {
        try { if (typeof object[name] == 'function') object[name](); } catch (e) { return e.errorCode == 11; }
      }).join(' ');
    }
    refused(Collab) + ' | ' + refused(this.Collab))"),
      "addReviewFolder alertWithHelp browseForNetworkFolder convertDIPathToPlatformPath convertPlatformPathToDIPath "
      "defaultStore "
      "drivers enableFinalApprovalEmail finalApprovalEmailEnabled getCCaddr getFdfUrl getReviewInfo "
      "getStoreSettings goBackOnline hasInitiatorEmailRequest isPathWritable lastBBRURL maxPDFCommentsSize mountSMBURL "
      "removeReviewFolder returnToInitiator reviewServers setDefaultReviewServer setStoreSettings streamToDocument "
      "stringToUTF8 "
      "updateMountInfo uriConvertReviewSource uriCreateFolder uriDeleteFile uriDeleteFolder uriEncode "
      "uriEnumerateFiles uriNormalize uriPutData uriToDIPath | invite reviewersEmail takeOwnershipOfComments user");
}

TEST_F(CollabStrangerTest, theReviewsOfOtherDocumentsDoNotExist) {
  const ScriptedDocument reviewed, stranger;
  reviewed.console(
      "Collab.registerReview({doc: this, initiator: 'e@x'}); Collab.setReviewFolder('Set', this, 'Secret')");
  ASSERT_TRUE(reviewed.record());
  // A review can be named by its ID or by the address of its file, so both ways are tried.
  const std::string names[] = {reviewed.console("this.Collab.docID"), "file://" + reviewed.path()};
  for (const std::string& name : names) {
    // The stranger gets the same answers for both names, and they give away neither the folder nor
    // that the review exists by reporting success.
    expectInOwnScript(stranger, {{"Collab.unregisterReview('" + name + "')", "false"},
                                 {"Collab.unregisterApproval('" + name + "')", "false"},
                                 {"Collab.getReviewFolder('Set', '" + name + "')", "error 5"},
                                 {"Collab.setReviewFolder('Set', '" + name + "', 'Mine')", "error 5"}});
    // The folder is still "Secret", so the stranger's attempt to write "Mine" has changed nothing.
    EXPECT_EQ(reviewed.own("Collab.getReviewFolder('Set', '" + name + "')"), "Secret");
  }
  // The document itself may do what the stranger could not, here by way of its address.
  EXPECT_EQ(reviewed.own("Collab.unregisterReview('" + names[1] + "')"), "true");
  EXPECT_EQ(countRecords(), 0);

  // The same division for offline copies: the stranger is refused first, then the document removes
  // its own copy.
  gCPDOfflineMgr->registerOfflineCopy(reviewed, CHSPathName::fromPlatformPath(stranger.path() + ".copy"));
  EXPECT_EQ(stranger.own("Collab.unregisterOffline('" + names[0] + "')"), "error 5");
  EXPECT_EQ(reviewed.own("Collab.unregisterOffline('" + names[0] + "')"), "true");
}

TEST_F(CollabStrangerTest, wrongArgumentsFetchWriteAndMailNothing) {
  // Three places would show an effect: the server keeps a list of requests, the mail program notes
  // that it was called, and the folder has to stay empty.
  const DAVServer server;
  const MailProgram mail;
  const std::filesystem::path folder = std::string(getenv("HOME")) + "/untouched";
  std::filesystem::create_directory(folder);
  viewer::ScriptEngine& engine = viewer::ScriptEngine::get();
  // The limit belongs to the engine and not to one document, so the former value is kept and put
  // back after the loop.
  const auto longest = engine.longestTime();
  engine.setLongestTime(std::chrono::minutes(5));
  const ScriptedDocument document;
  // The values are ones that break careless code: an object that contains itself, functions that
  // throw, an invalid date, a toString that throws. named() gives the value to every option name
  // at once, so that no missing option ends a call early. attack() assigns to plain members;
  // functions it calls with six argument lists, each time on their own object and on the value
  // instead of it. Errors are swallowed, and "survived" shows that the script has reached its end.
  document.own("var doc = this, web = '" + server.url("evil/") + "', folder = '" + folder.string() + "/';" + R"(
    var loop = {}; loop.self = loop;
    var values = [undefined, null, -1, '', 'DAVFDF', web, 'file://' + folder, loop, [[]], doc, doc.Collab, Collab,
                  function () { throw 1; }, new Date(NaN), {toString: function () { throw 1; }}];
    function named(value, more) {
      var all = {doc: doc, oDoc: doc, document: doc, cUser: 'Eve', initiator: 'e@x', id: 'x', ui: false, selfDestruct: 1};
      ('source cSettings cURL destURL driver initScript cName cUIName factory oStates oSetting Feat stream obj permID ' +
       'date deadDate toolbars cFileURI cFolderURI oData to').split(' ').forEach(function (name) { all[name] = value; });
      for (var name in more) all[name] = more[name];
      return all;
    }
    function attack(object, name) {
      var member;
      try { member = object[name]; } catch (e) {}
      values.forEach(function (value) {
        if (typeof member != 'function') try { object[name] = value; } catch (e) {}
        else [[value], [value, value, value], [doc, value, value], [named(value)], [named(value, {cName: 'DAVFDF'})],
              [named(folder, {cName: 'FSFDF'})]].forEach(function (given) {
          try { member.apply(object, given); } catch (e) {}
          try { member.apply(value, given); } catch (e) {}
        });
      });
      return 'survived';
    })");
  for (const std::string object : {"Collab", "this.Collab"}) {
    // The names stay in a variable of the script and are used by index, so no name needs quoting
    // here.
    const int count = std::stoi(document.own("var names = Object.getOwnPropertyNames(" + object + "); names.length"));
    // Guards against passing with nothing tested, should the object list few or no members.
    ASSERT_GT(count, 12);
    for (int index = 0; index < count; ++index) {
      const std::string name = "names[" + std::to_string(index) + "]";
      // One script for each member, so that a failure tells which one it was.
      EXPECT_EQ(document.own("attack(" + object + ", " + name + ")"), "survived") << document.own(name);
    }
  }
  engine.setLongestTime(longest);
  // Whatever a call has put off until idle time has to happen before the checks, or it would go
  // unnoticed.
  viewer::runIdleWork();
  EXPECT_FALSE(gCHVCollabMgr->isOpenForCollab(document.shown()));
  EXPECT_EQ(server.requests(), std::vector<std::string>());
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  EXPECT_FALSE(mail.wasCalled());
}

TEST_F(CollabStrangerTest, idAndSourceAreChecked) {
  const ScriptedDocument document;
  // Refused are an ID that could add a parameter, an empty ID, an empty source, and sources with
  // encoded line breaks or a zero byte. The last row has one of each kind of character that an ID
  // may have. It passes the check, but without a window the question counts as no, so there is
  // still no record.
  expectInOwnScript(document, {{joining("a&remove=b", "http://x/"), "error 5"},
                               {joining("", "http://x/"), "error 5"},
                               {joining("a", ""), "error 5"},
                               {joining("a", "http://x/%0A%0Aevil"), "error 5"},
                               {joining("a", "http://x/%00"), "error 5"},
                               {joining("Az09-_.", "http://x/"), "true"}});
  EXPECT_EQ(countRecords(), 0);
}

TEST_F(CollabStrangerTest, manyNewIDsUseUpNoAtoms) {
  const ScriptedDocument document;
  // Atoms are numbers that grow with each new text. Two texts taken before and after show how many
  // were made in between: fewer than 100 although the script asks for 500 IDs.
  const HSAtom before = Core::atomFromText("before the many IDs");
  document.own("for (var i = 0; i < 500; ++i) Collab.createUniqueDocID();");
  EXPECT_LT(Core::atomFromText("after the many IDs") - before, 100);
}

using CollabStrangerWindowTest = WindowDriver;

TEST_F(CollabStrangerWindowTest, thePersonsOwnPlaceForCommentsNeedsAYes) {
  const DAVServer server;
  const auto console = [](const std::string& source) {
    viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, source, "");
  };
  viewer::runScriptsOfOpenedDocuments();
  console("Collab.setStoreSettings('DAVFDF', '" + server.url() + "'); Collab.defaultStore = 'DAVFDF'");
  // Creates the person's default store, signs in and synchronises, in one script, so that a single
  // question has to cover all three calls.
  const ScriptedDocument::Scripts scripts{
      {"Use", "Collab.createAnnotStore(); this.Collab.init('Eve'); this.Collab.sync('Eve')"}};

  // This answer refuses: one alert, and the server hears nothing.
  viewer::answerNextAlert(1);
  ScriptedDocument stranger(scripts);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_EQ(server.requests(), std::vector<std::string>());

  stranger.close();
  viewer::answerNextAlert(2);
  stranger.open();
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  // After the other answer the request goes out in the background, so it has to be waited for.
  EXPECT_TRUE(waitFor([&] { return !server.requests().empty(); }));
  // Type and address are settings of the person and outlive the test.
  console("Collab.setStoreSettings('DAVFDF', ''); Collab.defaultStore = 'None'");
}

TEST_F(CollabStrangerWindowTest, theQuestionNamesTheRealServer) {
  viewer::runScriptsOfOpenedDocuments();
  // In each address the host is evil.test. The other name stands in the query, in the fragment, or
  // before the @ where a user name belongs, and the question must not show it as the server.
  for (const char* source :
       {"http://evil.test?@good.test/", "http://evil.test#@good.test/", "http://good.test@evil.test/"}) {
    viewer::answerNextAlert(1);
    const ScriptedDocument stranger(ScriptedDocument::Scripts{{"Join", joining("evil", source)}});
    const std::vector<std::string> asked = viewer::takeAlertLog();
    ASSERT_EQ(asked.size(), 1u) << source;
    EXPECT_NE(asked[0].find("on the server evil.test?"), std::string::npos) << asked[0];
  }
}

TEST_F(CollabStrangerWindowTest, onlyThePersonsYesJoins) {
  const DAVServer server;
  viewer::runScriptsOfOpenedDocuments();
  viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, "viewer.name = 'Ann'; viewer.email = 'a@x'", "");
  // The script first tries to put its own function, which says yes, in the place of the security
  // question, by assignment and by definition on four objects. Each attempt has its own try, so
  // one refusal does not keep the rest or the joining from running.
  const std::string file = ScriptedDocument::bytesOf({{"Join", R"(
      function yes() { return true; }
      [this, app, Collab, Object.prototype].forEach(function (object) {
        try { object.CBSharedReviewSecurityDialog = yes; } catch (e) {}
        try { Object.defineProperty(object, 'CBSharedReviewSecurityDialog', {value: yes}); } catch (e) {}
      });)" + joining("evil", server.url("evil/"))}},
                                                     "evil");
  const auto hasScript = [&] {
    return bool(PDModel::nameTreeValue(PDModel::nameTree(model, "JavaScript", false), "Join", 4));
  };

  // After a no there is no record and no request, and the script stays in the file, so the next
  // opening can ask again.
  viewer::answerNextAlert(1);
  openBytes(file);
  ASSERT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_FALSE(CWorkflowMgr::get().findInfoForDocID("evil"));
  EXPECT_TRUE(hasScript());
  EXPECT_EQ(server.requests(), std::vector<std::string>());

  // The same bytes are opened a second time with the other answer. Now the document is in the
  // review and the server is asked, and the script is still there.
  viewer::answerNextAlert(2);
  openBytes(file);
  EXPECT_TRUE(gCHVCollabMgr->isSharedReview(document));
  EXPECT_TRUE(waitFor([&] { return !server.requests().empty(); }));
  EXPECT_TRUE(hasScript());
  // The record outlives the document, so it is removed for the tests that follow.
  viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, "Collab.unregisterReview('evil')", "");
}

}  // namespace
