/*
 * Implements the canvases that callers draw on through the host's function tables. A canvas joins
 * a cairo context with a colour, an ink for icons and a mode; it is made for the window of a page
 * area, for a port or for a given context, and freeCanvas() ends it. Lines, outlines and cleared
 * rectangles pass through draw(), which paints them or has the page area invert them, while text,
 * icons and page files go straight to cairo. provideCanvases() enters the functions in the tables,
 * so it has to run before anything is called through them.
 */
#include "host/view/page/Canvases.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/CommentsOnPage.h"
#include "host/api/viewer/DottedLines.h"
#include "host/api/viewer/Toolbars.h"
#include "host/api/viewer/Tools.h"
#include "host/api/views/CanvasBrushes.h"
#include "host/api/views/CanvasText.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/view/ViewStart.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/PageFiles.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Theme.h"
#include "host/widgets/Views.h"

struct HVCanvasRec {
  cairo_t* cairo = nullptr;  // a reference of its own
  HVPageView view = {};      // null for a dialog item
  PDColorValue color = {kColorGray, {0, 0, 0, 0}};
  std::optional<GdkColor> ink = {};  // of icons; that of the theme when nobody tells
  // Set by setCanvasColors() alone; until then clearing a rectangle does nothing.
  bool hasBackground = false;
  bool inverts = false;
};

namespace viewer {
namespace {

constexpr int32_t kInvertingMode = 2;

// Pairs cairo_save() with cairo_restore() on each way out of a block, early returns included. A
// copy would restore twice, so there is none.
class SavedState {
 public:
  explicit SavedState(cairo_t* cairo) : cairo_(cairo) { cairo_save(cairo_); }
  ~SavedState() { cairo_restore(cairo_); }
  SavedState(const SavedState&) = delete;
  SavedState& operator=(const SavedState&) = delete;

 private:
  cairo_t* cairo_;
};

// An inverting canvas uses neither its colour nor its own context: the page area gets the shape
// together with its bounds, which therefore have to cover all that the shape touches.
void draw(HVCanvas canvas, const HVRect& bounds, const Inversion::Shape& shape) {
  if (canvas->inverts) {
    if (PageArea* area = PageArea::of(canvas->view)) area->invert(bounds, shape);
    return;
  }
  const SavedState saved(canvas->cairo);
  setSourceColor(canvas->cairo, canvas->color);
  shape(canvas->cairo);
}

// The present colour as a chequerboard.
void useEverySecondPixel(cairo_t* cairo) {
  cairo_surface_t* tile = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 2, 2);
  cairo_t* onTile = cairo_create(tile);
  cairo_set_source(onTile, cairo_get_source(cairo));
  // Fills the pixels (0, 0) and (1, 1) of the tile and leaves the other two transparent, so what
  // lies below shows between the dots.
  for (int corner : {0, 1}) cairo_rectangle(onTile, corner, corner, 1, 1);
  cairo_fill(onTile);
  cairo_destroy(onTile);
  cairo_set_source_surface(cairo, tile, 0, 0);
  // Setting the surface made a new pattern, so the repeating has to be set after it. The pattern
  // holds a reference of its own to the tile, which can be released here.
  cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_REPEAT);
  cairo_surface_destroy(tile);
}

template <bool IsDotted>
void drawLine(HVCanvas canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t width) {
  width = std::max(1, width);
  // The stroke reaches half its width beyond the end points, and up to half a pixel more by the
  // shift below. A line of width 1 from (10, 10) to (50, 10) gets bounds from (9, 9) to (51, 11).
  const HVRect bounds{std::min(x1, x2) - width, std::min(y1, y2) - width, std::max(x1, x2) + width,
                      std::max(y1, y2) + width};
  draw(canvas, bounds, [=](cairo_t* cairo) {
    // Cairo strokes to both sides of the path. At y = 10 a width of 1 is drawn around 10.5 and
    // fills the row from 10 to 11; a width of 2 stays at 10 and fills 9 to 11.
    const double middle = width % 2 ? 0.5 : 0;  // so that it covers whole pixels
    cairo_set_line_width(cairo, width);
    if (IsDotted) useEverySecondPixel(cairo);
    cairo_move_to(cairo, x1 + middle, y1 + middle);
    cairo_line_to(cairo, x2 + middle, y2 + middle);
    cairo_stroke(cairo);
  });
}

