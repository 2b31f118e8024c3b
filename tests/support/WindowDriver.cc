/*
 * Drives the viewer from inside its own process: an action sends real input through the driver
 * functions, then calls settle(), which runs the viewer until it is idle and plays window manager.
 * Places are looked up first, by page coordinates, text or id, and turned into a Spot of the
 * screen that the mouse functions take. The state shared between them is the last pointer
 * position, whether the button is held, and the focus order, whose last entry has the keyboard.
 * Opening a document sets path, document, view and model together, and TearDown undoes it all in a
 * fixed order.
 */
#include "tests/support/WindowDriver.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <stdexcept>

#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/cabinets/Preferences.h"
#include "host/core/files/Files.h"
#include "host/view/input/PageInput.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Pane.h"
#include "host/widgets/Typing.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TextDocument.h"
#include "tests/support/driver/InputDevices.h"
#include "tests/support/driver/OnScreen.h"
#include "tests/support/driver/ViewerLoop.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace {

constexpr auto kPatience = std::chrono::minutes(2);  // a busy machine may need it
constexpr int kLeftButton = 1, kRightButton = 3, kWheelUp = 4, kWheelDown = 5;
constexpr int kStepsOfDrag = 4;

Spot middleOf(const GdkRectangle& area) { return {area.x + area.width / 2, area.y + area.height / 2}; }

// Ends the test: whatever follows would only fail for the same reason.
[[noreturn]] void giveUp(std::string_view wanted, const std::vector<std::string>& present) {
  std::string message = "\"" + std::string(wanted) + "\" is not on the screen. There is:";
  for (const std::string& text : present) message += " [" + text.substr(0, 60) + "]";
  throw std::runtime_error(message);
}

std::string titleOf(GtkWidget* window) {
  const char* const title = gtk_window_get_title(GTK_WINDOW(window));
  return title ? title : "";
}

// The title must match exactly; with several such windows the first one listed counts, and null
// means there is none.
GtkWidget* windowTitled(std::string_view title) {
  for (GtkWidget* window : driver::windowsOnScreen())
    if (titleOf(window) == title) return window;
  return nullptr;
}

// Any complaint of GTK fails the test, since it would be on every user's terminal.
void failForGtk(const gchar* domain, GLogLevelFlags level, const gchar* message, gpointer) {
  // A message without a domain does not fail the test, but it is still printed below.
  if (domain && level & (G_LOG_LEVEL_CRITICAL | G_LOG_LEVEL_WARNING)) ADD_FAILURE() << domain << ": " << message;
  g_log_default_handler(domain, level, message, nullptr);
}

// A plain number, so the focus order can still hold it after the window is gone, when a pointer to
// the widget would dangle.
unsigned long xWindowOf(GtkWidget* window) { return GDK_WINDOW_XID(gtk_widget_get_window(window)); }

}  // namespace

