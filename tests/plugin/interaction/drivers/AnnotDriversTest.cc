/*
 * Lets a second plug-in own comments through the table "COMMENTS" and checks what reaches it. The
 * plug-in registers a driver whose callbacks write into one string, and the tests compare that
 * string to see which calls came and in what order. A comment belongs to the driver when the
 * /Subtype in its /ExData names it. Input can also be forwarded through the table, to a comment or
 * to the active tool, and a tool that writes down its driver shows for whom it works.
 */
#include "host/api/COMMENTS.h"
#include "host/api/Handshake.h"
#include "host/api/Mox.h"
#include "host/plugins/PluginLoader.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "tests/plugin/interaction/handlers/CommentsInWindow.h"
#include "tests/plugin/script/ScriptComments.h"

namespace {

// A second plug-in that owns the comments of the driver "Model". It knows nothing of Marqel but the table "COMMENTS".
namespace modeller {

std::string heard;
HSAtom id() { return Core::atomFromText("Model"); }

// The assignment is meant: the table is kept for the calls through COMMENTS, and a null one makes
// the import fail.
bool importTables() { return (gCommentsHFT = Core::requestTable(Core::atomFromText("COMMENTS"), 0x00010000)); }

// The lambdas capture nothing, so they turn into plain function pointers. That is why what they
// hear goes into a global string.
void registerDriver() {
  const CommentAnnotDriver driver{
      .annotAdded = [](PDAnnot) { heard += "added "; },
      .getPageViewRect =
          [](PDAnnot, HVPageView) {
            return HVRect{1, 2, 3, 4};
          },
      .get3DAppearance =
          [](PDAnnot annot) { return Mox::entryValue(Mox::entryValue(PDModel::annotationObject(annot), AP_K), N_K); },
      .setCursor =
          [](PDAnnot, int32_t cursor) {
            heard += "cursor" + std::to_string(cursor) + " ";
            return true;
          },
      .updateExDataForImport = [](PDPage, MoxObj) { heard += "import "; }};
  COMMENTS::registerAnnotDriver(id(), &driver);
}

bool entryPoint(uint32_t, uint32_t* version, SetupProcedure** setup, PlatformData*) {
  *version = kHandshakeVersion;
  *setup = [](uint32_t, SetupRecord* record) {
    // The viewer asks in steps: the entry point hands out the setup, the setup hands out the
    // handshake, and that names the plug-in and the function that fetches its table.
    record->handshake = [](uint32_t, HandshakeRecord* handshake) {
      *handshake = {.extensionName = id(), .importTables = &importTables};
      return true;
    };
    return true;
  };
  return true;
}

}  // namespace modeller

// Writes down for whom it works, and fails when it is told to.
class Witness : public CHVTool {
 public:
  Witness() { init(); }
  HSAtom getToolType() const override { return Core::atomFromText("Witness"); }
  bool doClick(HVPageView, int32_t x, int32_t, int16_t, int16_t) override {
    // A "?" in the string would show that the tool was called without being marked as inside a
    // click.
    return note(isInDoClick() ? "click" : "?", x);
  }
  bool doRightClick(HVPageView, int32_t x, int32_t, int16_t, int16_t) override { return note("right", x); }
  bool doKeyDown(uint16_t key, int16_t) override { return note("key", key); }

 private:
  bool note(const char* event, int32_t value) {
    modeller::heard += std::string(event) + (getDriver() == modeller::id() ? "ForModel " : " ");
    // The event is written down before the error is raised, so a failing call is heard too. An x
    // or a key of 0 makes it fail.
    if (value == 0) raiseHostError(kErrorGeneric);
    return true;
  }
};

class AnnotDriversTest : public CommentsInWindow {
 protected:
  static void SetUpTestSuite() {
    // The plug-in is loaded before the base class sets up the suite. If its import has not run by
    // then, the table is fetched by hand below.
    viewer::loadLinkedPlugin(&modeller::entryPoint);
    CommentsInWindow::SetUpTestSuite();
    if (!gCommentsHFT) modeller::importTables();  // Marqel was running already, for other tests
  }
  void SetUp() override {
    CommentsInWindow::SetUp();
    // Registering anew for each test matters because the first test takes the driver away itself;
    // the string is cleared afterwards, so every test begins with silence.
    modeller::registerDriver();
    modeller::heard.clear();
  }
  void TearDown() override {
    COMMENTS::unregisterAnnotDriver(modeller::id());
    CommentsInWindow::TearDown();
  }
};

}  // namespace

