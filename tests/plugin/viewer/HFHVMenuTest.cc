/*
 * Fills one host menu through the plugin's helpers and reads the result back from the menu's own
 * item list. Items go in at the end and at given indices, so the later checks on titles, lookup
 * and mark rest on the final order C, separator, A, B.
 */
#include "host/core/Texts.h"
#include "host/view/menus/Menus.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/stamps.h"
#include "tests/support/WithPlugin.h"

namespace {

using HavrView::kMenuEnd;

std::string titleAt(HVMenu menu, std::size_t index) { return menu->items[index]->title; }

}  // namespace

TEST_F(WithPlugin, menusGetTheirItems) {
  HVMenu menu = HavrView::newMenu("&Test", "Test", nullptr);
  int runs = 0;
  HFHVMenuAddMenuItemEx(menu, kMenuEnd,
                        {.name = "Marqel:A",
                         .title = IDS_STAMP_SELECT,
                         .execute = [](void* count) { ++*static_cast<int*>(count); },
                         .marked = [](void* count) { return *static_cast<int*>(count) > 0; },
                         .data = &runs});
  HFHVMenuAddMenuItemEx(menu, kMenuEnd, {.name = "Marqel:B"});
  HFHVMenuAddMenuItemSuper(menu, 0, {.name = "Marqel:C"});
  // C has just taken index 0, so the separator at 1 moves A from 1 to 2 and B to 3.
  HFHVMenuAddSeparator(menu, 1);
  ASSERT_EQ(HavrView::menuLength(menu), 4);
  EXPECT_EQ(titleAt(menu, 0), "Marqel:C");
  EXPECT_EQ(titleAt(menu, 1), "-");
  EXPECT_EQ(titleAt(menu, 2), "&Select");
  EXPECT_EQ(titleAt(menu, 3), "");

  EXPECT_EQ(GetMenuItemIndexSafe(menu, "Marqel:A"), 2);
  EXPECT_EQ(GetMenuItemIndexSafe(menu, "Marqel:D"), kMenuEnd);
  // An unknown name merely gives kMenuEnd, but a null name raises an error, which guarded reports
  // as false.
  EXPECT_FALSE(guarded([&] { GetMenuItemIndexSafe(menu, nullptr); }));
  EXPECT_EQ(MakeUniqueMenuItemName(menu, "A"), "Test:A");
  EXPECT_FALSE(guarded([&] { MakeUniqueMenuItemName(menu, ""); }));

  // Both callbacks of A share runs through data: it is 0 before the choice and 1 after it, which
  // turns the mark on.
  EXPECT_FALSE(menu->items[2]->marked.holds(false));
  viewer::chooseMenuItem(menu->items[2].get());
  EXPECT_TRUE(menu->items[2]->marked.holds(false));
  HavrView::releaseMenu(menu);
}
