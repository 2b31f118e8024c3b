/*
 * Takes the GTK events of a page's canvas and offers each one along a chain of possible takers
 * until one of them has used it. Keys run through the list in useKey, from the plug-ins down to
 * Escape; presses go to an open edit on the page or else to the active tool, and right clicks fall
 * back to comments and a menu. Handlers may run main loops of their own or close the document, so
 * the code holds on to an HVPageView and looks the view up again after such calls. The registered
 * procedures and the last click are shared by all page views, while wasPressedHere_ belongs to one
 * PageInput and links a press to its release.
 */
#include "host/view/input/PageInput.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/CommentsOnPage.h"
#include "host/api/viewer/MouseProcedures.h"
#include "host/core/Callback.h"
#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/view/comments/CommentHandlers.h"
#include "host/view/comments/CommentKeys.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/comments/Tooltip.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/EditControl.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/CommentCommands.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/PageArea.h"
#include "host/view/text/PageTyping.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

constexpr int kWheelStep = 110;  // pixels
constexpr int kArrowStep = 60;

using MouseProcedure = Callback<HavrView::MouseProcedure>;

// The list is allocated once and not deleted, so it can still be used while other static objects
// are being destroyed. Whoever calls the procedures goes through a copy, because a procedure may
// register or unregister while it runs.
std::vector<MouseProcedure>& mouseProcedures() {
  static auto& procedures = *new std::vector<MouseProcedure>;
  return procedures;
}

using KeyProcedure = Callback<HavrView::KeyProcedure>;
std::vector<KeyProcedure>& keyProcedures() {
  static auto& procedures = *new std::vector<KeyProcedure>;
  return procedures;
}

// Answers whether a procedure that a tool may lack has handled the event.
template <class Result, class... Parameters, class... Arguments>
bool handledBy(HVTool* tool, Result (*procedure)(HVTool*, Parameters...), Arguments... arguments) {
  // Stays false when the tool lacks the procedure, so the next taker is asked.
  bool handled = false;
  if (tool && procedure) shielded([&] { handled = procedure(tool, Parameters(arguments)...); });
  return handled;
}

// A step past the first or the last page does nothing.
void turnPages(PageView& view, int pages) {
  const int page = view.currentPage() + pages;
  if (page >= 0 && page < view.layout().count()) view.goToPage(page);
}

// Works without Control and Alt; with either of them the key is left to the next in line. Shift
// matters here for the space bar alone.
bool scrollByKey(PageView& view, uint16_t key, uint16_t modifiers) {
  if (!PageArea::of(view.handle()) || modifiers & (kControlKey | kAltKey)) return false;
  PageArea& area = *PageArea::of(view.handle());
  // Leaves a strip of one arrow step in view, so that the reader finds the place again: a view 800
  // pixels high moves by 740. In a very low view it still moves by 60.
  const int screenful = std::max(kArrowStep, view.height() - kArrowStep);
  // When the page fits the width there is nothing to scroll sideways, and the left and right
  // arrows turn pages instead.
  const bool isWide = view.largestScrollX() > 0;
  // A whole page at a time, however large the next one is.
  const auto scrollScreen = [&](int direction) {
    view.fit() == ZoomFit::kPage ? turnPages(view, direction) : area.scrollSmoothly(0, direction * screenful);
  };
  switch (key) {
    case kUpKey:
      area.scrollSmoothly(0, -kArrowStep);
      return true;
    case kDownKey:
      area.scrollSmoothly(0, kArrowStep);
      return true;
    case kLeftKey:
      isWide ? area.scrollSmoothly(-kArrowStep, 0) : turnPages(view, -1);
      return true;
    case kRightKey:
      isWide ? area.scrollSmoothly(kArrowStep, 0) : turnPages(view, 1);
      return true;
    case kPageUpKey:
      scrollScreen(-1);
      return true;
    case kPageDownKey:
      scrollScreen(1);
      return true;
    case ' ':
      // With a tool that corrects text a space is something to type, so it must not move the page.
      if (correctsTextByTyping(activeTool())) return false;
      scrollScreen(modifiers & kShiftKey ? -1 : 1);
      return true;
    case kHomeKey:
      view.goToPage(0);
      return true;
    case kEndKey:
      view.goToPage(view.layout().count() - 1);
      return true;
    default:
      return false;
  }
}

