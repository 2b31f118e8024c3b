#include <set>

#include "host/api/viewer/LongWork.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/review/migration/Migration.h"
#include "plugin/script/ScriptObjectsInit.h"
#include "tests/fixtures/TaggedText.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

const TaggedPage kOld = {
    "Herons stand in shallow water", "and wait for passing fish.", "", "Otters were seen twice in May",
    "below the second weir there.",  "Their tracks led upstream.", "", "Beavers remain unconfirmed",
    "despite rumours among anglers."};
// A page in front, the first paragraph behind the second, the last one rewritten.
const std::vector<TaggedPage> kNew = {
    {"Contents and preface"},
    {"Otters were seen twice in May", "below the second weir there.", "Their tracks led upstream.", "",
     "Herons stand in shallow water", "and wait for passing fish.", "", "Nothing else was found."}};

// Answers the quadrilateral over the letters from one column to another.
std::string quadOver(int line, int first, int end) {
  const std::string left = std::to_string(100 + 6 * first), right = std::to_string(100 + 6 * end);
  const std::string top = std::to_string(708 - 20 * line), bottom = std::to_string(698 - 20 * line);
  return "[" + left + "," + top + "," + right + "," + top + "," + left + "," + bottom + "," + right + "," + bottom +
         "]";
}

class Version : public ScriptComments {
 public:
  explicit Version(const PdfText& text) : ScriptComments(fileOf(text)) {}

  void add(const std::string& name, const std::string& properties) const {
    ASSERT_EQ(run("this.addAnnot({name: '" + name + "', subject: '" + name + "', " + properties + "}).name"), name);
  }
  CPDAnnot* named(const std::string& subject, int page) const {
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVectorForPage(*this, page))
      if (annot->getParamAsText(subject_K).utf8() == subject) return annot;
    throw std::runtime_error(subject + " is not on that page");
  }
  CFPRect rectOf(const std::string& subject, int page) const {
    return named(subject, page)->getParam(rect_K).toCFPRect();
  }

 private:
  static std::string fileOf(const PdfText& text) {
    static const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, text.file(1));
    return path;
  }
};

bool isPending(const CPDAnnot* annot) {
  return gCHVActionHandlers.at(MigrationStatus_K).isStateSet(annot, MigrationPending_K);
}
bool isDoubtful(const CPDAnnot* annot) {
  return gCHVActionHandlers.at(MigrationStatus_K).isStateSet(annot, MigrationDoubtful_K);
}

void expectNear(CFPPoint point, double x, double y) {
  EXPECT_TRUE(point.isNear({x, y}, 1.5)) << point.h << " " << point.v << " is not at " << x << " " << y;
}

class MigrationTest : public WithPlugin {
 protected:
  const Version old_{taggedText({kOld})}, new_{taggedText(kNew)};
};

