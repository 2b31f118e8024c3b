// Points as annotations keep them, in arrays of numbers (/Vertices, /L, a stroke of /InkList), as properties, and drawn
// as a path.
#pragma once

#include <span>
#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/values/CAgg.h"

using CFPPoints = std::vector<CFPPoint>;

// Reads as many whole pairs of numbers as the array begins with, and at most that many; none when it is no array.
CFPPoints readPoints(MoxObj array, std::size_t most = SIZE_MAX);
MoxObj newPointArray(MoxDoc document, std::span<const CFPPoint> points);

// Properties hold a vector of fixed-point points.
CFPPoints toPoints(const CAgg& value);
CAgg toAgg(std::span<const CFPPoint> points);

CFPPoints withoutRepeated(CFPPoints points);  // each differs from the one before

// Adds the straight lines through them to a layout; the path stays open. Its corners are round: pointed ones reach so
// far out that the box of the form would cut them off.
void addLines(CLayout& layout, std::span<const CFPPoint> points);
inline constexpr int32_t kRoundJoin = 1;

void offsetPoints(std::span<CFPPoint> points, double dh, double dv);
// Moves and stretches the points as the rectangle round them becomes another one. A side without length does not
// stretch.
void fitPoints(std::span<CFPPoint> points, const CFPRect& from, const CFPRect& to);
