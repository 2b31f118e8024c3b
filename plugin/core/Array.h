// A list of pointers that can tell by itself where a new one belongs, for lists that are kept in order
// while they are filled. It does not own what it points to. Nothing in Marqel uses it: lists are std::vector.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

template <class Item>
struct Array {
  using InsertAt = int32_t(const Array& array, const Item* item);  // from 0 to the count

  InsertAt* insertAt = nullptr;  // null: at the end
  std::vector<Item*> items = {};
};

template <class Item>
int32_t ArrayGetCount(const Array<Item>& array) {
  return int32_t(array.items.size());
}

template <class Item>
void ArrayAddItem(Array<Item>& array, Item* item) {
  const int32_t index = array.insertAt ? array.insertAt(array, item) : ArrayGetCount(array);
  array.items.insert(array.items.begin() + index, item);
}

template <class Item>
void ArrayDeleteItem(Array<Item>& array, int32_t index) {
  array.items.erase(array.items.begin() + index);
}

// The index where this pointer stands first, or -1.
template <class Item>
int32_t ArrayGetItemIndex(const Array<Item>& array, const Item* item) {
  const auto found = std::find(array.items.begin(), array.items.end(), item);
  return found == array.items.end() ? -1 : int32_t(found - array.items.begin());
}
