/*
 * Does the geometry for tools that create a line or drag one of its handles. PDLineGetKeyPoints
 * tells where the handles are, and a drag is described by the place of its handle and the place it
 * goes to. LineDrag turns these into the parameters that the line would have. PDLineDoVertexMove
 * writes them to the annotation, while PDLineDoVertexMovementLayout only draws them.
 */
#include "plugin/model/types/lines/CPDLineTools.h"

#include <cmath>

#include "host/api/HavrView.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/model/types/lines/CPDLine.h"
#include "plugin/model/types/shapes/ShapeTools.h"

namespace {

constexpr double kCaptionMargin = 2;  // between the text and the frame that is dragged

void setUpLine(PDPage page, const CFPPoints& line, CAgg& params) {
  params[points_K] = toAgg(line);
  // The start gives the left and bottom and the end the right and top, whichever way the line
  // runs.
  setUpPlace(page, {.bottom = line[0].v, .left = line[0].h, .right = line[1].h, .top = line[1].v}, params);
}

CAgg propertiesOf(const CPDAnnot& annot) {
  // keyPointsOf reads the points and leader values from this same map, so the properties of a
  // caption have to include them. Only the endings are added.
  CAgg params = annot.getParams(LineCaption::properties());
  const CAgg endings = annot.getParams({arrowBegin_K, arrowEnd_K});
  params.combine(endings, false);
  return params;
}

std::optional<LineCaption> captionOf(const CPDAnnot& annot, const CAgg& params, const LineKeyPoints& points) {
  // An annotation that is not on a page yet has no page to ask, and counts as not rotated.
  const int32_t rotation = annot.getPage() < 0 ? 0 : PDModel::pageRotation(annot.getPDPage());
  return LineCaption::of(params, points.start, points.end, rotation);
}

LineHandles handlesOf(const CPDAnnot& annot, const CAgg& params) {
  LineHandles handles{CPDLine::keyPointsOf(params), {}};
  if (const auto caption = captionOf(annot, params, handles.points)) handles.caption = caption->getQuad(kCaptionMargin);
  return handles;
}

// How long leaders have to be to reach that point from their feet: positive to the left of the line.
double leaderLengthTo(const LineKeyPoints& points, const CFPPoint& to) {
  const CFPPoint &a = points.startFoot, &b = points.endFoot;
  // The cross product tells the side and the distance the length. From (0, 0) to (100, 0), a
  // pointer at (50, 20) gives 100 * 20 = 2000 and a length of 20; at (50, -20) the length is -20.
  // Zero counts as the left.
  const double side = (b.h - a.h) * (to.v - a.v) - (b.v - a.v) * (to.h - a.h);
  return std::copysign(HFLineToPointDist(a, b, to), side < 0 ? -1 : 1);
}

void shift(HSFixedQuad& quad, const CFPPoint& from, const CFPPoint& to) {
  for (HSFixedPoint* corner : {&quad.topLeft, &quad.topRight, &quad.bottomLeft, &quad.bottomRight})
    *corner = CFPPoint::fromFixed(*corner).offset(to.h - from.h, to.v - from.v).toFixedPoint();
}

// A line while one of its handles is dragged.
struct LineDrag {
  // Without room for the ends they follow the pointer anywhere.
  LineDrag(const CPDAnnot& annot, const CFPPoint& from, CFPPoint to, const CFPRect* roomForEnds = nullptr);