// --- Keys: each of these answers whether it has used the key -----------------------------------------

bool offerToPlugins(PageView& view, uint16_t key, uint16_t modifiers) {
  return isTakenByPlugin(view.handle(), key, modifiers);
}

bool offerToTool(PageView&, uint16_t key, uint16_t modifiers) {
  HVTool* const tool = activeTool();
  return handledBy(tool, tool->doKeyDown, key, modifiers);
}

// Answers false when nothing selected can be deleted, and the key goes on to the rest of the
// chain.
bool deleteByKey(PageView& view, uint16_t key, uint16_t modifiers) {
  if (!HavrView::isDeletionKey(key, modifiers) || !canDeleteSelected(view.shownDocument())) return false;
  deleteSelected(view.shownDocument());
  return true;
}

// Escape ends the selection first, then a tool that stays active after each comment.
bool escape(PageView& view, uint16_t key, uint16_t) {
  if (key != kEscapeKey) return false;
  if (HavrView::selectionType(view.shownDocument()) != kNoAtom) {
    HavrView::clearSelection(view.shownDocument(), true);
    return true;
  }
  // The hand and the select tool are where Escape leads to, so with them there is nothing left to
  // end. Otherwise the select tool comes back if it was the previous one, and the hand tool in any
  // other case.
  if (activeTool() == handTool() || activeTool() == selectTool()) return false;
  HVTool* const before = HavrView::previousTool();
  setActiveTool(before == selectTool() ? before : handTool(), true);
  return true;
}

// Answers whether the key was used, which typed() hands on to GTK. The order in the list is the
// order of precedence: a key that a plug-in takes never reaches the tool, and scrolling gets what
// the tool, the selected text and the comments have left.
bool useKey(HVPageView handle, uint16_t key, uint16_t modifiers) {
  if (key == 0) return false;
  hideTooltip();
  interfaceChanged();
  for (const auto use :
       {&offerToPlugins, &offerToTool, &extendSelectedText, &useKeyForComments, &deleteByKey, &scrollByKey, &escape}) {
    PageView* const view = findPageView(handle);  // somebody may have closed the document
    // Starts as true so that the chain stops when the view has gone, or when the call breaks off
    // before it has answered. The key then counts as used and nobody else acts on it.
    bool isUsed = true;
    if (view) shielded([&] { isUsed = use(*view, key, modifiers); });
    if (isUsed) return true;
  }
  return false;
}

// --- The mouse: the page under it is the current one -------------------------------------------------

struct Click {
  HVPageView view;
  int x, y;
  int16_t modifiers, count;
};

// The press that the next one is compared with, whichever page view it came to. Its window keeps
// clicks on two different pages views from counting as a double click.
struct {
  GdkWindow* window = nullptr;
  guint32 time = 0;
  int x = 0, y = 0;
  int count = 0;  // 2 for the second of a double click
} lastClick;

int countClick(const GdkEventButton& event) {
  int32_t distance = 0, time = 0;
  HavrViewUserInterface::doubleClickLimits(&distance, &time);
  const int x = int(event.x), y = int(event.y);
  // Each press is compared with the one before it, not with the first of the row. With limits of
  // 400 milliseconds and 5 pixels, presses on one spot at 1000, 1300 and 1600 count as 1, 2 and 3,
  // and one at 2100 as 1 again. The unsigned difference also holds when the time of the X server
  // wraps: from 0xFFFFFF00 to 0x10 it is 272.
  const bool continues = event.window == lastClick.window && event.time - lastClick.time <= guint32(time) &&
                         std::abs(x - lastClick.x) <= distance && std::abs(y - lastClick.y) <= distance;
  lastClick = {event.window, event.time, x, y, continues ? lastClick.count + 1 : 1};
  return lastClick.count;
}

// Answers null for a document without pages: there is nothing that the mouse could mean.
PageView* viewUnderMouse(const PageArea& area) {
  return area.view() && area.view()->layout().count() ? area.view() : nullptr;
}

// The temporary that owns the menu lives until popMenuUp has returned.
void showPageMenu(HVPageView view, int x, int y) { HavrView::popMenuUp(view, newContextMenu("Page").get(), x, y); }

void useLeftClick(const Click& click) {
  HVTool* const tool = activeTool();
  handledBy(tool, tool->doClick, click.view, click.x, click.y, click.modifiers, click.count);
}

