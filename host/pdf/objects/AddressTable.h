// Finds the numbers of objects by their addresses. Each takes some eight bytes, a sixth of what it takes in a map:
// there may be a million.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace viewer {

class AddressTable {
 public:
  // Answers the number of the object with that address, as `addressOf(number)` tells it; 0 when there is none.
  template <class AddressOf>
  uint32_t find(const void* address, AddressOf addressOf) const {
    if (slots_.empty()) return 0;
    for (size_t i = hashOf(address);; ++i) {
      const uint32_t number = slots_[i & (slots_.size() - 1)];
      if (!number || addressOf(number) == address) return number;
    }
  }

  // Ask this before each add(): when there is no room left, clear the table for so many, and add all of them anew.
  bool isFull() const { return (used_ + 1) * 4 > slots_.size() * 3; }
  void clear(size_t expected) {
    slots_.assign(std::bit_ceil(std::max<size_t>(64, expected * 2)), 0);
    used_ = 0;
  }
  void add(uint32_t number, const void* address) {
    size_t i = hashOf(address);
    while (slots_[i & (slots_.size() - 1)]) ++i;
    slots_[i & (slots_.size() - 1)] = number;
    ++used_;
  }

 private:
  static size_t hashOf(const void* address) {
    return (reinterpret_cast<uintptr_t>(address) >> 4) * 0x9E3779B97F4A7C15u >> 20;
  }

  std::vector<uint32_t> slots_;  // an open hash table
  size_t used_ = 0;
};

}  // namespace viewer
