// Stamps as a person uses them: menu, tool, palette and dialogs.
#include <ctime>
#include <qpdf/QPDFNameTreeObjectHelper.hh>

#include "host/script/ScriptRunner.h"
#include "plugin/stamps/approval/ApprovalReviews.h"
#include "plugin/stamps/palette/CHVStampsPalette.h"
#include "plugin/stamps/store/CStamps.h"
#include "tests/plugin/tools/ToolDriver.h"
#include "tests/support/PagePicture.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/StampFolder.h"

namespace {

using Texts = std::vector<std::string>;

class StampsInWindowTest : public ToolDriver {
 protected:
  // Without a name the choice of a stamp can bring up Identity Setup, which would take the clicks
  // that follow.
  static void setName(const char* name) { HavrView::setIdentityText(kName, CHSText(name).get()); }

  void openStampsMenu() {
    GtkWidget* const button = gtk_widget_get_ancestor(widget("Stamp Tool", documentWindow()), GTK_TYPE_TOOL_ITEM);
    GtkToolbar* const bar = GTK_TOOLBAR(gtk_widget_get_parent(button));
    // The arrow that opens the menu has to be the toolbar item right after the stamp button;
    // another item between the two would be clicked instead.
    click(GTK_WIDGET(gtk_toolbar_get_nth_item(bar, gtk_toolbar_get_item_index(bar, GTK_TOOL_ITEM(button)) + 1)));
  }
  void fromMenu(std::initializer_list<std::string_view> items) {
    openStampsMenu();
    choose(items);
  }
  Texts menuOf(std::string_view category) {
    openStampsMenu();
    choose({category});
    Texts items = menuItems();
    std::erase(items, "-");
    // One Escape closes the submenu and one the menu. An open menu would swallow the next clicks.
    press("Escape", 2);
    return items;
  }
  Texts categoriesInMenu() {
    openStampsMenu();
    Texts items = menuItems();
    press("Escape");
    // The user's entries stand before Approval Stamps. Separators are kept, so favourites and
    // categories can be told apart, as in "Signature", "-", "R&D".
    return {items.begin(), std::ranges::find(items, "Approval Stamps")};
  }
  // There is no window manager to keep it above the document.
  GtkWidget* palette() {
    GtkWidget* const found = window("Stamps");
    gdk_window_raise(gtk_widget_get_window(found));
    settle();
    return found;
  }

  void fill(const char* id, std::string_view text) {
    // The dialog is taken to be the window that has the focus. The click goes 60 pixels left of
    // the middle, into the text and away from an arrow at the right end.
    click(at(item(id, gtk_widget_get_toplevel(focused()))).movedBy(-60, 0));
    press("ctrl+a");
    // Typing replaces what ctrl+a has selected. A text that ends in a line break also presses
    // Return, and so confirms the dialog.
    type(text);
  }
  void createStamp(const std::string& file, const char* category, const char* name) {
    // Queued before the menu is used, since the command asks for its file at once.
    viewer::answerNextFileDialog({file});
    fromMenu({"Create Custom Stamp..."});
    fill("cate", category);
    fill("name", name);
    click("OK");
  }

  std::string savedText() {
    // Called for its effect: it writes the document to path, which pdftotext reads next.
    savedFile();
    return printedBy("pdftotext " + path + " -");
  }
  std::vector<uint32_t> pixelsOf(GtkWidget* shown) {
    return pixels(at(shown).movedBy(-90, -25), at(shown).movedBy(90, 25));
  }
  int inkAround(Spot spot) {
    // Looks at 80 by 20 pixels around the spot, so a stamp that is shown there leaves many that
    // are not white.
    return int(std::ranges::count_if(pixels(spot.movedBy(-40, -10), spot.movedBy(40, 10)),
                                     [](uint32_t color) { return color != kWhite; }));
  }

