// Makes a drawing tool one that spans its comment between two points: a rectangle, an oval, a line, a callout.
#pragma once

#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/interaction/tools/AnnotCreators.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/tools/drawing/CHVDrawingTool.h"

// The creator follows the pointer and calls back with two points; this class brings them onto the
// page and hands them to createAnnot() or doGhostLayout(), which a subclass supplies. The
// callbacks hold "this", so a tool must stay at its address for as long as it lives.
template <std::derived_from<CHVDrawingTool> Tool = CHVDrawingTool>
class CHVTwoPointTool : public Tool {
 public:
  ShiftKeyConstraintPolicy getToolShiftKeyConstraintPolicy() override { return policy_; }

  bool doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) override {
    // An existing comment under the pointer gets the click first. False is left for a click beside
    // the page, where nothing is started.
    if (this->shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!isPointOnPage(pageView, x, y)) return false;
    creator_.run(pageView, x, y);
    return true;
  }

  bool adjustCursor(HVPageView pageView, int32_t x, int32_t y) override {
    // While the creator runs, the cursor is left alone, as the creator was given one for the drag.
    if (!creator_.isStopped()) return true;
    if (this->shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
    HavrView::setCursor(HavrView::standardCursor(isPointOnPage(pageView, x, y) ? kCursorCross : kCursorNotHere));
    return true;
  }

  void deactivate() override {
    // The creator is stopped while the tool is still active, before the base class takes its own
    // leave.
    creator_.stop();
    Tool::deactivate();
  }

 protected:
  // Without a cursor of its own the drag shows a cross.
  template <class... Arguments>
  CHVTwoPointTool(ShiftKeyConstraintPolicy policy, HVCursor dragCursor, const Arguments&... ofTool)
      : Tool(ofTool...),
        policy_(policy),
        creator_(dragCursor ? dragCursor : HavrView::standardCursor(kCursorCross), policy,
                 {.create =
                      [this](HVPageView pageView, const CFPPoint& first, const CFPPoint& second) {
                        const PDPage page = HavrView::pageOfPageView(pageView);
                        // The ghost gets its points through the same onPage(), so the preview and
                        // the finished comment span the same area.
                        createAnnot(pageView, onPage(page, first), onPage(page, second));
                      },
                  .layOutGhost =
                      [this](PDPage page, const CFPPoint& first, const CFPPoint& second, CLayout& layout) {
                        doGhostLayout(page, onPage(page, first), onPage(page, second), layout);
                      },
                  .stop = [this] { this->maybePersistThisTool(); }}) {}

  virtual void createAnnot(HVPageView pageView, const CFPPoint& first, const CFPPoint& second) = 0;
  virtual void doGhostLayout(PDPage page, const CFPPoint& first, const CFPPoint& second, CLayout& layout) = 0;

 private:
  // The pixel at the edge of a page can lie a little beyond it.
  static CFPPoint onPage(PDPage page, CFPPoint point) {
    // On a page whose crop box ends at x = 612, a point at 612.4 is moved to 612.
    cropBoxOf(page).constrain(point);
    return point;
  }

  ShiftKeyConstraintPolicy policy_;
  CHVAnnotTool::TwoClickAnnotCreator creator_;
};
