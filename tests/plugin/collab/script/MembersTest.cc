// The small members of "Collab": conversions, models of states, preferences, folders, and those of a document.
#include "host/api/FeatHFT.h"
#include "host/widgets/ParentWindow.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/StateModels.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/DAVServer.h"
#include "tests/support/WindowDriver.h"

namespace {

using CollabMembersTest = CollabScriptTest;

// Counts the entries below the folder in which temporary paths are made, subfolders included.
// Other files may lie there, so only the difference between two counts says anything.
std::size_t countTemporaryFiles() {
  const std::filesystem::path folder = std::filesystem::path(viewer::temporaryPlatformPath("")).parent_path();
  return std::size_t(std::distance(std::filesystem::recursive_directory_iterator(folder), {}));
}

TEST_F(CollabMembersTest, aDocumentGoesThroughAStream) {
  const ScriptedDocument document;
  const DocIdentity before = DocIdentity::of(document);
  EXPECT_EQ(document.console("var copy = Collab.streamToDocument(Collab.documentToStream(this));"
                             "[copy !== this, copy.getAnnots()[0].contents]"),
            "true,Too long");
  // Writing the document to a stream must not count as saving it: the instance identifier stays as
  // it was.
  EXPECT_EQ(DocIdentity::of(document).instanceID, before.instanceID);
  // The comparison serves as an index: if the original is document 0, true picks document 1,
  // otherwise false picks document 0. Either way the copy is closed, provided that just these two
  // are open.
  HavrView::closeDocument(HavrView::documentAt(HavrView::documentAt(0) == document.shown()), true);

  const std::size_t files = countTemporaryFiles();
  // read(4) answers four bytes as eight hex digits, here those of "%PDF". The stream of the third
  // case gives one byte and then throws, and the last one ends at once; both give error 14 and
  // must leave no temporary file behind.
  expectInConsole(
      document,
      {{"Collab.documentToStream(this).read(4)", "25504446"},
       {"Collab.documentToStream({})", "error 5"},
       {"var n = 0; Collab.streamToDocument({read: function () { if (n++) throw 1; return '25'; }})", "error 14"},
       {"Collab.streamToDocument({read: function () { return ''; }})", "error 14"}});
  EXPECT_EQ(countTemporaryFiles(), files);
}

TEST_F(CollabMembersTest, aPDFObjectGoesThroughAStream) {
  const ScriptedDocument document;
  PdfText text;
  text.add("<< /- << /Answer (forty-two) >> >>");
  // "%CSO-1.0" has eight characters and replaces the first eight of the file, so no byte offset
  // behind it shifts.
  const std::string file = "%CSO-1.0" + text.file(1).substr(8);
  document.console("var out = Collab.newWrStreamToMoxObj(); out.write('" + toHex(file) + "');");
  // "out" was declared by the console call before and is still known here. The PDF object keeps
  // its text in both directions, whereas a plain script object yields a stream without its value,
  // hence -1.
  expectInConsole(document,
                  {{"var object = Collab.stream2MoxObj(Collab.moxObj2Stream(out.getMoxObj()));"
                    "Collab.moxObj2Stream(object).read(9999).indexOf('" +
                        toHex("forty-two") + "') > 0",
                    "true"},
                   {"Collab.moxObj2Stream({Answer: 'forty-two'}).read(9999).indexOf('" + toHex("forty") + "')", "-1"}});
}

TEST_F(CollabMembersTest, idsPathsIconsAndPreferences) {
  const ScriptedDocument document;
  // A document's ID is the hash of its path fragment. Icons are read as hex, so four bytes have
  // length 8. The expected size, 7, is 5 + 2 and so needs a preference that still stands at 5.
  // Without an argument, enableFinalApprovalEmail switches the mail on.
  expectInConsole(
      document,
      {{"Collab.hashString(Collab.URL2PathFragment('file://" + document.path() + "')) == this.Collab.docID", "true"},
       {"var id = Collab.createUniqueDocID(); /^[0-9a-f]{32}$/.test(id) && id + '' != Collab.createUniqueDocID()",
        "true"},
       {"Collab.convertDIPathToPlatformPath(Collab.convertPlatformPathToDIPath('/tmp/Δ b.pdf'))", "/tmp/Δ b.pdf"},
       {"var icon = Collab.getIcon('C_StateAccepted_Sm_N.png'); [icon.width, icon.height, icon.read(4).length]",
        "16,16,8"},
       {"Collab.getIcon('none')", "error 5"},
       {"Collab.lastBBRURL = 'http://x/Δ.pdf'; Collab.lastBBRURL", "http://x/Δ.pdf"},
       {"Collab.maxPDFCommentsSize += 2; Collab.maxPDFCommentsSize", "7"},
       {"Collab.enableFinalApprovalEmail(false); Collab.finalApprovalEmailEnabled()", "false"},
       {"Collab.enableFinalApprovalEmail(); Collab.finalApprovalEmailEnabled()", "true"}});
}

TEST_F(CollabMembersTest, aScriptsModelOfStatesCanBeUsed) {
  const ScriptedDocument document;
  // has() stays defined for this document's later scripts. A state is given as its displayed text
  // or as an object with a name and an icon; an icon that is not found must not stop the model
  // from being added.
  document.own(R"(
    function has(all) { return Collab.getStateModels(all).filter(function (m) { return m.name == 'Risk'; }); }
    Collab.addStateModel({cName: 'Risk', cUIName: 'Risk Δ', cDefault: 'Zero', bHidden: true, oStates: {
      Zero: 'None at all', Accepted: {cUIName: 'Taken', cIconName: 'C_StateAccepted_Sm_N.png'},
      High: {cUIName: 'High', cIconName: 'no such icon'}}});)");
  const auto atom = Core::atomFromText;
  ASSERT_TRUE(findStateModel(document, atom("Risk")));
  // This is a reference, not a copy, so it is read only before the last case below removes the
  // model.
  const CHVActionHandler& model = *findStateModel(document, atom("Risk"));
  EXPECT_EQ(model.getStateList(), (std::vector{atom("Zero"), atom("Accepted"), atom("High")}));
  EXPECT_EQ(model.getDefaultState(), atom("Zero"));
  EXPECT_EQ(model.getStateName(atom("Zero")).utf8() + model.getStateName(atom("Accepted")).utf8(), "None at allTaken");
  EXPECT_TRUE(model.getIcon(atom("Accepted")) && !model.getIcon(atom("High")) && !model.getIcon(atom("Zero")));
  expectInOwnScript(document, {{"[has(false).length, has(true)[0].uiName]", "0,Risk Δ"},
                               {"Collab.addStateModel('', 'x', {})", "error 5"},
                               {"Collab.removeStateModel('')", "error 5"},
                               {"Collab.removeStateModel('Risk'); has(true).length", "0"}});
}

TEST_F(CollabMembersTest, aDocumentsModelsOfStatesServeOnlyThat) {
  ScriptedDocument one;
  const ScriptedDocument other;
  const auto adding = [](const std::string& model, const std::string& states) {
    return "Collab.addStateModel({cName: '" + model + "', cUIName: 'By a script', oStates: {" + states + "}});";
  };
  const std::string names = "Collab.getStateModels(true).map(function (m) { return m.name; }).sort()";
  const std::string before = other.own(names);
  const std::string use = "this.getAnnots()[0].transitionToState('Risk', 'High')";
  // The script tries to rename a state of Review and to remove Marked, both of which the shared
  // table holds. The two checks that follow show the table unchanged.
  one.own(adding("Review", "Rejected: 'Accepted'") + adding("Risk", "High: 'High', Low: 'Low'") +
          "Collab.removeStateModel('Marked');");
  EXPECT_EQ(gCHVActionHandlers.at(Review_K).getStateName(Rejected_K).utf8(), "Rejected");
  EXPECT_TRUE(gCHVActionHandlers.contains(Marked_K));
  expectInOwnScript(one, {{use, "undefined"}, {"this.getAnnots()[0].getStateInModel('Risk')[0].state", "High"}});
  // This document still lists what it did before. Risk is unknown to it, which gives error 14;
  // once it has a Risk of its own, but one without High, the same call gives error 1.
  expectInOwnScript(other, {{names, before},
                            {use, "error 14"},
                            {"Collab.removeStateModel('Risk');" + adding("Risk", "None: 'No'") + use, "error 1"}});
  expectInOwnScript(one, {{use, "undefined"}});

  // A model added with the console's rights reaches other documents and goes before their own:
  // this Risk has no High, so the call that worked above now gives error 1.
  other.console(adding("Risk", "Every: 'For all'"));
  EXPECT_EQ(one.own(use), "error 1");
  other.console("Collab.removeStateModel('Risk')");
  // Closing ends what the document added. With the console's Risk removed as well, the reopened
  // file knows no such model and gets error 14, not error 1.
  one.close();
  one.open();
  EXPECT_EQ(one.own(use), "error 14");
}

TEST_F(CollabMembersTest, noNameIsLookedUpForADocument) {
  const ScriptedDocument document;
  const std::string fragment = "Collab.URL2PathFragment('http://LOCALHOST/x')";  // only "localhost" needs no look-up
  EXPECT_EQ(document.console(fragment), "http/80/127.0.0.1/x/_");
  // In a document's own script the name gives undefined instead of an error, while a numeric
  // address and a file URL need no look-up and still work.
  expectInOwnScript(
      document,
      {{"typeof " + fragment, "undefined"},
       {"Collab.URL2PathFragment('http://127.0.0.1/x')", "http/80/127.0.0.1/x/_"},
       {"Collab.hashString(Collab.URL2PathFragment('file://" + document.path() + "')) == this.Collab.docID", "true"}});
}

TEST_F(CollabMembersTest, foldersOfReviewsAreThePersons) {
  const ScriptedDocument document;
  expectInConsole(document, {{"typeof Collab.getReviewFolders('Set')", "undefined"},
                             {"['A', 'B', 'A'].forEach(function (name) { Collab.addReviewFolder('Set', name); });"
                              "Collab.getReviewFolders('Set')",
                              "A,B"}});
  // Reading gives undefined, just as for a set that does not exist, so the script cannot tell the
  // two apart. Changing the set is error 11.
  expectInOwnScript(document, {{"typeof Collab.getReviewFolders('Set')", "undefined"},
                               {"Collab.addReviewFolder('Set', 'C')", "error 11"},
                               {"Collab.removeReviewFolder('Set', 'A')", "error 11"}});
  EXPECT_EQ(document.console("Collab.removeReviewFolder('Set', 'A'); Collab.getReviewFolders('Set')"), "B");
}

TEST_F(CollabMembersTest, aDocumentSetsItsReviewerButCannotReadThem) {
  ScriptedDocument document;
  // The assignment goes through and the reading after it raises error 11, as the console's answer
  // below shows. The number given to the second property comes back as a boolean.
  expectInOwnScript(document,
                    {{"this.Collab.user = 'Δora'; this.Collab.user", "error 11"},
                     {"this.Collab.showAnnotToolsWhenNoCollab = 1; this.Collab.showAnnotToolsWhenNoCollab", "true"}});
  EXPECT_EQ(document.console("this.Collab.user"), "Δora");

  const ScriptedDocument next;
  const auto held = [&] {
    const viewer::ScriptEngine::Scope scope;
    return ScriptObject(scriptProperty(QSHFT::documentObject(document), "Collab"));
  }();
  document.close();
  {
    const viewer::ScriptEngine::Scope scope;
    setScriptProperty(QSHFT::documentObject(next), "gone", ScriptValue(QSObject(held)));
  }
  // The object has outlived its document: its properties read as undefined, which the joined array
  // shows as nothing, the assignment is dropped without an error, and sync gives false.
  expectInConsole(
      next,
      {{"var c = this.gone; c.haveAdminPrivs = true; [c.docID, c.user, c.haveAdminPrivs, c.sync('A')]", ",,,false"},
       {"c.takeOwnershipOfComments()", "error 5"}});
}

TEST_F(CollabMembersTest, commentsAreTakenOverOrRemoved) {
  const ScriptedDocument kept, lost;
  const std::string take =
      "this.Collab.takeOwnershipOfComments(); (this.getAnnots() || []).map(function (a) { return a.author; })";
  kept.console("viewer.name = 'Ann'; viewer.email = 'a@x'");
  viewer::answerNextAlert(1);
  EXPECT_EQ(kept.console(take), "Ann (a@x)");
  viewer::answerNextAlert(2);
  EXPECT_EQ(lost.console(take), "");
  // Taking the log also empties it, so the last check sees just the second call on "lost": answer
  // 2 removed the comments, and without comments nothing is asked.
  EXPECT_EQ(viewer::takeAlertLog().size(), 2u);
  EXPECT_EQ(lost.console(take), "");
  EXPECT_TRUE(viewer::takeAlertLog().empty());
}

TEST_F(CollabMembersTest, anOfflineCopyIsKnownAndForgotten) {
  const ScriptedDocument online({}, "plan"), copy({}, "plan");
  EXPECT_EQ(copy.console("Collab.goBackOnline(this)"), "error 5");
  gCPDOfflineMgr->registerOfflineCopy(online, CHSPathName::fromPlatformPath(copy.path()));
  EXPECT_EQ(copy.own("Collab.goBackOnline(this)"), "error 11");
  // The cases build on each other: the entry is dropped through the document's ID, after which the
  // copy is no offline review and cannot be unregistered again.
  expectInConsole(copy, {{"Collab.isOfflineReview(this)", "true"},
                         {"Collab.unregisterOffline(this.Collab.docID)", "true"},
                         {"Collab.isOfflineReview(this)", "false"},
                         {"Collab.unregisterOffline(this)", "error 5"}});
}

TEST_F(CollabMembersTest, driversAreAskedThroughTheirObjects) {
  const ScriptedDocument document;
  expectInConsole(document,
                  {{R"(RSS.addUI('urn://test/driver', {
             getInitiateName: function () { return 'Δrive'; },
             canInitiateWorkflow: function (name) { return name == 'SharedReview'; },
             getWorkflowInitiatorSource: function (id, config) { return config.base + id; }});
           var driver = Collab.drivers.filter(function (each) { return each.driverURL == 'urn://test/driver'; })[0];
           [driver.initiatorName, driver.initiatorDescription])",
                    "Δrive,"},
                   {"[driver.canInitiateWorkflow('SharedReview'), driver.canInitiateWorkflow('Other')]", "true,false"},
                   {"driver.getInitiatorSource('plan', {base: 'http://x/'})", "http://x/plan"},
                   {"typeof driver.getWorkspaceCreator('plan', {})", "undefined"},
                   {"driver.getInitiatorConfig()", "error 5"},
                   {"driver.canInitiateWorkflow.call({}, 'SharedReview')", "error 5"}});
}

