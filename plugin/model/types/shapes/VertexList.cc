/*
 * Reads, writes, stretches and drags the vertex list that polylines and polygons share.
 */
#include "plugin/model/types/shapes/VertexList.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"

CFPPoints readVertices(const CPDAnnotImpl& annot, std::size_t most) {
  return readPoints(Mox::entryValue(annot.getDictionary(), Vertices_K), most);
}

void writeVertices(CPDAnnotImpl& annot, const CFPPoints& vertices) {
  annot.setAppearanceDirty();
  // Named, so that it lives until the entry has been put; a temporary would end before that.
  const CPDEntryChange change(annot.getAnnot(), Vertices_K);
  Mox::putEntry(annot.getDictionary(), Vertices_K, newPointArray(PDModel::objectStore(annot.getDoc()), vertices));
}

bool fitVertices(CPDAnnotImpl& annot, const CFPRect& rect) {
  const CFPRect old = annot.getRect(), wanted = CFPRect(rect).normalize();
  if (wanted == old) return false;
  CFPPoints vertices = readVertices(annot);
  fitPoints(vertices, old, wanted);
  // Without vertices no array is written, but the answer is still true, so that the caller goes on
  // to set the rectangle.
  if (!vertices.empty()) writeVertices(annot, vertices);
  return true;
}

CFPPoints shownVertices(const CPDAnnot& annot) { return toPoints(annot.getParam(vertices_K)); }

CFPPoints verticesAfterDrag(const CPDAnnot& annot, const CFPPoint& from, const CFPPoint& to) {
  CFPPoints vertices = shownVertices(annot);
  // Replaces each vertex equal to the old point, so that a closed ring stays closed: dragging A to
  // D turns A, B, C, A into D, B, C, D.
  std::ranges::replace(vertices, from, to);
  return vertices;
}

void moveVertex(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to, SetUpVertices& setUp) {
  CAgg params;
  setUp(annot, params, HavrView::pageOfPageView(pageView), verticesAfterDrag(annot, from, to));
  annot.setParams(params, kUserEdit);
}
