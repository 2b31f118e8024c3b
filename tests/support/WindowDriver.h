// Base of all tests of the window: host and plug-in run in the test's process, on a display of their own, and are
// used with real mouse and key events.
//
//   TEST_F(WindowDriver, aSquareIsMoved) {
//     open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0]"}});
//     drag(at(150, 650), at(250, 650));
//     rightClick(at(250, 650));
//     choose({"Set Status", "Accepted"});
//     EXPECT_EQ(saved(0).size(), 2u);
//   }
//
// Every action returns when the viewer has dealt with it and has nothing more to do, also when it is then inside a
// drag, a menu or a modal dialog. For what comes later (timers, delayed calls, idle procedures) use waitFor, never a
// sleep. In between a test may call host and plug-in directly, except for what runs a loop of its own: that goes
// through run(). There is no window manager: a new window gets the keyboard, and so does one that is clicked.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/HavrView.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/WithPlugin.h"

// A point of the screen.
struct Spot {
  int x = 0, y = 0;
  Spot movedBy(int dx, int dy) const { return {x + dx, y + dy}; }
};

class WindowDriver : public WithPlugin {
 protected:
  static constexpr uint32_t kBlack = 0, kWhite = 0xFFFFFF, kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;

  void SetUp() override;
  void TearDown() override;  // ends drags, menus and dialogs, and closes all documents without saving

  // --- Documents. Each opens in a window, from a file of the test's own, and becomes the one that is meant below.
  // Pages of 612 x 792 points with their annotations, written as for ShownComments.
  void open(const std::vector<std::vector<std::string>>& pages);
  void open(const PdfText& text);  // the catalogue is object 1
  void openBytes(const std::string& bytes);
  void openCopyOf(const std::string& path);
  void reopen();              // saves, closes, and opens that file again
  void setZoom(double zoom);  // 1 is 100 percent; a document opens at the width of its window

  HVDoc document;
  HVPageView view;
  PDDoc model;
  std::string path;
  PDAnnot annotation(int page, int index) const;
  bool isModified() const;

  // Saves as the menu does, and reads the file with another reader. What it answered before stays valid.
  QPDF& savedFile();
  // The annotations of a page in that file; with a subtype ("/Square") only those.
  std::vector<QPDFObjectHandle> saved(int page, std::string_view subtype = {});

  // --- Places. What is not there fails the test, after waiting for it, and tells what is.
  // In points of the page's user space. Scrolls there if need be, unless a button is held.
  Spot at(double x, double y, int page = 0);
  // The middle of what has this caption, text, accessible name or tool tip. Open menus come first, then the window with
  // the keyboard. Rows of lists count too.
  Spot at(std::string_view text, GtkWidget* within = nullptr);
  Spot at(GtkWidget* widget);
  GtkWidget* widget(std::string_view text, GtkWidget* within = nullptr);
  GtkWidget* item(std::string_view id, GtkWidget* within = nullptr);  // of a dialog or a view, by its four characters
  GtkWidget* window(std::string_view title);
  GtkWidget* documentWindow() const;
  GtkWidget* focused() const;  // the widget with the keyboard

  // These do not wait.
  bool shows(std::string_view text, GtkWidget* within = nullptr) const;
  bool showsWindow(std::string_view title) const;
  std::vector<std::string> texts(GtkWidget* within = nullptr) const;
  std::string textOf(GtkWidget* widget) const;
  std::vector<std::string> menuItems() const;  // of the innermost open menu; "-" for a separator

  // --- The mouse. Keys are held meanwhile: "shift", "ctrl+shift".
  void moveTo(Spot spot);
  void click(Spot spot, std::string_view keys = {});  // never part of a double click
  void click(std::string_view text) { click(at(text)); }
  void click(GtkWidget* widget) { click(at(widget)); }
  void doubleClick(Spot spot);
  void rightClick(Spot spot);
  void mouseDown(Spot spot);
  void dragTo(Spot spot);  // in several steps
  void mouseUp();
  void drag(Spot from, Spot to, std::string_view keys = {});
  void wheel(Spot spot, int stepsDown, std::string_view keys = {});
  // Clicks one after the other, starting in the open menu, else in the menu bar: choose({"Edit", "Undo"}).
  // A text that ends in "*" stands for any that begins so.
  void choose(std::initializer_list<std::string_view> items);

  // --- The keyboard. Names of X keys: "Return", "alt+Return", "ctrl+shift+z", "F6", "Menu".
  void press(std::string_view keys, int times = 1);
  void hold(std::string_view keys);
  void release(std::string_view keys);
  void type(std::string_view text);  // UTF-8; "\n" is Return

  // --- Time
  void settle();
  // Lets the viewer run until the condition holds. False after two minutes: ASSERT_TRUE(waitFor(...)).
  [[nodiscard]] bool waitFor(const std::function<bool()>& condition);
  // Starts work that may open a modal dialog or a menu, and returns when the viewer is idle in it or it is done.
  void run(std::function<void()> work);
  // Does what the window's close button does.
  void closeFromFrame(GtkWidget* window);

  // --- Pictures
  uint32_t colorAt(Spot spot);  // 0xRRGGBB, once the pages are drawn
  uint32_t colorAt(double x, double y, int page = 0) { return colorAt(at(x, y, page)); }
  std::vector<uint32_t> pixels(Spot topLeft, Spot bottomRight);  // row by row
  // The whole screen as NAME.png in the folder that $MARQEL_PICTURES names; nothing without that. A failed test leaves
  // one under its own name.
  void takePicture(const std::string& name);

 private:
  void openFile();
  void clickAtOnce(Spot spot, int button, int clicks);
  void beginPress(Spot spot);
  bool manageWindows();
  void leaveNestedLoops();
  GtkWidget* openMenu() const;
  void drawPages();

  Spot pointer_;
  bool isButtonHeld_ = false;
  std::vector<unsigned long> focusOrder_;  // the X windows on the screen; the last has the keyboard
  std::vector<std::string> files_;
  std::vector<std::shared_ptr<QPDF>> savedFiles_;
};