void drawRectOutline(HVCanvas canvas, const HVRect* rect) {
  draw(canvas, *rect, [rect = *rect](cairo_t* cairo) {
    cairo_set_line_width(cairo, 1);
    // The path runs half a pixel inside, so the outline does not leave the rectangle: edges at 0
    // and 10 give a path from 0.5 to 9.5, which covers the pixels 0 to 9.
    cairo_rectangle(cairo, rect.left + 0.5, rect.top + 0.5, rect.right - rect.left - 1, rect.bottom - rect.top - 1);
    cairo_stroke(cairo);
  });
}

void drawFocusRect(HVCanvas canvas, const HVRect* rect) {
  const SavedState saved(canvas->cairo);
  cairo_set_source_rgb(canvas->cairo, 0.3, 0.3, 0.3);
  useEverySecondPixel(canvas->cairo);
  cairo_set_line_width(canvas->cairo, 2);
  cairo_rectangle(canvas->cairo, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top);
  // The clip cuts off the outer half of the stroke, which leaves one pixel of the two inside the
  // rectangle. The path must survive the clipping, as it is stroked next.
  cairo_clip_preserve(canvas->cairo);
  cairo_stroke(canvas->cairo);
}

// Draws a page of that size, turned and as large as fits, in the middle of the rectangle.
template <class Drawing>
void drawFitted(HVCanvas canvas, const HVRect& rect, double width, double height, int rotation, Drawing&& drawing) {
  // Rectangles come with their edges in either order, hence the absolute values.
  const double availableWidth = std::abs(rect.right - rect.left);
  const double availableHeight = std::abs(rect.bottom - rect.top);
  const bool isSideways = rotation % 180 != 0;
  // A page on its side swaps its measures. One of 600 by 800, turned by 90 degrees in a space of
  // 400 by 300, gets the smaller of 400 / 800 and 300 / 600, here 0.5 both times.
  const double scale =
      std::min(availableWidth / (isSideways ? height : width), availableHeight / (isSideways ? width : height));
  // An empty rectangle gives 0 and a page without size gives infinity. The comparison is negated
  // so that it turns away NaN as well.
  if (!(scale > 0) || !std::isfinite(scale)) return;
  const SavedState saved(canvas->cairo);
  // Cairo applies these to the drawing in reverse: the page is centred on the origin, scaled,
  // turned, and then moved to the middle of the rectangle.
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
    // The annotations come second so that they lie over the contents. Either file may be absent.
    for (const PageFile& file : {contentsFile(document, page.number()), annotationsFile(document, page.number())})
      if (file) drawPageFile(cairo, *file);
  });
}

// The file of a form shows its box upright, from the top left corner: the matrix is for the form's own space.
void drawAppearance(HVPageView view, MoxObj form, const HVRect* rect, const HSFixedMatrix* given) {
  const PageArea* const area = PageArea::of(view);
  const FormFile file = formFile(form);
  if (!area || !area->window() || !file.file) return;
  const QPDFObjectHandle::Rectangle box = shownBox(objectOf(form));
  const QPDFMatrix own = matrixOfForm(objectOf(form));
  // The first matrix turns the file's y, which runs down from the top left corner, into that of
  // the box: with a box from (0, 0) to (200, 100), the point (10, 20) becomes (10, 80).
  cairo_matrix_t matrix{1, 0, 0, -1, box.llx, box.ury}, toForm{own.a, own.b, own.c, own.d, own.e, own.f};
  const cairo_matrix_t toDevice{toDouble(given->a), toDouble(given->b), toDouble(given->c),
                                toDouble(given->d), toDouble(given->h), toDouble(given->v)};
  // A form matrix that flattens everything, such as one with a scale of 0, has no inverse, and
  // nothing is drawn.
  if (cairo_matrix_invert(&toForm) != CAIRO_STATUS_SUCCESS) return;
  // The product applies its first factor first: from the file to the box, back through the form's
  // own matrix, then by the given one to the device.
  cairo_matrix_multiply(&matrix, &matrix, &toForm);
  cairo_matrix_multiply(&matrix, &matrix, &toDevice);
  cairo_t* const cairo = gdk_cairo_create(area->window());
  // The rectangle is in pixels of the window, so it has to clip before the context is transformed.
  cairo_rectangle(cairo, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top);
  cairo_clip(cairo);
  cairo_transform(cairo, &matrix);
  drawPageFile(cairo, *file.file);
  cairo_destroy(cairo);
}

