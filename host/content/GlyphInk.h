// Finds out where a single glyph paints, by having poppler draw it alone.
#pragma once

#include <optional>
#include <string_view>

#include "host/content/Plane.h"
#include "host/core/Effort.h"

namespace viewer::content {

// Answers the place for a font of size 1, as seen from the pen. Empty for a blank; nothing when the glyph cannot be
// drawn.
std::optional<Box> inkOfGlyph(const Object& font, std::string_view code, Effort& effort);

}  // namespace viewer::content