TEST_F(MigrationTest, eachCommentLandsOnItsWordsAndOneUndoRemovesAll) {
  old_.add("note", "type: 'Text', point: [200, 712]");  // on "shallow"
  old_.add("mark", "type: 'Highlight', quads: [" + quadOver(3, 23, 29) + "," + quadOver(4, 0, 5) + "]");
  old_.add("arrow", "type: 'Line', points: [[400, 500], [214, 623]], arrowEnd: 'OpenArrow'");  // at "weir"
  old_.add("callout",
           "type: 'FreeText', intent: 'FreeTextCallout', rect: [400, 400, 500, 440], contents: 'Who?', "
           "callout: [118, 703, 380, 420, 400, 420]");  // at "Herons"
  old_.add("box", "type: 'Square', rect: [90, 590, 290, 655]");
  old_.add("caret", "type: 'Caret', rect: [150, 597, 158, 603]");  // into "tra|cks"
  old_.add("gone", "type: 'Underline', contents: 'Source?', quads: [" + quadOver(7, 0, 14) + "]");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));

  expectNear(new_.rectOf("note", 1).center(), old_.rectOf("note", 0).center().h, 623);
  CAgg quads = new_.named("mark", 1)->getParam(quads_K);
  ASSERT_EQ(quads.toVector().size(), 2u);
  expectNear(CFPPoint::fromFixed(quads[0].toFixedQuad().bottomLeft), 100 + 6 * 23, 698.5);
  expectNear(CFPPoint::fromFixed(quads[1].toFixedQuad().bottomRight), 100 + 6 * 5, 678.5);
  const CFPPoints arrow = toPoints(new_.named("arrow", 1)->getParam(points_K));
  expectNear(arrow[1], 214, 682.5);
  expectNear(arrow[0], 400, 559.5);
  const CAgg callout = new_.named("callout", 1)->getParam(callout_K);
  expectNear({callout[0].todouble(), callout[1].todouble()}, 118, 622.5);
  expectNear(new_.rectOf("callout", 1).center(), old_.rectOf("callout", 0).center().h,
             old_.rectOf("callout", 0).center().v - 80.5);
  expectNear(new_.rectOf("box", 1).center(), 190, 622.5 + 60);
  EXPECT_NEAR(new_.rectOf("caret", 1).center().h, 154, 0.5);
  EXPECT_NEAR(new_.rectOf("caret", 1).bottom, 658.5, 1.5);
  // The comment lies behind the text that stood before its words.
  expectNear({new_.rectOf("gone", 1).left, new_.rectOf("gone", 1).top}, 100 + 6 * 21.5, 662.5);
  EXPECT_EQ(new_.named("gone", 1)->getSubtype(), Text_K);
  EXPECT_EQ(new_.named("gone", 1)->getParamAsText(contents_K).utf8(), "Source?");
  EXPECT_TRUE(isDoubtful(new_.named("gone", 1)));
  for (const char* name : {"note", "mark", "arrow", "callout", "box", "caret"})
    EXPECT_TRUE(isPending(new_.named(name, 1))) << name;
  EXPECT_FALSE(old_.history().canUndo());

  new_.history().undo();
  EXPECT_EQ(new_.subjects(0) + new_.subjects(1), "");
}

TEST_F(MigrationTest, repliesAnswerTheCopiesWhateverTheirOrderAndNames) {
  for (const char* name : {"C", "Q", "P"}) old_.add(name, "type: 'Text', point: [178, 712]");
  old_.add("root", "type: 'Text', point: [178, 712]");
  old_.run(
      "[['C', 'P'], ['P', 'Q'], ['Q', 'root']].forEach(function (p) { this.getAnnot(0, p[0]).inReplyTo = p[1]; }, "
      "this)");
  new_.run("this.addAnnot({type: 'Text', page: 1, name: 'root', subject: 'namesake', point: [10, 10]})");
  gCHVActionHandlers.at(MigrationStatus_K).setState(old_.named("root", 0), MigrationConfirmed_K);
  ASSERT_TRUE(Migration::migrate(old_, new_, false));

  for (const auto& [reply, parent] : {std::pair("C", "P"), {"P", "Q"}, {"Q", "root"}})
    EXPECT_EQ(new_.named(reply, 1)->getInReplyTo(), new_.named(parent, 1)) << reply;
  EXPECT_TRUE(isPending(new_.named("root", 1)));
}

TEST_F(MigrationTest, aWordMayBreakOverALineInOneOfTheVersions) {
  const Version whole(taggedText({{"Some herons in shallow water wait"}}));
  const Version broken(taggedText({{"Preface"}, {"Some herons in shal-", "low water wait"}}));
  for (const auto* const version : {&whole, &broken}) {
    const bool isWhole = version == &whole;
    version->add("mark", std::string("type: 'Highlight', page: ") +
                             (isWhole ? "0, quads: [" + quadOver(0, 15, 22) + "]"
                                      : "1, quads: [" + quadOver(0, 15, 20) + "," + quadOver(1, 0, 3) + "]"));
    // "shallo|w"
    version->add("caret", isWhole ? "type: 'Caret', rect: [222, 697, 230, 703]"
                                  : "type: 'Caret', page: 1, rect: [108, 677, 116, 683]");
  }
  const Version after(taggedText({{"Preface"}, {"Some herons in shal-", "low water wait"}})),
      before(taggedText({{"Some herons in shallow water wait"}}));
  ASSERT_TRUE(Migration::migrate(whole, after, false));
  CAgg quads = after.named("mark", 1)->getParam(quads_K);
  ASSERT_EQ(quads.toVector().size(), 2u);
  expectNear(CFPPoint::fromFixed(quads[1].toFixedQuad().bottomRight), 118, 678.5);
  EXPECT_NEAR(after.rectOf("caret", 1).center().h, 112, 0.5);

  ASSERT_TRUE(Migration::migrate(broken, before, false));
  quads = before.named("mark", 0)->getParam(quads_K);
  ASSERT_EQ(quads.toVector().size(), 1u);
  expectNear(CFPPoint::fromFixed(quads[0].toFixedQuad().bottomRight), 100 + 6 * 22, 698.5);
  EXPECT_NEAR(before.rectOf("caret", 0).center().h, 226, 0.5);
  for (const CPDAnnot* copy : {after.named("mark", 1), before.named("mark", 0)}) EXPECT_TRUE(isPending(copy));
}

