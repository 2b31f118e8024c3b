/*
 * Puts an item tree through 1500 random changes and after each compares its answers about places,
 * neighbours and selection with those of a plain walk over all rows.
 */
#include <gtest/gtest.h>

#include <random>

#include "host/view/panels/ItemTree.h"

namespace viewer {
namespace {

bool isUnderClosed(const PanelItem& item) {
  for (const PanelItem* above = item.parent(); above; above = above->parent())
    if (!above->isOpen()) return true;
  return false;
}

// Walks through the list, as the tree never does.
void expectPlacesOfAWalk(const ItemTree& tree, size_t count) {
  int64_t y = 0;
  const PanelItem* before = nullptr;
  std::vector<HVPanelItem> selected;
  // count goes down by one for each row met, so it ends at 0 just when the walk meets as many rows
  // as were inserted and not removed.
  for (const PanelItem* item = tree.next(nullptr); item; before = item, item = tree.next(item), count--) {
    ASSERT_EQ(tree.previous(*item), before);
    ASSERT_EQ(tree.placeOf(*item).isHidden, isUnderClosed(*item));
    // A hidden row takes no height: its top is where the next visible row would begin.
    ASSERT_EQ(tree.placeOf(*item).top, y);
    if (item->isSelected()) selected.push_back(item->handle());
    if (isUnderClosed(*item)) continue;
    ASSERT_EQ(tree.at(y), item);
    y += item->height();
    // Heights are at least 1, so y - 1 still lies in this row.
    ASSERT_EQ(tree.at(y - 1), item);
  }
  EXPECT_EQ(count, 0u);
  EXPECT_EQ(tree.height(), y);
  EXPECT_EQ(tree.at(y), nullptr);
  EXPECT_EQ(tree.selected(), selected);
}

TEST(ItemTreeTest, knowsWhereItsRowsLieAfterAnyChanges) {
  std::mt19937 random(7);
  ItemTree tree;
  std::vector<HVPanelItem> items;
  // An ASSERT inside expectPlacesOfAWalk() leaves just that function, so the loop has to look for
  // the failure itself.
  for (int step = 0; step < 1500 && !HasFatalFailure(); step++) {
    PanelItem* const some = items.empty() ? nullptr : tree.find(items[random() % items.size()]);
    const auto add = [&](PanelItem* parent, PanelItem* before) {
      PanelItem& made = tree.insert(parent, before);
      tree.setHeight(made, int32_t(1 + random() % 90));
      items.push_back(made.handle());
    };
    switch (some ? random() % 7 : 0) {
      case 0:
        add(some, nullptr);
        break;
      case 1:
        add(some->parent(), some);
        break;
      case 2:
      case 3:
        tree.setOpen(*some, random() % 4 != 0);
        break;
      case 4:
        tree.setHeight(*some, int32_t(1 + random() % 90));
        break;
      case 5:
        tree.setSelected(*some, !some->isSelected());
        break;
      default:
        // Items with children stay, as the handles of what goes with them would be left in items.
        if (const HVPanelItem going = some->handle(); !some->firstChild()) {
          tree.remove(*some);
          std::erase(items, going);
          ASSERT_EQ(tree.find(going), nullptr);
        }
    }
    expectPlacesOfAWalk(tree, items.size());
  }
}

}  // namespace
}  // namespace viewer
