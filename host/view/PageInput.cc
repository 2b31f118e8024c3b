/*
 * Turns what mouse, wheel and keyboard do on the canvas of a page area into actions on its page
 * view. GTK signals arrive at the methods of PageInput, which offer an event first to an open edit
 * or to registered key procedures, then to the active tool, and fall back on selecting comments,
 * the context menu or scrolling. Since plug-in code runs in between and may close the document,
 * views are looked up again by their handle. The last function offers key handling, popup menus
 * and annotation focus to plug-ins.
 */
#include "host/view/PageInput.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/HostStart.h"
#include "host/pdf/Annotations.h"
#include "host/view/Callback.h"
#include "host/view/CommentCommands.h"
#include "host/view/Cursors.h"
#include "host/view/EditControl.h"
#include "host/view/Input.h"
#include "host/view/InterfaceState.h"
#include "host/view/MenuWidgets.h"
#include "host/view/Menus.h"
#include "host/view/PageArea.h"
#include "host/view/SelectTool.h"
#include "host/view/SelectedComments.h"
#include "host/view/Signals.h"
#include "host/view/Tools.h"

namespace viewer {
namespace {

constexpr int kWheelStep = 110;  // pixels
constexpr int kArrowStep = 60;

using KeyProcedure = Callback<HavrView::KeyProcedure>;
// Callers run in the order of registration. The list is allocated and not destroyed, so it stays
// usable while the program exits.
std::vector<KeyProcedure>& keyProcedures() {
  static auto& procedures = *new std::vector<KeyProcedure>;
  return procedures;
}
// The page under the mouse is the current one for whoever handles the event.
class PageUnderMouse {
 public:
  // For an empty document nothing is changed and before_ stays at -1, which tells the destructor
  // that there is nothing to restore.
  PageUnderMouse(PageView& view, int x, int y) : handle_(view.handle()) {
    if (view.layout().count()) before_ = view.setConversionPage(view.pageAt(x, y));
  }
  // The event may have closed the view or removed pages, so the view is found again by its handle
  // and the old page is checked against the present count.
  ~PageUnderMouse() {
    PageView* view = findPageView(handle_);
    if (view && before_ >= 0 && before_ < view->layout().count()) view->setConversionPage(before_);
  }
  // A copy would put the former page back when it dies, while the event is still being handled.
  PageUnderMouse(const PageUnderMouse&) = delete;
  PageUnderMouse& operator=(const PageUnderMouse&) = delete;