TEST_F(MigrationTest, aNoteInTheMarginHidesNoLineThatHasBecomeLonger) {
  const Version before(taggedText({{"Those wait upstream", "", "", "", "Beavers sleep"}})),
      after(taggedText({{"upstream there are otters and", "", "", "", "Beavers sleep all day in their old burrows"}}));
  before.add("margin", "type: 'Text', point: [320, 700]");  // in the new version its word stands at the left
  before.add("tight", "type: 'Text', point: [200, 620]");
  ASSERT_TRUE(Migration::migrate(before, after, false));
  const CFPPoint place = before.rectOf("margin", 0).center();
  expectNear(after.rectOf("margin", 0).center(), place.h, place.v);
  EXPECT_TRUE(isDoubtful(after.named("tight", 0)));
}

TEST_F(MigrationTest, aSecondMigrationBringsOnlyWhatIsNew) {
  old_.add("first", "type: 'Text', point: [178, 712]");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));
  old_.add("second", "type: 'Text', point: [178, 712]");
  old_.add("answer", "type: 'Text', point: [178, 712], inReplyTo: 'first'");
  const auto copies = Migration::migrate(old_, new_, false);
  ASSERT_TRUE(copies);
  EXPECT_EQ(copies->size(), 2u);
  EXPECT_EQ(new_.named("answer", 1)->getInReplyTo(), new_.named("first", 1));
  EXPECT_TRUE(Migration::migrate(old_, new_, false)->empty());
}

TEST_F(MigrationTest, aSecondMigrationBringsWordsThatWereWrittenMeanwhile) {
  for (const char* name : {"untouched", "here", "there", "both"})
    old_.add(name, "type: 'Text', point: [178, 712], contents: 'First', modDate: new Date(2025, 0, 1)");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));
  for (const char* name : {"untouched", "here", "there", "both"})
    gCHVActionHandlers.at(MigrationStatus_K).setState(new_.named(name, 1), MigrationConfirmed_K);
  // The migration and the changes to its copies are not of the same second.
  const auto change = [](const Version& version, int page, const std::string& name, const std::string& words) {
    version.run("var a = this.getAnnot(" + std::to_string(page) + ", '" + name + "'); a.contents = '" + words +
                "'; a.modDate = new Date(Date.now() + 5000)");
  };
  change(old_, 0, "here", "Second");
  change(new_, 1, "there", "Other");
  change(old_, 0, "both", "Second");
  change(new_, 1, "both", "Other");
  const auto copies = Migration::migrate(old_, new_, false);
  ASSERT_TRUE(copies);
  EXPECT_EQ(copies->size(), 2u);

  const struct {
    const char *name, *words;
    bool isPending;
  } expected[] = {
      {"untouched", "First", false}, {"here", "Second", true}, {"there", "Other", false}, {"both", "Other", true}};
  for (const auto& [name, words, isToBeConfirmed] : expected) {
    EXPECT_EQ(new_.named(name, 1)->getParamAsText(contents_K).utf8(), words) << name;
    EXPECT_EQ(isPending(new_.named(name, 1)), isToBeConfirmed) << name;
  }
  EXPECT_EQ(copies->back()->getParamAsText(contents_K).utf8(), "Second");
  EXPECT_EQ(copies->back()->getInReplyTo(), new_.named("both", 1));
}

