// How far a point is from a segment, for hit tests on lines and ink. The nearest point of the segment
// is written out when asked for.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPPoint.h"

double HFLineToPointDist(const CFPPoint& start, const CFPPoint& end, const CFPPoint& point,
                         CFPPoint* nearest = nullptr);
HSFixed HFLineToPointDistFixed(HSFixedPoint start, HSFixedPoint end, HSFixedPoint point,
                               HSFixedPoint* nearest = nullptr);
// Measures with HFFastFixedHypot, because hits at the ends of lines have always been tested with it.
HSFixed HFFastLineToPointDistFixedEx(HSFixedPoint start, HSFixedPoint end, HSFixedPoint point,
                                     HSFixedPoint* nearest = nullptr);
