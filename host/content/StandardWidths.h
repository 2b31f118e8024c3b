// The widths of the fourteen fonts that every reader has, for documents that do not tell them.
#pragma once

#include <array>
#include <string>

#include "host/pdf/objects/Entries.h"

namespace viewer::content {

bool isStandardFont(const Object& font);
// Answers the width for each code, in thousandths; not a number where it cannot be told, as in any other font.
std::array<double, 256> standardWidthsOf(const Object& font);

// Answers the names of glyphs that /Differences gives to codes; empty for the others.
std::array<std::string, 256> differencesOf(const Object& font);

}  // namespace viewer::content
