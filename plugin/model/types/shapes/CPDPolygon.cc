/*
 * Models an area by the ring of its corners, which may be stored with or without the first one
 * repeated at the end. Hit testing and the saved appearance close the ring first, while the ghosts
 * draw just the sides between the points they get. The appearance and the ghosts share one way to
 * lay out the outline, as bumps where there is a cloud and as straight lines otherwise. The tools'
 * functions measure a new outline by its creation ghost and leave the dragging of a corner to the
 * vertex helpers.
 */
#include "plugin/model/types/shapes/CPDPolygon.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/shapes/CloudUtil.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/model/types/shapes/VertexList.h"

namespace {

CFPPoints closed(CFPPoints points) {
  // A, B, C becomes A, B, C, A, while a ring that already ends where it begins, a single point and
  // an empty list stay as they are.
  if (!points.empty() && points.front() != points.back()) points.push_back(points.front());
  return points;
}

void addChain(CLayout& layout, const AppearanceParams& params, const CFPPoints& points) {
  const std::vector<FloatArc> bumps = params.cloudify(points);
  if (!bumps.empty()) return CloudUtil::layOut(layout, bumps);
  addLines(layout, points);
}

void layOutGhost(CLayout& layout, const AppearanceParams& params, const CFPPoints& points) {
  if (points.size() < 2) return;
  params.apply(layout);
  addChain(layout, params, points);
  layout.stroke();
}

// Whether the polygon is filled at the point: wherever the outline runs round it, the middle of a star
// included.
bool isInside(const CFPPoints& ring, const CFPPoint& point) {
  int turns = 0;
  for (std::size_t i = 1; i < ring.size(); ++i) {
    const CFPPoint &a = ring[i - 1], &b = ring[i];
    // An edge counts only when one end lies above the point and the other does not. So a chain
    // that passes through a corner at the point's own height counts once, and a level edge is left
    // out before the division by its height.
    if ((a.v > point.v) == (b.v > point.v)) continue;
    // Edges that cross the point's height at or to the right of it add 1 going up and take away 1
    // going down. In the square (0, 0), (10, 0), (10, 10), (0, 10) the point (5, 5) meets only the
    // right side, which makes 1; for (-5, 5) the left side cancels that.
    if (point.h <= a.h + (point.v - a.v) * (b.h - a.h) / (b.v - a.v)) turns += b.v > a.v ? 1 : -1;
  }
  return turns != 0;
}

}  // namespace

void CPDPolygon::getParams(CPDParamsRequest& request) {
  CPDFilledAnnot::getParams(request);
  request.fill(vertices_K, [this] { return toAgg(readVertices(*this)); });
}

void CPDPolygon::setParams(CAgg& params) {
  CPDFilledAnnot::setParams(params);
  if (const CAgg* vertices = given(params, vertices_K)) writeVertices(*this, toPoints(*vertices));
}

bool CPDPolygon::setRect(CFPRect inner, const CFPRect* outer) {
  return fitVertices(*this, inner) && CPDFilledAnnot::setRect(inner, outer);
}

HSFixed CPDPolygon::hitTest(HSFixedPoint fixedPoint) {
  const CFPPoints ring = closed(readVertices(*this));
  const CFPPoint point = CFPPoint::fromFixed(fixedPoint);
  if (ring.empty()) return INT32_MAX;
  if (getFillColor().space != kColorNone && isInside(ring, point)) return 0;

  // Starts from the first corner, so that a polygon of a single point has a distance too.
  double distance = point.distanceTo(ring[0]);
  CFPRect box{ring[0].v, ring[0].h, ring[0].h, ring[0].v};
  for (std::size_t i = 1; i < ring.size(); ++i) {
    distance = std::min(distance, HFLineToPointDist(ring[i - 1], ring[i], point));
    box.expandToPoint(ring[i]);
  }
  // The border and its bumps reach out as far as the rectangle does.
  const CFPRect margins = box.diff(getRect());
  // With corners from 10 to 90 both ways in a rectangle from 5 to 95 the reach is 5, and a point 7
  // off the outline answers 2.
  const double reach = std::max({margins.left, margins.top, margins.right, margins.bottom});
  return HavrSupport::doubleToFixed(std::max(0.0, distance - reach));
}

HSFixedPoint CPDPolygon::getOwnHeelPoint() {
  const CFPPoints vertices = readVertices(*this, 1);
  return vertices.empty() ? HSFixedPoint() : vertices[0].toFixedPoint();
}

MoxObj CPDPolygon::createAppearance() {
  const AppearanceParams params = getAppearanceParams();
  if (!params.isVisible()) return {};
  CLayout layout;
  params.apply(layout);
  if (const CFPPoints ring = closed(readVertices(*this)); ring.size() > 1) {
    addChain(layout, params, ring);
    // The ring already ends at its first corner, but only closing the path joins the border there
    // instead of leaving two loose ends.
    layout.closePath();
    params.paintArea(layout);
  }
  return inOpacity(createForm(layout), getBlendMode());
}

void CPDPolygon::layOutCreationGhost(CLayout& layout, HSAtom intent, const CFPPoints& points) {
  layOutGhost(layout, getDefaultAppearanceParams(Polygon_K, intent), points);
}

void CPDPolygon::layOutManipulationGhost(CLayout& layout, const CFPPoints& points) {
  layOutGhost(layout, getGhostAppearanceParams(), points);
}

void CPDPolygon::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  CFPPoints vertices = toPoints(getShownParams({vertices_K})[vertices_K]);
  offsetPoints(vertices, dx, dy);
  layOutManipulationGhost(layout, vertices);
}

void PDPolygonInit() {
  gCPDAnnotFactory->addImplFactory(Polygon_K, std::make_unique<CPDAnnotImplFactoryOf<CPDPolygon>>());
}
void PDPolygonTerm() { gCPDAnnotFactory->removeImplFactory(Polygon_K); }

// --- For the tools -----------------------------------------------------------------------------------------

void PDPolygonSetUpNewParams(HSAtom intent, CAgg& params, PDPage page, const CFPPoints& points) {
  const CFPPoints ring = closed(points);
  params[vertices_K] = toAgg(ring);
  CLayout layout;
  // Measured on the closed ring, so that the last side counts, and with the bumps that the
  // intent's default look may bring.
  CPDPolygon::layOutCreationGhost(layout, intent, ring);
  setUpPlace(page, boundsOf(layout), params);
}

void PDPolygonDoLayOutCreationGhost(CLayout& layout, HSAtom intent, const CFPPoints& points) {
  CPDPolygon::layOutCreationGhost(layout, intent, points);
}

namespace {

void setUp(const CPDAnnot& annot, CAgg& params, PDPage page, const CFPPoints& vertices) {
  PDPolygonSetUpNewParams(annot.getIntent(), params, page, vertices);
}

}  // namespace

void PDPolygonDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) {
  moveVertex(annot, pageView, from, to, setUp);
}

void PDPolygonDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout, const CFPPoint& to) {
  CPDPolygon::layOutManipulationGhost(layout, verticesAfterDrag(annot, from, to));
}
