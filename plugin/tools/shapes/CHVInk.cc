/*
 * Draws freehand strokes into Ink comments and rubs them out again. The pencil follows the mouse
 * with a LiveStroke, which paints on the page view for the time being, and then stores its points,
 * either in a new comment or, after a short pause on the same page, in the last one. The eraser
 * gathers the inks it may change, shows a trace while the mouse moves, and changes the comments at
 * the end of the drag. The pencil does the same when clicked with an erasing modifier held.
 */
#include "plugin/tools/shapes/CHVInk.h"

#include <algorithm>
#include <cmath>

#include "host/api/PDModel.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/drivers/PageViewDrawing.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Clock.h"
#include "plugin/tools/drawing/CHVDrawingTool.h"
#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"
#include "plugin/tools/shapes/InkEraser.h"
#include "plugin/viewer/HVRect.h"
#include "resources/strings/drawing-tools.h"

namespace {

constexpr int64_t kLongestPause = 1500;  // milliseconds between two strokes of one comment
constexpr int64_t kSampleInterval = 6;   // milliseconds
constexpr double kLongestStep = 8;       // pixels: a point that far from the last is taken however soon it comes
constexpr double kEraserReach = 10;      // pixels
constexpr int32_t kTraceMargin = 2;      // pixels by which the trace of the eraser is wider than what it takes
constexpr int32_t kEraseModifiers = kShiftModifier | 0x20;

double pixelsPerPoint(HVPageView pageView) {
  HSFixedMatrix matrix;
  HavrView::pageScaleMatrix(pageView, &matrix);
  // On a page turned by a multiple of 90 degrees one of the two entries is zero, so the sum is the
  // scale up to its sign. Upright at 150 percent a is 1.5 and b is 0; turned a quarter, a is 0 and
  // b is 1.5 or -1.5. Both give 1.5.
  return std::abs(toDouble(matrix.a) + toDouble(matrix.b));
}

CHVPoint pointerIn(HVPageView pageView) {
  CHVPoint point;
  HavrView::pointerPosition(pageView, &point.x, &point.y);
  return point;
}

// A stroke while it is drawn. It shows on the page view until this object goes; each piece is painted once.
class LiveStroke {
 public:
  LiveStroke(HSAtom driver, HVPageView pageView, CHVPoint start)
      : driver_(driver), pageView_(pageView), last_(start), bounds_{start.x, start.y, start.x, start.y} {
    const CAgg defaults = gCPDAnnotFactory->getDefaults(Ink_K);
    color_ = defaults[strokeColor_K].toPDColorValueRec();
    // At least one pixel, or a thin stroke would vanish when zoomed out.
    width_ = std::max(1, int32_t(std::lround(defaults[width_K].todouble() * pixelsPerPoint(pageView))));
    points_.push_back(start.toUserSpace(pageView));
  }
  ~LiveStroke() {
    // The bounds follow the centre of the stroke. Its thickness reaches beyond them, so they grow
    // by the width and one pixel on each side; otherwise edges of the live drawing could be left
    // on the view.
    HVRectInset(bounds_, -width_ - 1, -width_ - 1);
    guarded([this] { miInvalidateRect(driver_, {}, pageView_, bounds_); });
  }
  LiveStroke(const LiveStroke&) = delete;
  LiveStroke& operator=(const LiveStroke&) = delete;

  // Answers false when the stroke has reached that point already.
  bool lineTo(CHVPoint point) {
    // Skipping repeats also means that a click without movement leaves just the starting point, by
    // which doClick knows it.
    if (point == last_) return false;
    miDrawLine(driver_, {}, pageView_, last_.x, last_.y, point.x, point.y, width_, &color_, kCanvasPaints);
    bounds_ = {std::min(bounds_.left, point.x), std::min(bounds_.top, point.y), std::max(bounds_.right, point.x),
               std::max(bounds_.bottom, point.y)};
    points_.push_back(point.toUserSpace(pageView_));
    last_ = point;
    return true;
  }
  double distanceTo(CHVPoint point) const { return std::hypot(point.x - last_.x, point.y - last_.y); }
  // One point inside the crop box is enough; a stroke may run over the edge.
  bool touchesPage() const {
    const CFPRect page = cropBoxOfCurrentPage(pageView_);
    return std::ranges::any_of(points_, [&page](const CFPPoint& point) { return page.contains(point); });
  }
  const CFPPoints& points() const { return points_; }