 private:
  HVPageView handle_;
  int before_ = -1;
};

// Those of plug-ins offer their clicks to the comments themselves.
bool isOwnTool(HVTool* tool) { return tool == handTool() || tool == selectTool() || tool == textEditsTool(); }

// Whether a procedure that a tool may lack has handled the event.
template <class Result, class... Parameters, class... Arguments>
bool handledBy(HVTool* tool, Result (*procedure)(HVTool*, Parameters...), Arguments... arguments) {
  // Stays false when the procedure is missing or fails, so the caller goes on as if nobody had
  // wanted the event. The arguments are converted to the types that the procedure declares, for
  // example an int click count to a narrower integer.
  bool handled = false;
  if (tool && procedure) shielded([&] { handled = procedure(tool, Parameters(arguments)...); });
  return handled;
}

// A comment without a popup is left alone.
void openNote(PDAnnot comment) {
  if (const PDAnnot popup = popupOf(comment))
    shielded([popup] { HavrViewUserInterface::focusPopup(popup, PDPage(), 0); });
}

// What a key does besides scrolling. True: somebody has used it.
bool useKey(HVPageView handle, uint16_t key, uint16_t modifiers) {
  // Key code 0 is offered to nobody, and the interface is not told of a change; typed() still
  // tries to scroll with such a key.
  if (key == 0) return false;
  interfaceChanged();
  // Goes through a copy, because a procedure may register or unregister others while it runs,
  // which would invalidate the iteration over the list itself. The first one that returns true
  // ends the search.
  for (const KeyProcedure& procedure : std::vector(keyProcedures())) {
    bool handled = false;
    shielded([&] { handled = procedure.procedure(handle, key, modifiers, procedure.clientData); });
    if (handled) return true;
  }
  HVTool* tool = activeTool();
  if (handledBy(tool, tool->doKeyDown, key, modifiers)) return true;
  const PageView* view = findPageView(handle);  // somebody may have closed the document
  // Deleting comes last, so a key procedure or the tool can claim the deletion key for something
  // else.
  if (!view || !HavrView::isDeletionKey(key, modifiers) || !canDeleteSelected(view->shownDocument())) return false;
  deleteSelected(view->shownDocument());
  return true;
}

// Keys sent by plug-ins take this way instead of typed(): they do not scroll, and whether somebody
// used them is not reported. Escape ends an open edit before any key procedure sees it; without an
// edit it is a key like others.
void sendKeyDown(HVPageView handle, int32_t key, int32_t modifiers, int32_t) {
  constexpr int32_t kEscape = 0x1B;
  const HVDoc document = pageViewOf(handle).shownDocument();
  if (key == kEscape && activeEdit(document))
    endEdit(document);
  else
    useKey(handle, uint16_t(key), uint16_t(modifiers));
}

}  // namespace

PageInput::PageInput(PageArea& area, GtkWidget* canvas) : area_(area), canvas_(canvas) {
  // GDK reports to a widget just the kinds of events that its mask names, so a handler connected
  // below also needs its bit here.
  gtk_widget_add_events(canvas, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_POINTER_MOTION_MASK |
                                    GDK_LEAVE_NOTIFY_MASK | GDK_SCROLL_MASK | GDK_KEY_PRESS_MASK);
  connect<&PageInput::pressed>(canvas, "button-press-event", this);
  connect<&PageInput::moved>(canvas, "motion-notify-event", this);
  connect<&PageInput::left>(canvas, "leave-notify-event", this);
  connect<&PageInput::turned>(canvas, "scroll-event", this);
  connect<&PageInput::typed>(canvas, "key-press-event", this);
}

PageInput::~PageInput() {
  // The handlers were connected with this object as their data, so matching on the data finds them
  // without keeping their ids. Left connected, they would call a destroyed object.
  g_signal_handlers_disconnect_matched(canvas_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
}

// Each press is compared with the one before it, not with the first of the series. With limits of
// 5 pixels and 400 ms, presses at x = 100, 103 and 107, each 200 ms apart, count 1, 2 and 3,
// though the last is 7 pixels from the first. One that comes too late or too far away starts again
// at 1.
int PageInput::countClick(const GdkEventButton& event) {
  int32_t distance = 0, time = 0;
  HavrViewUserInterface::doubleClickLimits(&distance, &time);
  const bool continues = event.time - clickTime_ <= guint32(time) && std::abs(int(event.x) - clickX_) <= distance &&
                         std::abs(int(event.y) - clickY_) <= distance;
  clicks_ = continues ? clicks_ + 1 : 1;
  clickTime_ = event.time;
  clickX_ = int(event.x);
  clickY_ = int(event.y);
  return clicks_;
}

gboolean PageInput::pressed(GdkEventButton* event) {
  // GDK sends extra events for double and triple clicks besides the plain presses. They are
  // swallowed, since countClick() does the counting and would count them twice.
  if (event->type != GDK_BUTTON_PRESS) return TRUE;
  area_.takeFocus();
  PageView* view = area_.view();
  if (!view) return TRUE;
  const int x = int(event->x);
  const int y = int(event->y);
  const ClickScope click;
  // Lives to the end of the method, so tools, comments and the context menu all work with the page
  // under the mouse.
  const PageUnderMouse page(*view, x, y);
  const HVPageView handle = view->handle();
  const int16_t modifiers = int16_t(modifiersOf(event->state));
  const int clicks = countClick(*event);
  // A press inside the open edit belongs to it alone: no tool gets it, and other buttons than the
  // first do nothing there.
  if (EditControl* edit = EditControl::of(handle); edit && edit->isAt(x, y)) {
    if (event->button == 1) edit->press(x, y, clicks, modifiers & kShiftKey);
    return TRUE;
  }
  HVTool* tool = activeTool();
  // Those of plug-ins end an edit themselves: for some of them the click does nothing more then.
  if (isOwnTool(tool)) endEdit(view->shownDocument());
  switch (event->button) {
    case 1:
      // With the host's own tools a comment takes the click before the tool does. When none is
      // hit, the click goes on to the tool.
      if (isOwnTool(tool) && clickComment(*view, x, y)) {
        // Exactly 2, so that a third quick click does not open the note again.
        if (clicks == 2) openNote(commentAt(*view, x, y));
        break;
      }
      handledBy(tool, tool->doClick, handle, x, y, modifiers, clicks);
      break;
    case 2:  // the middle button moves the page with every tool
      tool = HavrView::defaultTool();
      handledBy(tool, tool->doClick, handle, x, y, modifiers, clicks);
      break;
    case 3:
      // A tool that handles the right click suppresses the menu. Otherwise the comment under the
      // mouse is selected first, so that the menu opens with that selection.
      if (handledBy(tool, tool->doRightClick, handle, x, y, modifiers, clicks)) break;
      if (const PDAnnot comment = commentAt(*view, x, y)) selectComment(view->shownDocument(), comment);
      showContextMenu(*event);
      break;
  }
  interfaceChanged();
  return TRUE;
}

void PageInput::showContextMenu(const GdkEventButton& event) {
  // Menus are placed on the screen, hence the root coordinates; event.x and event.y count from the
  // canvas.
  runMenu(newContextMenu("Page").get(), {int(event.x_root), int(event.y_root), event.button});
}

gboolean PageInput::moved(GdkEventMotion* event) {
  PageView* view = area_.view();
  if (!view) return TRUE;
  const int x = int(event->x);
  const int y = int(event->y);
  const PageUnderMouse page(*view, x, y);
  // Over an open edit the tool is not asked for a cursor. Elsewhere the arrow is the fallback when
  // the tool lacks a procedure or declines.
  if (const EditControl* edit = EditControl::of(view->handle()); edit && edit->isAt(x, y)) {
    setCursor(kTextCursor);
    return TRUE;
  }
  HVTool* tool = activeTool();
  if (!handledBy(tool, tool->adjustCursor, view->handle(), x, y)) setCursor(kArrowCursor);
  return TRUE;
}

gboolean PageInput::left(GdkEventCrossing*) {
  HVTool* tool = activeTool();
  if (area_.view() && tool->doLeave) shielded([&] { tool->doLeave(tool, area_.view()->handle()); });
  // Unlike the other mouse handlers this one lets the event go on to further handlers.
  return FALSE;
}

gboolean PageInput::turned(GdkEventScroll* event) {
  PageView* view = area_.view();
  if (!view) return TRUE;
  // Up and left count as back, -1. With Control the sign is turned round: wheel up gives
  // zoomBySteps() +1, with the mouse position as its point. Without Control, wheel up scrolls by
  // -110 pixels, vertically or, with Shift, horizontally.
  const bool isBack = event->direction == GDK_SCROLL_UP || event->direction == GDK_SCROLL_LEFT;
  const int direction = isBack ? -1 : 1;
  if (event->state & GDK_CONTROL_MASK) {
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
  // A used key must not scroll as well. The second test matters when nobody used it but somebody
  // closed the view meanwhile, because scrollByKey() relies on there being one.
  if (useKey(handle, keyCodeOf(*event), modifiersOf(event->state)) || !findPageView(handle)) return TRUE;
  return scrollByKey(*event);
}

// Needs a view in the area. True means that the key is used up, even if nothing could move; false
// lets GTK pass it on.
bool PageInput::scrollByKey(const GdkEventKey& event) {
  PageView& view = *area_.view();
  // Combinations with Control or Alt are left to others, such as menu shortcuts.
  if (event.state & (GDK_CONTROL_MASK | GDK_MOD1_MASK)) return false;
  // Keeps 60 pixels of the old view in sight: a height of 800 scrolls by 740. Low windows still
  // move by one arrow step, so a height of 100 scrolls by 60, not 40.
  const int screenful = std::max(kArrowStep, view.height() - kArrowStep);
  const bool isFirst = view.currentPage() <= 0;
  switch (event.keyval) {
    case GDK_KEY_Up:
    case GDK_KEY_KP_Up:
      area_.scrollSmoothly(0, -kArrowStep);
      return true;
    case GDK_KEY_Down:
    case GDK_KEY_KP_Down:
      area_.scrollSmoothly(0, kArrowStep);
      return true;
    case GDK_KEY_Left:
    case GDK_KEY_KP_Left:
      // The arrow moves sideways while the view can scroll that way at all, and turns the page
      // when the whole width is visible. On the first page it then does nothing.
      if (view.largestScrollX() > 0)
        area_.scrollSmoothly(-kArrowStep, 0);
      else if (!isFirst)
        view.goToPage(view.currentPage() - 1);
      return true;
    case GDK_KEY_Right:
    case GDK_KEY_KP_Right:
      if (view.largestScrollX() > 0)
        area_.scrollSmoothly(kArrowStep, 0);
      else
        view.goToPage(view.currentPage() + 1);
      return true;
    case GDK_KEY_Page_Up:
    case GDK_KEY_KP_Page_Up:
      area_.scrollSmoothly(0, -screenful);
      return true;
    case GDK_KEY_Page_Down:
    case GDK_KEY_KP_Page_Down:
      area_.scrollSmoothly(0, screenful);
      return true;
    case GDK_KEY_space:
      area_.scrollSmoothly(0, event.state & GDK_SHIFT_MASK ? -screenful : screenful);
      return true;
    case GDK_KEY_Home:
    case GDK_KEY_KP_Home:
      view.goToPage(0);
      return true;
    case GDK_KEY_End:
    case GDK_KEY_KP_End:
      // Page numbers start at 0, so 10 pages end at 9.
      view.goToPage(view.layout().count() - 1);
      return true;
    default:
      return false;
  }
}

void providePageInput() {
  HostTable& view = *gHavrViewHFT;
  // The caller's point counts from the page area's window, runMenu() wants the screen. With the
  // window at (200, 150), the point (10, 20) becomes (210, 170). Null when the view has no area or
  // no window yet.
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
    return shown && annotation && shown->focusAnnotation == annotation;
  }>();
  // Just records the annotation; annotationHasFocus compares with this record.
  view.provide<HavrView::setFocusAnnotation, [](HVPageView handle, PDAnnot annotation, int32_t) {
    pageViewOf(handle).focusAnnotation = annotation;
  }>();
  // Giving up the focus also ends the edit that is open in the document.
  view.provide<HavrView::clearFocusAnnotation, [](HVPageView handle) {
    PageView& shown = pageViewOf(handle);
    shown.focusAnnotation = {};
    endEdit(shown.shownDocument());
  }>();
  view.provide<HavrView::registerKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    keyProcedures().push_back({procedure, clientData});
  }>();
  // Procedure and client data together identify an entry. A pair that was registered twice is
  // called twice, and one call here removes both.
  view.provide<HavrView::unregisterKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    std::erase(keyProcedures(), KeyProcedure{procedure, clientData});
  }>();
}

}  // namespace viewer
