// Which font a style asks for.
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

struct FontChoice {
  std::string families;  // for the layouter: the best first, with commas
  StandardFamily standard = StandardFamily::kNone;
  int32_t weight = 400;
  bool isItalic = false;
  std::string stretch;  // empty: normal

  // "Helvetica-BoldOblique"; only for a standard family.
  const char* standardName() const;
  // Whether text in that face shows as it is measured when the standard font takes its place.
  bool isTwin(const FontFace& face) const;
};

FontChoice fontChoiceOf(const RunStyle& style);

}  // namespace viewer