  const StampFolder folder;
};

TEST_F(StampsInWindowTest, approvedIsPlacedUprightByAClickOrADragOnAnyPage) {
  setName("Ann");
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 612 792] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  text.add("<< /Type /Page /Parent 2 0 R /Rotate 90 >>");
  open(text);
  openStampsMenu();
  choose({"Verdicts"});
  takePicture("stamps-menu");
  click("Approved");
  moveTo(at(200, 700));
  // The stamp follows the pointer before it is placed: there is ink at the first spot, none once
  // the pointer has left, and the document is still unmodified.
  EXPECT_GT(inkAround(at(200, 700)), 100);
  moveTo(at(400, 600));
  EXPECT_EQ(inkAround(at(200, 700)), 0);
  takePicture("stamps-ghost");
  EXPECT_FALSE(isModified());
  click(at(400, 600));
  const CFPRect own = CFPRect::fromFixed(CStamps()->getStamp("SBApproved")->getBBox()), clicked = boxOf(only("/Stamp"));
  EXPECT_TRUE(isAt(clicked.center(), 400, 600));
  EXPECT_NEAR(clicked.width(), own.width(), 0.1);
  EXPECT_EQ(textIn(only("/Stamp"), "/Subj"), "Approved");

  // The tool is chosen again before each further stamp, because it does not stay after a placing.
  click("Stamp Tool");
  drag(at(50, 750), at(350, 660));
  ASSERT_EQ(saved(0, "/Stamp").size(), 2u);
  const CFPRect dragged = boxOf(saved(0, "/Stamp")[1]);
  // The drag spans 300 by 90 points. The stamp nearly fills that width but keeps its own
  // proportion and is not stretched to the box.
  EXPECT_GT(dragged.width(), 280);
  EXPECT_NEAR(dragged.width() / dragged.height(), own.width() / own.height(), 0.01);
  undo();
  EXPECT_EQ(saved(0, "/Stamp").size(), 1u);

  click("Stamp Tool");
  // On a page turned by 90 degrees, x runs down and y to the right. The point 192, 400 is
  // therefore seen 400 from the left and 192 from the top, just where 400, 600 lies on the first
  // page: 792 - 600 = 192.
  moveTo(at(192, 400, 1));
  takePicture("stamps-ghost-turned-page");
  click(at(192, 400, 1));
  ASSERT_EQ(saved(1, "/Stamp").size(), 1u);
  const auto pageAlone = [&](int number) {
    const std::string alone = path + std::to_string(number);
    // Takes one page out into a file of its own, so that the readers draw the two pages alike and
    // the pictures can be laid over each other.
    printedBy("qpdf " + path + " --pages . " + std::to_string(number) + " -- " + alone);
    return alone;
  };
  for (auto* const reader : {&PagePicture::byPoppler, &PagePicture::byMupdf})  // both at 400, 192 from the top left
    EXPECT_GT(reader(pageAlone(2)).sharedWith(reader(pageAlone(1))), 0.95);
  QPDFNameTreeObjectHelper cache(savedFile().getRoot().getKey("/Names").getKey("/AP"), savedFile());
  Texts keys;
  for (const auto& [key, form] : cache.getAsMap()) keys.push_back(key);
  // The last part of the key is the rotation of the page. Stamps on pages with the same rotation
  // share one appearance, and the turned page needs its own.
  EXPECT_EQ(keys, (Texts{"SBApproved-ENU-0", "SBApproved-ENU-90"}));
}

TEST_F(StampsInWindowTest, aStampThatIsPlacedAtAnEdgeLiesOnThePage) {
  setName("Ann");
  for (const int rotation : {0, 90, 180, 270}) {
    open({{"page /CropBox [50 80 560 740] /Rotate " + std::to_string(rotation)}});
    fromMenu({"Verdicts", "Approved"});
    const CFPRect own = CFPRect::fromFixed(CStamps()->getStamp("SBApproved")->getBBox());
    // Each corner lies five points inside the crop box, so a stamp with its middle there would
    // stick out on two sides.
    const CFPPoint corners[] = {{55, 85}, {555, 85}, {55, 735}, {555, 735}};
    for (const CFPPoint& corner : corners) {
      // The menu has already picked the tool for the first corner.
      if (corner != corners[0]) click("Stamp Tool");
      const Spot spot = at(corner.h, corner.v);
      drag(spot, spot.movedBy(3, 3));  // a hand that trembles does not draw a stamp of three pixels
    }
    const std::vector<QPDFObjectHandle> stamps = saved(0, "/Stamp");
    ASSERT_EQ(stamps.size(), std::size(corners));
    for (const QPDFObjectHandle& stamp : stamps) {
      const CFPRect box = boxOf(stamp);
      // The order is bottom, left, right, top: the crop box from 50, 80 to 560, 740 with a tenth
      // of a point to spare.
      EXPECT_TRUE(CFPRect({79.9, 49.9, 560.1, 740.1}).contains(box))
          << rotation << ": " << box.left << " " << box.bottom << " " << box.right << " " << box.top;
      // On a page turned by 90 or 270 degrees an upright stamp runs along the height of the page.
      // Its length is unchanged: it was pushed onto the page and not shrunk.
      EXPECT_NEAR(rotation % 180 ? box.height() : box.width(), own.width(), 1);
    }
    HavrView::closeDocument(document, true);
  }
}

