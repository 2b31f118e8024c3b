/*
 * Reads the words of a page from the host and answers which of them lies nearest to a point.
 * PageWords holds the host's word list, and from it a set of points is made, one for each
 * character with a known place, each leading back to its word. The sets are kept in a page cache,
 * which WordPointsInit() must have made before findNearestWordPoint() is asked about a page.
 */
#include "plugin/review/migration/PageWords.h"

#include <memory>
#include <utility>

#include "plugin/core/HostExceptions.h"

namespace {

PDPageCache gWordPointCache = nullptr;

// One point for each character of each word of a page: the middle of a long word may be farther away than a word in the
// next line.
class CPDWordPointSet {
 public:
  CPDWordPointSet(PDDoc document, int32_t page) {
    const PageWords words(document, page);
    for (int32_t index = 0; index < words.count(); ++index) words_.push_back({index, words.quadsOf(index)});
    std::vector<PDPointData> points;
    // The points keep the addresses of entries of words_, so all words must be in it before this
    // loop, and it must not grow afterwards.
    for (CPDWordPoint& word : words_)
      for (int32_t index = 0, count = PDModel::countWordCharacters(words[word.wordIndex]); index < count; ++index) {
        HSFixedQuad quad;
        if (!PDModel::wordCharacterQuad(words[word.wordIndex], index, &quad)) continue;
        const HSFixedPoint middle = FixedQuadCenter(quad);
        points.push_back({.x = middle.h, .y = middle.v, .clientData = &word});
      }
    set_ = PDModel::newPointSet(points.data(), int32_t(points.size()));
  }
  ~CPDWordPointSet() { PDModel::destroyPointSet(set_); }
  CPDWordPointSet(const CPDWordPointSet&) = delete;
  CPDWordPointSet& operator=(const CPDWordPointSet&) = delete;

  std::optional<CPDWordPoint> nearest(HSFixedPoint point) const {
    const PDPointData* const found = PDModel::nearestPoint(set_, &point);
    return found ? std::optional(*static_cast<const CPDWordPoint*>(found->clientData)) : std::nullopt;
  }

 private:
  std::vector<CPDWordPoint> words_;
  PDPointSet set_;
};

// Good until the cache is next used, or the page changes.
const CPDWordPointSet& pointSetOf(PDDoc document, int32_t page) {
  if (void* const known = PDModel::pageCacheEntry(gWordPointCache, document, page))
    return *static_cast<CPDWordPointSet*>(known);
  // The set is ours until the cache has taken the entry: if adding it raises, it is still deleted.
  // Later the cache deletes it through the function in the entry.
  auto made = std::make_unique<CPDWordPointSet>(document, page);
  const PDPageCacheEntry entry{[](void* set) { delete static_cast<CPDWordPointSet*>(set); }, made.get()};
  PDModel::addPageCacheEntry(gWordPointCache, document, page, &entry);
  return *made.release();
}

}  // namespace

PageWords::PageWords(PDDoc document, int32_t page) : finder_(PDModel::wordFinder(document, 0)), page_(page) {
  PDModel::acquireWordList(finder_, page_);
  while (const PDWord word = PDModel::wordAt(finder_, count())) words_.push_back(word);
}

PageWords::~PageWords() {
  // A host error must not leave a destructor.
  guarded([this] { PDModel::releaseWordList(finder_, page_); });
}

FixedQuadVector PageWords::quadsOf(int32_t index) const {
  const PDWord word = (*this)[index];
  FixedQuadVector quads(std::size_t(PDModel::countWordQuads(word)));
  for (std::size_t i = 0; i < quads.size(); ++i) PDModel::wordQuad(word, int32_t(i), &quads[i]);
  return quads;
}

CFPRect boundsOf(const HSFixedQuad& quad, const CFPMatrix& turn) {
  const CFPPoint first = CFPPoint::fromFixed(quad.topLeft).transform(turn);
  // Starts without any size at one turned corner and grows over the other three, so a quad that
  // stands askew is covered, too.
  CFPRect bounds{.bottom = first.v, .left = first.h, .right = first.h, .top = first.v};
  for (const HSFixedPoint corner : {quad.topRight, quad.bottomLeft, quad.bottomRight})
    bounds.expandToPoint(CFPPoint::fromFixed(corner).transform(turn));
  return bounds;
}

CFPPoint calculateCenter(const FixedQuadVector& quads) {
  CFPPoint center;
  // Each quad counts the same, whatever its size: middles at 100 and 200 give 50 + 100 = 150. The
  // lower limit of 1 avoids a division by zero.
  const double share = 1.0 / double(std::max<std::size_t>(quads.size(), 1));
  for (const HSFixedQuad& quad : quads) {
    const CFPPoint middle = CFPPoint::fromFixed(FixedQuadCenter(quad));
    center.offset(middle.h * share, middle.v * share);
  }
  return center;
}

std::optional<CPDWordPoint> findNearestWordPoint(PDDoc document, int32_t page, HSFixedPoint point) {
  return page < 0 ? std::nullopt : pointSetOf(document, page).nearest(point);
}

void WordPointsInit() {
  constexpr int32_t kPages = 16;
  gWordPointCache = PDModel::newPageCache(kPages);
}

void WordPointsTerm() {
  // The handle is cleared as well, so a second call does nothing.
  if (gWordPointCache) PDModel::destroyPageCache(std::exchange(gWordPointCache, nullptr));
}
