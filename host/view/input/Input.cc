#include "host/view/input/Input.h"

#include <gdk/gdkkeysyms.h>
#include <gdk/gdkx.h>
#include <gtk/gtk.h>
#include <poll.h>

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>

#include "host/api/viewer/InputPauses.h"
#include "host/api/viewer/Tools.h"
#include "host/core/HostStart.h"
#include "host/view/input/Dragging.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/LongWork.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Keys.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

using HavrViewUserInterface::HVMouseEvent;
using enum HVMouseEvent;

constexpr int kRest = 8;        // milliseconds
constexpr guint32 kStale = 40;  // a loop that is so many milliseconds behind the mouse catches up before it repaints
// Input methods hand back the keys that they have no use for, within so many microseconds. Until then the next key
// waits.
constexpr gint64 kToCompose = 10'000;

using Event = KeptInput::value_type;

// The mouse and the modifier keys as of the last event that the loop inside a click has got.
struct Pointer {
  GdkWindow* window;
  int x, y;
  guint state;
  guint heldButton;  // 0: none
  guint32 clickTime;
  int depth = g_main_depth();  // of the click; menus and dialogs inside it lie deeper
};

struct State {
  std::deque<Event> waiting;
  KeptInput kept;                        // for windows that cannot get it yet
  size_t late = 0;                       // of those that wait, the first ones were kept before
  gint64 nextReplay = 0;                 // in monotonic microseconds
  guint32 lastPress = 0;                 // of a key or a button, but for Escape
  guint16 pressedKey = 0;                // 0: a button
  const GtkWidget* pressedIn = nullptr;  // its window; only to be compared: it may have closed
  std::optional<Pointer> pointer;
  bool placeIsUnread = false;
  bool escapePressed = false;
  bool pressedElsewhere = false;
  int clicks = 0;
  int pauses = 0;
  int depthOfOthers = 0;  // in the main loop, of what is heard between two clicks. 0: nothing
};
State& state() {
  static State& instance = *new State;
  return instance;
}

// Answers whether a tool waits in its loop for the next click of a shape, perhaps for minutes.
bool isBetweenClicks() { return state().pointer && !state().pointer->heldButton; }

// Also where the pointer goes, and a request to close a window.
bool isFromUser(const GdkEvent& event) {
  constexpr GdkEventType kTypes[] = {GDK_MOTION_NOTIFY,  GDK_BUTTON_PRESS, GDK_2BUTTON_PRESS, GDK_3BUTTON_PRESS,
                                     GDK_BUTTON_RELEASE, GDK_ENTER_NOTIFY, GDK_LEAVE_NOTIFY,  GDK_SCROLL,
                                     GDK_KEY_PRESS,      GDK_KEY_RELEASE,  GDK_DELETE};
  return event.any.window && std::ranges::find(kTypes, event.type) != std::end(kTypes);
}

// Whether the event only moves the pointer or scrolls pages. That never has to wait, unless it belongs to what waits
// already: a button takes no click without the pointer, and a stroke goes where the pointer went.
bool isHarmless(const GdkEvent& event) {
  constexpr GdkEventType kMoves[] = {GDK_MOTION_NOTIFY, GDK_ENTER_NOTIFY, GDK_LEAVE_NOTIFY};
  return state().kept.empty() && (std::ranges::find(kMoves, event.type) != std::end(kMoves) ||
                                  (event.type == GDK_SCROLL && PageArea::isPageWindow(event.any.window)));
}

// A modal window that takes no keyboard only tells what the viewer waits for. The others get their input afterwards.
bool isKeptByWait(const GdkEvent& event) {
  GtkWidget* const grab = gtk_grab_get_current();
  GtkWidget* const front = grab ? gtk_widget_get_toplevel(grab) : nullptr;
  GtkWidget* const window = windowAt(event.any.window);
  if (window == front || !GTK_IS_DIALOG(front) || gtk_window_get_accept_focus(GTK_WINDOW(front))) return false;
  if (isEscape(event) && comesAfterPause(event) && lowestWindowOf(window) == lowestWindowOf(front))
    gtk_dialog_response(GTK_DIALOG(front), GTK_RESPONSE_CANCEL);
  else
    keepInput(event);
  return true;
}

