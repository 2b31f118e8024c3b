/*
 * Keeps drawn pictures of the pages on and near the screen and has one page at a time drawn by
 * renderer_. update() picks the first page whose picture is absent, outdated, of another scale or
 * too small; start() gathers its files and sends a request; finished() stores the result and goes
 * on to the next page. drawn_ marks the request under way, and version_ tells whether its page
 * changed meanwhile. Work that has to wait resumes in an idle callback of the main loop.
 */
#include "host/view/page/PagePictures.h"

#include <glib.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/pdf/annotations/RoomForDrawings.h"
#include "host/pdf/objects/Rectangles.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/page/PageFiles.h"
#include "host/view/window/Windows.h"

namespace viewer {
namespace {

// A larger page is drawn in part: what is on the screen, and half as much round it.
constexpr int64_t kLargestWholePage = 12'000'000;  // pixels
constexpr int kLongestSide = 16'000;
constexpr int kKeptNeighbours = 4;                // pages kept before and behind those on the screen
constexpr std::chrono::milliseconds kAtOnce(50);  // for comments that draw themselves, until the window has its turn

bool contains(const HVRect& outer, const HVRect& inner) {
  return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
         outer.bottom >= inner.bottom;
}

// Rectangles that do not overlap give a right below left or a bottom below top, which isMissing()
// takes as empty.
HVRect intersection(const HVRect& a, const HVRect& b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

bool isOutOfReach(const ShownComment& comment) {
  return isAnnotation(comment.annotation) && isSaturated(annotationRectOf(comment.annotation)) &&
         viewHandlerOf(comment.annotation);
}

}  // namespace

PagePictures::PagePictures(PageView& view, ToScreen toScreen, std::function<void(int page)> changed)
    : view_(view), toScreen_(std::move(toScreen)), changed_(std::move(changed)) {}

PagePictures::~PagePictures() {
  // The idle callback holds a bare pointer to this object and must not outlive it.
  if (later_) g_source_remove(later_);
}

const PagePictures::Shown* PagePictures::find(int page) const {
  auto found = entries_.find(page);
  return found == entries_.end() || !found->second.shown.surface ? nullptr : &found->second.shown;
}

void PagePictures::annotationsChanged(int page) {
  for (auto& [number, entry] : entries_)
    if (page < 0 || number == page) entry.hasAnnotations = entry.isDrawn = false;
  // A picture being drawn may still have the old comments; the new version keeps finished() from
  // marking it as drawn.
  if (page < 0 || page == drawn_) ++version_;
}

void PagePictures::contentsChanged(int page) {
  // The layout must already know the new page count here, or pictures of deleted pages would stay.
  std::erase_if(entries_, [this](const auto& entry) { return !view_.layout().has(entry.first); });
  for (auto& [number, entry] : entries_)
    if (page < 0 || number == page) entry.hasContents = entry.hasAnnotations = entry.isDrawn = false;
  if (page < 0 || page == drawn_) ++version_;
}

std::vector<int> PagePictures::wantedPages() const {
  const int first = view_.firstShownPage();
  const int last = view_.lastShownPage();
  std::vector<int> pages;
  if (first < 0) return pages;
  for (int page = first; page <= last; ++page) pages.push_back(page);
  if (last + 1 < view_.layout().count()) pages.push_back(last + 1);
  if (first > 0) pages.push_back(first - 1);
  return pages;
}

// Answers the part of the page that is to be drawn, in its pixels as the view shows it now.
HVRect PagePictures::wantedRegion(int page) const {
  const HVRect rect = view_.pageRect(page);
  const HVRect whole{0, 0, rect.right - rect.left, rect.bottom - rect.top};
  // The product is taken in 64 bits because that of two int sides can overflow. A page of 4000 by
  // 3000 is just still drawn whole; one of 20000 by 100 is not, because of its long side.
  if (int64_t(whole.right) * whole.bottom <= kLargestWholePage && std::max(whole.right, whole.bottom) <= kLongestSide)
    return whole;
  // Moves the view into page pixels: with the page's top at -5000 and a view 1000 high, rows 5000
  // to 6000 show.
  const HVRect shown{-rect.left, -rect.top, view_.width() - rect.left, view_.height() - rect.top};
  return intersection(whole, shown);
}

bool PagePictures::isMissing(int page) const {
  const HVRect region = wantedRegion(page);
  // A large neighbour that lies wholly outside the view has nothing to draw; without this test it
  // would count as missing again and again.
  if (region.left >= region.right || region.top >= region.bottom) return false;
  auto found = entries_.find(page);
  if (found == entries_.end()) return true;
  const Shown& shown = found->second.shown;
  // What long work changes shows once it is done.
  const bool waits = shown.hasComments && HavrViewUserInterface::isAtWork(view_.shownDocument());
  if (!found->second.isDrawn && !waits) return true;
  // Even a picture that is up to date, or may wait, has to match the zoom and cover the wanted
  // part.
  return shown.scale != view_.layout().scale() || !contains(shown.region, region);
}

void PagePictures::update() {
  // Nothing is lost by returning: finished() leads back here, at once or in an idle callback.
  if (drawn_ >= 0) return;
  dropFarPages();
  for (int page : wantedPages())
    if (isMissing(page)) return start(page);
}

// Until all its comments can be drawn, a page shows as it was before, or without them when it is new.
void PagePictures::start(int page) {
  const bool areCommentsKnown = view_.comments().ask(page, kAtOnce);
  Entry& entry = entries_[page];
  if (!areCommentsKnown && entry.shown.surface) return updateLater();
  const bool newContents = !entry.hasContents;
  if (newContents) entry.contents = contentsFile(view_.document(), page);
  if (!entry.contents)
    showInWindow(view_.shownDocument(), "Page " + std::to_string(page + 1) + " is damaged and cannot be shown.", true);
  if (documentOf(view_.document()).part<RoomForDrawings>().isNewlyFull())
    showInWindow(view_.shownDocument(), kSomeAreNotDrawn, true);
  if (std::ranges::any_of(*view_.comments().on(page), &isOutOfReach) &&
      documentOf(view_.document()).part<RoomForDrawings>().isToTellOfReach())
    showInWindow(view_.shownDocument(), kSomeAreOutOfReach, true);
  // Comments that keep their size on the screen have another one on the page at every zoom.
  if (!areCommentsKnown)
    entry.annotations = nullptr;
  else if (!entry.hasAnnotations || entry.shown.scale != view_.layout().scale())
    entry.annotations = annotationsFile(view_, page);
  entry.hasContents = true;
  entry.hasAnnotations = areCommentsKnown;

  PictureRequest request;
  request.scale = view_.layout().scale();
  request.annotations = entry.annotations;
  const HVRect region = wantedRegion(page);
  const Shown& old = entry.shown;
  // Only the comments are drawn anew, over the stored paper, if that has the same scale and covers
  // the wanted part. The region must then be the old one, as the paper was drawn for it.
  if (!newContents && entry.paper && old.scale == request.scale && contains(old.region, region)) {
    request.paper = entry.paper;
    request.region = old.region;
  } else {
    request.contents = entry.contents ? entry.contents : std::make_shared<const std::string>();
    const HVRect rect = view_.pageRect(page);
    const HVRect whole{0, 0, rect.right - rect.left, rect.bottom - rect.top};
    // A view of 1000 by 800 adds 500 at left and right and 400 above and below, cut at the page's
    // edges, so short scrolls stay within the picture.
    const int marginX = region == whole ? 0 : view_.width() / 2;
    const int marginY = region == whole ? 0 : view_.height() / 2;
    request.region = intersection(
        whole, {region.left - marginX, region.top - marginY, region.right + marginX, region.bottom + marginY});
  }
  drawn_ = page;
  renderer_.draw(request, [this, page, version = version_, areCommentsKnown](Picture picture) {
    finished(page, version, areCommentsKnown, std::move(picture));
  });
}

void PagePictures::finished(int page, uint64_t version, bool hasComments, Picture picture) {
  drawn_ = -1;
  if (!picture.isComplete)
    showInWindow(view_.shownDocument(), "Page " + std::to_string(page + 1) + " is too complicated to be shown in full.",
                 true);
  // The entry can be gone by now, through forget() or contentsChanged(); the picture is then
  // dropped.
  if (auto found = entries_.find(page); found != entries_.end()) {
    Entry& entry = found->second;
    entry.paper = picture.paper;
    entry.shown = {toScreen_(picture.whole, entry.shown.surface), picture.scale, picture.region, hasComments};
    // A picture without comments, or overtaken by a change, is shown but leaves the page missing,
    // so that it is drawn again.
    entry.isDrawn = version == version_ && entry.hasAnnotations;
    changed_(page);
  }
  // The neighbours of the pages on the screen wait until those have been painted.
  if (isShownMissing()) return update();
  updateLater();
}

void PagePictures::updateLater() {
  if (later_) return;
  later_ = g_idle_add(
      [](gpointer self) -> gboolean {
        // Cleared first, so that update() can schedule another call; this source ends with its
        // return value.
        static_cast<PagePictures*>(self)->later_ = 0;
        shielded([self] { static_cast<PagePictures*>(self)->update(); });
        return G_SOURCE_REMOVE;
      },
      this);
}

bool PagePictures::isShownMissing() const {
  // Without pages both functions answer -1, and the loop does not run.
  for (int page = std::max(0, view_.firstShownPage()); page <= view_.lastShownPage(); ++page)
    if (isMissing(page)) return true;
  return false;
}

void PagePictures::finish() {
  for (int page = std::max(0, view_.firstShownPage()); page <= view_.lastShownPage(); ++page)
    view_.comments().ask(page);
  update();
  while (drawn_ >= 0 && isShownMissing()) renderer_.finish();
}

void PagePictures::dropFarPages() {
  // With pages 10 and 11 on the screen, entries 6 to 15 stay.
  const int first = view_.firstShownPage() - kKeptNeighbours;
  const int last = view_.lastShownPage() + kKeptNeighbours;
  std::erase_if(entries_, [&](auto& entry) { return entry.first < first || entry.first > last; });
}

}  // namespace viewer