  CAgg params;  // as they will be
  std::optional<HSFixedQuad> draggedCaption;
};

LineDrag::LineDrag(const CPDAnnot& annot, const CFPPoint& from, CFPPoint to, const CFPRect* roomForEnds)
    : params(propertiesOf(annot)) {
  const LineHandles handles = handlesOf(annot, params);
  const LineKeyPoints& points = handles.points;
  // Handles are told apart by exact comparison, so the caller must pass a place just as
  // PDLineGetKeyPoints gave it. The ends are tried first, then the line on its leaders, then the
  // caption. If none matches, the parameters stay unchanged.
  if (from == points.from || from == points.to) {
    if (roomForEnds) roomForEnds->constrain(to);
    params[points_K] = toAgg(from == points.from ? CFPPoints{to, points.to} : CFPPoints{points.from, to});
  } else if (points.hasLeaders && (from == points.start || from == points.end)) {
    // Pulling at either end of a line on leaders changes their common length; the points that they
    // start from stay.
    params[leaderLength_K] = leaderLengthTo(points, to);
  } else if (handles.caption && from == handles.getCaptionHandle()) {
    draggedCaption = handles.caption;
    shift(*draggedCaption, from, to);
    // The caption exists here, as the handles were made from the same parameters. Its offset is
    // rounded because the line stores whole numbers: 2.6 becomes 3.
    const CFPPoint offset = captionOf(annot, params, points)->getOffset(to);
    params[capOffsetH_K] = int32_t(std::lround(offset.h));
    params[capOffsetV_K] = int32_t(std::lround(offset.v));
  }
}

// A start outside the crop box is an error, while an end outside is drawn back into it. New lines
// and their ghosts both come through here and so agree.
CFPPoint confinedEnd(PDPage page, const CFPPoint& start, CFPPoint end) {
  const CFPRect box = cropBoxOf(page);
  if (!box.contains(start)) raiseHostError(kErrorBadParameter);
  box.constrain(end);
  return end;
}

}  // namespace

void PDLineSetUpNewParams(PDPage page, const CFPPoint& start, const CFPPoint& end, CAgg& params) {
  setUpLine(page, {start, confinedEnd(page, start, end)}, params);
}

void PDLineDoLayOutCreationGhost(CLayout& layout, const CommentLineProperties& properties, PDPage page,
                                 const CFPPoint& start, const CFPPoint& end) {
  CPDLine::layOutCreationGhost(layout, properties, start, confinedEnd(page, start, end));
}

LineHandles PDLineGetKeyPoints(const CPDAnnot& annot) { return handlesOf(annot, propertiesOf(annot)); }

CFPPoint PDLineGetCaptionMiddle(const CPDAnnot& annot) {
  CAgg params = propertiesOf(annot);
  // Answers also for a line without a caption or text, by changing a copy of its parameters. Both
  // changes are needed: the caption has to be on and have something to measure, as the result of
  // captionOf is used at once.
  params[doCaption_K] = true;
  if (CPDAnnotImpl::textOfRuns(params[richContents_K]).isEmpty())
    params[richContents_K] = CAgg::Vector{CAgg::Map{{"text", "x"}}};
  return CFPPoint::fromFixed(FixedQuadCenter(captionOf(annot, params, CPDLine::keyPointsOf(params))->getQuad(0)));
}

void PDLineDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) {
  const PDPage page = HavrView::pageOfPageView(pageView);
  const CFPRect box = cropBoxOf(page);
  const LineDrag drag(annot, from, to, &box);
  CAgg params;
  // Only what a drag can change is written, so text, style and endings are left alone. The points
  // go along even if just the caption was moved, which keeps CPDLine::setParams from fitting the
  // line to a rectangle.
  for (const CLazyAtom* key : {&leaderLength_K, &capOffsetH_K, &capOffsetV_K}) params[*key] = drag.params[*key];
  setUpLine(page, toPoints(drag.params[points_K]), params);
  annot.setParams(params, kUserEdit);
}

void PDLineDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout, const CFPPoint& to) {
  // Passes no room, so the ghost follows the pointer past the edge of the page, whereas the
  // finished move keeps the ends inside. The frame appears only while the caption is dragged.
  const LineDrag drag(annot, from, to);
  CPDLine::layOutManipulationGhost(layout, CPDLine::keyPointsOf(drag.params), CPDLine::endingsOf(drag.params),
                                   drag.draggedCaption ? &*drag.draggedCaption : nullptr);
}
