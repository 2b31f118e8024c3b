/*
 * Runs small scripts against documents with comments and compares what each script returns, as
 * text, with what is expected. Most tests go through a table of cases in one document, and script
 * variables such as a and d outlive a run, so later cases build on earlier ones and their order
 * matters. Where a refusal is expected, the script catches the exception and returns its error
 * code. Some tests also look past the script at the comment itself, the entries in the PDF or the
 * colours on the page.
 */
#include "plugin/model/CHVActionHandler.h"
#include "plugin/script/CHQSAnnot.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/DrawnComments.h"

namespace {

class CHQSAnnotTest : public WithPlugin {
 protected:
  static constexpr const char* kNote =
      "/Subtype /Text /P P1 /NM (first) /T (Ann) /Contents (Hello) /Rect [100 100 120 120]";
  // Two pages, the first with both comments and the second empty; several tests add to the second.
  ScriptComments document_{{kNote, "/Subtype /Square /P P1 /NM (second) /T (Bob) /Rect [10 10 50 50]"}, {}};
};

struct Case {
  const char* source;
  const char* result;
};

}  // namespace

TEST_F(CHQSAnnotTest, propertiesReadAndWriteTheComment) {
  // The cases follow one another: the author set to 'Eve' stays, and a is dropped and fetched
  // again. That 'remember' is still there afterwards shows that a script's own property lasts
  // longer than the variable through which it was set.
  const Case cases[] = {
      {"a = this.getAnnot(0, 'first'); a.contents + a.author + a.page", "HelloAnn0"},
      {"String(a)", "[Markup    0 first]"},
      {"a.doc === this && a === this.getAnnot({nPage: 0, cName: 'first'})", "true"},
      {"a.contents = 'Gr\u00FC\u00DFe \u20AC'; a.contents", "Gr\u00FC\u00DFe \u20AC"},
      {"a.setProps({strokeColor: ['RGB', 1, 0, 0], author: 'Eve'}); a.strokeColor + a.author", "RGB,1,0,0Eve"},
      {"a.remember = 'me'; a.remember + typeof a.forgotten", "meundefined"},
      {"a = null; this.getAnnot(0, 'first').remember", "me"},
      {"a = this.getAnnot(0, 'first'); this.getAnnots().indexOf(a) >= 0", "true"},
      {"this.getAnnot(0, 'second').getProps().rect", "10,10,50,50"},
      {"a.getProps().modDate instanceof Date", "true"},
  };
  for (const auto& [source, result] : cases) EXPECT_EQ(document_.run(source).substr(0, 30), result) << source;
  // The change made by setProps above has arrived in the comment and not just in the script's
  // object.
  EXPECT_EQ(document_.comment(0, 0)->getParam(author_K).toEStr(), "Eve");
}

TEST_F(CHQSAnnotTest, syncAnnotScanReadsThePagesThatNobodyLookedAt) {
  const ScriptComments unread{{}, {}, {}, {"/Subtype /Text /Subj (far) /Rect [0 0 20 20]"}};
  // If the fourth page had been read already, the scan below would prove nothing, so the test
  // stops here in that case.
  ASSERT_EQ(unread.subjects(3), "");
  unread.run("this.syncAnnotScan()");
  EXPECT_EQ(unread.subjects(3), "far ");
}