void handOut(GdkEvent* event) {
  if (event->type == GDK_BUTTON_PRESS || (event->type == GDK_KEY_PRESS && !isEscape(*event))) {
    state().lastPress = gdk_event_get_time(event);
    state().pressedKey = event->type == GDK_KEY_PRESS ? event->key.hardware_keycode : 0;
    state().pressedIn = windowAt(event->any.window);
  }
  if (isFromUser(*event) && !isHarmless(*event) && (isKeptByWait(*event) || isKeptByLongWork(*event))) return;
  if (noteEvent(*event)) gtk_main_do_event(event);
}

// --- Events that wait --------------------------------------------------------------------------------------

bool canGoOn(const Event& event) {
  if (gdk_window_is_destroyed(event->any.window)) return true;  // to nowhere
  GtkWidget* const window = windowAt(event->any.window);
  return !isBehindQuestion(window) && !isHeldByLongWork(window);
}

gboolean isReplayDue(GSource*, gint* timeout) {
  if (state().pauses) return FALSE;
  if (std::ranges::any_of(state().kept, &canGoOn)) {
    state().late += state().kept.size();
    replayInput(std::exchange(state().kept, {}));
  }
  if (state().waiting.empty()) return FALSE;
  const gint64 rest = state().nextReplay - g_get_monotonic_time();
  if (rest > 0) *timeout = int(rest / 1000) + 1;
  return rest <= 0;
}

// Replays one event. It may begin another drag, which then reads those behind it, or open a question, which they were
// typed ahead for.
gboolean replay(GSource*, GSourceFunc, gpointer) {
  if (state().waiting.empty()) return G_SOURCE_CONTINUE;
  const Event event = std::move(state().waiting.front());
  state().waiting.pop_front();
  if (state().late > 0) {
    state().late--;
    if (event->type == GDK_KEY_PRESS) state().nextReplay = g_get_monotonic_time() + kToCompose;
  }
  if (!gdk_window_is_destroyed(event->any.window)) handOut(event.get());
  return G_SOURCE_CONTINUE;
}

// From now on the main loop replays what waits, before anything newer.
void beginReplaying() {
  static GSourceFuncs functions{};
  functions.prepare = &isReplayDue;
  functions.dispatch = &replay;
  GSource* const source = g_source_new(&functions, sizeof(GSource));
  g_source_set_priority(source, G_PRIORITY_HIGH);
  g_source_set_can_recurse(source, TRUE);
  g_source_attach(source, nullptr);
  g_source_unref(source);
}

void takeIn(GdkEvent* event) {
  if (isFromUser(*event))
    state().waiting.emplace_back(gdk_event_copy(event));
  else
    handOut(event);
}

// Programs may press several keys in one millisecond.
bool isHandedBack(const GdkEventKey& key) {
  return gint32(key.time - gdk_event_get_time(state().waiting.front().get())) < 0 ||
         (key.time == state().lastPress && key.hardware_keycode == state().pressedKey);
}

// What is new comes after what waits, but not a key that an input method hands back.
void arrive(GdkEvent* event, gpointer) {
  const bool isNext = state().waiting.empty() || (event->type == GDK_KEY_PRESS && isHandedBack(event->key));
  isNext && !state().pauses ? handOut(event) : takeIn(event);
}

void takeInEvents() {
  while (gdk_events_pending())
    if (const Event event{gdk_event_get()}) takeIn(event.get());
}

// Handles events that are neither mouse nor keyboard, such as a file to open or the end of the session. Answers false
// when the person does something first.
bool hearOthers() {
  constexpr int kMost = 50;
  const InputPause pause;
  const size_t before = state().waiting.size();
  state().depthOfOthers = g_main_depth() + 1;
  for (int count = 0; count < kMost && state().waiting.size() == before; ++count)
    if (!g_main_context_iteration(nullptr, FALSE)) break;
  state().depthOfOthers = 0;
  return state().waiting.size() == before;
}

void repaint() {
  PageArea::takeInPictures();
  gdk_window_process_all_updates();
  gdk_flush();
}

void rest() {
  pollfd display{ConnectionNumber(gdk_x11_get_default_xdisplay()), POLLIN, 0};
  if (gdk_events_pending()) return;
  if (isBetweenClicks() && !hearOthers()) return;
  if (gInsteadOfRest)
    gInsteadOfRest();
  else
    poll(&display, 1, kRest);
}

// --- Reading them inside a loop ------------------------------------------------------------------------------

bool isForLoop(const GdkEvent& event) {
  return state().pointer ? event.any.window == state().pointer->window : PageArea::isPageWindow(event.any.window);
}
bool isButtonForLoop(const Event& event) {
  return (event->type == GDK_BUTTON_PRESS || event->type == GDK_BUTTON_RELEASE) && isForLoop(*event);
}

