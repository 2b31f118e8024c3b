/*
 * Keeps, for the pages near the screen, a list of their comments with box, layer and look, and
 * uses it to find the comment at a point and to paint. known builds a page's list when it is first
 * needed; ask later fills in the looks, a few at a time, and paint draws only those comments that
 * their handlers have to draw. Boxes are pixels relative to the page's corner, so they outlast
 * scrolling but not a change of scale. Handlers can call back in here, so lists are shared and
 * stay alive while someone reads them.
 */
#include "host/view/comments/PageComments.h"

#include <algorithm>
#include <tuple>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/api/viewer/LongDrawings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Entries.h"
#include "host/pdf/pages/PageText.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/comments/SelectionVisuals.h"

namespace viewer {
namespace {

constexpr int kKeptNeighbours = 4;  // pages kept before and behind those on the screen

HVRect movedBy(const HVRect& rect, int dx, int dy) {
  return {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

bool overlap(const HVRect& a, const HVRect& b) {
  // Edges that only touch do not overlap. With the point taken as one pixel, a box from 10 to 20
  // is hit from 10 to 19.
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// Whether the point lies on the comment. Handlers answer for what is near it, too.
bool liesUnder(HVPageView view, PDAnnot comment, int x, int y) {
  if (!isAnnotation(comment) || !HavrViewUserInterface::shapeIsHit(view, comment, x, y, 0)) return false;
  if (!PDModel::hasRoomForDrawing(comment)) return true;  // to look at all its points would take too long
  const std::vector<double> numbers = numbersOf(annotationDictionary(comment).getKey("/QuadPoints"));
  HSFixedPoint point;
  HavrView::pointToPage(view, x, y, &point);
  // Each area takes eight numbers, x and y for four corners. Of 20 numbers, the first 16 give two
  // areas and the remaining four are ignored.
  for (size_t i = 0; i + 8 <= numbers.size(); i += 8) {
    HSFixedPoint corners[4];
    for (size_t j = 0; j < 4; ++j) corners[j] = {toFixed(numbers[i + 2 * j]), toFixed(numbers[i + 2 * j + 1])};
    const auto& [a, b, c, d] = corners;
    // Some programs write the corners row by row, others round the outline.
    if (contains({a, b, c, d}, point) || contains({a, b, d, c}, point)) return true;
  }
  // Without one complete area, the rectangle alone decides, and it was hit above. With areas, a
  // point between them, as between two marked lines, is not on the comment.
  return numbers.size() < 8;
}

// What lies under the pointer is hit before all that is near it. Within a layer the smallest one is hit: a large shape
// often has others inside.
auto rankOf(const ShownComment& comment, bool isUnderPointer) {
  const HVRect& box = comment.box;
  // Sorted from the greatest down, so the area is negated: 10 by 10 gives -100 and beats 100 by
  // 100 with -10000. The wide type keeps the product from overflowing. The address decides last: a
  // later entry of the list, which is painted later, wins.
  return std::tuple(isUnderPointer, comment.layer, -(int64_t{box.right} - box.left) * (int64_t{box.bottom} - box.top),
                    &comment);
}

}  // namespace

std::shared_ptr<const PageComments::List> PageComments::on(int number) {
  const auto page = known(number);
  // This pointer shows the list but owns the whole page, so a caller's list survives when the page
  // is forgotten in the middle of a loop.
  return {page, &page->list};
}

bool PageComments::isShown(PDAnnot comment, int page) { return known(page)->indexOf.contains(comment); }

std::shared_ptr<PageComments::Page> PageComments::known(int page) {
  // Boxes are in pixels of one scale, so a change of scale makes every kept page useless.
  if (scale_ != view_.layout().scale()) pages_.clear();
  scale_ = view_.layout().scale();
  if (const auto found = pages_.find(page); found != pages_.end()) return found->second;
  const int first = view_.firstShownPage() - kKeptNeighbours, last = view_.lastShownPage() + kKeptNeighbours;
  // Clearing out happens only when a page has to be read. With pages 10 to 12 on the screen, 6 to
  // 16 are kept.
  std::erase_if(pages_, [&](const auto& entry) { return entry.first < first || entry.first > last; });

  const auto read = std::make_shared<Page>();
  const OnPage onThatPage(view_, page);
  // Shielded, so that after a failure the entries read so far still make a list.
  shielded([&] { readPlaces(page, read->list); });
  // The size of the map before each insertion is the entry's position in the list, which holds as
  // long as no annotation is listed twice.
  for (const ShownComment& comment : read->list) read->indexOf.emplace(comment.annotation, read->indexOf.size());
  return pages_[page] = read;
}

// A handler that is asked for an appearance may ask in turn what lies under the pointer. A comment that draws itself
// may find that it covers more than its rectangle, and changes that.
bool PageComments::ask(int number, std::chrono::milliseconds time) {
  const auto latest = std::chrono::steady_clock::now() + time;
  const auto page = known(number);
  const OnPage onThatPage(view_, number);
  while (page->asked < page->list.size()) {
    // The count goes up before the handler is asked. So a call from within the handler goes on
    // with the next comment, and one that fails is not asked again. The count is kept with the
    // page, and the next call continues there.
    ShownComment& comment = page->list[page->asked++];
    if (!isAnnotation(comment.annotation)) continue;
    const HSFixedRect before = annotationRectOf(comment.annotation);
    // Calls can be nested, so the outer comment is put back afterwards; the shield below makes
    // sure that this line is reached after a failure too.
    const PDAnnot outer = std::exchange(asking_, comment.annotation);
    shielded([&] { comment.look = lookOf(comment.annotation); });
    asking_ = outer;
    if (isAnnotation(comment.annotation) && annotationRectOf(comment.annotation) != before)
      readPlace(view_.pageRect(number), comment);
    // The time is looked at after a comment, not before, so each call gets on by at least one even
    // when it is given no time.
    if (std::chrono::steady_clock::now() > latest) break;
  }
  return page->asked >= page->list.size();
}

void PageComments::readPlaces(int page, List& list) {
  const HVRect origin = view_.pageRect(page);
  const AnnotationList& all = annotationsOf(view_.currentPageReference()).list;
  for (int32_t index = 0; index < all.count(); ++index) {
    // Layer 0 and an empty box are what an annotation without a handler keeps. It is therefore
    // listed, but no point overlaps its box.
    ShownComment comment{all.at(index), 0, {}, {CommentLook::kNotAsked}};
    if (subtypeOf(comment.annotation) == atom("Popup")) continue;
    readPlace(origin, comment);
    if (comment.layer >= 0) list.push_back(comment);
  }
}

void PageComments::readPlace(const HVRect& origin, ShownComment& comment) {
  HVAnnotHandler* const handler = viewHandlerOf(comment.annotation);
  if (!handler) return;
  comment.layer = callHandler(handler, &HVAnnotHandler::getLayerEx, comment.annotation, view_.handle());
  if (comment.layer < 0) return;
  callHandler(handler, &HVAnnotHandler::getAnnotViewBBox, view_.handle(), comment.annotation, &comment.box);
  // The handler answers in pixels of the view; the page's corner is taken off, and at and paint
  // add or subtract it again.
  comment.box = movedBy(comment.box, -origin.left, -origin.top);
}

CommentLook PageComments::lookOf(PDAnnot comment) {
  HVAnnotHandler* const handler = viewHandlerOf(comment);
  if (!handler) return {};
  const uint32_t own = PDModel::annotationFlags(comment) & (kAnnotNoZoom | kAnnotNoRotate);
  // With neither procedure the handler has no say in the drawing, and only the comment's own flags
  // count.
  if (!handler->getAppearanceEx && !handler->drawEx) return {.flags = own};
  // The flags go in and come out: they begin with what the comment itself says, and the handler
  // may change them. If it clears kAppearanceKeepsSize, the look has no kAnnotNoZoom, even if the
  // comment does.
  uint32_t flags = kAppearanceIsAsked;
  if (own & kAnnotNoZoom) flags |= kAppearanceKeepsSize;
  if (own & kAnnotNoRotate) flags |= kAppearanceKeepsUpright;
  HVAnnotAppearance data;
  // The answer is also false when the handler lacks getAppearanceEx or fails in it; then drawing
  // is left to its drawEx.
  if (!askHandler(view_, comment, &HVAnnotHandler::getAppearanceEx, comment, &flags, view_.handle(), &data))
    return {.source = CommentLook::kDrawnByHandler, .flags = own};
  CommentLook look{CommentLook::kAppearance, data.appearance};
  if (flags & kAppearanceKeepsSize) look.flags |= kAnnotNoZoom;
  if (flags & kAppearanceKeepsUpright) look.flags |= kAnnotNoRotate;
  return look;
}

// The handles of a selected comment lie above all comments.
PDAnnot PageComments::at(int x, int y) {
  const int page = view_.pageAt(x, y);
  if (page < 0) return {};
  if (const PDAnnot owner = ownerOfHandleAt(view_, page, x, y)) return owner;
  const HVRect origin = view_.pageRect(page);
  const HVRect point = movedBy({x, y, x + 1, y + 1}, -origin.left, -origin.top);
  // The candidates hold pointers into this list, so it has to stay alive while handlers are asked
  // below.
  const auto list = on(page);
  const OnPage onThatPage(view_, page);
  std::vector<decltype(rankOf({}, true))> candidates;
  for (const ShownComment& comment : *list)
    if (overlap(comment.box, point))
      candidates.push_back(rankOf(comment, liesUnder(view_.handle(), comment.annotation, x, y)));
  std::ranges::sort(candidates, std::greater());
  // The handler has the last word: if the best candidate declines the point, the next one is
  // asked. One that has gone meanwhile is passed over, since askHandler answers false for it.
  for (const auto& [isUnderPointer, layer, size, candidate] : candidates)
    if (const PDAnnot comment = candidate->annotation;
        askHandler(view_, comment, &HVAnnotHandler::ptInAnnotViewBBox, view_.handle(), comment, x, y))
      return comment;
  return {};
}

void PageComments::forget(int page) {
  // A negative number forgets all pages.
  std::erase_if(pages_, [page](const auto& entry) { return page < 0 || entry.first == page; });
}

void PageComments::reconsider(PDAnnot comment) {
  const int page = pageOfComment(comment);
  // The first test avoids reading a page just for this, and it also stops for a comment that is
  // gone, whose page is -1.
  if (!pages_.contains(page) || !isShown(comment, page)) return;
  const auto shown = known(page);
  const CommentLook before = shown->list[shown->indexOf.at(comment)].look;
  // A comment that was not asked yet needs no comparison, since ask will get its look anyway.
  if (before.source != CommentLook::kNotAsked && lookOf(comment) != before) view_.commentsChanged(page);
}

void PageComments::paint(int page, const HVRect& area) {
  const HVRect origin = view_.pageRect(page);
  const HVPageView view = view_.handle();
  const auto list = on(page);
  const OnPage onThatPage(view_, page);
  for (const ShownComment& comment : *list) {
    const HVRect box = movedBy(comment.box, origin.left, origin.top);
    // This relies on the order of the sources: those up to kAsInFile, which include comments not
    // asked yet, are not drawn by a handler.
    if (comment.look.source <= CommentLook::kAsInFile || !overlap(box, area)) continue;
    HVAnnotHandler* const handler = viewHandlerOf(comment.annotation);
    if (comment.look.source == CommentLook::kDrawnByHandler) {
      callHandler(handler, &HVAnnotHandler::drawEx, comment.annotation, view, &area);
    } else {
      // Each of the two calls is shielded by itself, so the finishing one follows even when the
      // beginning one fails.
      callHandler(handler, &HVAnnotHandler::beginAppearanceDrawing, comment.annotation, view, &box, &area);
      callHandler(handler, &HVAnnotHandler::finishAppearanceDrawing, comment.annotation, view, &box, &area);
    }
  }
}

}  // namespace viewer