 private:
  HSAtom driver_;
  HVPageView pageView_;
  PDColorValue color_;
  int32_t width_;
  CFPPoints points_;
  CHVPoint last_;
  HVRect bounds_;
};

class CHVInkToolBase : public CHVDrawingTool {
 public:
  bool isStickyDefault() const override { return true; }

 protected:
  using CHVDrawingTool::CHVDrawingTool;

  // Follows the mouse until its button is released. Escape leaves all strokes as they are.
  void runDeletionLoop(HVPageView pageView, CHVPoint start) {
    const double scale = pixelsPerPoint(pageView);
    // The reach is divided by the scale below, so a scale of zero has to stop here.
    if (scale == 0) return;
    // The eraser works in page units. Its reach of 10 pixels is 5 points at a scale of 2, so it
    // feels the same at any zoom.
    InkEraser eraser(erasableInks(pageView), kEraserReach / scale);
    const auto eraseAt = [&](CHVPoint point) {
      for (const InkEraser::Cut& cut : eraser.moveTo(point.toUserSpace(pageView))) {
        const CHVPoint from(pageView, cut.from), to(pageView, cut.to);
        // The cut is measured in points and painted in pixels, rounded up and then widened: a
        // width of 3.2 at scale 1.5 is 4.8, which becomes 5 and then 7.
        miDitherLine(getDriver(), {}, pageView, from.x, from.y, to.x, to.y,
                     int32_t(std::ceil(cut.width * scale)) + kTraceMargin);
      }
    };
    eraseAt(start);
    // Until here nothing but the trace has changed, so a cancelled drag needs no undoing.
    if (followDrag(pageView, start, eraseAt)) eraser.apply();
    // The trace is painted on the view alone and must be cleared in both cases, after a cancel
    // too.
    HavrView::invalidate(pageView, nullptr);
    HavrView::drawNow(pageView);  // or the strokes would show whole again for a moment
  }

 private:
  static std::vector<CPDAnnot*> erasableInks(HVPageView pageView) {
    const HVDoc document = HavrView::documentOfPageView(pageView);
    const PDPage page = HavrView::pageOfPageView(pageView);
    std::vector<CPDAnnot*> inks;
    for (int32_t i = 0, count = PDModel::countAnnotations(page); i < count; ++i) {
      const PDAnnot annot = PDModel::annotationAt(page, i);
      // Cheap tests on the annotation come first; the comment object is fetched for the inks that
      // remain.
      if (PDModel::annotationSubtype(annot) != Ink_K || !PDModel::hasRoomForDrawing(annot)) continue;
      CPDAnnot* const ink = gCPDAnnotFactory->fromPDAnnot(PDModel::pageNumber(page), annot);
      // An ink that is filtered out of view, or that the rules for this document do not let the
      // user modify, must not be cut.
      if (ink && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, ink) &&
          gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, ink))
        inks.push_back(ink);
    }
    return inks;
  }
};

class CHVEraseInk : public CHVInkToolBase {
 public:
  // The eraser makes no comment of its own, hence no annotation type.
  CHVEraseInk() : CHVInkToolBase(EraseInk_K, kNoAtom) { init(); }

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t, int16_t) override {
    runDeletionLoop(pageView, {x, y});
    return true;
  }
};

class CHVInk : public CHVDrawnAnnotHandler, public CHVInkToolBase {
 public:
  CHVInk()
      : CHVDrawnAnnotHandler(
            {Ink_K, "A_PencilDyn_Lg_N.bundle", IDS_INK_UINAME, IDS_ACCESS_LABEL_INK, kEditOpsOfMovable}),
        CHVInkToolBase(Ink_K, Ink_K) {
    registerHandler();
    init();
  }

  // --- As a handler ---
  bool getMaintainAspectRatio() const override { return true; }
  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override {
    setUpSelectionVisualBasedOnRect(annot, true, false, visual, handles);
  }
  void willDie(CPDAnnot* annot) override {
    // The comment can be deleted between two strokes. Without this, the next stroke would go
    // through a dangling pointer.
    if (annot == current_) current_ = nullptr;
    CHVDrawnAnnotHandler::willDie(annot);
  }

