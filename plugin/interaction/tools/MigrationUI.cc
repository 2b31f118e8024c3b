/*
 * Finds the anchor under the pointer and outlines it in the page view. Each page view gets its own
 * CContextTracker at the first request; track() compares the new anchor with the shown one,
 * invalidates the old and new areas and has them painted at once. The drawing procedure then draws
 * the outlines from the tracker's state. A change of tool hides them, and the tracker goes with
 * its page view or at term().
 */
#include "plugin/interaction/tools/MigrationUI.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/Tools.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/CHVPoint.h"

namespace MigrationUI {
namespace {

// Dashes and gaps by turns: a dash of 8 and two of 2, with gaps of 3, so that the pattern repeats
// after 21 units.
constexpr HSFixed CONTEXT_DASH_ARRAY[] = {8 * kFixedOne, 3 * kFixedOne, 2 * kFixedOne,
                                          3 * kFixedOne, 2 * kFixedOne, 3 * kFixedOne};
constexpr int32_t kLabelSize = 8;

AnchorFinder gFinder;

bool isSame(const Anchor& a, const Anchor& b) {
  const auto isSameQuad = [](const HSFixedQuad& p, const HSFixedQuad& q) { return !std::memcmp(&p, &q, sizeof p); };
  return a.kind == b.kind && a.element == b.element && a.wordPage == b.wordPage &&
         std::ranges::equal(a.wordQuads, b.wordQuads, isSameQuad);
}

// The outlines in one page view.
class CContextTracker {
 public:
  explicit CContextTracker(HVPageView pageView) : pageView_(pageView) {
    Notifications::activeToolDidChange.listen(gExtensionID, &onHVAppToolDidChange, this);
    HavrView::registerDrawingProcedure(&onHVPageViewDraw, this);
  }
  ~CContextTracker() {
    HavrView::unregisterDrawingProcedure(&onHVPageViewDraw, this);
    Notifications::activeToolDidChange.stopListening(gExtensionID, &onHVAppToolDidChange, this);
  }
  CContextTracker(const CContextTracker&) = delete;
  CContextTracker& operator=(const CContextTracker&) = delete;

  void track(CHVPoint pointer, HSAtom subtype) {
    if (std::exchange(pointer_, pointer) == pointer) return;
    const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView_));
    Anchor anchor = gFinder.findSourceContext(document, HavrView::pageNumberOfPageView(pageView_),
                                              pointer.toUserSpace(pageView_).toFixedPoint(), subtype);
    if (isVisible_ && isSame(anchor, anchor_)) return;
    anchor_ = std::move(anchor);
    isVisible_ = true;
    // Has to come before updateStructuralContext, which measures the new label: the area of the
    // old label is worked out from the old labelSize_. That function also replaces outlined_, so
    // the word boxes are added after it.
    invalidateDirtyRects();
    updateStructuralContext(document);
    for (const Anchor::Box& box : wordBoxes()) outlined_.push_back(box);
    for (const Anchor::Box& box : outlined_) invalidateWithLabel(box);
    HavrView::drawNow(pageView_);
  }

  void stop() {
    // Cleared before the drawing, so that the painting started below leaves the outlines out. The
    // next track() with a moved pointer shows them again, even for the same anchor.
    if (!std::exchange(isVisible_, false)) return;
    invalidateDirtyRects();
    HavrView::drawNow(pageView_);
  }

 private:
  static void onHVAppToolDidChange(HVDoc, HVTool*, HVTool*, void* tracker) {
    static_cast<CContextTracker*>(tracker)->stop();
  }

  static void onHVPageViewDraw(HVPageView pageView, const HVRect*, void* data) {
    CContextTracker& tracker = *static_cast<CContextTracker*>(data);
    if (pageView == tracker.pageView_ && tracker.isVisible_) tracker.draw();
  }

  HVRect toDevice(const Anchor::Box& box) const {
    const CHVPageViewPageSwitch onItsPage(pageView_, box.page);
    HVRect rect;
    HavrView::rectToDevice(pageView_, &box.rect, &rect);
    return rect;
  }

  HVRect labelAbove(const HVRect& box) const {
    // The strip is as wide as the wider of label and box. With a label of 40 by 10, the box 100,
    // 200, 130, 220 gets 100, 190, 140, 200.
    return {box.left, box.top - labelSize_.y, std::max(box.left + labelSize_.x, box.right), box.top};
  }

