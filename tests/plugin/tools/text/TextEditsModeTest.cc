/*
 * Checks corrections made by typing over page text: what is typed becomes the note of a /Caret,
 * what is deleted a /StrikeOut, and the page's own content stays as it was. Tests usually call
 * start, set the cursor with click(before(letter, line, page)), send keys and read the result with
 * savedMarks, contentsOf or expectReplacement. An open note takes the keys until Escape or a click
 * elsewhere ends it, so the steps between two corrections matter. A selection of type Authoring
 * means that a comment is selected, and several tests check whether keys then go to it or to the
 * text.
 */
#include <gtest/gtest.h>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/view/input/PageInput.h"
#include "host/widgets/Typing.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/tools/text/EditingMarks.h"
#include "tests/support/WithPageText.h"

namespace {

const PageOfText kPage{{"The quick brown fox", "jumps over the dog"}};

class TextEditsModeTest : public WithPageText {
 protected:
  // Opens the pages anew, so a loop that calls this for each case starts without the marks and
  // undo steps of the last one.
  void start(const std::vector<PageOfText>& pages = {kPage}) {
    open(pagesOfText(pages));
    useTool("TextEdits");
  }
  static std::string contentsOf(QPDFObjectHandle mark) {
    return mark.hasKey("/Contents") ? mark.getKey("/Contents").getUTF8Value() : "";
  }
  static void putOnClipboard(const char* text) {
    gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), text, -1);
  }

  // The only caret of the page leads a group with the cross-out of these letters.
  void expectReplacement(const std::string& letters, const std::string& text, int page = 0) {
    std::vector<QPDFObjectHandle> carets = saved(page, "/Caret"), deletions = saved(page, "/StrikeOut");
    ASSERT_EQ(carets.size(), 1u);
    // Several may be there, but the first has to be the one that belongs to the caret; the ASSERT
    // guards the access to it.
    ASSERT_FALSE(deletions.empty());
    EXPECT_EQ(carets[0].getKey("/IT").unparse(), "/Replace");
    EXPECT_EQ(carets[0].getKey("/Subj").getUTF8Value(), "Replacement Text");
    EXPECT_EQ(contentsOf(carets[0]), text);
    EXPECT_EQ(covered(deletions[0]), letters);
    EXPECT_EQ(deletions[0].getKey("/IT").unparse(), "/StrikeOutTextEdit");
    EXPECT_EQ(deletions[0].getKey("/RT").unparse(), "/Group");
    // /IRT has to lead to this very caret, which is told by its name.
    EXPECT_EQ(deletions[0].getKey("/IRT").getKey("/NM").unparse(), carets[0].getKey("/NM").unparse());
  }
};

TEST_F(TextEditsModeTest, typingReplacesAndBackspaceCrossesOut) {
  for (const bool capsLock : {false, true}) {
    start();
    // Compared again at the end: corrections are annotations, and the text of the page itself must
    // not change.
    const std::string contents = QPDFObjectHandle(savedFile().getAllPages()[0]).getKey("/Contents").unparseResolved();
    if (capsLock) press("Caps_Lock");
    doubleClick(before(6));
    // With Caps Lock on, Shift works the other way round, so both rounds give "Zo".
    for (const char* key : {capsLock ? "z" : "shift+z", capsLock ? "shift+o" : "o"}) press(key);
    if (capsLock) press("Caps_Lock");
    type("ë");
    if (capsLock) press("Caps_Lock");
    click(before(5, 1));
    // Three letters back from letter 5, joined into one mark: 1:2-5.
    press("BackSpace", 3);
    if (capsLock) press("Caps_Lock");

    expectReplacement("0:4-9", "Zoë");
    EXPECT_EQ(savedMarks("/StrikeOut"), (Texts{"0:4-9", "1:2-5"}));
    EXPECT_EQ(QPDFObjectHandle(savedFile().getAllPages()[0]).getKey("/Contents").unparseResolved(), contents);
  }
}

