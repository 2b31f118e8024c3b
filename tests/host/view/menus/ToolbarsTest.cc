/*
 * Puts toolbars of made-up buttons into a real window and works them by key, mouse and menu, to
 * see what is shown and which button answers. The buttons share one piece of state, the name of
 * the marked one: executing a button writes it, and the question whether a button is marked reads
 * it. The callbacks get the address of their button as data and reach the fixture through it. The
 * teardown destroys the buttons before that of the base class runs.
 */
#include <deque>

#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/Canvases.h"
#include "tests/support/WindowDriver.h"

namespace {

using viewer::atom;
namespace UI = HavrViewUserInterface;

// Buttons of which one is marked, as those of tools are.
class ToolbarsTest : public WindowDriver {
 protected:
  // Its address goes to the host as the data of the callbacks, so a button must stay where it is
  // for as long as its handle lives.
  struct Button {
    ToolbarsTest* test;
    std::string name;
    HVToolButton handle;
    bool isEnabled = true;
    uint32_t color = kRed;
  };

  void TearDown() override {
    for (Button& button : buttons) HavrView::destroyButton(button.handle);
    WindowDriver::TearDown();
  }

  static Button& buttonOf(void* data) { return *static_cast<Button*>(data); }

  // The key is appended to the help text, so "One" with "|9" gives "One|9", which makes 9 the key
  // of the button. The reference that comes back stays good when further buttons are added.
  Button& add(HVToolbar toolbar, const std::string& name, const std::string& key = "") {
    Button& button = buttons.emplace_back(Button{this, name, HavrView::newButton(atom(name), nullptr, 1, false)});
    HavrView::setButtonHelpText(button.handle, (name + key).c_str());
    HavrView::setButtonExecute(
        button.handle, [](void* data) { buttonOf(data).test->marked = buttonOf(data).name; }, &button);
    HavrView::setButtonMarked(
        button.handle, [](void* data) { return buttonOf(data).test->marked == buttonOf(data).name; }, &button);
    HavrView::setButtonEnabled(
        button.handle, [](void* data) { return buttonOf(data).isEnabled; }, &button);
    UI::setButtonDrawing(
        button.handle,
        [](HVCanvas canvas, int32_t width, int32_t height, int32_t left, int32_t top, int32_t, void* data) {
          cairo_t* const cairo = viewer::cairoOf(canvas);
          // Each comparison gives 0 or 1, so a red button paints (1, 0, 0) and a blue one (0, 0,
          // 1).
          cairo_set_source_rgb(cairo, buttonOf(data).color == kRed, 0, buttonOf(data).color == kBlue);
          cairo_rectangle(cairo, left, top, width, height);
          cairo_fill(cairo);
        },
        [](HVCanvas, int32_t* width, int32_t* height, void*) { *width = *height = 24; }, &button);
    HavrView::addButton(toolbar, button.handle, false, nullptr);
    return button;
  }

  static HVToolbar newShownToolbar(const char* name) {
    const HVToolbar toolbar = HavrView::newToolbar(name, name);
    HavrView::showToolbar(toolbar, {}, true);
    return toolbar;
  }

  // A deque, since adding at its end moves no element; a vector could grow and leave the callbacks
  // with dead addresses.
  std::deque<Button> buttons;
  std::string marked;
};

TEST_F(ToolbarsTest, twoHalvesShowAsOneUntilTheUserHidesIt) {
  const HVToolbar first = HavrView::newToolbar("First", "First"), second = HavrView::newToolbar("Second", "Second");
  // The second half is filled first, so the order on screen has to come from the joining and not
  // from the order of adding.
  add(second, "Right");
  add(first, "Left");
  UI::joinToolbars("Both", viewer::OwnedText(viewer::newText("&Both")).get(), first, second);
  UI::setToolbarMenuOrder(HavrView::toolbarNamed("Both"), 1);
  open({{}});
  EXPECT_EQ(at("Left").y, at("Right").y);
  EXPECT_LT(at("Left").x, at("Right").x);
  EXPECT_GT(at("Left").y, at("Move the page").y);
  GtkWidget* const bar = gtk_widget_get_ancestor(widget("Left"), GTK_TYPE_TOOLBAR);
  EXPECT_STREQ(atk_object_get_name(gtk_widget_get_accessible(bar)), "Both");

  choose({"View", "Toolbars"});
  EXPECT_EQ(menuItems().front(), "Both");
  EXPECT_EQ(std::ranges::count(menuItems(), "First"), 0);
  choose({"Both"});
  EXPECT_FALSE(shows("Left"));
  // Joining again must not undo the choice of the user.
  UI::joinToolbars("Both", nullptr, first, second);  // as at the next start
  settle();
  EXPECT_FALSE(shows("Left"));
}

TEST_F(ToolbarsTest, aSharedKeyGoesFromButtonToButton) {
  const HVToolbar toolbar = newShownToolbar("Keys");
  for (const char* name : {"One", "Two", "Three"}) add(toolbar, name, "|9");
  buttons[1].isEnabled = false;
  open({{}});
  // Two is disabled and is passed over; after Three the round starts again at One.
  for (const char* name : {"One", "Three", "One"}) {
    press("9");
    EXPECT_TRUE(waitFor([&] { return marked == name; })) << name;
  }
}

TEST_F(ToolbarsTest, aButtonDrawsItselfAndHasItsMenus) {
  const HVToolbar flyout = HavrView::newToolbar("Behind", "");
  Button& head = add(newShownToolbar("Menus"), "Head");
  HavrView::setButtonFlyout(head.handle, flyout);
  add(flyout, "Behind it");
  UI::registerButtonContextMenu(
      head.handle,
      [](int32_t, HVMenu menu, void* data) {
        viewer::addMenuItem(menu, {"Remove", "Remove"})->execute = {
            [](void* data) { HavrView::destroyButton(buttonOf(data).handle); }, data};
      },
      &head);
  open({{}});
  EXPECT_EQ(colorAt(at("Head")), kRed);
  head.color = kBlue;
  UI::redrawButton(head.handle);
  settle();
  EXPECT_EQ(colorAt(at("Head")), kBlue);

  GtkWidget* const page = focused();
  click("Head");
  EXPECT_EQ(focused(), page) << "a click on a button leaves the keyboard where it is";
  click("More for Head");
  EXPECT_EQ(menuItems(), (std::vector<std::string>{"Head", "Behind it"}));
  choose({"Behind it"});
  EXPECT_EQ(marked, "Behind it");
  rightClick(at("Head"));
  choose({"Remove"});
  EXPECT_FALSE(shows("Head"));
}

TEST_F(ToolbarsTest, whatDoesNotFitIsInAMenu) {
  const HVToolbar toolbar = newShownToolbar("Long");
  for (int i = 0; i < 35; i++) add(toolbar, "Button " + std::to_string(i));
  open({{}});
  GtkWidget* const bar = gtk_widget_get_ancestor(widget("Button 0"), GTK_TYPE_TOOLBAR);
  GtkAllocation size;
  gtk_widget_get_allocation(bar, &size);
  // Half the width less ten pixels to the right of the middle is ten pixels inside the end of the
  // bar, where the menu with the rest opens.
  click(at(bar).movedBy(size.width / 2 - 10, 0));
  choose({"Button 34"});
  EXPECT_EQ(marked, "Button 34");
}

}  // namespace
