// A transparent buffer of pixels, and the canvas that draws into it.
#pragma once

#include <memory>

#include "host/api/viewer/FloatingEffects.h"

// Owns a host buffer and its canvas together and frees both, so it can be moved but not copied.
class Offscreen {
 public:
  Offscreen(int32_t width, int32_t height)
      : bounds_{0, 0, width, height},
        buffer_(HavrViewUserInterface::newOffscreen(&bounds_)),
        canvas_(HavrViewUserInterface::newOffscreenCanvas(buffer_.get())) {}

  const HVRect& bounds() const { return bounds_; }
  HVOffscreen get() const { return buffer_.get(); }
  HVCanvas canvas() const { return canvas_.get(); }

 private:
  struct Free {
    void operator()(HVOffscreen buffer) const { HavrViewUserInterface::freeOffscreen(buffer); }
    void operator()(HVCanvas canvas) const { HavrViewUserInterface::freeOffscreenCanvas(canvas); }
  };

  // The order of these members matters: the buffer is made from the bounds and the canvas from the
  // buffer, and destruction in reverse frees the canvas first.
  HVRect bounds_;
  std::unique_ptr<HVOffscreenRec, Free> buffer_;
  std::unique_ptr<HVCanvasRec, Free> canvas_;
};
