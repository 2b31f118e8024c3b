/*
 * Shifts the measured points sideways to find the drawn line and its leaders, and strokes the
 * leaders.
 */
#include "plugin/model/types/lines/LineKeyPoints.h"

#include <utility>

LineKeyPoints::LineKeyPoints(const CFPPoint& from, const CFPPoint& to, const LineLeaders& leaders)
    : from(from), to(to), hasLeaders(leaders.length != 0 || leaders.extend != 0 || leaders.offset != 0) {
  const double distance = from.distanceTo(to), side = leaders.length < 0 ? -1 : 1;
  // Coinciding points give no direction: nothing is shifted, and no leader is drawn.
  const CFPPoint left = distance > 0 ? CFPPoint{(from.v - to.v) / distance, (to.h - from.h) / distance} : CFPPoint();
  const auto aside = [&left](CFPPoint point, double by) { return point.offset(left.h * by, left.v * by); };
  // Length -20, extend 5 and offset 3 put the foot at -3, the line at -23 and the tip at -28.
  const double foot = side * leaders.offset, line = foot + leaders.length, tip = line + side * leaders.extend;
  start = aside(from, line);
  end = aside(to, line);
  startTip = aside(from, tip);
  endTip = aside(to, tip);
  startFoot = aside(from, foot);
  endFoot = aside(to, foot);
}

void LineKeyPoints::layOutLeaders(CLayout& layout) const {
  for (const auto& [tip, foot] : {std::pair(startTip, startFoot), std::pair(endTip, endFoot)}) {
    if (tip == foot) continue;
    layout.moveto(tip.h, tip.v);
    layout.lineto(foot.h, foot.v);
    layout.stroke();
  }
}
