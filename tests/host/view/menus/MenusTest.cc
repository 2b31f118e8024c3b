/*
 * Checks menus, commands and toolbars through the calls that plug-ins use. Handles from lookups
 * and from creation are counted references, so the tests release each one, and items may outlive
 * the menu they were in. Callbacks are plain functions, so they share a few variables at namespace
 * level with the tests. Commands are run as a person would choose them, with alerts answered in
 * advance and read from a log.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "host/api/FileSystemRecord.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/view/menus/Menus.h"
#include "host/view/menus/Toolbars.h"
#include "host/widgets/Alerts.h"
#include "tests/support/QueuedAnswers.h"

namespace {

using viewer::atom;

// The index above 0 means that the group's end has something before it, so a plug-in can insert
// its items in front.
TEST(Menus, pluginsFindWhatTheyStartWith) {
  for (const char* name : {"File", "Document"}) {
    HVMenu menu = HavrView::menuNamed(HavrView::menuBar(), name);
    EXPECT_TRUE(menu) << name;
    HavrView::releaseMenu(menu);
  }
  HVMenu file = HavrView::menuNamed(HavrView::menuBar(), "File");
  HVMenuItem end = HavrViewUserInterface::menuItemNamed(file, "endSaveGroup");
  ASSERT_TRUE(end);
  EXPECT_GT(HavrView::menuItemIndex(file, end), 0);
  HavrView::releaseMenuItem(end);
  HavrView::releaseMenu(file);
  EXPECT_TRUE(HavrView::toolbarButtonNamed(nullptr, atom("endDialogGroup")));
  for (const char* name : {"Hand", "Select"}) EXPECT_TRUE(HavrView::toolOfType(atom(name))) << name;
}

// The caller owns the item and must release it, even after adding it to a menu.
HVMenuItem newItem(const char* name) {
  return HavrView::newMenuItem(name, name, nullptr, false, 0, 0, nullptr, nullptr);
}

std::string namesIn(HVMenu menu) {
  std::string names;
  for (int32_t i = 0; i < HavrView::menuLength(menu); ++i) {
    HVMenuItem item = HavrView::menuItemAt(menu, i);
    names += viewer::atomText(HavrView::menuItemName(item));
    HavrView::releaseMenuItem(item);
  }
  return names;
}

// Traced through the table: "b", "bd", "abd", then c before index 2 gives "abcd", and -2 puts the
// last one first: "0abcd". So a negative index is not in general the end.
TEST(Menus, itemsGoBeforeTheIndexAndOutliveTheirMenu) {
  HVMenu menu = HavrView::newMenu("&Test", "Test", nullptr);
  const struct {
    const char* name;
    int32_t index;
  } items[] = {{"b", HavrView::kMenuEnd}, {"d", HavrView::kMenuEnd}, {"a", 0}, {"c", 2}, {"0", -2}};
  HVMenuItem last = nullptr;
  for (const auto& [name, index] : items) {
    // Releases all items but the last, whose reference is kept to test it after the menu has gone.
    if (last) HavrView::releaseMenuItem(last);
    HavrView::addMenuItem(menu, last = newItem(name), index);
  }
  EXPECT_EQ(namesIn(menu), "0abcd");
  HavrView::addMenuItem(menu, last, HavrView::kMenuEnd);  // moves it
  EXPECT_EQ(namesIn(menu), "abcd0");
  HavrView::releaseMenu(menu);
  // The menu is already released here; the item must still allow its removal and know its name.
  HavrView::removeMenuItem(last);
  EXPECT_EQ(HavrView::menuItemName(last), atom("0"));
  HavrView::releaseMenuItem(last);
}

int runs = 0;
bool allowed = false;

// Empties the menu from the front until index 0 gives nothing, then adds one new item. Since the
// item is new each time, its two callbacks have to be set again.
void refill(HVMenu menu, void*) {
  while (HVMenuItem old = HavrView::menuItemAt(menu, 0)) {
    HavrView::removeMenuItem(old);
    HavrView::releaseMenuItem(old);
  }
  HVMenuItem fresh = newItem("Marqel:Refilled");
  HavrView::setMenuItemExecute(
      fresh, [](void*) { ++runs; }, nullptr);
  HavrView::setMenuItemEnabled(
      fresh, [](void*) { return allowed; }, nullptr);
  HavrView::addMenuItem(menu, fresh, 0);
  // The menu holds its own reference, so the item stays in it.
  HavrView::releaseMenuItem(fresh);
}

TEST(Menus, aMenuIsRefilledBeforeAChoiceAndAsksWhetherItIsAllowed) {
  HVMenu menu = HavrView::newMenu("&Test", "Marqel:Test", nullptr);
  HavrView::addMenu(HavrView::menuBar(), menu, HavrView::kMenuEnd);
  HavrView::setMenuWillShow(menu, &refill, nullptr);
  // Fills the menu once by hand, so that it has an item before anything is pressed.
  refill(menu, nullptr);
  // The item is found but not allowed, so its procedure must not run; the count of 1 below comes
  // from the second press alone.
  EXPECT_FALSE(viewer::pressMenuItem("Marqel:Refilled"));
  allowed = true;
  EXPECT_TRUE(viewer::pressMenuItem("Marqel:Refilled"));
  EXPECT_EQ(runs, 1);
  // A menu leaves the bar through its title item, which is looked up by the menu's index.
  HVMenuItem title = HavrView::menuItemAt(HavrView::menuBar(), HavrView::menuIndex(HavrView::menuBar(), menu));
  HavrView::removeMenuItem(title);
  HavrView::releaseMenuItem(title);
  HavrView::releaseMenu(menu);
}

int32_t failure = 0;

// The outer command runs the inner one, so an error passes through two commands on its way. It
// must still show one alert, and none at all for the codes that say the person already knows.
TEST(Menus, whyACommandFailsShowsOnceUnlessThePersonKnows) {
  const auto fail = [](void*) { viewer::raise(failure, "No such luck."); };
  const auto throwOther = [](void*) { throw std::runtime_error("No library."); };
  const auto runOther = [](void* item) { HavrView::executeMenuItem(static_cast<HVMenuItem>(item)); };
  const HVMenuItem inner = newItem("Marqel:Inner"), outer = newItem("Marqel:Outer");
  HavrView::setMenuItemExecute(outer, runOther, inner);
  const struct {
    int32_t code;
    HavrView::ExecuteProcedure* procedure;
    std::vector<std::string> alerts;
  } cases[] = {{kErrorGeneric, fail, {"No such luck."}},
               {kErrorSaveCancelled, fail, {}},
               {viewer::kErrorNeedsNoMessage, fail, {}},
               {0, throwOther, {"No library."}}};
  for (const auto& [code, procedure, alerts] : cases) {
    failure = code;
    HavrView::setMenuItemExecute(inner, procedure, nullptr);
    for (const HVMenuItem item : {inner, outer}) {
      // Empties the log, which may still hold the message that ended the round before.
      viewer::takeAlertLog();
      viewer::answerNextAlert(1);
      viewer::chooseMenuItem(item);
      EXPECT_EQ(viewer::takeAlertLog(), alerts);
      // No alert has used up the prepared answer, so this message takes it; otherwise it would
      // answer an alert of a later round.
      if (alerts.empty()) viewer::showMessage({}, kAlertNote, "takes the answer");
    }
  }
  for (const HVMenuItem item : {inner, outer}) HavrView::releaseMenuItem(item);
}

TEST(Toolbars, aButtonMayDestroyItselfWhenPressed) {
  HVToolbar toolbar = HavrView::newToolbar("Marqel:TestBar", "");
  HVToolButton first = HavrView::newButton(atom("Marqel:First"), nullptr, 1, false);
  HVToolButton second = HavrView::newButton(atom("Marqel:Second"), nullptr, 1, false);
  HavrView::addButton(toolbar, first, false, nullptr);
  // Placed before the first button, hence the order second, first.
  HavrView::addButton(toolbar, second, true, first);
  EXPECT_EQ(toolbar->buttons, (std::vector{second, first}));
  // What follows the bar is the shortcut key and is cut from the text that people see.
  HavrView::setButtonHelpText(second, "Second tool (K)|k");
  EXPECT_EQ(second->helpText, "Second tool (K)");
  EXPECT_EQ(second->key, 'k');
  // The button is its own callback data and is destroyed while its press is still being handled.
  // After that it can be neither found nor pressed, and only the second is left to destroy.
  HavrView::setButtonExecute(
      first, [](void* button) { HavrView::destroyButton(static_cast<HVToolButton>(button)); }, first);
  EXPECT_TRUE(viewer::pressToolButton("Marqel:First"));
  EXPECT_FALSE(HavrView::toolbarButtonNamed(toolbar, atom("Marqel:First")));
  EXPECT_FALSE(viewer::pressToolButton("Marqel:First"));
  HavrView::destroyButton(second);
}

}  // namespace
