// A hand without a plan at the windows: tools, clicks, drags, keys, every menu, toolbar, panel and dialog in any order,
// on good comments and on odd ones. For a longer search: MARQEL_RANDOM_SEED=7 MARQEL_RANDOM_EVENTS=5000
// test_host_view --gtest_filter='Random*'; with MARQEL_RANDOM_TOLD=1 it tells what it does.
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <set>

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/menus/Menus.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "tests/support/MailProgram.h"
#include "tests/support/NumberFrom.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WebBrowser.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/OnScreen.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

// The outer list is the pages. A leading entry "page ..." gives the page's own keys; the rest are
// comments, numbered A1, A2 and so on through both pages: ten on the first, so the stamp is A11
// and the rings are A13 and A14, each in reply to the other. A comment added before them shifts
// these numbers, and the 19 of /Contents as well.
const std::vector<std::vector<std::string>> kPages = {
    {"/Subtype /Text /NM (note) /F 28 /Rect [100 700 120 720] /Contents (one)",
     "/Subtype /Text /NM (reply) /F 28 /Rect [100 700 120 720] /IRT A1",
     "/Subtype /Square /NM (square) /Rect [200 500 400 700] /IC [1 1 0] /C [1 0 0]",
     "/Subtype /Line /NM (line) /L [50 300 300 450] /Rect [45 295 305 455] /C [0 0 1]",
     "/Subtype /Polygon /NM (polygon) /Vertices [350 200 550 200 450 400] /Rect [345 195 555 405] /IC [0 1 0]",
     "/Subtype /FreeText /NM (box) /Rect [50 100 250 200] /DA (/Helv 12 Tf) /Contents (words)",
     "/Subtype /Circle /NM (without size) /Rect [500 600 500 600]",
     "/Subtype /Circle /NM (off the page) /Rect [-300 -300 -200 -200]",
     "/Subtype /Square /NM (huge) /Rect [-500000 20 500000 70] /IC [0 1 1]",
     "/Subtype /Odd /NM (unknown) /Rect [450 650 550 750]"},
    {"page /Rotate 90 /Contents 19 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> "
     ">> "
     ">>",
     "/Subtype /Stamp /NM (stamp) /Rect [100 100 300 200]",
     "/Subtype /Ink /NM (ink) /InkList [[100 400 200 500 300 400]] /Rect [95 395 305 505] /C [0 0 0]",
     "/Subtype /Square /NM (ring 1) /Rect [350 300 450 400] /IC [1 0 1] /RT /Group /IRT A14",
     "/Subtype /Square /NM (ring 2) /Rect [350 450 450 550] /IC [1 0 1] /RT /Group /IRT A13"}};

constexpr const char* kTextOfSecondPage =
    "BT /F 24 Tf 30 TL 80 700 Td (Words to mark, strike out and) Tj T* (replace, on a page that) Tj T* (is turned.) Tj "
    "ET";

// These leave the document, the program or the machine.
const std::set<std::string> kLeftOut = {
    "Open", "OpenAddress", "SaveToAddress", "Print", "Close", "Quit", "SOAP:InitSearchForServices"};

// savedComments() leaves these keys out: they may appear or change though all edits were taken
// back, and comparing them would fail the test for nothing.
const std::set<std::string> kMadeWhenNeeded = {"/AP", "/Popup", "/P", "/IRT", "/M"};

constexpr const char* kProxies[] = {"http_proxy", "https_proxy"};

void tell(const std::string& what) {
  if (std::getenv("MARQEL_RANDOM_TOLD")) std::fprintf(stderr, "%s\n", what.c_str());
}

// Cancels file dialogs, and what cannot be undone. All other questions are put to the hand.
class Cancelling : public viewer::Answerer {
 public:
  // before_ is set by its initializer ahead of this body, so it still holds the former answerer.
  // Two of these must go in the reverse order of their making.
  Cancelling() { viewer::gAnswerer = this; }
  ~Cancelling() override { viewer::gAnswerer = before_; }

