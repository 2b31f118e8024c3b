/*
 * Puts the heap shared with plug-ins on the C library's malloc, realloc and free, so that a block
 * from either side can be freed on the other.
 */
#include "host/core/Heap.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

namespace viewer {

// An empty block has an address too, since null means "out of memory".
void* allocate(size_t size) { return std::malloc(size ? size : 1); }
void freeBlock(void* block) { std::free(block); }

// "abc" with one zero takes four bytes. An empty view may hold a null pointer, which memcpy must
// not get even for no bytes.
char* heapCopy(std::string_view bytes, size_t zeros) {
  char* copy = static_cast<char*>(allocate(bytes.size() + zeros));
  if (!copy) raise(kErrorNoMemory);
  if (!bytes.empty()) std::memcpy(copy, bytes.data(), bytes.size());
  std::memset(copy + bytes.size(), 0, zeros);
  return copy;
}

void provideHeap() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::allocate, &allocate>();
  // A size of 0 becomes 1 here too: realloc with 0 may free the block and answer null, which reads
  // as "out of memory".
  table.provide<HavrSupport::reallocate,
                [](void* block, size_t size) { return std::realloc(block, size ? size : 1); }>();
  table.provide<HavrSupport::freeBlock, &freeBlock>();
}

}  // namespace viewer
