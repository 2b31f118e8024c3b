/*
 * Works the windows of notes on a page by mouse and keyboard and compares what the window shows,
 * what the dictionary of the comment holds and what ends up in the saved file. Typed text lives in
 * the editor of the note at first and reaches the dictionary as one step when the note is left or
 * the document is saved or closed. Undo therefore acts within the editor while there is typing to
 * take back, and on the history of the document otherwise. Tests of typing click into the text
 * first, and as a rule press Escape before they read the entries.
 */
#include "host/api/HavrViewUserInterface.h"
#include "host/api/PreferenceTypes.h"
#include "host/api/viewer/Panels.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/notes/NoteWindow.h"
#include "host/view/page/PageArea.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/OnScreen.h"

namespace {

namespace UI = HavrViewUserInterface;

// A1 and A2 stand for the first and second annotation of the page, so this note has to come first
// and its popup second. The flags 28 are 4 + 8 + 16: printed, not zoomed, not turned.
constexpr const char* kNote =
    "/Subtype /Text /Rect [100 700 120 720] /T (Ann) /C [1 1 0] /F 28 /M (D:20200102030405) /P P1 /Popup A2";
constexpr const char* kOpenPopup = "/Subtype /Popup /Rect [250 600 430 720] /Parent A1 /Open true";

class NoteWindowTest : public WindowDriver {
 protected:
  // The preferences outlive a document, so they are put back for the next test, after the window
  // is closed.
  void TearDown() override {
    WindowDriver::TearDown();
    for (const char* key : {"ShowAnnotConnector", "PopupsScrollWithPage", "ScaleToFitPopups"})
      UI::removePreference("HVGeneral", key);
    HavrView::setPreferenceByNumber(kPopupOpacity, {.fixed = kFixedOne});
    HavrView::setPreferenceByNumber(kOpenPopupsOnRollover, {.boolean = false});
  }

  void openNote(const std::string& entries = "/Contents (old text)", const std::string& popup = kOpenPopup) {
    open({{std::string(kNote) + " " + entries, popup}, {}});
  }
  // Null if the annotation has no window just now. The index counts all annotations of the first
  // page, popups too.
  viewer::NoteWindow* note(int index = 0) const {
    return viewer::PageArea::of(view)->notes().find(annotation(0, index));
  }
  GdkRectangle place() const { return driver::areaOnScreen(note()->widget()); }
  // Thirty pixels in from the lower right corner: below the heading, clear of the corner that
  // resizes, and on bare paper when the text is short.
  Spot inText() const { return {place().x + place().width - 30, place().y + place().height - 30}; }
  // Reads the dictionary itself, so text that is still being typed does not show here.
  std::string entry(const char* key) const {
    return viewer::annotationDictionary(annotation(0, 0)).getKey(key).getUTF8Value();
  }
  std::string selection() const {
    const HSAtom type = HavrView::selectionType(document);
    return type == kNoAtom ? "" : viewer::atomText(type);
  }
  void wish(const char* key, bool on) {
    UI::setBooleanPreference("HVGeneral", key, on);
    settle();
  }
};

TEST_F(NoteWindowTest, theTextOfAnUnknownKindOfCommentComesBack) {
  open({{"/Subtype /Odd /Rect [100 700 120 720] /F 28 /P P1 /Popup A2 /Contents (old)", kOpenPopup}});
  click(inText());
  type("er\nx");
  press("Escape");
  // A line break is typed as a newline and stored as a carriage return.
  EXPECT_EQ(entry("/Contents"), "older\rx");
  press("ctrl+z");
  EXPECT_EQ(entry("/Contents"), "old");
  EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());
  press("ctrl+shift+z");
  EXPECT_EQ(entry("/Contents"), "older\rx");
}

TEST_F(NoteWindowTest, aLetterInAVeryLongNoteTakesNoRoomForEachOfItsLines) {
  constexpr size_t kLines = 100'000;
  std::string lines;
  // A backslash and an r, which the parser of the PDF string turns into one carriage return, so
  // the text has 100,000 characters.
  for (size_t i = 0; i < kLines; ++i) lines += "\\r";
  openNote("/Contents (" + lines + ")");
  click(inText());
  type("x");
  EXPECT_LT(note()->editor().buffer().runs().size(), 10u);
  press("Escape");
  const std::string text = entry("/Contents");
  EXPECT_TRUE(text.size() == kLines + 1 && std::ranges::count(text, '\r') == kLines && text.find('x') != text.npos);
  EXPECT_FALSE(viewer::annotationDictionary(annotation(0, 0)).hasKey("/RC"));
}

