// Decides which font a style asks for.
//
// Every reader of PDF files has Helvetica, Times and Courier, so text in them needs no font in the file. We
// measure it with fonts of the same widths that this machine has ("twins"). They also stand for the
// families "sans-serif", "serif" and "monospace", and for fonts drawn after them that are not installed.
#pragma once

#include <string>
#include <string_view>

#include "host/text/FontFaces.h"
#include "host/text/RichText.h"

namespace viewer {

enum class StandardFamily { kNone, kHelvetica, kTimes, kCourier };

struct StandardFont {
  StandardFamily family = StandardFamily::kNone;
  bool isBold = false, isItalic = false;
};

// Answers the standard font with the widths of the one that a document calls so: "Times,Italic", "Arial-BoldMT".
StandardFont standardFontOfName(std::string_view name);

struct FontChoice {
  std::string families;  // for the layouter: the best first, with commas
  StandardFamily standard = StandardFamily::kNone;
  int32_t weight = 400;
  bool isItalic = false;
  std::string stretch;  // empty: normal

  // Answers "Helvetica-BoldOblique" and the like. Call it only for a standard family.
  const char* standardName() const;
  // True when text that is measured with that face looks the same in the standard font.
  bool isTwin(const FontFace& face) const;
};

FontChoice fontChoiceOf(const RunStyle& style);

}  // namespace viewer
