// Types of comment store that scripts define, and the guard before the person's settings.
#include "host/api/HavrViewUserInterface.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/ui/comments/CAlert.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"

namespace {

using CollabStoresTest = CollabScriptTest;

// Nothing but the registry holds the factory.
std::string addingStore(const std::string& name, const std::string& mark) {
  // "calls" belongs to the context in which this script runs, and the store functions write to it
  // from there, whichever document uses the store. The settings 'broken' make create() return a
  // string where an object is needed, which has to count as a failure.
  return "var calls = []; Collab.addAnnotStore({cName: '" + name + "', cUIName: 'Shelf " + mark +
         R"(', cSettings: 'here',
    factory: {create: function (doc, user, settings) {
      calls.push([')" +
         mark + R"(', doc.numPages, user, settings].join(' '));
      if (settings == 'broken') return 'no object';
      return {init: function () { calls.push('init'); return true; },
              sync: function (send, receive) { calls.push('sync ' + send + ' ' + receive); return send; }};
    }}});)";
}

TEST_F(CollabStoresTest, aTypeOfTheConsoleServesEveryDocument) {
  const ScriptedDocument first;
  first.console(addingStore("Shelf", "one"));
  // The second registration under the same name empties "calls" but does not replace the factory:
  // the log at the end says "one" throughout.
  first.console(addingStore("Shelf", "two"));
  const ScriptedDocument second(Scripts{{"Start", "1"}});  // a new context
  // Three ways to get no store: a factory that returns no object, an unknown type, and something
  // that is no document. The first one reaches create() and so appears in the log, the other two
  // do not.
  expectInConsole(first, {{"Collab.createAnnotStore({cName: 'Shelf', cUser: 'Ann', cSettings: 'broken'})", "false"},
                          {"typeof this.collabStore", "undefined"},
                          {"Collab.createAnnotStore({cName: 'Unknown', doc: this})", "false"},
                          {"Collab.createAnnotStore({cName: 'Shelf', doc: {}})", "false"}});
  // Without cUser the name comes from this.Collab.user, and without cSettings the settings come
  // from the registration, hence "Bo here" in the log.
  EXPECT_EQ(second.own("this.Collab.user = 'Bo'; Collab.createAnnotStore({cName: 'Shelf'})"), "true");
  // The settings come back as an object that reads as "here", not as a plain string. bUpdateStore:
  // false reaches the store as send = false, and since sync() returns send, the answer is false as
  // well.
  expectInConsole(
      second,
      {{"[this.collabStoreType, typeof this.collabStoreSettings, this.collabStoreSettings]", "Shelf,object,here"},
       {"[this.Collab.init('Bo'), this.Collab.sync({cUser: 'Bo', bUpdateStore: false})]", "true,false"}});
  EXPECT_EQ(second.own("this.Collab.sync('Bo')"), "true");
  EXPECT_EQ(first.console("calls.join()"), "one 1 Ann broken,one 1 Bo here,init,sync false true,sync true true");
}

TEST_F(CollabStoresTest, aTypeOfADocumentServesOnlyThatAndEndsWithIt) {
  ScriptedDocument owner(Scripts{{"Start", addingStore("Own", "own")}});
  const ScriptedDocument other;
  const std::string create = "Collab.createAnnotStore({cName: 'Own', cUser: 'Ann'})";
  // Neither the console on another document nor the script of another document finds the type;
  // just scripts of the document that has registered it do.
  EXPECT_EQ(other.console(create), "false");
  EXPECT_EQ(other.own(create), "false");
  EXPECT_EQ(owner.own(create), "true");
  EXPECT_EQ(owner.console("this.Collab.init('Ann')"), "true");
  EXPECT_EQ(owner.own("calls.join()"), "own 1 Ann here,init");

  owner.close();
  // Closing the document takes its type away. Opening it again runs the Start script, which
  // registers the type anew.
  EXPECT_FALSE(gCHVCollabMgr->createAnnotStore(Core::atomFromText("Own"), other, "Ann"));
  owner.open();
  EXPECT_EQ(owner.own(create), "true");
}

TEST_F(CollabStoresTest, settingsAndFlagsAreKeptByType) {
  const ScriptedDocument document;
  document.console(addingStore("Flags", "f"));
  // The address has a letter beyond ASCII and must come back unchanged. The two flags are
  // independent of each other. createAnnotStore() without arguments takes the default type, and
  // the former default is put back because it is a setting that outlives the document.
  expectInConsole(
      document, {{"Collab.setStoreSettings('Flags', 'https://x/Δ/'); Collab.getStoreSettings('Flags')", "https://x/Δ/"},
                 {"typeof Collab.getStoreSettings('Unknown')", "undefined"},
                 {"Collab.setStoreFSBased('Flags', true);"
                  "[Collab.getStoreFSBased('Flags'), Collab.getStoreNoSettings('Flags')]",
                  "true,false"},
                 {"Collab.setStoreNoSettings('Flags', true); Collab.getStoreNoSettings('Flags')", "true"},
                 {"var before = Collab.defaultStore; Collab.defaultStore = 'Flags'; Collab.createAnnotStore();"
                  "Collab.defaultStore = before; this.collabStoreType",
                  "Flags"}});
  EXPECT_TRUE(viewer::takeAlertLog().empty());
}

