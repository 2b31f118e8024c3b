/*
 * Holds the scroll position, zoom and current page of one document view and converts page
 * coordinates into those of the view. Changes of size, zoom, fit or pages go through layOut(),
 * which works out zoom_ and places the pages; the scroll position is then clamped with
 * keepScrollInside(). Plain scrolling goes through moveTo(), which reports only real movement.
 * Document changes arrive through the observer functions, which renew shapes, comments and
 * references as needed. A registry by serial number lets handles find their view.
 */
#include "host/view/page/PageView.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/InterfaceState.h"
#include "host/core/cabinets/Preferences.h"
#include "host/pdf/Notifications.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

// Must stay in ascending order, because zoomBySteps() does a binary search in it.
constexpr double kZoomSteps[] = {0.1, 0.125, 0.25, 0.33, 0.5, 0.67, 0.75, 0.9, 1, 1.1, 1.25,
                                 1.5, 1.75,  2,    2.5,  3,   4,    5,    6,   8, 12,  16};
constexpr double kPointsPerInch = 72;
constexpr int32_t kPageViewMoved = 0x01;
constexpr int32_t kPicturesChangedSize = 0x02 | 0x08;

std::map<uint32_t, PageView*>& pageViews() {
  // The map is never destroyed, so a view that closes during program exit can still take itself
  // out.
  static auto& all = *new std::map<uint32_t, PageView*>;
  return all;
}

uint32_t nextSerial() {
  static uint32_t serial = 0;
  // Counting starts at 1 and a number comes back only after 32 bits are used up, so an old handle
  // does not find a newer view.
  return ++serial;
}

bool isSame(const PageShape& a, const PageShape& b) {
  return std::tie(a.left, a.bottom, a.right, a.top, a.rotation) ==
         std::tie(b.left, b.bottom, b.right, b.top, b.rotation);
}

}  // namespace

PageShape shapeOf(const QPDFObjectHandle& page) {
  const HSFixedRect media = mediaBoxOf(page);
  const HSFixedRect crop = cropBoxOf(page);
  PageShape shape;
  const double left = toDouble(std::max(crop.left, media.left));
  const double right = toDouble(std::min(crop.right, media.right));
  const double bottom = toDouble(std::max(crop.bottom, media.bottom));
  const double top = toDouble(std::min(crop.top, media.top));
  // Without a common area of both boxes the default of 612 by 792 stays. A crop box from -10 to
  // 700 in a media box from 0 to 612 gives 0 to 612.
  if (left < right && bottom < top) {
    shape.left = left;
    shape.right = right;
    shape.bottom = bottom;
    shape.top = top;
  }
  shape.rotation = rotationOf(page);
  return shape;
}

double screenScale() { return screenResolution() / kPointsPerInch; }

PageView::PageView(HVDoc shownDocument, PDDoc document)
    : serial_(nextSerial()), shownDocument_(shownDocument), document_(document) {
  pageViews().emplace(serial_, this);
  addPageObserver(*this);
  readShapes();
  layOut();
  currentPage_ = layout_.count() ? 0 : -1;
}

PageView::~PageView() {
  releaseReferences();
  removePageObserver(*this);
  pageViews().erase(serial_);
}

void PageView::readShapes() {
  PageList& pages = documentOf(document_).part<PageList>();
  std::vector<PageShape> shapes;
  const int32_t count = pages.count();
  shapes.reserve(size_t(count));
  for (int32_t page = 0; page < count; ++page) shapes.push_back(shapeOf(pages.at(page)));
  layout_.setPages(std::move(shapes));
}

void PageView::releaseReferences() {
  for (const auto& [number, page] : std::exchange(references_, {})) releasePage(page);
}

PDPage PageView::currentPageReference() {
  const int page = currentPage();
  if (page < 0) return {};
  PDPage& reference = references_[page];
  if (!reference) {
    PageList& pages = documentOf(document_).part<PageList>();
    reference = pages.acquire(pages.at(page));
  }
  return reference;
}