TEST_F(TextEditsModeTest, theKeyboardAloneIsEnough) {
  start();
  // With no cursor yet, Down sets one at the start of the text. The next key then selects "The"
  // without the blank after it, 0:0-3.
  press("Down");
  press("ctrl+shift+Right");
  type("A");
  expectReplacement("0:0-3", "A");
}

TEST_F(TextEditsModeTest, aWordThatCameTooEarlyCostsNoLetterOfTheNextOne) {
  start();
  // There is no cursor yet, so this goes nowhere. Nothing of it may linger and swallow the
  // beginning of "second".
  type("early");
  click(before(5, 1));
  type("second");
  const std::vector<QPDFObjectHandle> carets = saved(0, "/Caret");
  ASSERT_EQ(carets.size(), 1u);
  EXPECT_EQ(contentsOf(carets[0]), "second");
}

TEST_F(TextEditsModeTest, aReplacementIsOneStepBackAndForth) {
  start();
  doubleClick(before(6));
  type("slow");
  click(before(5, 1));
  // One step takes back both the caret with its text and the cross-out.
  press("ctrl+z");
  EXPECT_EQ(saved(0).size(), 0u);
  press("ctrl+shift+z");
  expectReplacement("0:4-9", "slow");

  start();
  doubleClick(before(6));
  type("slow");
  // Saving in the middle of a word leaves the note open: typing goes on in it, and the whole
  // remains a single step.
  press("ctrl+s");
  type(" and old");
  click(before(5, 1));
  expectReplacement("0:4-9", "slow and old");
  press("ctrl+z");
  EXPECT_EQ(saved(0).size(), 0u) << "also when it was saved meanwhile";
}

TEST_F(TextEditsModeTest, theCaretStandsAtTheCursorAlsoOnATurnedPage) {
  start({kPage, {kPage.lines, {}, "/Rotate 90 /CropBox [50 300 500 760]"}});
  for (const int page : {0, 1}) {
    click(before(9, 1, page));
    type("se");  // both are shortcuts of buttons at other times
    EXPECT_EQ(activeToolType(), "TextEdits");
    std::vector<QPDFObjectHandle> carets = saved(page, "/Caret");
    ASSERT_EQ(carets.size(), 1u);
    EXPECT_EQ(contentsOf(carets[0]), "se");
    // Nothing is crossed out here, so this is an insertion and lacks the /Replace intent.
    EXPECT_FALSE(carets[0].hasKey("/IT"));
    const auto rect = carets[0].getKey("/Rect").getArrayAsRectangle();
    // /Rect is in the coordinates of the page before it is turned, so the same numbers hold for
    // both pages.
    EXPECT_NEAR((rect.llx + rect.urx) / 2, xOfLetter(9), 1);
    EXPECT_NEAR(rect.lly, 667, 2.5);
    press("Escape");
  }
}

TEST_F(TextEditsModeTest, theCaretStandsWhereTheWordEndsForItsReader) {
  start({{{"one $#% two"}}});  // in the middle is a word in Hebrew
  // "one" ends at its right, before letter 3. The Hebrew word takes letters 4 to 6 and is read
  // from the right, so its end is at its left, before letter 4.
  for (const auto& [letter, end] : {std::pair(1, 3), std::pair(5, 4)}) {
    doubleClick(before(letter));
    type("x");
    press("Escape");
    const QPDFObjectHandle::Rectangle box = saved(0, "/Caret").back().getKey("/Rect").getArrayAsRectangle();
    EXPECT_NEAR((box.llx + box.urx) / 2, xOfLetter(end), 3) << letter;
  }
}

TEST_F(TextEditsModeTest, charactersComeWholeAndInOrder) {
  start();
  click(before(3));
  // None of these keys may begin a correction, although a cursor is set.
  for (const char* key : {"Tab", "Home", "Escape"}) {
    press(key);
    click(before(3));
  }
  EXPECT_FALSE(isModified());
  for (const char* key : {"ctrl+shift+u", "e", "b"}) press(key);  // the input method composes it from its number
  // While the character is being composed there must be no caret. The blank then ends the number,
  // eb, which is U+00EB or "ë".
  EXPECT_EQ(PDModel::countAnnotations(HavrView::pageOfPageView(view)), 0);
  press("space");
  click(before(3, 1));
  // An input method may hand over several characters at once.
  run([this] { viewer::offerTextToPlugins(view, "\U0001F600語ab", 0); });
  // Goes into the note that the characters before it have opened, so the page has two carets and
  // not three.
  type("c");
  std::vector<QPDFObjectHandle> carets = saved(0, "/Caret");
  ASSERT_EQ(carets.size(), 2u);
  EXPECT_EQ(contentsOf(carets[0]), "ë");
  EXPECT_EQ(contentsOf(carets[1]), "\U0001F600語abc");
}

