/*
 * Gives keys on a page their meaning for comments and tells screen readers about the selected one.
 * leadingComment reduces the selection to one comment, which the other functions take as their
 * starting point. A key goes to that comment's handler first, or to the one with the focus, and
 * only what is declined there becomes a step of Tab, the default action, an end of the selection
 * or a move. Places are measured on the screen, with the comment's own page as the current one, so
 * they hold only until the view scrolls.
 */
#include "host/view/comments/CommentKeys.h"

#include <algorithm>
#include <string>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/comments/AuthoringServer.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/input/Selections.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/Menus.h"

namespace viewer {
namespace {

PDAnnot masterOf(PageView& view, PDAnnot comment) {
  const OnPage onItsPage(view, pageOfComment(comment));
  return CoreTool::firstOfGroup(view.currentPageReference(), comment);
}

// The selected comment that stands for all of them, or the one whose note had the keyboard; null when there is none.
PDAnnot leadingComment(PageView& view) {
  const HVDoc document = view.shownDocument();
  const bool isInNote = HavrView::selectionType(document) == atom("Annotation");
  // The cast is right only while the selection is of type "Annotation", for then its data is a
  // PDAnnot. It may be null, or name a note that is gone, so both are checked before use.
  const auto* const note = isInNote ? static_cast<const PDAnnot*>(HavrView::selectionData(document)) : nullptr;
  const PDAnnot any = note && isAnnotation(*note) ? popupParentOf(*note) : anySelectedComment(document);
  // A comment that is gone or on no page becomes null here, so callers need to check for null
  // only.
  return pageOfComment(any) < 0 ? PDAnnot() : masterOf(view, any);
}

HVRect rectOnScreen(PageView& view, PDAnnot comment) {
  const OnPage onItsPage(view, pageOfComment(comment));
  HVRect rect;
  HavrView::annotationToDevice(view.handle(), comment, &rect);
  return rect;
}

void bringIntoView(PageView& view, PDAnnot comment) {
  view.showRect(pageOfComment(comment), rectOnScreen(view, comment));
}

// --- Tab -------------------------------------------------------------------------------------------

struct Stop {
  // The order of the members is the order of the walk: top, then left. A stop at top 100, left 80
  // comes before one at top 120, left 10. The comment itself breaks ties, so that two with the
  // same corner remain distinct and neither is skipped.
  int top, left;
  PDAnnot comment;
  friend auto operator<=>(const Stop&, const Stop&) = default;
};

Stop stopAt(PageView& view, PDAnnot comment) {
  const HVRect rect = rectOnScreen(view, comment);
  return {rect.top, rect.left, comment};
}

// Answers where Tab stops on the page: from the top down as it is shown. A group is one stop.
std::vector<Stop> stopsOn(PageView& view, int page) {
  std::vector<Stop> stops;
  // The list is held by name for the whole loop, because the handlers' side may make the view
  // forget the page meanwhile. Members of a group other than its first are left out.
  for (const auto list = view.comments().on(page); const ShownComment& shown : *list)
    if (viewHandlerOf(shown.annotation) && masterOf(view, shown.annotation) == shown.annotation)
      stops.push_back(stopAt(view, shown.annotation));
  std::ranges::sort(stops);
  return stops;
}

// If nothing is selected, the walk begins at the edge of the view. After the last comment comes the first.
PDAnnot neighbourOf(PageView& view, PDAnnot current, bool backwards) {
  const int pages = view.layout().count();
  if (pages == 0) return {};
  const int first = current ? pageOfComment(current) : backwards ? view.lastShownPage() : view.firstShownPage();
  // Without a current comment, the start is a made-up stop at the edge. Going forwards, whatever
  // has its top at 0 or below comes after it; going backwards in a view 800 high, a top of 799 is
  // before it and 800 is not.
  const Stop from = current ? stopAt(view, current) : Stop{backwards ? view.height() : 0, INT32_MIN, {}};
  // One step more than there are pages: the last one comes back to the first page, this time
  // without the filter. So it finds the stops on the other side of the current one, or the current
  // one again if it is alone.
  for (int step = 0; step <= pages; ++step) {
    // Adding pages - step keeps the number from going negative. Backwards from page 1 of 5, the
    // pages are 1, 0, 4, 3, 2 and 1 again.
    std::vector<Stop> stops = stopsOn(view, (first + (backwards ? pages - step : step)) % pages);
    if (step == 0) std::erase_if(stops, [&](const Stop& stop) { return backwards ? stop >= from : stop <= from; });
    if (!stops.empty()) return (backwards ? stops.back() : stops.front()).comment;
  }
  return {};
}

bool selectNeighbour(PageView& view, bool backwards) {
  const PDAnnot next = neighbourOf(view, leadingComment(view), backwards);
  if (!next) return false;
  bringIntoView(view, next);
  selectComment(view.shownDocument(), next);
  return true;
}

bool useArrow(PageView& view, PDAnnot leader, uint16_t key, bool resizes) {
  const HVPageView handle = view.handle();
  // Each comparison counts as 0 or 1, so Left gives -1, Right 1, and any other key 0 for that
  // axis.
  const int right = (key == kRightKey) - (key == kLeftKey), down = (key == kDownKey) - (key == kUpKey);
  // If the comment cannot move, Up and Down scroll; Left and Right would turn the page away from it.
  if (!(resizes ? resizeSelectedComments : moveSelectedComments)(view.shownDocument(), right, down)) return right != 0;
  // The move has run handlers, which may have closed the view or removed the comment. The view may
  // be used again only after its handle has been found; the key counts as used in either case.
  if (!findPageView(handle) || pageOfComment(leader) < 0) return true;
  const HVRect rect = rectOnScreen(view, leader);
  // Scrolls only when the comment is wholly out of sight, so that the page does not jump at each
  // press of an arrow.
  if (rect.right < 0 || rect.bottom < 0 || rect.left > view.width() || rect.top > view.height())
    bringIntoView(view, leader);
  return true;
}

std::string accessibilityText(PageView& view, PDAnnot comment, int8_t selector) {
  HSTextRec text;
  // The handler's answer is not looked at: text that nobody has filled stays empty, and that is
  // what callers test.
  askHandler(view, comment, &HVAnnotHandler::getAccessibilityString, comment, pageOfComment(comment), selector, &text);
  return utf8Of(&text);
}

}  // namespace

bool useKeyForComments(PageView& view, uint16_t key, uint16_t modifiers) {
  const PDAnnot leader = leadingComment(view);
  const PDAnnot focused = view.focusAnnotation ? view.focusAnnotation : leader;
  // If nothing is focused or selected, pageOfComment gives -1, askHandler finds no handler and the
  // answer is false.
  if (askHandler(view, focused, &HVAnnotHandler::doKeyDownEx, focused, view.handle(), key, int16_t(modifiers)))
    return true;
  // From here on the keys have the host's meanings, which do not include Control or Alt; only the
  // handler hears of those.
  if (modifiers & (kControlKey | kAltKey)) return false;
  // Tab has to come before the test for a leader, since it also begins a walk when nothing is
  // selected.
  if (key == kTabKey) return selectNeighbour(view, modifiers & kShiftKey);
  if (!leader) return false;
  switch (key) {
    case kReturnKey:
    case kEnterKey:
      return performOperation(view, leader, kAnnotDefaultAction);
    case kEscapeKey:
      clearSelection(view.shownDocument());
      return true;
    case kLeftKey:
    case kRightKey:
    case kUpKey:
    case kDownKey:
      return useArrow(view, leader, key, modifiers & kShiftKey);
    default:
      return false;
  }
}

// The menu opens in the middle of what is seen of the comment. Some handlers have a menu for right clicks only.
bool showMenuOfSelectedComment(PageView& view) {
  const PDAnnot comment = leadingComment(view);
  if (!comment) return false;
  // Scrolling comes first, because the rectangle below is measured in the view as it then stands.
  bringIntoView(view, comment);
  const HVRect rect = rectOnScreen(view, comment);
  // The rectangle is cut to the view before its middle is taken. One from -100 to 200 in a view
  // 500 wide counts as 0 to 200, so the menu opens at 100.
  HVAnnotPoint point{.x = (std::max(rect.left, 0) + std::min(rect.right, view.width())) / 2,
                     .y = (std::max(rect.top, 0) + std::min(rect.bottom, view.height())) / 2};
  HVClickParams click{.x = point.x, .y = point.y, .toolType = HavrView::toolType(activeTool())};
  return performOperation(view, comment, kAnnotContextMenu, &point) ||
         askHandler(view, comment, &HVAnnotHandler::doRightClickEx, comment, view.handle(), &click);
}

void describeSelection(PageView& view, AtkObject* page) {
  const PDAnnot comment = leadingComment(view);
  std::string name = "Pages", description;
  if (comment) {
    name = accessibilityText(view, comment, 0);
    description = accessibilityText(view, comment, 1);
    if (const std::string action = accessibilityText(view, comment, 2); !action.empty()) description += "\n" + action;
  }
  // The old text may be null before the first call. Unchanged texts are not set again, because
  // ATK's setters notify screen readers, which might read them out once more.
  const auto differs = [](const gchar* old, const std::string& text) { return !old || text != old; };
  if (differs(atk_object_get_name(page), name)) atk_object_set_name(page, name.c_str());
  if (differs(atk_object_get_description(page), description)) atk_object_set_description(page, description.c_str());
}

}  // namespace viewer
