/*
 * Draws passing lines and rectangles on a canvas borrowed for one call. CCanvas asks the comment's
 * driver first and the page view second, and gives the canvas back to the same lender when the
 * function ends. Drawing is skipped when neither lends one.
 */
#include "plugin/interaction/drivers/PageViewDrawing.h"

#include "host/api/viewer/DottedLines.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"

namespace {

constexpr PDColorValue kBlack{kColorRGB, {0, 0, 0, 0}};
constexpr PDColorValue kWhite{kColorGray, {kFixedOne, 0, 0, 0}};

// A borrowed canvas, which goes back to whoever lent it.
class CCanvas {
 public:
  CCanvas(HSAtom driver, PDAnnot annot, HVPageView pageView) {
    // A driver that lends nothing does not end the search; the page view is asked next. Only the
    // lender is recorded, so at most one of driver_ and pageView_ is set, and Release can tell
    // from pageView_ where the canvas belongs.
    if (DriverGetDriverType(driver, annot) && (canvas_ = DriverAcquireCanvas(driver)))
      driver_ = driver;
    else if (pageView && (canvas_ = HavrViewUserInterface::borrowCanvas(pageView)))
      pageView_ = pageView;
  }
  ~CCanvas() {
    // An exception that left a destructor would end the program, so a host error while returning
    // the canvas stops here.
    guarded([this] { Release(); });
  }
  CCanvas(const CCanvas&) = delete;
  CCanvas& operator=(const CCanvas&) = delete;

  operator HVCanvas() const { return canvas_; }

  void Release() {
    // The member is cleared before the canvas goes back, so a second call, or one after a failed
    // return, does not give it back twice.
    const HVCanvas canvas = std::exchange(canvas_, nullptr);
    if (canvas)
      pageView_ ? HavrViewUserInterface::returnCanvas(pageView_, canvas) : DriverReleaseCanvas(driver_, canvas);
  }

 private:
  HSAtom driver_ = kNoAtom;
  HVPageView pageView_;
  HVCanvas canvas_ = nullptr;
};

}  // namespace

void miDrawLine(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                int32_t width, const PDColorValue* color, CanvasMode mode) {
  const CCanvas canvas(driver, annot, pageView);
  if (!canvas) return;
  HavrViewUserInterface::setCanvasMode(canvas, mode);
  // A null colour turns into black only in kCanvasPaintsBlack; in the other modes it is handed on
  // as null.
  HavrViewUserInterface::setCanvasColor(canvas, !color && mode == kCanvasPaintsBlack ? &kBlack : color);
  HavrViewUserInterface::drawLine(canvas, x1, y1, x2, y2, width);
}

void miDrawRect(HSAtom driver, PDAnnot annot, HVPageView pageView, const HVRect& rect, CanvasMode mode) {
  const CCanvas canvas(driver, annot, pageView);
  if (!canvas) return;
  HavrViewUserInterface::setCanvasMode(canvas, mode);
  HavrViewUserInterface::setCanvasColor(canvas, &kBlack);
  HavrViewUserInterface::drawRectOutline(canvas, &rect);
  // Puts the canvas back into plain painting after an outline that may have inverted, before its
  // lender gets it back.
  HavrViewUserInterface::setCanvasMode(canvas, kCanvasPaints);
}

void miDitherLine(HSAtom driver, PDAnnot annot, HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                  int32_t width) {
  const CCanvas canvas(driver, annot, pageView);
  if (!canvas) return;
  HVRect visible;
  if (pageView) HavrView::visibleArea(pageView, &visible);
  HavrViewUserInterface::setCanvasMode(canvas, kCanvasPaints);
  HavrViewUserInterface::setCanvasColor(canvas, &kWhite);
  // Dotted lines are placed relative to the corner of the visible area, unlike those of
  // miDrawLine, which go on unshifted. With visible.left at 20, an x1 of 120 becomes 100.
  HavrViewUserInterface::drawDottedLine(canvas, x1 - visible.left, y1 - visible.top, x2 - visible.left,
                                        y2 - visible.top, width);
}

void miInvalidateRect(HSAtom driver, PDAnnot annot, HVPageView pageView, const HVRect& rect) {
  // The page view is invalidated only when the driver has no procedure for it, so the two are
  // never both told.
  if (!DriverInvalidateRect(driver, annot, rect) && pageView) HavrView::invalidate(pageView, &rect);
}