TEST_F(StampsInWindowTest, aPlacedStampHasItsCornerOnTheGrid) {
  setName("Ann");
  open({{}});
  HavrViewUserInterface::setBooleanPreference("Originals", "SnapToGrid", true);
  fromMenu({"Verdicts", "Approved"});
  click(at(401, 597));
  // The preference would outlast this test, so it goes before the checks that may end it.
  HavrViewUserInterface::removePreference("Originals", "SnapToGrid");
  const CFPRect box = boxOf(only("/Stamp"));
  // The remainder is the distance to the nearest multiple, with its sign: 401 gives -4, since 405
  // is nearer than 396. A value just below a multiple thus comes out near 0 and not near 9.
  EXPECT_NEAR(std::remainder(box.left, 9), 0, 0.001);
  EXPECT_NEAR(std::remainder(box.top, 9), 0, 0.001);
  EXPECT_TRUE(box.contains(CFPPoint{401, 597}));
}

TEST_F(StampsInWindowTest, aPlacedStampKeepsTheNameAndDateOfItsPlacing) {
  open({{}});
  fromMenu({"Name and date", "Checked"});
  // No name is set at the start, so a stamp that shows one has to ask for it first.
  ASSERT_TRUE(waitFor([&] { return showsWindow("Identity Setup"); }));
  type("Łukasz 山田\n");
  const auto today = [] {
    char text[16];
    const std::time_t now = std::time(nullptr);
    return std::string(text, std::strftime(text, sizeof text, "%F", std::localtime(&now)));
  };
  // The date is taken before the click and again at the check, as midnight may fall between them.
  const std::string before = today();
  click(at(300, 600));
  const std::string first = savedText();
  EXPECT_NE(first.find("Łukasz 山田"), first.npos) << first;
  EXPECT_TRUE(first.find(before) != first.npos || first.find(today()) != first.npos) << first;
  // The placed stamp must be plain drawing: no field and no script of its template may get into
  // the file. For a stream the dictionary is searched.
  for (QPDFObjectHandle object : savedFile().getAllObjects())
    for (const char* word : {"/Widget", "/JavaScript", "/FT"})
      EXPECT_EQ((object.isStream() ? object.getDict() : object).unparseResolved().find(word), std::string::npos);

  fromMenu({"Show Stamps Palette"});
  click(item("cate", palette()));
  choose({"Name and date"});
  const std::vector<uint32_t> sample = pixelsOf(widget("Approved", palette()));
  // The identity is changed from the menu of Checked, but the preview of Approved has to change
  // too, as both show the same name.
  rightClick(at("Checked", palette()));
  choose({"Edit Identity..."});
  fill("Name", "Maximiliane Freifrau von Hohenstein-Ernstthal\n");
  EXPECT_NE(pixelsOf(widget("Approved", palette())), sample);
  takePicture("stamps-palette");
  closeFromFrame(palette());

  click(at(300, 600));
  // The drag goes 45 points to the left, so the stamp is turned by 45 degrees.
  drag(at(300, 633), at(255, 633));  // the knob above it: a degree for a point
  takePicture("stamps-turned");
  EXPECT_NEAR(only("/Stamp").getKey("/Rotate").getNumericValue(), 45, 2);
  EXPECT_TRUE(isAt(boxOf(only("/Stamp")).center(), 300, 600));
  // A box of 170 by 56 that is turned by 45 degrees is as high as the sum of its sides times the
  // root of a half: 226 x 0.707, about 160.
  EXPECT_NEAR(boxOf(only("/Stamp")).height(), (170 + 56) * std::sqrt(0.5), 5);
  undo();
  EXPECT_NEAR(boxOf(only("/Stamp")).height(), 56, 0.5);
  EXPECT_NE(savedText().find("Łukasz 山田"), std::string::npos);
  choose({"Edit", "Redo*"});
  click(at(300, 600));
  press("ctrl+c");
  // The copy is of the turned stamp. It must keep the turn as well as the name of the first
  // placing, though the identity has changed since.
  press("ctrl+v");
  ASSERT_EQ(saved(0, "/Stamp").size(), 2u);
  EXPECT_NEAR(boxOf(saved(0, "/Stamp")[1]).height(), boxOf(saved(0, "/Stamp")[0]).height(), 0.5);
  const std::string last = printedBy("mutool draw -q -F txt " + path);
  // The second search starts one past the first hit, so it is met when both the stamp and its copy
  // carry the name.
  EXPECT_NE(last.find("Łukasz", last.find("Łukasz") + 1), last.npos) << last;
  EXPECT_EQ(last.find("Maxi"), last.npos);
}

