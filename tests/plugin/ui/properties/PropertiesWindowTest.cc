/*
 * Drives the properties window by mouse, keyboard and script, and checks the outcome on the
 * screen, in the comments and in the saved file. A test opens a page, selects comments through
 * showProperties, changes fields with enter or pick, and reads back with fieldText, paramOf or the
 * saved entries. An open window follows the selection, so the order of selections matters: text or
 * a tick that is still pending belongs to the comment shown before.
 */
#include "host/view/page/ShownDocuments.h"
#include "tests/plugin/ui/properties/PropertiesDriver.h"

namespace {

class PropertiesWindowTest : public PropertiesDriver {
 protected:
  // Needs an open window; propertiesWindow() is null otherwise.
  static GtkWidget* properties() { return GTK_WIDGET(viewer::propertiesWindow()->window().gtkWindow()); }
  // Presses the shortcut only if the window is closed, since an open one takes up the new
  // selection by itself. The throw keeps later calls from using a window that is not there.
  void showProperties(std::initializer_list<int> indexes, std::string_view tab = {}) {
    select(indexes);
    if (!viewer::propertiesWindow()) press("alt+Return");
    if (!viewer::propertiesWindow()) throw std::runtime_error("the window did not open");
    if (!tab.empty()) click(at(tab, properties()));
  }
  std::string fieldText(std::string_view id) { return textOf(item(id, properties())); }
  // Replaces the whole text; the line feed at the end makes the field take it over.
  void enter(std::string_view id, const std::string& text) {
    click(item(id, properties()));
    press("ctrl+a");
    type(text + "\n");
  }
  // Walks through the fields of the tab in front and then through those of General, without
  // typing. General is in front afterwards.
  void visitAllFields() {
    for (int tab = 0; tab < 2; ++tab) {
      press("Tab", 12);
      click(at("General", properties()));
    }
  }
};

// The space at the end lets a test append further entries.
const std::string kSquare = "/Subtype /Square /F 4 /Rect [100 600 200 700] /C [1 0 0] ";
const std::string kNote = "/Subtype /Text /F 4 /Rect [100 700 120 720] /C [1 1 0] ";

TEST_F(PropertiesWindowTest, aRectangleGetsAnotherLookByKeyboardAndThreeUndosBringTheOldOneBack) {
  open({{kSquare}});
  // On the left border, as the square has no fill that could be clicked.
  click(at(100, 650));
  press("alt+Return");
  window("Rectangle Properties");
  press("alt+s");
  press("End");  // Cloudy 2
  press("alt+f");
  press("space");
  takePicture("properties-palette");
  click("Blue");
  EXPECT_EQ(colorAt(125, 680), kBlue);
  press("alt+p");
  type("50\n");
  // Half opaque, the fill mixes with the white page. The toolbar still names the colour itself.
  EXPECT_NE(colorAt(125, 680), kBlue);
  EXPECT_EQ(valueOf("cwfc", documentWindow()), "Blue");
  press("Escape");
  EXPECT_FALSE(viewer::propertiesWindow());

  EXPECT_EQ(entryOf(only("/Square"), "/BE"), "<< /I 2 /S /C >>");
  EXPECT_EQ(entryOf(only("/Square"), "/IC"), "[ 0 0 1 ]");
  // A typed percentage is stored half a percent higher: 50 as 0.505, and below 30 as 0.305.
  EXPECT_NEAR(only("/Square").getKey("/CA").getNumericValue(), 0.505, 0.001);
  // Opacity, fill and style, one step for each.
  press("ctrl+z", 3);
  EXPECT_EQ(colorAt(125, 680), kWhite);
  EXPECT_EQ(paramOf(0, borderEffectIntensity_K).todouble(), 0);
  EXPECT_EQ(paramOf(0, opacity_K).todouble(), 1);
}

TEST_F(PropertiesWindowTest, saveAndUndoWorkWhileItHasTheKeyboard) {
  open({{kSquare}});
  showProperties({0});
  press("alt+p");
  type("50\n");
  press("ctrl+s");
  EXPECT_FALSE(isModified());
  press("ctrl+z");
  EXPECT_EQ(paramOf(0, opacity_K).todouble(), 1);
  EXPECT_TRUE(viewer::propertiesWindow());
}

TEST_F(PropertiesWindowTest, whatDiffersIsNotWrittenUntilSomethingIsTyped) {
  open({{kNote + "/T (Ann) /CA 0.3 /Name /Key", kNote + "/T (Bob) /Name /Star"}});
  showProperties({0});  // its values must not linger
  showProperties({0, 1});
  // One note has an opacity of 0.3 and the other none, so there is no common value to show.
  EXPECT_EQ(fieldText("opac"), "");
  visitAllFields();
  EXPECT_EQ(fieldText("auth"), "Varies");
  click("Close");
  EXPECT_FALSE(isModified());

  showProperties({0, 1}, "General");
  enter("auth", "Cleo");
  EXPECT_EQ(paramOf(0, author_K), CAgg("Cleo"));
  EXPECT_EQ(paramOf(1, author_K), CAgg("Cleo"));
  undo();
  EXPECT_EQ(paramOf(1, author_K), CAgg("Bob"));

  showProperties({0}, "Appearance");
  showProperties({0, 1});
  // The field showed 30% for the first note a moment ago. Typing the same again must still count
  // as a change for both.
  enter("opac", "30");  // what was shown last
  EXPECT_NEAR(paramOf(1, opacity_K).todouble(), 0.305, 0.001);
  enter("opac", "150");
  // 150 is out of range, so the field returns to the value before.
  EXPECT_EQ(fieldText("opac"), "30%");
}

TEST_F(PropertiesWindowTest, lockingGreysTheFieldsAndIsOneStep) {
  open({{kNote, kNote}});
  showProperties({0, 1}, "General");
  // One click locks both notes, and the single undo below must free both.
  click("Locked");
  EXPECT_FALSE(isEnabled("auth"));
  EXPECT_FALSE(isEnabled("cwsc", documentWindow()));
  for (QPDFObjectHandle note : saved(0, "/Text")) EXPECT_TRUE(note.getKey("/F").getIntValue() & kAnnotLocked);
  undo();
  showProperties({0, 1}, "General");
  EXPECT_TRUE(isEnabled("auth"));
  EXPECT_FALSE(gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(widget("Locked"))));
  choose({"Edit", "Redo*"});
  EXPECT_FALSE(isEnabled("auth"));
}

