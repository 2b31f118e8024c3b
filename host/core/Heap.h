// The heap that the host shares with its plug-ins: blocks cross the border in both directions.
#pragma once

#include <cstddef>
#include <string_view>

namespace viewer {

void* allocate(size_t size);  // null when out of memory
void freeBlock(void* block);

// A copy with a zero byte behind it, or two for those who read it as UTF-16. Raises when out of memory.
char* heapCopy(std::string_view bytes, size_t zeros = 1);

}  // namespace viewer
