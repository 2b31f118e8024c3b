/*
 * Puts document windows through keys, clicks and API calls and reads the outcome back from pixel
 * colours, widget positions and saved comments. The fixture opens a one-page document with a stamp
 * before each test; a later call of open makes document, view and model stand for the new
 * document, so a test that needs the earlier one keeps its handle first. Questions are started
 * with run, which lets the test go on while they are open, and are then answered with keys. Since
 * windows react through the event loop, settle or waitFor stands between an action and checks that
 * depend on it.
 */
#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include <filesystem>

#include "host/api/Core.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/dialogs/DialogWindows.h"
#include "host/core/FixedNumbers.h"
#include "host/core/files/Files.h"
#include "host/dialogs/Help.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"
#include "tests/support/driver/OnScreen.h"

// Last: its macros have the names of other people's classes.
#include <X11/Xlib.h>
#include <gdk/gdkx.h>

namespace {

using viewer::toFixed;

// A blue stamp on a page that is green above the middle.
PdfText pageWithStamp() {
  // The references count on the order of the calls: the catalog is object 1, the page tree 2, the
  // page 3, its contents 4, the stamp 5 and its appearance 6. An object put in between would shift
  // the numbers, also for the test that fetches object 6.
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 400] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Annots [5 0 R] >>");
  // Fills from y = 200 to 400, the upper half of a page 400 high. Below that nothing is painted,
  // so the page is white there.
  text.addStream("", "0 1 0 rg 0 200 400 200 re f");
  text.add("<< /Type /Annot /Subtype /Stamp /Rect [50 50 150 150] /AP << /N 6 0 R >> /F 4 >>");
  // The box of 10 by 10 is stretched to the stamp's rectangle of 100 by 100, so the stamp is blue
  // right up to its edges.
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "0 0 1 rg 0 0 10 10 re f");
  return text;
}

// Tests find the stamp at 50 to 150 in both directions. (100, 100) is blue, (100, 300) is green,
// and (250, 100) is white.
class WindowTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open(pageWithStamp());
  }
};

// Nothing is saved here: the view has to follow the change of the model by itself, for the move as
// well as for the removal.
TEST_F(WindowTest, aMovedCommentIsShownBeforeItIsSaved) {
  EXPECT_EQ(colorAt(100, 100), kBlue);
  EXPECT_EQ(colorAt(100, 300), kGreen);
  const TestPage page(model, 0);
  // The second number is the top and the larger one, as page coordinates grow upwards. The stamp
  // moves up by 200, so it now covers (100, 300) and uncovers (100, 100).
  const HSFixedRect above{toFixed(50), toFixed(350), toFixed(150), toFixed(250)};
  PDModel::setAnnotationRect(PDModel::annotationAt(page, 0), &above);
  EXPECT_EQ(colorAt(100, 300), kBlue);
  EXPECT_EQ(colorAt(100, 100), kWhite);
  // The star in the title marks unsaved changes. It is looked for only after the waiting events
  // have run.
  settle();
  EXPECT_EQ(std::string(gtk_window_get_title(viewer::parentWindow(document))).front(), '*');
  // Without the stamp the page's own green shows again at its new place.
  PDModel::removeAnnotation(page, 0);
  EXPECT_EQ(colorAt(100, 300), kGreen);
}

// A click arrives before the keyboard does.
TEST_F(WindowTest, aButtonInTheWindowBehindIsForTheDocumentBehind) {
  // Both are kept before open, after which document and documentWindow() mean the new window.
  const HVDoc behind = document;
  GtkWidget* const windowBehind = documentWindow();
  // Only a modified document has a Save button that can be pressed. The change gives the window
  // behind such a button, while the new document has none.
  PDModel::removeAnnotation(TestPage(model, 0), 0);
  open(pageWithStamp());
  // Moves the new window down by 300 pixels, so that it does not cover the toolbar of the window
  // behind.
  gtk_window_move(GTK_WINDOW(documentWindow()), 0, 300);
  settle();
  constexpr const char* kSave = "Save (Ctrl+S)";
  EXPECT_FALSE(gtk_widget_is_sensitive(widget(kSave, documentWindow())));
  ASSERT_TRUE(gtk_widget_is_sensitive(widget(kSave, windowBehind)));
  moveTo(at(widget(kSave, windowBehind)));
  driver::clickButton(1);
  settle();
  // Saving ends the modified state. Had the click gone to the document in front, the one behind
  // would still be modified.
  EXPECT_FALSE(viewer::shownOf(behind).isModified());
}