TEST_F(CHQSAnnotTest, mistakesHaveTheirNumbers) {
  // These calls all have to fail. A number 5 comes back for missing, surplus or unsuitable
  // arguments, 1 for a value that a property cannot take, and 13 when a method of a comment is
  // called on something that is not one. Lists of points have to be in the nested form scripts
  // use, so a flat list of coordinates is refused.
  const Case cases[] = {
      {"a.setProps()", "5"},
      {"a.setProps('x')", "5"},
      {"a.setProps({}, {})", "5"},
      {"a.getStateInModel('Nowhere')", "14"},
      {"a.transitionToState('Nowhere', 'Accepted')", "14"},
      {"a.setProps.call(d, {})", "13"},  // a method lent to an object of another kind
      {"a.__proto__.destroy()", "13"},   // what all comments have in common is none
      {"a.getProps.call(Object.create(a))", "13"},
      {"d.addAnnot.call({})", "11"},
      {"d.getAnnots.call(a)", "14"},
      {"d.syncAnnotScan.call(a)", "14"},
      {"d.getAnnots({nSortBy: 7})", "1"},
      {"d.getAnnots({nFilterBy: -1})", "1"},
      {"d.getAnnot()", "5"},
      {"d.addAnnot({page: 2})", "1"},  // nobody would ever see it
      {"d.addAnnot({type: 'Sqare'})", "1"},
      {"a.page = 2", "1"},
      {"a.setProps({page: -1})", "1"},
      {"a.transitionToState('Review', 'Acepted')", "1"},
      {"a.opacity = 'x'", "1"},
      {"a.opacity = NaN", "1"},
      {"a.opacity = 2", "1"},
      {"a.opacity = -1", "1"},
      {"a.strokeColor = ['RGB', 255, 0, 0]", "1"},
      {"a.modDate = 'x'", "1"},
      {"a.strokeColor = 'red'", "1"},
      {"a.strokeColor = [1, 0, 0]", "1"},
      {"a.rect = [1, 2, 3]", "1"},
      {"a.contents = ['x']", "1"},
      {"a.type = 'Sqare'", "1"},
      {"a.setProps({rect: 'x', author: 'Eve'})", "1"},
      {"a.state = 'Bogus'", "1"},
      {"d.addAnnot({type: 'Ink', gestures: 'x'})", "1"},
      {"d.addAnnot({type: 'Ink', gestures: [[10, 10, 20, 20]]})", "1"},  // as files have them
      {"d.addAnnot({type: 'Line', points: [10, 10, 20, 20]})", "1"},
      {"d.addAnnot({type: 'Polygon', vertices: [10, 10, 20, 20, 10, 30]})", "1"},
      {"d.addAnnot({type: 'Highlight', quads: [10, 20, 90, 20, 10, 10, 90, 10]})", "1"},
      {"d.addAnnot({type: 'Text', inReplyTo: 'nobody'})", "1"},
      {"d.addAnnot({type: 'Text', inReplyTo: 'first', page: 1})", "1"},
      {"a.inReplyTo = 'nobody'", "1"},
      {"d.stampAPFromPage({cName: 'Mine', nPage: 2})", "1"},
      {"d.addAnnot({type: 'Text', stateModel: 'Review', state: 'Acepted'})", "1"},
  };
  document_.run("d = this; a = this.getAnnot(0, 'first')");
  for (const auto& [source, number] : cases)
    EXPECT_EQ(document_.run(std::string("try { ") + source + "; 'nothing' } catch (e) { e.errorCode }"), number)
        << source;
}

TEST_F(CHQSAnnotTest, harmlessConversionsStayAndACopyIsTaken) {
  // In contrast to the mistakes above, these values can be converted without doubt: the text '0.5'
  // is a number, 'rgb' is 'RGB'. A property that is undefined is passed over while the others are
  // still set. An unknown state is kept if its model is unknown too, whereas a wrong state of
  // 'Review' is refused.
  const Case cases[] = {
      {"a.opacity = '0.5'; a.opacity", "0.5"},
      {"a.strokeColor = ['rgb', '1', 0, 0]; a.strokeColor", "RGB,1,0,0"},
      {"a.setProps({rect: undefined, author: 'Eve'}); a.author", "Eve"},
      {"a.contents = 42; a.contents", "42"},
      {"this.addAnnot({type: 'Text', contents: 0.1, author: 1e6}).getProps().contents", "0.1"},
      {"a.modDate = new Date(2024, 1, 29); a.modDate.getFullYear()", "2024"},
      {"a.modDate = 'D:20230102030405'; a.modDate.getFullYear()", "2023"},
      {"this.getAnnots().every(function (a) { var copy = a.getProps(); copy.name = ''; return this.addAnnot(copy) }, "
       "this)",
       "true"},
      {"this.addAnnot({type: 'Text', stateModel: 'Foreign', state: 'Odd'}).state", "Odd"},
  };
  document_.run("a = this.getAnnot(0, 'first')");
  for (const auto& [source, result] : cases) EXPECT_EQ(document_.run(source), result) << source;
}

