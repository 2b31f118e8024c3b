#include "host/view/input/PageInput.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/Callback.h"
#include "host/view/Signals.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/EditControl.h"
#include "host/view/input/Input.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/CommentCommands.h"
#include "host/view/menus/InterfaceState.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/PageArea.h"

namespace viewer {
namespace {

constexpr int kWheelStep = 110;  // pixels
constexpr int kArrowStep = 60;

using KeyProcedure = Callback<HavrView::KeyProcedure>;
std::vector<KeyProcedure>& keyProcedures() {
  static auto& procedures = *new std::vector<KeyProcedure>;
  return procedures;
}

// The page under the mouse is the current one for whoever handles the event.
class PageUnderMouse {
 public:
  PageUnderMouse(PageView& view, int x, int y) : handle_(view.handle()) {
    if (view.layout().count()) before_ = view.setConversionPage(view.pageAt(x, y));
  }
  ~PageUnderMouse() {
    PageView* view = findPageView(handle_);
    if (view && before_ >= 0 && before_ < view->layout().count()) view->setConversionPage(before_);
  }
  PageUnderMouse(const PageUnderMouse&) = delete;
  PageUnderMouse& operator=(const PageUnderMouse&) = delete;

 private:
  HVPageView handle_;
  int before_ = -1;
};

// Whether the tool is the host's. The tools of plug-ins offer their clicks to the comments themselves.
bool isOwnTool(HVTool* tool) { return tool == handTool() || tool == selectTool() || tool == textEditsTool(); }

// Whether a procedure that a tool may lack has handled the event.
template <class Result, class... Parameters, class... Arguments>
bool handledBy(HVTool* tool, Result (*procedure)(HVTool*, Parameters...), Arguments... arguments) {
  bool handled = false;
  if (tool && procedure) shielded([&] { handled = procedure(tool, Parameters(arguments)...); });
  return handled;
}

void openNote(PDAnnot comment) {
  if (const PDAnnot popup = popupOf(comment))
    shielded([popup] { HavrViewUserInterface::focusPopup(popup, PDPage(), 0); });
}

void turnPages(PageView& view, int pages) {
  const int page = view.currentPage() + pages;
  if (page >= 0 && page < view.layout().count()) view.goToPage(page);
}

bool scrollByKey(PageArea& area, uint16_t key, uint16_t modifiers) {
  PageView& view = *area.view();
  if (modifiers & (kControlKey | kAltKey)) return false;
  const int screenful = std::max(kArrowStep, view.height() - kArrowStep);
  const bool isWide = view.largestScrollX() > 0;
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
      area.scrollSmoothly(0, -screenful);
      return true;
    case kPageDownKey:
      area.scrollSmoothly(0, screenful);
      return true;
    case ' ':
      area.scrollSmoothly(0, modifiers & kShiftKey ? -screenful : screenful);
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

// Offers a key to plug-ins, the tool and the page, in this order. True when one of them has used it.
bool useKey(HVPageView handle, uint16_t key, uint16_t modifiers) {
  if (key == 0) return false;
  interfaceChanged();
  if (isTakenByPlugin(handle, key, modifiers)) return true;
  HVTool* tool = activeTool();
  if (handledBy(tool, tool->doKeyDown, key, modifiers)) return true;
  const PageView* view = findPageView(handle);
  if (!view) return true;  // somebody has closed the document
  if (HavrView::isDeletionKey(key, modifiers) && canDeleteSelected(view->shownDocument())) {
    deleteSelected(view->shownDocument());
    return true;
  }
  PageArea* const area = PageArea::of(handle);
  return area && scrollByKey(*area, key, modifiers);
}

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
  return key != 0 && offerTextToPlugins(view, toUTF8(std::u16string(1, key)), modifiers);
}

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

PageInput::PageInput(PageArea& area, GtkWidget* canvas) : area_(area), canvas_(canvas) {
  gtk_widget_add_events(canvas, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_POINTER_MOTION_MASK |
                                    GDK_LEAVE_NOTIFY_MASK | GDK_SCROLL_MASK | GDK_KEY_PRESS_MASK);
  connect<&PageInput::pressed>(canvas, "button-press-event", this);
  connect<&PageInput::moved>(canvas, "motion-notify-event", this);
  connect<&PageInput::left>(canvas, "leave-notify-event", this);
  connect<&PageInput::turned>(canvas, "scroll-event", this);
  connect<&PageInput::typed>(canvas, "key-press-event", this);
}

PageInput::~PageInput() {
  g_signal_handlers_disconnect_matched(canvas_, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
}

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
  if (event->type != GDK_BUTTON_PRESS) return TRUE;
  area_.takeFocus();
  PageView* view = area_.view();
  if (!view) return TRUE;
  const int x = int(event->x);
  const int y = int(event->y);
  const ClickScope click;
  const PageUnderMouse page(*view, x, y);
  const HVPageView handle = view->handle();
  const int16_t modifiers = int16_t(modifiersOf(event->state));
  const int clicks = countClick(*event);
  if (EditControl* edit = EditControl::of(handle); edit && edit->isAt(x, y)) {
    if (event->button == 1) edit->press(x, y, clicks, modifiers & kShiftKey);
    return TRUE;
  }
  HVTool* tool = activeTool();
  // The tools of plug-ins end an edit themselves: for some of them the click does nothing more then.
  if (isOwnTool(tool)) endEdit(view->shownDocument());
  switch (event->button) {
    case 1:
      if (isOwnTool(tool) && clickComment(*view, x, y)) {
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
      if (handledBy(tool, tool->doRightClick, handle, x, y, modifiers, clicks)) break;
      if (const PDAnnot comment = commentAt(*view, x, y)) selectComment(view->shownDocument(), comment);
      showContextMenu(*event);
      break;
  }
  interfaceChanged();
  return TRUE;
}

void PageInput::showContextMenu(const GdkEventButton& event) {
  runMenu(newContextMenu("Page").get(), {int(event.x_root), int(event.y_root), event.button});
}

gboolean PageInput::moved(GdkEventMotion* event) {
  PageView* view = area_.view();
  if (!view) return TRUE;
  const int x = int(event->x);
  const int y = int(event->y);
  const PageUnderMouse page(*view, x, y);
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
  return FALSE;
}

gboolean PageInput::turned(GdkEventScroll* event) {
  PageView* view = area_.view();
  if (!view) return TRUE;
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
  return useKey(view->handle(), keyCodeOf(*event), modifiersOf(event->state));
}

void providePageInput() {
  HostTable& view = *gHavrViewHFT;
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
  view.provide<HavrView::setFocusAnnotation, [](HVPageView handle, PDAnnot annotation, int32_t) {
    pageViewOf(handle).focusAnnotation = annotation;
  }>();
  view.provide<HavrView::clearFocusAnnotation, [](HVPageView handle) {
    PageView& shown = pageViewOf(handle);
    shown.focusAnnotation = {};
    endEdit(shown.shownDocument());
  }>();
  view.provide<HavrView::registerKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    keyProcedures().push_back({procedure, clientData});
  }>();
  view.provide<HavrView::unregisterKeyProcedure, [](HavrView::KeyProcedure* procedure, void* clientData) {
    std::erase(keyProcedures(), KeyProcedure{procedure, clientData});
  }>();
}

}  // namespace viewer