TEST_F(TextEditsModeTest, bothEnterKeysBeginACorrectionAndBreakItsLine) {
  for (const char* key : {"Return", "KP_Enter"}) {
    start();
    click(before(3));
    // The first press only opens the insertion and adds no break; the second comes while the note
    // has the keys and does. The break is stored as "\r".
    press(key);
    type("x");
    press(key);
    type("y");
    EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "x\ry") << key;
  }
}

TEST_F(TextEditsModeTest, aNoteWithTheKeyboardGetsTheKeys) {
  start();
  click(before(3));
  type("abd");
  // Takes the "d" from the note and crosses out nothing on the page. Left then moves within the
  // note, so "x" lands between "a" and "b".
  press("BackSpace");
  press("Left");
  type("x");
  EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "axb");
  EXPECT_EQ(savedMarks("/StrikeOut"), Texts{});
}

TEST_F(TextEditsModeTest, deletionKeys) {
  // Deletions that follow on each other grow into one mark, also by whole words: from 15, two
  // words back make 0:4-15. Moving the cursor in between, as End does, begins a new mark. Going
  // back from the start of a line spends one key on the line break, so three keys cross out two
  // letters in two marks. A selection over two lines gives one mark with two parts, and at the
  // very start of the text there is nothing to cross out.
  const struct {
    int letter, line;
    std::vector<const char*> keys;
    Texts marks;
  } cases[] = {
      {3, 0, {"Delete"}, {"0:3-4"}},  // a blank alone
      {2, 0, {"Delete", "Delete", "Delete"}, {"0:2-5"}},
      {15, 0, {"ctrl+BackSpace", "ctrl+BackSpace"}, {"0:4-15"}},
      {1, 1, {"BackSpace", "BackSpace", "BackSpace"}, {"1:0-1", "0:18-19"}},
      {9, 0, {"BackSpace", "End", "BackSpace"}, {"0:8-9", "0:18-19"}},
      {16, 0, {"shift+Down", "Delete"}, {"0:16-19 1:0-16"}},
      {0, 0, {"BackSpace"}, {}},
  };
  for (const auto& [letter, line, keys, marks] : cases) {
    start();
    click(before(letter, line));
    for (const char* key : keys) press(key);
    EXPECT_EQ(savedMarks("/StrikeOut"), marks) << testing::PrintToString(keys);
  }
}

TEST_F(TextEditsModeTest, onlyOnesOwnFreeDeletionGrows) {
  start();
  const std::string mine = " /T (" + authorOfNewAnnots(document).utf8() + ")";
  // A letter is 12 wide and the first begins at 100, so 148 to 208 covers letters 4 to 9, "quick".
  const std::string quick =
      "/Subtype /StrikeOut /Rect [148 696 208 713] /QuadPoints [148 712.58 208 712.58 148 696.86 208 696.86]";
  const std::string caret = "/Subtype /Caret /Rect [400 600 410 610]";
  // Two pieces that would join each other, far from the cursor.
  const std::string pieces =
      "/Subtype /StrikeOut /Rect [100 660 200 690] /QuadPoints [100 682 130 682 100 667 130 667 130 682 160 682 130 "
      "667 160 667]";
  // Only the first may grow. The others belong to somebody else, are locked (/F 128), are part of
  // a replacement, lie elsewhere, or have a quadrilateral without any area.
  const std::pair<std::vector<std::string>, bool> cases[] = {
      {{quick + mine}, true},
      {{quick + " /T (Somebody else)"}, false},
      {{quick + mine + " /F 128"}, false},
      {{caret + mine, quick + mine + " /IRT 4 0 R /RT /Group"}, false},
      {{pieces + mine}, false},
      {{"/Subtype /StrikeOut /Rect [0 0 1 1] /QuadPoints [0 0 0 0 0 0 0 0]" + mine}, false},
  };
  for (const auto& [annotations, grows] : cases) {
    start({{kPage.lines, annotations}});
    click(before(12));
    // Brings the cursor from 12 to 9, right behind "quick", without a click that could meet the
    // mark there.
    press("Left", 3);
    press("Delete");
    const Texts marks = savedMarks("/StrikeOut");
    EXPECT_EQ(marks.size(), grows ? 1u : 2u) << annotations.back();
    // Delete crosses out the blank, 0:9-10. It either joins "quick" to make 0:4-10 or becomes a
    // mark of its own, listed last.
    EXPECT_EQ(marks.back(), grows ? "0:4-10" : "0:9-10") << annotations.back();
  }
}