TEST_F(NoteWindowTest, oneWithoutAPlaceOpensBesideItsComment) {
  // Once no rectangle at all, once one of 72 by 36 at the origin of the page. Both must lead to
  // the upper right corner of the comment, (120, 720), and to a usable width.
  for (const std::string rect : {"", " /Rect [0 0 72 36]"}) {
    SCOPED_TRACE(rect);
    openNote("", "/Subtype /Popup /Parent A1 /Open true" + rect);
    const Spot corner = at(120, 720);
    EXPECT_NEAR(place().x, corner.x, 12);
    EXPECT_NEAR(place().y, corner.y, 12);
    EXPECT_GT(place().width, 160);
  }
}

TEST_F(NoteWindowTest, whoeverTypesIntoANoteSeesIt) {
  openNote();
  click(inText());
  viewer::PageView& pages = viewer::pageViewOf(view);
  pages.goToPage(1);
  type("x");
  EXPECT_EQ(pages.currentPage(), 0);
}

TEST_F(NoteWindowTest, whatIsTypedAfterADoubleClickHasClosedANoteTakesNoTool) {
  openNote();
  doubleClick(at(110, 710));
  EXPECT_FALSE(note());
  // With the note closed, these letters could count as keys that choose tools.
  type("see");
  EXPECT_EQ(std::string(Core::atomText(HavrView::toolType(HavrView::activeTool()))), "Hand");
}

TEST_F(NoteWindowTest, aCommentThatOnlyItsPageHoldsOpensAndIsAnObjectOnceItChanges) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  // The annotation is written straight into the array and has no object number, so a popup could
  // not refer to it yet.
  text.add(
      "<< /Type /Page /Parent 2 0 R /Annots [<< /Type /Annot /Subtype /Square /Rect [100 600 200 700] /IC [1 1 0] "
      "/F 4 >>] >>");
  open(text);
  setZoom(0.7);
  click(at(150, 650));
  EXPECT_FALSE(isModified()) << "by looking at it";
  doubleClick(at(150, 650));
  type("seen");
  press("Escape");
  const std::vector<QPDFObjectHandle> squares = saved(0, "/Square"), popups = saved(0, "/Popup");
  ASSERT_TRUE(squares.size() == 1 && popups.size() == 1);
  EXPECT_EQ(QPDFObjectHandle(squares[0]).getKey("/Contents").getUTF8Value(), "seen");
  // Going through the popup shows that its parent is the changed comment and not a stale copy.
  EXPECT_EQ(QPDFObjectHandle(popups[0]).getKey("/Parent").getKey("/Contents").getUTF8Value(), "seen");
  press("ctrl+z");
  EXPECT_FALSE(QPDFObjectHandle(saved(0, "/Square").at(0)).hasKey("/Contents"));
}

TEST_F(NoteWindowTest, whatIsTypedGoesIntoTheCommentAsOneStep) {
  openNote("/Contents (old text) /RC (<body><p>old <b>text</b></p></body>)");
  click(inText());
  EXPECT_EQ(selection(), "Annotation");
  EXPECT_FALSE(isModified());
  type("s");
  EXPECT_EQ(std::string(gtk_window_get_title(GTK_WINDOW(documentWindow()))).front(), '*');
  type(", new lost");
  // Takes back the last word alone, " lost"; the italics then hold for what is typed next, the x
  // on the new line.
  press("ctrl+z");
  press("ctrl+i");
  type("\nx");
  takePicture("note-typing");
  EXPECT_EQ(entry("/Contents"), "old text") << "it is one change, and that comes at the end";

  press("Escape");
  EXPECT_EQ(selection(), "Authoring") << "the keyboard goes on with the comment";
  EXPECT_EQ(entry("/Contents"), "old texts, new\rx");
  EXPECT_NE(entry("/RC").find("<span>old </span><span style=\"font-weight:700\">texts, new"), std::string::npos)
      << entry("/RC");
  EXPECT_NE(entry("/RC").find("font-style:italic\">x<"), std::string::npos) << entry("/RC");
  EXPECT_GT(entry("/M"), "D:2020010203");

  press("ctrl+z");
  EXPECT_EQ(entry("/Contents"), "old text");
  EXPECT_EQ(textOf(note()->editor().gtk()), "old text");
}