guint modifierOf(const GdkEventKey& key) {
  if (key.keyval == GDK_KEY_Shift_L || key.keyval == GDK_KEY_Shift_R) return GDK_SHIFT_MASK;
  if (key.keyval == GDK_KEY_Control_L || key.keyval == GDK_KEY_Control_R) return GDK_CONTROL_MASK;
  return key.keyval == GDK_KEY_Alt_L || key.keyval == GDK_KEY_Alt_R ? GDK_MOD1_MASK : 0;
}

bool isInSameWindow(const GdkEvent& event, const Pointer& pointer) {
  return gdk_window_get_toplevel(event.any.window) == gdk_window_get_toplevel(pointer.window);
}

// Answers false when the pointer is where it was, with the same keys held.
bool movePointer(double x, double y, guint mask) {
  std::optional<Pointer>& pointer = state().pointer;
  if (!pointer) return false;
  const bool isNew = int(x) != pointer->x || int(y) != pointer->y || modifiersOf(mask) != modifiersOf(pointer->state);
  pointer->x = int(x);
  pointer->y = int(y);
  pointer->state = mask;
  state().placeIsUnread |= isNew;
  return isNew;
}

bool isForWholeDocument(const Event& event) {
  if (event->type != GDK_KEY_PRESS) return false;
  const HVMenuItem item = shortcutFor(event->key);
  return item && item->menu && item->menu->name == atom("File");
}

// Answers whether the loop has used the event up. Between the clicks of a shape keys are not for what comes after it: a
// Delete would then remove the shape. But people who save, print or close the document are done with the shape.
bool use(const Event& event) {
  std::optional<Pointer>& pointer = state().pointer;
  switch (event->type) {
    case GDK_MOTION_NOTIFY:
      if (isForLoop(*event)) movePointer(event->motion.x, event->motion.y, event->motion.state);
      return true;
    case GDK_KEY_PRESS:
    case GDK_KEY_RELEASE:
      if (const guint bit = modifierOf(event->key); bit && pointer) {
        movePointer(pointer->x, pointer->y,
                    event->type == GDK_KEY_PRESS ? pointer->state | bit : pointer->state & ~bit);
        return true;
      }
      state().escapePressed |= isEscape(*event);
      if (isEscape(*event)) return true;
      if (!isBetweenClicks() || !isInSameWindow(*event, *pointer)) return false;
      if (!isForWholeDocument(event)) {
        // People who click once for a callout may begin to type at once.
        if (event->type == GDK_KEY_PRESS && g_unichar_isprint(gdk_keyval_to_unicode(event->key.keyval)) &&
            !(modifiersOf(event->key.state) & (kControlKey | kAltKey)))
          showInWindow(activeDocument(), "Nothing takes text yet. Click the next point first, or press Esc.");
        return true;
      }
      state().pressedElsewhere = true;
      return false;
    case GDK_SCROLL:
      return isForLoop(*event) && scrollDragByWheel(event->scroll);
    case GDK_BUTTON_PRESS:
    case GDK_DELETE:
      state().pressedElsewhere |= isBetweenClicks();
      return false;
    default:
      return false;
  }
}

enum class Places { kNewest, kEach };

// Reads on to the place of the pointer that is wanted, but not past a button. False when there was nothing to read.
bool advance(Places wanted = Places::kNewest) {
  auto& waiting = state().waiting;
  bool hasRead = false;
  for (std::size_t i = 0; i < waiting.size() && !isButtonForLoop(waiting[i]);) {
    const bool isPlace = waiting[i]->type == GDK_MOTION_NOTIFY;
    if (!use(waiting[i])) {
      i++;
      continue;
    }
    waiting.erase(waiting.begin() + std::ptrdiff_t(i));
    hasRead = true;
    if (isPlace && wanted == Places::kEach) break;
  }
  return hasRead;
}

bool isFarBehind() {
  const auto isPlace = [](const Event& event) { return event->type == GDK_MOTION_NOTIFY; };
  const auto& waiting = state().waiting;
  const auto first = std::ranges::find_if(waiting, isPlace);
  const auto last = std::find_if(waiting.rbegin(), waiting.rend(), isPlace);
  return first != waiting.end() && (*last)->motion.time - (*first)->motion.time >= kStale;
}

