// Marking for redaction: with the mouse, and for other plug-ins.
#include "host/api/XFA.h"
#include "host/core/Tables.h"
#include "host/pdf/pages/TextSelections.h"
#include "plugin/stamps/redaction/CHVRedactTool.h"
#include "plugin/viewer/PDTextSelectParams.h"
#include "tests/plugin/stamps/redaction/RedactionDriver.h"
#include "tests/support/QueuedAnswers.h"

namespace {

// Marks are made here by mouse gestures and by the calls open to other plug-ins, and both end up
// in the same list, which the tests read back through marks(). Positions are compared in page
// coordinates, from a mark's rectangle or its first quad. Selections are held by an owning wrapper
// while their raw handles go to the call. The later tests swap in a form table or a permission
// filter to see when marking is refused or comes with a warning.
class CHVRedactToolTest : public RedactionDriver {
 protected:
  CFPRect rectOf(size_t mark) { return CFPRect::fromFixed(marks().at(mark)->getParam(rect_K).toFixedRect()); }
  // Compares two opposite corners of the mark's first quad only; if the bottom left is wrong, that
  // failure is returned and the top right is not looked at.
  testing::AssertionResult covers(size_t mark, double left, double bottom, double right, double top) {
    const HSFixedQuad quad = CHVRedact::getRegions(*marks().at(mark)).front();
    const testing::AssertionResult first = isAt(CFPPoint::fromFixed(quad.bottomLeft), left, bottom);
    return first ? isAt(CFPPoint::fromFixed(quad.topRight), right, top) : first;
  }
  // The selection starts on the first page and stops before the letter at end: 0 to 6 takes in the
  // whole of "Secret". Keep the result in a variable for as long as its raw handle is used.
  viewer::OwnedTextSelection letters(int32_t begin, int32_t end, int32_t lastPage = 0) {
    return viewer::OwnedTextSelection(
        viewer::selectText(viewer::documentOf(model), viewer::TextPlace{0, begin}, viewer::TextPlace{lastPage, end}));
  }
};

TEST_F(CHVRedactToolTest, theWholeToolbarCanBeReachedByKeyAndInANarrowWindow) {
  open(pagesOfText({{{"Dear Ann Lee, hello"}}}));
  showToolbar();
  gtk_widget_grab_focus(widget("Redaction Properties"));
  press("Right");
  press("space");
  EXPECT_TRUE(showsWindow("Search and Redact"));
  press("Escape");

  GtkWidget* const frame = documentWindow();
  gtk_window_resize(GTK_WINDOW(frame), 480, frame->allocation.height);
  // The button leaves the toolbar only after the resize has been handled, and the arrow is of use
  // only from then on.
  ASSERT_TRUE(waitFor([&] { return !shows("Search and Redact"); }));
  GtkWidget* const toolbar = gtk_widget_get_ancestor(widget("Redaction Properties"), GTK_TYPE_TOOLBAR);
  // Half the width, less 12, moves the click from the middle of the toolbar to just inside its
  // right end.
  click(at(toolbar).movedBy(toolbar->allocation.width / 2 - 12, 0));  // the arrow at the end
  choose({"Search and Redact"});
  EXPECT_TRUE(showsWindow("Search and Redact"));
}

TEST_F(CHVRedactToolTest, textIsSelectedAndAnywhereElseAnAreaIsDrawn) {
  open(pagesOfText({{{"Dear Ann Lee, hello"}}}));
  showToolbar();
  click("Mark for Redaction");
  window("Using Redaction Tools");
  takePicture("redaction-tips");
  click("OK");

  // Letter 6 is the middle of "Ann", so the double click takes letters 5 to 7, and the mark runs
  // from the start of letter 5 to the start of letter 8, with half a point added on each side.
  doubleClick(at(xOfLetter(6), yOfLine(0)));
  drag(at(xOfLetter(14) + 1, yOfLine(0)), at(xOfLetter(17), yOfLine(0)));
  // Drawn from the upper right to the lower left; the mark must still come out with left 200 and
  // right 300.
  drag(at(300, 600), at(200, 550));
  // Starts on text, where a plain drag would select letters; with Ctrl held it draws an area,
  // which gets no margin.
  drag(at(xOfLetter(1), yOfLine(0)), at(150, 650), "ctrl");
  drag(at(400, 600), at(500, 600));  // a line is no area
  click(at(400, 500));
  takePicture("redaction-marks");
  ASSERT_EQ(marks().size(), 4u);
  EXPECT_TRUE(covers(0, xOfLetter(5) - 0.5, 696, xOfLetter(8) + 0.5, 713));
  EXPECT_TRUE(covers(1, xOfLetter(14) - 0.5, 696, xOfLetter(17) + 0.5, 713));
  EXPECT_TRUE(covers(2, 200, 550, 300, 600));
  EXPECT_TRUE(covers(3, xOfLetter(1), 650, 150, yOfLine(0)));
  EXPECT_EQ(activeTool(), "Redact");
  EXPECT_EQ(colorAt(130, 670), kWhite) << "only under the pointer does a mark look like a redaction";
  moveTo(at(130, 680));
  EXPECT_EQ(colorAt(130, 670), kBlack);

  // Undo takes back the newest mark alone, and redo returns it to the same place in the list,
  // index 3.
  undo();
  EXPECT_EQ(marks().size(), 3u);
  choose({"Edit", "Redo*"});
  EXPECT_TRUE(covers(3, xOfLetter(1), 650, 150, yOfLine(0)));

  drag(at(250, 575), at(350, 500));  // a mark is selected, and stays where it is
  EXPECT_TRUE(covers(2, 200, 550, 300, 600));
  press("Delete");
  EXPECT_EQ(marks().size(), 3u);
}

TEST_F(CHVRedactToolTest, anAreaEndsAtTheEdgeOfThePage) {
  open({{}});
  setZoom(0.5);
  chooseMarkingTool();
  // The pointer is let go well to the right of the page, which is 612 wide, so the mark has to be
  // cut off at 612.
  drag(at(500, 700), at(611, 600).movedBy(90, 0));
  ASSERT_EQ(marks().size(), 1u);
  EXPECT_NEAR(rectOf(0).right, 612, 0.01);
  CHVRedactTool::createRedactionFromRegion(document, CFPRect{10, 612, 700, 100}.toFixedRect(), 0);
  EXPECT_EQ(marks().size(), 1u);
}

TEST_F(CHVRedactToolTest, aDoubleClickTakesACommentOnThePageThatListsIt) {
  // The highlight claims to lie on the first page, which is object 5.
  open(pagesOfText({{},
                    {{"Dear Ann"},
                     {"/Subtype /Highlight /P 5 0 R /C [1 1 0] /Rect [158 694 198 716] "
                      "/QuadPoints [160 714 196 714 160 696 196 696]"}}}));
  chooseMarkingTool();
  const Spot spot = at(175, 705, 1);
  hold("ctrl");
  doubleClick(spot);
  release("ctrl");
  ASSERT_EQ(marks().size(), 1u);
  EXPECT_EQ(marks()[0]->getPage(), 1);
  // These are the corners from the highlight's QuadPoints; its Rect is 2 points larger on every
  // side and is not what gets marked.
  EXPECT_TRUE(covers(0, 160, 696, 196, 714));
}

TEST_F(CHVRedactToolTest, theMarginOfTextIsHalfAPointWhicheverWayItRuns) {
  // The four matrices turn the text by 0, 90, 180 and 270 degrees.
  for (const char* matrix : {"1 0 0 1", "0 1 -1 0", "-1 0 0 -1", "0 -1 1 0"}) {
    open(pagesOfText(
        {{.lines = {}, .moreContents = std::string("BT /F 20 Tf ") + matrix + " 300 400 Tm (Secret) Tj ET"}}));
    const auto word = letters(0, 6);
    // In turned text a quad's top left need not be the upper left on the page, so the box around
    // two opposite corners is taken to make the sides comparable.
    const auto boxOf = [](const HSFixedQuad& quad) {
      return CFPRect::fromFixed(CPDAnnotImpl::calcBBox({{quad.topLeft, quad.bottomRight}}));
    };
    const CFPRect text = boxOf(PDTextSelectToFixedQuadVector(word.get()).at(0));
    const PDTextSelect selection = word.get();
    CommentRedactTextSelectArray(document, &selection, 1, nullptr, nullptr, 1, 0);
    const CFPRect mark = boxOf(CHVRedact::getRegions(*marks().at(0)).at(0));
    for (const double margin :
         {text.left - mark.left, text.bottom - mark.bottom, mark.right - text.right, mark.top - text.top})
      EXPECT_NEAR(margin, 0.5, 0.001) << matrix;
  }
}

TEST_F(CHVRedactToolTest, manySelectionsAreOneStepWithProgress) {
  open(pagesOfText({{{"abcdefghijklmnopqrstuvwxyz"}}, {{"more"}}}));
  std::vector<viewer::OwnedTextSelection> owned;
  std::vector<PDTextSelect> selections;
  for (int32_t letter = 0; letter < 25; ++letter)
    selections.push_back(owned.emplace_back(letters(letter, letter + 1)).get());
  // Static because the callbacks below are lambdas without captures, which could not reach a local
  // variable.
  static Texts told;
  const HSProgressMonitor monitor{.setValue = [](int32_t value, void*) { told.push_back(std::to_string(value)); },
                                  .getValue = [](void*) { return 0; },
                                  .setText = [](HSText text, void*) { told.push_back(CHSText(text).utf8()); }};
  const HSProgress progress{.monitor = &monitor};
  CommentRedactTextSelectArray(document, selections.data(), 25, &progress, CHSText("No. $PAGE_ONE$").get(), 10, 0);
  // With 25 selections and a step of 10, progress is told after the 10th and the 20th, and the
  // last five go unreported. The exchange also empties the list for the second call further down.
  EXPECT_EQ(std::exchange(told, {}), (Texts{"1", "No. 10", "2", "No. 20"}));
  EXPECT_EQ(marks().size(), 25u);
  // Letters 3 to 8 are covered by six separate marks that together count as redacted; the next
  // selection runs on to the second page, where nothing is marked.
  EXPECT_TRUE(CommentIsTextSelectedRedacted(model, letters(3, 9).get()));
  EXPECT_FALSE(CommentIsTextSelectedRedacted(model, letters(3, 2, 1).get()));
  undo();
  EXPECT_TRUE(marks().empty());

  // A step of 0 with no text still marks both selections but reports nothing.
  CommentRedactTextSelectArray(document, selections.data(), 2, &progress, nullptr, 0, 0);
  EXPECT_EQ(marks().size(), 2u);
  EXPECT_TRUE(told.empty());
}

TEST_F(CHVRedactToolTest, nothingIsMarkedWithoutTheRightOrOnADynamicForm) {
  open(pagesOfText({{{"Dear Ann"}}}));
  chooseMarkingTool();
  // Tries both ways in, the call and the mouse, and returns the total number of marks in the
  // document, not the number added.
  const auto tryToMark = [&] {
    const auto word = letters(0, 4);
    const PDTextSelect selection = word.get();
    CommentRedactTextSelectArray(document, &selection, 1, nullptr, nullptr, 1, 0);
    drag(at(300, 600), at(200, 550));
    return marks().size();
  };
  HostTable forms("XFA", 2, &viewer::reportMissingOperation);
  forms.provide<XFA::documentIsDynamicForm, [](PDDoc) { return true; }>();
  // The global points to a local table, so it is set back to null before the test ends; with null
  // there, both attempts succeed.
  gXFAHFT = &forms;
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  EXPECT_EQ(tryToMark(), 0u);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  gXFAHFT = nullptr;
  EXPECT_EQ(tryToMark(), 2u);
  PDModel::setPermissionFilter(model, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  // Still the two marks from before: with every permission denied, neither attempt adds one.
  EXPECT_EQ(tryToMark(), 2u);
}

TEST_F(CHVRedactToolTest, whereMarksCannotBeAppliedTheFirstOneSaysSo) {
  open(pagesOfText({{{"Dear Ann"}}}));
  chooseMarkingTool();
  // Only permissions on pages are refused, so marks can still be made although they could not be
  // applied.
  PDModel::setPermissionFilter(
      model, [](PDDoc, int32_t object, int32_t) { return object == kPermPages ? kPermDenied : kPermGranted; });
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  drag(at(300, 600), at(200, 550));
  drag(at(300, 500), at(200, 450));
  EXPECT_EQ(marks().size(), 2u);
  const auto told = viewer::takeAlertLog();
  // Two marks were drawn but one warning was shown.
  ASSERT_EQ(told.size(), 1u);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "not applied", told.front());
}

}  // namespace
