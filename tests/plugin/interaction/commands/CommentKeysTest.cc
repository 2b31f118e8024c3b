/*
 * Works on comments with the keyboard alone, or nearly so: Tab selects, arrows move or resize, and
 * the usual shortcuts copy, paste, delete and undo. The tests open small documents and compare
 * rectangles, saved entries or the focus with what a reader sees on the screen, so turned pages
 * need their expectations in page coordinates. Most start with Tab, which selects the first
 * comment in reading order and gives the keys after it something to act on.
 */
#include "host/view/page/PageView.h"
#include "tests/plugin/interaction/handlers/CommentsInWindow.h"

using CommentKeysTest = CommentsInWindow;

TEST_F(CommentKeysTest, tabGoesThroughWhatIsShownInReadingOrder) {
  open({{square("c", 100, 100), square("b", 300, 600, "/Contents (second) /T (Ann)"), square("a", 100, 600),
         square("hidden", 100, 300, "/F 2"), "/Subtype /Text /NM (reply) /IRT A2", "/Subtype /Link /Rect [0 0 9 9]"},
        {},
        {"page /Rotate 180", square("e", 100, 600), square("d", 100, 100)}});
  // The order is top to bottom, then left to right, as displayed. On the third page, turned by 180
  // degrees, the lower square d is therefore on top and comes before e. The hidden comment, the
  // reply and the link are passed over, and after e it starts again.
  for (const char* next : {"a", "b", "c", "d", "e", "a"}) {
    press("Tab");
    ASSERT_EQ(selection(), next);
    const int32_t page = named(next)->getPage();
    EXPECT_TRUE(HavrView::firstShownPage(view) <= page && page <= HavrView::lastShownPage(view));
  }
  press("shift+Tab");
  EXPECT_EQ(selection(), "e");
  // Two steps on from e wrap round to a and reach b, the one with an author and a text to be read
  // out.
  press("Tab", 2);
  AtkObject* const page = gtk_widget_get_accessible(focused());
  EXPECT_STREQ(atk_object_get_name(page), "Rectangle comment");
  EXPECT_STREQ(atk_object_get_description(page), "Reply 1 of 2\nAnn\nsecond\nOpen Pop-Up Note");

  for (const char* keys : {"Menu", "shift+F10"}) {
    press(keys);
    EXPECT_TRUE(shows("Set Status")) << keys;
    press("Escape");
  }
  press("Return");
  EXPECT_TRUE(HavrViewUserInterface::popupIsOpen(named("b")->getAnnot()));
  // The first press closes the note, the second clears the selection.
  press("Escape", 2);
  EXPECT_EQ(HavrView::selectionType(document), kNoAtom);
  EXPECT_FALSE(isModified());
}

TEST_F(CommentKeysTest, arrowsMoveAndResizeAsThePageIsShown) {
  const struct {
    const char* page;
    const char* keys;
    // Given in page coordinates. On a page turned by 90 degrees its upward direction points right
    // on the screen, so Right adds 1 to bottom and top. Shift moves a single edge.
    CFPRect change;  // bottom, left, right, top
  } cases[] = {{"page", "Right", {0, 1, 1, 0}},
               {"page", "shift+Down", {-1, 0, 0, 0}},
               {"page", "shift+Left", {0, 0, -1, 0}},
               {"page /Rotate 90", "Right", {1, 0, 0, 1}},
               {"page /Rotate 90", "shift+Down", {0, 0, 1, 0}},
               {"page /Rotate 180", "shift+Right", {0, -1, 0, 0}},
               {"page /Rotate 270", "Up", {0, 1, 1, 0}}};
  for (const auto& [page, keys, change] : cases) {
    open({{page, square("a", 300, 400)}});
    const CFPRect before = rectOf("a");
    press("Tab");
    press(keys);
    EXPECT_EQ(rectOf("a"), (CFPRect{before.bottom + change.bottom, before.left + change.left,
                                    before.right + change.right, before.top + change.top}))
        << page << " " << keys;
    press("ctrl+z");
    EXPECT_EQ(rectOf("a"), before);
  }
}

TEST_F(CommentKeysTest, whatLiesOnTheGridStaysThereWhileItIsOn) {
  HavrViewUserInterface::setBooleanPreference("Originals", "SnapToGrid", true);
  open({{"page /Rotate 90", square("a", 90, 405)}});
  const CFPRect before = rectOf("a");
  press("Tab");
  press("Right");
  // With the grid on, one press goes 9 instead of 1, and the corner at 90 and 405 starts on
  // multiples of 9. The page is turned, so Right raises bottom and top.
  EXPECT_EQ(rectOf("a"), (CFPRect{before.bottom + 9, before.left, before.right, before.top + 9}));
  press("shift+Down");
  EXPECT_EQ(rectOf("a"), (CFPRect{before.bottom + 9, before.left, before.right + 9, before.top + 9}));
  // The preference would outlast this test and change the step in others.
  HavrViewUserInterface::removePreference("Originals", "SnapToGrid");
}

TEST_F(CommentKeysTest, stepsThroughTheHistoryShowWhatTheyChangeAndKeepTheSelection) {
  open({{square("a", 300, 400)}, {}, {square("b", 300, 400)}});
  const viewer::PageView& shown = viewer::pageViewOf(view);
  press("Tab");
  press("Right");
  EXPECT_EQ(selection(), "a");
  for (const char* key : {"ctrl+z", "ctrl+shift+z"}) {
    // Called for its side effect: asking for a point on the third page scrolls there, so that undo
    // and redo have to bring the first page back.
    at(300, 400, 2);
    ASSERT_GT(shown.firstShownPage(), 0);
    press(key);
    EXPECT_EQ(shown.firstShownPage(), 0) << key;
    EXPECT_EQ(selection(), "a") << key;
  }
}