double PageView::fittingZoom() const {
  double zoom = zoom_;
  // A view 840 wide leaves 816 pixels for a page of 612 points, a scale of 1.333; at 96 dots per
  // inch that is zoom 1.
  if (layout_.count() && fit_ == ZoomFit::kWidth) zoom = layout_.scaleForWidth(width_) / screenScale();
  // The current page is clamped because pagesChanged() lays out before it corrects currentPage_.
  if (layout_.count() && fit_ == ZoomFit::kPage)
    zoom = layout_.scaleForPage(std::clamp(currentPage_, 0, layout_.count() - 1), width_, height_) / screenScale();
  return std::clamp(zoom, kSmallestZoom, kLargestZoom);
}

void PageView::layOut() {
  zoom_ = fittingZoom();
  layout_.place(zoom_ * screenScale(), width_);
}

bool PageView::isTooWideAt(int height) const {
  if (fit_ != ZoomFit::kPage || !layout_.count()) return largestScrollX() > 0;
  PageLayout there = layout_;
  there.place(there.scaleForPage(std::clamp(currentPage_, 0, there.count() - 1), width_, height), width_);
  return there.width() > width_;
}

void PageView::resize(int width, int height) {
  if (width == width_ && height == height_) return;
  // The text at the top of the view stays there.
  const int page = layout_.pageAt(scrollY_);
  // Measured in points and in the old layout: scrolled to 412 with the page's top at 12 and scale
  // 1, this is 400; at scale 2 the view then starts at 812.
  const double into = page < 0 ? 0 : (scrollY_ - layout_.pageRect(page).top) / layout_.scale();
  width_ = std::max(1, width);
  height_ = std::max(1, height);
  layOut();
  scrollY_ = page < 0 ? 0 : layout_.pageRect(page).top + int(std::lround(into * layout_.scale()));
  keepScrollInside();
  if (screen_) screen_->laidOut();
  tellShownPages();
}

void PageView::setZoom(double zoom, std::optional<DevicePoint> anchor) {
  // Fitting ends even if the zoom is already right, so that a later resize keeps it.
  fit_ = ZoomFit::kNone;
  interfaceChanged();
  zoom = std::clamp(zoom, kSmallestZoom, kLargestZoom);
  if (zoom == zoom_) return;
  const auto [x, y] = anchor.value_or(DevicePoint{width_ / 2, height_ / 2});
  const int page = layout_.pageAt(scrollY_ + y);
  const double oldScale = layout_.scale();
  const HVRect before = page < 0 ? HVRect{} : layout_.pageRect(page);
  zoom_ = zoom;
  layOut();
  if (page >= 0) {
    // Only the distance within the page is scaled, since margins keep their pixels. Scrolled to
    // 388 with the anchor at 100, the point lies 476 below a top of 12; twice the scale makes that
    // 952, and the view starts at 964 - 100 = 864.
    const double factor = layout_.scale() / oldScale;
    const HVRect after = layout_.pageRect(page);
    scrollX_ = after.left + int(std::lround((scrollX_ + x - before.left) * factor)) - x;
    scrollY_ = after.top + int(std::lround((scrollY_ + y - before.top) * factor)) - y;
  }
  keepScrollInside();
  updateCurrentPage();
  if (screen_) screen_->laidOut();
  notify(Notifications::pageViewDidChange, handle(), kPicturesChangedSize);
  tellShownPages();
}

void PageView::setFit(ZoomFit fit) {
  fit_ = fit;
  layOut();
  keepScrollInside();
  if (screen_) screen_->laidOut();
  notify(Notifications::pageViewDidChange, handle(), kPicturesChangedSize);
  // layOut() has just fitted zoom_ to this page, so goToPage() finds nothing to refit and does not
  // call back here.
  goToPage(currentPage_);
}

void PageView::zoomBySteps(int steps, std::optional<DevicePoint> anchor) {
  double zoom = zoom_;
  for (; steps > 0; --steps) {
    // The one percent keeps a fitted zoom such as 0.995 from wasting a step on 1: it goes to 1.1.
    // Past the last step the zoom stays.
    const auto* next = std::upper_bound(std::begin(kZoomSteps), std::end(kZoomSteps), zoom * 1.01);
    if (next != std::end(kZoomSteps)) zoom = *next;
  }
  for (; steps < 0; ++steps) {
    const auto* next = std::lower_bound(std::begin(kZoomSteps), std::end(kZoomSteps), zoom * 0.99);
    if (next != std::begin(kZoomSteps)) zoom = next[-1];
  }
  setZoom(zoom, anchor);
}

