#include "host/pdf/annotations/PointSets.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <vector>

#include "host/api/PDModel.h"
#include "host/core/Errors.h"

// The points stand in the order of x, so that only the neighbours of a place are looked at.
struct PDPointSetRec {
  std::vector<PDPointData> points;
};

namespace viewer {
namespace {

PDPointSet newPointSet(const PDPointData* points, int32_t count) {
  auto* set = new PDPointSetRec{std::vector<PDPointData>(points, points + count)};
  std::ranges::stable_sort(set->points, {}, &PDPointData::x);
  return set;
}

const PDPointData* nearestPoint(PDPointSet set, const HSFixedPoint* point) {
  const PDPointData* nearest = nullptr;
  double least = std::numeric_limits<double>::infinity();
  // Answers false when the candidate and all behind it are too far away.
  const auto look = [&](const PDPointData& candidate) {
    const double x = double(candidate.x) - point->h, y = double(candidate.y) - point->v;
    if (x * x >= least) return false;
    if (x * x + y * y < least) {
      least = x * x + y * y;
      nearest = &candidate;
    }
    return true;
  };
  const auto middle = std::ranges::lower_bound(set->points, point->h, {}, &PDPointData::x);
  for (auto right = middle; right != set->points.end() && look(*right); ++right) {
  }
  for (auto left = middle; left != set->points.begin() && look(*std::prev(left)); --left) {
  }
  return nearest;
}

void destroyPointSet(PDPointSet set) {
  for (const PDPointData& point : set->points)
    if (point.destroy) shielded([&] { point.destroy(point.clientData); });
  delete set;
}

}  // namespace

void providePointSets() {
  gPDModelHFT->provide<PDModel::newPointSet, &newPointSet>();
  gPDModelHFT->provide<PDModel::nearestPoint, &nearestPoint>();
  gPDModelHFT->provide<PDModel::destroyPointSet, &destroyPointSet>();
}

}  // namespace viewer