void WindowDriver::SetUp() {
  ASSERT_TRUE(startTestScreen());
  g_log_set_default_handler(&failForGtk, nullptr);
  viewer::setPreference("Window", "Document", {});  // the size that an earlier test has left
  // The test decides whether two clicks are a double click and a key is an answer, not how busy the machine is.
  gdk_display_set_double_click_time(gdk_display_get_default(), 60'000);
  viewer::gTimeToSee = 0;
  moveTo({gdk_screen_width() - 1, gdk_screen_height() - 1});
}

void WindowDriver::TearDown() {
  if (!viewer::hasScreen()) return;
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  // The picture comes first, while the failed state is still on the screen. Only the part of the
  // name before a slash is used, so a parameterised test "moves/0" leaves "moves.png".
  if (HasFailure()) takePicture(std::filesystem::path(test.name()).begin()->string());
  // Drags and dialogs have to end before the documents and windows they work on are closed.
  leaveNestedLoops();
  for (HVDoc shown : viewer::shownDocuments()) viewer::closeShown(shown);
  viewer::closeAllWindows();
  settle();
  driver::endViewerLoop();
  for (const std::string& file : files_) std::filesystem::remove(file);
}

void WindowDriver::leaveNestedLoops() {
  const auto isHeldUp = [] { return driver::viewerIsInNestedLoop() || gtk_grab_get_current(); };
  // Escape comes while the button is still down, so that the drag can be cancelled; releasing
  // first would complete it.
  if (isButtonHeld_) press("Escape");
  driver::releaseEverything();
  settle();
  for (int tries = 0; tries < 10 && isHeldUp(); ++tries) press("Escape");
  if (!driver::viewerIsInNestedLoop()) return;
  ADD_FAILURE() << "the viewer does not leave its drag or dialog";
  // A return would leave the frames of the nested loop on the stack while the rest of the teardown
  // pulls the documents from under them. This ends the whole test process, without destructors or
  // exit handlers.
  std::_Exit(1);
}

// --- Documents -----------------------------------------------------------------------------------

void WindowDriver::open(const std::vector<std::vector<std::string>>& pages) { open(ShownComments::textOf(pages)); }
void WindowDriver::open(const PdfText& text) { openBytes(text.file(1)); }
void WindowDriver::openCopyOf(const std::string& original) { openBytes(viewer::readWholeFile(original)); }

void WindowDriver::openBytes(const std::string& bytes) {
  // The name is also kept in files_, so that TearDown removes the file even when the test opens
  // another one and path changes.
  path = files_.emplace_back(viewer::temporaryPlatformPath("pdf"));
  viewer::writeWholeFile(path, bytes);
  openFile();
}

// Sets all three handles anew from path. Those a test has copied before a reopen() belong to the
// closed document and must not be used again.
void WindowDriver::openFile() {
  document = viewer::openShown(path);
  view = HavrView::pageViewOf(document);
  model = HavrView::modelDocumentOf(document);
  settle();
  drawPages();
  settle();
}

void WindowDriver::reopen() {
  EXPECT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);
  openFile();
}

void WindowDriver::setZoom(double zoom) {
  viewer::pageViewOf(view).setZoom(zoom);
  settle();
}

PDAnnot WindowDriver::annotation(int page, int index) const {
  // The temporary TestPage lives until the end of this statement, so the page is released only
  // after the annotation has been fetched.
  return PDModel::annotationAt(TestPage(model, page), index);
}

bool WindowDriver::isModified() const { return viewer::shownOf(document).isModified(); }

QPDF& WindowDriver::savedFile() {
  EXPECT_TRUE(viewer::saveShown(document));
  settle();
  const std::string copy = files_.emplace_back(viewer::temporaryPlatformPath("pdf"));
  // QPDF reads objects from its file when they are asked for. With a copy for each call, a later
  // save to path cannot change what an earlier reader still has to load.
  viewer::writeWholeFile(copy, viewer::readWholeFile(path));
  // The vector may move its pointers when it grows, but not the QPDF they point to, so references
  // handed out earlier stay good.
  QPDF& file = *savedFiles_.emplace_back(QPDF::create());
  file.processFile(copy.c_str());
  return file;
}

std::vector<QPDFObjectHandle> WindowDriver::saved(int page, std::string_view subtype) {
  // A page without annotations has no array here, and the answer is then an empty list. The
  // handles depend on their QPDF, which savedFiles_ keeps alive.
  QPDFObjectHandle list = QPDFObjectHandle(savedFile().getAllPages().at(size_t(page))).getKey("/Annots");
  std::vector<QPDFObjectHandle> annotations;
  if (list.isArray()) annotations = list.getArrayAsVector();
  std::erase_if(annotations, [&](QPDFObjectHandle& one) {
    return !subtype.empty() && !one.getKey("/Subtype").isNameAndEquals(std::string(subtype));
  });
  return annotations;
}

// --- Places --------------------------------------------------------------------------------------