// Does one turn of a loop. Answers the press or release that is next, once the pointer has come to its place.
Event step(Places wanted = Places::kNewest) {
  takeInEvents();
  if (wanted == Places::kNewest || !isFarBehind()) repaint();
  std::optional<Pointer>& pointer = state().pointer;
  if (pointer && pointer->heldButton) scrollDragAtEdge(pointer->window, pointer->x, pointer->y);
  state().placeIsUnread = true;
  if (advance(wanted)) return nullptr;
  auto& waiting = state().waiting;
  const auto next = std::ranges::find_if(waiting, &isButtonForLoop);
  if (next == waiting.end()) {
    // A menu or a dialog may have got the release.
    if (pointer && pointer->heldButton && !isAnyButtonDown() && !gdk_events_pending()) pointer->heldButton = 0;
    if (!state().pressedElsewhere) rest();
    return nullptr;
  }
  if (movePointer((*next)->button.x, (*next)->button.y, (*next)->button.state)) return nullptr;
  Event event = std::move(*next);
  waiting.erase(next);
  const bool isPress = event->type == GDK_BUTTON_PRESS;
  if (pointer) pointer->clickTime = event->button.time;
  if (pointer && isPress && !pointer->heldButton) pointer->heldButton = event->button.button;
  if (pointer && !isPress && pointer->heldButton == event->button.button) pointer->heldButton = 0;
  if (!isPress) handOut(event.get());
  return event;
}

HVMouseEvent nextMouseEvent(HVPageView) {
  const Event event = hasScreen() ? step() : nullptr;
  if (!event)
    return std::exchange(state().pressedElsewhere, false) ? HavrViewUserInterface::kPressElsewhere : kNoMouseEvent;
  if (event->button.button == 3) return event->type == GDK_BUTTON_PRESS ? kContextPress : kNoMouseEvent;
  if (event->button.button != 1) return kNoMouseEvent;
  return event->type == GDK_BUTTON_PRESS ? kMousePress : kMouseRelease;
}

// Inside a click, Escape counts when the loop has come to it.
bool cancelRequested(int32_t mode) {
  if (mode == 1) return std::exchange(state().escapePressed, false);
  if (!hasScreen()) return state().escapePressed;
  takeInEvents();
  auto& waiting = state().waiting;
  const auto end = state().pointer ? std::ranges::find_if(waiting, &isButtonForLoop) : waiting.end();
  if (const auto escape = std::find_if(waiting.begin(), end, [](const Event& event) { return isEscape(*event); });
      escape != end) {
    waiting.erase(escape);
    state().escapePressed = true;
  }
  if (!state().pointer || !state().pointer->heldButton) repaint();
  return state().escapePressed;
}

}  // namespace

ClickScope::ClickScope() {
  state().clicks++;
  state().escapePressed = state().pressedElsewhere = false;
  if (const Event event{hasScreen() ? gtk_get_current_event() : nullptr}; event && event->type == GDK_BUTTON_PRESS) {
    const GdkEventButton& press = event->button;
    state().pointer = {press.window, int(press.x), int(press.y), press.state, press.button, press.time};
    state().placeIsUnread = true;
  }
}

ClickScope::~ClickScope() {
  if (--state().clicks) return;
  state().pointer.reset();
  state().escapePressed = false;
  endDrag();
}

InputPause::InputPause() { state().pauses++; }
InputPause::~InputPause() { state().pauses--; }

void replayInput(KeptInput events) {
  auto& waiting = state().waiting;
  waiting.insert(waiting.begin(), std::move_iterator(events.begin()), std::move_iterator(events.end()));
}

void keepInput(const GdkEvent& event) { state().kept.emplace_back(gdk_event_copy(&event)); }

bool isReplayingInput() { return !state().waiting.empty() && !state().pauses; }

bool isEscape(const GdkEvent& event) { return event.type == GDK_KEY_PRESS && event.key.keyval == GDK_KEY_Escape; }

bool comesAfterPause(const GdkEvent& escape) {
  constexpr gint32 kPause = 2000;  // milliseconds
  return state().pressedIn != windowAt(escape.any.window) || gint32(escape.key.time - state().lastPress) >= kPause;
}

bool endShape() {
  const bool waitsForClick = state().depthOfOthers > 0 && state().depthOfOthers == g_main_depth();
  state().pressedElsewhere |= waitsForClick;
  return waitsForClick;
}