TEST_F(PropertiesWindowTest, theHistoryListsEveryoneAndTheWindowEmptiesWithTheComment) {
  // Flag 30 contains Hidden, so the states do not appear on the page as notes. The braces in the
  // author's name must come out as they are and not be taken for a placeholder.
  const std::string state = "/Subtype /Text /F 30 /Rect [0 0 20 20] /StateModel (Review) ";
  open({{kNote + "/NM (first)", state + "/IRT A1 /State (Accepted) /T ({state}) /M (D:20260301101500)",
         state + "/IRT A2 /State (Rejected) /T (Bob) /M (D:20270402111500)"}});
  showProperties({0}, "Review History");
  takePicture("properties-history");
  // Looks for a line by its beginning and any other part, so the test does not depend on how a
  // date is written.
  const auto lists = [&](std::string_view start, std::string_view year) {
    return std::ranges::any_of(texts(properties()), [&](const std::string& line) {
      return line.starts_with(start) && line.find(year) != line.npos;
    });
  };
  EXPECT_TRUE(shows("Review history"));
  EXPECT_TRUE(lists("{state}: Accepted, ", "26"));
  EXPECT_TRUE(lists("Bob: Rejected, ", "27"));
  runScript("this.getAnnot(0, 'first').transitionToState('Review', 'Completed')");
  // An empty beginning fits every line, as the name of the script's author is left open here.
  EXPECT_TRUE(lists("", ": Completed, "));

  runScript("this.getAnnot(0, 'first').destroy()");
  takePicture("properties-empty");
  EXPECT_FALSE(shows("Review History"));
  EXPECT_TRUE(showsWindow("Properties"));
}

TEST_F(PropertiesWindowTest, whatIsBeingTypedGoesToTheCommentThatItWasTypedFor) {
  open({{kNote + "/Subj (First)", kSquare + "/Subj (Second)"}});
  showProperties({0}, "General");
  click(item("subj"));
  press("ctrl+a");
  type("Ty");
  // Changes another property of the comment in the middle of typing. The window learns of it but
  // must not reload the field, or "Ty" would be lost.
  runScript("this.getAnnots()[0].author = 'Somebody'");
  type("ped");
  // No Return was pressed: the change of selection itself must store the text, and in the first
  // comment, before the second one is shown.
  select({1});
  EXPECT_EQ(paramOf(0, subject_K), CAgg("Typed"));
  EXPECT_EQ(fieldText("subj"), "Second");
}

