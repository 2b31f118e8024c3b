// The fonts that text is laid out with: all of this machine that a document may take along.
//
// Licences stand in the font files, and reading them all would take long. So a font that turns out to be
// forbidden is struck from the list when it is met, and the text is laid out again with what is left.
#pragma once

#include <pango/pango.h>

#include <set>
#include <string>

#include "host/text/FontFaces.h"

namespace viewer {

class LayoutFonts {
 public:
  static LayoutFonts& instance();

  PangoContext* context() const { return context_; }

  struct Use {
    const FontFace* face = nullptr;
    bool isEmboldened = false;
    double slant = 0;
  };
  // If documents cannot have the font, the answer has no face: then the font is struck, and the context is another.
  Use use(PangoFont* font);

 private:
  LayoutFonts();
  void rebuild();

  PangoFontMap* map_ = nullptr;
  PangoContext* context_ = nullptr;
  std::set<std::string> struck_;
};

}  // namespace viewer
