// The characters of a page with their boxes, in the order in which they are read, as poppler finds them.
#pragma once

#include <string>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

// As the page is shown, from its lower left corner. Blanks are ' ', line ends '\n'.
struct ShownCharacter {
  char32_t code;
  HSFixedRect box;
  bool runsLeftwards = false;  // the next one of its word stands to its left, as in Hebrew and Arabic
};

// As fonts tell them, or such that marks on the text are about as high as it is.
enum class Heights { kTold, kSound };

// Of a PDF file with one page.
std::vector<ShownCharacter> charactersIn(const std::string& file, Heights heights = Heights::kSound);

// With heights as they are told, in no order, and many of them twice. Where text runs from right to left, poppler
// passes over a line now and then, and another one when it reads from the other side.
std::vector<ShownCharacter> allCharactersIn(const std::string& file);

}  // namespace viewer
