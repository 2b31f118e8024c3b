/*
 * Checks the row of property controls that follows the selected annotations or the chosen tool.
 * Tests open a small PDF built from annotation dictionaries, select or draw something, use a
 * control by its id, and compare the displayed value, the saved dictionary or the undo result.
 * Defaults for new annotations live in the shared gCPDAnnotFactory, so several tests also check
 * that a choice changes the intended defaults and no others.
 */
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/plugin/ui/properties/PropertiesDriver.h"
#include "tests/support/PagesOfText.h"

namespace {

class PropertiesToolbarTest : public PropertiesDriver {
 protected:
  // The origin is in root window coordinates, so the value changes when a taller toolbar pushes
  // the pages down, but also if the whole window moves.
  int topOfPages() const {
    int left = 0, top = 0;
    gdk_window_get_origin(viewer::PageArea::of(view)->window(), &left, &top);
    return top;
  }
};

// The trailing space lets tests append further dictionary entries directly.
const std::string kSquare = "/Subtype /Square /F 4 /Rect [100 600 200 700] ";
const std::string kUnderline =
    "/Subtype /Underline /F 4 /Rect [130 560 200 575] /QuadPoints [130 575 200 575 130 560 200 560] /C [0 1 0] ";

TEST_F(PropertiesToolbarTest, twoRectanglesGetAColorAndAWidthAndNothingElse) {
  open({{kSquare + "/C [0 0 1] /Contents (One)",
         "/Subtype /Square /F 4 /Rect [300 600 400 700] /C [0 1 0] "
         "/Contents (Two) /BS << /W 2 >>"}});
  // Both clicks aim at the left edge of a square, x = 100 and x = 300, because these squares have
  // no fill.
  click(at(100, 650));
  EXPECT_EQ(valueOf("cwsc"), "Blue");
  click(at(300, 650), "shift");
  EXPECT_EQ(valueOf("cwsc"), "Mixed");
  EXPECT_EQ(valueOf("swln"), "Mixed");
  takePicture("toolbar-mixed");
  GtkWidget* const keyboard = focused();
  pick("cwsc", "Red");
  pick("swln", "3 pt");
  EXPECT_EQ(focused(), keyboard);

  const std::vector<QPDFObjectHandle> squares = saved(0, "/Square");
  for (QPDFObjectHandle square : squares) {
    EXPECT_EQ(entryOf(square, "/C"), "[ 1 0 0 ]");
    EXPECT_EQ(entryOf(square.getKey("/BS"), "/W"), "3");
  }
  EXPECT_EQ(textIn(squares[0]) + textIn(squares[1]), "OneTwo");
  EXPECT_NEAR(boxOf(squares[0]).left, 100, 2);
  EXPECT_NEAR(boxOf(squares[1]).left, 300, 2);
  // Each choice is its own undo step: one undo brings back the differing widths but leaves both
  // squares red.
  undo();
  select({0, 1});
  EXPECT_EQ(valueOf("swln"), "Mixed");
  EXPECT_EQ(valueOf("cwsc"), "Red");
}

TEST_F(PropertiesToolbarTest, aToolKeepsItsLookToItself) {
  open({{}});
  chooseTool("Arrow Tool");
  pick("cwsc", "Blue");
  pick("ssln", "Dashed 3 3");
  click(item("alpb"));
  takePicture("toolbar-arrows");
  click("Both");
  // With this on, the arrow tool survives the first drag, so the second drag also draws an arrow.
  // It is switched off again before the line tool is chosen.
  click("Keep tool selected");
  takePicture("toolbar-arrow-tool");
  drag(at(100, 700), at(200, 700));
  drag(at(100, 650), at(200, 650));
  EXPECT_EQ(activeTool(), "LineArrow");
  click("Keep tool selected");
  chooseTool("Line Tool");
  drag(at(100, 600), at(200, 600));

  const std::vector<QPDFObjectHandle> lines = saved(0, "/Line");
  ASSERT_EQ(lines.size(), 3u);
  for (QPDFObjectHandle arrow : {lines[0], lines[1]}) {
    EXPECT_EQ(entryOf(arrow, "/C"), "[ 0 0 1 ]");
    EXPECT_EQ(entryOf(arrow, "/LE"), "[ /ClosedArrow /ClosedArrow ]");
    EXPECT_EQ(entryOf(arrow.getKey("/BS"), "/D"), "[ 3 3 ]");
  }
  // The plain line must have none of the arrow's blue or dashes, and the defaults for squares must
  // stay solid too.
  EXPECT_EQ(entryOf(lines[2], "/C"), "[ 1 0 0 ]");
  EXPECT_EQ(paramOf(4, style_K).toHSAtom(), S_K);
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Square_K)[style_K].toHSAtom(), S_K);
}