void PageView::keepScrollInside() {
  scrollX_ = std::clamp(scrollX_, 0, largestScrollX());
  scrollY_ = std::clamp(scrollY_, 0, largestScrollY());
}

void PageView::moveTo(int x, int y) {
  x = std::clamp(x, 0, largestScrollX());
  y = std::clamp(y, 0, largestScrollY());
  // Taken after the clamp, so pushing against an edge reports nothing. The signs are those of the
  // contents: scrolling from 100 to 130 gives -30.
  const int dx = scrollX_ - x;
  const int dy = scrollY_ - y;
  if (!dx && !dy) return;
  scrollX_ = x;
  scrollY_ = y;
  if (screen_) screen_->scrolled(dx, dy);
  notify(Notifications::pageViewDidChange, handle(), kPageViewMoved);
  tellShownPages();
}

void PageView::scrollTo(int x, int y) {
  moveTo(x, y);
  // moveTo() leaves the current page alone, because goToPage() and showRect() set it themselves.
  updateCurrentPage();
}

void PageView::goToPage(int page) {
  if (!layout_.count()) return;
  page = std::clamp(page, 0, layout_.count() - 1);
  setCurrentPage(page);  // also where the sheet ends before the page reaches the top
  if (fit_ == ZoomFit::kPage && fittingZoom() != zoom_) return setFit(fit_);  // it has another size
  const HVRect place = layout_.pageRect(page);
  const bool isCut = place.left < scrollX_ || place.right > scrollX_ + width_;
  const bool fits = place.right - place.left <= width_;
  // A page that is cut off but could fit is centred; a wider one keeps its horizontal position.
  moveTo(isCut && fits ? (layout_.width() - width_) / 2 : scrollX_, place.top - PageLayout::kMargin);
  if (screen_) screen_->scrolled(0, 0);
}

void PageView::showRect(int page, const HVRect& rectangle) {
  if (page < 0 || page >= layout_.count()) return;
  // The rectangle is relative to the view. One too large shows from its start, less a margin;
  // others are centred: 1000 to 1100 in a view of 800 shifts by 1000 - 350 = 650 and lands at 350
  // to 450.
  const auto shift = [](int from, int to, int size) {
    if (from >= 0 && to <= size) return 0;
    return to - from >= size ? from - PageLayout::kMargin : from - (size - (to - from)) / 2;
  };
  moveTo(scrollX_ + shift(rectangle.left, rectangle.right, width_),
         scrollY_ + shift(rectangle.top, rectangle.bottom, height_));
  setCurrentPage(page);
}

void PageView::followCaret(const HVRect& caret) {
  constexpr int kRoom = 24;  // pixels that show beyond it
  const auto way = [](int begin, int end, int length) {
    return begin < 0 ? begin - kRoom : end > length ? end - length + kRoom : 0;
  };
  const int dx = way(caret.left, caret.right, width_), dy = way(caret.top, caret.bottom, height_);
  if (dx || dy) scrollTo(scrollX_ + dx, scrollY_ + dy);
}

void PageView::setCurrentPage(int page) {
  if (page == currentPage_) return;
  currentPage_ = page;
  interfaceChanged();
}

void PageView::updateCurrentPage() { setCurrentPage(layout_.pageAt(scrollY_ + height_ / 3)); }

// The half margins undo the rounding in PageLayout::pageAt(), so that a gap alone does not count
// as its page. Page 0 from 12 to 804 is first until scrollY_ reaches 804; page 1 at 816 is last
// once the bottom row is 816.
int PageView::firstShownPage() const { return layout_.pageAt(scrollY_ + PageLayout::kMargin / 2); }
int PageView::lastShownPage() const { return layout_.pageAt(scrollY_ + height_ - 1 - PageLayout::kMargin / 2); }

void PageView::tellShownPages() {
  const int first = firstShownPage();
  const int last = lastShownPage();
  if (first == toldFirst_ && last == toldLast_) return;
  toldFirst_ = first;
  toldLast_ = last;
  notify(Notifications::shownPagesDidChange, handle(), first);
}

int PageView::setConversionPage(int page) {
  const int before = currentPage();
  if (page < -1 || page >= layout_.count()) raise(kErrorBadParameter, "no such page");
  // The current page is stored as -1, so conversions go on following it as the view scrolls.
  conversionPage_ = page == currentPage_ ? -1 : page;
  return before;
}