void useMiddleClick(const Click& click) { dragPage(click.view, click.x, click.y); }

// Asks the active tool, then the select tool, then the comments, and shows the menu of the page
// when none of them wants the click. An open edit ends before the comments are asked.
void useRightClick(const Click& click) {
  const auto [view, x, y, modifiers, count] = click;
  HVTool* const tool = activeTool();
  for (HVTool* const asked : {tool, selectTool()})  // selected text has its menu with every tool
    if (handledBy(asked, asked->doRightClick, view, x, y, modifiers, count)) return;
  endEdit(pageViewOf(view).shownDocument());
  if (!offerRightClickToComments(view, HavrView::toolType(tool), x, y, modifiers, count)) showPageMenu(view, x, y);
}

// The first that claims the place decides: an open edit, the tool, the comment under the pointer,
// and at last the arrow. The tool may close the document, so the view is looked up again before
// the comments are asked.
void adjustCursor(PageView& view, int x, int y) {
  const OnPage underMouse(view, view.pageAt(x, y));
  const HVPageView handle = view.handle();
  if (const EditControl* edit = EditControl::of(handle); edit && edit->isAt(x, y)) return setCursor(kTextCursor);
  HVTool* const tool = activeTool();
  if (handledBy(tool, tool->adjustCursor, handle, x, y) || !findPageView(handle)) return;
  if (!HavrViewUserInterface::commentTakesCursor(handle, HavrView::toolType(tool), x, y)) setCursor(kArrowCursor);
}

// Treats a key sent by a program like one that was typed, except that Escape first ends an open
// edit and does nothing else then.
void sendKeyDown(HVPageView handle, int32_t key, int32_t modifiers, int32_t) {
  const HVDoc document = pageViewOf(handle).shownDocument();
  if (key == kEscapeKey && activeEdit(document))
    endEdit(document);
  else
    useKey(handle, uint16_t(key), uint16_t(modifiers));
}

}  // namespace

// Offers a key to the key procedures of plug-ins, which get characters as UTF-8, byte by byte.
bool isTakenByPlugin(HVPageView view, uint16_t key, uint16_t modifiers) {
  // The code is taken as one UTF-16 unit. A key with the code 0xE9 becomes the bytes C3 A9, so the
  // procedures are called for it twice.
  return key != 0 && offerTextToPlugins(view, toUTF8(std::u16string(1, key)), modifiers);
}

// Each byte starts again with the first procedure and stops at the one that uses it. The bytes
// that follow are offered even so, and the answer is true as soon as one byte was used.
bool offerTextToPlugins(HVPageView view, std::string_view utf8, uint16_t modifiers) {
  bool isTaken = false;
  for (const char byte : utf8)
    for (const KeyProcedure& procedure : std::vector(keyProcedures())) {
      bool isUsed = false;
      shielded([&] { isUsed = procedure.procedure(view, uint8_t(byte), modifiers, procedure.clientData); });
      isTaken |= isUsed;
      if (isUsed) break;
    }
  return isTaken;
}

// Asks for the place of the pointer now, since a loop inside a click may have moved on far from
// where the click began. Does nothing for a view that has closed or has no window yet.
void readjustCursor(HVPageView view) {
  const PageArea* const area = PageArea::of(view);
  if (!area || !area->window()) return;
  int x = 0, y = 0;
  gdk_window_get_pointer(area->window(), &x, &y, nullptr);
  adjustCursor(*area->view(), x, y);
}

PageInput::PageInput(PageArea& area, GtkWidget* canvas) : area_(area), canvas_(canvas) {
  gtk_widget_add_events(canvas, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_POINTER_MOTION_MASK |
                                    GDK_LEAVE_NOTIFY_MASK | GDK_SCROLL_MASK | GDK_KEY_PRESS_MASK);
  connect<&PageInput::pressed>(canvas, "button-press-event", this);
  connect<&PageInput::released>(canvas, "button-release-event", this);
  connect<&PageInput::moved>(canvas, "motion-notify-event", this);
  connect<&PageInput::left>(canvas, "leave-notify-event", this);
  connect<&PageInput::turned>(canvas, "scroll-event", this);
  connect<&PageInput::typed>(canvas, "key-press-event", this);
}