Spot WindowDriver::at(double x, double y, int page) {
  viewer::PageView& shown = viewer::pageViewOf(view);
  // During a scroll the matrix of the page still changes, and a spot worked out now would be wrong
  // a moment later.
  EXPECT_TRUE(waitFor([this] { return !viewer::PageArea::of(view)->isScrolling(); }));
  const auto inView = [&] {
    double left = x, top = y;
    const cairo_matrix_t matrix = shown.toDevice(page);
    cairo_matrix_transform_point(&matrix, &left, &top);
    return Spot{int(std::lround(left)), int(std::lround(top))};
  };
  const Spot first = inView();
  // Answers how far to scroll so that the place lands in the middle, or 0 when it is in view
  // already. In a room of 800, a place at 950 gives 550 and ends at 400, and one at -20 gives
  // -420.
  const auto toMiddle = [](int place, int room) { return place < 0 || place >= room ? place - room / 2 : 0; };
  const int dx = toMiddle(first.x, shown.width()), dy = toMiddle(first.y, shown.height());
  // With the button held, a scroll would move the page under the drag that is going on, so the
  // spot may then lie outside the view.
  if (!isButtonHeld_ && (dx || dy)) {
    shown.scrollTo(shown.scrollX() + dx, shown.scrollY() + dy);
    settle();
  }
  int left = 0, top = 0;
  gdk_window_get_origin(viewer::PageArea::of(view)->window(), &left, &top);
  // Asked again, since the scrolling has changed the matrix. The sum with the window's origin
  // turns a place in the view into one on the screen.
  return inView().movedBy(left, top);
}

Spot WindowDriver::at(std::string_view text, GtkWidget* within) {
  if (!waitFor([&] { return shows(text, within); })) giveUp(text, texts(within));
  // Nothing runs between the last check of waitFor and this second search, so it finds the text
  // again.
  return middleOf(driver::findByText(text, within)->area);
}

Spot WindowDriver::at(GtkWidget* widget) { return middleOf(driver::areaOnScreen(widget)); }

GtkWidget* WindowDriver::widget(std::string_view text, GtkWidget* within) {
  // Called for its waiting and its failure message; the spot itself is not needed.
  at(text, within);
  return driver::findByText(text, within)->widget;
}

GtkWidget* WindowDriver::item(std::string_view id, GtkWidget* within) {
  uint32_t number = 0;
  // Packs the characters into one number, the first in the highest byte: "abcd" becomes
  // 0x61626364.
  for (unsigned char character : id) number = number << 8 | character;
  if (!waitFor([&] { return driver::findById(number, within).has_value(); })) giveUp(id, texts(within));
  return driver::findById(number, within)->widget;
}

GtkWidget* WindowDriver::window(std::string_view title) {
  if (waitFor([&] { return showsWindow(title); })) return windowTitled(title);
  std::vector<std::string> titles;
  for (GtkWidget* other : driver::windowsOnScreen()) titles.push_back(titleOf(other));
  giveUp(title, titles);
}

GtkWidget* WindowDriver::documentWindow() const { return GTK_WIDGET(viewer::parentWindow(document)); }

GtkWidget* WindowDriver::focused() const {
  // Goes by the focus order and not by what GTK calls active. Null when no window has the
  // keyboard, or when that window has no focused widget.
  for (GtkWidget* window : driver::windowsOnScreen())
    if (!focusOrder_.empty() && xWindowOf(window) == focusOrder_.back())
      return gtk_window_get_focus(GTK_WINDOW(window));
  return nullptr;
}

bool WindowDriver::shows(std::string_view text, GtkWidget* within) const {
  return driver::findByText(text, within).has_value();
}
bool WindowDriver::showsWindow(std::string_view title) const { return windowTitled(title) != nullptr; }
std::vector<std::string> WindowDriver::texts(GtkWidget* within) const { return driver::textsOnScreen(within); }
std::string WindowDriver::textOf(GtkWidget* widget) const { return driver::shownText(widget); }

GtkWidget* WindowDriver::openMenu() const {
  // An open menu holds the grab of GTK, and the innermost one is the current holder. A grab by
  // something else, such as a modal dialog, counts as no menu.
  GtkWidget* const grab = gtk_grab_get_current();
  return grab && GTK_IS_MENU(grab) ? grab : nullptr;
}