HVRect PageView::pageRect(int page) const {
  HVRect rect = layout_.pageRect(page);
  rect.left -= scrollX_;
  rect.right -= scrollX_;
  rect.top -= scrollY_;
  rect.bottom -= scrollY_;
  return rect;
}

cairo_matrix_t PageView::toDevice(int page) const {
  cairo_matrix_t matrix = pageMatrix(layout_.shape(page), layout_.scale());
  const HVRect rect = pageRect(page);
  matrix.x0 += rect.left;
  matrix.y0 += rect.top;
  return matrix;
}

cairo_matrix_t PageView::toDevice(int page, uint32_t flags, const HSFixedRect& rect) const {
  const cairo_matrix_t ofPage = toDevice(page);
  if (!(flags & (kAnnotNoZoom | kAnnotNoRotate))) return ofPage;
  PageShape shape = layout_.shape(page);
  if (flags & kAnnotNoRotate) shape.rotation = 0;
  cairo_matrix_t own = pageMatrix(shape, scaleFor(flags));
  double x = toDouble(rect.left), y = toDouble(rect.top), ownX = x, ownY = y;
  cairo_matrix_transform_point(&ofPage, &x, &y);
  cairo_matrix_transform_point(&own, &ownX, &ownY);
  // Moves the annotation's matrix so that its top left corner falls where the page puts it: if the
  // page gives (300, 200) and own gives (150, 100), the shift is (150, 100).
  own.x0 += x - ownX;
  own.y0 += y - ownY;
  return own;
}

double PageView::scaleFor(uint32_t flags) const {
  const bool keepsSize = flags & kAnnotNoZoom && !preferenceOr("HVGeneral", "ScaleToFitComments", false);
  // At 96 dots per inch, 20 points stay about 27 pixels at zoom 2 instead of growing to 53, unless
  // the preference is set.
  return keepsSize ? screenScale() : layout_.scale();
}

int PageView::pageAt(int, int y) const { return layout_.pageAt(y + scrollY_); }

void PageView::invalidate(const HVRect& rectangle) {
  if (screen_) screen_->invalidate(rectangle);
}

void PageView::commentsChanged(int page) {
  comments_.forget(page);
  if (screen_) screen_->pageChanged(page);
}

void PageView::annotationChanged(Document& document, int32_t page, PDAnnot annotation) {
  if (document.handle() != document_) return;
  // Changes to an annotation that is just being asked do not count, or asking could discard its
  // own answers.
  if (page >= 0 && !comments_.isAsking(annotation)) commentsChanged(page);
  interfaceChanged();
}

void PageView::pageContentsChanged(Document& document, int32_t page) {
  if (document.handle() != document_) return;
  comments_.forget(page);
  // Otherwise a redaction, which changes thousands of pages one by one, would have all of them measured for each.
  const bool keepsShape =
      page >= 0 && page < layout_.count() && isSame(shapeOf(document.part<PageList>().at(page)), layout_.shape(page));
  if (!keepsShape) {
    readShapes();
    layOut();
    keepScrollInside();
  }
  if (screen_) screen_->contentsChanged(page);
  interfaceChanged();
}

void PageView::pagesChanged(Document& document) {
  if (document.handle() != document_) return;
  comments_.forget(-1);
  readShapes();
  // References are kept by page number, and the numbers may have moved.
  releaseReferences();
  conversionPage_ = -1;
  layOut();
  // The scroll position is clamped to the new sheet before the current page is read from it.
  keepScrollInside();
  updateCurrentPage();
  if (screen_) {
    screen_->contentsChanged(-1);
    screen_->laidOut();
  }
  tellShownPages();
}

PageView* findPageView(HVPageView handle) {
  auto found = pageViews().find(handle.index);
  // The index alone finds the entry; comparing the whole handle rejects one whose other part does
  // not match.
  return found == pageViews().end() || found->second->handle() != handle ? nullptr : found->second;
}

PageView& pageViewOf(HVPageView handle) {
  PageView* view = findPageView(handle);
  if (!view) raise(kErrorBadParameter, "the page view is gone");
  return *view;
}

}  // namespace viewer
