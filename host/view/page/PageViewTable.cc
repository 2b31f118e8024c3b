// The operations on page views: where a point lies, what is shown, and moving it.
#include <algorithm>
#include <cmath>
#include <iterator>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Tools.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/cabinets/Preferences.h"
#include "host/pdf/Notifications.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Input.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/PageFiles.h"
#include "host/view/page/PageView.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"

namespace viewer {
namespace {

struct Point {
  double x, y;
};
// The coordinates come by value, and cairo transforms these copies in place, so the caller's
// numbers stay as they were.
Point apply(const cairo_matrix_t& matrix, double x, double y) {
  cairo_matrix_transform_point(&matrix, &x, &y);
  return {x, y};
}
// Works on its own copy of the matrix, since cairo inverts in place. The conversions from window
// to page use it on the same matrix that serves the other direction.
cairo_matrix_t inverted(cairo_matrix_t matrix) {
  cairo_matrix_invert(&matrix);
  return matrix;
}
// Conversions without a page of their own are relative to the view's current page. A caller that
// means another page has to take that page's matrix, as scrollToRect does.
cairo_matrix_t currentMatrix(HVPageView handle) {
  const PageView& view = pageViewOf(handle);
  return view.toDevice(view.currentPage());
}

struct Box {
  double left, top, right, bottom;  // left <= right, top <= bottom
};
// Transforms two opposite corners and sorts the results, because a flipped or turned page swaps
// them. With y' = 800 - y, a top of 700 and a bottom of 650 become 100 and 150, and the smaller
// one is the new top. Two corners describe the whole box only while the matrix turns by quarter
// turns.
Box transformedBox(const cairo_matrix_t& matrix, double left, double top, double right, double bottom) {
  const Point a = apply(matrix, left, top);
  const Point b = apply(matrix, right, bottom);
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}
Box transformedBox(const cairo_matrix_t& matrix, const HSFixedRect& rect) {
  return transformedBox(matrix, toDouble(rect.left), toDouble(rect.top), toDouble(rect.right), toDouble(rect.bottom));
}

// The second and third numbers are yx and xy, in this order: cairo names its members by row, while
// the fixed matrix goes column by column as in PDF. Swapping them would turn rotated pages the
// wrong way.
HSFixedMatrix toFixedMatrix(const cairo_matrix_t& matrix) {
  return {toFixed(matrix.xx), toFixed(matrix.yx), toFixed(matrix.xy),
          toFixed(matrix.yy), toFixed(matrix.x0), toFixed(matrix.y0)};
}

// Unlike currentMatrix, this hands the flags and the rectangle to the view, so that they can
// influence the matrix. Both come from the annotation that is to be placed.
cairo_matrix_t matrixForFlags(HVPageView handle, uint32_t flags, const HSFixedRect& rect) {
  const PageView& view = pageViewOf(handle);
  return view.toDevice(view.currentPage(), flags, rect);
}

// Gives the edges unrounded, in the order left, top, right, bottom. The matrix is optional: with
// null only the edges are written.
void rectToDeviceForFlags(HVPageView view, uint32_t flags, const HSFixedRect* rect, HSFixedMatrix* matrix,
                          float edges[4]) {
  const cairo_matrix_t used = matrixForFlags(view, flags, *rect);
  const Box box = transformedBox(used, *rect);
  edges[0] = float(box.left);
  edges[1] = float(box.top);
  edges[2] = float(box.right);
  edges[3] = float(box.bottom);
  if (matrix) *matrix = toFixedMatrix(used);
}

// Rounds outwards, so that the result covers the whole box: 10.6 to 20.4 becomes 10 to 21. Floor
// also holds for negative edges, where a plain cast would cut -0.5 to 0 and lose a strip.
HVRect wholeUnits(const Box& box) {
  return {int32_t(std::floor(box.left)), int32_t(std::floor(box.top)), int32_t(std::ceil(box.right)),
          int32_t(std::ceil(box.bottom))};
}

// Takes the rectangle and the flags from the annotation itself, and rounds outwards so that no
// edge of it is cut off.
void annotationToDevice(HVPageView view, PDAnnot annotation, HVRect* rect) {
  HSFixedRect own;
  PDModel::annotationRect(annotation, &own);
  *rect = wholeUnits(transformedBox(matrixForFlags(view, PDModel::annotationFlags(annotation), own), own));
}

// Rounds each edge to the nearest unit, unlike wholeUnits: 10.6 to 20.4 becomes 11 to 20.
// Rectangles that share an edge on the page therefore still share it here, without overlapping.
void rectToDevice(HVPageView view, const HSFixedRect* rect, HVRect* device) {
  const Box box = transformedBox(currentMatrix(view), *rect);
  *device = {int32_t(std::lround(box.left)), int32_t(std::lround(box.top)), int32_t(std::lround(box.right)),
             int32_t(std::lround(box.bottom))};
}

// The way back from rectToDevice. The page's y grows upwards, so the larger y of the sorted box is
// the top: with y' = 800 - y, device edges 100 and 150 give 700 and 650, and 700 goes into the
// second place.
void rectToPage(HVPageView view, const HVRect* device, HSFixedRect* rect) {
  const Box box =
      transformedBox(inverted(currentMatrix(view)), device->left, device->top, device->right, device->bottom);
  *rect = {toFixed(box.left), toFixed(box.bottom), toFixed(box.right), toFixed(box.top)};
}

// The form's box, through its own matrix, fills the rectangle of the annotation.
void appearanceMatrix(HVPageView view, uint32_t flags, MoxObj appearance, const HSFixedRect* rect,
                      HSFixedMatrix* matrix) {
  QPDFObjectHandle form = objectOf(appearance);
  const QPDFObjectHandle::Rectangle box = shownBox(form);
  const QPDFMatrix own = matrixOfForm(form);
  // Stretches each direction on its own: a box 50 wide in a rectangle 100 wide gives 2, whatever
  // the height does. The top is the larger value on the page, hence top minus bottom.
  const double scaleX = toDouble(rect->right - rect->left) / (box.urx - box.llx);
  const double scaleY = toDouble(rect->top - rect->bottom) / (box.ury - box.lly);
  cairo_matrix_t result, fit;
  cairo_matrix_init(&result, own.a, own.b, own.c, own.d, own.e, own.f);
  // The shift brings the scaled lower left corner of the box onto that of the rectangle. With llx
  // 10, scale 2 and left 100 it is 80, and 10 * 2 + 80 is 100 again.
  cairo_matrix_init(&fit, scaleX, 0, 0, scaleY, toDouble(rect->left) - box.llx * scaleX,
                    toDouble(rect->bottom) - box.lly * scaleY);
  const cairo_matrix_t page = matrixForFlags(view, flags, *rect);
  // cairo applies the first factor first. A point thus goes through the form's own matrix, then
  // the fit, then the page; another order would scale or shift in the wrong coordinates. The
  // result may be one of the factors.
  cairo_matrix_multiply(&result, &result, &fit);
  cairo_matrix_multiply(&result, &result, &page);
  *matrix = toFixedMatrix(result);
}

// Both values are set to zero first, so a view without an area or a window answers 0, 0 rather
// than leaving them unset.
void pointerPosition(HVPageView view, int32_t* x, int32_t* y) {
  *x = *y = 0;
  if (const PageArea* area = PageArea::of(view); area && area->window()) pointerIn(area->window(), x, y);
}

// Answers the page for a point of the view and moves the point onto that page. A negative answer
// means no page, and then the point is left as it was.
int32_t pageUnderPoint(HVPageView handle, int32_t* x, int32_t* y) {
  const PageView& view = pageViewOf(handle);
  const int page = view.pageAt(*x, *y);
  if (page < 0) return page;
  // The right and bottom edges no longer belong to the page, hence the minus one: on a page from
  // 100 to 200, an x of 205 becomes 199.
  const HVRect rect = view.pageRect(page);
  *x = std::clamp(*x, rect.left, rect.right - 1);
  *y = std::clamp(*y, rect.top, rect.bottom - 1);
  return page;
}

}  // namespace

// Fills the entries for page views in both host tables, and then watches the preference that
// changes how comments are laid out.
void providePageViews() {
  HostTable& table = *gHavrViewHFT;
  table.provide<HavrView::documentOfPageView, [](HVPageView handle) {
    // An unknown view gets an empty document as its answer, so the search that may find nothing is
    // used here.
    const PageView* view = findPageView(handle);
    return view ? view->shownDocument() : HVDoc{};
  }>();
  table.provide<HavrView::pageOfPageView, [](HVPageView view) { return pageViewOf(view).currentPageReference(); }>();
  table.provide<HavrView::pageViewZoom, [](HVPageView view) { return toFixed(pageViewOf(view).zoom()); }>();
  table.provide<HavrView::pageViewMode,
                [](HVPageView view) { return isFullScreen(pageViewOf(view).shownDocument()) ? 6 : 0; }>();
  table.provide<HavrView::pageNumberOfPageView,
                [](HVPageView view) { return int32_t(pageViewOf(view).currentPage()); }>();
  // Begin and end belong together: hold here, resume in the next entry. A view without a screen
  // passes through both without effect.
  table.provide<HavrView::beginPageViewOperation, [](HVPageView view) {
    if (PageScreen* screen = pageViewOf(view).screen()) screen->hold();
  }>();
  table.provide<HavrView::endPageViewOperation, [](HVPageView view) {
    if (PageScreen* screen = pageViewOf(view).screen()) screen->resume();
  }>();
  table.provide<HavrView::goToPage, [](HVPageView view, int32_t page) { pageViewOf(view).goToPage(page); }>();
  table.provide<HavrView::drawNow, [](HVPageView view) {
    if (PageScreen* screen = pageViewOf(view).screen()) screen->drawNow();
  }>();
  table.provide<HavrView::pageToDeviceMatrix,
                [](HVPageView view, HSFixedMatrix* matrix) { *matrix = toFixedMatrix(currentMatrix(view)); }>();
  table.provide<HavrView::pageScaleMatrix, [](HVPageView view, HSFixedMatrix* matrix) {
    *matrix = toFixedMatrix(currentMatrix(view));
    // Without the shift the matrix converts distances instead of positions: at scale 2, a length
    // of 10 gives 20 wherever the page lies.
    matrix->h = matrix->v = 0;
  }>();
  table.provide<HavrView::firstShownPage, [](HVPageView view) { return int32_t(pageViewOf(view).firstShownPage()); }>();
  table.provide<HavrView::lastShownPage, [](HVPageView view) { return int32_t(pageViewOf(view).lastShownPage()); }>();
  table.provide<HavrView::setConversionPage,
                [](HVPageView view, int32_t page) { return int32_t(pageViewOf(view).setConversionPage(page)); }>();
  // The numbers are added to the present scroll position. From a scrollY of 300, a y of 50 leads
  // to 350.
  table.provide<HavrView::scrollToPoint, [](HVPageView handle, int32_t x, int32_t y) {
    PageView& view = pageViewOf(handle);
    view.scrollTo(view.scrollX() + x, view.scrollY() + y);
  }>();
  // Uses the matrix of the page that was asked for, since the current page may be another one.
  table.provide<HavrView::scrollToRect, [](HVPageView handle, PDPage page, const HSFixedRect* rect) {
    PageView& view = pageViewOf(handle);
    const int number = pageOf(page).number();
    view.showRect(number, wholeUnits(transformedBox(view.toDevice(number), *rect)));
  }>();
  // The area is in the view's own coordinates and so starts at 0, 0, however far it is scrolled.
  table.provide<HavrView::visibleArea, [](HVPageView handle, HVRect* rect) {
    const PageView& view = pageViewOf(handle);
    *rect = {0, 0, view.width(), view.height()};
  }>();
  // A null rectangle stands for the whole view.
  table.provide<HavrView::invalidate, [](HVPageView handle, const HVRect* rect) {
    PageView& view = pageViewOf(handle);
    rect ? view.invalidate(*rect) : view.invalidateAll();
  }>();
  table.provide<HavrView::annotationToDevice, &annotationToDevice>();
  table.provide<HavrView::rectToDevice, &rectToDevice>();
  table.provide<HavrView::rectToPage, &rectToPage>();
  table.provide<HavrView::appearanceMatrix, &appearanceMatrix>();
  table.provide<HavrView::pointToPage, [](HVPageView view, int32_t x, int32_t y, HSFixedPoint* point) {
    const Point user = apply(inverted(currentMatrix(view)), x, y);
    *point = {toFixed(user.x), toFixed(user.y)};
  }>();
  // Rounds to the nearest unit, with halves going away from zero: 10.5 gives 11 and -10.5 gives
  // -11.
  table.provide<HavrView::pointToDevice, [](HVPageView view, const HSFixedPoint* point, int32_t* x, int32_t* y) {
    const Point device = apply(currentMatrix(view), toDouble(point->h), toDouble(point->v));
    *x = int32_t(std::lround(device.x));
    *y = int32_t(std::lround(device.y));
  }>();
  table.provide<HavrView::scaleFactors, [](HVPageView view, float* horizontal, float* vertical) {
    *horizontal = *vertical = float(pageViewOf(view).layout().scale());
  }>();
  table.provide<HavrView::pointerPosition, &pointerPosition>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::pointerInPageView, &pointerPosition>();
  interface.provide<HavrViewUserInterface::pageUnderPoint, &pageUnderPoint>();
  interface.provide<HavrViewUserInterface::rectToDeviceForFlags, &rectToDeviceForFlags>();
  interface.provide<HavrViewUserInterface::refreshPageView,
                    [](HVPageView view) { pageViewOf(view).commentsChanged(-1); }>();

  // The observer gets each changed preference and compares the key alone. The view is looked up
  // for each document, because one that is closing answers with an empty handle and has to be
  // skipped.
  observePreferences([](const char*, const char* key) {
    if (std::string_view(key) != "ScaleToFitComments") return;
    for (const HVDoc document : shownDocuments())
      if (PageView* view = findPageView(HavrView::pageViewOf(document))) view->commentsChanged(-1);
  });
}

}  // namespace viewer