HVCanvas borrowCanvas(HVPageView view) {
  const PageArea* area = PageArea::of(view);
  // An area without a window yet has nothing to draw on, so callers have to expect null. A canvas
  // they do get is freed by returnCanvas().
  if (!area || !area->window()) return nullptr;
  return new HVCanvasRec{.cairo = gdk_cairo_create(area->window()), .view = view};
}

HVCanvas acquirePortCanvas(UITPort port, const HVRect* rect) {
  if (!port || !port->cairo) raise(kErrorBadParameter, "there is nothing to draw on");
  // Saved on the port's own context, which outlives the canvas. releasePortCanvas() undoes this
  // and the clip, so such a canvas must not go back by returnCanvas(), which only frees it.
  cairo_save(port->cairo);
  cairo_rectangle(port->cairo, rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top);
  cairo_clip(port->cairo);
  return new HVCanvasRec{.cairo = cairo_reference(port->cairo)};
}

Owned<PangoLayout, &g_object_unref> layOutText(HVCanvas canvas, HSText text, int32_t size) {
  PangoLayout* const layout = pango_cairo_create_layout(canvas->cairo);
  PangoFontDescription* const font = pango_font_description_from_string("sans-serif");
  // Pango counts in fractions of a point: a size of 12 is passed as 12288. The layout copies the
  // description, so it can be freed right away.
  pango_font_description_set_size(font, size * PANGO_SCALE);
  pango_layout_set_font_description(layout, font);
  pango_font_description_free(font);
  pango_layout_set_text(layout, utf8Of(text).c_str(), -1);
  return Owned<PangoLayout, &g_object_unref>(layout);
}

void drawText(HVCanvas canvas, HSText text, int32_t size, int32_t x, int32_t y) {
  const SavedState saved(canvas->cairo);
  setSourceColor(canvas->cairo, canvas->color);
  // The point is the top left corner of the text, not its baseline.
  cairo_move_to(canvas->cairo, x, y);
  pango_cairo_show_layout(canvas->cairo, layOutText(canvas, text, size).get());
}

void drawTextInRect(HVCanvas canvas, HSText text, const HVRect* rect, uint32_t flags) {
  const Owned<PangoLayout, &g_object_unref> layout(pango_layout_new(textContext()));
  pango_layout_set_text(layout.get(), utf8Of(text).c_str(), -1);
  fitLayout(layout.get(), {}, rect->right - rect->left, flags & kOneLineOfText ? 1 : 0);
  const SavedState saved(canvas->cairo);
  setSourceColor(canvas->cairo, canvas->color);
  cairo_move_to(canvas->cairo, rect->left, rect->top);
  pango_cairo_show_layout(canvas->cairo, layout.get());
}

void measureTextInRect(HVCanvas, HSText text, uint32_t, int32_t* width, int32_t* height) {
  const Size size = measureText(utf8Of(text));
  *width = size.width;
  *height = size.height;
}

void drawIcon(HVCanvas canvas, HVIconBundle icon, int32_t state, int32_t x, int32_t y, const PDColorValue* color) {
  const GdkColor swatch = color ? gdkColorOf(*color) : GdkColor();
  // A state of 1 gives the normal picture, any other number the disabled one. Without a colour or
  // an ink a null is passed in its place.
  GdkPixbuf* const picture = icon ? newIconPicture(icon, state == 1 ? kIconNormal : kIconDisabled,
                                                   color ? &swatch : nullptr, canvas->ink ? &*canvas->ink : nullptr)
                                  : nullptr;
  if (!picture) return;
  const SavedState saved(canvas->cairo);
  gdk_cairo_set_source_pixbuf(canvas->cairo, picture, x, y);
  cairo_paint(canvas->cairo);
  g_object_unref(picture);
}

void measureIcon(HVCanvas, HVIconBundle icon, int32_t* width, int32_t* height) {
  *width = *height = 0;
  // Without an icon both measures stay 0, so the caller never reads unset values.
  if (icon) icon->procedures->measure(icon, width, height);
}

}  // namespace

OwnedCanvas canvasOn(cairo_t* cairo, HVPageView view) {
  // Takes a reference of its own, so the caller still has to release the one it holds.
  return OwnedCanvas(new HVCanvasRec{.cairo = cairo_reference(cairo), .view = view});
}

cairo_t* cairoOf(HVCanvas canvas) { return canvas->cairo; }