TEST_F(TextEditsModeTest, aReplacementOverTwoPagesIsGroupedWhereItEnds) {
  start({kPage, kPage});
  // The selection is made backwards, from the second page to the first, yet the caret has to stand
  // where the text ends.
  click(before(3, 0, 1));
  click(before(15, 1), "shift");  // the first page is the one shown
  type("x");
  expectReplacement("0:0-3", "x", 1);
  ASSERT_EQ(savedMarks("/StrikeOut"), Texts{"1:15-18"});
  // /IRT may only refer to an annotation of the same page, so this part of the deletion stands
  // alone.
  EXPECT_FALSE(saved(0, "/StrikeOut")[0].hasKey("/IRT"));
}

TEST_F(TextEditsModeTest, cutCrossesOutAndPasteReplaces) {
  start();
  doubleClick(before(1, 1));
  press("ctrl+x");
  EXPECT_EQ(savedMarks("/StrikeOut"), Texts{"1:0-5"});
  // Takes back the mark but not what was copied, so "jumps" can be pasted over "quick".
  press("ctrl+z");
  doubleClick(before(6));
  press("ctrl+v");
  expectReplacement("0:4-9", "jumps");
}

TEST_F(TextEditsModeTest, otherToolsNeitherTypeNorCut) {
  start();
  useTool("Select");
  putOnClipboard("new");
  doubleClick(before(6));
  // The same keys correct the text when TextEdits is active; here the word is only selected.
  for (const char* key : {"1", "BackSpace", "ctrl+x", "ctrl+v"}) press(key);
  EXPECT_FALSE(isModified());
}

TEST_F(TextEditsModeTest, theHandPastesATextBoxOrAStamp) {
  // One page lies flat and the other is turned by 90 degrees, so both show as 600 by 300.
  start({{{}, {}, "/MediaBox [0 0 600 300]"}, {{}, {}, "/MediaBox [0 0 300 600] /Rotate 90"}});
  useTool("Hand");
  // With nothing to paste, the key must not leave an empty annotation.
  gtk_clipboard_clear(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD));
  press("ctrl+v");
  EXPECT_FALSE(isModified());

  putOnClipboard("From elsewhere");
  press("ctrl+v");
  QPDFObjectHandle box = saved(0, "/FreeText").at(0);
  EXPECT_EQ(contentsOf(box), "From elsewhere");
  EXPECT_NEAR(box.getKey("/Rect").getArrayAsRectangle().llx, 250, 1);

  // Red at its left, blue at its right.
  GdkPixbuf* const picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 200, 50);
  // Shares its pixels with the left half of picture. The whole therefore has to be filled first
  // and this half after it.
  GdkPixbuf* const left = gdk_pixbuf_new_subpixbuf(picture, 0, 0, 100, 50);
  gdk_pixbuf_fill(picture, 0x0000FFFF);
  gdk_pixbuf_fill(left, 0xFF0000FF);
  gtk_clipboard_set_image(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), picture);
  g_object_unref(left);
  g_object_unref(picture);
  HavrView::goToPage(view, 1);
  press("ctrl+v");
  const auto rect = saved(1, "/Stamp").at(0).getKey("/Rect").getArrayAsRectangle();
  // The picture is 200 by 50 and has to look upright on the turned page, so its box is 50 by 200.
  // What the reader sees at the left is the lower end in page coordinates, hence red near lly.
  EXPECT_NEAR(rect.urx - rect.llx, 50, 1);
  EXPECT_NEAR(rect.ury - rect.lly, 200, 1);
  EXPECT_EQ(colorAt(rect.llx + 25, rect.lly + 10, 1), kRed);
  EXPECT_EQ(colorAt(rect.llx + 25, rect.ury - 10, 1), kBlue);

  GdkPixbuf* const screenshot = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 1200, 900);
  gdk_pixbuf_fill(screenshot, 0x0000FFFF);
  gtk_clipboard_set_image(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), screenshot);
  g_object_unref(screenshot);
  HavrView::goToPage(view, 0);
  press("ctrl+v");
  const auto shrunk = saved(0, "/Stamp").at(0).getKey("/Rect").getArrayAsRectangle();
  // 1200 by 900 is too large for the page of 600 by 300. The height decides: a third of the size
  // gives 400 by 300, which fills the page from 0 to 300.
  EXPECT_NEAR(shrunk.urx - shrunk.llx, 400, 1);
  EXPECT_NEAR(shrunk.lly, 0, 1);
  EXPECT_NEAR(shrunk.ury, 300, 1);
}