namespace {

bool isButtonHeld(Places wanted) {
  if (!hasScreen()) return false;
  const std::optional<Pointer>& pointer = state().pointer;
  if (pointer && !pointer->heldButton) return false;
  step(wanted);
  return pointer ? pointer->heldButton != 0 : isAnyButtonDown();
}

// A tool that shows nothing to drag may draw along the way of the mouse, as a pencil does.
bool isButtonHeldForTool() {
  return isButtonHeld(state().pointer && !showsDrag(state().pointer->window) ? Places::kEach : Places::kNewest);
}

}  // namespace

bool isMouseButtonHeld() { return isButtonHeld(Places::kNewest); }

void pointerIn(GdkWindow* window, int32_t* x, int32_t* y) {
  const std::optional<Pointer>& pointer = state().pointer;
  if (!pointer || pointer->window != window) {
    gdk_window_get_pointer(window, x, y, nullptr);
    return;
  }
  if (!state().placeIsUnread) {
    takeInEvents();
    advance();
  }
  state().placeIsUnread = false;
  *x = pointer->x;
  *y = pointer->y;
}

guint32 eventTime() {
  const guint32 current = gtk_get_current_event_time();
  return state().pointer ? std::max(state().pointer->clickTime, current) : current;
}

uint16_t modifiersOf(guint mask) {
  return uint16_t((mask & GDK_SHIFT_MASK ? kShiftKey : 0) | (mask & GDK_CONTROL_MASK ? kControlKey : 0) |
                  (mask & GDK_MOD1_MASK ? kAltKey : 0));
}

uint16_t modifierKeysNow() {
  if (state().pointer && state().pointer->depth == g_main_depth()) return modifiersOf(state().pointer->state);
  return hasScreen() ? modifiersOf(maskNow()) : 0;
}

uint16_t keyCodeOf(const GdkEventKey& event) {
  const bool isCommand = event.state & (GDK_CONTROL_MASK | GDK_MOD1_MASK);
  switch (event.keyval) {
    case GDK_KEY_BackSpace:
      return kBackspaceKey;
    case GDK_KEY_Tab:
    case GDK_KEY_ISO_Left_Tab:
      return kTabKey;
    case GDK_KEY_Return:
      return kReturnKey;
    case GDK_KEY_KP_Enter:
      return kEnterKey;
    case GDK_KEY_Home:
    case GDK_KEY_KP_Home:
      return kHomeKey;
    case GDK_KEY_End:
    case GDK_KEY_KP_End:
      return kEndKey;
    case GDK_KEY_Page_Up:
    case GDK_KEY_KP_Page_Up:
      return kPageUpKey;
    case GDK_KEY_Page_Down:
    case GDK_KEY_KP_Page_Down:
      return kPageDownKey;
    case GDK_KEY_Escape:
      return kEscapeKey;
    case GDK_KEY_Left:
    case GDK_KEY_KP_Left:
      return kLeftKey;
    case GDK_KEY_Right:
    case GDK_KEY_KP_Right:
      return kRightKey;
    case GDK_KEY_Up:
    case GDK_KEY_KP_Up:
      return kUpKey;
    case GDK_KEY_Down:
    case GDK_KEY_KP_Down:
      return kDownKey;
    case GDK_KEY_Delete:
    case GDK_KEY_KP_Delete:
      return kDeleteKey;
    default:
      return uint16_t(gdk_keyval_to_unicode(isCommand ? shortcutKeyOf(event) : event.keyval));
  }
}

void provideInput() {
  gEventHandler = &arrive;
  beginReplaying();
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::modifierKeys, [] { return int32_t(modifierKeysNow()); }>();
  view.provide<HavrView::mouseButtonHeld, &isButtonHeldForTool>();
  view.provide<HavrView::cancelRequested, &cancelRequested>();
  view.provide<HavrView::cancelProcedure, [](void** clientData) -> HavrView::CancelProcedure* {
    if (clientData) *clientData = nullptr;
    return [](void*) { return HavrView::cancelRequested(0); };
  }>();
  view.provide<HavrView::isDeletionKey,
               [](uint16_t key, uint16_t) { return key == kBackspaceKey || key == kDeleteKey; }>();

  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::nextMouseEvent, &nextMouseEvent>();
  interface.provide<HavrViewUserInterface::pauseInput, [](bool begins) {
    static auto& pauses = *new std::vector<std::unique_ptr<InputPause>>;
    begins ? void(pauses.emplace_back(std::make_unique<InputPause>())) : pauses.pop_back();
  }>();
  interface.provide<HavrViewUserInterface::doubleClickLimits, &doubleClickLimits>();
}

}  // namespace viewer