TEST_F(PropertiesWindowTest, aStyleLeavesDifferentWidthsAlone) {
  open({{kSquare + "/BS << /W 2 >>", kSquare + "/BS << /W 5 >>"}});
  showProperties({0, 1});
  // Widths 2 and 5 differ. The style below brings its dashes to both squares without writing a
  // common width.
  EXPECT_EQ(fieldText("bwid"), "");
  pick("styl", "Dashed 3");
  EXPECT_EQ(paramOf(1, dash_K), CAgg(CAgg::Vector{4.0, 4.0}));
  EXPECT_EQ(paramOf(0, width_K).todouble(), 2);
  EXPECT_EQ(paramOf(1, width_K).todouble(), 5);
}

TEST_F(PropertiesWindowTest, eachFieldWritesItsProperty) {
  open({kOneOfEach});
  // The numbers are places in kOneOfEach. The two rows for comment 8 build on each other: its
  // border has width 0, Solid makes it 1, No Border makes it 0 again. A leader length of -600 ends
  // at the limit of -500, and the last row turns an underline into a squiggly line.
  const struct {
    int comment;
    const char *field, *input;
    bool isChosen;
    HSAtom key;
    CAgg value;
  } cases[] = {
      {3, "tail", "Round", true, arrowEnd_K, Circle_K},
      {4, "llid", "-600", false, leaderLength_K, -500.0},
      {4, "leid", "7", false, leaderExtend_K, 7.0},
      {7, "widt", "2.5", false, width_K, 2.5},
      {8, "styl", "Solid", true, width_K, 1.0},
      {8, "styl", "No Border", true, width_K, 0.0},
      {9, "head", "Diamond", true, lineEnding_K, Diamond_K},
      {11, "styl", "Squiggly", true, type_K, Squiggly_K},
  };
  for (const auto& [comment, field, input, isChosen, key, value] : cases) {
    const CPDAnnot* const annot = gCPDAnnotFactory->fromPDAnnot(0, annotation(0, comment));
    showProperties({comment});
    gtk_window_move(GTK_WINDOW(gtk_widget_get_toplevel(item(field))), 300,
                    100);  // its long lists want to open downwards
    isChosen ? pick(field, input) : enter(field, input);
    EXPECT_EQ(annot->getParam(key), value) << field << " " << input;
  }
  showProperties({0});
  click("Cross");
  EXPECT_EQ(paramOf(0, noteIcon_K).toEStr(), "Cross");
}

TEST_F(PropertiesWindowTest, lookingAtEveryKindChangesNothing) {
  open({kOneOfEach});
  for (int i = 0; i < int(kOneOfEach.size()); ++i) {
    showProperties({i});
    if (shows("Appearance")) click(at("Appearance", properties()));
    takePicture("properties-" + std::to_string(i));
  }
  showProperties({15}, "General");
  takePicture("properties-general");
  // The contents of this attachment only repeat the file name, which appears in the name field and
  // not as a description.
  EXPECT_EQ(fieldText("dscr"), "");
  EXPECT_EQ(fieldText("namr"), "plan.txt");
  EXPECT_FALSE(isModified());
}

TEST_F(PropertiesWindowTest, strangeValuesShowAsTheyCanAndStay) {
  // A megabyte of text that begins with markup and an underscore, which must be shown as plain
  // characters. The subject further down holds half a surrogate pair, and the square an opacity
  // above 1, twelve dash lengths and a fill of four components.
  const std::string huge = "(<b>&_" + std::string(1 << 20, 'W') + ")";
  open(
      {{"/Subtype /FileAttachment /Rect [50 700 70 720] /FS << /F (a) >>",
        "/Subtype /FileAttachment /Rect [50 700 70 720] /T " + huge + " /Subj <FEFFD83D0041> /FS << /F " + huge + " >>",
        kSquare + "/CA 7 /BS << /W 1000 /S /D /D [1 2 3 4 5 6 7 8 9 10 11 12] >> /IC [0.1 0.2 0.3 0.4]"}});
  showProperties({0}, "General");
  const int width = properties()->allocation.width;
  showProperties({1});
  takePicture("properties-huge");
  // The long texts must not widen the window.
  EXPECT_EQ(properties()->allocation.width, width);
  EXPECT_TRUE(fieldText("auth").starts_with("<b>&_WW"));
  visitAllFields();
  showProperties({2}, "Appearance");
  takePicture("properties-strange");
  EXPECT_EQ(fieldText("opac"), "100%");
  visitAllFields();
  click("Close");
  // The opacity shows as 100% although the file says 7. Neither showing it nor passing through the
  // fields may write the corrected value back.
  EXPECT_FALSE(isModified());
}