TEST_F(PropertiesToolbarTest, theCloudToolIsKeptCloudyButSelectedPolygonsAreLeftAlone) {
  open({{"/Subtype /Polygon /Rect [50 620 120 680] /Vertices [55 625 115 625 85 675] /C [0 0 0]"}});
  // Stores a plain border as the cloud tool's default on purpose; choosing the tool must turn it
  // back to cloudy, without touching the polygon already on the page.
  gCPDAnnotFactory->setDefaults(Polygon_K, PolygonCloud_K, CAgg::HSAtomMap{{borderEffectStyle_K, S_K}});
  chooseTool("Cloud Tool");
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Polygon_K, PolygonCloud_K)[borderEffectStyle_K].toHSAtom(), C_K);
  select({0});
  EXPECT_EQ(valueOf("ssln"), "Solid");
  EXPECT_FALSE(isModified());
}

TEST_F(PropertiesToolbarTest, anUnderlineTurnsSquigglyWithItsNameAndReplies) {
  open({{kUnderline + "/NM (marked)", "/Subtype /Text /Rect [0 0 20 20] /IRT A1 /Contents (Why?)"}});
  select({0});
  pick("ulpb", "Squiggly");
  EXPECT_TRUE(saved(0, "/Underline").empty());
  EXPECT_EQ(textIn(only("/Squiggly"), "/NM"), "marked");
  // The reply must point to the squiggly annotation that took the underline's place, and after the
  // undo to an underline again.
  EXPECT_EQ(textIn(only("/Text").getKey("/IRT"), "/Subtype"), "/Squiggly");
  EXPECT_TRUE(shows("Underline Properties"));
  undo();
  EXPECT_EQ(textIn(only("/Text").getKey("/IRT"), "/Subtype"), "/Underline");
}

TEST_F(PropertiesToolbarTest, aSquigglyUnderlineHasTheColorThatItsToolShows) {
  open(pagesOfText({{{"The quick brown fox"}}}));
  chooseTool("Underline Text Tool");
  pick("ulpb", "Squiggly");
  pick("cwsc", "Blue");
  // Letters count from 0, so the drag runs from the "q" at 4 to the space at 9 and covers "quick".
  drag(at(xOfLetter(4), yOfLine(0)), at(xOfLetter(9), yOfLine(0)));
  EXPECT_EQ(entryOf(only("/Squiggly"), "/C"), "[ 0 0 1 ]");
}

TEST_F(PropertiesToolbarTest, whileTypingInANoteItsColorAndItsPropertiesAreAtHand) {
  open({{"/Subtype /Text /F 4 /Rect [100 700 120 720] /C [1 1 0] /Contents (Text)"}});
  doubleClick(at(108, 712));
  pick("ppcl", "Blue");
  // The "s" reaches the note only if picking a color left the keyboard there, which turns "Text"
  // into "Texts".
  type("s");
  press("alt+Return");
  window("Sticky Note Properties");
  EXPECT_EQ(entryOf(only("/Text"), "/C"), "[ 0 0 1 ]");
  EXPECT_EQ(textIn(only("/Text")), "Texts");
}

TEST_F(PropertiesToolbarTest, aChoiceForADeletedCommentGoesNowhere) {
  open({{kUnderline + "/NM (marked)"}});
  const CAgg defaults = gCPDAnnotFactory->getAllDefaults();
  select({0});
  click(item("cwsc"));
  // The position is taken while the list is open, so the click can still be aimed there once the
  // script has destroyed the annotation. The choice must then neither bring the comment back nor
  // end up in the tool defaults.
  const Spot red = at("Red");
  runScript("this.getAnnot(0, 'marked').destroy()");
  click(red);
  EXPECT_TRUE(saved(0).empty());
  EXPECT_EQ(gCPDAnnotFactory->getAllDefaults(), defaults);
}

TEST_F(PropertiesToolbarTest, whatMayNotChangeIsGrey) {
  open({{kSquare, "/Subtype /Square /F 132 /Rect [300 600 400 700]", kOneOfEach[8]}});
  select({0});
  EXPECT_TRUE(isEnabled("cwsc"));
  select({1});
  for (const char* id : {"cwfc", "cwsc", "ssln", "swln", "opts"}) EXPECT_FALSE(isEnabled(id)) << id;
  select({2});  // no border
  EXPECT_EQ(valueOf("ssln"), "No Border");
  EXPECT_FALSE(isEnabled("cwsc") || isEnabled("swln"));
  // Choosing a border style gives the annotation a border again, so its color and width become
  // editable.
  pick("ssln", "Solid");
  EXPECT_TRUE(isEnabled("cwsc") && isEnabled("swln"));

  // Denies changes to annotations alone and grants everything else. The first square, editable
  // above, must now be grey as well.
  PDModel::setPermissionFilter(
      model, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermDenied : kPermGranted; });
  select({0});
  EXPECT_FALSE(isEnabled("cwsc"));
}

