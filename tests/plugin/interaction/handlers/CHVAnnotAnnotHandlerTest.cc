/*
 * Works on comments in a window as a reader would and checks what the handlers then show, select
 * and change. The tests open a page of named comments, send clicks, drags and keys, and compare
 * the names selected, the saved data or single pixels, where white inside a coloured comment means
 * a handle. Several of them alter preferences or handlers that the whole program shares, and put
 * them back for the tests after them. The last test needs no window and checks a plain mapping.
 */
#include "host/api/viewer/CommentsOnPage.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/PageView.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "tests/plugin/interaction/handlers/CommentsInWindow.h"
#include "tests/support/ShownComments.h"

using CHVAnnotAnnotHandlerTest = CommentsInWindow;

TEST_F(CHVAnnotAnnotHandlerTest, clicksSelectAndCapsLockIsNoModifier) {
  open({{square("a", 100, 600), square("b", 200, 600), square("c", 300, 600),
         "/Subtype /Stamp /NM (s) /Rect [400 600 460 660]"}});
  const struct {
    double x;
    const char* keys;
    // The clicks build on each other, so their order matters. Shift or ctrl adds a comment or
    // takes it out again. A plain click on one of several selected keeps them all, but on one that
    // is not selected it leaves that one alone. The names come in the order of the page: "as",
    // though s was first.
    const char* selected;
  } clicks[] = {{130, "", "a"},       {230, "shift", "ab"},  {330, "ctrl", "abc"}, {230, "", "abc"},
                {130, "shift", "bc"}, {130, "", "a"},        {130, "shift", ""},   {430, "", "s"},
                {130, "shift", "as"}, {230, "shift", "abs"}, {530, "", ""}};
  for (const auto& one : clicks) {
    click(at(one.x, 630), one.keys);
    EXPECT_EQ(selection(), one.selected) << one.x << one.keys;
  }
  press("Caps_Lock");
  click(at(130, 630));
  click(at(230, 630));
  press("Caps_Lock");
  // If Caps Lock counted as a modifier, the second click would add to the first and give "ab". The
  // key is pressed again before the check so that it does not stay on.
  EXPECT_EQ(selection(), "b");
  EXPECT_FALSE(isModified());
}

TEST_F(CHVAnnotAnnotHandlerTest, aClickIsForWhatLiesThereAndNotForASmallerOneBesideIt) {
  const auto highlight = [](const std::string& name, const std::string& rect, const std::string& quads) {
    return "/Subtype /Highlight /F 4 /C [1 1 0] /NM (" + name + ") /Rect [" + rect + "] /QuadPoints [" + quads + "]";
  };
  open({{highlight("above", "100 700 500 714", "100 714 500 714 100 700 500 700"),
         highlight("below", "100 685 160 699", "100 699 160 699 100 685 160 685"),
         // From the end of one line to the beginning of the next; its corners are written round the outline.
         highlight("two", "200 685 300 714", "280 700 300 700 300 714 280 714 200 685 220 685 220 699 200 699"),
         "/Subtype /Square /F 4 /NM (square) /IC [1 0 0] /Rect [400 600 406 606]",
         "/Subtype /Square /F 4 /NM (large) /IC [0 0 1] /Rect [300 500 399 650]"}});
  setZoom(1);
  const struct {
    double x, y;
    // At (274, 707) the point is within the /Rect of "two" but between its quads, so "above" gets
    // the click. At (396, 603) the small square is 4 points away, but "large" lies under the
    // pointer. At (130, 682) nothing does, and "below", 3 points higher, is near enough.
    const char* selected;
  } clicks[] = {{130, 702, "above"}, {130, 697, "below"}, {274, 707, "above"},  {290, 707, "two"},
                {210, 697, "two"},   {396, 603, "large"}, {403, 603, "square"}, {130, 682, "below"}};
  for (const auto& one : clicks) {
    // An empty spot is clicked first, so the selection from the last round cannot pass for the
    // answer.
    click(at(550, 400));
    click(at(one.x, one.y));
    EXPECT_EQ(selection(), one.selected) << one.x << " " << one.y;
  }
}

