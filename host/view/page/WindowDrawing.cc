// Forms and pages drawn into any window of a plug-in.
#include <gdk/gdk.h>

#include "host/api/PDModel.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/pages/Pages.h"
#include "host/view/ViewStart.h"
#include "host/view/page/PageFiles.h"
#include "host/view/page/PageView.h"

namespace viewer {
namespace {

// The corner is where the upper left one of the picture lies before the matrix is applied.
void drawInWindow(GdkDrawable* window, const HSFixedMatrix& fixed, double cornerX, double cornerY,
                  std::initializer_list<PageFile> files) {
  const cairo_matrix_t matrix{toDouble(fixed.a), toDouble(fixed.b), toDouble(fixed.c),
                              toDouble(fixed.d), toDouble(fixed.h), toDouble(fixed.v)};
  cairo_t* cairo = gdk_cairo_create(window);
  cairo_transform(cairo, &matrix);
  cairo_translate(cairo, cornerX, cornerY);
  cairo_scale(cairo, 1, -1);
  for (const PageFile& file : files)
    if (file) drawPageFile(cairo, *file);
  cairo_destroy(cairo);
}

void drawObject(MoxObj form, GdkDrawable* window, const HSFixedMatrix* matrix) {
  const QPDFObjectHandle::Rectangle box = shownBox(objectOf(form));
  drawInWindow(window, *matrix, box.llx, box.ury, {formFile(form).file});
}

void drawPage(PDPage handle, GdkDrawable* window, const HSFixedMatrix* matrix) {
  const Page& page = pageOf(handle);
  const PageShape shape = shapeOf(page.object);
  const PDDoc document = page.document->handle();
  drawInWindow(window, *matrix, shape.isSideways() ? shape.bottom : shape.left,
               shape.isSideways() ? shape.right : shape.top,
               {contentsFile(document, page.number()), annotationsFile(document, page.number())});
}

}  // namespace

void provideWindowDrawing() {
  gPDModelHFT->provide<PDModel::drawObjectInWindow, &drawObject>();
  gPDModelHFT->provide<PDModel::drawPageInWindow, &drawPage>();
}

}  // namespace viewer
