// What the Line tool and the Arrow tool share: drawing a line, and editing the caption of one in its place.
#pragma once

#include "plugin/tools/drawing/CAnnotTextEditMgr.h"
#include "plugin/tools/drawing/CHVTwoPointTool.h"

class CHVLineToolBase : public CHVTwoPointTool<>, public CHVTextEditingTool {
 public:
  bool isStickyDefault() const override { return true; }

  // Opens the caption for editing, unless it may not be changed. Escape drops what is typed there.
  void awaken(HVPageView pageView, CPDAnnot& annot, int32_t x, int32_t y);

 protected:
  explicit CHVLineToolBase(HSAtom toolType) : CHVTwoPointTool(ShiftConstrain45, nullptr, toolType, Line_K) {}

 private:
  void createAnnot(HVPageView pageView, const CFPPoint& start, const CFPPoint& end) override;
  void doGhostLayout(PDPage page, const CFPPoint& start, const CFPPoint& end, CLayout& layout) override;
};
