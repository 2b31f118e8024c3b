/*
 * Erases parts of pencil strokes segment by segment while the pointer is dragged. The constructor
 * copies the strokes of each comment, moveTo cuts these copies and returns the pieces it took out,
 * and apply writes back the strokes that changed. The last pointer position is kept between calls,
 * so one eraser serves one drag.
 */
#include "plugin/tools/shapes/InkEraser.h"

#include <algorithm>
#include <cmath>

#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/model/CPDAnnotFactory.h"

// The index must lie between 1 and the last point. Cutting A B C D at 2 leaves A B and C D, with
// the tail placed before the head; cutting at 1 leaves only B C D, since a lone A is no stroke.
void removeSegment(InkStrokes& gestures, size_t strokeIndex, size_t pointIndex) {
  const auto stroke = gestures.begin() + ptrdiff_t(strokeIndex);
  CFPPoints tail(stroke->begin() + ptrdiff_t(pointIndex), stroke->end());
  stroke->resize(pointIndex);
  const auto next = stroke->size() < 2 ? gestures.erase(stroke) : stroke;
  if (tail.size() >= 2) gestures.insert(next, std::move(tail));
}

InkEraser::InkEraser(const std::vector<CPDAnnot*>& inks, double reach) : reach_(reach) {
  for (CPDAnnot* ink : inks) {
    CAgg params = ink->getParams({width_K, rect_K, gestures_K});
    InkStrokes gestures;
    for (const CAgg& stroke : params[gestures_K].toVector()) gestures.push_back(toPoints(stroke));
    inks_.push_back(
        {ink, params[width_K].todouble(), params[rect_K].toCFPRect().outset(reach, reach), std::move(gestures)});
  }
}

std::vector<InkEraser::Cut> InkEraser::moveTo(const CFPPoint& point) {
  const CFPPoint from = last_.value_or(point);
  last_ = point;
  // Steps are no longer than the reach, which must be above zero: 12 units at a reach of 5 make
  // three steps of 4. The first call has no way behind it and tests just the point itself.
  const int steps = std::max(1, int(std::ceil(from.distanceTo(point) / reach_)));
  std::vector<Cut> cuts;
  for (int step = 1; step <= steps; ++step) {
    const double part = double(step) / steps;
    const CFPPoint on{std::lerp(from.h, point.h, part), std::lerp(from.v, point.v, part)};
    for (segmentDeleteInfo& ink : inks_)
      while (const std::optional<Cut> cut = cutOne(ink, on)) cuts.push_back(*cut);
  }
  return cuts;
}

std::optional<InkEraser::Cut> InkEraser::cutOne(segmentDeleteInfo& ink, const CFPPoint& point) const {
  if (!ink.reached.contains(point)) return {};
  for (size_t stroke = 0; stroke < ink.gestures.size(); ++stroke) {
    const CFPPoints& points = ink.gestures[stroke];
    for (size_t i = 1; i < points.size(); ++i) {
      // Distance is measured to the middle of the line, hence half the width on top: with reach 5
      // and width 2, anything nearer than 6 goes.
      if (HFLineToPointDist(points[i - 1], points[i], point) >= reach_ + ink.width / 2) continue;
      // Copied first, because removeSegment changes the list that points refers to.
      const Cut cut{points[i - 1], points[i], ink.width};
      removeSegment(ink.gestures, stroke, i);
      ink.changed = true;
      return cut;
    }
  }
  return {};
}

void InkEraser::apply() {
  std::erase_if(inks_, [](const segmentDeleteInfo& ink) { return !ink.changed; });
  if (inks_.empty()) return;
  const PDDoc document = inks_.front().annot->getDoc();
  // Spans the edits and the deletion alike, and takes its document from the first comment, so all
  // comments must belong to the same one.
  const CPDUndoableBlock block(document);
  std::vector<CPDAnnot*> emptied;
  for (const segmentDeleteInfo& ink : inks_) {
    CAgg::Vector gestures;
    for (const CFPPoints& stroke : ink.gestures) gestures.push_back(toAgg(stroke));
    if (gestures.empty())
      emptied.push_back(ink.annot);
    else
      ink.annot->setParam(gestures_K, std::move(gestures), kUserEdit);
  }
  if (!emptied.empty()) gCPDAnnotFactory->destroy(emptied, true);
  inks_.clear();
}
