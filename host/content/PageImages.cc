/*
 * Runs a content reader over a page and hands the image streams it paints, with the matrix in
 * force, to a visitor. The reader does all its work in its constructor, so forEachImage() makes
 * one and drops it at once. The lookup by point is one such visitor: pictures come in drawing
 * order, so a later hit replaces an earlier one and the topmost hit remains.
 */
#include "host/content/PageImages.h"

#include "host/content/ContentReader.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Refusal.h"

namespace viewer {
namespace {

using namespace content;

class ImageReader : public ContentReader {
 public:
  ImageReader(const Object& page, const ImageVisitor& visit, Effort& effort)
      : ContentReader(effort, {}, Box::of(mediaBoxOf(page))), visit_(visit) {
    read(entry(page, "/Contents"), inheritedEntry(page, "/Resources"), Damage::kSkipped);
  }

 private:
  void paintImage(const Object& image) override {
    if (Object(image).isStream()) visit_(image, matrix());
  }
  void paintForm(const Object& form) override {
    if (hasName(form, "/Subtype", "/Form")) enter(form);
  }
  void showText(const Operation&) override {}

  const ImageVisitor& visit_;
};

// The picture on top at the point, in user space; it may lie that far beside it.
MoxObj imageAtPoint(PDPage handle, const HSFixedPoint* point, double tolerance, HSFixedRect* box) {
  const Page page = pageOf(handle);
  const Point at{toDouble(point->h), toDouble(point->v)};
  Object found;
  const auto look = [&](const Object& image, const Matrix& matrix) {
    // The box is upright, so the empty corners beside a turned picture count as hits too. A matrix
    // 100 0 0 50 20 30 gives 20 to 120 by 30 to 80; with a tolerance of 2, x = 121 still hits.
    const Box place = Box::around(matrix * Box{0, 0, 1, 1});
    if (!place.grown(tolerance).contains(at)) return;
    found = image;
    *box = {toFixed(place.left), toFixed(place.top), toFixed(place.right), toFixed(place.bottom)};
  };
  shielded([&] { forEachImage(page.object, look); });  // one that was found stands, whatever comes behind it
  return found.isInitialized() ? page.document->store().handleOf(found) : MoxObj();
}

}  // namespace

void forEachImage(const QPDFObjectHandle& page, const ImageVisitor& visit) {
  Effort effort(nullptr, nullptr, 0);
  effort.beginPage();
  try {
    ImageReader(page, visit, effort);
  } catch (const Refusal& refusal) {
    raise(kErrorGeneric, refusal.reason.c_str());
  }
}

void providePageImages() { gPDModelHFT->provide<PDModel::imageAtPoint, &imageAtPoint>(); }

}  // namespace viewer