std::vector<std::string> WindowDriver::menuItems() const {
  std::vector<std::string> titles;
  if (GtkWidget* const menu = openMenu())
    driver::findWidget(
        [&](GtkWidget* entry) {
          // The answer is false for each widget, so that the search never stops at one and passes
          // all entries; the titles are collected on the way.
          if (!GTK_IS_MENU_ITEM(entry)) return false;
          const std::vector<std::string> own = texts(entry);
          titles.push_back(own.empty() ? "-" : own.front());
          return false;
        },
        menu);
  return titles;
}

// --- The mouse -----------------------------------------------------------------------------------

void WindowDriver::moveTo(Spot spot) {
  pointer_ = spot;
  driver::movePointer(spot.x, spot.y);
  settle();
}

void WindowDriver::beginPress(Spot spot) {
  moveTo(spot);
  const auto under = std::ranges::find(focusOrder_, driver::windowUnderPointer());
  // Clicking a window that lacks the keyboard gives it the keyboard first, as a window manager
  // would. During a grab this is left out, for a focus change could close the menu that is to be
  // clicked.
  if (under != focusOrder_.end() && *under != focusOrder_.back() && !gtk_grab_get_current()) {
    // Moves the window to the end and keeps the order of the others: A B C with a click on B
    // becomes A C B.
    std::rotate(under, under + 1, focusOrder_.end());
    driver::focusWindow(focusOrder_.back());
    settle();
  }
  GdkDisplay& display = *gdk_display_get_default();
  // The reset happens once before a series, not between its clicks, so the two of doubleClick()
  // still count together while a click from an earlier call does not.
  display.button_number[0] = display.button_number[1] = -1;  // the clicks before are forgotten
  viewer::forgetClicks();
  viewer::Pane::forgetClicks();
}

// There is no pause, for a menu takes a slow release as a choice.
void WindowDriver::clickAtOnce(Spot spot, int button, int clicks) {
  beginPress(spot);
  for (int i = 0; i < clicks; ++i) driver::clickButton(button);
  settle();
}

void WindowDriver::click(Spot spot, std::string_view keys) {
  hold(keys);
  clickAtOnce(spot, kLeftButton, 1);
  release(keys);
}

void WindowDriver::doubleClick(Spot spot) { clickAtOnce(spot, kLeftButton, 2); }
void WindowDriver::rightClick(Spot spot) { clickAtOnce(spot, kRightButton, 1); }

void WindowDriver::wheel(Spot spot, int stepsDown, std::string_view keys) {
  hold(keys);
  // X reports a step of the wheel as a click of button 4 or 5. With 0 steps only the pointer moves
  // there.
  clickAtOnce(spot, stepsDown < 0 ? kWheelUp : kWheelDown, std::abs(stepsDown));
  release(keys);
}

void WindowDriver::mouseDown(Spot spot) {
  beginPress(spot);
  // From here on at() no longer scrolls, and a test that stops before mouseUp() gets its drag
  // cancelled in TearDown.
  isButtonHeld_ = true;
  driver::setButton(kLeftButton, true);
  settle();
}

void WindowDriver::dragTo(Spot spot) {
  // A copy, since moveTo() overwrites pointer_ at each step.
  const Spot from = pointer_;
  // Multiplying before dividing keeps the rounding small and makes the last step exact: a way of
  // 10 passes 2, 5 and 7 and ends at 10.
  for (int step = 1; step <= kStepsOfDrag; ++step)
    moveTo(from.movedBy((spot.x - from.x) * step / kStepsOfDrag, (spot.y - from.y) * step / kStepsOfDrag));
}

void WindowDriver::mouseUp() {
  isButtonHeld_ = false;
  driver::setButton(kLeftButton, false);
  settle();
}

void WindowDriver::drag(Spot from, Spot to, std::string_view keys) {
  hold(keys);
  mouseDown(from);
  dragTo(to);
  mouseUp();
  release(keys);
}

