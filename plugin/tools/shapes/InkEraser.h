// Cuts pieces out of pencil strokes. It works on copies: the comments change only when the drag is over.
//
//   InkEraser eraser(inks, reach);
//   for (const InkEraser::Cut& cut : eraser.moveTo(pointer)) show(cut);
//   eraser.apply();
#pragma once

#include <optional>
#include <vector>

#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/PointLists.h"

using InkStrokes = std::vector<CFPPoints>;

// Takes out the segment that ends at that point of that stroke. No stroke is left with fewer than two points.
void removeSegment(InkStrokes& gestures, size_t strokeIndex, size_t pointIndex);

class InkEraser {
 public:
  struct Cut {
    CFPPoint from, to;
    double width;
  };

  // Everything closer than `reach` to the pointer goes.
  InkEraser(const std::vector<CPDAnnot*>& inks, double reach);

  // Also erases along the way from the point before: a quick hand leaves nothing standing.
  std::vector<Cut> moveTo(const CFPPoint& point);
  void apply();  // as one undoable step; a comment with no stroke left is deleted

 private:
  struct segmentDeleteInfo {
    CPDAnnot* annot;
    double width;
    CFPRect reached;  // a pointer outside it touches none of the strokes
    InkStrokes gestures;
    bool changed = false;
  };

  std::optional<Cut> cutOne(segmentDeleteInfo& ink, const CFPPoint& point) const;

  std::vector<segmentDeleteInfo> inks_;
  double reach_;
  std::optional<CFPPoint> last_;
};
