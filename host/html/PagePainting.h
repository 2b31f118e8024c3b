// Draws the marks of a laid-out page, on a screen or on paper.
#pragma once

#include "host/html/Typesetter.h"

namespace viewer::html {

void setColor(cairo_t* cairo, uint32_t color);

// Draws the part of the mark that lies in `shown`. The coordinates of the context are those of the page.
void paintMark(cairo_t* cairo, Typesetter& typesetter, const LaidOutPage& page, const LaidOutPage::Mark& mark,
               const Area& shown);

}  // namespace viewer::html