  std::optional<int> answerAlert(viewer::Alert& alert) override {
    // Recorded first, whatever the answer is, so the tests can look for errors in alerts. After
    // that a redaction is refused even when agrees is set; otherwise agrees takes the first
    // button, and no value leaves the alert open for the random hand.
    tell("  asked: " + alerts.emplace_back(alert.message));
    if (alert.message.find("permanently redact") != std::string::npos) return 0;
    return agrees && !alert.buttons.empty() ? std::optional(alert.buttons.front().number) : std::nullopt;
  }
  std::optional<std::vector<std::string>> chooseFiles() override { return std::vector<std::string>(); }
  std::optional<std::string> givePassword() override { return ""; }

  std::vector<std::string> alerts;
  bool agrees = false;  // to everything, without the hand

 private:
  viewer::Answerer* const before_ = viewer::gAnswerer;
};

class RandomEventsTest : public WindowDriver {
 protected:
  // No request gets past these proxies, so an address that is typed into a field reaches nobody.
  RandomEventsTest() {
    for (const char* variable : kProxies) setenv(variable, "http://127.0.0.1:9", 1);
  }
  ~RandomEventsTest() override {
    for (const char* variable : kProxies) unsetenv(variable);
    g_log_set_always_fatal(fatalBefore_);
  }

  void openPages() {
    PdfText text = ShownComments::textOf(kPages);
    // The second page names 19 0 R before the stream is there, so the stream must get this very
    // number. A failed ASSERT leaves just this helper, which is why the caller wraps it in
    // ASSERT_NO_FATAL_FAILURE.
    ASSERT_EQ(text.addStream("", kTextOfSecondPage), 19);
    open(text);
  }

  // Gives 0 to limit - 1. A limit of 0 would divide by zero, so a caller must not come with an
  // empty list. The plain remainder of mt19937 makes a seed repeat the same numbers.
  int below(std::size_t limit) { return int(random_() % limit); }
  const char* oneOf(std::initializer_list<const char*> choices) { return choices.begin()[below(choices.size())]; }

  Spot anywhere() {
    int left = 0, top = 0;
    GdkWindow* const window = viewer::PageArea::of(view)->window();
    gdk_window_get_origin(window, &left, &top);
    // Screen coordinates that keep 10 pixels off the edges: a width of 600 gives 10 to 589. The
    // window has to be larger than 20 each way.
    return {left + 10 + below(gdk_window_get_width(window) - 20), top + 10 + below(gdk_window_get_height(window) - 20)};
  }

  // Mostly on a comment, and often at a corner, where its handle is.
  Spot somewhere() {
    const int page = below(kPages.size());
    const TestPage held(model, page);
    const int count = PDModel::countAnnotations(held);
    // Without comments, in one case of four, and while the viewer runs a nested loop, any spot
    // will do.
    if (count == 0 || below(4) == 0 || driver::viewerIsInNestedLoop()) return anywhere();
    HSFixedRect rect;
    PDModel::annotationRect(annotation(page, below(count)), &rect);
    const auto between = [this](double from, double to, double limit) {
      // The factor is 0, 0.5 or 1, as the division is done in floating point, so the square from
      // 200 to 400 is hit at 200, 300 or 400: edges for the handles, the middle for the comment.
      // The limits bring comments beyond the page back to its border; the circle at -300 to -200
      // yields 0.
      return std::clamp((from + (to - from) * below(3) / 2) / kFixedOne, 0.0, limit);
    };
    return at(between(rect.left, rect.right, 612), between(rect.bottom, rect.top, 792), page);
  }

  // Adds the items of the menu bar that could be chosen now.
  void addMenuItems(HVMenu menu, std::vector<viewer::Reference<HVMenuItemRec>>& all) {
    // Preparing comes first, because isEnabled() is asked of the items right after. The loop runs
    // over a copy of the list, so its items stay alive even if the list changes while submenus are
    // prepared.
    viewer::prepareMenu(menu);
    for (const viewer::Reference<HVMenuItemRec>& item : std::vector(menu->items)) {
      if (!viewer::isEnabled(*item) || kLeftOut.contains(viewer::atomText(item->name))) continue;
      if (item->submenu)
        addMenuItems(item->submenu.get(), all);
      else if (!item->isSeparator())
        all.push_back(item);
    }
  }