TEST_F(StampsInWindowTest, aStampOfACroppedPageHoldsOnlyWhatShows) {
  setName("Ann");
  open({{}});
  const auto pageWith = [&](const std::string& contents) {
    // The file goes beside the stamp folder, so that the store does not take it for a category.
    return folder.put("../cropped.pdf",
                      pagesOfText({{{"shown", "SECRET"}, {}, "/CropBox [90 690 300 730]", contents}}).file(1));
  };
  createStamp(pageWith(""), "Own", "Cropped");
  fromMenu({"Own", "Cropped"});
  click(at(300, 600));
  const std::string text = savedText();
  EXPECT_NE(text.find("shown"), text.npos) << text;
  // The --qdf form unpacks the streams, so that grep can see their text. With no hit grep prints 0
  // but reports a failure, which "|| true" hides.
  EXPECT_EQ(printedBy("qpdf --qdf " + path + " - | grep -ac SECRET || true"), "0\n");

  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  // The page has a text that is not closed and so cannot be read to its end. It has to be refused
  // with an alert before a stamp is made.
  viewer::answerNextFileDialog({pageWith("(never closed")});
  fromMenu({"Create Custom Stamp..."});
  EXPECT_EQ(viewer::takeAlertLog(), Texts{"“cropped.pdf” cannot be used."});

  std::string file = stampFileOf("Theirs", {{"x=Damaged", "1 0 0 rg 0 0 100 50 re f (never closed"}});
  // Both words are nine characters long, the second with its blank, so the offsets in the file
  // stay right. The page is left with a crop box and no media box.
  file.replace(file.find("/MediaBox"), 9, "/CropBox ");
  folder.put("theirs.pdf", file);
  // The palette ends before the store is read anew and starts after it, so that it does not show
  // stamps of the old store.
  CHVStampsPalette::term();
  CStamps::init();
  CHVStampsPalette::init();
  fromMenu({"Theirs", "Damaged"});
  const size_t before = saved(0).size();
  // Queued before the click, because the alert comes up while the click is handled.
  viewer::answerNextAlert(1);
  click(at(300, 500));
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_EQ(saved(0).size(), before) << "a stamp that nobody sees";
}

