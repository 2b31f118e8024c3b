/*
 * Places sticky notes by button, shortcut and menu, then reads them back from the saved file. It
 * covers where a note lands, how large its pop-up gets, and when a click must not make a new one.
 * Positions are in points on the page, while movedBy shifts by pixels on the screen, so expected
 * sizes depend on zoom and screen scale. Some tests change the shared annotation factory or a
 * permission filter and check the toolbar button as well.
 */
#include "host/api/viewer/Toolbars.h"
#include "host/pdf/documents/UndoHistory.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "tests/support/WithPageText.h"

namespace {

// Serves as the key for clicking the button, locating its pixels and finding its widget, so it has
// to match the button's text exactly.
constexpr char kButton[] = "Click the page with the Sticky Note tool to add a note at that location (S)";

class CHVNoteTest : public WithPageText {
 protected:
  static QPDFObjectHandle::Rectangle rectOf(QPDFObjectHandle annotation) {
    return annotation.getKey("/Rect").getArrayAsRectangle();
  }
};

TEST_F(CHVNoteTest, isPlacedWrittenInAndMoved) {
  open({{}});
  click(kButton);
  EXPECT_EQ(activeToolType(), "Text");
  click(at(100, 700));
  EXPECT_EQ(activeToolType(), "Hand");
  EXPECT_EQ(viewer::UndoHistory::of(document).undoTitle(), "&Undo Create Sticky Note");
  type("Please see");
  // Grabs the note 8 pixels inside its upper left corner and lets go at the same offset from (80,
  // 500), so that corner itself lands on (80, 500).
  drag(at(100, 700).movedBy(8, 8), at(80, 500).movedBy(8, 8));

  const auto notes = saved(0, "/Text");
  ASSERT_EQ(notes.size(), 1u);
  QPDFObjectHandle note = notes[0];
  EXPECT_NEAR(rectOf(note).llx, 80, 1);
  EXPECT_NEAR(rectOf(note).ury, 500, 1);
  EXPECT_EQ(note.getKey("/Contents").getUTF8Value(), "Please see");
  EXPECT_EQ(note.getKey("/Subj").getUTF8Value(), "Sticky Note");
}

TEST_F(CHVNoteTest, aLongDragGivesThePopUpItsSize) {
  // At zoom 0.75 a drag of 200 by 160 pixels gives 150 by 120. One that is 101 pixels high falls
  // back to 180 by 120, while 104 is high enough, and dragging up and to the left works as well.
  const struct {
    int dx, dy;
    double width, height;
  } cases[] = {{300, 101, 180, 120}, {200, 160, 150, 120}, {-120, -104, 90, 78}};
  for (const auto& one : cases) {
    open({{}});
    setZoom(0.75);
    press("s");
    drag(at(250, 600), at(250, 600).movedBy(one.dx, one.dy));
    const QPDFObjectHandle::Rectangle popup = rectOf(saved(0, "/Popup").at(0));
    const double pixels = HavrView::pageViewZoom(view) / 65536.0;
    float scale = 0;
    HavrView::scaleFactors(view, &scale, &scale);
    // The expected size is the drag divided by the scale and multiplied by the zoom: 200 / 1 *
    // 0.75 = 150. The fallback size does not depend on the screen, so its factor stays 1.
    const double factor = one.dy == 101 ? 1 : pixels / scale / 0.75;  // on a screen of 96 pixels an inch: 1
    EXPECT_NEAR(popup.urx - popup.llx, one.width * factor, 1) << one.dx;
    EXPECT_NEAR(popup.ury - popup.lly, one.height * factor, 1) << one.dx;
  }
}

TEST_F(CHVNoteTest, nothingIsPlacedOnOnesOwnNoteBesideThePageOrAfterEscape) {
  open({{}});
  setZoom(0.5);
  press("s");
  click(at(100, 700));
  type("one");
  press("Escape");
  press("s");
  // This point lies on the first note, so the click opens that note and the typing is added to its
  // text.
  click(at(100, 700).movedBy(8, 8));
  type(" and more");
  press("Escape");
  press("s");
  click(at(-50, 700));
  mouseDown(at(300, 600));
  dragTo(at(400, 500));
  press("Escape");
  mouseUp();
  ASSERT_EQ(saved(0, "/Text").size(), 1u);
  EXPECT_EQ(saved(0, "/Text")[0].getKey("/Contents").getUTF8Value(), "one and more");

  gCPDAnnotFilter->filterAll(model, nullptr);
  press("s");
  click(at(100, 700).movedBy(8, 8));
  EXPECT_EQ(saved(0, "/Text").size(), 2u) << "a hidden note takes no click";
}

TEST_F(CHVNoteTest, aNoteAtTheCursorIsOnThePageOfTheCursor) {
  open(pagesOfText({{{"first page"}}, {{"second page"}}}));
  setZoom(0.4);
  useTool("TextEdits");
  click(before(3, 0, 1));
  // The test only proves something while the view still counts the first page as current and the
  // cursor is on the second.
  ASSERT_EQ(HavrView::pageNumberOfPageView(view), 0);
  press("Menu");
  choose({"Add Note at Cursor"});
  EXPECT_TRUE(saved(0).empty());
  QPDFObjectHandle note = saved(1, "/Text").at(0);
  EXPECT_NEAR(rectOf(note).llx, xOfLetter(3), 2);
  EXPECT_TRUE(note.hasKey("/T"));
  EXPECT_TRUE(note.getKey("/Popup").getKey("/Open").getBoolValue());
}

TEST_F(CHVNoteTest, theButtonShowsTheColorOfTheNextNoteAndNeedsThePermission) {
  open({{}});
  const auto showsGreen = [this] {
    return std::ranges::count(pixels(at(kButton).movedBy(-12, -12), at(kButton).movedBy(12, 12)), kGreen) > 0;
  };
  EXPECT_FALSE(showsGreen());
  // The defaults belong to the shared factory, so the push needs its pop or later notes would stay
  // green.
  gCPDAnnotFactory->pushDefaults();
  gCPDAnnotFactory->setDefaults(Text_K, Text_K,
                                CAgg::HSAtomMap{{strokeColor_K, PDColorValue{kColorRGB, {0, kFixedOne}}}});
  settle();
  EXPECT_TRUE(showsGreen());
  gCPDAnnotFactory->popDefaults();

  PDModel::setPermissionFilter(
      model, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermDenied : kPermGranted; });
  press("s");
  click(at(300, 600));
  EXPECT_EQ(activeToolType(), "Hand");
  EXPECT_FALSE(gtk_widget_is_sensitive(widget(kButton)));
}

TEST_F(CHVNoteTest, staysOnThePageWhenItIsSetAtTheEdge) {
  for (const double zoom : {0.5, 2.0}) {
    open({{}});
    setZoom(zoom);
    click(kButton);
    // The page is 612 points wide, so a note that started here would stick out to the right and
    // below unless it is moved inwards.
    click(at(610, 2));
    press("Escape");
    const QPDFObjectHandle::Rectangle rect = rectOf(saved(0, "/Text").at(0));
    EXPECT_LE(rect.urx, 613) << zoom;
    EXPECT_GE(rect.lly, -1) << zoom;
  }
}

}  // namespace
