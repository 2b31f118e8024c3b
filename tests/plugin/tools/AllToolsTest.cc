// Every tool of the toolbar makes its comment where the mouse is, also on a page that is turned and cropped.
#include "host/api/HavrViewUserInterface.h"
#include "plugin/model/CHVPrefMgr.h"
#include "tests/plugin/tools/ToolDriver.h"
#include "tests/support/PagePicture.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/QueuedAnswers.h"

namespace {

// A click presses and releases at one place, a drag releases at the second, and corners are set by
// clicks, the last of them a double click.
enum class Gesture { kClick, kDrag, kCorners };
using enum Gesture;

// The mouse goes there: a click to the first, a drag to the first two, corners to all.
constexpr CFPPoint kPlaces[] = {{200, 500}, {320, 420}, {220, 380}};

// A row names the button, the gesture, and what the saved comment must then contain. An empty
// intent means that /IT has to read as empty.
struct Tool {
  const char* button;
  Gesture gesture;
  const char *subtype, *intent, *subject;
  const char* pointsKey;  // the entry that has the places of the mouse; null: they are corners of its box
  // Whether the tool stays active after one comment, instead of giving way to the Hand.
  bool isSticky = false;
  // Whether the comment takes text right after the gesture; Escape then ends the typing.
  bool types = false;
};

const Tool kTools[] = {
    {"Sticky Note", kClick, "/Text", "", "Sticky Note", nullptr},
    {"Highlight Text Tool", kDrag, "/Highlight", "", "Highlight", "/QuadPoints", true},
    {"Underline Text Tool", kDrag, "/Underline", "", "Underline", "/QuadPoints", true},
    {"Cross Out Text Tool", kDrag, "/StrikeOut", "", "Cross-Out", "/QuadPoints", true},
    {"Attach a File as a Comment", kClick, "/FileAttachment", "", "File Attachment", nullptr},
    {"Rectangle Tool", kDrag, "/Square", "", "Rectangle", nullptr},
    {"Oval Tool", kDrag, "/Circle", "", "Oval", nullptr},
    {"Line Tool", kDrag, "/Line", "", "Line", "/L", true},
    {"Arrow Tool", kDrag, "/Line", "/LineArrow", "Line", "/L"},
    {"Polygon Tool", kCorners, "/Polygon", "", "Polygon", "/Vertices"},
    {"Cloud Tool", kCorners, "/Polygon", "/PolygonCloud", "Polygon", "/Vertices"},
    {"Polygon Line Tool", kCorners, "/PolyLine", "", "Polygonal Line", "/Vertices"},
    {"Pencil Tool", kDrag, "/Ink", "", "Pencil", "/InkList", true},
    {"Text Box Tool", kClick, "/FreeText", "", "Text Box", nullptr, false, true},
    {"Text Box Tool", kDrag, "/FreeText", "", "Text Box", nullptr, false, true},
    {"Callout Tool", kDrag, "/FreeText", "/FreeTextCallout", "Callout", "/CL", false, true},
    {"Typewriter", kClick, "/FreeText", "/FreeTextTypewriter", "Typewritten Text", nullptr, true, true},
};

// One line begins at the first place, the other ends at the second. They are white: only comments show.
PdfText pageWithText(const std::string& entries) {
  // Td counts from the start of the line before, so the baselines begin at (200, 494) and (176,
  // 414). The mouse at heights 500 and 420 is thus within letters of 20 points.
  return pagesOfText({{.lines = {},
                       .entries = entries,
                       .moreContents = "1 g BT /F 20 Tf 200 494 Td (First line) Tj -24 -80 Td (and the last) Tj ET"}});
}

// The tests run for each row of kTools, on a plain page and on one that is turned by 90 degrees
// and whose crop box does not begin at the origin. Places are in page coordinates, so the same
// ones serve for both.
class AllTools : public ToolDriver, public testing::WithParamInterface<std::tuple<Tool, bool>> {
 protected:
  const Tool& tool = std::get<0>(GetParam());
  const bool isTurned = std::get<1>(GetParam());

  void SetUp() override {
    ToolDriver::SetUp();
    open(pageWithText(isTurned ? "/Rotate 90 /CropBox [50 80 560 740]" : ""));
    setZoom(1);
    chooseTool(tool.button);
  }

  bool isTypewriter() const { return tool.button == std::string("Typewriter"); }
  Spot place(int index) { return at(kPlaces[index].h, kPlaces[index].v); }
  int placeCount() const { return tool.gesture == kClick ? 1 : tool.gesture == kDrag ? 2 : 3; }

