// Measures and draws the words of a page with Pango.
#pragma once

#include <pango/pangocairo.h>

#include "host/html/LaidOutPage.h"

namespace viewer::html {

enum class Medium { screen, paper };  // on a screen, letters stand on whole pixels

class Typesetter {
 public:
  // A process that began as a copy needs a font map of its own: the shared one may wait for threads that it lacks.
  Typesetter(Medium medium, PangoFontMap* fonts);
  ~Typesetter() { g_object_unref(layout_); }
  Typesetter(const Typesetter&) = delete;
  Typesetter& operator=(const Typesetter&) = delete;

  struct Extent {
    int width, ascent, height;
  };
  Extent measure(const LaidOutPage& page, uint32_t font, std::string_view text);
  void draw(cairo_t* cairo, const LaidOutPage& page, const LaidOutPage::Mark& mark);  // in the current colour

 private:
  void set(const LaidOutPage& page, uint32_t font, std::string_view text);

  PangoLayout* layout_;
};

}  // namespace viewer::html
