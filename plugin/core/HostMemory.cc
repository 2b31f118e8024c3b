/*
 * Allocates, grows and copies blocks on the host's heap. The plain functions answer null when
 * there is no memory; the Sure ones pass that answer through orRaise, which raises instead.
 */
#include "plugin/core/HostMemory.h"

#include <limits>

#include "plugin/core/text/miText.h"

namespace {

void* orRaise(void* block) {
  if (!block) raiseHostError(kErrorNoMemory);
  return block;
}

}  // namespace

void* HScalloc(std::size_t count, std::size_t size) {
  // Division keeps the product from wrapping: for items of 4 bytes the limit is 1073741823, and
  // one more gives null.
  if (size != 0 && count > std::numeric_limits<uint32_t>::max() / size) return nullptr;
  void* block = HavrSupport::allocate(count * size);
  if (block) std::memset(block, 0, count * size);
  return block;
}

void* HSSureCalloc(std::size_t count, std::size_t size) { return orRaise(HScalloc(count, size)); }

void* HSSureRealloc(void* block, std::size_t size) {
  return block ? orRaise(HavrSupport::reallocate(block, size)) : HSSureCalloc(1, size);
}

void* miCopyMem(const void* source, std::size_t size) {
  void* copy = HavrSupport::allocate(size);
  if (copy) std::memcpy(copy, source, size);
  return copy;
}

char* miCopyStrImpl(const char* text) {
  if (!text) return nullptr;
  constexpr std::size_t kTerminator = 2;  // enough for both kinds of text
  const std::size_t length = miStrlen(text);
  auto* copy = static_cast<char*>(HScalloc(1, length + kTerminator));
  // The zeros behind the text come from the cleared block.
  if (copy) std::memcpy(copy, text, length);
  return copy;
}
