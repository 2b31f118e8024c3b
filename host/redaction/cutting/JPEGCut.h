// Takes pixels out of a JPEG picture without coding the rest of it again: blocks of 8 by 8 that lose nothing stay as
// they are, to the bit. A picture that was stored without loss afterwards would be several times as large.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "host/core/Effort.h"
#include "host/pdf/objects/Entries.h"

namespace viewer::content {

// A row of pixels next to one another.
struct PixelSpan {
  size_t row, begin, end;
};

// Answers the new data. They only come near to white where pixels went. Nothing for a picture of another kind, or one
// that is damaged.
std::optional<std::string> cutJPEG(Object image, std::span<const PixelSpan> spans, Effort& effort);

}  // namespace viewer::content
