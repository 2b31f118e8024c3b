// For libraries that read what strangers send, and cannot be told how much memory that may take.
#pragma once

#include <cstddef>

namespace viewer {

// While an object of this class lives, its thread gets only so much more memory from the system; who asks for more gets
// a std::bad_alloc. Only C++ may run there meanwhile: many C libraries end the program when there is no memory. A
// thread has one such limit at a time.
class MemoryLimit {
 public:
  explicit MemoryLimit(std::size_t most);
  ~MemoryLimit();
  MemoryLimit(const MemoryLimit&) = delete;
  MemoryLimit& operator=(const MemoryLimit&) = delete;
};

}  // namespace viewer
