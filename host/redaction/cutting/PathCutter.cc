/*
 * Cuts regions out of painted paths and clips, and writes what is left as path operators in user
 * space. An area is flattened onto the page, the regions near it are narrowed to those that
 * matter, and each subpath is then kept, cut as a line or cut as a polygon. A stroke has its
 * centre line split into stretches, which are painted under a clip that stops the pen's width. The
 * graphics state is held by reference, so matrix and pen are read anew at each call, and work is
 * charged to an effort shared with the caller.
 */
#include "host/redaction/cutting/PathCutter.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "host/core/Refusal.h"

namespace viewer::content {
namespace {

constexpr size_t kPointsOfStep = 16;

// The line needs at least one point. A closed line is also tested along its closing edge; an open
// one tests its last point against itself, which is the sole test for a line of one point.
bool lineMeets(const Polygon& line, bool isClosed, const Region& region, double margin = 0) {
  for (size_t i = 0; i + 1 < line.size(); ++i)
    if (region.stretchOf(line[i], line[i + 1], margin)) return true;
  return region.stretchOf(line.back(), isClosed ? line.front() : line.back(), margin).has_value();
}

// The parts of a line that lie in no region, as parts of its length.
std::vector<std::pair<double, double>> freeParts(Point from, Point to, const SomeRegions& regions) {
  std::vector<std::pair<double, double>> taken, free;
  for (const Region* region : regions)
    if (const auto stretch = region->stretchOf(from, to, kOverreach)) taken.push_back(*stretch);
  // The sweep relies on this order. Taken parts (0.2, 0.5) and (0.4, 0.7) leave (0, 0.2) and (0.7,
  // 1); the maximum below keeps a short part inside a longer one from moving the sweep back.
  std::ranges::sort(taken);
  double reached = 0;
  for (const auto& [begin, end] : taken) {
    if (begin > reached) free.emplace_back(reached, begin);
    reached = std::max(reached, end);
  }
  if (reached < 1) free.emplace_back(reached, 1);
  return free;
}

// Lets the pattern run on across a gap. The sum is doubled because an odd number of dashes swaps
// on and off each round: for [3] the period is 6, so phase 1 at distance 10 becomes 5.
std::string dashText(const Pen& pen, double distance, int decimals) {
  const double period = 2 * std::accumulate(pen.dashes.begin(), pen.dashes.end(), 0.0);
  std::string text = "[";
  for (const double dash : pen.dashes) text += numberText(dash, decimals) + ' ';
  return text + "] " + numberText(period > 0 ? std::fmod(pen.dashPhase + distance, period) : 0, decimals) + " d\n";
}

}  // namespace

PathCutter::PathCutter(Regions& regions, const Box& page, const GraphicsState& state, Effort& effort)
    : regions_(regions), page_(page), state_(state), effort_(effort) {}

// --- Areas ---------------------------------------------------------------------------------------------

std::optional<std::string> PathCutter::filled(const Path& path, FillRule rule) { return cutArea(path, rule, true); }
std::optional<std::string> PathCutter::clipping(const Path& path, FillRule rule) { return cutArea(path, rule, false); }

// Each subpath is cut by itself and keeps its winding. So those that meet no region keep their curves.
std::optional<std::string> PathCutter::cutArea(const Path& path, FillRule rule, bool isFill) {
  SomeRegions met = regions_.near(path.boxUnder(state_.matrix));
  if (met.empty()) return std::nullopt;
  std::vector<Polygon> outlines;
  for (const Subpath& subpath : path.subpaths()) {
    outlines.push_back(subpath.flattened(state_.matrix));
    effort_.spend(1 + outlines.back().size() * (1 + met.size()) / kPointsOfStep);
  }
  // If no outline meets a region, its middle speaks for all of it. Two outlines round it in the
  // same direction give winding 2: painted under the nonzero rule, a hole under even-odd. A clip
  // drops such a region either way.
  std::erase_if(met, [&](const Region* region) {
    int winding = 0;
    for (const Polygon& outline : outlines) {
      if (lineMeets(outline, true, *region)) return false;
      winding += windingOf(outline, region->middle());
    }
    return !isFill || (rule == FillRule::kEvenOdd ? winding % 2 : winding) == 0;
  });
  if (met.empty()) return std::nullopt;
  if (isFill) std::ranges::for_each(met, &Region::noteCovering);
  // Without an inverse, points on the page cannot be taken back to user space, so the whole path
  // goes.
  if (!inverseOf(state_.matrix)) return "";

  std::string rest;
  for (size_t i = 0; i < outlines.size(); ++i) {
    SomeRegions own = met;
    // Only regions that this outline touches or surrounds count here; the others leave its curves
    // untouched.
    std::erase_if(own, [&](const Region* region) {
      return !lineMeets(outlines[i], true, *region) && windingOf(outlines[i], region->middle()) == 0;
    });
    const Subpath& subpath = path.subpaths()[i];
    if (own.empty()) {
      if (!subpath.segments.empty()) rest += subpath.text(decimalsFor(state_.matrix));
    } else if (isFlat(outlines[i])) {  // readers show it as a hairline
      for (const Stretch& stretch : stretchesOf(subpath, own)) rest += stretch.line.text(decimalsFor(state_.matrix));
    } else {
      rest += restOfArea(outlines[i], own, rule);
    }
  }
  return rest;
}

std::string PathCutter::restOfArea(const Polygon& outline, const SomeRegions& regions, FillRule rule) {
  const auto cut = [&] {
    std::string text;
    for (const Polygon& part : outside(outline, regions, rule)) text += textOf(part);
    return text;
  };
  // An outline that crosses itself all the time takes as long as the square of its points, or longer.
  constexpr size_t kHarmless = 1000;
  // The charge grows with the square up to 1000 points: 40 points cost 200, and 1000 or more cost
  // 62600. Longer outlines are cut through `separately`, and no answer from it leads to the
  // refusal.
  const size_t points = std::min(outline.size(), kHarmless);
  effort_.spend(100 + points * points / kPointsOfStep);
  if (outline.size() <= kHarmless) return cut();
  const std::optional<std::string> text = effort_.separately(cut);
  if (!text) refuse("A drawing is too intricate to be cut.");
  return *text;
}

// Needs an invertible matrix and at least one point, so callers check the inverse first.
std::string PathCutter::textOf(const Polygon& onPage) const {
  const Matrix toUser = inverseOf(state_.matrix).value();
  Subpath subpath{toUser * onPage.front(), {}, true};
  for (size_t i = 1; i < onPage.size(); ++i) subpath.segments.push_back({toUser * onPage[i]});
  return subpath.text(decimalsFor(state_.matrix));
}

std::string PathCutter::keptOut(const std::string& operations, const SomeRegions& regions) const {
  if (!inverseOf(state_.matrix)) return "";
  const Quad all = page_.corners();
  std::string clip;
  for (const Polygon& part : outside({all.begin(), all.end()}, regions)) clip += textOf(part);
  // The closing Q ends the clip and also undoes dash settings made within the operations. When no
  // part of the page is free, the operations are dropped altogether.
  return clip.empty() ? "" : "q\n" + clip + "W* n\n" + operations + "\nQ";
}

// --- Lines ---------------------------------------------------------------------------------------------

SomeRegions PathCutter::regionsUnderInk(const Path& path) {
  const Pen& pen = state_.pen;
  const double half = std::abs(pen.width) / 2 * largestScaleOf(state_.matrix);
  // The corner of a square cap lies half the width times the root of 2 from the line's end, and a
  // mitre's tip up to half the width times the limit. Width 2 at scale 1 with limit 10 gives 1.41
  // and 10.
  const double ofCaps = half * std::numbers::sqrt2;
  const double ofCorners = std::max(ofCaps, pen.hasMitres ? half * pen.mitreLimit : 0);
  SomeRegions met = regions_.near(path.boxUnder(state_.matrix).grown(ofCorners));
  if (met.empty()) return met;
  std::vector<Polygon> lines;
  for (const Subpath& subpath : path.subpaths()) {
    lines.push_back(subpath.flattened(state_.matrix));
    effort_.spend(1 + lines.back().size() * (1 + met.size()) / kPointsOfStep);
  }
  // A region under the width of the line is noted as covering. One that only a cap or corner might
  // reach is kept for the clip, but not noted.
  std::erase_if(met, [&](Region* region) {
    bool isReached = false;
    for (size_t i = 0; i < lines.size(); ++i) {
      const Subpath& subpath = path.subpaths()[i];
      if (lineMeets(lines[i], subpath.isClosed, *region, half)) {
        region->noteCovering();
        return false;
      }
      const double reach = subpath.segments.size() > 1 ? ofCorners : ofCaps;
      isReached =
          isReached || std::ranges::any_of(lines[i], [&](Point point) { return region->contains(point, reach); });
    }
    return !isReached;
  });
  return met;
}

std::vector<PathCutter::Stretch> PathCutter::stretchesOf(const Subpath& subpath, const SomeRegions& regions) const {
  const Matrix& matrix = state_.matrix;
  const Polygon line = subpath.flattened(matrix);
  const auto meets = [&](const Region* region) { return lineMeets(line, subpath.isClosed, *region); };
  if (std::ranges::none_of(regions, meets)) return {{subpath, 0}};

  std::vector<Segment> segments = subpath.segments;
  // Stretches are open lines, so the closing edge must become a segment of its own to be cut like
  // the others.
  if (subpath.isClosed && subpath.end() != subpath.start) segments.push_back({subpath.start});
  std::vector<Stretch> stretches;
  bool goesOn = false;  // the last stretch ends where the pen is
  double distance = 0;
  Point pen = subpath.start;
  const auto add = [&](Point from, const Segment& segment, double distanceOfStart) {
    if (!goesOn) stretches.push_back({{from}, distanceOfStart});
    stretches.back().line.segments.push_back(segment);
    goesOn = true;
  };
  for (const Segment& segment : segments) {
    const Polygon points = segment.flattened(pen, largestScaleOf(matrix));
    const Polygon onPage = Subpath{pen, {segment}}.flattened(matrix);
    // A segment that meets no region is added as it is, curve included; its points are still
    // walked below to advance the pen and the distance.
    const bool isWhole =
        std::ranges::none_of(regions, [&](const Region* one) { return lineMeets(onPage, false, *one); });
    if (isWhole) add(pen, segment, distance);
    for (const Point to : points) {
      const Point along = to - pen;
      if (!isWhole) {
        // Fractions found on the page hold in user space too, since the matrix keeps ratios along
        // a line. Lengths are taken in user space, where dashes are measured.
        const auto parts = freeParts(matrix * pen, matrix * to, regions);
        for (const auto& [begin, end] : parts) {
          // A part continues the last stretch only if both touch the pen. On a piece of length 10
          // at distance 20 with 0.3 to 0.6 taken, the second part starts a new stretch at 26.
          goesOn = goesOn && begin == 0;
          add(pen + begin * along, {pen + end * along}, distance + begin * lengthOf(along));
        }
        goesOn = !parts.empty() && parts.back().second == 1;
      }
      distance += lengthOf(along);
      pen = to;
    }
  }
  // The corner at which a closed line begins and ends stays a corner.
  if (subpath.isClosed && goesOn && stretches.size() > 1 && stretches.front().distance == 0 &&
      state_.pen.dashes.empty()) {
    // Joined only without dashes, since the first stretch would otherwise carry on the pattern of
    // the last instead of starting its own.
    std::ranges::copy(stretches.front().line.segments, std::back_inserter(stretches.back().line.segments));
    stretches.erase(stretches.begin());
  }
  return stretches;
}

// The middle of the line is cut. What its width would still paint into a region is clipped.
std::optional<std::string> PathCutter::stroked(const Path& path) {
  const SomeRegions met = regionsUnderInk(path);
  if (met.empty()) return std::nullopt;
  const int decimals = decimalsFor(state_.matrix);
  // Each dashed stretch needs its own phase and so its own S; undashed ones gather into one path
  // under a single S.
  const bool isDashed = !state_.pen.dashes.empty();
  std::string rest;
  for (const Subpath& subpath : path.subpaths())
    for (const auto& [line, distance] : stretchesOf(subpath, met))
      if (!line.segments.empty() || line.isClosed)
        rest += isDashed ? dashText(state_.pen, distance, decimals) + line.text(decimals) + "S\n" : line.text(decimals);
  if (rest.empty()) return rest;
  return keptOut(isDashed ? rest : rest + 'S', met);
}

}  // namespace viewer::content