TEST_F(CHVAnnotAnnotHandlerTest, handlesFollowTheCommentAndItsLock) {
  open({{square("a", 100, 600), square("locked", 300, 600, "/IC [1 0 0] /F 132")}});
  click(at(130, 630));
  takePicture("selected");
  const CFPRect rect = rectOf("a");
  EXPECT_EQ(colorAt(at(rect.left, rect.top).movedBy(1, 1)), kWhite);
  drag(at(rect.right, rect.bottom), at(200, 560));
  // The bottom right handle moves right and bottom; the top has to stay where it was.
  EXPECT_NEAR(rectOf("a").right, 200, 2);
  EXPECT_NEAR(rectOf("a").top, rect.top, 0.1);
  EXPECT_EQ(colorAt(at(rectOf("a").right, rectOf("a").bottom).movedBy(-2, -2)), kWhite);
  // This changes the rectangle without the mouse, and the handles must go back with it.
  named("a")->setParam(rect_K, rect, kUserEdit);
  EXPECT_EQ(colorAt(at(rect.right, rect.bottom).movedBy(-2, -2)), kWhite);
  click(at(330, 630));
  EXPECT_EQ(selection(), "locked");
  // A locked comment can be selected but gets no handles, so its corner keeps the comment's own
  // colour.
  EXPECT_NE(colorAt(at(rectOf("locked").right, rectOf("locked").bottom).movedBy(-2, -2)), kWhite);
}

TEST_F(CHVAnnotAnnotHandlerTest, whatIsHiddenIsNeitherDrawnNorHit) {
  // A reply is not drawn on the page, while a member of a group is, though both have /IRT; /RT
  // /Group makes the difference. The flags of "toggled" hide it until the pointer is over it.
  open({{square("ann", 100, 600, "/IC [1 0 0] /T (Ann)"), square("reply", 200, 600, "/IC [1 0 0] /IRT A1"),
         square("member", 300, 600, "/IC [1 0 0] /IRT A1 /RT /Group"),
         square("toggled", 400, 600, "/IC [1 0 0] /F 288")}});
  EXPECT_EQ(colorAt(130, 630), kRed);
  EXPECT_EQ(colorAt(230, 630), kWhite);
  EXPECT_EQ(colorAt(330, 630), kRed);
  EXPECT_EQ(colorAt(430, 630), kWhite);
  moveTo(at(420, 620));
  EXPECT_EQ(colorAt(440, 640), kRed) << "it shows under the pointer";
  click(at(230, 630));
  EXPECT_EQ(selection(), "");
  // The pointer has left for the place of the reply, so the toggled comment is hidden again.
  EXPECT_EQ(colorAt(430, 630), kWhite);

  // A filtered comment must be out of reach of the mouse as well as out of sight, and filtering
  // must not count as a change to the document.
  gCPDAnnotFilter->filterAll(model, nullptr);
  EXPECT_EQ(colorAt(130, 630), kWhite);
  click(at(130, 630));
  EXPECT_EQ(selection(), "");
  gCPDAnnotFilter->clearRules(model);
  EXPECT_EQ(colorAt(130, 630), kRed);
  EXPECT_FALSE(isModified());
}