TEST_F(StampsInWindowTest, ownStampsComeFromAPictureOrAPageAndAreThereTomorrow) {
  setName("Ann");
  open({{"/Subtype /Square /Rect [0 0 1 1]"}});
  viewer::answerNextFileDialog({folder.picture("signature.png", 200, 100, true)});
  fromMenu({"Create Custom Stamp..."});
  takePicture("stamps-create");
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("OK")));
  // The sign = parts the name from the shown text in a stamp file, so it cannot be in either. The
  // message leaves the dialog open for another try.
  fill("name", "a=b");
  click("OK");
  EXPECT_TRUE(shows("The category and stamp names cannot contain the character: ="));
  press("Return");
  // In a menu, & marks an access key. This category has to come through unchanged, as the list
  // further down checks.
  fill("cate", "R&D");
  fill("name", "Signature\n");
  fromMenu({"Favorites", "Add Current Stamp To Favorites"});

  const std::string pages = folder.path.parent_path() / "pages.pdf";
  std::ofstream(pages) << stampFileOf("", {{"a"}, {"b", "0 1 0 rg 0 0 100 50 re f"}});
  fromMenu({"Create Custom Stamp..."});
  // No answer is queued here: the path is typed into the real file chooser.
  type(pages);
  takePicture("stamps-chooser");
  press("Return");
  const Spot preview = at(window("Select Page")).movedBy(0, -40);
  // The pages are red and green. Up leads to the second and Down back to the first, and the
  // preview has to follow, also when a number is typed.
  press("Up");
  EXPECT_TRUE(waitFor([&] { return colorAt(preview) == kGreen; }));
  press("Down");
  EXPECT_TRUE(waitFor([&] { return colorAt(preview) == kRed; }));
  press("ctrl+a");
  press("2");
  EXPECT_TRUE(waitFor([&] { return colorAt(preview) == kGreen; })) << "before the field is left";
  takePicture("stamps-page");
  press("Return");
  // Called to wait for the dialog: the category is typed straight into the field that has the
  // focus.
  window("Create Custom Stamp");
  type("R&D");
  fill("name", "Green\n");

  // Stands for the next start of the program: the store knows just what the files and preferences
  // have kept.
  CHVStampsPalette::term();
  CStamps::init();
  CHVStampsPalette::init();
  EXPECT_EQ(categoriesInMenu(), (Texts{"Signature", "-", "R&D"}));
  fromMenu({"R&D", "Green"});
  click(at(300, 600));
  EXPECT_EQ(colorAt(330, 590), kGreen);
  fromMenu({"Signature"});
  drag(at(200, 650), at(400, 550));
  EXPECT_EQ(colorAt(270, 590), kGreen);  // through its clear half
  // The mask drops the low five bits of red and green, so a blue that the drawing has slightly
  // shifted still counts.
  EXPECT_EQ(colorAt(330, 590) & 0xE0E0FF, kBlue);
}

TEST_F(StampsInWindowTest, eachQuestionAboutANewStampIsAboveTheWindowWhereOneAskedForIt) {
  open({{}});
  GtkWidget* const other = documentWindow();
  open({{}});
  viewer::answerNextFileDialog({folder.put("../pages.pdf", stampFileOf("", {{"a"}, {"b"}}))});
  fromMenu({"Create Custom Stamp..."});
  GtkWidget* const question = window("Select Page");
  // The other document and then the question get the focus, so a dialog that went by the window
  // used last would open above the wrong one.
  for (GtkWidget* const next : {other, question}) {
    gdk_window_focus(gtk_widget_get_window(next), GDK_CURRENT_TIME);
    ASSERT_TRUE(waitFor([&] { return gtk_window_is_active(GTK_WINDOW(next)); }));
  }
  press("Return");
  EXPECT_EQ(gtk_window_get_transient_for(GTK_WINDOW(window("Create Custom Stamp"))), GTK_WINDOW(documentWindow()));
}