void WindowDriver::choose(std::initializer_list<std::string_view> items) {
  for (std::string_view wanted : items) {
    // Looked up anew for each item: after the first one the innermost open menu is the submenu
    // just opened. Without an open menu the search starts in the menu bar.
    GtkWidget* menu = openMenu();
    if (!menu) menu = driver::findWidget([](GtkWidget* one) { return GTK_IS_MENU_BAR(one); }, documentWindow());
    const std::vector<std::string> titles = texts(menu);
    const auto title = std::ranges::find_if(titles, [&](const std::string& text) {
      // The star is cut off and the rest compared as a beginning, so "Undo*" takes "Undo Move".
      // The first title that fits wins.
      return wanted.ends_with('*') ? text.starts_with(wanted.substr(0, wanted.size() - 1)) : text == wanted;
    });
    if (title == titles.end()) giveUp(wanted, titles);
    GtkWidget* const entry = widget(*title, menu);
    GtkWidget* const submenu = GTK_IS_MENU_ITEM(entry) ? gtk_menu_item_get_submenu(GTK_MENU_ITEM(entry)) : nullptr;
    EXPECT_TRUE(gtk_widget_is_sensitive(entry)) << '"' << *title << "\" is grey";
    if (submenu && GTK_IS_MENU(menu))
      moveTo(at(entry));  // a click could come just after it has opened by itself, and close it
    else
      click(entry);
    // Waits for exactly this submenu, because the next item is searched in whatever menu is open
    // then, which could still be the parent.
    if (submenu && !waitFor([&] { return openMenu() == submenu; })) giveUp("the menu of " + *title, titles);
  }
}

// --- The keyboard --------------------------------------------------------------------------------

void WindowDriver::press(std::string_view keys, int times) {
  for (int i = 0; i < times; ++i) {
    // Down and up follow without a settle between them, so the key is not held while the viewer
    // works, however long that takes.
    driver::setKeys(keys, true);
    driver::setKeys(keys, false);
    settle();
  }
}

void WindowDriver::hold(std::string_view keys) {
  if (keys.empty()) return;
  driver::setKeys(keys, true);
  settle();
}

void WindowDriver::release(std::string_view keys) {
  if (keys.empty()) return;
  driver::setKeys(keys, false);
  settle();
}

void WindowDriver::type(std::string_view text) {
  // Steps by whole UTF-8 characters, not bytes. When typeCharacter answers false the same
  // character is tried again after the viewer has run, so none is skipped.
  for (const char* place = text.data(); place < text.data() + text.size(); place = g_utf8_next_char(place)) {
    while (!driver::typeCharacter(g_utf8_get_char(place))) settle();
    settle();
  }
}

// --- Time ----------------------------------------------------------------------------------------

void WindowDriver::settle() {
  // Moving the keyboard makes new events for the viewer, so both take turns until a round leaves
  // the focus where it was.
  do driver::runViewerUntilIdle();
  while (manageWindows());
}

// Does the one job of a window manager that tests need. True when the keyboard has moved.
bool WindowDriver::manageWindows() {
  const unsigned long before = focusOrder_.empty() ? 0 : focusOrder_.back();
  std::vector<unsigned long> shown;
  unsigned long active = 0;
  for (GtkWidget* window : driver::windowsOnScreen()) {
    // Menus and tool tips are popup windows and never enter the focus order, nor do windows that
    // refuse the keyboard.
    if (gtk_window_get_window_type(GTK_WINDOW(window)) != GTK_WINDOW_TOPLEVEL ||
        !gtk_window_get_accept_focus(GTK_WINDOW(window)))
      continue;
    shown.push_back(xWindowOf(window));
    if (gtk_window_is_active(GTK_WINDOW(window))) active = shown.back();
  }
  const auto isIn = [](const auto& list, unsigned long one) { return std::ranges::count(list, one) > 0; };
  // Closed windows drop out, which leaves the one used before them at the end: when B of A B
  // closes, A gets the keyboard back.
  std::erase_if(focusOrder_, [&](unsigned long one) { return !isIn(shown, one); });
  // Both windows must be known already. A new window that is active at once is not in the list yet
  // and is added below.
  if (active != before && isIn(focusOrder_, before) && isIn(focusOrder_, active)) {  // the viewer moved it itself
    std::erase(focusOrder_, active);
    focusOrder_.push_back(active);
  }
  // New windows go to the end and so get the keyboard. If a dialog D joins A, the order is A D and
  // the answer true; the next round finds D last already and answers false.
  for (unsigned long one : shown)
    if (!isIn(focusOrder_, one)) focusOrder_.push_back(one);
  if (focusOrder_.empty() || focusOrder_.back() == before) return false;
  driver::focusWindow(focusOrder_.back());
  return true;
}