// The pixel is read before the caller returns to the event loop, so the window must have repaired
// the covered area by the time showMessage returns.
TEST_F(WindowTest, whatAQuestionCoveredShowsAlsoWhileItsCallerIsBusy) {
  uint32_t seen = 0;
  Spot covered;
  // showMessage returns only when Return is pressed further down. By then covered has been filled
  // in, which is why the lambda takes it by reference and can read it afterwards.
  run([&] {
    viewer::showMessage(document, kAlertNote, "One moment");
    seen = colorAt(covered);
  });
  const GdkRectangle question = driver::areaOnScreen(gtk_widget_get_toplevel(widget("One moment")));
  // Halfway across the question and 5 pixels below its top edge, where it lies over the green half
  // of the page.
  covered = {question.x + question.width / 2, question.y + 5};
  press("Return");
  EXPECT_EQ(seen, kGreen);
}

// Two rules meet here: a question that was moved keeps its place when the window is merely laid
// out again, but goes to the middle once the window gets another size.
TEST_F(WindowTest, aQuestionStaysInTheMiddleOfAWindowThatGetsItsSizeLater) {
  run([this] { viewer::showMessage(document, kAlertNote, "One moment"); });
  // Takes the toplevel of whatever widget it is given, so that a widget inside a window will do.
  // Only the horizontal middle is compared.
  const auto middle = [](GtkWidget* widget) {
    const GdkRectangle area = driver::areaOnScreen(gtk_widget_get_toplevel(widget));
    return area.x + area.width / 2;
  };
  GtkWidget* const question = gtk_widget_get_toplevel(widget("One moment"));
  gtk_window_move(GTK_WINDOW(question), 0, 0);
  settle();
  const int place = middle(question);
  viewer::showInWindow(document, "Saved.");
  // Together with the message this brings about a new layout without a new size, which must not
  // pull the question back.
  gtk_widget_queue_resize(documentWindow());
  settle();
  EXPECT_EQ(middle(question), place) << "as people who have moved it want it";
  gtk_window_resize(GTK_WINDOW(documentWindow()), gdk_screen_width(), gdk_screen_height());
  // The new size takes effect later. The window's own middle has to be right first, or the
  // question would be compared with a window still on its way.
  ASSERT_TRUE(waitFor([&] { return middle(documentWindow()) == gdk_screen_width() / 2; }));
  // Halves of odd widths are rounded, so up to 2 pixels of difference are accepted.
  EXPECT_TRUE(waitFor([&] { return std::abs(middle(question) - gdk_screen_width() / 2) < 3; }));
  press("Return");
}

// GTK's complaints fail the test.
// GTK gives the click to the question, wherever it lies.
TEST_F(WindowTest, aClickOnABlockedWindowBringsTheQuestionToTheFront) {
  // The question belongs to the first document. The window that is clicked is that of the second
  // one, which the question blocks as well.
  const HVDoc asking = document;
  open(pageWithStamp());
  GtkWidget* const blocked = documentWindow();
  run([asking] { viewer::showMessage(asking, kAlertNote, "One moment"); });
  GtkWidget* const question = gtk_widget_get_toplevel(widget("One moment"));
  // XQueryTree lists the children of the root window from the lowest to the highest, so the last
  // one is on top. The comparison holds as long as the windows are direct children of the root,
  // not wrapped in a frame window. The list belongs to the caller, hence XFree.
  const auto isOnTop = [](GtkWidget* window) {
    Window root = 0, parent = 0, *children = nullptr;
    unsigned count = 0;
    Display* const display = GDK_DISPLAY_XDISPLAY(gdk_display_get_default());
    XQueryTree(display, DefaultRootWindow(display), &root, &parent, &children, &count);
    const bool isLast = count > 0 && children[count - 1] == GDK_WINDOW_XID(gtk_widget_get_window(window));
    XFree(children);
    return isLast;
  };
  // The first round clicks into the window, the second uses the closing cross of its frame. Both
  // must bring up the question.
  for (const bool isOnCross : {false, true}) {
    // The previous round has left the question on top. Without raising the blocked window again,
    // the second round would prove nothing.
    gdk_window_raise(gtk_widget_get_window(blocked));
    settle();
    ASSERT_TRUE(isOnTop(blocked));
    const GdkRectangle area = driver::areaOnScreen(blocked);
    moveTo({area.x + area.width - 5, area.y + area.height - 5});
    isOnCross ? closeFromFrame(blocked) : driver::clickButton(1);
    settle();
    EXPECT_TRUE(isOnTop(question)) << isOnCross;
  }
  press("Return");
  // Return reaches the question without a click on it, so coming to the front has also given it
  // the keyboard.
  EXPECT_FALSE(showsWindow("One moment"));
}