// In January the comments are written, in June they migrate, in July both versions change, and today all is confirmed.
TEST_F(MigrationTest, whatIsNewInAThreadWaitsAgainThoughItsPlaceIsConfirmed) {
  const char* const names[] = {"untouched", "answered", "reworded", "both", "doubtful"};
  for (const char* name : names)
    old_.add(name, "type: 'Text', point: [178, 712], contents: 'First', modDate: new Date(2025, 0, 1)");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));
  const CAgg june = miTimeGetTime(1'749'000'000);
  for (const char* name : names)
    for (CPDAnnot* note : CHVActionHandler::getStates(new_.named(name, 1))) note->setParam(modDate_K, june, kUndoable);
  const auto change = [](const Version& version, int page, const std::string& name, const std::string& words) {
    version.run("var a = this.getAnnot(" + std::to_string(page) + ", '" + name + "'); a.contents = '" + words +
                "'; a.modDate = new Date(2025, 6, 1)");
  };
  change(old_, 0, "reworded", "Second");
  change(old_, 0, "both", "Second");
  change(new_, 1, "both", "Other");
  for (const char* name : names)
    gCHVActionHandlers.at(MigrationStatus_K)
        .setState(new_.named(name, 1), name == std::string("doubtful") ? MigrationDoubtful_K : MigrationConfirmed_K);
  for (const std::string name : {"answered", "doubtful"})
    old_.add("answer to " + name, "type: 'Text', point: [178, 712], inReplyTo: '" + name + "'");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));

  const struct {
    const char *name, *words;
    bool isPending;
  } expected[] = {{"untouched", "First", false},
                  {"answered", "First", true},
                  {"reworded", "Second", true},
                  {"both", "Other", true},
                  {"doubtful", "First", false}};
  for (const auto& [name, words, isToBeConfirmed] : expected) {
    EXPECT_EQ(new_.named(name, 1)->getParamAsText(contents_K).utf8(), words) << name;
    EXPECT_EQ(isPending(new_.named(name, 1)), isToBeConfirmed) << name;
  }
  EXPECT_TRUE(isDoubtful(new_.named("doubtful", 1)));
}

TEST_F(MigrationTest, aMarkOnAPartOfAWordStaysOnItsLetters) {
  old_.add("one", "type: 'StrikeOut', quads: [" + quadOver(0, 1, 2) + "]");    // H[e]rons
  old_.add("end", "type: 'Highlight', quads: [" + quadOver(0, 19, 22) + "]");  // shal[low]
  old_.add("over", "type: 'Highlight', quads: [" + quadOver(0, 4, 9) + "]");   // Hero[ns st]and
  ASSERT_TRUE(Migration::migrate(old_, new_, false));
  const auto expectQuad = [&](const char* name, int line, int first, int end) {
    CAgg quads = new_.named(name, 1)->getParam(quads_K);
    ASSERT_EQ(quads.toVector().size(), 1u) << name;
    const HSFixedQuad quad = quads[0].toFixedQuad();
    expectNear(CFPPoint::fromFixed(quad.bottomLeft), 100 + 6 * first, 698.5 - 20 * line);
    expectNear(CFPPoint::fromFixed(quad.bottomRight), 100 + 6 * end, 698.5 - 20 * line);
    EXPECT_TRUE(isPending(new_.named(name, 1))) << name;
  };
  expectQuad("one", 4, 1, 2);
  expectQuad("end", 4, 19, 22);
  expectQuad("over", 4, 4, 9);
}

TEST_F(MigrationTest, aMarkStaysOnTheWordsThatAreLeft) {
  const Version before(taggedText({{"Herons stand in shallow water"}})), after(taggedText({{"Herons stand on rocks"}}));
  before.add("mark", "type: 'Highlight', quads: [" + quadOver(0, 7, 29) + "]");
  ASSERT_TRUE(Migration::migrate(before, after, false));
  const CPDAnnot* const mark = after.named("mark", 0);
  EXPECT_EQ(mark->getSubtype(), Highlight_K);
  expectNear(after.rectOf("mark", 0).center(), 100 + 6 * 9.5, 703);
  EXPECT_TRUE(isDoubtful(mark));
}