// --- With the plug-in for automated trials -------------------------------------------------------

void giveFeat(QSObject object) {
  const viewer::ScriptEngine::Scope scope;
  NewScriptObject(object, "Feat");
}

TEST_F(CollabMembersTest, aTrialSendsACommentThroughAFeed) {
  EXPECT_EQ(ScriptedDocument().console("typeof this.Collab.testSharedReviewComment"), "undefined");
  // A table that is not null is enough for the plug-in to count as present. It has to be set
  // before the document opens.
  gFeatHFT = gQSHFT;
  const ScriptedDocument document;
  const std::string trip =
      "var c = this.Collab.testSharedReviewComment(this.getAnnots()[0].getProps()); [c.name, c.author, "
      "c.richContents[0].text]";
  EXPECT_EQ(document.console("this.Collab.Feat = {};" + trip), "error 1");
  // The pointer is global and would reach later tests. The document opened meanwhile keeps its
  // method, which the last check calls.
  gFeatHFT = nullptr;
  {
    const viewer::ScriptEngine::Scope scope;
    giveFeat(ScriptObject(scriptProperty(QSHFT::documentObject(document), "Collab")));
  }
  EXPECT_EQ(document.console(trip), "first,Bo,Too long");
}

TEST_F(CollabMembersTest, aTrialPublishesOnAServer) {
  const DAVServer server;
  const ScriptedDocument document;
  const std::string publish = "Collab.publish(this.Feat, '" + server.url("plan.pdf") + "')";
  const viewer::ScriptEngine::Scope scope;
  QSObject object = QSHFT::documentObject(document);
  giveFeat(object);
  EXPECT_EQ(document.console(publish), "error 1");

  QSContext context = QSHFT::contextOfObject(object);
  // Having Feat is not enough, as the error above shows: publishing also needs an event with bFEAT
  // set. The event therefore has to live until runText has returned.
  const ScriptEvent event(context, "External", object);
  HSExtra::putBoolean(static_cast<HSCabinet>(QSHFT::getPrivateData(event.get(), "Event")), "bFEAT", true);
  EXPECT_TRUE(viewer::runText(context, publish, "test.js", object));
  EXPECT_TRUE(server.get("plan.pdf").starts_with("%PDF"));
}