// The arrow keys have two uses: they move between the items of the toolbar, but inside a field
// with text they move the cursor until it is at the end.
TEST_F(WindowTest, arrowsGoThroughAToolbarAndItsFields) {
  press("ctrl+g");
  GtkWidget* const page = focused();
  EXPECT_STREQ(atk_object_get_name(gtk_widget_get_accessible(page)), "Page");
  press("Right");
  EXPECT_EQ(textOf(focused()), "");
  EXPECT_NE(focused(), page);
  press("Left");
  EXPECT_EQ(focused(), page);
  // The cursor stands behind "12". Two steps to the left take it from 2 to 0, still in the field,
  // and only the third one leaves it.
  type("12");
  press("Left", 2);
  EXPECT_EQ(focused(), page);  // inside the text
  press("Left");
  EXPECT_NE(focused(), page);
}

TEST_F(WindowTest, inASmallWindowNothingIsOutOfReach) {
  GtkWidget* const window = documentWindow();
  gtk_window_resize(GTK_WINDOW(window), 480, 500);
  settle();
  press("x");  // Text Box has the most properties
  GtkWidget* const keep = widget("Keep tool selected");
  // Compares left and right edges only, since a toolbar too long for the window runs out at the
  // side.
  const auto isInside = [&] {
    const GdkRectangle area = driver::areaOnScreen(keep), whole = driver::areaOnScreen(window);
    return area.x >= whole.x && area.x + area.width <= whole.x + whole.width;
  };
  // The check box must be out of sight at first, or the clicks below would have nothing to show.
  EXPECT_FALSE(isInside());
  // A click may bring up just the next part of the properties, so up to three are allowed, and the
  // loop stops as soon as the check box is in sight.
  for (int clicks = 0; clicks < 3 && !isInside(); ++clicks) click("More properties");
  EXPECT_TRUE(isInside());
  choose({"Comments", "Show Comments List"});
  // The divider between the pages and the comments list may stand at most 5 pixels above the
  // middle, so the list cannot squeeze the pages into less than about half the height.
  GtkWidget* const both = gtk_widget_get_ancestor(viewer::PageArea::of(view)->widget(), GTK_TYPE_PANED);
  EXPECT_GE(gtk_paned_get_position(GTK_PANED(both)), driver::areaOnScreen(both).height / 2 - 5);
}

TEST_F(WindowTest, everyFieldTellsAScreenReaderWhatItIs) {
  // Only fields that take the keyboard and show no caption of their own count. A missing name and
  // an empty one are equally bad.
  const auto nameless = [](GtkWidget* widget) {
    const char* const name = atk_object_get_name(gtk_widget_get_accessible(widget));
    return gtk_widget_get_can_focus(widget) && !(name && *name) &&
           (GTK_IS_ENTRY(widget) || GTK_IS_TEXT_VIEW(widget) || GTK_IS_TREE_VIEW(widget) || GTK_IS_COMBO_BOX(widget));
  };
  const auto check = [&](const std::string& where) {
    GtkWidget* const found = driver::findWidget(nameless, nullptr);
    // A widget without a name can be told only by its type and text, so the message gives both.
    // The condition keeps it from touching a null pointer when nothing was found.
    EXPECT_EQ(found, nullptr) << where << ": " << (found ? G_OBJECT_TYPE_NAME(found) + (" " + textOf(found)) : "");
  };
  // The properties of the tool and the search field are brought up first, so that the check of the
  // main window covers them too.
  press("x");
  EXPECT_TRUE(widget("Keep tool selected"));
  press("ctrl+f");
  check("main window");
  choose({"Edit", "Preferences..."});
  // Each page of the dialog is brought to the front before it is checked.
  for (const char* page : {"Identity", "Measuring", "Reviewing", "Commenting"}) {
    click(page);
    check(page);
  }
}

TEST_F(WindowTest, anEmptyWindowOpensAFileWithTheKeyboard) {
  viewer::closeShown(document);
  settle();
  // Escape must leave the empty window and its keyboard focus as they are, for the Return that
  // follows still has to open the dialog.
  press("Escape");
  press("Return");
  EXPECT_TRUE(showsWindow("Open"));
  press("Escape");
}

