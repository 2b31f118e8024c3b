// The characters of a page with their boxes, in the order in which they are read.
#pragma once

#include <string>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

// Stands for a character that its font does not name, such as a ligature of a font of pictures.
inline constexpr char32_t kUnreadCharacter = 0xFFFD;

// Stands for a narrow glyph without a letter behind an Arabic one: it stretches a word, or is a blank. Where the text
// is copied it joins letters and does not show.
inline constexpr char32_t kStretchOrBlank = 0x200D;
bool isArabic(char32_t letter);
bool isRightToLeft(char32_t letter);

// Answers whether a line may end behind the letter, also without a blank or a hyphen, as in Chinese and Thai.
bool mayEndLine(char32_t letter);

// A character as the page is shown, from its lower left corner. Blanks are ' ', line ends '\n'.
struct ShownCharacter {
  char32_t code;
  HSFixedRect box;
  bool runsLeftwards = false;  // the next one of its word stands to its left, as in Hebrew and Arabic
  // The text is invisible, over a scan: where the word stands is certain, but not where each of its letters does.
  bool isRecognised = false;
  bool isSlanted = false;  // such as a watermark
};

// Boxes are as fonts tell them, or such that marks on the text are about as high as it is and lie along its lines.
enum class Boxes { kTold, kSound };

struct PageCharacters {
  std::vector<ShownCharacter> inOrder;    // the slanted ones last
  std::vector<HSFixedQuad> slantedQuads;  // their true shapes
  // The characters in another order, without the slanted ones. Nobody can tell for sure which order is right, so
  // whoever must not miss a phrase looks here, too. Empty where the order is certain.
  std::vector<ShownCharacter> inOtherOrder;
  // Where the lines of a page climb or fall, as on a scan that lay askew, all boxes and shapes are level. This leads
  // from there to the page as it is shown.
  HSFixedMatrix toPaper;
};

// Reads a PDF file with one page.
PageCharacters charactersIn(const std::string& file, Boxes boxes = Boxes::kSound);

}  // namespace viewer