// Each letter is 10 points wide, and each line begins at x = 100.
PdfText chineseText(const std::vector<std::u16string>& lines) {
  std::string contents = "BT /F 10 Tf 20 TL 100 720 Td";
  for (const std::u16string& line : lines) {
    contents += " <";
    for (const char16_t letter : line)
      for (const int shift : {12, 8, 4, 0}) contents += "0123456789abcdef"[letter >> shift & 15];
    contents += ">'";
  }
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type0 /BaseFont "
      "/STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [<< /Type /Font /Subtype /CIDFontType0 /BaseFont "
      "/STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> /DW 1000 >>] >> >> >> >>");
  text.addStream("", contents + " ET");
  return text;
}

TEST_F(MigrationTest, aMarkInAScriptWithoutBlanksStaysOnItsLettersWhereverLinesBreak) {
  const Version before(chineseText({u"苍鹭站在浅水里等待鱼儿经过", u"五月里有人两次看见水獭"})),
      after(chineseText({u"前言", u"苍鹭站在浅水里等", u"待鱼儿经过五月里", u"有人两次看见水獭"}));
  before.add("mark", "type: 'Highlight', quads: [[160,708,210,708,160,698,210,698]]");  // 里等待鱼儿
  before.add("note", "type: 'Text', point: [185, 682]");                                // on 见
  ASSERT_TRUE(Migration::migrate(before, after, false));
  CAgg quads = after.named("mark", 0)->getParam(quads_K);
  ASSERT_EQ(quads.toVector().size(), 2u);
  expectNear(CFPPoint::fromFixed(quads[0].toFixedQuad().bottomLeft), 160, 676.5);
  expectNear(CFPPoint::fromFixed(quads[1].toFixedQuad().bottomRight), 130, 656.5);
  EXPECT_NEAR(after.rectOf("note", 0).center().h, before.rectOf("note", 0).center().h - 30, 1);
  EXPECT_NEAR(after.rectOf("note", 0).center().v, before.rectOf("note", 0).center().v - 40, 1);
  for (const char* name : {"mark", "note"}) EXPECT_TRUE(isPending(after.named(name, 0))) << name;
}

// Other programs leave the drawing to the viewer, and some a rectangle that has nothing to do with it.
TEST_F(MigrationTest, whatNobodyHasDrawnYetKeepsItsShape) {
  const Version undrawn(pagesOfText(
      {{{"Herons wait"}, {"/Subtype /Line /Subj (side) /C [1 0 0] /L [300 300 300 500] /Rect [100 700 100 700]"}}}));
  const Version after(pagesOfText({{{"Herons wait"}}}));
  ASSERT_TRUE(Migration::migrate(undrawn, after, false));
  expectNear(after.rectOf("side", 0).center(), 300, 400);
  EXPECT_GT(after.rectOf("side", 0).height(), 190);
}

TEST_F(MigrationTest, aReplacementStaysOneOnItsWordsOrBecomesTwoNotes) {
  old_.add("insert", "type: 'Caret', rect: [132, 697, 140, 703]");
  old_.add("cross", "type: 'StrikeOut', inReplyTo: 'insert', refType: 'Group', quads: [" + quadOver(0, 0, 6) + "]");
  old_.add("lost", "type: 'Caret', rect: [138, 557, 146, 563]");
  old_.add("lostCross", "type: 'StrikeOut', inReplyTo: 'lost', refType: 'Group', quads: [" + quadOver(7, 0, 7) + "]");
  ASSERT_TRUE(Migration::migrate(old_, new_, false));

  expectNear(new_.rectOf("cross", 1).center(), 118, 622.5);
  EXPECT_EQ(new_.named("cross", 1)->getReferencedAnnot(), new_.named("insert", 1));
  for (const char* name : {"lost", "lostCross"}) EXPECT_EQ(new_.named(name, 1)->getSubtype(), Text_K);
}