// Read by the drawing procedure in invertingTwiceLeavesNoTrace. That lambda captures nothing, so
// that it can be passed as a plain function, and therefore gets its rectangle from here.
HVRect outlined;

TEST_F(WindowTest, aTypedPathTakesThePlaceOfTheNameThatTheOpenDialogProposes) {
  const std::string folder = std::string(getenv("HOME")) + "/papers/";
  std::filesystem::create_directory(folder);
  for (const char* name : {"a.pdf", "b.pdf"}) viewer::writeWholeFile(folder + name, pageWithStamp().file(1));
  // True once the dialog has entered the folder and put its first file into the name field. Typing
  // earlier would miss the case that is tested.
  const auto proposes = [&] { return GTK_IS_ENTRY(focused()) && textOf(focused()) == "a.pdf"; };
  press("ctrl+o");
  type(folder + "\n");
  ASSERT_TRUE(waitFor(proposes));
  // The whole path must replace the proposed "a.pdf". If it were added to it, no such file would
  // exist and the count would stay at 1.
  type(folder + "b.pdf\n");
  ASSERT_TRUE(waitFor([] { return viewer::shownDocuments().size() == 2; }));
  // The dialog starts in the folder used last, so it proposes a.pdf without being led there again.
  press("ctrl+o");
  ASSERT_TRUE(waitFor(proposes));
  type(folder + "a.pdf\n");
  EXPECT_TRUE(waitFor([] { return viewer::shownDocuments().size() == 3; }));
}

TEST_F(WindowTest, aNameWithADotGetsItsExtension) {
  const std::filesystem::path folder = std::string(getenv("HOME")) + "/named";
  std::filesystem::create_directory(folder);
  // In "notes v1.2" the part behind the dot is no extension, so ".pdf" is added. "Report.PDF" has
  // one already, in capitals, and stays as typed.
  for (const auto& [typed, saved] : {std::pair("notes v1.2", "notes v1.2.pdf"), {"Report.PDF", "Report.PDF"}}) {
    choose({"File", "Save As*"});
    press("ctrl+a");  // the dialog proposes to keep the extension
    type((folder / typed).string() + "\n");
    EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(folder / saved) && !isModified(); })) << typed;
    settle();
  }
  // This time nothing is selected by hand. If the old extension stayed behind the typed name, the
  // file would be called "whole.pdf.PDF", as the last one was "Report.PDF".
  choose({"File", "Save As*"});
  type("whole.pdf\n");  // over the proposed name, whose extension the dialog does not select
  EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(folder / "whole.pdf"); }));
}

TEST_F(WindowTest, helpIsShownWithoutABrowserAndNotInAnEditor) {
  const std::filesystem::path data = g_get_user_data_dir(), config = g_get_user_config_dir();
  std::filesystem::create_directories(data / "applications");
  std::filesystem::create_directories(config);
  // Registers an editor for HTML whose command, true, ends at once and shows nothing. A help
  // window can then come only from the viewer itself.
  viewer::writeWholeFile(data / "applications/editor.desktop",
                         "[Desktop Entry]\nType=Application\nName=Editor\nMimeType=text/html;\nExec=true %f\n");
  // Makes that editor the default for HTML, the situation in which handing the page to the desktop
  // would open it as text.
  viewer::writeWholeFile(config / "mimeapps.list", "[Default Applications]\ntext/html=editor.desktop\n");
  run([] { viewer::showHelpPage("FirstSteps"); });
  EXPECT_TRUE(showsWindow("Help"));
}

TEST_F(WindowTest, whoeverMovesThePagesMeanwhileEndsTheScrollThatAKeyBegan) {
  open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});  // a page that goes on below the window
  viewer::PageView& pages = viewer::pageViewOf(view);
  viewer::PageArea& area = *viewer::PageArea::of(view);
  // The scroll runs over several frames, so it is still under way when scrollTo interferes.
  area.scrollSmoothly(0, 400);
  pages.scrollTo(0, 100);
  EXPECT_FALSE(area.isScrolling());
  // Distances count from where the pages are: 100 + 40 gives 140. Anything left of the first
  // scroll by 400 would show in the result.
  area.scrollSmoothly(0, 40);
  ASSERT_TRUE(waitFor([&] { return !area.isScrolling(); }));
  EXPECT_EQ(pages.scrollY(), 140);
}

