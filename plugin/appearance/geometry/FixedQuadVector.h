// The quadrilaterals that a text markup covers, brought into reading order and joined to lines.
//
// The host gives one for each word. For unrotated text the top edge runs from topLeft to topRight.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"

using FixedQuadVector = std::vector<HSFixedQuad>;

// Text at any angle: sorts by angle, then line by line, then along the line. FixedQuadVectorGlom does that too, and
// then joins the neighbours on a line unless the gap between them is too wide.
struct GlomTolerance {  // in heights of a line
  double widestGap = 0.75;
  double level = 3.0 / 64;  // how far tops and bottoms may differ
};
void FixedQuadVectorSort(FixedQuadVector& quads);
void FixedQuadVectorGlom(FixedQuadVector& quads, const GlomTolerance& tolerance = {});

// Text on a page that is turned by 0, 90, 180 or 270 degrees. Joins over gaps narrower than the line
// is high; quads that touch or overlap stay apart.
void FixedQuadVectorXYSort(FixedQuadVector& quads, int rotation);
void FixedQuadVectorGlomQuads(FixedQuadVector& quads, int rotation);

HSFixedPoint FixedQuadCenter(const HSFixedQuad& quad);
void HSFixedQuadQuickNormalize(HSFixedQuad& quad);  // left before right, then top above bottom
// Exact for rectangles at any angle; the edges belong to the quad.
bool HFFixedPointInQuad(const HSFixedQuad& quad, HSFixedPoint point);