TEST_F(CollabStoresTest, aDocumentSetsTheFlagsOfItsOwnTypesOnly) {
  const ScriptedDocument document, other;
  document.console(addingStore("OfAll", "a"));
  document.own(addingStore("OfOne", "b"));
  // Each call tries to set both flags of both types and then reports what they are, so a refusal
  // shows as false and not as an error.
  const std::string set =
      "['OfAll', 'OfOne'].map(function (type) { Collab.setStoreFSBased(type, true);"
      "Collab.setStoreNoSettings(type, true);"
      "return [Collab.getStoreFSBased(type), Collab.getStoreNoSettings(type)]; })";
  // The order counts, since what one call sets the next would see. First a foreign document
  // achieves nothing, then the owner changes its own type, and last the console changes both.
  EXPECT_EQ(other.own(set), "false,false,false,false");
  EXPECT_EQ(document.own(set), "false,false,true,true");
  EXPECT_EQ(other.console(set), "true,true,true,true");
}

TEST_F(CollabStoresTest, aDocumentNeedsThePersonsYesForTheSettings) {
  const ScriptedDocument document;
  // Reading the setting twice in one script shows that one answer covers both reads.
  const std::string twice = "typeof Collab.defaultStore + typeof Collab.defaultStore";
  const auto run = [&](int button, bool checkBox) {
    viewer::answerNextAlert(button, checkBox);
    const std::string answer = document.own(twice);
    viewer::runIdleWork();
    return answer + " after " + std::to_string(viewer::takeAlertLog().size());
  };
  // A yes without the check box is good for this one run. A no raises the error, and its check box
  // is not remembered, since the next run asks again. A yes with the check box is remembered, so
  // the read after it brings no alert.
  EXPECT_EQ(run(1, false), "stringstring after 1");
  EXPECT_EQ(run(2, true), "error 11 after 1");
  EXPECT_EQ(run(1, true), "stringstring after 1");
  EXPECT_EQ(document.own(twice), "stringstring");
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  // The remembered yes is a saved setting and would keep later tests from being asked.
  CAlert::SetSavedReturnValue("Marqel:ReviewPrefAccessOK", 0);
}

TEST_F(CollabStoresTest, reviewServersAreKnownByTheirNames) {
  const ScriptedDocument document;
  // Each server becomes one word group of name, address and the number in its settings, with a
  // star for the default one.
  document.console(R"(function list() {
    return Collab.reviewServers.map(function (s) { return s.UI + ' ' + s.URL + ' ' + s.Settings.n + (s.Default ? '*' : ''); });
  })");
  expectInConsole(
      document,
      {{"list().length", "0"},
       {"Collab.addReviewServer('http://a/', 'Büro', {n: 1}); Collab.addReviewServer('http://b/', 'Lab', {n: 2});"
        "Collab.addReviewServer({cURL: 'http://c/', cUIName: 'Büro', oSetting: {n: 3}}); list()",
        "Lab http://b/ 2,Büro http://c/ 3"},
       {"Collab.setDefaultReviewServer('http://c/', 'Büro'); list()", "Lab http://b/ 2,Büro http://c/ 3*"},
       {"Collab.setDefaultReviewServer('http://c/', 'Lab'); list()", "Lab http://b/ 2,Büro http://c/ 3"}});
  // An assignment to the list changes nothing.
  EXPECT_EQ(document.console("Collab.reviewServers = []; list()"), "Lab http://b/ 2,Büro http://c/ 3");
  // The list is kept as a preference, so it has to be removed for the tests that follow.
  HavrViewUserInterface::removePreference("Collab", "ReviewServers");
}

TEST_F(CollabStoresTest, aDocumentsScriptCannotGiveAKnownReviewServerAnotherAddress) {
  const ScriptedDocument document;
  document.console("Collab.addReviewServer('http://team/', 'Team', {})");
  // The script of the document never learns of a refusal by an error. What has become of the list
  // is therefore read through the console.
  const auto add = [&](const std::string& url, const std::string& name) {
    EXPECT_EQ(document.own("Collab.addReviewServer('" + url + "', '" + name + "', {}); 'no error'"), "no error");
    return document.console("Collab.reviewServers.map(function (server) { return server.URL }).join()");
  };
  // The person refuses. The name holds a line break, which would let it imitate further lines of
  // the question, so the question has to show it as a space. It must also name the file and the
  // address.
  viewer::answerNextAlert(2);
  EXPECT_EQ(add("http://new/", "New\\nserver"), "http://team/");
  const std::string question = viewer::takeAlertLog().at(0);
  const std::string file = document.path().substr(document.path().rfind('/') + 1);
  for (const std::string& part : {file, std::string("http://new/"), std::string("\"New server\"")})
    EXPECT_NE(question.find(part), question.npos) << question;

  // With a remembered yes nobody is asked any more. Even so the known name Team keeps its address,
  // while a new name is added.
  CAlert::SetSavedReturnValue("Marqel:ReviewPrefAccessOK", 1);
  EXPECT_EQ(add("http://evil/", "Team"), "http://team/");
  EXPECT_EQ(add("http://new/", "New"), "http://team/,http://new/");
  // Both the remembered answer and the list are saved settings and are taken back here.
  CAlert::SetSavedReturnValue("Marqel:ReviewPrefAccessOK", 0);
  HavrViewUserInterface::removePreference("Collab", "ReviewServers");
}

}  // namespace