  // --- As a tool ---
  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override {
    // While a stroke would continue the last comment, a click draws even on top of a comment, so
    // the cursor must not suggest otherwise.
    return continues(pageView) ? CHVTool::adjustCursor(pageView, x, y) : CHVAnnotTool::adjustCursor(pageView, x, y);
  }

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    if (modifiers & kEraseModifiers) {
      runDeletionLoop(pageView, {x, y});
      return true;
    }
    if (!continues(pageView)) current_ = nullptr;
    // The click is offered to the comments below just when a new ink would begin. The second
    // stroke of a letter often starts on the first, and would otherwise select it.
    if (!current_ && shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    // The stroke lives until after store, so its live drawing is invalidated when the stored
    // comment is ready to be drawn in its place. A click that is discarded is cleaned up in the
    // same way.
    LiveStroke stroke(getDriver(), pageView, {x, y});
    // Cancelled strokes, single points and strokes wholly outside the page are dropped, and the
    // click still counts as used.
    if (follow(pageView, stroke) && stroke.points().size() > 1 && stroke.touchesPage())
      store(pageView, stroke.points());
    return true;
  }

 private:
  // Whether a stroke that begins now belongs to the comment of the last one.
  bool continues(HVPageView pageView) const {
    const int64_t pause = mdGetMS() - lastStrokeEnd_;
    // A pause of 1499 ms continues the comment and 1500 begins another. A negative one means that
    // the clock was set back, and also begins another.
    return current_ && pause >= 0 && pause < kLongestPause &&
           current_->getDoc() == HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView)) &&
           current_->getPage() == HavrView::pageNumberOfPageView(pageView);
  }

  // Draws until the button is released; false when the user cancels. A mouse may report its place far more often than a
  // smooth line needs it.
  static bool follow(HVPageView pageView, LiveStroke& stroke) {
    int64_t lastSample = mdGetMS();
    while (HavrView::mouseButtonHeld()) {
      if (HavrView::cancelRequested(0)) return false;
      const CHVPoint point = pointerIn(pageView);
      const int64_t now = mdGetMS();
      // Slow movement is sampled by time and fast movement by distance, so quick curves keep their
      // shape. The absolute value lets sampling go on if the clock jumps back.
      const bool isDue = std::abs(now - lastSample) >= kSampleInterval || stroke.distanceTo(point) > kLongestStep;
      // The time moves on just when a point was added. A resting mouse therefore stays due, and
      // its next movement is taken at once.
      if (isDue && stroke.lineTo(point)) lastSample = now;
    }
    // The place of release is taken however soon it comes, or the stroke would end short of the
    // pointer.
    stroke.lineTo(pointerIn(pageView));
    return true;
  }

  void store(HVPageView pageView, const CFPPoints& stroke) {
    // Continuing appends one gesture to the comment and is a user edit of its own. With gestures A
    // and B stored, a third stroke C gives A, B, C.
    if (current_) {
      CAgg gestures = current_->getParam(gestures_K);
      gestures.toVector().push_back(toAgg(stroke));
      current_->setParam(gestures_K, std::move(gestures), kUserEdit);
      HavrView::drawNow(pageView);
    } else {
      // Should no comment come back, current_ is null and the next stroke starts afresh.
      current_ = newAnnot(pageView, CAgg::HSAtomMap{{gestures_K, CAgg::Vector(1, toAgg(stroke))}});
    }
    // Taken after storing, so the time that storing needs does not shorten the pause the user has.
    lastStrokeEnd_ = mdGetMS();
  }

  // Not owned. willDie clears it, and doClick does when the pause is over or the page has changed.
  CPDAnnot* current_ = nullptr;  // what the last stroke went into
  int64_t lastStrokeEnd_ = 0;
};

constexpr CHVDrawingToolButton::Face kPencilButton{IDS_INK_TOOL, IDS_PENCIL_SHOW_LABEL_TEXT, "A_PencilDyn_Lg_N.bundle",
                                                   "A_PencilDyn_Sm_N.bundle"};
constexpr CHVDrawingToolButton::Face kEraserButton{.help = IDS_ERASE_INK_TOOL,
                                                   .label = IDS_PENCIL_ERASER_SHOW_LABEL_TEXT,
                                                   .iconName = "A_EraseDyn_Lg_N.bundle",
                                                   .smallIconName = "A_EraseDyn_Sm_N.bundle",
                                                   .isUsual = false,
                                                   .isAdvanced = false};

std::optional<CHVToolWithButton<CHVInk>> gPencil;
std::optional<CHVToolWithButton<CHVEraseInk>> gEraser;

}  // namespace

void CHVInkInit() {
  gPencil.emplace(kPencilButton);
  gEraser.emplace(kEraserButton);
}

// Taken down in the reverse order of CHVInkInit.
void CHVInkTerm() {
  gEraser.reset();
  gPencil.reset();
}
