// Memory for the allocator, from pages of two megabytes where the system has them.
//
// A document with many comments fills hundreds of megabytes. In pages of four kilobytes the system spends more time on
// handing them out than we on filling them, and every drawing process begins with a copy of their table.
#include "host/core/HugePages.h"

#include <sys/mman.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <new>
#include <utility>

#include "host/core/MemoryLimit.h"

// The interface by which the allocator asks for more memory, as its library declares it.
class SysAllocator {
 public:
  virtual ~SysAllocator() = default;
  // Answers the memory, or null when there is none. It may be larger than asked for, and is never given back.
  virtual void* Alloc(std::size_t size, std::size_t* actualSize, std::size_t alignment) = 0;
};

namespace {

constexpr std::size_t kPage = std::size_t(2) << 20;
constexpr std::size_t kRegion = 32 * kPage;  // of addresses: memory is used up page by page

constinit thread_local std::size_t gLeft = SIZE_MAX;  // of a MemoryLimit

class HugePages : public SysAllocator {
 public:
  explicit HugePages(SysAllocator* usual) : usual_(usual) {}

  void* Alloc(std::size_t size, std::size_t* actualSize, std::size_t alignment) override {
    if (size > gLeft) return nullptr;
    if (gLeft != SIZE_MAX) gLeft -= size;
    const std::size_t whole = (size + kPage - 1) / kPage * kPage;
    if (alignment > kPage || whole < size || !makeRoomFor(whole)) return usual_->Alloc(size, actualSize, alignment);
    if (actualSize) *actualSize = whole;
    return std::exchange(next_, next_ + whole);
  }

 private:
  // Answers false when the system gives no more.
  bool makeRoomFor(std::size_t size) {
    if (std::size_t(end_ - next_) >= size) return true;
    const std::size_t room = std::max(size, kRegion);
    void* const region = mmap(nullptr, room + kPage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (region == MAP_FAILED) return false;
    next_ = static_cast<char*>(region) + (kPage - reinterpret_cast<std::uintptr_t>(region) % kPage) % kPage;
    end_ = next_ + room;
    madvise(next_, room, MADV_HUGEPAGE);
    return true;
  }

  SysAllocator* const usual_;
  char *next_ = nullptr, *end_ = nullptr;
};

}  // namespace

// The allocator calls this at its first use, before any constructor has run.
__attribute__((visibility("default"))) SysAllocator* tc_get_sysalloc_override(SysAllocator* usual);
SysAllocator* tc_get_sysalloc_override(SysAllocator* usual) {
  alignas(HugePages) static char place[sizeof(HugePages)];
  return new (place) HugePages(usual);
}

extern "C" __attribute__((weak)) void MallocExtension_ReleaseFreeMemory();  // other allocators have none

namespace viewer {

void giveBackFreeMemory() {
  if (MallocExtension_ReleaseFreeMemory) MallocExtension_ReleaseFreeMemory();
}

MemoryLimit::MemoryLimit(std::size_t most) { gLeft = most; }
MemoryLimit::~MemoryLimit() { gLeft = SIZE_MAX; }

}  // namespace viewer