TEST_F(AnnotDriversTest, aDriverOwnsTheCommentsThatNameIt) {
  open({{square("a", 100, 600), square("plain", 300, 600)}});
  const PDAnnot annot = named("a")->getAnnot();
  COMMENTS::setExtData(annot, CAgg2HSCab(CAgg::Map{{"Subtype", "Model"}, {"View", 7}}).get());
  QPDFObjectHandle data = saved(0)[0].getKey("/ExData");
  // The text in the map is saved as a name and the number as an integer.
  EXPECT_EQ(data.unparseResolved(), "<< /Subtype /Model /View 7 >>");

  CHVAnnotAnnotHandler& handler = *CHVAnnotAnnotHandler::fromAnnot(annot);
  EXPECT_EQ(handler.getRect(view, annot), (HVRect{1, 2, 3, 4}));
  EXPECT_NE(handler.getRect(view, named("plain")->getAnnot()), (HVRect{1, 2, 3, 4}));
  select("a");
  press("ctrl+c");
  // What the driver hears while copying does not count; the check is for the paste alone, where
  // the data is imported before the comment is announced.
  modeller::heard.clear();
  press("ctrl+v");
  EXPECT_EQ(modeller::heard, "import added ");

  COMMENTS::unregisterAnnotDriver(modeller::id());
  // The comment still names the driver here, but without a registered one the handler works out
  // the rectangle itself.
  EXPECT_NE(handler.getRect(view, annot), (HVRect{1, 2, 3, 4}));
  COMMENTS::setExtData(annot, nullptr);
  EXPECT_FALSE(saved(0)[0].hasKey("/ExData"));
}

TEST_F(AnnotDriversTest, scriptsGetTheViewOfADriverAndTheIconOfAHandler) {
  ScriptComments comments{{square("a", 100, 600, "/ExData << /Subtype /Model >>"), square("plain", 300, 600)}};
  // The driver answers with the /N entry of /AP, so the face is asked for before the script looks
  // at the icon.
  comments.comment(0, 0)->getFace(N_K);
  EXPECT_EQ(comments.run("typeof this.getAnnot(0, 'a').reviewIcon + typeof this.getAnnot(0, 'plain').reviewIcon"),
            "objectundefined");
  EXPECT_EQ(comments.run("this.getAnnot(0, 'plain').uiIcon.width"), "83");
}

TEST_F(AnnotDriversTest, forwardedInputReachesTheCommentOnItsOwnPage) {
  open({{}, {square("a", 100, 600)}});
  const PDAnnot annot = named("a")->getAnnot();
  EXPECT_TRUE(COMMENTS::toolIsActive());
  EXPECT_TRUE(COMMENTS::adjustCursor(modeller::id(), annot, view, 5, 5));
  // The comment that is passed decides and not the point: it lies on the second page and far from
  // (5, 5), and still it is selected.
  EXPECT_TRUE(COMMENTS::doClick(modeller::id(), annot, view, 5, 5, 0, 1));
  EXPECT_EQ(selection(), "a");
  run([&] { COMMENTS::doRightClick(modeller::id(), annot, view, 50, 50, 0, 1); });
  choose({"Delete"});
  EXPECT_TRUE(snapshot().empty());
  EXPECT_FALSE(COMMENTS::doClick(modeller::id(), {}, view, 5, 5, 0, 1)) << "the hand is no tool of Marqel";
}

TEST_F(AnnotDriversTest, theToolWorksForTheDriverOnlyDuringTheCall) {
  open({{square("a", 100, 600)}});
  // Static and not deleted, so the tool outlives the test in which it was active.
  static Witness& tool = *new Witness;
  tool.setActive(true, true);
  const HSAtom driver = modeller::id();
  EXPECT_FALSE(COMMENTS::toolIsActive());
  EXPECT_FALSE(COMMENTS::doClick(driver, named("a")->getAnnot(), view, 5, 5, 0, 1));
  EXPECT_TRUE(COMMENTS::doClick(driver, {}, view, 5, 5, 0, 1));
  EXPECT_TRUE(COMMENTS::doRightClick(driver, {}, view, 5, 5, 0, 1));
  EXPECT_TRUE(COMMENTS::adjustCursor(driver, {}, view, 5, 5));
  EXPECT_TRUE(COMMENTS::doKeyDown(driver, {}, view, 'k', 0));
  EXPECT_FALSE(COMMENTS::doKeyDown(Core::atomFromText("Stranger"), {}, view, 'k', 0));
  // There is one click in the string, so neither the call with the square nor the one for
  // "Stranger" reached the tool.
  EXPECT_EQ(modeller::heard, "clickForModel rightForModel cursor1000 keyForModel ");

  EXPECT_FALSE(COMMENTS::doClick(driver, {}, view, 0, 0, 0, 1));
  EXPECT_FALSE(guarded([&] { COMMENTS::doKeyDown(driver, {}, view, 0, 0); }));
  // Both calls before this failed inside the tool. The driver and the click mark must be reset on
  // that path too, or the next input would seem to come from the driver.
  EXPECT_EQ(tool.getDriver(), kNoAtom);
  EXPECT_FALSE(tool.isInDoClick());
  tool.setActive(false, true);
}