TEST_F(CHQSAnnotTest, whatAScriptWritesBackStaysAsItWas) {
  const std::string rich =
      "(<?xml version=\"1.0\"?><body xmlns=\"http://www.w3.org/1999/xhtml\" style=\"font-size:20pt;color:#800080;"
      "font-family:ArialMT\"><p>Large <b>letters</b></p></body>)";
  // Eight comments, one for each turn of the loop below, with entries that could get lost or
  // rewritten on the way: a styled text, a callout line, line ends, ink strokes, the order of a
  // highlight's corners, a stamp's own name, dates with time zones, and a reply with its flags.
  const ScriptComments document{
      {"/Subtype /FreeText /NM (box) /Rect [40 180 240 210] /DA (0 g /ArialMT 20 Tf) /Contents (Large letters) /RC " +
           rich,
       "/Subtype /FreeText /IT /FreeTextCallout /CL [10 10 30 30 40 30] /Rect [8 8 90 50] /RD [32 2 2 2] /Contents (a)",
       "/Subtype /Line /L [10 10 90 40] /Rect [5 5 95 45] /LE [/None /OpenArrow]",
       "/Subtype /Ink /InkList [[10 10 20 30 40 10]] /Rect [5 5 45 35]",
       "/Subtype /Highlight /QuadPoints [10 30 90 30 10 10 90 10] /Rect [10 10 90 30] /C [1 1 0]",
       "/Subtype /Stamp /Name /Bespoke /Rect [10 10 90 30]",
       "/Subtype /Text /Rect [10 10 30 30] /CreationDate (D:20240229103000+05'30') /M (D:20240301103000-08'00')",
       "/Subtype /Text /P P1 /NM (reply) /IRT A1 /F 64 /Rect [10 10 30 30] /RC " + rich}};
  const auto entriesOf = [&](int index) {
    QPDFObjectHandle entries = viewer::objectOf(PDModel::annotationObject(document.annotation(0, index))).shallowCopy();
    entries.removeKey("/Subj");
    return entries.unparse();
  };
  for (int i = 0; i < 8; ++i) {
    // The first look gives a text box its default style, and the first change any comment its pop-up and its picture.
    document.run("a = this.getAnnots(0)[" + std::to_string(i) +
                 "]; p = a.getProps(); a.setProps({subject: 'new', modDate: a.modDate})");
    const std::string before = entriesOf(i);
    // Here p still holds the properties from before the first change. Writing all of them back may
    // alter nothing but the subject.
    EXPECT_EQ(document.run("p.subject = 'seen'; a.setProps(p); a.subject"), "seen");
    EXPECT_EQ(entriesOf(i), before);
  }
  // A text that is written back in its old style does not keep the new one out.
  EXPECT_EQ(
      document.run("a = this.getAnnot(0, 'box'); p = a.getProps(); p.contents = 'New'; a.setProps(p); a.contents"),
      "New");
}

TEST_F(CHQSAnnotTest, aLockKeepsACommentFromPeople) {
  // A lock does not hold back scripts: the locked square still takes a new author. On a read-only
  // comment, though, setting the lock throws, and the handler finds it still off.
  const Case cases[] = {
      {"a.lock = true; a.lock", "true"},
      {"a.setProps({lock: false}); a.lock", "false"},
      {"b = this.addAnnot({type: 'Square', lock: true}); b.lock", "true"},
      {"b.author = 'Eve'; b.lock + b.author", "trueEve"},
      {"a.readOnly = true; try { a.lock = true } catch (e) { a.lock }", "false"},
  };
  document_.run("a = this.getAnnot(0, 'first')");
  for (const auto& [source, result] : cases) EXPECT_EQ(document_.run(source), result) << source;
  // By now there are three comments: one read-only, one locked and one that is neither.
  EXPECT_EQ(document_.run("this.getAnnots({nFilterBy: 2}).length"), "1") << "the others can be changed";
}