// The ink serves twice, for icons and as the first drawing colour. The canvas ends with this call,
// so the function must not keep it.
void withCanvas(cairo_t* cairo, const GdkColor& ink, const std::function<void(HVCanvas)>& draw) {
  const PDColorValue color = colorValueOf(ink);
  const OwnedCanvas canvas = canvasOn(cairo);
  canvas->ink = ink;
  HavrViewUserInterface::setCanvasColor(canvas.get(), &color);
  shielded([&] { draw(canvas.get()); });
}

void withMeasuringCanvas(const std::function<void(HVCanvas)>& measure) {
  // Measuring needs a context for the layout but no room to draw, so a single pixel is enough.
  cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1);
  cairo_t* const cairo = cairo_create(surface);
  withCanvas(cairo, {}, measure);
  cairo_destroy(cairo);
  cairo_surface_destroy(surface);
}

void freeCanvas(HVCanvas canvas) {
  if (!canvas) return;
  // Drops only the reference of this canvas; a context that somebody else holds lives on.
  cairo_destroy(canvas->cairo);
  delete canvas;
}

void provideCanvases() {
  gHavrViewHFT->provide<HavrView::drawAppearance, &drawAppearance>();
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::borrowCanvas, &borrowCanvas>();
  table.provide<HavrViewUserInterface::returnCanvas, [](HVPageView, HVCanvas canvas) { freeCanvas(canvas); }>();
  table.provide<HavrViewUserInterface::acquirePortCanvas, &acquirePortCanvas>();
  table.provide<HavrViewUserInterface::releasePortCanvas, [](HVCanvas canvas) {
    // Must come before the canvas is freed, while its context can still be reached.
    if (canvas) cairo_restore(canvas->cairo);
    freeCanvas(canvas);
  }>();
  // Any mode but the inverting one switches back to plain drawing.
  table.provide<HavrViewUserInterface::setCanvasMode,
                [](HVCanvas canvas, int32_t mode) { canvas->inverts = mode == kInvertingMode; }>();
  table.provide<HavrViewUserInterface::setCanvasColors, [](HVCanvas canvas, const PDColorValue* color) {
    canvas->color = *color;
    canvas->hasBackground = true;
  }>();
  // Null keeps the present colour, whereas setCanvasColors() above needs a colour.
  table.provide<HavrViewUserInterface::setCanvasColor, [](HVCanvas canvas, const PDColorValue* color) {
    if (color) canvas->color = *color;
  }>();
  table.provide<HavrViewUserInterface::prepareCanvas, [](HVCanvas, int32_t) {}>();
  // The area is filled with the present colour, or inverted if the canvas is in that mode.
  table.provide<HavrViewUserInterface::clearCanvasRect, [](HVCanvas canvas, const HVRect* rect) {
    if (!canvas->hasBackground) return;
    draw(canvas, *rect, [rect = *rect](cairo_t* cairo) {
      cairo_rectangle(cairo, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
      cairo_fill(cairo);
    });
  }>();
  table.provide<HavrViewUserInterface::drawRectOutline, &drawRectOutline>();
  table.provide<HavrViewUserInterface::drawLine, &drawLine<false>>();
  table.provide<HavrViewUserInterface::drawDottedLine, &drawLine<true>>();
  table.provide<HavrViewUserInterface::drawForm, &drawForm>();
  table.provide<HavrViewUserInterface::drawPage, &drawPage>();
  table.provide<HavrViewUserInterface::drawTextInRect, &drawTextInRect>();
  table.provide<HavrViewUserInterface::measureTextInRect, &measureTextInRect>();
  // The brush is resolved to a colour at this moment, and later drawing uses that value.
  table.provide<HavrViewUserInterface::setBrush,
                [](HVCanvas canvas, HVBrush brush) { canvas->color = colorValueOf(resolved(colorOfBrush(brush))); }>();
  table.provide<HavrViewUserInterface::drawFocusRect, &drawFocusRect>();
  table.provide<HavrViewUserInterface::drawText, &drawText>();
  table.provide<HavrViewUserInterface::measureText,
                [](HVCanvas canvas, HSText text, int32_t size, int32_t* width, int32_t* height) {
                  pango_layout_get_pixel_size(layOutText(canvas, text, size).get(), width, height);
                }>();
  table.provide<HavrViewUserInterface::drawIcon, &drawIcon>();
  table.provide<HavrViewUserInterface::measureIcon, &measureIcon>();
}

}  // namespace viewer
