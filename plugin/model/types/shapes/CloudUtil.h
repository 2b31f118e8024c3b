// Cloudy borders: an outline as a chain of round bumps.
//
//   const std::vector<FloatArc> bumps = CloudUtil::cloudifyPolyLine(intensity, lineWidth, corners);
//   if (bumps.empty()) layout.rect(box);
//   CloudUtil::layOut(layout, bumps);
//
// Where there can be no cloud the answer is empty, and the caller draws the plain outline: without intensity, and when
// the bumps were too small and too many.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"

// A bump, drawn clockwise from the circle before it to the one behind it. Angles are in radians. In a corner that
// points inwards it can lie within its neighbours: then its end is the larger angle.
struct FloatArc {
  CFPPoint center;
  double radius = 0, startAngle = 0, endAngle = 0;
};

namespace CloudUtil {

// How many bumps a closed curve of that length gets.
int32_t calculateCloudsPerLength(double intensity, double length, double lineWidth);

// The outline is closed when it ends where it begins. The bumps face outwards, whichever way it runs.
std::vector<FloatArc> cloudifyPolyLine(double intensity, double lineWidth, std::span<const CFPPoint> vertices);

// `measured` says how many bumps there are, `drawn` where they lie.
std::vector<FloatArc> cloudifyEllipse(double intensity, double lineWidth, const CFPRect& measured,
                                      const CFPRect& drawn);

void layOut(CLayout& layout, std::span<const FloatArc> bumps);  // adds the path; it stays open

}  // namespace CloudUtil
