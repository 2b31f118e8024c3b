// How far a point is from a quadrilateral; 0 in it and on its edges. For hit tests.
#pragma once

#include "host/api/HostTypes.h"

HSFixed DistanceToQuad(const HSFixedQuad& quad, HSFixedPoint point);