TEST_F(TextEditsModeTest, nothingTypedIsLostWhenTheWorkIsInterrupted) {
  start();
  click(before(3));
  // Both words are interrupted while their note still has the keys, this one by a change of tool
  // and the next by closing the window. Neither may be lost, also when the closing is then
  // cancelled.
  type("one");
  useTool("Hand");
  useTool("TextEdits");
  click(before(3, 1));
  type("two");
  closeFromFrame(documentWindow());
  click("Cancel");
  reopen();
  std::vector<QPDFObjectHandle> carets = saved(0, "/Caret");
  ASSERT_EQ(carets.size(), 2u);
  EXPECT_EQ(contentsOf(carets[0]), "one");
  EXPECT_EQ(contentsOf(carets[1]), "two");
}

TEST_F(TextEditsModeTest, theButtonExplainsTheToolUntilToldNotTo) {
  open(pagesOfText({kPage}));
  // Forgets any earlier answer, so that the explanation appears.
  HavrView::storeAlertAnswer("Marqel:TextEditsNotify", 0);
  press("e");
  click(at("Do not show this message again"));
  EXPECT_TRUE(shows("Replace Text"));
  click("OK");
  EXPECT_EQ(activeToolType(), "TextEdits");
  useTool("Hand");
  // Now the tool comes on at once, as the answer has been remembered.
  choose({"Comments", "Comment & Markup Tools", "Text Edits Tool"});
  EXPECT_EQ(activeToolType(), "TextEdits");
  click(before(3));
  press("Menu");
  EXPECT_EQ(menuItems(), (Texts{"Insert Text at Cursor (ENTER)", "Add Note at Cursor"}));
  choose({"Insert Text*"});
  type("new");
  EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "new");
}

TEST_F(TextEditsModeTest, whoTypesBeforeSeeingTheTipDoesNotCloseIt) {
  open(pagesOfText({kPage}));
  HavrView::storeAlertAnswer("Marqel:TextEditsNotify", 0);
  // Raises the time to a minute, so that all that is typed below counts as typed before the tip
  // was seen.
  viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
  useTool("Select");
  click(before(3));
  choose({"Comments", "Comment & Markup Tools", "Text Edits Tool"});
  window("Indicating Text Edits");
  // The blank and the line break would otherwise press the button of the tip.
  type("so very\n");
  EXPECT_TRUE(showsWindow("Indicating Text Edits"));
  click("OK");
  // The cursor set before the tip came is still there, and only what is typed now reaches the
  // page.
  type("so");
  ASSERT_TRUE(waitFor([&] { return !saved(0, "/Caret").empty(); }));
  EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "so");
}

