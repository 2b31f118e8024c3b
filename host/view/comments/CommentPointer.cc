/*
 * Tracks which comment the pointer is on and decides whether a click or the cursor belongs to that
 * comment or to the active tool. There is one hover state for all views; hoverOver changes it,
 * tells the handlers of the old and the new comment, then the listeners. A click passes liesBelow
 * and isLeftToTool before its handler is asked, and whatever is declined on the way is the tool's.
 * provideCommentPointer offers the same answers through the host's function tables, and it must
 * have run for the hover state to follow removed comments and closed views.
 */
#include "host/view/comments/CommentPointer.h"

#include <glib.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "host/api/viewer/CommentsOnPage.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/text/EditSessions.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/comments/Tooltip.h"
#include "host/view/input/PageInput.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/input/Selections.h"
#include "host/view/menus/Menus.h"

namespace viewer {
namespace {

// Half a second. hoverValue counts in the same unit, so the two can be compared directly.
constexpr uint32_t kHoverDelay = 30;  // in 1/60 s
constexpr int32_t kCommentMargin = 6;

struct Hover {
  HVPageView view;
  PDAnnot comment;
  int64_t since = 0;  // microseconds
} hover;

using HoverListener = std::function<void(HVPageView, PDAnnot)>;
std::vector<HoverListener>& hoverListeners() {
  // The list is allocated once and not freed, so it outlasts the destructors that run when the
  // program ends.
  static auto& listeners = *new std::vector<HoverListener>;
  return listeners;
}

void tellHandler(const Hover& whom, decltype(HVAnnotHandler::cursorEnter) HVAnnotHandler::*event) {
  PageView* view = findPageView(whom.view);
  // Nothing is told when the view is gone or the pointer was on no comment, so hoverOver can pass
  // its states on unchecked.
  if (!view || !whom.comment) return;
  askHandler(*view, whom.comment, event, whom.comment, whom.view);
  // The handler may have closed the view, so it is looked up again. Hovering may change how a
  // comment looks, which is why its appearance is compared afterwards.
  if ((view = findPageView(whom.view))) view->comments().reconsider(whom.comment);
}

void hoverOver(HVPageView view, PDAnnot comment) {
  if (comment == hover.comment) return;
  // The new state is in place before anyone is told, so a handler that asks for the hover value
  // gets that of the new comment, counted from now.
  const Hover before = std::exchange(hover, {view, comment, g_get_monotonic_time()});
  hideTooltip();
  tellHandler(before, &HVAnnotHandler::cursorExit);
  // A copy is passed because the handler may cause another change of the hover state while
  // tellHandler still reads its argument.
  tellHandler(Hover(hover), &HVAnnotHandler::cursorEnter);
  for (const HoverListener& listener : hoverListeners()) listener(view, comment);
}

void willBeRemoved(PDPage page, int32_t index, void*) {
  // The notification comes before the removal, so the index still names the comment, and its
  // handler can hear that the pointer leaves.
  if (PDModel::annotationAt(page, index) == hover.comment) pointerLeftComments();
}

bool offerClick(decltype(HVAnnotHandler::doClickEx) HVAnnotHandler::*procedure, HVPageView handle,
                HVClickParams click) {
  PageView& view = pageViewOf(handle);
  const PDAnnot comment = view.comments().at(click.x, click.y);
  // Where there is no comment, askHandler finds no handler and answers false. The handler gets the
  // address of a local copy, so its changes to the click end here.
  return askHandler(view, comment, procedure, comment, handle, &click);
}

bool isOneOf(HSAtom type, std::initializer_list<std::string_view> names) {
  return std::ranges::count(names, std::string_view(Core::atomText(type)));
}

// Whether a tool of this type makes something on a page. The hand and the selecting tool are for what is there already,
// and so is "HavrForm", by which a tool asks for a form field.
bool makesSomething(HSAtom toolType) { return !isOneOf(toolType, {"Hand", "Select", "HavrForm"}); }

bool marksText(HSAtom toolType) {
  return isOneOf(toolType, {"TextEdits", "Highlight", "HighlightNote", "Underline", "StrikeOut", "Squiggly", "Redact",
                            "RedactText", "RedactContent"});
}

bool isTextMark(PDAnnot comment) {
  return isOneOf(subtypeOf(comment), {"Highlight", "Underline", "StrikeOut", "Squiggly", "Redact"});
}

// Whoever clicks with one of these tools is about to type. So that no letter is lost, the click begins a new comment,
// or the tool opens the text that is there.
bool writesText(HSAtom toolType) {
  return isOneOf(toolType, {"Text", "FreeText", "FreeTextCallout", "FreeTextTypewriter"});
}

// New things go onto marked text as onto any other text. Only people who mark text can mean the mark.
bool liesBelow(PageView& view, PDAnnot comment, HSAtom toolType) {
  // With "FreeText", a highlight lies below and the click is the tool's; with "Underline" or
  // "Hand", the highlight's handler gets it.
  if (isTextMark(comment)) return makesSomething(toolType) && !marksText(toolType);
  // A selected comment does not lie below a writing tool, so that its handles can still be
  // dragged; isLeftToTool then tells drags from clicks.
  return writesText(toolType) && !isSelected(view.shownDocument(), comment);
}

// Other comments can be drawn over, but for one that is selected and shows its handles: that can be dragged with every
// tool. Marks know drags themselves.
bool isLeftToTool(PageView& view, PDAnnot comment, HSAtom toolType, int x, int y) {
  if (!makesSomething(toolType) || isTextMark(comment)) return false;
  const bool showsHandles = isSelected(view.shownDocument(), comment);
  if (showsHandles && !writesText(toolType)) return false;
  // An unselected comment leaves drags to the tool and takes clicks. A selected one under a
  // writing tool is the reverse: a drag moves the comment, and a click goes to the tool to write.
  // This call waits while the button is held.
  return startsDrag(view.handle(), x, y) != showsHandles;
}

bool commentTakesClick(HVPageView handle, HSAtom toolType, int32_t x, int32_t y, int32_t modifiers, int32_t clicks) {
  PageView& view = pageViewOf(handle);
  const PDAnnot comment = view.comments().at(x, y);
  // The order matters: isLeftToTool may wait for the mouse, and is reached only when there is a
  // comment that does not lie below.
  if (!comment || liesBelow(view, comment, toolType) || isLeftToTool(view, comment, toolType, x, y)) return false;
  return offerClick(&HVAnnotHandler::doClickEx, handle,
                    {.x = x, .y = y, .modifiers = int16_t(modifiers), .clicks = int16_t(clicks), .toolType = toolType});
}

bool commentTakesCursor(HVPageView handle, HSAtom toolType, int32_t x, int32_t y) {
  PageView& view = pageViewOf(handle);
  const PDAnnot comment = view.comments().at(x, y);
  // isLeftToTool has no part here, for it tells clicks from drags. So an unselected shape may set
  // its cursor although a drag on it would be the tool's.
  if (!comment || liesBelow(view, comment, toolType)) return false;
  HVAdjustCursorParams cursor{.x = x, .y = y, .toolType = toolType};
  return askHandler(view, comment, &HVAnnotHandler::adjustCursorEx, comment, handle, &cursor);
}

bool shapeIsHit(HVPageView view, PDAnnot annotation, int32_t x, int32_t y, int32_t tolerance) {
  HVRect rect;
  HavrView::annotationToDevice(view, annotation, &rect);
  // Left and top belong to the shape, right and bottom do not. From 10 to 20 with a tolerance of
  // 2, x is hit from 8 to 21.
  return x >= rect.left - tolerance && x < rect.right + tolerance && y >= rect.top - tolerance &&
         y < rect.bottom + tolerance;
}

bool subtypeIsAtPoint(HVPageView handle, int32_t x, int32_t y, HSAtom subtype) {
  PageView& view = pageViewOf(handle);
  const int page = view.pageAt(x, y);
  if (page < 0) return false;
  // shapeIsHit converts the comment's place for the current page, so the page under the point must
  // be set first.
  const OnPage onThatPage(view, page);
  return std::ranges::any_of(*view.comments().on(page), [&](const ShownComment& shown) {
    return subtypeOf(shown.annotation) == subtype && shapeIsHit(handle, shown.annotation, x, y, 0);
  });
}

int32_t rectHandleAtPoint(const HVRect* rect, int32_t x, int32_t y, int32_t threshold) {
  const auto [left, top, right, bottom] = *rect;
  const int32_t middle = left + (right - left) / 2, halfway = top + (bottom - top) / 2;
  // The order gives the numbers: 1 to 4 are the corners, clockwise from the top left, and 5 to 8
  // the middles of the top, right, bottom and left sides. In a small rectangle where handles
  // overlap, the corners win because they come first.
  const std::array<DevicePoint, 8> handles = {{{left, top},
                                               {right, top},
                                               {right, bottom},
                                               {left, bottom},
                                               {middle, top},
                                               {right, halfway},
                                               {middle, bottom},
                                               {left, halfway}}};
  const auto hit = std::ranges::find_if(
      handles, [&](DevicePoint at) { return std::abs(at.x - x) <= threshold && std::abs(at.y - y) <= threshold; });
  // 0 means that no handle is hit. For a rectangle from 0, 0 to 100, 50 and a threshold of 3, the
  // point 98, 2 gives 2, the top right corner.
  return hit == handles.end() ? 0 : int32_t(hit - handles.begin()) + 1;
}

}  // namespace

void pointerMovedTo(PageView& view, int x, int y) { hoverOver(view.handle(), view.comments().at(x, y)); }
void pointerLeftComments() { hoverOver(hover.view, {}); }

void whenHoveredCommentChanges(std::function<void(HVPageView view, PDAnnot comment)> listener) {
  hoverListeners().push_back(std::move(listener));
}

bool offerClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks) {
  const HVDoc document = pageViewOf(view).shownDocument();
  endEdit(document);
  if (commentTakesClick(view, toolType, x, y, modifiers, clicks)) return true;
  // Read only after the handler has declined, since it may have changed the selection. Selections
  // of other types, such as text, are left alone.
  const HSAtom selected = HavrView::selectionType(document);
  const bool wasToAdd = modifiers & (kShiftKey | kControlKey);
  if (!wasToAdd && (selected == atom("Authoring") || selected == atom("Annotation"))) clearSelection(document);
  return false;
}