// The icon is 20 points wide; as large on the screen as it is drawn, it can be clicked.
TEST_F(CHVAnnotAnnotHandlerTest, anIconKeepsItsSizeAndStaysUpright) {
  const struct {
    double zoom;
    const char* page;
    bool scalesToFit;
    // How many times its own size the icon is drawn. It shrinks with the page at 0.5 but does not
    // grow beyond 1, unless the preference lets it follow the zoom up to 4.
    double times;
  } cases[] = {{4, "page", false, 1},
               {4, "page /Rotate 90", false, 1},
               {0.5, "page /Rotate 180", false, 0.5},
               {4, "page /Rotate 270", true, 4}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.page);
    // The comment refers to its appearance as object 5, so the stream has to be added right after
    // a file with one page and one comment; another object before it would shift the number.
    PdfText text =
        ShownComments::textOf({{one.page, "/Subtype /Text /F 28 /NM (n) /Rect [300 400 320 420] /AP << /N 5 0 R >>"}});
    text.addStream("/Subtype /Form /BBox [0 0 20 20]", "0 0 1 rg 0 0 20 20 re f");
    open(text);
    viewer::setPreference("HVGeneral", "ScaleToFitComments", one.scalesToFit);
    setZoom(one.zoom);
    viewer::PageView& shown = viewer::pageViewOf(view);
    const Spot before = at(300, 420), middle = at(viewer::PageArea::of(view)->widget());
    // Brings the icon's top left corner to the middle of the window, to leave room around it at 4
    // times the size. Positions on the screen change with this, so the corner is asked for again
    // afterwards.
    shown.scrollTo(shown.scrollX() + before.x - middle.x, shown.scrollY() + before.y - middle.y);
    settle();
    const Spot corner = at(300, 420);
    const int side = int(20 * viewer::screenScale() * one.times);
    // The icon extends to the right and down from its corner on the screen however the page is
    // turned, so the same offsets serve all cases.
    EXPECT_EQ(colorAt(corner.movedBy(side - 2, side - 2)), kBlue);
    EXPECT_EQ(colorAt(corner.movedBy(side + 3, side - 2)), kWhite);
    click(corner.movedBy(side + 8, side + 8));
    EXPECT_EQ(selection(), "");
    click(corner.movedBy(side - 2, side - 2));
    EXPECT_EQ(selection(), "n");
    const std::vector<uint32_t> beside =
        pixels(corner.movedBy(side + 1, side / 2), corner.movedBy(side + 14, side / 2 + 1));
    EXPECT_NE(beside, std::vector(beside.size(), kWhite)) << "a frame shows that it is selected";
    drag(corner.movedBy(side / 2, side / 2), corner.movedBy(side / 2 + 40, side / 2));
    // The icon went 40 pixels to the right, so this point is 3 pixels inside its new right edge.
    EXPECT_EQ(colorAt(corner.movedBy(side + 37, side - 3)), kBlue);
  }
  viewer::setPreference("HVGeneral", "ScaleToFitComments", false);
}

TEST_F(CHVAnnotAnnotHandlerTest, aToolTipTellsOfTheCommentUntilThatGoes) {
  open({{square("a", 100, 600, "/IC [1 0 0] /Contents (Is <this> right?) /T (" + std::string(51, 'n') + ")"),
         "/Subtype /Text /IRT A1", "/Subtype /Text /IRT A2", square("b", 160, 600, "/IC [1 0 0] /Contents (next)")}});
  // A reference into the shared table, so assigning to it changes the handler the window uses. The
  // copy below is what puts it back.
  CHVActionHandler& review = gCHVActionHandlers.at(Review_K);
  const CHVActionHandler usual = review;
  const HSAtom deferred = CAgg("Deferred").toHSAtom();  // as a script adds one
  CAgg::HSAtomMap states = usual.getStateTable();
  states[deferred][Name_K] = "Deferred";
  review = {Review_K, usual.getTitle(), states, None_K, false, true};
  review.setState(named("a"), deferred);
  moveTo(at(130, 630));
  ASSERT_TRUE(waitFor([&] { return tooltipShows("Is <this> right?"); }));
  takePicture("tooltip");
  // The name has 51 letters and is cut to 50 with dots. The second reply answers the first and not
  // the square, yet both are counted.
  EXPECT_TRUE(tooltipShows(std::string(50, 'n') + "... - Review Status : Deferred - 2 Replies"));
  review = usual;
  moveTo(at(200, 630));
  // The old tip has to be gone as soon as the pointer is on another comment, before the next one
  // appears.
  EXPECT_FALSE(tooltipShows("Is <this> right?"));
  ASSERT_TRUE(waitFor([&] { return tooltipShows("next"); }));
  named("b")->destroy(true);
  EXPECT_FALSE(tooltipShows("next"));
}