TEST_F(StampsInWindowTest, paletteMenuAndFilesAgreeAfterEachEdit) {
  setName("Ann");
  open({{}});
  fromMenu({"Show Stamps Palette"});
  createStamp(folder.picture("photo.png", 1200, 600, false), "Two", "Other");
  viewer::answerNextFileDialog({folder.picture("photo.png", 1200, 600, false)});
  click(at("Import...", palette()));
  fill("cate", "One");
  fill("name", "Photo");
  // Switches the down sampling off for Photo, so that the later command still has something to
  // make smaller.
  click(item("optc"));
  click("OK");
  const auto shownCategory = [&] { return textOf(item("cate", palette())); };
  // Opens the dialog anew each time and leaves it open, so that the caller can answer what the
  // button brings up and then call done().
  const auto manage = [&](std::string_view row, std::string_view button) {
    fromMenu({"Manage Stamps..."});
    click(at(row, window("Manage Custom Stamps")));
    takePicture("stamps-manage");
    click(at(button, window("Manage Custom Stamps")));
  };
  const auto done = [&] { click(at("OK", window("Manage Custom Stamps"))); };
  EXPECT_EQ(shownCategory(), "One");

  manage("One", "Edit...");
  fill("cate", "Verdicts\n");
  // Return closes the message about the name. The edit dialog is still there and takes Uno.
  press("Return");  // that name is taken
  fill("cate", "Uno\n");
  done();
  EXPECT_EQ(shownCategory(), "Uno");
  EXPECT_TRUE(shows("Photo", palette()));
  EXPECT_EQ(categoriesInMenu(), (Texts{"Two", "Uno"}));

  rightClick(at("Photo", palette()));
  choose({"Edit..."});
  fill("cate", "Two\n");
  EXPECT_EQ(menuOf("Two"), (Texts{"Other", "Photo"}));
  // Photo was the last stamp of Uno, so the category goes from the menu, and the palette, which
  // showed it, has to turn to another one.
  EXPECT_EQ(categoriesInMenu(), Texts{"Two"});
  EXPECT_EQ(shownCategory(), "Verdicts");
  click(item("cate", palette()));
  EXPECT_EQ(menuItems(), (Texts{"Favorite Stamps", "Approval Stamps", "Name and date", "Verdicts", "-", "Two"}));
  choose({"Two"});
  ASSERT_EQ(folder.files().size(), 1u);

  const size_t size = folder.files().begin()->second.size();
  manage("Photo", "Down sample stamp to reduce file size");
  EXPECT_FALSE(gtk_widget_is_sensitive(item("optc")));
  done();
  EXPECT_LT(folder.files().begin()->second.size(), size / 2);

  rightClick(at("Photo", palette()));
  choose({"Delete"});
  EXPECT_FALSE(shows("Photo", palette()));
  EXPECT_EQ(menuOf("Two"), Texts{"Other"});
  rightClick(at("Other", palette()));
  choose({"Add Stamp To Favorites"});
  click(item("cate", palette()));
  choose({"Favorite Stamps"});
  EXPECT_TRUE(shows("Other", palette()));
  // Other is shown among the favourites at this moment. Deleting its category must remove it from
  // there too, not just from the lists of the category.
  manage("Two", "Delete");
  click(at("OK", window("Warning")));
  done();
  EXPECT_FALSE(shows("Other", palette()));
  EXPECT_EQ(categoriesInMenu(), Texts{});
  EXPECT_TRUE(folder.files().empty());
}

TEST_F(StampsInWindowTest, aStampIsClickedOrDraggedFromThePalette) {
  setName("Ann");
  open({{}});
  choose({"Comments", "Comment & Markup Tools", "Stamps", "Show Stamps Palette"});
  click(at("Rejected", palette()));
  EXPECT_EQ(activeTool(), "Stamp");
  takePicture("stamps-verdicts");
  EXPECT_EQ(palette()->allocation.height, 330);
  mouseDown(at(400, 700));
  // Escape between the press and the release gives the stamp up, so the release must place
  // nothing.
  press("Escape");
  mouseUp();
  EXPECT_TRUE(saved(0, "/Stamp").empty());

  const Spot target = at(450, 650);
  drag(at("Approved", palette()), target);
  EXPECT_EQ(textIn(only("/Stamp"), "/Name"), "/SBApproved");
  EXPECT_TRUE(isAt(boxOf(only("/Stamp")).center(), 450, 650));

  const Spot button = at("Stamp Tool", documentWindow());
  moveTo(button);
  ASSERT_TRUE(waitFor([&] {  // its tool tip shows the green stamp
    return std::ranges::count(pixels(button.movedBy(-100, 20), button.movedBy(100, 90)), 0x1E7B45u) > 100;
  }));
  takePicture("stamps-tool-tip");
}

TEST_F(StampsInWindowTest, thePictureThatAnotherProgramCopiedBecomesAStamp) {
  open({{}});
  constexpr char kTool[] = "Paste Clipboard Image as Stamp Tool";
  const auto isEnabled = [&] { return bool(gtk_widget_is_sensitive(widget(kTool))); };
  EXPECT_FALSE(isEnabled());
  // Each ends when another has the clipboard, or the display is gone.
  const auto copy = [](const std::string& what) {
    // The command stays in the background to serve the clipboard. Without the redirection it would
    // keep the test's output open.
    ASSERT_EQ(std::system(("xclip -selection clipboard " + what + " >/dev/null 2>&1").c_str()), 0);
  };
  copy("-t image/png " + folder.picture("copied.png", 200, 100, true));
  // News of the clipboard comes through the display some time later, so the state is waited for
  // and not read at once.
  ASSERT_TRUE(waitFor(isEnabled));
  fromMenu({kTool});
  click(at(300, 600));
  ASSERT_TRUE(waitFor([&] { return isModified(); }));
  EXPECT_NEAR(boxOf(only("/Stamp")).width(), 200, 0.1);
  EXPECT_EQ(textIn(only("/Stamp"), "/Subj"), "Placed Image");
  // The stamp reaches from 200 to 400, one point for each pixel. Its left half is clear and shows
  // the white page at 250; the right half is blue at 350.
  EXPECT_EQ(colorAt(250, 590), kWhite);
  EXPECT_EQ(colorAt(350, 590) & 0xE0E0FF, kBlue);

  undo();
  copy("-t image/png " + folder.picture("large.png", 1224, 400, true));
  fromMenu({kTool});
  click(at(100, 650));
  ASSERT_TRUE(waitFor([&] { return !saved(0, "/Stamp").empty(); }));
  const CFPRect shrunk = boxOf(only("/Stamp"));
  // 1224 points are twice the width of the page, so the picture is halved to 612. At that width
  // its middle can only be 306, though the click was at 100; the height of the click is kept.
  EXPECT_NEAR(shrunk.width(), 612, 0.1);
  EXPECT_TRUE(isAt(shrunk.center(), 306, 650)) << "where one clicked, as far as it has room";
  copy("/dev/null");
  EXPECT_TRUE(waitFor([&] { return !isEnabled(); }));
}