  void chooseAnyMenuItem() {
    if (driver::viewerIsInNestedLoop()) return;
    std::vector<viewer::Reference<HVMenuItemRec>> items;
    addMenuItems(viewer::menuBar(), items);
    const viewer::Reference<HVMenuItemRec> item = items.at(below(items.size()));
    tell("  menu item " + item->title + " (" + viewer::atomText(item->name) + ")");
    // The copied reference keeps the item alive. run() lets the test go on although the command
    // may open a modal dialog.
    run([item] { viewer::chooseMenuItem(item.get()); });
  }

  void pressAnyToolbarButton() {
    if (driver::viewerIsInNestedLoop()) return;
    std::vector<HVToolButton> buttons;
    for (const HVToolbar toolbar : viewer::toolbarsShownFor(document))
      for (const HVToolButton button : viewer::buttonsOf(toolbar))
        if (viewer::isVisible(button) && button->enabled.holds(true) && button->execute &&
            !kLeftOut.contains(viewer::atomText(button->name)))
          buttons.push_back(button);
    const HVToolButton button = buttons.at(below(buttons.size()));
    tell("  button " + std::string(viewer::atomText(button->name)));
    run([button] { viewer::pressButton(button); });
  }

  // A field, a button or a list in any window or panel; with a dialog open, mostly there.
  void useAnyWidget() {
    std::vector<GtkWidget*> widgets;
    // A modal dialog holds GTK's grab, so its window limits the search; without a grab the null
    // pointer means all windows.
    GtkWidget* const within = gtk_grab_get_current() ? gtk_widget_get_toplevel(gtk_grab_get_current()) : nullptr;
    // GTK's own dialog for printing complains where there is no printer.
    if (within && G_OBJECT_TYPE_NAME(within) == std::string("GtkPrintUnixDialog")) return press("Escape");
    driver::findWidget(
        [&](GtkWidget* one) {
          if (gtk_widget_get_can_focus(one) && gtk_widget_is_sensitive(one) && !GTK_IS_WINDOW(one))
            widgets.push_back(one);
          return false;
        },
        within);
    if (widgets.empty()) return press("Return");
    GtkWidget* const widget = widgets.at(below(widgets.size()));
    const GdkRectangle area = driver::areaOnScreen(widget);
    tell("  widget " + std::string(G_OBJECT_TYPE_NAME(widget)) + " \"" + textOf(widget) + '"');
    click({area.x + below(area.width), area.y + below(area.height)});
    if (below(3) == 0) type(oneOf({"7", "-1", "words", "#x", "\n", "\t"}));
  }

  // One that is no document's.
  void closeAnyWindow() {
    std::vector<GtkWidget*> windows = driver::windowsOnScreen();
    std::erase_if(windows, [this](GtkWidget* window) {
      return window == documentWindow() || gtk_window_get_window_type(GTK_WINDOW(window)) != GTK_WINDOW_TOPLEVEL;
    });
    if (!windows.empty() && !driver::viewerIsInNestedLoop()) closeFromFrame(windows.at(below(windows.size())));
  }

  void chooseTool() {
    const std::vector<HVToolButton> buttons = viewer::buttonsOf(HavrView::toolbarNamed("Commenting"));
    if (driver::viewerIsInNestedLoop()) return;
    if (below(3) == 0)
      run([name = oneOf({"Hand", "Hand", "Select"})] { viewer::pressToolButton(name); });
    else
      run([button = buttons.at(below(buttons.size()))] { viewer::pressButton(button); });
  }

