// Smooth curves through digitised points: ink strokes are drawn with them.
#pragma once

#include <span>
#include <vector>

#include "plugin/core/geometry/CFPPoint.h"

// Cubic Bezier segments, four control points each, that stay within the tolerance of the points; each
// begins where the one before it ends. The tolerance is compared with squared distances. Neighbouring
// points should differ. None for fewer than two points.
std::vector<CFPPoint> FitCurve(std::span<const CFPPoint> points, double tolerance);