TEST_F(NoteWindowTest, whoChoosesAToolGoesOnOnThePage) {
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), "copied", -1);
  for (const char* tool : {"Move the page", "Text Box Tool"}) {
    SCOPED_TRACE(tool);
    openNote();
    click(inText());
    type("!");
    click(tool);
    // The keyboard is back on the page, so the text is pasted as a new comment there and not into
    // the note.
    press("ctrl+v");
    press("Escape");
    EXPECT_EQ(entry("/Contents"), "old text!");
    ASSERT_EQ(saved(0, "/FreeText").size(), 1u);
    EXPECT_EQ(saved(0, "/FreeText")[0].getKey("/Contents").getUTF8Value(), "copied");
  }
}

TEST_F(NoteWindowTest, oneUndoTooManyLeavesTheTypedWordsToRedo) {
  openNote("/Subj (before)");
  click(inText());
  type("first words");
  // At one step for a word, four are more than the two words need. The surplus must not drop what
  // can be redone.
  press("ctrl+z", 4);
  EXPECT_EQ(selection(), "Annotation");
  press("ctrl+shift+z", 4);
  press("Escape");
  EXPECT_EQ(entry("/Contents"), "first words");
}

TEST_F(NoteWindowTest, typingThatWasTakenBackIsLeftToRedo) {
  openNote();
  // First round: " one two" less " two" leaves "old text one" as a step of the document, with "
  // two" to redo after it. Second round: all the typing is taken back, so no step is left, but "
  // two" can still be redone.
  for (const char* kept : {"old text one", "old text"}) {
    click(inText());
    type(kept == std::string("old text") ? " two" : " one two");
    press("ctrl+z");
    press("Escape");
    EXPECT_EQ(entry("/Contents"), kept);
    press("ctrl+shift+z");
    EXPECT_EQ(entry("/Contents"), std::string(kept) + " two");
    EXPECT_EQ(textOf(note()->editor().gtk()), std::string(kept) + " two");
    press("ctrl+z");
    EXPECT_EQ(entry("/Contents"), kept);
    press("ctrl+z");
    EXPECT_EQ(entry("/Contents"), "old text");
  }
  EXPECT_FALSE(viewer::UndoHistory::of(document).canUndo());
}

TEST_F(NoteWindowTest, aLetterThatWasTakenBackLeavesTheDate) {
  openNote("/Contents (old text) /M (D:20200102030405Z)");
  click(inText());
  type("x");
  press("ctrl+z");
  press("Escape");
  EXPECT_EQ(entry("/M"), "D:20200102030405Z");
  press("ctrl+shift+z");
  EXPECT_EQ(entry("/Contents"), "old textx");
  EXPECT_GT(entry("/M"), "D:2021");
}

TEST_F(NoteWindowTest, aStepOfTheDocumentLeavesTheKeyboardInTheNote) {
  openNote();
  click(inText());
  type(" one");
  press("Escape");
  click(inText());
  // Nothing has been typed since the click, so this takes back " one" from the document. The s
  // then goes to the end of the old text if the focus has stayed.
  press("ctrl+z");
  type("s");
  press("Escape");
  EXPECT_EQ(entry("/Contents"), "old texts");
}

TEST_F(NoteWindowTest, savingTakesWhatIsStillBeingTyped) {
  openNote();
  click(inText());
  type("!");
  press("ctrl+s");
  EXPECT_FALSE(isModified());
  type("?");
  EXPECT_TRUE(isModified());
  EXPECT_EQ(saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(), "old text!?");
}

