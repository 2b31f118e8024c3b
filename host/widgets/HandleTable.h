// Gives objects handles by which they are found for as long as they live, and never again afterwards.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

template <class Object>
class HandleTable {
 public:
  using Handle = HostHandle<Object>;

  static Handle add(Object* object) {
    Slots& all = slots();
    if (all.free.empty()) {
      all.free.push_back(uint32_t(all.used.size()));
      all.used.emplace_back();
    }
    const uint32_t index = all.free.back();
    all.free.pop_back();
    all.used[index].object = object;
    return {index, all.used[index].generation};
  }

  static void remove(Handle handle) {
    slots().used[handle.index] = {nullptr, handle.generation + 1};
    slots().free.push_back(handle.index);
  }

  template <class Tag>
  static Object* find(HostHandle<Tag> handle) {
    const auto& used = slots().used;
    return handle.index < used.size() && used[handle.index].generation == handle.generation ? used[handle.index].object
                                                                                            : nullptr;
  }

 private:
  struct Slot {
    Object* object = nullptr;
    uint32_t generation = 1;
  };
  struct Slots {
    std::vector<Slot> used;
    std::vector<uint32_t> free;
  };
  static Slots& slots() {
    static Slots& all = *new Slots;
    return all;
  }
};

// Answers the same handle under the name that another table has for it.
template <class To, class Tag>
To handleCast(HostHandle<Tag> handle) {
  return {handle.index, handle.generation};
}

}  // namespace viewer
