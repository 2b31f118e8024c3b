// Where a line runs when leaders hold it off the points that it measures.
//
//     startTip  |                  |  endTip      the leaders go on for `extend` ...
//        start  |------------------|  end         ... beyond the line as it is drawn,
//               |                  |              `length` before it,
//    startFoot  |                  |  endFoot
//                                                 and leave `offset` free
//         from  .                  .  to          at the points of /L.
//
// With a positive length all this lies to the left of the way from `from` to `to`, with a negative one to the right.
#pragma once

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/CFPPoint.h"

struct LineLeaders {
  double length = 0, extend = 0, offset = 0;  // /LL, /LLE, /LLO
};

struct LineKeyPoints {
  LineKeyPoints(const CFPPoint& from, const CFPPoint& to, const LineLeaders& leaders);

  void layOutLeaders(CLayout& layout) const;

  CFPPoint from, to, start, end, startTip, endTip, startFoot, endFoot;
  bool hasLeaders = false;
};
