// Where a single glyph paints, found out by having poppler draw it alone.
#pragma once

#include <optional>
#include <string_view>

#include "host/redaction/Effort.h"
#include "host/redaction/geometry/Plane.h"

namespace viewer::removal {

// For a font of size 1, from the place of the pen. Empty for a blank; nothing when it cannot be drawn.
std::optional<Box> inkOfGlyph(const Object& font, std::string_view code, Effort& effort);

}  // namespace viewer::removal