TEST_F(NoteWindowTest, whatIsBeingTypedOutlivesAnotherVersionOfTheComment) {
  // Changes the dictionary behind the back of the editor and then has the notes bring themselves
  // up to date.
  const auto receive = [&](const char* text) {
    viewer::annotationDictionary(annotation(0, 0)).replaceKey("/Contents", QPDFObjectHandle::newUnicodeString(text));
    viewer::PageArea::of(view)->notes().update();
  };
  openNote();
  click(inText());
  receive("newer");
  EXPECT_EQ(textOf(note()->editor().gtk()), "newer");
  press("ctrl+End");
  type("!");
  receive("newest");
  type("!");
  press("Escape");
  // "newest" came while there was typing of one's own on "newer", and so gives way to it.
  EXPECT_EQ(entry("/Contents"), "newer!!");

  click(inText());
  press("ctrl+End");
  type("?");
  receive("latest");
  // With the question mark gone nothing is left of one's own, so the text that came in meanwhile
  // wins.
  press("BackSpace");
  press("Escape");
  EXPECT_EQ(entry("/Contents"), "latest");
  EXPECT_EQ(textOf(note()->editor().gtk()), "latest");
}

TEST_F(NoteWindowTest, aLockedTextCanOnlyBeRead) {
  // 540 is 512 + 28, and 512 locks the contents.
  openNote("/Contents (old text) /F 540");
  click(inText());
  type("x");
  press("ctrl+a");
  press("ctrl+b");
  press("Delete");
  press("Escape");
  EXPECT_EQ(textOf(note()->editor().gtk()), "old text");
  EXPECT_FALSE(isModified());
}

TEST_F(NoteWindowTest, isMovedResizedAndClosedWithoutAQuestionAtTheEnd) {
  openNote();
  const GdkRectangle before = place();
  drag(at("Ann"), at("Ann").movedBy(-40, 50));
  const Spot corner{place().x + place().width - 4, place().y + place().height - 4};
  drag(corner, corner.movedBy(120, 60));
  const std::vector<int> expected{before.x - 40, before.y + 50, before.width + 120, before.height + 60};
  EXPECT_EQ((std::vector{place().x, place().y, place().width, place().height}), expected);
  EXPECT_FALSE(isModified());

  // The place is kept across reopening although the document does not count as modified, so
  // closing has nothing to ask.
  reopen();
  EXPECT_EQ((std::vector{place().x, place().y, place().width, place().height}), expected);
  click({place().x + place().width - 12, place().y + 12});
  EXPECT_EQ(note(), nullptr);
  EXPECT_FALSE(PDModel::isPopupOpen(annotation(0, 1)));
  EXPECT_FALSE(isModified());
}

TEST_F(NoteWindowTest, goesAllTheWayWithAQuickHand) {
  openNote();
  const GdkRectangle before = place();
  const Spot heading = at("Ann");
  mouseDown(heading);
  moveTo(heading.movedBy(-200, 180));  // beside the note at once
  mouseUp();
  EXPECT_EQ((std::vector{place().x, place().y}), (std::vector{before.x - 200, before.y + 180}));
}

