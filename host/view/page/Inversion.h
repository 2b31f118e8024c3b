// Shapes that invert what lies below them on a page view: outlines that follow the mouse.
//
// Inverting the same shape again takes it back, also when the view was repainted in between. What
// is inverted while the view is being painted lasts until the next painting.
#pragma once

#include <cairo.h>

#include <functional>

#include "host/view/render/PageRenderer.h"

namespace viewer {

class Inversion {
 public:
  using Shape = std::function<void(cairo_t* mask)>;  // fills or strokes

  void resize(int width, int height);
  void move(int dx, int dy);
  void toggle(const Shape& shape);

  void beginPainting();
  void endPainting(cairo_t* target);
  bool isPainting() const { return isPainting_; }

 private:
  int width_ = 0;
  int height_ = 0;
  Surface kept_;  // masks; null while nothing is inverted
  Surface painted_;
  bool isPainting_ = false;
};

}  // namespace viewer
