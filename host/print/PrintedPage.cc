#include "host/print/PrintedPage.h"

#include <cairo-pdf.h>
#include <poll.h>

#include <algorithm>
#include <cmath>

#include "host/core/Errors.h"
#include "host/core/SeparateProcess.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;
using Canvas = Owned<cairo_t, &cairo_destroy>;
using OwnedSurface = Owned<cairo_surface_t, &cairo_surface_destroy>;

// A stamp shows its appearance and nothing else, whatever the annotation is.
Object stampOf(const PrintedAnnotation& printed) {
  const uint32_t flags = kAnnotPrint | (PDModel::annotationFlags(printed.annotation) & kAnnotNoRotate);
  return Object::newDictionary({{"/Subtype", Object::newName("/Stamp")},
                                {"/Rect", arrayOf(printed.rect)},
                                {"/F", Object::newInteger(flags)},
                                {"/OC", annotationDictionary(printed.annotation).getKey("/OC")},
                                {"/AP", Object::newDictionary({{"/N", objectOf(printed.appearance)}})}});
}

void drawCoarsely(cairo_t* sheet, PopplerPage* page, double width, double height, double shrunk) {
  const double scale = shrunk * 150 / 72;
  const OwnedSurface picture(
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, int(std::ceil(width * scale)), int(std::ceil(height * scale))));
  const Canvas canvas(cairo_create(picture.get()));
  cairo_set_source_rgb(canvas.get(), 1, 1, 1);
  cairo_paint(canvas.get());
  cairo_scale(canvas.get(), scale, scale);
  poppler_page_render_for_printing(page, canvas.get());
  cairo_scale(sheet, 1 / scale, 1 / scale);
  cairo_set_source_surface(sheet, picture.get(), 0, 0);
  cairo_paint(sheet);
}

}  // namespace

PrintedPage::PrintedPage(Document& document, PrintJob& job, int32_t number) {
  std::vector<Object> stamps;
  for (const PrintedAnnotation& printed : job.annotationsOf(number)) stamps.push_back(stampOf(printed));
  Object page = Object(document.part<PageList>().at(number)).unsafeShallowCopy();
  page.replaceKey("/Annots", Object::newArray(stamps));
  file_ = pageFile(document, page);
}

bool PrintedPage::canBeDrawn(const std::function<bool()>& goesOn) const {
  SeparateProcess trial([this](SeparateProcess::Answer answer) {
    constexpr cairo_rectangle_t kSheet{0, 0, 612, 792};
    const OwnedSurface nowhere(cairo_pdf_surface_create_for_stream(nullptr, nullptr, kSheet.width, kSheet.height));
    draw(Canvas(cairo_create(nowhere.get())).get(), kSheet, false);
    cairo_surface_finish(nowhere.get());
    answer("!");
  });
  constexpr int kMilliseconds = 50;
  for (pollfd news{trial.pipe(), POLLIN, 0}; !trial.isOver(false, 1) && goesOn();) poll(&news, 1, kMilliseconds);
  return !trial.answer().empty();
}

void PrintedPage::draw(cairo_t* sheet, const cairo_rectangle_t& area, bool isCoarse) const {
  const OpenPageFile opened(file_);
  if (!opened.page()) raise(kErrorGeneric, "A page is damaged.");
  double width = 0, height = 0;
  poppler_page_get_size(opened.page(), &width, &height);
  if (!(width > 0 && height > 0)) return;
  const double upright = std::min({1.0, area.width / width, area.height / height});
  const double turned = std::min({1.0, area.width / height, area.height / width});
  const double scale = std::max(upright, turned);

  cairo_save(sheet);
  cairo_translate(sheet, area.x + area.width / 2, area.y + area.height / 2);
  if (turned > upright) cairo_rotate(sheet, -M_PI / 2);
  cairo_scale(sheet, scale, scale);
  cairo_translate(sheet, -width / 2, -height / 2);
  cairo_rectangle(sheet, 0, 0, width, height);
  cairo_clip(sheet);
  isCoarse ? drawCoarsely(sheet, opened.page(), width, height, scale)
           : poppler_page_render_for_printing(opened.page(), sheet);
  cairo_restore(sheet);
}

}  // namespace viewer
