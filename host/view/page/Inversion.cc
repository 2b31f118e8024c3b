/*
 * Keeps inverted shapes as masks of the view's size and applies them to the target at the end of
 * each painting. Between paintings, toggling changes a mask that lasts; between beginPainting and
 * endPainting it changes one that is dropped afterwards.
 */
#include "host/view/page/Inversion.h"

namespace viewer {
namespace {

Surface newMask(int width, int height) { return Surface(cairo_image_surface_create(CAIRO_FORMAT_A8, width, height)); }

void paintInverted(cairo_t* target, const Surface& mask) {
  if (!mask) return;
  cairo_save(target);
  cairo_set_operator(target, CAIRO_OPERATOR_DIFFERENCE);
  // The difference from white turns each channel c into 1 - c, so 0.2 becomes 0.8.
  cairo_set_source_rgb(target, 1, 1, 1);
  cairo_mask_surface(target, mask.get(), 0, 0);
  cairo_restore(target);
}

}  // namespace

void Inversion::resize(int width, int height) {
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  move(0, 0);
}

void Inversion::move(int dx, int dy) {
  if (!kept_) return;
  // The old mask stays alive as the source, as it is copied into a new one of the current size.
  // What falls outside is lost.
  const Surface old = std::exchange(kept_, newMask(width_, height_));
  cairo_t* cairo = cairo_create(kept_.get());
  cairo_set_source_surface(cairo, old.get(), dx, dy);
  cairo_paint(cairo);
  cairo_destroy(cairo);
}

void Inversion::toggle(const Shape& shape) {
  Surface& mask = isPainting_ ? painted_ : kept_;
  if (!mask) mask = newMask(width_, height_);
  cairo_t* cairo = cairo_create(mask.get());
  // XOR takes a shape back only if pixels are wholly in or out: 1 with 1 gives 0, but a
  // half-covered edge of 0.5 with 0.5 would stay 0.5.
  cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
  cairo_set_operator(cairo, CAIRO_OPERATOR_XOR);
  shape(cairo);
  cairo_destroy(cairo);
}

void Inversion::beginPainting() {
  isPainting_ = true;
  painted_ = {};
}

void Inversion::endPainting(cairo_t* target) {
  isPainting_ = false;
  if (painted_ && kept_) {  // a shape in both is inverted once
    cairo_t* cairo = cairo_create(painted_.get());
    cairo_set_source_surface(cairo, kept_.get(), 0, 0);
    cairo_paint(cairo);
    cairo_destroy(cairo);
  }
  paintInverted(target, painted_ ? painted_ : kept_);
  painted_ = {};
}

}  // namespace viewer