  void dragAndPerhapsCancel() {
    mouseDown(somewhere());
    dragTo(anywhere());
    if (below(4) == 0) press(oneOf({"Escape", "Escape", "Delete", "ctrl+z"}));
    if (below(6) == 0) wheel(anywhere(), below(5) - 2);
    // The button is released in any case, also after an Escape, or the next event would start
    // within this drag.
    mouseUp();
  }

  void useContextMenu() {
    rightClick(somewhere());
    // Return may open a submenu, whose items menuItems() then gives, so this goes down at most
    // three levels; it ends earlier once no menu is left.
    for (int depth = 0; depth < 3 && !menuItems().empty(); depth++) {
      press("Down", 1 + below(menuItems().size()));
      press(below(5) ? "Return" : "Escape");
    }
  }

  void doAnything() {
    // Ranges out of 145: the upper four are tested first, from above, then the lower ones in
    // rising order, and each test relies on those before it. Drags get 40 to 64, so 25 of 145;
    // closing a window gets 100 and 101; what is left, 83 to 99, presses a key.
    const int choice = below(145);
    if (choice >= 130) return chooseAnyMenuItem();
    if (choice >= 115) return useAnyWidget();
    if (choice >= 102) return pressAnyToolbarButton();
    if (choice >= 100) return closeAnyWindow();
    if (choice < 15) return chooseTool();
    if (choice < 35) return click(somewhere(), oneOf({"", "", "", "shift"}));
    if (choice < 40) return doubleClick(somewhere());
    if (choice < 65) return dragAndPerhapsCancel();
    if (choice < 75) return useContextMenu();
    if (choice < 80) return moveTo(somewhere());
    if (choice < 83) return wheel(anywhere(), below(2) ? 1 : -1, "ctrl");
    press(oneOf({"Escape", "Escape", "Delete", "Tab", "Return", "Left", "shift+Up", "x", "ctrl+z", "ctrl+shift+z",
                 "ctrl+c", "ctrl+v"}));
  }

  void closeMenusAndDialogs() {
    // Up to five uses first, so that dialogs may also be filled in and confirmed; then at most
    // five Escapes, so a dialog that ignores them cannot keep this loop going.
    for (int uses = below(6); uses > 0 && gtk_grab_get_current(); --uses) useAnyWidget();
    for (int tries = 0; tries < 5 && gtk_grab_get_current(); tries++) press("Escape");
  }

  // A summary, for example, is a document of its own.
  void closeOtherDocuments() {
    for (const HVDoc shown : viewer::shownDocuments())
      if (shown != document) viewer::closeShown(shown);
    settle();
  }

  // "0 square: /C [ 1 0 0 ] ..." for each, as they lie, without pop-ups: those are made when they are first needed. So
  // are appearances.
  std::vector<std::string> savedComments() {
    std::vector<std::string> comments;
    for (int page = 0; page < int(kPages.size()); page++)
      for (QPDFObjectHandle one : saved(page)) {
        if (one.getKey("/Subtype").isNameAndEquals("/Popup")) continue;
        std::string& text = comments.emplace_back(std::to_string(page) + " " + one.getKey("/NM").getUTF8Value() + ":");
        // getKeys() is sorted, so equal comments give equal text; a value held by reference is
        // written out with its content.
        for (const std::string& key : one.getKeys())
          if (!kMadeWhenNeeded.contains(key)) text += " " + key + " " + one.getKey(key).unparseResolved();
      }
    return comments;
  }

  // Sets the mask and keeps the former one for the destructor. A critical message then aborts the
  // whole run.
  GLogLevelFlags fatalBefore_ = g_log_set_always_fatal(G_LOG_LEVEL_CRITICAL);  // GTK tells so when it is misused
  std::mt19937 random_{unsigned(numberFrom("MARQEL_RANDOM_SEED", 1))};
};