TEST(FindCaretBounds, theCaretTurnsWithItsLine) {
  // The box is 14 wide and 11 high and stands on the base, turned in quarter turns along with the
  // line. The last line slants, with its top 12 across and 16 up, and is treated as upright.
  const struct {
    int x, y, rotation;  // of the top, from the base at (100, 100)
    CFPRect box;         // bottom, left, right, top
  } cases[] = {
      {0, 20, 0, {100, 93, 107, 111}},   {-20, 0, 90, {93, 89, 100, 107}}, {0, -20, 180, {89, 93, 107, 100}},
      {20, 0, 270, {93, 100, 111, 107}}, {12, 16, 0, {100, 93, 107, 111}},
  };
  for (const auto& [x, y, rotation, box] : cases) {
    HSFixedRect rect;
    // No case expects -1, so a rotation that is not set shows up.
    int16_t turned = -1;
    FindCaretBounds({(100 + x) * kFixedOne, (100 + y) * kFixedOne}, {100 * kFixedOne, 100 * kFixedOne}, rect, turned);
    EXPECT_EQ(turned, rotation);
    EXPECT_EQ(CFPRect::fromFixed(rect), box) << rotation;
  }
}

TEST_F(TextEditsModeTest, aMarkIsSelectedByAClickAndItsTextByADrag) {
  start();
  useTool("Highlight");
  drag(before(4), before(15));
  useTool("TextEdits");
  click(before(1, 1));
  // Within the highlight, this selects the mark and sets the cursor in the text as well.
  click(before(9));
  EXPECT_EQ(HavrView::selectionType(document), viewer::atom("Authoring"));
  press("Delete");
  EXPECT_EQ(savedMarks("/StrikeOut"), Texts{"0:9-10"});
  EXPECT_EQ(savedMarks("/Highlight"), Texts{"0:4-15"}) << "keys are for the text while its cursor blinks";
  press("ctrl+z");

  click(before(1, 1));
  click(before(9));
  type("s e");  // a shortcut of a button and a way to scroll at other times
  EXPECT_EQ(activeToolType(), "TextEdits");
  QPDFObjectHandle caret = saved(0, "/Caret").at(0);
  EXPECT_EQ(contentsOf(caret), "s e");
  const auto place = caret.getKey("/Rect").getArrayAsRectangle();
  EXPECT_NEAR((place.llx + place.urx) / 2, xOfLetter(9), 1);
  press("Escape", 2);

  for (const char* tool : {"TextEdits", "Select"}) {
    useTool(tool);
    // Starts on the highlight but must select letters 6 to 12 instead of dragging the mark.
    drag(before(6), before(12));
    EXPECT_EQ(selectedText(), "ick br") << tool;
  }
  useTool("Underline");
  drag(before(6), before(12));
  EXPECT_EQ(savedMarks("/Underline"), Texts{"0:6-12"});
}

TEST_F(TextEditsModeTest, aCommentThatMarksNoTextIsDeletedByKey) {
  for (const char* comment : {"/Text /Rect [160 696 184 720]", "/Square /IC [1 1 0] /Rect [148 690 208 715]",
                              "/FreeText /DA (/Helv 9 Tf) /Contents (Box) /Rect [148 690 208 715]"}) {
    start({{kPage.lines, {std::string("/Subtype ") + comment}}});
    // Sets a cursor in the text first. Delete would cross out a letter there if the click on the
    // comment did not take the keys over.
    click(before(12, 1));
    moveTo(before(6));
    ASSERT_TRUE(waitFor([this] {  // who reads the tool tip first
      return HavrViewUserInterface::hoverValue(view) > 3 * HavrViewUserInterface::hoverDelay();
    }));
    click(before(6));
    press("Delete");
    EXPECT_TRUE(saved(0).empty()) << comment;
  }
}