TEST_F(WindowTest, invertingTwiceLeavesNoTrace) {
  // Lies wholly in the green half and to the right of the stamp, so one colour is enough to tell
  // each state. (250, 300) is its middle.
  const HSFixedRect onPage{toFixed(200), toFixed(350), toFixed(300), toFixed(250)};
  HVRect rect;
  HavrView::rectToDevice(view, &onPage, &rect);
  HavrView::invertRect(view, &rect);
  // ~ also flips the bits above the 24 bits of the colour, and the mask removes them. Green 00FF00
  // becomes FF00FF.
  EXPECT_EQ(colorAt(250, 300), ~kGreen & 0xFFFFFF);
  HavrView::invalidate(view, nullptr);
  EXPECT_EQ(colorAt(250, 300), ~kGreen & 0xFFFFFF) << "it outlasts a repaint";

  // A tool that also draws its outline whenever the view is painted shows it once, not twice or never.
  outlined = rect;
  const auto drawAgain = [](HVPageView painted, const HVRect*, void*) { HavrView::invertRect(painted, &outlined); };
  HavrView::registerDrawingProcedure(drawAgain, nullptr);
  // Taken literally, the inversion that is kept and the one made while painting would cancel each
  // other and leave green. The view has to recognise them as the same outline.
  HavrView::invalidate(view, nullptr);
  EXPECT_EQ(colorAt(250, 300), ~kGreen & 0xFFFFFF);
  // Must go before the last inversion, since the procedure would otherwise invert the rectangle
  // again at the next repaint.
  HavrView::unregisterDrawingProcedure(drawAgain, nullptr);

  HavrView::invertRect(view, &rect);
  EXPECT_EQ(colorAt(250, 300), kGreen);
}

TEST_F(WindowTest, aFormIsDrawnOnTheCanvasOfAPageView) {
  HVCanvas canvas = HavrViewUserInterface::borrowCanvas(view);
  const HVRect rect{20, 20, 60, 60};
  // Object 6 is the appearance of the stamp, a plain blue square, as numbered in pageWithStamp.
  const QPDFObjectHandle stamp = viewer::documentOf(model).pdf().getObjectByID(6, 0);
  HavrViewUserInterface::drawForm(canvas, viewer::documentOf(model).store().handleOf(stamp), &rect, 90, 0);
  HavrViewUserInterface::returnCanvas(view, canvas);
  const GdkRectangle pages = driver::areaOnScreen(viewer::PageArea::of(view)->widget());
  // The rectangle from 20 to 60 counts from the corner of the page area, so its middle is 40
  // pixels in from there in both directions.
  EXPECT_EQ(colorAt(Spot{pages.x + 40, pages.y + 40}), kBlue);
}

// The window shows what Xlib draws at a point of the view, from the first time on.
TEST_F(WindowTest, aDrawContextTellsWhereTheViewLies) {
  // Reading the colour first has the window drawn and makes sure that the point was white before
  // Xlib paints it.
  EXPECT_EQ(colorAt(250, 100), kWhite);
  const HVDrawContext context = HavrView::acquireDrawContext(view);
  const HSFixedPoint point{toFixed(250), toFixed(100)};
  int32_t x = 0, y = 0;
  HavrView::pointToDevice(view, &point, &x, &y);
  GC pen = XCreateGC(context->display, context->drawable, 0, nullptr);
  XSetForeground(context->display, pen, kBlue);
  // pointToDevice gives coordinates of the view, while Xlib needs those of the drawable, so the
  // offsets are taken off. A single pixel is painted, and an error of even one pixel would show.
  XFillRectangle(context->display, context->drawable, pen, x - context->xOffset, y - context->yOffset, 1, 1);
  XFreeGC(context->display, pen);
  // Xlib collects requests. Without the flush the pixel might still be waiting in this process
  // when the screen is read.
  XFlush(context->display);
  HavrView::releaseDrawContext(view, context);
  EXPECT_EQ(colorAt(250, 100), kBlue);
}

