// The canvases on which plug-ins draw: page views and the areas of dialog items.
#pragma once

#include <gdk/gdk.h>

#include <functional>
#include <memory>

#include "host/api/HavrViewUserInterface.h"

// The drawing area of a dialog item, in the item's own coordinates.
struct UITPortRec {
  cairo_t* cairo = nullptr;
};

namespace viewer {

void freeCanvas(HVCanvas canvas);
struct FreeCanvas {
  void operator()(HVCanvas canvas) const { freeCanvas(canvas); }
};
using OwnedCanvas = std::unique_ptr<HVCanvasRec, FreeCanvas>;

// Makes a canvas to hand to a plug-in: it draws with this context, of which it has a reference.
OwnedCanvas canvasOn(cairo_t* cairo, HVPageView view = {});
cairo_t* cairoOf(HVCanvas canvas);

// Hands a plug-in a canvas in the colour of the ink, which icons have there, too. A failure ends here.
void withCanvas(cairo_t* cairo, const GdkColor& ink, const std::function<void(HVCanvas)>& draw);
// Hands a plug-in a canvas that is only good for measuring.
void withMeasuringCanvas(const std::function<void(HVCanvas)>& measure);

}  // namespace viewer