TEST_F(CommentKeysTest, everyKindMovesAsAWholeAndIsPastedAsOne) {
  const struct {
    const char* entries;
    const char* points;  // the entry whose first number has to move along
  } kinds[] = {{"/Subtype /Line /L [110 610 190 650]", "/L"},
               {"/Subtype /Polygon /Vertices [110 610 190 610 150 650]", "/Vertices"},
               {"/Subtype /PolyLine /Vertices [110 610 190 610 150 650]", "/Vertices"},
               {"/Subtype /FreeText /IT /FreeTextCallout /DA (/Helv 9 Tf) /Contents (x) /RD [40 0 0 0] /CL [101 601 "
                "120 630 140 630]",
                "/CL"},
               {"/Subtype /Circle", "/Rect"},
               {"/Subtype /Text /F 28", "/Rect"}};
  for (const auto& [entries, points] : kinds) {
    SCOPED_TRACE(entries);
    open({{std::string(entries) + " /C [1 0 0] /NM (a) /Rect [100 600 200 660]"}});
    const auto firstNumber = [&, key = points](size_t index) {
      std::vector<QPDFObjectHandle> all = saved(0);
      // Pop-up notes are saved as annotations too. Without them index 0 is the original and 1 the
      // pasted copy.
      std::erase_if(all, [](QPDFObjectHandle one) { return one.getKey("/Subtype").isNameAndEquals("/Popup"); });
      return all.at(index).getKey(key).getArrayItem(0).getNumericValue();
    };
    press("Tab");
    press("Right");
    // Read after the first step, so whatever else that step rewrites does not count.
    const double before = firstNumber(0);
    press("Right", 5);
    EXPECT_NEAR(firstNumber(0), before + 5, 0.01);
    press("ctrl+c");
    press("ctrl+v");
    // The 25 are the 5 steps since the measurement plus 20 by which a pasted copy is set off from
    // its original.
    EXPECT_NEAR(firstNumber(1), before + 25, 0.01);
    press("Delete");
    EXPECT_EQ(snapshot().size(), 1u);
  }
}

TEST_F(CommentKeysTest, whatIsPastedTogetherLooksTheSameOnAPageTurnedOtherwise) {
  open({{square("a", 100, 600), square("b", 200, 570)}, {"page /Rotate 90"}});
  press("Tab");
  click(at(210, 580), "ctrl");
  press("ctrl+c");
  HavrView::goToPage(view, 1);
  press("ctrl+v");
  std::vector<QPDFObjectHandle> pasted = saved(1, "/Square");
  ASSERT_EQ(pasted.size(), 2u);
  const auto a = pasted[0].getKey("/Rect").getArrayAsRectangle(), b = pasted[1].getKey("/Rect").getArrayAsRectangle();
  // b was 100 to the right of a and 30 below. On this page right on the screen is up in page
  // coordinates and down is right, so the 100 shows in y and the 30 in x.
  EXPECT_NEAR(b.lly - a.lly, 100, 1) << "still to the right";
  EXPECT_NEAR(b.llx - a.llx, 30, 1) << "and below";
}

TEST_F(CommentKeysTest, copyingLeavesOutMarksOnTextAndSaysSo) {
  open({{square("a", 100, 600), square("b", 300, 600, "/IC [0 0 1]"),
         "/Subtype /Highlight /NM (m) /F 4 /C [1 1 0] /Rect [100 400 200 420] /QuadPoints [100 420 200 420 100 400 200 "
         "400]"}});
  // The blue square goes to the clipboard first, so a red one after pasting proves that the second
  // copy replaced it, although only one of two comments could be taken.
  select("b");
  press("ctrl+c");
  select("a");
  viewer::selectComments(document, std::vector{named("m")->getAnnot()});
  press("ctrl+c");
  EXPECT_TRUE(shows("1 of 2 comments were copied. Marks on text belong to their words and cannot be copied."));
  press("ctrl+v");
  const std::vector<QPDFObjectHandle> squares = saved(0, "/Square");
  ASSERT_EQ(squares.size(), 3u);
  EXPECT_EQ(QPDFObjectHandle(squares[2]).getKey("/IC").unparse(), "[ 1 0 0 ]");
  select("m");
  press("ctrl+c");
  EXPECT_TRUE(shows("Nothing was copied. Marks on text belong to their words and cannot be copied."));
}

TEST_F(CommentKeysTest, kindsWithoutAHandlerAreDeletedToo) {
  open({{"/Subtype /Stamp /Rect [100 600 200 660]", "/Subtype /Redact /Rect [100 500 200 560]",
         "/Subtype /Unheard /Rect [100 400 200 460]"}});
  for (int left = 2; left >= 0; --left) {
    press("Tab");
    press("Delete");
    // The count covers all annotations of the page, so a pop-up left behind by a deleted comment
    // would show as well.
    EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(model, 0)), left);
  }
}

TEST_F(CommentKeysTest, f6GoesRoundTheWindow) {
  open({{square("a", 100, 600)}});
  press("Tab");
  GtkWidget* const page = focused();
  press("shift+F6");
  EXPECT_TRUE(gtk_widget_get_ancestor(focused(), GTK_TYPE_TOOLBAR));
  std::set<GtkWidget*> stops = {focused()};
  // Goes on backwards until the focus lands on a stop seen before, which closes the circle at the
  // toolbar. From there a single F6 forwards leads back to the page, and the selection must have
  // survived the tour.
  do press("shift+F6");
  while (stops.insert(focused()).second);
  EXPECT_TRUE(stops.contains(page));
  press("F6");
  EXPECT_EQ(focused(), page);
  EXPECT_EQ(selection(), "a");
}
