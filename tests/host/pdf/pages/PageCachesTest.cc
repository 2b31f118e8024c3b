/*
 * Checks two helpers of the model by their effects: a cache of data tied to pages, and a search
 * for the nearest of many points. Cache entries carry a callback that appends a letter to a shared
 * string when they are dropped, so that string shows which entries went and in what order.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <string>
#include <vector>

#include "host/api/PDModel.h"

namespace {

std::string dropped;
char marks[] = "abcdef";

PDPageCacheEntry entry(int mark) {
  return {[](void* data) { dropped += *static_cast<char*>(data); }, &marks[mark]};
}

}  // namespace

TEST(PageCaches, entriesGoWithTheirPageTheirDocumentOrForAnother) {
  constexpr HSFixedRect box{0, 100 * kFixedOne, 100 * kFixedOne, 0};
  const PDDoc document = PDModel::newDocument();
  const PDPage page = PDModel::newPage(document, -1, &box);
  PDModel::releasePage(PDModel::newPage(document, 0, &box));
  const PDPageCache cache = PDModel::newPageCache(2);
  const auto add = [&](int32_t number, int mark) {
    const PDPageCacheEntry added = entry(mark);
    PDModel::addPageCacheEntry(cache, document, number, &added);
  };
  add(0, 0);
  add(1, 1);
  // This lookup makes page 0 the more recently used of the two entries that fit, so adding a third
  // drops b and not a.
  EXPECT_EQ(PDModel::pageCacheEntry(cache, document, 0), &marks[0]);
  add(2, 2);
  EXPECT_EQ(dropped, "b") << "the one that was used least lately";
  PDModel::notifyPageContentsChanged(page);
  EXPECT_EQ(dropped, "ba");
  EXPECT_EQ(PDModel::pageCacheEntry(cache, document, 0), nullptr);
  // A second entry under the same number takes the place of the first, so c goes although there is
  // room for two.
  add(2, 3);
  EXPECT_EQ(dropped, "bac");
  PDModel::releasePage(page);
  PDModel::closeDocument(document);
  EXPECT_EQ(dropped, "bacd");
  PDModel::destroyPageCache(cache);
}

TEST(PointSets, theNearestOfManyIsFound) {
  std::mt19937 random(3);
  const auto coordinate = [&] { return HSFixed(random() % 1000) * kFixedOne; };
  std::vector<PDPointData> points(500);
  for (PDPointData& point : points) point = {coordinate(), coordinate(), nullptr, nullptr};
  const PDPointSet set = PDModel::newPointSet(points.data(), int32_t(points.size()));
  for (int i = 0; i < 200; ++i) {
    const HSFixedPoint at{coordinate(), coordinate()};
    const auto distance = [&](const PDPointData& point) {
      return std::hypot(double(point.x) - at.h, double(point.y) - at.v);
    };
    double least = distance(points[0]);
    for (const PDPointData& point : points) least = std::min(least, distance(point));
    // Distances are compared and not points, as several points may be equally near; both sides
    // come from the same function, so they can be compared exactly.
    EXPECT_EQ(distance(*PDModel::nearestPoint(set, &at)), least);
  }
  PDModel::destroyPointSet(set);
}
