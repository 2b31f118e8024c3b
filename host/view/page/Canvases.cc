#include "host/view/page/Canvases.h"

#include <algorithm>
#include <cmath>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/view/Colours.h"
#include "host/view/ViewStart.h"
#include "host/view/page/PageArea.h"
#include "host/view/render/PageFiles.h"

struct HVCanvasRec {
  cairo_t* cairo = nullptr;  // a reference of its own
  HVPageView view = {};      // null for a dialog item
  PDColorValue colour = {kColorGray, {0, 0, 0, 0}};
  bool hasBackground = false;
  bool inverts = false;
};

namespace viewer {
namespace {

constexpr int32_t kInvertingMode = 2;

class SavedState {
 public:
  explicit SavedState(cairo_t* cairo) : cairo_(cairo) { cairo_save(cairo_); }
  ~SavedState() { cairo_restore(cairo_); }
  SavedState(const SavedState&) = delete;
  SavedState& operator=(const SavedState&) = delete;

 private:
  cairo_t* cairo_;
};

void draw(HVCanvas canvas, const HVRect& bounds, const Inversion::Shape& shape) {
  if (canvas->inverts) {
    if (PageArea* area = PageArea::of(canvas->view)) area->invert(bounds, shape);
    return;
  }
  const SavedState saved(canvas->cairo);
  setSourceColour(canvas->cairo, canvas->colour);
  shape(canvas->cairo);
}

void drawLine(HVCanvas canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t width) {
  width = std::max(1, width);
  const HVRect bounds{std::min(x1, x2) - width, std::min(y1, y2) - width, std::max(x1, x2) + width,
                      std::max(y1, y2) + width};
  draw(canvas, bounds, [=](cairo_t* cairo) {
    const double middle = width % 2 ? 0.5 : 0;  // so that it covers whole pixels
    cairo_set_line_width(cairo, width);
    cairo_move_to(cairo, x1 + middle, y1 + middle);
    cairo_line_to(cairo, x2 + middle, y2 + middle);
    cairo_stroke(cairo);
  });
}

void drawRectOutline(HVCanvas canvas, const HVRect* rect) {
  draw(canvas, *rect, [rect = *rect](cairo_t* cairo) {
    cairo_set_line_width(cairo, 1);
    cairo_rectangle(cairo, rect.left + 0.5, rect.top + 0.5, rect.right - rect.left - 1, rect.bottom - rect.top - 1);
    cairo_stroke(cairo);
  });
}

// Draws a page of that size, turned and as large as fits, in the middle of the rectangle.
template <class Drawing>
void drawFitted(HVCanvas canvas, const HVRect& rect, double width, double height, int rotation, Drawing&& drawing) {
  const double availableWidth = std::abs(rect.right - rect.left);
  const double availableHeight = std::abs(rect.bottom - rect.top);
  const bool isSideways = rotation % 180 != 0;
  const double scale =
      std::min(availableWidth / (isSideways ? height : width), availableHeight / (isSideways ? width : height));
  if (!(scale > 0) || !std::isfinite(scale)) return;
  const SavedState saved(canvas->cairo);
  cairo_translate(canvas->cairo, (rect.left + rect.right) / 2.0, (rect.top + rect.bottom) / 2.0);
  cairo_rotate(canvas->cairo, rotation * M_PI / 180);
  cairo_scale(canvas->cairo, scale, scale);
  cairo_translate(canvas->cairo, -width / 2, -height / 2);
  drawing(canvas->cairo);
}

void drawForm(HVCanvas canvas, MoxObj form, const HVRect* rect, int32_t rotation, int32_t) {
  const FormFile file = formFile(form);
  if (file.file)
    drawFitted(canvas, *rect, file.width, file.height, rotation,
               [&](cairo_t* cairo) { drawPageFile(cairo, *file.file); });
}

void drawPage(HVCanvas canvas, PDPage handle, const HVRect* rect, const HSFixedMatrix*) {
  const Page& page = pageOf(handle);
  const PageShape shape = shapeOf(page.object);
  const PDDoc document = page.document->handle();
  drawFitted(canvas, *rect, shape.width(), shape.height(), 0, [&](cairo_t* cairo) {
    for (const PageFile& file : {contentsFile(document, page.number()), annotationsFile(document, page.number())})
      if (file) drawPageFile(cairo, *file);
  });
}

HVCanvas borrowCanvas(HVPageView view) {
  const PageArea* area = PageArea::of(view);
  if (!area || !area->window()) return nullptr;
  return new HVCanvasRec{.cairo = gdk_cairo_create(area->window()), .view = view};
}

HVCanvas acquirePortCanvas(UITPort port, const HVRect* rect) {
  if (!port || !port->cairo) raise(kErrorBadParameter, "there is nothing to draw on");
  cairo_save(port->cairo);
  cairo_rectangle(port->cairo, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top);
  cairo_clip(port->cairo);
  return new HVCanvasRec{.cairo = cairo_reference(port->cairo)};
}

void freeCanvas(HVCanvas canvas) {
  if (!canvas) return;
  cairo_destroy(canvas->cairo);
  delete canvas;
}

}  // namespace

void provideCanvases() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::borrowCanvas, &borrowCanvas>();
  table.provide<HavrViewUserInterface::returnCanvas, [](HVPageView, HVCanvas canvas) { freeCanvas(canvas); }>();
  table.provide<HavrViewUserInterface::acquirePortCanvas, &acquirePortCanvas>();
  table.provide<HavrViewUserInterface::releasePortCanvas, [](HVCanvas canvas) {
    if (canvas) cairo_restore(canvas->cairo);
    freeCanvas(canvas);
  }>();
  table.provide<HavrViewUserInterface::setCanvasMode,
                [](HVCanvas canvas, int32_t mode) { canvas->inverts = mode == kInvertingMode; }>();
  table.provide<HavrViewUserInterface::setCanvasColours, [](HVCanvas canvas, const PDColorValue* colour) {
    canvas->colour = *colour;
    canvas->hasBackground = true;
  }>();
  table.provide<HavrViewUserInterface::setCanvasColour, [](HVCanvas canvas, const PDColorValue* colour) {
    if (colour) canvas->colour = *colour;
  }>();
  table.provide<HavrViewUserInterface::prepareCanvas, [](HVCanvas, int32_t) {}>();
  table.provide<HavrViewUserInterface::clearCanvasRect, [](HVCanvas canvas, const HVRect* rect) {
    if (!canvas->hasBackground) return;
    draw(canvas, *rect, [rect = *rect](cairo_t* cairo) {
      cairo_rectangle(cairo, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
      cairo_fill(cairo);
    });
  }>();
  table.provide<HavrViewUserInterface::drawRectOutline, &drawRectOutline>();
  table.provide<HavrViewUserInterface::drawLine, &drawLine>();
  table.provide<HavrViewUserInterface::drawForm, &drawForm>();
  table.provide<HavrViewUserInterface::drawPage, &drawPage>();
}

}  // namespace viewer