TEST_F(CHVAnnotAnnotHandlerTest, onlyTheMasterOfAGroupHasStatusMarks) {
  using Handler = CHVAnnotAnnotHandler;
  open({{square("master", 100, 600, "/Contents (text)"),
         square("member", 200, 600, "/Contents (text) /IRT A1 /RT /Group"), square("answered", 300, 600),
         "/Subtype /Text /IRT A3"}});
  gCHVActionHandlers.at(Review_K).setState(named("master"), Accepted_K);
  Handler& handler = *Handler::fromSubtype(Square_K);
  const auto marks = [&](const char* name) {
    return handler.getStatusFlags(named(name)->getAnnot(), view, Handler::kAllStatusMarks);
  };
  // The flags are compared as a whole, so this also shows that a state is not counted as a reply.
  // The member has a text as well but gets no mark.
  EXPECT_EQ(marks("master"), Handler::kStatusHasContents | Handler::kStatusHasState);
  EXPECT_EQ(marks("member"), 0u);
  EXPECT_EQ(marks("answered"), Handler::kStatusHasReplies);
  // Text and state together make one icon here, not two.
  EXPECT_EQ(handler.getAuxIconCount(named("master")->getAnnot(), view), 1);

  const Spot corner = at(160, 660);
  // A strip just right of the master's top right corner, where the marks are drawn. Turning the
  // preference off has to change it.
  const auto beside = [&] { return pixels(corner.movedBy(3, -12), corner.movedBy(16, 12)); };
  const std::vector<uint32_t> marked = beside();
  gCHVPrefMgr->setPref("showMarkupModifiers", false);
  EXPECT_NE(beside(), marked);
  gCHVPrefMgr->setPref("showMarkupModifiers", true);
}

TEST_F(CHVAnnotAnnotHandlerTest, aDoubleClickOpensTheNoteOfACommentOrOfItsGroup) {
  open({{square("master", 100, 600), square("member", 100, 500, "/IC [1 0 0] /IRT A1 /RT /Group"),
         square("one", 100, 400)}});
  doubleClick(at(130, 430));
  EXPECT_TRUE(HavrViewUserInterface::popupIsOpen(named("one")->getAnnot()));
  // The same double click closes a note that is open.
  doubleClick(at(130, 430));
  EXPECT_FALSE(HavrViewUserInterface::popupIsOpen(named("one")->getAnnot()));
  doubleClick(at(130, 530));
  // The member has no note of its own to show: the double click goes to the master, which is the
  // comment its /IRT names.
  EXPECT_TRUE(HavrViewUserInterface::popupIsOpen(named("master")->getAnnot()));
  EXPECT_FALSE(HavrViewUserInterface::popupIsOpen(named("member")->getAnnot()));
  EXPECT_FALSE(isModified());
}

TEST_F(CHVAnnotAnnotHandlerTest, undoBringsBackTheTextOfANoteWithItsDate) {
  open({{square("a", 100, 600, "/IC [1 0 0] /M (D:20200102030405Z)")}});
  const auto state = [this] {
    const CPDAnnot& annot = *named("a");
    const bool isOld = annot.getParam(modDate_K).toHSTimeRec().year == 2020;
    return annot.getParam(contents_K).toEStr().utf8() + (isOld ? ", 2020" : ", now");
  };
  choose({"Comments", "Show Comments List"});
  doubleClick(at(130, 630));
  type("One");
  press("Escape", 2);
  EXPECT_EQ(state(), "One, now");
  press("ctrl+z");
  // Typing changed the text and the date, and one undo has to take back both. Redo likewise
  // restores both.
  EXPECT_EQ(state(), ", 2020");
  press("ctrl+shift+z");
  EXPECT_EQ(state(), "One, now");
}

TEST_F(CHVAnnotAnnotHandlerTest, besideTheCommentsListTheNoteThatIsAskedForTakesTheKeyboard) {
  open({{square("a", 100, 600)}});
  const auto contents = [this] { return named("a")->getParam(contents_K).toEStr().utf8(); };
  choose({"Comments", "Show Comments List"});
  doubleClick(at(130, 630));
  type("One");
  // Leaving with Escape keeps what was typed; the check below depends on it.
  press("Escape", 2);
  EXPECT_EQ(contents(), "One");
  doubleClick(at(130, 630));
  type(" two");
  press("Escape", 2);
  // The note opens with the caret behind its old text, so the typing is added and does not replace
  // it.
  EXPECT_EQ(contents(), "One two");
  rightClick(at(130, 630));
  choose({"Open Pop-Up Note"});
  type(" three");
  press("Escape", 2);
  EXPECT_EQ(contents(), "One two three");

  // A new note made with the tool must take the keyboard in the same way, without a further click
  // into it.
  HavrView::setActiveTool(HavrView::toolOfType(Text_K), true);
  click(at(300, 630));
  type("New");
  press("Escape", 2);
  EXPECT_EQ(saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(), "New");
}

