// Where a single glyph paints, found out by having poppler draw it alone.
#pragma once

#include <optional>
#include <string_view>

#include "host/content/Plane.h"
#include "host/core/Effort.h"

namespace viewer::content {

// For a font of size 1, from the place of the pen. Empty for a blank; nothing when it cannot be drawn.
std::optional<Box> inkOfGlyph(const Object& font, std::string_view code, Effort& effort);

}  // namespace viewer::content