// Finds the handlers by their data, which is this object. Without this the canvas, if it lives
// longer, would call into a destroyed object.
PageInput::~PageInput() {
  g_signal_handlers_disconnect_matched(canvas_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
}

// A null window matches no event, so the next press counts as 1.
void forgetClicks() { lastClick = {}; }

gboolean PageInput::pressed(GdkEventButton* event) {
  constexpr std::array kButtons = {&useLeftClick, &useMiddleClick, &useRightClick};
  // GTK sends extra events for double and triple clicks besides the plain presses; they are
  // dropped because countClick does the counting. The button is unsigned, so 0 wraps to a huge
  // number and fails the test like the buttons above 3.
  if (event->type != GDK_BUTTON_PRESS || event->button - 1 >= kButtons.size()) return TRUE;
  // Set before the view is looked at, so that the release is known to belong to a press here even
  // when the document has no pages.
  wasPressedHere_ = true;
  // Keys are used only while the canvas has the focus, see typed().
  area_.takeFocus();
  PageView* const view = viewUnderMouse(area_);
  if (!view) return TRUE;
  const Click click{view->handle(), int(event->x), int(event->y), int16_t(modifiersOf(event->state)),
                    int16_t(countClick(*event))};
  {
    // The block ends the scope, and with it the current page, before the cursor is adjusted. A
    // drag runs in a loop inside the handler, so all of it lies within this scope.
    const ClickScope scope;
    const OnPage underMouse(*view, view->pageAt(click.x, click.y));
    pointerMovedTo(*view, click.x, click.y);
    hideTooltip();
    // A click inside the open edit belongs to the edit and reaches no tool. The middle button does
    // nothing there.
    EditControl* const edit = EditControl::of(click.view);
    if (!edit || !edit->isAt(click.x, click.y))
      shielded([&] { kButtons[event->button - 1](click); });
    else if (event->button == 1)
      edit->press(click.x, click.y, click.count, click.modifiers & kShiftKey);
    else if (event->button == 3)
      showPageMenu(click.view, click.x, click.y);  // its commands go to the text
  }
  // Goes by the handle, since the click may have closed the view.
  readjustCursor(click.view);
  interfaceChanged();
  return TRUE;
}

gboolean PageInput::released(GdkEventButton* event) {
  PageView* const view = viewUnderMouse(area_);
  // Lets the release pass when its press was here; the hooks get a left button that went down
  // elsewhere and comes up over the page. The exchange clears the flag on every path.
  if (std::exchange(wasPressedHere_, false) || event->button != 1 || !view || event->window != area_.window())
    return FALSE;
  const HVMouseMessage message{.pageView = view->handle(),
                               .x = int(event->x),
                               .y = int(event->y),
                               .modifiers = int16_t(modifiersOf(event->state))};
  {
    const ClickScope scope;
    const OnPage underMouse(*view, view->pageAt(message.x, message.y));
    bool isTaken = false;
    // Walks over a copy but looks each hook up in the live list, so that one which an earlier hook
    // has just unregistered is not called. The first hook that takes the release ends the offer.
    for (const MouseProcedure& hook : std::vector(mouseProcedures()))
      if (!isTaken && std::ranges::count(mouseProcedures(), hook))
        shielded([&] { isTaken = hook.procedure(&message, hook.clientData); });
  }
  readjustCursor(message.pageView);
  interfaceChanged();
  return TRUE;
}

gboolean PageInput::moved(GdkEventMotion* event) {
  if (!(event->state & GDK_BUTTON1_MASK)) wasPressedHere_ = false;  // a tool's own loop has taken the release
  if (!viewUnderMouse(area_) || event->window != area_.window()) return TRUE;
  // Kept because the view may be gone once the comments have heard of the pointer.
  const HVPageView handle = area_.view()->handle();
  pointerMovedTo(*area_.view(), int(event->x), int(event->y));
  if (PageView* view = findPageView(handle)) adjustCursor(*view, int(event->x), int(event->y));
  return TRUE;
}

gboolean PageInput::left(GdkEventCrossing* event) {
  if (!(event->state & GDK_BUTTON1_MASK)) wasPressedHere_ = false;
  pointerLeftComments();
  HVTool* tool = activeTool();
  if (area_.view() && tool->doLeave) shielded([&] { tool->doLeave(tool, area_.view()->handle()); });
  return FALSE;
}

gboolean PageInput::turned(GdkEventScroll* event) {
  PageView* view = area_.view();
  if (!view) return TRUE;
  // Up and left count as back. With Shift, a wheel turned down scrolls 110 pixels to the right
  // instead of down.
  const bool isBack = event->direction == GDK_SCROLL_UP || event->direction == GDK_SCROLL_LEFT;
  const int direction = isBack ? -1 : 1;
  if (event->state & GDK_CONTROL_MASK) {
    // The sign is turned round: a wheel turned up scrolls by -1 but zooms by +1 step, with the
    // place of the pointer handed along.
    view->zoomBySteps(-direction, DevicePoint{int(event->x), int(event->y)});
  } else if (event->direction == GDK_SCROLL_LEFT || event->direction == GDK_SCROLL_RIGHT ||
             (event->state & GDK_SHIFT_MASK)) {
    area_.scrollSmoothly(direction * kWheelStep, 0);
  } else {
    area_.scrollSmoothly(0, direction * kWheelStep);
  }
  return TRUE;
}

gboolean PageInput::typed(GdkEventKey* event) {
  PageView* view = area_.view();
  if (!view || !gtk_widget_has_focus(canvas_)) return FALSE;  // a note on the page may have left it over
  const HVPageView handle = view->handle();
  const uint16_t modifiers = modifiersOf(event->state);
  // The Menu key and F10 with Shift and no other modifier ask for a menu. Every other key goes
  // through the chain, and a false answer leaves it to GTK.
  if (event->keyval != GDK_KEY_Menu && (event->keyval != GDK_KEY_F10 || modifiers != kShiftKey))
    return useKey(handle, keyCodeOf(*event), modifiers);
  // There is no click to place the menu by, so the page menu opens in the middle and a third of
  // the way down: at 450, 200 in a view of 900 by 600.
  shielded([&] {
    if (!showMenuOfSelectedComment(*view))
      showPageMenu(handle, pageViewOf(handle).width() / 2, pageViewOf(handle).height() / 3);
  });
  interfaceChanged();
  return TRUE;
}

void providePageInput() {
  HostTable& view = *gHavrViewHFT;
  // Menus are placed on the screen, while callers give a point in the view. With the window's
  // origin at 200, 100 the point 30, 40 becomes 230, 140. A view without a window answers null.
  view.provide<HavrView::popMenuUp, [](HVPageView handle, HVMenu menu, int32_t x, int32_t y) -> HVMenuItem {
    const PageArea* area = PageArea::of(handle);
    if (!area || !area->window()) return nullptr;
    int left = 0, top = 0;
    gdk_window_get_origin(area->window(), &left, &top);
    return runMenu(menu, {left + x, top + y});
  }>();
  view.provide<HavrView::sendKeyDown, &sendKeyDown>();
  view.provide<HavrView::annotationHasFocus, [](HVPageView handle, PDAnnot annotation) {
    const PageView* shown = findPageView(handle);
    // The view's own field is empty when nothing has the focus, so without the test of the
    // annotation an empty one would seem to have it.
    return shown && annotation && shown->focusAnnotation == annotation;
  }>();
  view.provide<HavrView::setFocusAnnotation, [](HVPageView handle, PDAnnot annotation, int32_t) {
    pageViewOf(handle).focusAnnotation = annotation;
  }>();
  view.provide<HavrView::clearFocusAnnotation, [](HVPageView handle) {
    PageView& shown = pageViewOf(handle);
    shown.focusAnnotation = {};
    endEdit(shown.shownDocument());
  }>();
  view.provide<HavrView::registerMouseProcedure, [](HavrView::MouseProcedure* procedure, void* clientData) {
    mouseProcedures().push_back({procedure, clientData});
  }>();
  view.provide<HavrView::unregisterMouseProcedure, [](HavrView::MouseProcedure* procedure, void* clientData) {
    // A registration is known by procedure and client data together. One call removes every equal
    // entry, even if it was registered twice.
    std::erase(mouseProcedures(), MouseProcedure{procedure, clientData});
  }>();
  view.provide<HavrView::registerKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    keyProcedures().push_back({procedure, clientData});
  }>();
  view.provide<HavrView::unregisterKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    std::erase(keyProcedures(), KeyProcedure{procedure, clientData});
  }>();
}

}  // namespace viewer