TEST_F(PropertiesWindowTest, useAsDefaultKeepsTheLookButNeitherLockNorAuthor) {
  open({{kSquare + "/BS << /W 4 >> /T (Somebody else)", kSquare + "/BS << /W 9 >>"}});
  showProperties({1});
  click("Use as Default");
  // The defaults are taken from the comment that was shown when the box was ticked: width 9, not
  // the 4 of this one.
  showProperties({0});  // the tick was meant for the other one
  click("Close");
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Square_K)[width_K].todouble(), 9);

  showProperties({0});
  click("Use as Default");
  click("Locked");
  click("Close");
  const CAgg defaults = gCPDAnnotFactory->getDefaults(Square_K);
  EXPECT_EQ(defaults[width_K].todouble(), 4);
  EXPECT_FALSE(defaults[lock_K].toHSBool());
  EXPECT_NE(defaults[author_K].toEStr(), "Somebody else");
}

TEST_F(PropertiesWindowTest, forAToolItIsModalAndSetsOnlyThatToolsDefaults) {
  open({{}});
  rightClick(at("Arrow Tool"));
  choose({"Tool Default Properties..."});
  window("Arrow Tool Properties");
  takePicture("properties-tool");
  EXPECT_TRUE(viewer::propertiesWindow()->isModal());
  enter("bwid", "5");
  click(at("General", properties()));
  EXPECT_FALSE(isEnabled("auth"));
  enter("subj", "Pointer");
  EXPECT_EQ(fieldText("subj"), "Pointer");
  click("Close");
  EXPECT_EQ(HavrView::selectionType(document), kNoAtom);
  // Arrows are lines with an intent of their own. Their default becomes 5, while that of plain
  // lines stays 1.
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Line_K, LineArrow_K)[width_K].todouble(), 5);
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Line_K)[width_K].todouble(), 1);

  chooseTool("Typewriter");  // which has none
  rightClick(at("Typewriter"));
  EXPECT_EQ(std::ranges::count(menuItems(), "Tool Default Properties..."), 0);
}

TEST_F(PropertiesWindowTest, itFollowsTheDocumentsAndEndsWithTheLast) {
  open({{kSquare}});
  // open() puts the new document into `document`, so the first is kept here to be closed later.
  const HVDoc first = document;
  showProperties({0});
  open({{kNote}});
  select({0});
  window("Sticky Note Properties");
  click(item("sclr"));  // the palette is open
  viewer::closeShown(document);
  // With the note's document gone, the window turns to the one that remains and its selection.
  window("Rectangle Properties");
  viewer::closeShown(first);
  settle();
  EXPECT_FALSE(viewer::propertiesWindow());

  open({{}});
  rightClick(at("Oval Tool"));
  choose({"Tool Default Properties..."});
  viewer::closeShown(document);
  // The modal window need not be gone as soon as the call returns, hence the wait.
  EXPECT_TRUE(waitFor([] { return !viewer::propertiesWindow(); }));
}

TEST_F(PropertiesWindowTest, itComesBackWhereItWas) {
  open({{kSquare}});
  showProperties({0});
  gtk_window_move(GTK_WINDOW(properties()), 33, 444);
  // Lets the move take effect before the window is closed and its place is kept.
  settle();
  click("Close");
  showProperties({0});
  GdkPoint corner;
  gtk_window_get_position(GTK_WINDOW(properties()), &corner.x, &corner.y);
  EXPECT_EQ(std::pair(corner.x, corner.y), std::pair(33, 444));
}

}  // namespace
