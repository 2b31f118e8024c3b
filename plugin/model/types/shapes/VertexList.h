// The points of PolyLine and Polygon, /Vertices, as the property "vertices"; and how tools drag them.
#pragma once

#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/PointLists.h"

CFPPoints readVertices(const CPDAnnotImpl& annot, std::size_t most = SIZE_MAX);
void writeVertices(CPDAnnotImpl& annot, const CFPPoints& vertices);  // tells, and makes a new appearance due
// Moves and stretches the points into a new rectangle. False when nothing changes.
bool fitVertices(CPDAnnotImpl& annot, const CFPRect& rect);

// The vertices as the user sees them, now and after a drag. All that lie at `from` go to `to`: a closed outline stays
// closed.
CFPPoints shownVertices(const CPDAnnot& annot);
CFPPoints verticesAfterDrag(const CPDAnnot& annot, const CFPPoint& from, const CFPPoint& to);

// Writes new vertices as one step that can be undone. `setUp` gives the properties that go with them on that page.
using SetUpVertices = void(const CPDAnnot& annot, CAgg& params, PDPage page, const CFPPoints& vertices);
void moveVertex(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to, SetUpVertices& setUp);