  std::vector<Anchor::Box> wordBoxes() const {
    std::vector<Anchor::Box> boxes;
    if (anchor_.kind == Anchor::kWord)
      for (const HSFixedQuad& quad : anchor_.wordQuads)
        boxes.push_back({anchor_.wordPage, {quad.bottomLeft.h, quad.topLeft.v, quad.bottomRight.h, quad.bottomLeft.v}});
    return boxes;
  }

  template <class Use>
  void withCanvas(Use use) const {
    const HVCanvas canvas = HavrViewUserInterface::borrowCanvas(pageView_);
    if (!canvas) return;
    // An error in `use` is caught here, so that the borrowed canvas is still returned.
    guarded([&] { use(canvas); });
    HavrViewUserInterface::returnCanvas(pageView_, canvas);
  }

  void invalidateWithLabel(const Anchor::Box& box) const {
    const HVRect rect = toDevice(box);
    for (const HVRect& part : {rect, labelAbove(rect)}) HavrView::invalidate(pageView_, &part);
  }

  void invalidateDirtyRects() {
    for (const Anchor::Box& box : std::exchange(outlined_, {})) invalidateWithLabel(box);
    indicators_.clear();
  }

  void updateStructuralContext(PDDoc document) {
    if (!anchor_.element) return;
    // Asks only for boxes on the pages shown at this moment.
    indicators_ = gFinder.getBBoxesFromStructureElement(document, anchor_.element, HavrView::firstShownPage(pageView_),
                                                        HavrView::lastShownPage(pageView_));
    label_ = std::string("<") + Core::atomText(gFinder.getStructureType(anchor_.element)) + ">";
    withCanvas([this](HVCanvas canvas) {
      HavrViewUserInterface::measureText(canvas, label_.get(), kLabelSize, &labelSize_.x, &labelSize_.y);
    });
    outlined_ = indicators_;
  }

  void outline(const HVRect& rect, int32_t lineWidth) const {
    HavrView::drawDashedRect(pageView_, &rect, lineWidth, CONTEXT_DASH_ARRAY, int32_t(std::size(CONTEXT_DASH_ARRAY)));
  }

  // The outlines of a structure element are drawn once, that of a word at every painting.
  void draw() {
    for (const Anchor::Box& box : std::exchange(indicators_, {})) {
      const HVRect rect = toDevice(box), label = labelAbove(rect);
      // The anchor itself gets the thicker line. An element that merely accompanies a word is
      // drawn with 1, and the word with 2.
      outline(rect, anchor_.kind == Anchor::kStructureElement ? 2 : 1);
      withCanvas([&](HVCanvas canvas) {
        HavrViewUserInterface::drawText(canvas, label_.get(), kLabelSize, label.left, label.top);
      });
    }
    for (const Anchor::Box& box : wordBoxes()) outline(toDevice(box), 2);
  }

  const HVPageView pageView_;
  bool isVisible_ = false;
  Anchor anchor_;
  CHVPoint pointer_;
  CHSText label_;
  CHVPoint labelSize_;
  std::vector<Anchor::Box> indicators_;  // of the element, waiting to be drawn
  std::vector<Anchor::Box> outlined_;    // all that have to be painted over when the anchor goes
};

// The host holds the address of each tracker, so trackers must not move: a map builds them in
// place and leaves them there when others come or go.
std::map<HVPageView, CContextTracker> gTrackers;

void onHVPageViewWillDestroy(HVPageView pageView, void*) { gTrackers.erase(pageView); }

}  // namespace

// Only findSourceContext is tested before use. A finder that answers with an element has to supply
// the other two functions as well.
void registerAnchorFinder(const AnchorFinder& finder) { gFinder = finder; }

// Makes a tracker only while there is a finder and the host shows anchors. Otherwise a tracker
// that exists is stopped but kept.
void trackStructuralContext(HVPageView pageView, int32_t x, int32_t y, HSAtom subtype) {
  if (gFinder.findSourceContext && HavrViewUserInterface::showsMigrationAnchor())
    gTrackers.try_emplace(pageView, pageView).first->second.track({x, y}, subtype);
  else if (const auto found = gTrackers.find(pageView); found != gTrackers.end())
    found->second.stop();
}

void init() { Notifications::pageViewWillBeDestroyed.listen(gExtensionID, &onHVPageViewWillDestroy, nullptr); }

void term() {
  Notifications::pageViewWillBeDestroyed.stopListening(gExtensionID, &onHVPageViewWillDestroy, nullptr);
  // Destroying the trackers unregisters their drawing procedures and listeners, which would
  // otherwise be left with pointers to dead objects.
  gTrackers.clear();
}

}  // namespace MigrationUI