  // All but the end of the gesture.
  void begin() {
    // Corners stop with the pointer on the third place, where a double click sets the corner and
    // ends the shape. Otherwise the button stays down, and the caller has to release it, even
    // after Escape.
    if (tool.gesture == kCorners) {
      click(place(0));
      click(place(1));
      moveTo(place(2));
    } else {
      mouseDown(place(0));
      if (tool.gesture == kDrag) dragTo(place(1));
    }
  }

  // Answers the points of a new comment that the mouse may have set.
  std::vector<CFPPoint> pointsOf(QPDFObjectHandle comment) const {
    const CFPRect box = boxOf(comment);
    if (isTypewriter()) {
      // Its baseline begins 2 pixels beside the pointer and 12 below; Courier at 12 points rises 10 above it.
      float scale = 1;
      HavrView::scaleFactors(view, &scale, &scale);
      const double beside = 2 / scale, below = 12 / scale - 10;
      // This goes back from the box to the pointer. At a scale of 1 both distances are 2. On the
      // turned page the screen's right is up and its down is right, so the distances change places
      // and the text begins at the bottom left corner.
      return {isTurned ? CFPPoint{box.left - below, box.bottom - beside}
                       : CFPPoint{box.left - beside, box.top + below}};
    }
    // The mouse may have set any corner of a box, depending on the direction of the drag, so the
    // four are offered and the test takes the nearest.
    if (!tool.pointsKey)
      return {{box.left, box.bottom}, {box.left, box.top}, {box.right, box.bottom}, {box.right, box.top}};
    QPDFObjectHandle array = comment.getKey(tool.pointsKey);
    // /InkList holds an array for each stroke, and a drag makes one stroke.
    std::vector<CFPPoint> points = pointsIn(tool.pointsKey == std::string("/InkList") ? array.getArrayItem(0) : array);
    // Four points make one line, in the order top left, top right, bottom left, bottom right. The
    // text begins at the left of the first and ends at the right of the second. Clamping gives the
    // mouse's own height if it is within the line, so there only the horizontal place can differ.
    if (tool.pointsKey == std::string("/QuadPoints") && points.size() == 8)  // of two lines, which are 20 points high
      return {{points[0].h, std::clamp(kPlaces[0].v, points[2].v, points[0].v)},
              {points[7].h, std::clamp(kPlaces[1].v, points[7].v, points[5].v)}};
    // The mouse sets one end of the callout's line and the place of its box, so the middle of the
    // box counts as a point, too.
    if (tool.pointsKey == std::string("/CL")) points.push_back(box.center());
    return points;
  }
};

TEST_P(AllTools, makeOneCommentWhereTheMouseIs) {
  const bool attaches = tool.subtype == std::string("/FileAttachment");
  // The answer has to be waiting before the gesture opens the dialog. The document attaches
  // itself.
  if (attaches) viewer::answerNextFileDialog({path});
  begin();
  takePicture("ghost");
  tool.gesture == kCorners ? doubleClick(place(2)) : mouseUp();
  if (attaches) click(at("Close", window("File Attachment Properties")));
  if (tool.types) {
    type("Hello");
    takePicture("typing");
    press("Escape");
  }
  EXPECT_EQ(activeTool() != "Hand", tool.isSticky);

  const QPDFObjectHandle comment = only(tool.subtype);
  EXPECT_EQ(textIn(comment, "/IT"), tool.intent);
  EXPECT_EQ(textIn(comment, "/Subj"), tool.subject);
  EXPECT_EQ(textIn(comment) == "Hello", tool.types);
  EXPECT_NE(textIn(comment, "/T"), "");
  const std::vector<CFPPoint> points = pointsOf(comment);
  // The check goes from the mouse to the points: each place needs a point near it, while further
  // points, such as the other corners of a box, do no harm. The assertion guards the dereference
  // when there are no points.
  for (const CFPPoint& mouse : std::span(kPlaces, size_t(placeCount()))) {
    const auto nearest = std::ranges::min_element(points, {}, std::bind_front(&CFPPoint::distanceTo, mouse));
    ASSERT_NE(nearest, points.end());
    EXPECT_TRUE(isAt(*nearest, mouse.h, mouse.v));
  }

  EXPECT_TRUE(QPDFObjectHandle(comment).getKey("/AP").getKey("/N").isStream());
  EXPECT_EQ(std::system(("qpdf --check " + path + " > /dev/null").c_str()), 0);
  const PagePicture poppler = PagePicture::byPoppler(path).withPaleInk();
  const PagePicture mupdf = PagePicture::byMupdf(path).withPaleInk();
  // The lesser of the two shares counts, so a renderer that shows just a part of what the other
  // shows fails the test as well.
  EXPECT_GT(std::min(poppler.sharedWith(mupdf), mupdf.sharedWith(poppler)), 0.9);

  if (tool.types && !isTypewriter()) undo();  // the text is a step of its own where one sees a comment without it
  undo();
  EXPECT_TRUE(saved(0).empty());
}

using NewDrawings = ToolDriver;

TEST_F(NewDrawings, endWhatWasSelectedBefore) {
  // The click selects the circle, and the drag must end that selection, so Delete spares the
  // circle both times. If the tool gives way, the new square is selected and deleted; if it is
  // kept, nothing is selected and the square stays.
  for (const bool isKept : {false, true}) {
    HavrViewUserInterface::setBooleanPreference("Marqel", "SquareSticky", isKept);
    open({{"/Subtype /Circle /T (Ann) /IC [1 1 0] /Rect [100 600 200 700]"}});
    chooseTool("Rectangle Tool");
    click(at(150, 650));
    drag(at(300, 600), at(400, 500));
    press("Delete");
    EXPECT_EQ(saved(0, "/Circle").size(), 1u) << isKept;
    EXPECT_EQ(saved(0, "/Square").size(), isKept ? 1u : 0u);
    HavrView::closeDocument(document, true);
  }
  HavrViewUserInterface::removePreference("Marqel", "SquareSticky");
}

TEST_P(AllTools, leaveNothingAfterEscape) {
  // On the turned page the screen's right is up and its down is right, so the area's top left
  // corner is the one with the smallest coordinates.
  const Spot topLeft = at(isTurned ? 150 : 100, isTurned ? 300 : 560), bottomRight = topLeft.movedBy(350, 260);
  const std::vector<uint32_t> before = pixels(topLeft, bottomRight);
  begin();
  press("Escape");
  // Escape came while the button was down. Letting go of it afterwards must not finish the
  // comment.
  if (tool.gesture != kCorners) mouseUp();
  EXPECT_FALSE(isModified());
  EXPECT_TRUE(saved(0).empty());
  EXPECT_TRUE(pixels(topLeft, bottomRight) == before);
}

TEST_P(AllTools, makeItOnHighlightedTextToo) {
  // Tools that mark text are left out, and one orientation is enough. The highlight below covers
  // the three places, so a click there could select it instead of making a comment.
  if (isTurned || (tool.pointsKey && tool.pointsKey == std::string("/QuadPoints"))) return;
  open(
      {{"/Subtype /Highlight /C [1 1 0] /Rect [150 350 400 550] "
        "/QuadPoints [150 550 400 550 150 350 400 350]"}});
  chooseTool(tool.button);
  if (tool.subtype == std::string("/FileAttachment")) viewer::answerNextFileDialog({path});
  begin();
  tool.gesture == kCorners ? doubleClick(place(2)) : mouseUp();
  if (tool.types) type("Hello");
  EXPECT_EQ(saved(0, tool.subtype).size(), 1u);
}

std::string nameOf(const testing::TestParamInfo<AllTools::ParamType>& info) {
  const auto& [tool, isTurned] = info.param;
  std::string name =
      tool.button + std::string(tool.gesture == kClick ? "Clicked" : "") + (isTurned ? "OnATurnedPage" : "");
  // GoogleTest wants unique names without spaces. The Text Box Tool has two rows, so its click
  // becomes TextBoxToolClicked and its drag TextBoxTool.
  std::erase_if(name, [](char letter) { return !std::isalpha(letter); });
  return name;
}
// GoogleTest finds this through the namespace of Tool. Without it, a failure would print the bytes
// of the struct.
void PrintTo(const Tool& tool, std::ostream* out) { *out << tool.button; }

INSTANTIATE_TEST_SUITE_P(, AllTools, testing::Combine(testing::ValuesIn(kTools), testing::Bool()), nameOf);

TEST_F(ToolDriver, shiftGivesSquaresCirclesAndDiagonals) {
  for (const auto& [button, subtype] : {std::pair("Rectangle Tool", "/Square"),
                                        {"Oval Tool", "/Circle"},
                                        {"Line Tool", "/Line"},
                                        {"Arrow Tool", "/Line"}}) {
    open({{}});
    chooseTool(button);
    drag(at(200, 700), at(320, 600), "shift");
    const std::vector<CFPPoint> ends = pointsIn(only(subtype).getKey("/L"));
    // The numbers are bottom, left, right and top. The line runs down to the right, so its first
    // end gives left and top. Squares and circles have no /L and use their box. The drag is 120 by
    // 100, and the lower bound of 90 rules out a shape that shrank to nothing.
    const CFPRect box = ends.empty() ? boxOf(only(subtype)) : CFPRect{ends[1].v, ends[0].h, ends[1].h, ends[0].v};
    EXPECT_NEAR(box.width(), box.height(), 1) << button;
    EXPECT_GT(box.width(), 90) << button;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(ToolDriver, aNewShapeIsSelectedOnceItsToolHasGivenThePageBack) {
  open({{}});
  chooseTool("Rectangle Tool");
  drag(at(100, 600), at(200, 700));
  EXPECT_EQ(activeTool(), "Hand");
  // Delete acts on the selection, so an empty page proves that the new shape was selected without
  // a click.
  press("Delete");
  EXPECT_TRUE(saved(0).empty());
}

TEST_F(ToolDriver, aDragDrawsOverAnotherCommentAndAClickSelectsIt) {
  open({{"/Subtype /Square /IC [1 1 0] /Rect [100 500 300 700]"}});
  click(at(200, 600));  // what was selected before the tool was chosen is drawn over, too
  // Both drags begin inside the square. Its left edge must stay at 100, and with the two new
  // drawings there are three comments, not counting popups.
  for (const char* button : {"Oval Tool", "Pencil Tool"}) {
    chooseTool(button);
    drag(at(150, 550), at(250, 650));
  }
  EXPECT_EQ(boxOf(only("/Square")).left, 100);
  EXPECT_EQ(saved(0).size() - saved(0, "/Popup").size(), 3u);
  chooseTool("Rectangle Tool");
  // This is inside the square but outside the drawings, which lie between 150 and 250. Without a
  // drag, the Rectangle Tool selects instead of drawing.
  click(at(110, 690));
  press("Delete");
  EXPECT_TRUE(saved(0, "/Square").empty());
}

TEST_F(ToolDriver, whatIsTypedAfterAClickOnACommentIsKept) {
  const std::string by = " /T (Ann) /Contents (Ann) /Rect [150 600 250 640] ";
  const std::string box = "/Subtype /FreeText /DA (/Helv 12 Tf)" + by;
  // The texts are those of the comments in the end. Ann and new mean that a comment was added;
  // Annnew means that the text tool went on in the box it hit. The same box with /F 64 gets a new
  // comment beside it.
  const struct {
    const char* tool;
    std::string comment;
    std::vector<std::string> texts;
  } cases[] = {
      {"Sticky Note", "/Subtype /Text /F 28" + by, {"Ann", "new"}},
      {"Sticky Note", "/Subtype /Square /IC [1 1 0]" + by, {"Ann", "new"}},
      {"Sticky Note", box, {"Ann", "new"}},
      {"Text Box Tool", "/Subtype /Text /F 28" + by, {"Ann", "new"}},
      {"Text Box Tool", "/Subtype /Circle /IC [1 1 0]" + by, {"Ann", "new"}},
      {"Text Box Tool", box, {"Annnew"}},
      {"Text Box Tool", "/F 64 " + box, {"Ann", "new"}},
      {"Typewriter", "/Subtype /Text /F 28" + by, {"Ann", "new"}},
      {"Typewriter", "/Subtype /Stamp" + by, {"Ann", "new"}},
      {"Typewriter", box, {"Annnew"}},
  };
  for (const auto& [tool, comment, texts] : cases)
    for (const bool isSelected : {false, true}) {
      SCOPED_TRACE(tool + comment + (isSelected ? "selected" : ""));
      open({{comment}});
      chooseTool(tool);
      if (isSelected) press("Tab");
      click(at(155, 630).movedBy(2, 2));
      // The click may put the caret anywhere in the old text; End makes the result Annnew wherever
      // it was.
      press("End");
      type("new");
      press("Escape");
      std::vector<std::string> found;
      for (const QPDFObjectHandle& annotation : saved(0))
        if (textIn(annotation, "/Subtype") != "/Popup") found.push_back(textIn(annotation));
      EXPECT_EQ(found, texts);
      HavrView::closeDocument(document, true);
      // A tool that stays active would otherwise still be chosen when the next document opens.
      HavrView::setActiveTool(HavrView::defaultTool(), true);
    }
}

TEST_F(ToolDriver, aCommentThatIsSelectedCanBeDraggedWithEveryTool) {
  for (const char* tool : {"Typewriter", "Sticky Note", "Rectangle Tool"}) {
    open({{"/Subtype /Square /IC [1 1 0] /Rect [150 600 250 640]"}});
    chooseTool(tool);
    // Selecting after the tool was chosen makes the difference: the drag by 100 moves the square
    // from 150 to 250, where with an earlier selection it would draw over it.
    press("Tab");
    drag(at(200, 620), at(300, 520));
    EXPECT_EQ(saved(0).size() - saved(0, "/Popup").size(), 1u) << tool;
    EXPECT_NEAR(boxOf(only("/Square")).left, 250, 1) << tool;
    HavrView::closeDocument(document, true);
    HavrView::setActiveTool(HavrView::defaultTool(), true);
  }
}

TEST_F(ToolDriver, aClickBesideThePageMakesNothing) {
  open({{"page /CropBox [100 400 400 700]"}});
  setZoom(1);
  for (const char* tool : {"Sticky Note", "Text Box Tool", "Typewriter", "Callout Tool", "Rectangle Tool", "Cloud Tool",
                           "Pencil Tool", "Attach a File as a Comment", "Stamp Tool"}) {
    chooseTool(tool);
    // The page ends at 400, so 60 pixels to the right of 399 is beside it. One document serves for
    // the whole list, so a comment left by one tool would fail the later ones as well.
    click(at(399, 450).movedBy(60, 0));
    EXPECT_EQ(PDModel::countAnnotations(HavrView::pageOfPageView(view)), 0) << tool;
    EXPECT_FALSE(isModified()) << tool;
  }
}

TEST_F(ToolDriver, pastingWithATextToolBeginsATextWithIt) {
  const struct {
    const char *tool, *subtype, *intent;
    bool isAtPointer;
  } cases[] = {{"Typewriter", "/FreeText", "/FreeTextTypewriter", true},
               {"Text Box Tool", "/FreeText", "", true},
               {"Sticky Note", "/Text", "", true},
               {"Typewriter", "/FreeText", "/FreeTextTypewriter", false}};
  for (const auto& [tool, subtype, intent, isAtPointer] : cases) {
    SCOPED_TRACE(tool);
    open({{}});
    chooseTool(tool);
    // The last case leaves the pointer where it is and checks the text but not its place. In the
    // others the top left corner has to be within 190 to 230 across and 570 to 610 up.
    if (isAtPointer) moveTo(at(200, 600));
    gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), "copied", -1);
    press("ctrl+v");
    type(" and typed");
    press("Escape");
    EXPECT_EQ(textIn(only(subtype)), "copied and typed");
    EXPECT_EQ(textIn(only(subtype), "/IT"), intent);
    const CFPRect box = boxOf(only(subtype));
    EXPECT_TRUE(!isAtPointer || CFPRect({570, 190, 230, 610}).contains(CFPPoint{box.left, box.top}))
        << box.left << " " << box.top;
    HavrView::closeDocument(document, true);
    HavrView::setActiveTool(HavrView::defaultTool(), true);
  }
}

TEST_F(ToolDriver, shapesTakeTheWordsInsideThemWhenThePreferencesSaySo) {
  for (const bool takesWords : {true, false}) {
    gCHVPrefMgr->setPref("copyTextToDrawAnnot", takesWords);
    open(pageWithText(""));
    chooseTool("Oval Tool");
    // The oval spans heights 480 to 520, around the first baseline at 494; the corners of the
    // cloud span 400 to 450, around the second at 414. So each shape can take one line and not the
    // other.
    drag(at(190, 520), at(400, 480));
    chooseTool("Cloud Tool");
    click(at(150, 450));
    click(at(450, 450));
    doubleClick(at(450, 400));
    EXPECT_EQ(textIn(only("/Circle")).starts_with("First line"), takesWords);
    EXPECT_EQ(textIn(only("/Polygon")).starts_with("and the last"), takesWords);
    HavrView::closeDocument(document, true);
  }
}

TEST_F(ToolDriver, shapesStayOnThePage) {
  open({{"page /CropBox [100 400 400 700]"}});
  setZoom(1);
  chooseTool("Rectangle Tool");
  const Spot beside = at(399, 450).movedBy(60, 0);
  // A drag that begins beside the page makes nothing, even if it ends on it. The next one begins
  // on the page and makes a square that stops at the edge, 400.
  drag(beside, at(300, 500));
  EXPECT_FALSE(isModified());
  drag(at(300, 450), beside);  // along a line, which has no area in common with the page
  EXPECT_NEAR(boxOf(only("/Square")).right, 400, 1);
}

}  // namespace