bool offerRightClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks) {
  // Neither liesBelow nor isLeftToTool is asked, so a right click reaches a text mark even under a
  // drawing tool.
  return offerClick(&HVAnnotHandler::doRightClickEx, view,
                    {.x = x, .y = y, .modifiers = modifiers, .clicks = clicks, .toolType = toolType});
}

void provideCommentPointer() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::annotationAtPoint, [](HVPageView handle, int32_t x, int32_t y, PDAnnot* annotation) {
    // When nothing is there, the caller's variable is set to null as well as the answer to false.
    return bool(*annotation = pageViewOf(handle).comments().at(x, y));
  }>();
  view.provide<HavrView::subtypeIsAtPoint, &subtypeIsAtPoint>();
  view.provide<HavrView::metric, [](int32_t number) {
    if (number != HavrView::kCommentMarginMetric) raise(kErrorBadParameter, "no such metric");
    return kCommentMargin;
  }>();

  namespace UI = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<UI::commentTakesClick, &commentTakesClick>();
  table.provide<UI::commentTakesCursor, &commentTakesCursor>();
  table.provide<UI::shapeIsHit, &shapeIsHit>();
  table.provide<UI::rectHandleAtPoint, &rectHandleAtPoint>();
  table.provide<UI::hoverIsTracked, [](HVPageView handle) {
    // A selected comment does not count as hovered here.
    return hover.view == handle && hover.comment && !isSelected(pageViewOf(handle).shownDocument(), hover.comment);
  }>();
  // Turns microseconds into sixtieths of a second: 500000 give 30, which is just the hover delay.
  table.provide<UI::hoverValue,
                [](HVPageView) { return uint32_t((g_get_monotonic_time() - hover.since) * 60 / G_USEC_PER_SEC); }>();
  table.provide<UI::hoverDelay, [] { return kHoverDelay; }>();
  table.provide<UI::readjustCursor, [] { readjustCursor(hover.view); }>();
  table.provide<UI::showTooltip, [](HVPageView handle, HSCabinet header, HSCabinet body) {
    showTooltip(handle, runsOf(header), runsOf(body));
  }>();
  table.provide<UI::hideTooltip, [](HVPageView) { hideTooltip(); }>();

  Notifications::annotationWillBeRemoved.listen(nullptr, &willBeRemoved, nullptr);
  Notifications::pageViewWillBeDestroyed.listen(
      nullptr,
      [](HVPageView handle, void*) {
        if (handle != hover.view) return;
        // The state is cleared directly instead of through hoverOver, so no handler or listener is
        // called for a view that is being destroyed.
        hover = {};
        hideTooltip();
      },
      nullptr);
}

}  // namespace viewer
