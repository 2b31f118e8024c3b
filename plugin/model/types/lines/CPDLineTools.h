// What the tools need to draw new lines and to drag lines and their handles.
#pragma once

#include <optional>

#include "host/api/COMMENTS.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/lines/LineKeyPoints.h"

// A drag that made a line: the properties of the new annotation, and its picture meanwhile. The end stays on the page.
// Both raise when the line begins outside.
void PDLineSetUpNewParams(PDPage page, const CFPPoint& start, const CFPPoint& end, CAgg& params);
void PDLineDoLayOutCreationGhost(CLayout& layout, const CommentLineProperties& properties, PDPage page,
                                 const CFPPoint& start, const CFPPoint& end);

// The handles: both ends; with leaders also the ends of the line as it is drawn; with a caption the middle of its
// frame.
struct LineHandles {
  LineKeyPoints points;
  std::optional<HSFixedQuad> caption;

  CFPPoint getCaptionHandle() const { return CFPPoint::fromFixed(FixedQuadCenter(*caption)); }
};
LineHandles PDLineGetKeyPoints(const CPDAnnot& annot);
// The middle of the text; for a line without one, that of the first letter that it gets.
CFPPoint PDLineGetCaptionMiddle(const CPDAnnot& annot);
// Drag the handle that has exactly the point `from` in PDLineGetKeyPoints, and draw the line meanwhile. Ends
// stay on the page.
void PDLineDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to);
void PDLineDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout, const CFPPoint& to);
