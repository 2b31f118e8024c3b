// Has poppler read the text of a page, and notes what it would not tell: when each character is drawn, which are
// invisible or unknown, and how slanted ones stand.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/pdf/pages/ShownCharacters.h"

namespace viewer {

// A piece of one row, without wide gaps.
struct TextPiece {
  std::vector<ShownCharacter> characters;
  int place = 0;  // in the order of drawing
};

struct ReadPage {
  std::vector<std::vector<TextPiece>> lines;  // as they are laid out, each with its pieces
  std::vector<ShownCharacter> slanted;
  std::vector<HSFixedQuad> slantedQuads;  // the true shape of each
  HSFixedMatrix toPaper;                  // from the page as it was turned to read level lines
};

ReadPage readPage(const std::string& file, Boxes boxes);

}  // namespace viewer