TEST_F(CHQSAnnotTest, whatTheDocumentForbidsIsRefused) {
  // Fetched before the filter is set, so that the cases begin with the comment already at hand.
  document_.run("d = this; a = this.getAnnot(0, 'first')");
  // From here on every permission that is asked for is denied.
  PDModel::setPermissionFilter(document_, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  // Some things stay possible: the author can be read, getProps() leaves out the contents instead
  // of failing, and the pop-up may be opened. A setProps() that mixes an allowed property with a
  // forbidden one changes neither, which is why popupOpen is still false after it.
  const Case cases[] = {
      {"a.author", "Ann"},
      {"a.contents", "11"},
      {"typeof a.getProps().contents + a.getProps().author", "undefinedAnn"},
      {"a.author = 'Eve'", "11"},
      {"a.setProps({popupOpen: true, author: 'Eve'})", "11"},
      {"a.popupOpen", "false"},
      {"a.setProps({popupOpen: true}) && a.popupOpen", "true"},
      {"a.destroy()", "11"},
      {"a.transitionToState('Review', 'Accepted')", "11"},
      {"d.addAnnot({})", "11"},
  };
  for (const auto& [source, result] : cases)
    EXPECT_EQ(document_.run(std::string("try { ") + source + " } catch (e) { e.errorCode }"), result) << source;
}

TEST_F(CHQSAnnotTest, deletedCommentsSaySo) {
  document_.run("a = this.getAnnot(0, 'first'); a.destroy()");
  // The script's variable outlives the comment, and each use of it, reading and writing included,
  // has to report 13.
  for (const char* source : {"a.destroy()", "a.transitionToState('Review', 'Accepted')", "a.doc", "a.toString()",
                             "a.contents", "a.contents = 'lost'"})
    EXPECT_EQ(document_.run(std::string("try { ") + source + " } catch (e) { e.errorCode }"), "13") << source;
  EXPECT_EQ(document_.run("this.getAnnots().length"), "1");
  // Undoing the deletion brings the comment back into the list.
  document_.history().undo();
  EXPECT_EQ(document_.run("this.getAnnots().length"), "2");
}

TEST_F(CHQSAnnotTest, statesOfAModelComeByAuthor) {
  const HSAtom model = CAgg("Review").toHSAtom(), accepted = CAgg("Accepted").toHSAtom();
  const CAgg states = CAgg::HSAtomMap{{accepted, CAgg::HSAtomMap{{Name_K, "&Accepted!"}}}};
  // Describes the model to the host's table, so that getStateInModel() can add the state's Name to
  // its answer. The "&" in "&Accepted!" does not show in what the script gets.
  gCHVActionHandlers[model] = {model, "Review", states, kNoAtom, false, false};
  document_.run("a = this.getAnnot(0, 'first'); a.transitionToState('Review', 'Accepted')");
  EXPECT_EQ(document_.run("var s = a.getStateInModel('Review'); s.length + s[0].state + s[0].Name"),
            "1AcceptedAccepted!");
  // An author without a state gives an empty list and not null, so its length can be read.
  EXPECT_EQ(document_.run("a.getStateInModel('Review', 'Nobody').length"), "0");
  // The table is global, and the entry made above would otherwise outlive this test.
  CHVActionHandlersInit();
}

TEST_F(CHQSAnnotTest, onlyTrustedScriptsSignWithTheNameOfThePerson) {
  const std::string source = "this.addAnnot({type: 'Square', page: 1, rect: [100, 100, 200, 160]}).author";
  // Without rights the author stays empty unless the script names one itself; with them a name is
  // filled in.
  EXPECT_EQ(document_.runWithoutRights(source), "");
  EXPECT_NE(document_.run(source), "");
  EXPECT_EQ(document_.runWithoutRights("this.addAnnot({author: 'Guest'}).author"), "Guest");
}

TEST_F(CHQSAnnotTest, aPageBecomesAStamp) {
  // The red square lies on the first page and becomes part of the picture because bIncludeAnnots
  // is set. Its rectangle is also the one that is stamped, so the whole picture is red.
  document_.run(
      "this.addAnnot({type: 'Square', rect: [300, 300, 400, 350], fillColor: ['RGB', 1, 0, 0]});"
      "this.stampAPFromPage({cName: 'Mine', rect: [300, 300, 400, 350], bIncludeAnnots: true})");
  document_.run("this.addAnnot({type: 'Stamp', page: 1, AP: 'Mine', rect: [100, 100, 200, 150]})");
  EXPECT_EQ(colorAt(document_, 1, 150, 125), 0xFF0000u);
  // Ten points above the stamp, where the page has to stay white.
  EXPECT_EQ(colorAt(document_, 1, 150, 160), 0xFFFFFFu);
  // The new 'Mine' shows an empty part of the page. Both pictures have the same name, so only
  // APMoxObj tells which one is meant, and the first stamp turns from red to white.
  document_.run(  // a stamp can take another's picture that has the same name
      "s = this.getAnnots(1)[0]; this.stampAPFromPage({cName: 'Mine', rect: [400, 400, 500, 450]});"
      "other = this.addAnnot({type: 'Stamp', page: 1, AP: 'Mine', rect: [400, 100, 500, 150]}).getProps();"
      "s.setProps({AP: other.AP, APMoxObj: other.APMoxObj})");
  EXPECT_EQ(colorAt(document_, 1, 150, 125), 0xFFFFFFu);
  // The picture is 200 points wide and the square covers its first 100. A quarter turn
  // counterclockwise brings the left side to the bottom, so in a stamp from 300 to 500 the point
  // at 350 is red and the one at 450 white.
  document_.run(  // the red half lies on the left, and below when the stamp has turned
      "this.stampAPFromPage({cName: 'Half', rect: [300, 300, 500, 350], bIncludeAnnots: true});"
      "this.addAnnot({type: 'Stamp', page: 1, AP: 'Half', rotate: 90, rect: [300, 300, 350, 500]})");
  EXPECT_EQ(colorAt(document_, 1, 325, 350), 0xFF0000u);
  EXPECT_EQ(colorAt(document_, 1, 325, 450), 0xFFFFFFu);
  EXPECT_EQ(document_.run("try { a = this.getAnnots()[0]; this.stampAPFromPage.call(a, {cName: 'Mine'}) }"
                          "catch (e) { e.errorCode }"),
            "14");
  const CSmartPDPage page(document_, 0);
  // A string that is opened and never closed breaks the page's contents. This has to come last, as
  // the pictures above are taken from the same page.
  PDModel::appendPageContents(page, "(never closed", 13, Mox::newDictionary(PDModel::objectStore(document_), false, 0));
  EXPECT_EQ(
      document_.run("try { this.stampAPFromPage({cName: 'Part', rect: [10, 10, 20, 20]}) } catch (e) { e.message }"),
      "stampAPFromPage: Its content is damaged.");
}

TEST_F(CHQSAnnotTest, listsAreSortedFilteredAndNullWhenEmpty) {
  // Sorting by 3 goes by author. A page without comments, an empty selection and an unknown name
  // each give null, so a script has to test before it uses the result. The last case depends on
  // the annotFilter that the one before it has set.
  const Case cases[] = {
      {"this.getAnnots({nSortBy: 3}).map(function (a) { return a.author }).join()", "Ann,Bob"},
      {"this.getAnnots({nSortBy: 3, bReverse: true}).map(function (a) { return a.author }).join()", "Bob,Ann"},
      {"this.getAnnots(1)", "null"},
      {"this.selectedAnnots", "null"},
      {"this.getAnnot(0, 'third')", "null"},
      {"typeof this.annotFilter", "undefined"},
      {"this.annotFilter = {Author: {Ann: true}}; this.annotFilter.Author.Ann", "true"},
      {"this.getAnnots({nFilterBy: 1}).length", "1"},
  };
  for (const auto& [source, result] : cases) EXPECT_EQ(document_.run(source), result) << source;
}
