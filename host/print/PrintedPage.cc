/*
 * Builds a file of one page on which the annotations to be printed replace the page's own, and has
 * a renderer turn it into pixels. The constructor does all that needs the document; picture works
 * from the file and the shape kept here, so it can be called again at another scale.
 */
#include "host/print/PrintedPage.h"

#include <algorithm>
#include <cmath>

#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/view/page/PageView.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

// A stamp shows its appearance and nothing else, whatever the annotation is.
Object stampOf(const PrintedAnnotation& printed) {
  // Without an appearance the annotation goes over as it is, for the renderer to draw.
  if (!printed.appearance) return annotationDictionary(printed.annotation);
  // The print flag is set even if the annotation lacks it, as the choice of what prints was made
  // before.
  const uint32_t flags = kAnnotPrint | (PDModel::annotationFlags(printed.annotation) & kAnnotNoRotate);
  return Object::newDictionary({{"/Subtype", Object::newName("/Stamp")},
                                {"/Rect", arrayOf(printed.rect)},
                                {"/F", Object::newInteger(flags)},
                                {"/OC", annotationDictionary(printed.annotation).getKey("/OC")},
                                {"/AP", Object::newDictionary({{"/N", objectOf(printed.appearance)}})}});
}

}  // namespace

PrintedPage::PrintedPage(Document& document, int32_t number, const std::vector<PrintedAnnotation>& annotations) {
  Object page = document.part<PageList>().at(number);
  shape_ = shapeOf(page);
  // The copy keeps the new /Annots out of the open document.
  page = page.unsafeShallowCopy();
  std::vector<Object> stamps;
  for (const PrintedAnnotation& printed : annotations) stamps.push_back(stampOf(printed));
  page.replaceKey("/Annots", Object::newArray(stamps));
  file_ = std::make_shared<const std::string>(pageFile(document, page));
}

Picture PrintedPage::picture(double scale, const std::function<bool()>& goesOn) const {
  constexpr double kMostPixels = 100e6;
  constexpr int kMilliseconds = 50;
  // Limits the picture to about 100 million pixels: a page of 595 by 842 points has 500990 square
  // points, so a scale of 20 becomes about 14.1.
  scale = std::min(scale, std::sqrt(kMostPixels / (shape_.width() * shape_.height())));
  // Rounded up so that no edge is cut off, and at least 1, as a tiny page would otherwise have no
  // pixels.
  const auto pixels = [scale](double length) { return std::max(1, int32_t(std::ceil(length * scale))); };
  // One renderer serves all printed pages, so a drawing has to be over or given up before the next
  // begins.
  static PageRenderer renderer;
  std::optional<Picture> drawn;
  renderer.draw({.contents = file_,
                 .annotations = {},
                 .paper = {},
                 .scale = scale,
                 .region = {0, 0, pixels(shape_.width()), pixels(shape_.height())}},
                [&drawn](Picture picture) { drawn = std::move(picture); });
  while (!drawn && goesOn()) renderer.takeIn(kMilliseconds);
  if (drawn) return std::move(*drawn);
  // The call-back refers to a local variable, so the drawing must not go on after the return.
  renderer.giveUp();
  Picture none;
  none.isComplete = false;
  return none;
}

}  // namespace viewer
