/*
 * Lets plug-ins draw on page views, either through table operations that paint with the view's
 * drawing colour, or through a context for Xlib. Procedures register with their client data, and
 * runDrawingProcedures() calls them at the end of each paint. Filled and dashed rectangles are
 * drawn at once, whereas inversions go to the PageArea, which keeps them. A view that is on no
 * screen is passed over quietly by the drawing operations.
 */
#include "host/view/page/PageDrawing.h"

#include <gdk/gdkx.h>

#include <algorithm>
#include <vector>

#include "host/core/Callback.h"
#include "host/core/FixedNumbers.h"
#include "host/view/page/PageArea.h"
#include "host/widgets/Colors.h"

namespace viewer {
namespace {

using DrawingProcedure = Callback<HavrView::DrawingProcedure>;
std::vector<DrawingProcedure>& drawingProcedures() {
  static auto& procedures = *new std::vector<DrawingProcedure>;
  return procedures;
}

void addRectangle(cairo_t* cairo, const HVRect& rect) {
  cairo_rectangle(cairo, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
}

// Along the inner edge, one pixel wide.
void addOutline(cairo_t* cairo, const HVRect& rect, double lineWidth) {
  // Cairo centres a stroke on its path, so the path moves inwards by half the line. For a
  // rectangle from 10 to 20 and width 1 it runs from 10.5 to 19.5, and the line fills whole pixels
  // without leaving the rectangle.
  cairo_set_line_width(cairo, lineWidth);
  cairo_rectangle(cairo, rect.left + lineWidth / 2, rect.top + lineWidth / 2, rect.right - rect.left - lineWidth,
                  rect.bottom - rect.top - lineWidth);
}

// Draws with the view's colour: into the picture while the view is painted, else on the window.
template <class Drawing>
void draw(HVPageView handle, Drawing&& drawing) {
  const PageArea* area = PageArea::of(handle);
  if (!area || !area->window()) return;
  cairo_t* cairo = gdk_cairo_create(area->window());
  setSourceColor(cairo, area->view()->drawingColor);
  drawing(cairo);
  cairo_destroy(cairo);
}

void drawDashedRect(HVPageView view, const HVRect* rect, int32_t lineWidth, const HSFixed* dashes, int32_t count) {
  draw(view, [&](cairo_t* cairo) {
    std::vector<double> lengths;
    for (int32_t i = 0; i < count; ++i) lengths.push_back(toDouble(dashes[i]));
    // Cairo puts the context into an error state when all dash lengths are zero. Such a list, or
    // an empty one, therefore gives a solid line.
    if (std::ranges::any_of(lengths, [](double length) { return length > 0; }))
      cairo_set_dash(cairo, lengths.data(), int(lengths.size()), 0);
    // A width of 0 or less is drawn as 1.
    addOutline(cairo, *rect, std::max(1, lineWidth));
    cairo_stroke(cairo);
  });
}

void invert(HVPageView view, const HVRect& rect, const Inversion::Shape& shape) {
  if (PageArea* area = PageArea::of(view)) area->invert(rect, shape);
}

// GTK paints into a picture of its own first: its offset is what lies between the two.
HVDrawContext acquireDrawContext(HVPageView view) {
  // Allocated even when there is no window to draw on, so the caller gets an object in each case
  // and gives it back through releaseDrawContext, which deletes it.
  auto* context = new HVDrawContextRec;
  const PageArea* area = PageArea::of(view);
  if (!area || !area->window()) return context;
  GdkDrawable* drawable = nullptr;
  gdk_window_get_internal_paint_info(area->window(), &drawable, &context->xOffset, &context->yOffset);
  context->drawable = GDK_DRAWABLE_XID(drawable);
  context->display = GDK_DRAWABLE_XDISPLAY(drawable);
  context->screen = gdk_x11_screen_get_screen_number(gdk_drawable_get_screen(drawable));
  return context;
}

}  // namespace

void runDrawingProcedures(HVPageView view, const HVRect& updateRectangle) {
  // A procedure may register or unregister others while it runs. The copy keeps the loop valid,
  // and the search skips those removed since the start; newly added ones wait for the next paint.
  for (const DrawingProcedure& procedure : std::vector(drawingProcedures()))
    if (std::ranges::find(drawingProcedures(), procedure) != drawingProcedures().end())
      procedure.run(view, &updateRectangle);
}

void providePageDrawing() {
  HostTable& table = *gHavrViewHFT;
  table.provide<HavrView::registerDrawingProcedure, [](HavrView::DrawingProcedure* procedure, void* clientData) {
    // Duplicates are not filtered: a pair registered twice runs twice, and a single unregister
    // call removes both.
    drawingProcedures().push_back({procedure, clientData});
  }>();
  table.provide<HavrView::unregisterDrawingProcedure, [](HavrView::DrawingProcedure* procedure, void* clientData) {
    std::erase(drawingProcedures(), DrawingProcedure{procedure, clientData});
  }>();
  table.provide<HavrView::drawingColor,
                [](HVPageView view, PDColorValue* color) { *color = pageViewOf(view).drawingColor; }>();
  table.provide<HavrView::setDrawingColor,
                [](HVPageView view, const PDColorValue* color) { pageViewOf(view).drawingColor = *color; }>();
  table.provide<HavrView::fillRect, [](HVPageView view, const HVRect* rect) {
    draw(view, [&](cairo_t* cairo) {
      addRectangle(cairo, *rect);
      cairo_fill(cairo);
    });
  }>();
  table.provide<HavrView::drawDashedRect, &drawDashedRect>();
  table.provide<HavrView::invertRect, [](HVPageView view, const HVRect* rect) {
    // The shape captures the rectangle by value, so it does not depend on the plug-in's pointer
    // once this call has returned.
    invert(view, *rect, [area = *rect](cairo_t* cairo) {
      addRectangle(cairo, area);
      cairo_fill(cairo);
    });
  }>();
  table.provide<HavrView::invertOutline, [](HVPageView view, const HVRect* rect) {
    invert(view, *rect, [area = *rect](cairo_t* cairo) {
      addOutline(cairo, area, 1);
      cairo_stroke(cairo);
    });
  }>();
  table.provide<HavrView::acquireDrawContext, &acquireDrawContext>();
  table.provide<HavrView::releaseDrawContext, [](HVPageView, HVDrawContext context) { delete context; }>();
}

}  // namespace viewer