TEST_F(PropertiesToolbarTest, noRowMovesThePageOrChangesTheDocument) {
  std::vector<std::string> comments = kOneOfEach;
  std::string dashes;
  for (int i = 0; i < 50; ++i) dashes += "2 ";
  // These entries strain the row's layout: fifty dashes, a width of 1000, colors with one, four or
  // no components, an author of 1,048,576 letters and one with line breaks. Selecting them must
  // neither resize anything nor write to the document.
  for (const std::string& strange :
       {"/BS << /W 0.3 /S /D /D [" + dashes + "] >> /C [0.5] /CA 7",
        std::string("/BS << /W 1000 /S /B >> /C [0 1 1 0]"), "/C [] /T (" + std::string(1 << 20, 'W') + ")",
        std::string("/T (one\ntwo\nthree)")})
    comments.push_back(kSquare + strange);
  comments.push_back("/Subtype /Text /Rect [0 0 20 20] /Name /Unheard");
  comments.push_back("/Subtype /Line /Rect [0 0 20 20] /L [0 0 20 20] /LE [/Unheard /Of]");
  open({comments});
  const int top = topOfPages(), width = documentWindow()->allocation.width;
  for (int i = 0; i < int(comments.size()); ++i) {
    select({i});
    takePicture("toolbar-" + std::to_string(i));
    EXPECT_EQ(topOfPages(), top) << i;
  }
  EXPECT_EQ(documentWindow()->allocation.width, width);
  EXPECT_FALSE(isModified());
}

TEST_F(PropertiesToolbarTest, inANarrowWindowTheTitleGivesWay) {
  open({{}});
  chooseTool("Arrow Tool");
  // A copy, so both resize calls use the original height even though the window's allocation
  // changes in between. Resizing is only a request to the window system, hence the waiting.
  const GtkAllocation size = documentWindow()->allocation;
  gtk_window_resize(GTK_WINDOW(documentWindow()), 720, size.height);
  EXPECT_TRUE(waitFor([&] { return !shows("Arrow Tool Properties"); }));
  gtk_window_resize(GTK_WINDOW(documentWindow()), 1100, size.height);
  EXPECT_TRUE(waitFor([&] { return shows("Arrow Tool Properties"); }));
}

TEST_F(PropertiesToolbarTest, aLongAuthorIsCutBetweenCharacters) {
  // The name is UTF-16: the letters a to k, a character stored as the surrogate pair D83D DE00,
  // then z. Cutting after twelve units would split the pair, so the text must end after the
  // eleventh letter.
  open({{kSquare + "/T <FEFF00610062006300640065006600670068006900 6A006B D83DDE00 007A>"}});
  select({0});
  EXPECT_EQ(textOf(item("attx")), "abcdefghijk…");
}

TEST_F(PropertiesToolbarTest, theKeyboardGoesInAndComesBack) {
  open({{kOneOfEach[0]}});
  select({0});
  GtkWidget* const page = focused();
  press("F6");
  EXPECT_EQ(focused(), item("cwsc"));
  press("Right");
  press("space");
  takePicture("toolbar-icons");
  // End moves to the last icon in the open list and Return applies it. The focus then returns to
  // the button that opened the list, and only Escape hands it back to the page.
  press("End");
  press("Return");
  EXPECT_EQ(paramOf(0, noteIcon_K).toEStr(), "UpLeftArrow");
  EXPECT_EQ(focused(), item("ilpb"));
  press("Escape");
  EXPECT_EQ(focused(), page);
  EXPECT_TRUE(shows("Sticky Note Properties"));
}

TEST_F(PropertiesToolbarTest, itCanBeHiddenForAllWindows) {
  open({{kSquare}});
  select({0});
  choose({"View", "Toolbars", "Properties"});
  EXPECT_FALSE(shows("Rectangle Properties"));
  // A document opened while the row is hidden must also come up without it.
  open({{kSquare}});
  select({0});
  EXPECT_FALSE(shows("Rectangle Properties"));
  choose({"View", "Toolbars", "Properties"});
  EXPECT_TRUE(shows("Rectangle Properties", documentWindow()));
}

TEST_F(PropertiesToolbarTest, theDocumentMayCloseUnderAnOpenList) {
  for (const char* id : {"cwsc", "ilpb", "opts"}) {
    open({{kOneOfEach[0]}});
    select({0});
    click(item(id));
    // Closes the document while the list is still open; settle then lets pending events run before
    // checking that no menu items remain.
    viewer::closeShown(document);
    settle();
    EXPECT_TRUE(menuItems().empty()) << id;
  }
}

}  // namespace