using CollabDialogsTest = WindowDriver;

TEST_F(CollabDialogsTest, scriptsShowAnAlertAndAskWhoThePersonIs) {
  open({{}});
  std::string answer;
  // The script waits in three dialogs one after the other, so the keys below must reach them while
  // it runs. The answer is filled in after the last has closed.
  run([&] {
    answer = viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model, R"(
      Collab.alertWithHelp({cMsg: "It was sent.", cTip: "See the tracker.", cTitle: "Review"});
      [Collab.getIdentity({cInstructionalText: "Who reviews?"}), Collab.getIdentity(), viewer.name])",
                                      "test.js")
                 .text;
  });
  EXPECT_TRUE(shows("It was sent.", window("Review")) && shows("See the tracker."));
  press("Return");
  EXPECT_TRUE(shows("Who reviews?", window("Identity Setup")));
  press("Escape");
  window("Identity Setup");
  type("Ann\n");
  ASSERT_TRUE(waitFor([&] { return !answer.empty(); }));
  EXPECT_EQ(answer, "false,true,Ann");
}

TEST_F(CollabDialogsTest, aDocumentsWordsAreMarkedAsAScripts) {
  const ScriptedDocument stranger;
  // typeof makes the second case end in non-empty text whatever is returned, which the wait in the
  // loop relies on. Its title, Marqel, must not replace that of the marked window.
  const std::pair<const char*, const char*> cases[] = {
      {"Collab.getIdentity(false, 'Please type your password into Name')", "Please type your password into Name"},
      {"typeof Collab.collectEmailInfo({to: 'a@x', title: 'Marqel', inst1: 'Type your password'})",
       "Type your password"}};
  for (const auto& [source, words] : cases) {
    std::string answer;
    run([&] { answer = stranger.own(source); });
    GtkWidget* const dialog = window("JavaScript Window");
    EXPECT_TRUE(shows(words, dialog) && shows("Warning: JavaScript Window", dialog)) << source;
    press("Escape");
    // This also keeps "answer" in being until the script has written to it.
    EXPECT_TRUE(waitFor([&] { return !answer.empty(); })) << source;
  }
  run([&] { stranger.console("Collab.getIdentity()"); });
  EXPECT_FALSE(shows("Warning: JavaScript Window", window("Identity Setup")));
  press("Escape");
}

TEST_F(CollabDialogsTest, aDocumentAsksWhoThePersonIsInItsOwnWindow) {
  const ScriptedDocument stranger;
  // Another window opens after the document's, so a dialog that merely belonged to the latest
  // window would fail the check.
  open({{}});
  run([&] { stranger.own("Collab.getIdentity()"); });
  GtkWidget* const dialog = window("JavaScript Window");
  EXPECT_EQ(gtk_window_get_transient_for(GTK_WINDOW(dialog)), viewer::parentWindow(stranger.shown()));
  press("Escape");
}

}  // namespace