// Puts itself in as the source of reviews for as long as it lives. It has to exist before the
// document is opened, as the palette appears on opening. After end() the document no longer counts
// as received.
struct OneApproval : ApprovalReviews {
  OneApproval() { gApprovalReviews = this; }
  ~OneApproval() override { gApprovalReviews = nullptr; }
  bool isReceived(PDDoc) const override { return !hasEnded; }
  void end(PDDoc) override { hasEnded = true; }
  bool hasEnded = false;
};

TEST_F(StampsInWindowTest, anApprovalThatIsNotSentLocksNothingAndARejectionRemovesNothing) {
  setName("Ann Example");
  HavrView::setIdentityText(kOrganisation, CHSText("Acme Ltd").get());
  const OneApproval review;
  open({{}});
  ASSERT_TRUE(waitFor([&] { return showsWindow("Stamps"); }));
  EXPECT_EQ(textOf(item("cate", palette())), "Approval Stamps");
  HavrView::showToolbar(HavrView::toolbarNamed("ApprovalTB"), document, true);
  // There is nothing to approve before a stamp is placed, while a rejection is possible at once.
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Final Approval")));
  EXPECT_TRUE(gtk_widget_is_sensitive(widget("Reject")));
  click("Stamp Tool");
  click(at(400, 700));
  takePicture("stamps-approval");
  EXPECT_EQ(textIn(only("/Stamp"), "/Name"), "/#ApprovalSeal");

  click("Final Approval");  // the viewer's script knows of no such approval, and declines
  EXPECT_FALSE(PDModel::annotationFlags(annotation(0, 0)) & kAnnotReadOnly);
  // Sets the lock by hand, as if an approval had gone through. The rejection that is declined must
  // then neither end the review nor take the stamp away.
  PDModel::setAnnotationFlags(annotation(0, 0), PDModel::annotationFlags(annotation(0, 0)) | kAnnotReadOnly);
  click("Reject");
  EXPECT_FALSE(review.hasEnded);
  EXPECT_EQ(saved(0, "/Stamp").size(), 1u);
}

TEST_F(StampsInWindowTest, aRejectionThatIsCancelledMakesNoNewVerdictOfTheOneBefore) {
  const OneApproval review;
  const std::string me = gCHVReviewRules->getUserName({}).utf8();
  // The flags 68 are 64 for read only and 4 for print: a stamp that is already locked. It bears
  // the user's own name, so it counts as a verdict given before.
  open({{"/Subtype /Stamp /Rect [100 600 250 650] /F 68 /Name /SBApproved /T (" + me + ")"}});
  HavrView::showToolbar(HavrView::toolbarNamed("ApprovalTB"), document, true);
  const auto canApprove = [&] { return settle(), bool(gtk_widget_is_sensitive(widget("Final Approval"))); };
  EXPECT_FALSE(canApprove());
  click("Reject");  // the viewer's script knows of no such approval, and declines
  EXPECT_EQ(saved(0, "/Stamp").size(), 1u);
  // Had the declined rejection unlocked the old stamp, it would pass for a new verdict and the
  // button would be enabled.
  EXPECT_FALSE(canApprove());
}

}  // namespace
