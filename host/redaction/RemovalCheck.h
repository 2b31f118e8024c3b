// A second opinion on pages that were cut: poppler reads and draws them in a process of its own, with all layers on.
#pragma once

#include <span>

#include "host/redaction/cutting/ContentWalker.h"

namespace viewer::content {

// Refuses unless, on each page as it is to be, no character has its middle in a region, the characters away from the
// regions stand where they stood, and no ink lies in a region but at its very edge or of a glyph that stays.
void checkRemoval(std::span<const MarkedPage> pages, Effort& effort);

}  // namespace viewer::content