TEST_F(TextEditsModeTest, textInsideAnEmptyShapeIsCorrectedAlsoWhileThatIsSelected) {
  // The square surrounds both lines and has no fill, so a click inside it is meant for the text
  // and only its border selects it.
  start({{kPage.lines, {"/Subtype /Square /C [1 0 0] /Rect [90 650 340 730]"}}});
  for (const bool isSelected : {false, true}) {
    if (isSelected) click(at(200, 730));
    EXPECT_EQ(HavrView::selectionType(document) == viewer::atom("Authoring"), isSelected);
    click(before(6, isSelected));
    press("Delete");
  }
  EXPECT_EQ(savedMarks("/StrikeOut"), (Texts{"0:6-7", "1:6-7"}));
  EXPECT_EQ(saved(0, "/Square").size(), 1u);
}

TEST_F(TextEditsModeTest, whatIsTypedAfterAClickOnACommentIsACorrectionThere) {
  start();
  click(before(9));
  type("old");
  press("Escape");
  // Slightly off the line, where the caret of "old" is hit and selected.
  click(before(9).movedBy(0, 6));
  EXPECT_EQ(HavrView::selectionType(document), viewer::atom("Authoring")) << "the caret";
  type("se");
  EXPECT_EQ(activeToolType(), "TextEdits");
  const std::vector<QPDFObjectHandle> carets = saved(0, "/Caret");
  // The selected caret keeps its "old"; the new letters get a caret of their own.
  ASSERT_EQ(carets.size(), 2u);
  EXPECT_EQ(contentsOf(carets[0]) + " " + contentsOf(carets[1]), "old se");
}

TEST_F(TextEditsModeTest, whoCrossesOutALetterBesideAnInsertionKeepsIt) {
  start();
  click(before(9));
  type("Ann's words");
  press("Escape");
  click(before(1, 1));
  click(before(9).movedBy(0, 6));
  EXPECT_EQ(HavrView::selectionType(document), viewer::atom("Authoring"));
  // The caret is selected, but the keys go to the letters in front of it: two of them are crossed
  // out and the insertion stays.
  press("BackSpace", 2);
  EXPECT_EQ(savedMarks("/StrikeOut"), Texts{"0:7-9"});
  EXPECT_EQ(saved(0, "/Caret").size(), 1u);
}

TEST_F(TextEditsModeTest, aWordThatSomebodyHasMarkedIsReplacedAsAnyOther) {
  for (const char* tool : {"Highlight", "StrikeOut"}) {
    SCOPED_TRACE(tool);
    start();
    useTool(tool);
    drag(before(0), before(19));
    CPDAnnot* const mark = gCPDAnnotFactory->fromPDAnnot(0, annotation(0, 0));
    // Makes the mark somebody else's, so that the correction may neither join it nor write into
    // its note.
    mark->setParams(CAgg::HSAtomMap{{author_K, "Ann"}, {contents_K, "Ann's"}}, kNoTrace);
    useTool("TextEdits");
    doubleClick(before(6));
    type("slow");
    press("Escape");
    EXPECT_EQ(mark->getParam(contents_K).toEStr().utf8(), "Ann's");
    ASSERT_EQ(saved(0, "/Caret").size(), 1u);
    EXPECT_EQ(contentsOf(saved(0, "/Caret")[0]), "slow");
    // When Ann's mark is a cross-out of the whole line, it has to stay apart from the new one,
    // which comes last.
    EXPECT_EQ(savedMarks("/StrikeOut").back(), "0:4-9");

    click(before(1, 1));
    // The same word once more: its own replacement is found and opened again, and "er" goes behind
    // "slow".
    doubleClick(before(6));
    type("er");
    press("Escape");
    EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "slower") << "one's own goes on, and its note was open";
  }
}

TEST_F(TextEditsModeTest, aClickBetweenTwoMarkedLinesSetsTheCursorToo) {
  start();
  useTool("Highlight");
  drag(before(0), before(5, 1));
  useTool("TextEdits");
  // The text has no third line, so this meets neither letters nor the mark.
  click(before(1, 2));
  const Spot first = before(3), second = before(3, 1);
  // No letter is at this height, only the mark over both lines. The click selects it, but typing
  // still needs a cursor nearby.
  click({first.x, (first.y + second.y) / 2});
  EXPECT_EQ(HavrView::selectionType(document), viewer::atom("Authoring"));
  type("new");
  EXPECT_EQ(contentsOf(saved(0, "/Caret").at(0)), "new");
}

}  // namespace