TEST_F(RandomEventsTest, nothingFailsAndAllCanBeUndone) {
  const MailProgram mail;
  const WebBrowser browser;
  Cancelling person;
  ASSERT_NO_FATAL_FAILURE(openPages());
  setZoom(0.5);
  const std::vector<std::string> atFirst = savedComments();
  const int events = numberFrom("MARQEL_RANDOM_EVENTS", 150);
  viewer::UndoHistory& history = viewer::UndoHistory::of(document);
  bool hasChangedAnything = false;
  for (int event = 0; event < events; event++) {
    tell("event " + std::to_string(event));
    doAnything();
    closeMenusAndDialogs();
    // The exchange empties the list, so an alert is judged once, against the text of the last
    // error.
    for (const std::string& alert : std::exchange(person.alerts, {}))  // tips may come, errors may not
      ASSERT_NE(alert, viewer::textOfError(viewer::lastErrorCode())) << "after event " << event;
    closeOtherDocuments();
    ASSERT_TRUE(viewer::findShown(document)) << "after event " << event;
    // Asked after every event, because a ctrl+z among the events may empty the history again
    // before the end.
    hasChangedAnything |= history.canUndo();
  }
  // From here on no random hand answers questions, so the first button is taken; an alert left
  // open would wait for an answer.
  person.agrees = true;
  press("Escape", 3);
  ASSERT_FALSE(driver::viewerIsInNestedLoop());
  takePicture("random events");
  EXPECT_FALSE(savedFile().anyWarnings());

  EXPECT_TRUE(hasChangedAnything);
  const std::vector<std::string> atLast = savedComments();
  int steps = 0;
  // The steps are counted to redo just as many; atLast was read before, as undoing changes the
  // comments.
  for (; history.canUndo(); ++steps) history.undo();
  EXPECT_EQ(savedComments(), atFirst);
  while (steps-- > 0) history.redo();
  EXPECT_EQ(savedComments(), atLast);
}

// Nothing here has a first page: every command, button and tool, each with a click and a key after it.
TEST_F(RandomEventsTest, aDocumentWithoutPagesBearsEverything) {
  const MailProgram mail;
  const WebBrowser browser;
  Cancelling person;
  open({{}});
  const HVDoc other = document;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [] /Count 0 >>");
  open(text);

  std::vector<viewer::Reference<HVMenuItemRec>> items;
  addMenuItems(viewer::menuBar(), items);
  std::vector<std::pair<std::string, std::function<void()>>> commands;
  for (const auto& item : items)
    commands.emplace_back("menu item " + item->title, [item] {
      // The list was made before the first command, and later ones may disable an item, so this is
      // asked anew when its turn comes.
      viewer::prepareMenu(viewer::menuBar());
      if (viewer::isEnabled(*item)) viewer::chooseMenuItem(item.get());
    });
  for (const HVToolbar toolbar : viewer::toolbarsShownFor(document))
    for (const HVToolButton button : viewer::buttonsOf(toolbar))
      if (button->execute && !kLeftOut.contains(viewer::atomText(button->name)))
        commands.emplace_back(std::string("button ") + viewer::atomText(button->name), [button] {
          if (viewer::isVisible(button) && button->enabled.holds(true)) viewer::pressButton(button);
        });
  for (const auto& [name, command] : commands) {
    tell(name);
    run(command);
    for (int tries = 0; tries < 5 && gtk_grab_get_current(); tries++) press("Escape");
    click(anywhere());
    rightClick(anywhere());
    press("Escape", 2);
    drag(anywhere(), anywhere());
    for (const char* keys : {"Next", "x", "ctrl+v", "Escape"}) press(keys);
    // Other alerts may come on a document without pages; this text alone counts as a failure.
    for (const std::string& alert : std::exchange(person.alerts, {}))
      EXPECT_EQ(alert.find("wrong value"), std::string::npos) << name << ": " << alert;
    // What a command opened goes away again, so the commands after it meet the same two documents.
    for (const HVDoc shown : viewer::shownDocuments())
      if (shown != document && shown != other) viewer::closeShown(shown);
    ASSERT_TRUE(viewer::findShown(document) && viewer::findShown(other)) << name;
  }
}

}  // namespace
