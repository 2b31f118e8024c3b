/*
 * Draws forms and pages scaled to fit a pixel rectangle and centered in it. The window functions
 * and the one for a page in a port get their matrix from fitMatrix; it answers none for a box
 * without a size, and then nothing is drawn or erased. A form in a port goes to the host with the
 * bare rectangle instead. Port drawing holds its canvas in a PortCanvas, which gives it back on
 * each way out.
 */
#include "plugin/viewer/HFHVDraw.h"

#include <algorithm>
#include <optional>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/platform/unix/mdFillWindowRect.h"
#include "plugin/viewer/HVRect.h"

namespace {

constexpr PDColorValue kWhite = HFPDColorValueSet(kColorRGB, kFixedOne, kFixedOne, kFixedOne);

// Answers the matrix from user space into the rectangle; none for a box without a size.
std::optional<HSFixedMatrix> fitMatrix(const HSFixedRect& box, const HVRect& rect) {
  const CFPRect source = CFPRect::fromFixed(box);
  const HSFixedRect target = HVRectToFixedRectWithFlip(rect);
  if (source.width() == 0 || source.height() == 0) return std::nullopt;
  const CFPRect room = CFPRect::fromFixed(target);
  // The smaller ratio lets both sides fit: a box of 200 x 100 in a rectangle of 50 x 50 gives
  // min(0.25, 0.5) = 0.25, a picture of 50 x 25.
  const HSFixed scale =
      HavrSupport::doubleToFixed(std::min(room.width() / source.width(), room.height() / source.height()));
  const HSFixedPoint from = HFFixedRectGetMidPoint(box), to = HFFixedRectGetMidPoint(target);
  HSFixedMatrix matrix;
  // The order matters: the middle of the box goes to the origin, is scaled there and then moves to
  // the middle of the rectangle. The vertical scale is negative because pixels count downward and
  // user space upward.
  HFFixedMatrixTranslate(matrix, -from.h, -from.v);
  HFFixedMatrixScale(matrix, scale, -scale);
  HFFixedMatrixTranslate(matrix, to.h, to.v);
  return matrix;
}

// The box of the page as it is shown: its sides change places with its rotation.
HSFixedRect pageBox(PDPage page) {
  HSFixedRect crop, media, box;
  PDModel::pageCropBox(page, &crop);
  PDModel::pageMediaBox(page, &media);
  HFFixedRectIntersect(box, crop, media);
  if (PDModel::pageRotation(page) % 180 == 0) return box;
  // A box of 612 x 792 at the origin becomes 792 wide and 612 high.
  return {.left = box.bottom, .top = box.right, .right = box.top, .bottom = box.left};
}

class PortCanvas {
 public:
  PortCanvas(UITPort port, const HVRect& rect) : canvas_(HavrViewUserInterface::acquirePortCanvas(port, &rect)) {}
  ~PortCanvas() {
    // An error of the host must not leave a destructor, least of all while another one unwinds the
    // stack.
    guarded([this] { HavrViewUserInterface::releasePortCanvas(canvas_); });
  }
  PortCanvas(const PortCanvas&) = delete;
  PortCanvas& operator=(const PortCanvas&) = delete;

  operator HVCanvas() const { return canvas_; }

 private:
  HVCanvas canvas_;
};

}  // namespace

void HFHVDrawMoxObjEx(MoxObj form, _GdkDrawable* window, const HVRect& rect, bool erase) {
  const HSFixedRect box = GetMatrixTransformedBBox(form);
  const std::optional<HSFixedMatrix> matrix = fitMatrix(box, rect);
  if (!matrix) return;
  if (erase) {
    HSFixedRect covered;
    HavrSupport::transformRect(&covered, &*matrix, &box);
    // A fixed rectangle has the larger number in top, a pixel rectangle the smaller one.
    std::swap(covered.top, covered.bottom);
    mdFillWindowRect(window, HSFixedRectRoundToHVRect(covered), kWhite);
  }
  PDModel::drawObjectInWindow(form, window, &*matrix);
}

void HFHVDrawPage(PDPage page, _GdkDrawable* window, const HVRect& rect) {
  if (const std::optional<HSFixedMatrix> matrix = fitMatrix(pageBox(page), rect))
    PDModel::drawPageInWindow(page, window, &*matrix);
}

void HVDrawMoxObjInUITPort(MoxObj form, const HVRect& itemRect, const HVRect& rect, UITPort port, bool erase) {
  const PortCanvas canvas(port, itemRect);
  if (erase)
    HavrViewUserInterface::setCanvasColors(canvas, &kWhite);
  else
    HavrViewUserInterface::prepareCanvas(canvas, 1);
  // The whole item is cleared, even when the object is no stream and no drawing follows.
  HavrViewUserInterface::clearCanvasRect(canvas, &itemRect);
  if (Mox::objectType(form) == kMoxStream) HavrViewUserInterface::drawForm(canvas, form, &rect, 0, 0);
}

void HFHVDrawPageToUITPort(PDPage page, UITPort port, const HVRect& itemRect, const HVRect& rect) {
  guarded([&] {
    const std::optional<HSFixedMatrix> matrix = fitMatrix(pageBox(page), rect);
    if (!matrix) return;
    const PortCanvas canvas(port, itemRect);
    HavrViewUserInterface::prepareCanvas(canvas, 1);
    HavrViewUserInterface::clearCanvasRect(canvas, &itemRect);
    HavrViewUserInterface::drawPage(canvas, page, &rect, &*matrix);
  });
}

HSFixedRect GetMatrixTransformedBBox(MoxObj form) {
  const HSFixedRect box = PIMoxGetRect(form, BBox_K);
  const HSFixedMatrix matrix = PIMoxGetMatrix(form, Matrix_K);
  HSFixedRect result;
  HavrSupport::transformRect(&result, &matrix, &box);
  return result;
}

HVDimensions GetScaledAndConstrainedDimensions(const HSFixedRect& rect, int32_t maxWidth, int32_t maxHeight) {
  constexpr double kScale = 110.0 / 72.0;
  const CFPRect size = CFPRect::fromFixed(rect);
  // Limits below zero count as zero. So a side without length cannot exceed its limit, and the
  // divisions below are never by zero.
  const int32_t widest = std::max(0, maxWidth), highest = std::max(0, maxHeight);
  HVDimensions scaled{int32_t(size.width() * kScale), int32_t(size.height() * kScale)};
  // A size of 612 x 792 with limits of 400 x 400 starts at about 935 x 1210, becomes 309 x 400
  // here and then passes the test of the width.
  if (scaled.height > highest) scaled = {int32_t(highest * size.width() / size.height()), highest};
  if (scaled.width > widest) scaled = {widest, int32_t(widest * size.height() / size.width())};
  return scaled;
}
