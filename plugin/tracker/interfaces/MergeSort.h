// The order of the indexes below a count. Equal ones stay as they come. Whatever the comparison answers, also when it
// contradicts itself, the sort ends and has every index once.
#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

inline std::vector<int32_t> PlainOrder(int32_t count) {
  std::vector<int32_t> order(count);
  std::iota(order.begin(), order.end(), 0);
  return order;
}

template <class ComesBefore>
std::vector<int32_t> MergeSort(int32_t count, ComesBefore comesBefore) {
  std::vector<int32_t> order = PlainOrder(count), merged(count);
  for (int32_t run = 1; run < count; run *= 2, order.swap(merged))
    for (int32_t begin = 0; begin < count; begin += 2 * run) {
      const int32_t middle = std::min(begin + run, count), end = std::min(middle + run, count);
      for (int32_t left = begin, right = middle, out = begin; out < end; out++) {
        const bool takesRight = left == middle || (right < end && comesBefore(order[right], order[left]));
        merged[out] = order[takesRight ? right++ : left++];
      }
    }
  return order;
}