bool WindowDriver::waitFor(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + kPatience;
  // The condition is tested before the clock, so one that holds already returns without a pause,
  // and the work of the last settle() still counts.
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    g_usleep(2000);  // leaves the processor to whatever is waited for
    settle();
  }
  return true;
}

void WindowDriver::run(std::function<void()> work) {
  // Posted rather than called, so that a modal loop runs inside the viewer's turn and the test
  // gets control back. The work may then still be unfinished when run() returns: what it captures
  // by reference has to outlive the dialog.
  driver::postToViewer([work = std::move(work)] { EXPECT_TRUE(viewer::shielded(work)) << "the work raised"; });
  settle();
}

void WindowDriver::closeFromFrame(GtkWidget* window) {
  GdkEvent* const event = gdk_event_new(GDK_DELETE);
  // gdk_event_free gives up a reference to the window, so the event needs one of its own.
  // gdk_event_put queues a copy, which is why the event can be freed at once.
  event->any.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(window)));
  gdk_event_put(event);
  gdk_event_free(event);
  settle();
}

// --- Pictures ------------------------------------------------------------------------------------

void WindowDriver::drawPages() {
  viewer::PageArea::forEach([](viewer::PageArea& area) {
    if (area.view()) area.drawNow();
  });
  // Carries out the repaints that GDK has only queued, so that a picture taken next shows the
  // present state.
  gdk_window_process_all_updates();
}

std::vector<uint32_t> WindowDriver::pixels(Spot topLeft, Spot bottomRight) {
  drawPages();
  // The bottom right corner is not included, so two spots one apart in both directions span a
  // single pixel.
  const int width = bottomRight.x - topLeft.x, height = bottomRight.y - topLeft.y;
  // Copies from the root window, so the colours are those really visible there, including a menu
  // or dialog that covers the page.
  GdkPixbuf* const picture = gdk_pixbuf_get_from_drawable(nullptr, gdk_get_default_root_window(), nullptr, topLeft.x,
                                                          topLeft.y, 0, 0, width, height);
  if (!picture) throw std::runtime_error("that is not on the screen");
  std::vector<uint32_t> colors;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // Rows can be padded, so a row starts at a multiple of the row stride and not of width * 3.
      // A picture made this way has three bytes a pixel, without alpha.
      const guchar* const bytes = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture) + x * 3;
      colors.push_back(uint32_t(bytes[0]) << 16 | uint32_t(bytes[1]) << 8 | bytes[2]);
    }
  g_object_unref(picture);
  return colors;
}

uint32_t WindowDriver::colorAt(Spot spot) { return pixels(spot, spot.movedBy(1, 1)).front(); }

void WindowDriver::takePicture(const std::string& name) {
  const char* const folder = std::getenv("MARQEL_PICTURES");
  if (!folder) return;
  drawPages();
  GdkPixbuf* const picture = gdk_pixbuf_get_from_drawable(nullptr, gdk_get_default_root_window(), nullptr, 0, 0, 0, 0,
                                                          gdk_screen_width(), gdk_screen_height());
  std::filesystem::create_directories(folder);
  EXPECT_TRUE(gdk_pixbuf_save(picture, (std::string(folder) + "/" + name + ".png").c_str(), "png", nullptr, nullptr));
  g_object_unref(picture);
}
