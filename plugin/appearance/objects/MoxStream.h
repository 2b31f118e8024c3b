// PDF streams out of bytes in memory.
#pragma once

#include <cstddef>
#include <string_view>

#include "host/api/HostTypes.h"

// Short content is readable in the file and not worth compressing.
inline constexpr std::size_t kLongestPlainStream = 256;

// A new indirect stream, compressed when the data are longer than that.
MoxObj MoxStreamNew(MoxDoc document, std::string_view data, std::size_t longestPlain = kLongestPlainStream);
// The same with what the host stream still has, or `length` bytes of it; always compressed.
MoxObj MoxStreamNew(MoxDoc document, HSStream source, int32_t length = -1);