TEST_F(WindowTest, keysWithAltAreForTheMenusAndLettersForToolsThatOneSees) {
  const auto activeTool = [] { return std::string(Core::atomText(HavrView::toolType(HavrView::activeTool()))); };
  for (const char* key : {"alt+e", "alt+d", "F10"}) {
    press(key);
    EXPECT_FALSE(menuItems().empty()) << key;
    // The first Escape may close only the open menu, the second then leaves the menu bar.
    press("Escape", 2);
  }
  press("y");  // of the redaction toolbar, which is hidden
  EXPECT_EQ(activeTool(), "Hand");
  press("Escape");
  press("s");
  // A letter need not take effect at once, as it could be the start of a word, so the tool is
  // waited for. Further down a click follows directly and must still get the tool.
  EXPECT_TRUE(waitFor([&] { return activeTool() == "Text"; }));
  press("Escape");
  EXPECT_EQ(activeTool(), "Hand");
  press("s");
  click(at(300, 300));  // nobody has to wait for the tool
  // One saved note proves that the click was used by the tool of the letter and not by the hand.
  EXPECT_EQ(saved(0, "/Text").size(), 1u);
}

// As when the click that opens a note has missed.
TEST_F(WindowTest, aWordThatNothingTakesChoosesNoToolAndDeletesNothing) {
  const auto tool = HavrView::activeTool();
  click(at(100, 100));  // selects the stamp
  type("price");
  // With the stamp selected, BackSpace would delete it if the keys before had not been taken for
  // text.
  press("BackSpace", 2);
  EXPECT_TRUE(shows("Nothing takes text yet. Choose a tool for it, and click where it belongs."));
  click(at(300, 300));
  EXPECT_EQ(HavrView::activeTool(), tool);
  // Exactly one is left: the stamp was not deleted, and the click after the word has not added a
  // comment.
  EXPECT_EQ(PDModel::countAnnotations(TestPage(model, 0)), 1);
}

TEST_F(WindowTest, aDocumentThatOpensMeanwhileLeavesTheKeyboardToWhoeverTypes) {
  const auto takesKeyboard = [&] {
    open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
    // The window keeps this hint after it has been shown, so it can still be read when open is
    // done. It tells the window manager whether the new window gets the keyboard.
    return bool(gtk_window_get_focus_on_map(GTK_WINDOW(viewer::windowOf(document)->widget)));
  };
  EXPECT_TRUE(takesKeyboard());
  press("ctrl+f");
  type("word");
  // The word typed into the search field is recent enough to count as typing, so the next window
  // must not take the keyboard.
  EXPECT_FALSE(takesKeyboard());
}

TEST_F(WindowTest, aCalloutWithoutItsSecondClickSaysWhyItTakesNoText) {
  HavrView::setActiveTool(HavrView::toolOfType(Core::atomFromText("FreeTextCallout")), false);
  // Sets the first point only. The tool is now waiting for the second, which is why the message
  // differs from the one shown when no tool is active.
  click(at(300, 300));
  type("text");
  EXPECT_TRUE(shows("Nothing takes text yet. Click the next point first, or press Esc."));
  // Ends the unfinished callout, so that none is left when the test closes.
  press("Escape");
}

TEST_F(WindowTest, aScriptInTheBackgroundEndsNeitherAMenuNorAClick) {
  // A modal session without a window that begins and ends at once, as a script may cause. Taking
  // over the mouse and keyboard for it would close an open menu or lose a pressed button.
  const auto inBackground = [] {
    HavrViewUserInterface::beginModal(nullptr, {});
    HavrViewUserInterface::endModal({});
  };
  // The change makes Save available, and its disappearance at the end shows that the click has
  // worked.
  PDModel::removeAnnotation(TestPage(model, 0), 0);
  ASSERT_TRUE(isModified());
  choose({"File"});
  run(inBackground);
  EXPECT_FALSE(menuItems().empty());
  press("Escape", 2);
  mouseDown(at(widget("Save (Ctrl+S)")));
  // Runs between pressing and releasing the mouse button. The release must still complete the
  // click and save the document.
  run(inBackground);
  mouseUp();
  EXPECT_FALSE(isModified());
}

TEST_F(WindowTest, aMessageIsInNobodysWay) {
  open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});  // a page that goes on below the window
  viewer::showInWindow(document, "A message", true);
  settle();
  // The place is noted while the message lies there, since it moves away afterwards.
  const Spot covered = at("A message");
  press("s");
  click(covered);
  // The note was added although the message lay over that point at first, so the click has reached
  // the page.
  EXPECT_EQ(saved(0, "/Text").size(), 1u);
  EXPECT_GT(std::abs(at("A message").y - covered.y), 100);
  // Each round presses the key again and then looks, as the comma yields only the second value.
  // One early key press might not be enough.
  EXPECT_TRUE(waitFor([&] { return press("Left"), !shows("A message"); })) << "an error stays until the person goes on";
}

}  // namespace
