// The font files that stand in for fonts that a document names but does not bring along.
#pragma once

#include <memory>
#include <string>

#include "host/api/PDModel.h"

struct FT_FaceRec_;

namespace viewer {

class FontProgram {
 public:
  // Answers the file that the system has for a name such as "Arial,Bold"; it stays open. Null without fonts.
  static const FontProgram* standIn(const std::string& baseName);

  // Answers the width in thousandths of the font size; a negative number when the font lacks the character.
  double width(char32_t character) const;
  PDFontMetrics metrics() const;

 private:
  explicit FontProgram(FT_FaceRec_* face) : face_(face) {}
  FT_FaceRec_* face_;
};

// Answers the character that a glyph name such as "quotesingle" or "uni20AC" stands for; 0 when nobody knows.
char16_t characterOfGlyph(const std::string& name);

}  // namespace viewer