TEST_F(NoteWindowTest, staysWhereItIsDroppedOnTurnedPages) {
  for (const std::string angle : {"90", "180", "270"}) {
    // The first entry adds to the page itself and is not an annotation, so A1 and A2 still name
    // the comment and its popup.
    open({{"page /Rotate " + angle, "/Subtype /Text /Rect [300 390 320 410] /T (Ann) /F 28 /Popup A2",
           "/Subtype /Popup /Rect [330 420 510 540] /Parent A1 /Open true"}});
    setZoom(0.5);
    const GdkRectangle before = place();
    drag(at("Ann"), at("Ann").movedBy(30, 40));
    EXPECT_EQ((std::vector{place().x, place().y, place().width}),
              (std::vector{before.x + 30, before.y + 40, before.width}))
        << angle;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(NoteWindowTest, itsMenuHasTheCommandsOfTheCommentAndOfTheText) {
  openNote();
  rightClick(inText());
  takePicture("note-menu");
  choose({"Select All"});
  rightClick(inText());
  choose({"Cut Text"});
  EXPECT_EQ(textOf(focused()), "");
  press("Menu");
  choose({"Paste Text"});
  // Pasting waits for the clipboard, which may answer later.
  ASSERT_TRUE(waitFor([&] { return textOf(focused()) == "old text"; }));

  rightClick(at("Ann"));
  choose({"Delete*"});
  EXPECT_FALSE(shows("Ann"));
  EXPECT_TRUE(saved(0).empty());
  EXPECT_EQ(selection(), "");
}

TEST_F(NoteWindowTest, aCommentWithoutAPopupCanBeReadAndThatChangesNothing) {
  for (const std::string subtype : {"Text", "Stamp"}) {
    open({{"/Subtype /" + subtype + " /Rect [100 700 120 720] /F 4 /Contents (from another program)"}});
    doubleClick(at(108, 712));
    EXPECT_TRUE(shows("from another program", documentWindow())) << subtype;
    EXPECT_FALSE(isModified()) << subtype;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(NoteWindowTest, theAuthorStandsBesideTheCrossOnEveryDesktop) {
  constexpr int kCross = 20;
  // The direction holds for the whole process; ending with left to right leaves that as the
  // default for later tests.
  for (const GtkTextDirection direction : {GTK_TEXT_DIR_RTL, GTK_TEXT_DIR_LTR}) {
    gtk_widget_set_default_direction(direction);
    openNote();
    const GdkRectangle author = driver::findByText("Ann", note()->widget())->area;
    EXPECT_LE(author.x + author.width, place().x + place().width - kCross) << direction;
  }
}

TEST_F(NoteWindowTest, besideThePageItLeavesItsIconInSight) {
  // The popup lies wholly beside the page, so its window has to be moved in, and below the icon so
  // as not to cover it.
  open({{"/Subtype /Text /Rect [560 700 580 720] /Popup A2 /F 28",
         "/Subtype /Popup /Rect [612 600 792 720] /Parent A1 /Open true"}});
  EXPECT_LE(place().x + place().width, at(0, 720).x + viewer::pageViewOf(view).width());
  EXPECT_GT(place().y, at(570, 705).y);
}

TEST_F(NoteWindowTest, staysInViewAsLongAsItsCommentDoesIfThatIsWished) {
  openNote("", "/Subtype /Popup /Rect [250 670 430 790] /Parent A1 /Open true");
  const int topOfView = driver::areaOnScreen(viewer::PageArea::of(view)->widget()).y;
  // The top of the popup, at 790, is so near that of the page that scrolling by 80 would take it
  // out of view.
  viewer::pageViewOf(view).scrollTo(0, 80);
  settle();
  EXPECT_EQ(place().y, topOfView);
  // Off, the note moves out of view with the page; on, it stops at the top of the view until the
  // comment itself is gone as well.
  wish("PopupsScrollWithPage", false);
  EXPECT_LT(place().y, topOfView - 40);
  wish("PopupsScrollWithPage", true);
  viewer::pageViewOf(view).scrollTo(0, 500);
  settle();
  EXPECT_EQ(note(), nullptr);
}

TEST_F(NoteWindowTest, followsTheZoomOnlyIfThatIsWished) {
  openNote();
  setZoom(1);
  const int width = place().width;
  setZoom(2);
  at(250, 720);
  EXPECT_EQ(place().width, width);
  wish("ScaleToFitPopups", true);
  EXPECT_NEAR(place().width, 2 * width, 1);
}

TEST_F(NoteWindowTest, takesTheFontThatIsChosenAtOnce) {
  openNote();
  const auto ink = [&] {
    const std::vector<uint32_t> text = pixels({place().x + 4, place().y + 45}, {place().x + 200, place().y + 120});
    // Counts the pixels that differ from the bare paper, so larger letters give more.
    return std::ssize(text) - std::ranges::count(text, colorAt(inText()));
  };
  const auto before = ink();
  const viewer::OwnedText family(viewer::newText("Helvetica"));
  UI::setPopupFont(family.get(), 24);
  settle();
  EXPECT_GT(ink(), 2 * before);
  UI::setPopupFont(family.get(), 10);
}

TEST_F(NoteWindowTest, closingTheDocumentWhileTypingAsksAndSavesTheText) {
  openNote();
  click(inText());
  type("!");
  press("ctrl+w");
  click("Save");
  ASSERT_FALSE(HavrView::documentIsLive(document));
  openCopyOf(std::string(path));
  EXPECT_EQ(entry("/Contents"), "old text!");
}

TEST_F(NoteWindowTest, thePageShowsThroughUntilItHasTheKeyboard) {
  // The blue square lies behind the whole note. It has no red, so at half opacity the red of the
  // paper falls to half, as from 255 to about 127; the shift by 16 picks out the red.
  open({{std::string(kNote) + " /Contents (text)", kOpenPopup,
         "/Subtype /Square /Rect [200 500 500 760] /IC [0 0 1] /F 4"}});
  const uint32_t paper = colorAt(inText());
  HavrView::setPreferenceByNumber(kPopupOpacity, {.fixed = kFixedOne / 2});
  settle();
  takePicture("note-translucent");
  EXPECT_NEAR(colorAt(inText()) >> 16, (paper >> 16) / 2, 2);
  click(inText());
  EXPECT_EQ(colorAt(inText()), paper);
}

TEST_F(NoteWindowTest, aLineLeadsFromTheCommentUnderThePointerToItsNote) {
  openNote();
  const auto hasLine = [&] {
    // A narrow strip between the comment, which ends at 120, and the note, which starts at 250. A
    // pixel there that is not white belongs to the line.
    const std::vector<uint32_t> between = pixels(at(180, 730), at(181, 690));
    return std::ranges::count(between, kWhite) != std::ssize(between);
  };
  EXPECT_FALSE(hasLine());
  moveTo(at(106, 714));
  EXPECT_TRUE(hasLine());
  moveTo(inText());
  takePicture("note-connector");
  EXPECT_TRUE(hasLine());
  moveTo(at(300, 500));
  EXPECT_FALSE(hasLine());
  wish("ShowAnnotConnector", false);
  moveTo(at(106, 714));
  EXPECT_FALSE(hasLine());
}

TEST_F(NoteWindowTest, opensOnRolloverWithoutTouchingTheFile) {
  HavrView::setPreferenceByNumber(kOpenPopupsOnRollover, {.boolean = true});
  open({{"/Subtype /Text /Rect [100 700 120 720] /F 28 /Contents (passing by)"}});
  moveTo(at(106, 714));
  EXPECT_NE(note(), nullptr);
  moveTo(at(500, 400));
  EXPECT_TRUE(waitFor([&] { return !note(); }));
  // A popup added for the passing view would make it two.
  EXPECT_EQ(saved(0).size(), 1u);
}

TEST_F(NoteWindowTest, hidesWithItsCommentAndBesideTheList) {
  openNote();
  UI::showPanel(document, viewer::atom("AnnotManager"));
  settle();
  EXPECT_EQ(note(), nullptr);
  UI::hidePanel(document, viewer::atom("AnnotManager"));
  settle();
  EXPECT_NE(note(), nullptr);
  PDModel::setAnnotationFlags(annotation(0, 0), kAnnotHidden);
  settle();
  EXPECT_EQ(note(), nullptr);
}

TEST_F(NoteWindowTest, thousandsOfOpenNotesGetFewWindows) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 612 792] >>");
  constexpr int kNotes = 2000;
  const auto reference = [](int number) { return " " + std::to_string(number) + " 0 R"; };
  std::string list;
  // Comment i is object 4 + 2i and annotation 2i, and its popup is the one after it.
  for (int i = 0; i < 2 * kNotes; ++i) list += reference(4 + i);
  text.add("<< /Type /Page /Parent 2 0 R /Annots [" + list + "] >>");
  for (int i = 0; i < kNotes; ++i) {
    const bool isInView = i < kNotes / 2;
    text.add("<< /Subtype /Text /Rect [99 " + std::string(isInView ? "700 119 720]" : "20 119 40]") + " /Popup" +
             reference(5 + 2 * i) + " >>");
    text.add("<< /Subtype /Popup /Open true /Rect [200 " + std::string(isInView ? "600 380 720]" : "0 380 100]") +
             " /Parent" + reference(4 + 2 * i) + " >>");
  }
  open(text);
  EXPECT_LT(std::ranges::count(texts(documentWindow()), "Comment"), 60);
  // Index 1998 is comment 999, the last of the thousand in view and so above the others; 3998 is
  // the last of those at the foot of the page.
  EXPECT_NE(note(kNotes - 2), nullptr) << "the topmost of those in view";
  EXPECT_EQ(note(2 * kNotes - 2), nullptr);
}

}  // namespace
