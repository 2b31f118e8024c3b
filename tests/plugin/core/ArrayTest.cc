/*
 * Checks that an array appends items unless its insertAt callback picks the index.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "plugin/core/Array.h"

namespace {

int32_t placeByValue(const Array<int>& array, const int* item) {
  // The number of smaller items is the index: 2 joins 1 and 3 at index 1.
  return int32_t(std::ranges::count_if(array.items, [item](const int* known) { return *known < *item; }));
}

}  // namespace

TEST(Array, PutsEachItemWhereItBelongs) {
  int numbers[] = {3, 1, 2};
  Array<int> plain, sorted{.insertAt = &placeByValue};
  for (int& number : numbers) {
    ArrayAddItem(plain, &number);
    ArrayAddItem(sorted, &number);
  }
  EXPECT_EQ(plain.items, (std::vector<int*>{&numbers[0], &numbers[1], &numbers[2]}));
  EXPECT_EQ(sorted.items, (std::vector<int*>{&numbers[1], &numbers[2], &numbers[0]}));
  // Deleting 2 moves 3 from index 2 to 1; the lookup answers -1 for the missing item.
  ArrayDeleteItem(sorted, 1);
  EXPECT_EQ(ArrayGetItemIndex(sorted, &numbers[0]), 1);
  EXPECT_EQ(ArrayGetItemIndex(sorted, &numbers[2]), -1);
}