TEST_F(MigrationTest, aMarkWhoseWordsNowLieOnTwoPagesBecomesTwo) {
  const Version split(taggedText({{kOld[0]}, {kOld[1]}}));
  old_.add("mark", "type: 'Highlight', quads: [" + quadOver(0, 24, 29) + "," + quadOver(1, 0, 3) + "]");
  ASSERT_TRUE(Migration::migrate(old_, split, false));
  expectNear(split.rectOf("mark", 0).center(), 259, 702.5);
  expectNear(split.rectOf("mark", 1).center(), 109, 702.5);
}

TEST_F(MigrationTest, withoutWordsInCommonAllStayWhereTheyWere) {
  const ShownComments circle{{},
                             {},
                             {"/Subtype /Square /Rect [10 10 50 50] /Subj (a) /IRT A2",
                              "/Subtype /Text /Rect [10 10 30 30] /Subj (b) /IRT A1"}};
  const Version cyclic(taggedText({{"Quite another text"}}, "4 0 R 7 0 R")), empty(taggedText({{}}));
  cyclic.add("box", "type: 'Square', rect: [100, 695, 150, 710]");
  ASSERT_TRUE(Migration::migrate(cyclic, empty, false));
  ASSERT_TRUE(Migration::migrate(circle, empty, false));
  expectNear(empty.rectOf("box", 0).center(), 125, 702.5);
  expectNear(empty.rectOf("a", 0).center(), 30, 30);
  empty.named("b", 0);
  EXPECT_FALSE(Migration::migrate(new_, old_, false)) << "there are no comments";
}

TEST_F(MigrationTest, aScriptNeedsTheObjectOfTheViewersTests) {
  old_.add("Typo", "type: 'Text', point: [178, 712], author: 'R1'");
  const std::string path = viewer::shownOf(old_.shown()).path();
  EXPECT_NE(new_.run("this.migrateAnnotsFrom({}, '" + path + "')"), "true");
  EXPECT_FALSE(new_.isModified());

  {
    const viewer::ScriptEngine::Scope scope;
    NewScriptObject(QSHFT::globalObject(QSHFT::applicationContext()), "Feat");
  }
  EXPECT_EQ(new_.run("this.migrateAnnotsFrom(Feat, '" + path + "', true)"), "true");
  EXPECT_NE(new_.named("[R1] Typo", 1)->getParamAsText(author_K).utf8(), "R1");
}

using MigrationWindowTest = WindowDriver;

TEST_F(MigrationWindowTest, thePersonChoosesTheOldVersionAndSeesWhatWaits) {
  open(taggedText(kNew));
  choose({"Comments", "Migrate Comments..."});
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("OK")));
  press("Escape");

  const HVDoc target = document;
  open(taggedText({kOld}));
  viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model,
                           "this.addAnnot({type: 'Highlight', contents: 'Which May?', quads: [" + quadOver(3, 26, 29) +
                               "]});" + "this.addAnnot({type: 'Highlight', contents: 'Really?', quads: [" +
                               quadOver(7, 0, 14) + "]})",
                           "");
  open(taggedText(kNew));
  viewer::closeShown(target);
  choose({"Comments", "Migrate Comments..."});
  takePicture("migrate-dialog");
  click("OK");
  ASSERT_TRUE(waitFor([] { return !HavrViewUserInterface::isAtWork({}); }));
  widget("Which May?");
  takePicture("migrate-done");
  EXPECT_EQ(saved(1, "/Highlight").size(), 1u);
  std::set<std::string> states;
  for (QPDFObjectHandle note : saved(1, "/Text"))
    if (note.hasKey("/State")) states.insert(note.getKey("/State").getUTF8Value());
  EXPECT_EQ(states, (std::set<std::string>{"MigrationDoubtful", "MigrationPending"}));

  choose({"Comments", "Migrate Comments..."});
  viewer::takeAlertLog();
  click("OK");
  ASSERT_TRUE(waitFor([] { return !HavrViewUserInterface::isAtWork({}); }));
  EXPECT_NE(viewer::takeAlertLog().at(0).find("not here already"), std::string::npos);
}

}  // namespace