TEST_F(CHVAnnotAnnotHandlerTest, aGroupGoesToAnotherPageAsAGroup) {
  // The member comes before its master, so its /IRT points forward. The link has to survive the
  // move to the other page.
  open({{square("a", 100, 100, "/IC [1 0 0] /IRT A2 /RT /Group"), square("b", 200, 100)}, {}});
  setZoom(0.5);
  const auto before = snapshot();
  const Spot target = at(330, 630, 1);
  drag(at(130, 130), target);
  EXPECT_EQ(selection(), "ab");
  EXPECT_EQ(colorAt(at(rectOf("b").right, rectOf("b").bottom, 1).movedBy(-2, -2)), kWhite) << "a handle";
  EXPECT_EQ(saved(1, "/Square").size(), 2u);
  press("Escape");
  // The square "b" kept its distance of 100 from "a", so it is now around (430, 630). Clicking it
  // selects both, which shows that they are still a group.
  click(at(430, 630, 1));
  EXPECT_EQ(selection(), "ab");
  press("ctrl+z");
  EXPECT_EQ(snapshot(), before);
}

TEST_F(CHVAnnotAnnotHandlerTest, whatIsSelectedOutOfSightHasItsHandlesWhenItIsSeen) {
  open({{}, {}, {square("a", 100, 600), "/Subtype /Text /NM (reply) /IRT A1 /Rect [300 600 320 620]"}});
  select("a");
  // The comment was selected while its page was not in view, so its handle has to appear when the
  // page is first drawn.
  EXPECT_EQ(colorAt(at(rectOf("a").right, rectOf("a").bottom, 2).movedBy(-2, -2)), kWhite);
  select("reply");
  const std::vector<uint32_t> round = pixels(at(290, 630, 2), at(330, 590, 2));
  EXPECT_EQ(round, std::vector(round.size(), kWhite)) << "a reply is not on the page";
}

TEST_F(CHVAnnotAnnotHandlerTest, aToolDrawsOverACommentWhenThePointerStays) {
  constexpr int32_t kCross = 1000;
  open({{square("a", 100, 600)}});
  const CFPRect before = rectOf("a");
  HavrView::setActiveTool(HavrView::toolOfType(Square_K), false);
  moveTo(at(120, 640));
  // Over a comment the tool takes over once the pointer has rested there, so the test waits for
  // the cross. A drag begun earlier might go to the comment.
  ASSERT_TRUE(waitFor([] { return HavrView::currentCursor()->id == kCross; }));
  drag(at(120, 640), at(220, 540));
  EXPECT_EQ(snapshot().size(), 2u);
  // The drag began inside the old square, which must have stayed in place while a second one was
  // drawn.
  EXPECT_EQ(rectOf("a"), before);
}

// A handle's type goes on by one place, counterclockwise, for each quarter turn. Angles up to 45
// leave it, 46 to 134 are one quarter and 135 begins the second; 314 is still the third and 315
// counts as none. So the diagonals themselves belong to the even quarters. Negative angles work
// too, and a vertex has no side to change.
TEST(DragHandleTypes, turnWithTheCommentAtOddEdges) {
  const struct {
    HVDragHandleType type;
    int degrees;
    HVDragHandleType turned;
  } cases[] = {{kHVDragBottomLeft, 45, kHVDragBottomLeft},
               {kHVDragBottomLeft, 46, kHVDragBottomRight},
               {kHVDragBottomLeft, 134, kHVDragBottomRight},
               {kHVDragBottomLeft, 135, kHVDragTopRight},
               {kHVDragTop, 314, kHVDragRight},
               {kHVDragTop, 315, kHVDragTop},
               {kHVDragLeft, -90, kHVDragTop},
               {kHVDragVertex, 90, kHVDragVertex}};
  for (const auto& one : cases)
    EXPECT_EQ(CHVAnnotAnnotHandler::getAdjustedDragHandleType(one.type, one.degrees), one.turned) << one.degrees;
}
