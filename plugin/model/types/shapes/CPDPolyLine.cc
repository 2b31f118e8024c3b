/*
 * Keeps the points of an open chain in the annotation's dictionary and works out its picture, hit
 * distance and drags from them. The vertex helpers read and write the points, while layOutChain of
 * the base class lays out both the saved appearance and the ghosts, each with its own look and
 * endings. For the tools, free functions measure a chain and put its points, rectangle and
 * rotation into the properties. The factory can make the class between init and term.
 */
#include "plugin/model/types/shapes/CPDPolyLine.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/model/types/shapes/VertexList.h"

void CPDPolyLine::getParams(CPDParamsRequest& request) {
  CPDLineBase::getParams(request);
  request.fill(vertices_K, [this] { return toAgg(readVertices(*this)); });
}

void CPDPolyLine::setParams(CAgg& params) {
  CPDLineBase::setParams(params);
  // Written last, so that the vertices stand as given whatever the base class has done with the
  // other properties.
  if (const CAgg* vertices = given(params, vertices_K)) writeVertices(*this, toPoints(*vertices));
}

bool CPDPolyLine::setRect(CFPRect inner, const CFPRect* outer) {
  // The vertices must be fitted first, because fitVertices measures against the old rectangle,
  // which the base class then replaces. When the rectangle is the same already, it answers false
  // and the base class is not called.
  return fitVertices(*this, inner) && CPDLineBase::setRect(inner, outer);
}

HSFixed CPDPolyLine::hitTest(HSFixedPoint fixedPoint) {
  const CFPPoints vertices = readVertices(*this);
  // With fewer than two vertices the loop does not run and this largest distance stays, so that
  // the chain counts as far away.
  double distance = HavrSupport::fixedToDouble(INT32_MAX);
  for (std::size_t i = 1; i < vertices.size(); ++i)
    distance = std::min(distance, HFLineToPointDist(vertices[i - 1], vertices[i], CFPPoint::fromFixed(fixedPoint)));
  // Half the border lies on each side of the line: with a width of 4, a point 5 off the middle
  // answers 3, and one 1 off answers 0.
  return std::max(0, HFFixedDifference(HavrSupport::doubleToFixed(distance), getBorder().width / 2));
}

HSFixedPoint CPDPolyLine::getOwnHeelPoint() {
  const CFPPoints vertices = readVertices(*this, 1);
  return vertices.empty() ? HSFixedPoint() : vertices[0].toFixedPoint();
}

MoxObj CPDPolyLine::createAppearance() {
  const AppearanceParams params = getAppearanceParams();
  if (params.stroke.space == kColorNone) return {};
  CLayout layout;
  params.apply(layout);
  layOutChain(layout, readVertices(*this), params.endings);
  return inOpacity(createForm(layout), getBlendMode());
}

void CPDPolyLine::layOutCreationGhost(CLayout& layout, const CFPPoints& points) {
  if (points.size() < 2) return;
  const AppearanceParams params = getDefaultAppearanceParams(PolyLine_K, PolyLine_K);
  params.apply(layout);
  layOutChain(layout, points, {.begin = params.endings.begin});
}

void CPDPolyLine::layOutManipulationGhost(CLayout& layout, const CFPPoints& points, const LineEndings& endings) {
  AppearanceParams params = getGhostAppearanceParams();
  params.fill = params.stroke;  // of arrow heads
  params.apply(layout);
  layOutChain(layout, points, endings);
}

void CPDPolyLine::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  const CAgg params = getShownParams({arrowBegin_K, arrowEnd_K, vertices_K});
  CFPPoints vertices = toPoints(params[vertices_K]);
  offsetPoints(vertices, dx, dy);
  layOutManipulationGhost(layout, vertices, endingsOf(params));
}

void PDPolyLineInit() {
  gCPDAnnotFactory->addImplFactory(PolyLine_K, std::make_unique<CPDAnnotImplFactoryOf<CPDPolyLine>>());
}
void PDPolyLineTerm() { gCPDAnnotFactory->removeImplFactory(PolyLine_K); }

// --- For the tools -----------------------------------------------------------------------------------------

void PDPolyLineSetUpNewParams(CAgg& params, PDPage page, const CFPPoints& points) {
  params[vertices_K] = toAgg(points);
  CLayout layout;
  const AppearanceParams look = getDefaultAppearanceParams(PolyLine_K, PolyLine_K);
  look.apply(layout);
  // Laid out only to be measured. Both endings take part, unlike in the creation ghost, which
  // leaves the last one out.
  CPDLineBase::layOutChain(layout, points, look.endings);
  setUpPlace(page, boundsOf(layout), params);
}

void PDPolyLineDoLayOutCreationGhost(CLayout& layout, const CFPPoints& points) {
  CPDPolyLine::layOutCreationGhost(layout, points);
}

namespace {

void setUp(const CPDAnnot&, CAgg& params, PDPage page, const CFPPoints& vertices) {
  PDPolyLineSetUpNewParams(params, page, vertices);
}

}  // namespace

void PDPolyLineDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) {
  moveVertex(annot, pageView, from, to, setUp);
}

void PDPolyLineDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                                      const CFPPoint& to) {
  const CAgg endings = annot.getParams({arrowBegin_K, arrowEnd_K});
  CPDPolyLine::layOutManipulationGhost(layout, verticesAfterDrag(annot, from, to), CPDLineBase::endingsOf(endings));
}
