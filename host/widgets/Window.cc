/*
 * Puts a tree of widgets into a GTK window of its own, sizes it to its contents, and runs it as a
 * modal dialog if asked. A change of layout leads through fitSoon() to fitToContents(), which
 * measures the contents, lets them scroll when the monitor is too small, and then keeps the
 * buttons and the warning in view below them. runModal() puts a Run on its stack and waits in a
 * main loop until endModal() leaves a result there. Keys pass keyPressed() before GTK sees them
 * and keyWasNotUsed() after it. Call-backs may destroy the window, so methods hold a reference or
 * check isDying() after them.
 */
#include "host/widgets/Window.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>

#include "host/api/dialogs/DialogPages.h"
#include "host/core/IdleCalls.h"
#include "host/core/Waits.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/Keys.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/TextField.h"

namespace viewer {
namespace {

constexpr int kRoomForFrame = 48;  // the title bar, and the panels of the desktop
// Added across the direction that scrolls, so that the bar does not cover the contents.
constexpr int kScrollBarWidth = 18;

// A stack of the runs in progress, innermost last. It is never freed, so it outlasts the
// destructors of other static objects. An entry reads as null when its window was destroyed during
// its run.
std::vector<WidgetPtr<Window>>& modalWindows() {
  static auto& all = *new std::vector<WidgetPtr<Window>>;
  return all;
}

bool isReturn(guint key) { return key == GDK_KEY_Return || key == GDK_KEY_KP_Enter || key == GDK_KEY_ISO_Enter; }

// Whether it has one button, and nothing else to choose but if it comes again.
bool isMessage(Window& window) {
  // The search stops at the second choice. OK with a check box counts 1 and is a message; OK with
  // Cancel counts 2 and is not, and neither is a window with nothing to choose.
  int choices = 0;
  window.search([&](Widget& widget) {
    choices += widget.takesFocus() && widget.isVisible() && !dynamic_cast<CheckBox*>(&widget);
    return choices > 1;
  });
  return choices == 1;
}

// Takes a copy, so a procedure may replace or clear the member that it came from while it runs. An
// empty one is skipped.
void call(std::function<void()> procedure) {
  if (procedure) shielded(procedure);
}

}  // namespace

// Lives on the stack of runModal(), with run_ pointing to it. The loop stays null until it is
// about to start, so a result that comes earlier is stored without anything to quit.
struct Window::Run {
  GMainLoop* loop = nullptr;
  std::optional<int> result;
};

Window::Window(Kind kind) : kind_(kind), isResizable_(kind == Kind::TopLevel) {
  whenLayoutChanges = [this] { fitSoon(); };
}

// The order matters. Ending the run lets runModal() return, and closing needs window_ and the
// owner. The weak pointer and the idle call both hold addresses inside this object, so they must
// go before it does. Last, the contents are taken out of the viewport, since gtk_widget_destroy()
// would destroy them along with the window.
void Window::dispose() {
  endModal(int(cancelButton));
  close();
  setOwner(nullptr);
  if (pendingFit_) g_source_remove(std::exchange(pendingFit_, 0));
  if (!window_) return;
  pinButtons(nullptr);
  gtk_container_remove(GTK_CONTAINER(gtk_widget_get_parent(gtk())), gtk());
  gtk_widget_destroy(std::exchange(window_, nullptr));
}

// The weak pointer makes owner_ null when GTK frees the owner. The old one is removed first;
// otherwise the end of a former owner would clear the new one.
void Window::setOwner(GtkWindow* owner) {
  if (owner_) g_object_remove_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  owner_ = owner;
  if (owner_) g_object_add_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  if (window_ && owner_) gtk_window_set_transient_for(GTK_WINDOW(window_), owner_);
}

void Window::setResizable(bool on) {
  isResizable_ = on;
  refresh();
}

// Builds the window at the first call, and answers null without a screen or while dying. Inside
// the window a column holds the scroller, whose viewport holds the contents; pinButtons() and
// pinWarning() add their parts to that column, outside what scrolls.
GtkWindow* Window::gtkWindow() {
  if (window_ || !hasScreen() || isDying()) return GTK_WINDOW(window_);
  window_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  if (kind_ != Kind::TopLevel)
    gtk_window_set_type_hint(GTK_WINDOW(window_),
                             kind_ == Kind::Dialog ? GDK_WINDOW_TYPE_HINT_DIALOG : GDK_WINDOW_TYPE_HINT_UTILITY);
  scroller_ = gtk_scrolled_window_new(nullptr, nullptr);
  GtkWidget* viewport = gtk_viewport_new(nullptr, nullptr);
  gtk_viewport_set_shadow_type(GTK_VIEWPORT(viewport), GTK_SHADOW_NONE);
  GtkWidget* column = gtk_vbox_new(FALSE, 0);
  gtk_container_add(GTK_CONTAINER(window_), column);
  gtk_container_add(GTK_CONTAINER(column), scroller_);
  gtk_container_add(GTK_CONTAINER(scroller_), viewport);
  gtk_widget_show_all(column);
  gtk_container_add(GTK_CONTAINER(viewport), gtk());
  // Scrolls the contents so that the widget with the keyboard comes into view.
  gtk_container_set_focus_vadjustment(GTK_CONTAINER(gtk()), gtk_viewport_get_vadjustment(GTK_VIEWPORT(viewport)));
  listen<&Window::deleteAsked>(window_, "delete-event");
  listen<&Window::keyPressed>(window_, "key-press-event");
  // Connected to run after GTK's own handler, so it gets only the keys that neither the focused
  // widget nor the window used.
  listen<&Window::keyWasNotUsed>(window_, "key-press-event", true);
  listen<&Window::configured>(window_, "configure-event");
  listen<&Window::focusArrived>(window_, "focus-in-event");
  listen<&Window::focusLeft>(window_, "focus-out-event", true);
  // The contents may have been made before the window, when update() had no title bar to set.
  refresh(false);
  return GTK_WINDOW(window_);
}

void Window::update() {
  Box::update();
  if (!window_) return;
  gtk_window_set_title(GTK_WINDOW(window_), text().empty() ? kViewerName : abridged(text(), 200).c_str());
  gtk_window_set_resizable(GTK_WINDOW(window_), isResizable_);
}

// --- Size and place

HVRect Window::monitor() const {
  if (!hasScreen()) return {0, 0, 1920, 1080};
  GdkScreen* screen = gdk_screen_get_default();
  GdkWindow* near = owner_ ? gtk_widget_get_window(GTK_WIDGET(owner_)) : nullptr;
  // A position decides first, then the monitor of the owner, then the primary one. So centre() has
  // to forget the position before it asks.
  const int number = position_ ? gdk_screen_get_monitor_at_point(screen, position_->x, position_->y)
                     : near    ? gdk_screen_get_monitor_at_window(screen, near)
                               : gdk_screen_get_primary_monitor(screen);
  GdkRectangle area;
  gdk_screen_get_monitor_geometry(screen, number, &area);
  return {area.x, area.y, area.x + area.width, area.y + area.height};
}

// Once the window is open, longer texts wrap or are cut: only further widgets, and what cannot give way, make it wider.
Size Window::sizeAsRoot() {
  const Widths wanted = widths();
  const HVRect screen = monitor();
  // With a given width of 400 and a natural one of 520, the window stays at 400, but becomes 520
  // while mayWiden_ is set. A given width of 0 means the natural one.
  int width = givenSize_.width && !mayWiden_ ? givenSize_.width : std::max(givenSize_.width, wanted.natural);
  // The least width wins over the monitor, so the answer may be wider than the screen;
  // fitToContents() then scrolls. The given height counts only for a resizable window, and only as
  // a minimum.
  width = std::max(std::min(width, screen.right - screen.left - kRoomForFrame), wanted.least);
  return {width, std::max(heightAt(width), isResizable_ ? givenSize_.height : 0)};
}

// Many changes in a row lead to one fit. A closed window needs none, because open() fits it
// anyway.
void Window::fitSoon() {
  if (!isOpen_ || !window_ || pendingFit_) return;
  pendingFit_ = g_idle_add_full(
      G_PRIORITY_HIGH_IDLE,  // before GTK lays out and draws
      [](gpointer window) {
        // Cleared first, so that a change made during the fit can ask for another. The call holds
        // a bare pointer, which is sound because dispose() removes a pending one.
        static_cast<Window*>(window)->pendingFit_ = 0;
        shielded([&] { static_cast<Window*>(window)->fitToContents(); });
        return gboolean(FALSE);
      },
      this, nullptr);
}

void Window::fitToContents() {
  markDefaultButton();
  const HVRect screen = monitor();
  const Size room{screen.right - screen.left - kRoomForFrame, screen.bottom - screen.top - kRoomForFrame};
  // A pinned row is left out of sizeAsRoot(), so its height is added here. Otherwise the contents
  // could seem to fit as soon as the row is pinned, and the next fit would put it back.
  const bool isTooHigh = sizeAsRoot().height + pinnedHeight() > room.height;
  pinButtons(isTooHigh ? buttonRow() : nullptr);
  // Measured again, since pinning or putting back the row has changed the height of the contents.
  Size wanted = sizeAsRoot();
  wanted.height += pinnedHeight();
  const bool isTooWide = wanted.width > room.width;
  // On a monitor of 1920 by 1080 the room is 1872 by 1032. Contents of 500 by 1200 are too high,
  // so the window becomes 518 by 1032, with 18 for the scroll bar.
  const Size size{std::min(wanted.width + (isTooHigh ? kScrollBarWidth : 0), room.width),
                  std::min(wanted.height + (isTooWide ? kScrollBarWidth : 0), room.height)};
  // From here on the width is a given one, so longer texts no longer widen the window.
  givenSize_.width = wanted.width;
  mayWiden_ = false;
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller_), isTooWide ? GTK_POLICY_AUTOMATIC : GTK_POLICY_NEVER,
                                 isTooHigh ? GTK_POLICY_AUTOMATIC : GTK_POLICY_NEVER);
  // The request below goes to the scroller alone, so what stands beneath it in the column is
  // subtracted.
  const int pinned = pinWarning(isTooWide || isTooHigh) + pinnedHeight();
  // A resizable window may shrink to this. One of fixed size takes its size from what its contents
  // request, so there the full size is requested.
  const Size least =
      isResizable_ ? Size{std::min(widths().least, size.width), std::min(heightAt(wanted.width), size.height)} : size;
  gtk_widget_set_size_request(scroller_, std::max(1, least.width), std::max(1, least.height - pinned));
  // Asking again for the same size would undo what the person has done to the window since.
  if (std::exchange(askedSize_, size) == size) return;
  gtk_window_resize(GTK_WINDOW(window_), std::max(1, size.width), std::max(1, size.height));
  if (run_) moveOntoScreen();  // the buttons of a dialog, and its warning, are at the end that grows
}

// While the contents scroll, the warning stands below them once more. Answers the height that this takes.
int Window::pinWarning(bool scrolls) {
  const Widget* warning = scrolls ? withId(uint32_t(kTDMWarningItem)) : nullptr;
  if (warning && !warning->isSetVisible()) warning = nullptr;
  // The label is kept for the next time, and only hidden while nothing scrolls or the warning
  // itself is hidden.
  if (pinnedWarning_) gtk_widget_set_visible(pinnedWarning_, warning != nullptr);
  if (!warning) return 0;
  if (!pinnedWarning_) {
    pinnedWarning_ = gtk_label_new(warning->text().c_str());
    const GdkColor color = resolved(ThemeColor::Warning);
    gtk_widget_modify_fg(pinnedWarning_, GTK_STATE_NORMAL, &color);
    gtk_misc_set_alignment(GTK_MISC(pinnedWarning_), 0, 0.5);
    gtk_misc_set_padding(GTK_MISC(pinnedWarning_), scaled(kDialogMargin), scaled(kFieldSpacing));
    gtk_box_pack_end(GTK_BOX(gtk_widget_get_parent(scroller_)), pinnedWarning_, FALSE, FALSE, 0);
    gtk_widget_show(pinnedWarning_);
  }
  return lineHeight() + 2 * scaled(kFieldSpacing);
}

// The one with the default or the cancel button, when it is the last thing in the window.
Box* Window::buttonRow() {
  // A pinned row stays the answer until it is put back, without another search.
  if (pinnedButtons_) return pinnedButtons_.get();
  // Climbs from the widget to the window. Each box on the way must be a column with the widget
  // below it as its last child, so a text under the buttons, or a second column beside them, makes
  // this false.
  const auto isLast = [this](const Widget* widget) {
    for (; widget != this; widget = widget->parent()) {
      const auto* const above = dynamic_cast<const Box*>(widget->parent());
      if (!above || above->style().columns != kColumn || above->children().back() != widget) return false;
    }
    return true;
  };
  for (const uint32_t id : {defaultButton_, cancelButton}) {
    const Widget* const button = dynamic_cast<Button*>(id ? withId(id) : nullptr);
    Box* const row = button ? dynamic_cast<Box*>(button->parent()) : nullptr;
    if (row && row != this && row->style().columns == kRow && row->isVisible() && isLast(row)) return row;
  }
  return nullptr;
}

// The row of buttons stays a child of its box, which leaves it no room meanwhile. Null puts it back.
void Window::pinButtons(Box* row) {
  // Comes before the early return: if the pinned row has been destroyed, both pointers are null,
  // yet its empty holder must still disappear.
  if (buttonPlace_) gtk_widget_set_visible(buttonPlace_, row != nullptr);
  Box* const before = pinnedButtons_.get();
  if (before == row) return;
  pinnedButtons_ = row;
  const auto bring = [](Box& buttons, GtkWidget* holder) {
    // Removing a widget from a container drops the container's reference, so one is held during
    // the move.
    GtkWidget* const shown = GTK_WIDGET(g_object_ref(buttons.gtk()));
    if (GtkWidget* const old = gtk_widget_get_parent(shown)) gtk_container_remove(GTK_CONTAINER(old), shown);
    gtk_container_add(GTK_CONTAINER(holder), shown);
    g_object_unref(shown);
  };
  if (before) {
    before->place().isIgnored = false;
    bring(*before, before->parent()->gtk());
  }
  if (row && !buttonPlace_) {
    buttonPlace_ = gtk_alignment_new(0, 0, 1, 1);
    gtk_alignment_set_padding(GTK_ALIGNMENT(buttonPlace_), guint(scaled(kFieldSpacing)), guint(scaled(kDialogMargin)),
                              guint(scaled(kDialogMargin)), guint(scaled(kDialogMargin)));
    gtk_box_pack_end(GTK_BOX(gtk_widget_get_parent(scroller_)), buttonPlace_, FALSE, FALSE, 0);
    gtk_widget_show(buttonPlace_);
  }
  if (row) {
    // Its box then leaves no room for it; pinnedHeight() counts it instead.
    row->place().isIgnored = true;
    bring(*row, buttonPlace_);
  }
}

int Window::pinnedHeight() {
  if (!pinnedButtons_) return 0;
  // The two distances are the upper and lower padding of buttonPlace_ in pinButtons(), and must
  // change together with them.
  return pinnedButtons_->heightAt(pinnedButtons_->widths().natural) + scaled(kFieldSpacing) + scaled(kDialogMargin);
}

// Without a position the corner is 0, 0, so right and bottom are then simply the width and height.
// centre() relies on this.
HVRect Window::bounds() {
  Size size = sizeAsRoot();
  size.height += pinnedHeight();
  const HVRect screen = monitor();
  const GdkPoint corner = position_.value_or(GdkPoint{});
  return {corner.x, corner.y, corner.x + std::min(size.width, screen.right - screen.left),
          corner.y + std::min(size.height, screen.bottom - screen.top)};
}

void Window::setBounds(const HVRect& bounds) {
  // Subtracts in 64 bits, so extreme edges cannot overflow. Reversed edges give 0, which leaves
  // the size to the contents.
  const auto length = [](int64_t from, int64_t to) { return int(std::clamp<int64_t>(to - from, 0, 32000)); };
  givenSize_ = {length(bounds.left, bounds.right), length(bounds.top, bounds.bottom)};
  mayWiden_ = false;
  // A corner of 0, 0 counts as no position while none was given, so such a window is still centred
  // when it opens.
  if (position_ || bounds.left || bounds.top) moveTo(bounds.left, bounds.top);
  invalidateLayout();
}

void Window::moveTo(int left, int top) {
  position_ = {std::clamp(left, -32000, 32000), std::clamp(top, -32000, 32000)};
  if (window_) gtk_window_move(GTK_WINDOW(window_), position_->x, position_->y);
}

// A window that is not open yet may still change its size, so it finds the middle when it opens.
void Window::centre() {
  position_.reset();
  if (!isOpen_ || !window_) return;
  HVRect around = monitor();
  if (owner_ && gtk_widget_get_visible(GTK_WIDGET(owner_))) {
    Size size;
    gtk_window_get_position(owner_, &around.left, &around.top);
    gtk_window_get_size(owner_, &size.width, &size.height);
    around.right = around.left + size.width;
    around.bottom = around.top + size.height;
  }
  const HVRect own = bounds();
  // Around an owner from 100 to 900, a window 400 wide gets (100 + 900 - 400) / 2 = 300 as its
  // left edge.
  moveTo((around.left + around.right - own.right) / 2, (around.top + around.bottom - own.bottom) / 2);
  moveOntoScreen();
}

void Window::moveOntoScreen() {
  if (!position_) return;
  const HVRect own = bounds(), screen = monitor();
  const int bottom = screen.bottom - (run_ ? kRoomForFrame : 0);
  // With a right edge of 1920, a window 400 wide at 1800 moves to 1520. The maximum is applied
  // last, so a window larger than the screen keeps its upper left corner in view.
  moveTo(std::max(screen.left, std::min(own.left, screen.right - (own.right - own.left))),
         std::max(screen.top, std::min(own.top, bottom - (own.bottom - own.top))));
}

gboolean Window::configured(GdkEventConfigure* event) {
  if (!isOpen_) return FALSE;
  GdkPoint corner;
  gtk_window_get_position(GTK_WINDOW(window_), &corner.x, &corner.y);
  const bool hasMoved = !position_ || corner.x != position_->x || corner.y != position_->y;
  const Size size{event->width, event->height};
  const bool isResized = std::exchange(shownSize_, size) != size;
  position_ = corner;
  // A size other than the one asked for came from outside, so it becomes the given one and later
  // fits keep it.
  if (isResized && isResizable_ && size != askedSize_) askedSize_ = givenSize_ = size;
  if (hasMoved) call(whenMoved);
  // whenMoved may have destroyed the window. If either call-back did, the event ends here, so that
  // GTK does not pass it on to a window that is gone.
  if (isResized && !isDying()) call(whenResized);
  return isDying();
}

// --- Opening and closing

void Window::open() {
  if (isDying()) return;
  const auto alive = shared_from_this();
  // Set even without a screen, so a window counts as open there too.
  const bool wasOpen = std::exchange(isOpen_, true);
  if (!gtkWindow()) return;
  if (!wasOpen) {
    Window* below = nullptr;
    // Finds the innermost running dialog that has a GTK window. This window is passed over,
    // because runModal() has put it on the stack already.
    for (const WidgetPtr<Window>& modal : modalWindows())
      if (modal && modal.get() != this && modal->window_) below = modal.get();
    // A palette that opens by itself leaves the keyboard to the dialog that the person is in.
    const bool waits = below && kind_ == Kind::Palette && !run_;
    gtk_window_set_focus_on_map(GTK_WINDOW(window_), !waits);
    if (below && !waits)
      setOwner(below->gtkWindow());
    else
      setOwner(owner_ || kind_ == Kind::TopLevel ? owner_ : parentWindow({}));
    // The size has to be known before the window can be centred or moved onto the screen.
    fitToContents();
    position_ ? moveOntoScreen() : centre();
    giveFirstFocus();
  }
  if (window_) gtk_window_present(GTK_WINDOW(window_));
}

void Window::giveFirstFocus() {
  // Emptied here because focused() prefers this wish to the real focus. A wish that cannot be met
  // now falls back to the first widget in reading order that takes the keyboard.
  Widget* first = std::exchange(firstFocus_, {}).get();
  if (!first && gtk_window_get_focus(GTK_WINDOW(window_))) return;
  const bool isAskedFor = first && first->canTakeFocus();
  if (!isAskedFor) first = search(&Widget::canTakeFocus);
  // If there is nothing to fill in, the keyboard starts on the default button, not on the one beside it.
  Widget* preferred = defaultButton_ ? withId(defaultButton_) : nullptr;
  // In a row of Cancel and OK, with OK as default, the search finds Cancel first and this moves
  // the keyboard to OK. A widget that was asked for is left alone.
  if (!isAskedFor && first && preferred && first->parent() == preferred->parent() && dynamic_cast<Button*>(first) &&
      preferred->canTakeFocus())
    first = preferred;
  if (first) first->focus();
}

void Window::close() {
  if (!std::exchange(isOpen_, false) || !window_) return;
  const auto alive = shared_from_this();
  // Must be asked before hiding, which takes the keyboard away.
  const bool hadKeyboard = gtk_window_is_active(GTK_WINDOW(window_));
  gtk_widget_hide(window_);
  // If there is no window manager, nobody else gives the keyboard back.
  if (hadKeyboard && owner_ && gtk_widget_get_visible(GTK_WIDGET(owner_))) gtk_window_present(owner_);
  gdk_flush();  // now: after a long wait the person may be writing in another program
}

// Answers the result given to endModal(), or the cancel button's number if there is none: when the
// wait is refused, when there is no screen, or when the window is destroyed. The early returns
// leave only the inner function, so the clean-up after it still runs.
int Window::runModal() {
  if (run_) raise(kErrorBadState, "this dialog is running already");
  if (earlyResult_) return *std::exchange(earlyResult_, std::nullopt);
  const auto alive = shared_from_this();
  Run run;
  run_ = &run;
  modalWindows().push_back(this);
  shielded([&] {
    const auto wait = beginWait(WaitFor::Dialog);
    if (wait->isRefused()) return;
    if (gAnswerer->operate(*this) || run.result || !gtkWindow()) return;
    const ModalLoop modal;
    const EarlyKeys keys(GTK_WINDOW(window_), isMessage(*this));
    gtk_window_set_modal(GTK_WINDOW(window_), TRUE);
    open();
    // Call-backs during open() may have ended the dialog. There was no loop to quit then, so
    // starting one now would wait for an end that has already come.
    if (run.result) return;
    run.loop = g_main_loop_new(nullptr, FALSE);
    g_main_loop_run(run.loop);
    g_main_loop_unref(std::exchange(run.loop, nullptr));
  });
  // Runs nest on the call stack, so the last entry is this one.
  modalWindows().pop_back();
  run_ = nullptr;
  // From now on endModal() outside a run no longer stores an early result, which would end the
  // next run before it shows.
  hasRun_ = true;
  close();
  if (window_) gtk_window_set_modal(GTK_WINDOW(window_), FALSE);
  return run.result.value_or(int(cancelButton));
}

// A dialog may end itself while it is being set up; then it never shows.
void Window::endModal(int result) {
  if (!run_ && !hasRun_ && !isOpen_) earlyResult_ = result;
  // The first result stays; later ones are ignored.
  if (!run_ || run_->result) return;
  run_->result = result;
  if (run_->loop) g_main_loop_quit(run_->loop);
}

void Window::exchangeContents(Window& other) {
  // giveFirstFocus() leaves a focus that it finds as it is, so the old one is cleared first.
  if (window_) gtk_window_set_focus(GTK_WINDOW(window_), nullptr);
  // A pinned row has its GTK widget in this window's holder, and must be back in its box before it
  // changes windows.
  for (Window* window : {this, &other}) window->pinButtons(nullptr);
  // Both lists are copied before anything moves; otherwise the second loop would bring back the
  // children that have just left.
  const std::vector<Widget*> own = children(), others = other.children();
  for (Widget* child : own) child->moveTo(&other);
  for (Widget* child : others) child->moveTo(this);
  std::swap(restyle(), other.restyle());
  std::swap(nextByTab, other.nextByTab);
  std::swap(firstFocus_, other.firstFocus_);
  // Contents without the buttons that were chosen before have the usual ones.
  if (defaultButton_ && !withId(defaultButton_)) defaultButton_ = kTDMOKItem;
  if (cancelButton && !withId(cancelButton)) cancelButton = kTDMCancelItem;
  if (!isOpen_ || !window_) return;
  giveFirstFocus();
  redraw();
}

Window* Window::frontModal() { return modalWindows().empty() ? nullptr : modalWindows().back().get(); }

GtkWindow* parentOfQuestion(HVDoc document) {
  Window* modal = Window::frontModal();
  return modal && modal->isOpen() ? modal->gtkWindow() : parentWindow(document);
}

// The call-back decides alone if there is one. Otherwise the cancel button is pressed, and only
// when it is missing, hidden or disabled does the window end its run or close by itself.
void Window::askToClose() {
  if (whenAskedToClose) return call(whenAskedToClose);
  if (dynamic_cast<Button*>(cancelButton ? withId(cancelButton) : nullptr) && pressButton(cancelButton)) return;
  run_ ? endModal(int(cancelButton)) : close();
}

gboolean Window::deleteAsked(GdkEvent*) {
  askToClose();
  if (!isDying() && withId(uint32_t(kTDMWarningItem))) endModal(kTDMCancelItem);  // whatever its script thinks of that
  // Keeps GTK from destroying the window itself; that is left to dispose().
  return TRUE;
}

gboolean Window::focusArrived(GdkEventFocus*) {
  if (kind_ == Kind::TopLevel) noteKeyboard(GTK_WINDOW(window_));
  return FALSE;
}

gboolean Window::focusLeft(GdkEventFocus*) {
  // Not called while a dialog runs, nor while something in this program, such as an open menu,
  // holds a GTK grab: the person has not left then.
  if (isOpen_ && !frontModal() && !gtk_grab_get_current()) call(whenDeactivated);
  return FALSE;
}

// --- The keyboard

Widget* Window::focused() {
  // A wish for the focus that is not yet fulfilled counts as the focus.
  if (firstFocus_) return firstFocus_.get();
  return window_ ? owning(gtk_window_get_focus(GTK_WINDOW(window_))) : nullptr;
}

void Window::commitTyping() {
  if (auto* field = dynamic_cast<TextField*>(focused())) field->commit();
}

void Window::setDefaultButton(uint32_t buttonId) {
  defaultButton_ = buttonId;
  fitSoon();
}

void Window::markDefaultButton() {
  auto* button = dynamic_cast<Button*>(defaultButton_ ? withId(defaultButton_) : nullptr);
  GtkWidget* shown = button && button->isVisible() ? button->gtk() : nullptr;
  // A button whose GTK widget does not lie in this window cannot be its default. GTK also wants
  // the button marked as able to be one before it is chosen.
  if (shown && gtk_widget_get_toplevel(shown) != window_) shown = nullptr;
  if (shown) gtk_widget_set_can_default(shown, TRUE);
  gtk_window_set_default(GTK_WINDOW(window_), shown);
}

bool Window::pressButton(uint32_t buttonId) {
  auto* button = dynamic_cast<Button*>(buttonId ? withId(buttonId) : nullptr);
  if (!button || !button->isVisible() || !button->isEnabled()) return false;
  button->press();
  return true;
}

// With the pairs 1, 2 and 2, 3, Tab on 2 goes to 3 and Shift+Tab goes to 1. A pair whose target is
// gone, hidden or disabled is skipped, and false leaves the step to GTK's own order.
bool Window::followTabOrder(bool backwards) {
  const Widget* from = focused();
  for (const auto& [before, after] : nextByTab) {
    if (!from || from->id != (backwards ? after : before)) continue;
    Widget* to = withId(backwards ? before : after);
    if (!to || !to->isVisible() || !to->isEnabled()) continue;
    to->focus();
    return true;
  }
  return false;
}

gboolean Window::keyPressed(GdkEventKey* event) {
  bool isUsed = false;
  // Calls a copy, since the filter may replace itself while it runs.
  if (filterKey) shielded([&, filter = filterKey] { isUsed = filter(*event); });
  if (isUsed || isDying()) return TRUE;
  // Shift+Tab can arrive as ISO_Left_Tab, so both are checked.
  if (event->keyval == GDK_KEY_Tab || event->keyval == GDK_KEY_ISO_Left_Tab)
    return followTabOrder(event->state & GDK_SHIFT_MASK);
  // Return would work these as Space does.
  Widget* target = focused();
  const bool passesReturnOn = dynamic_cast<CheckBox*>(target) || dynamic_cast<PopupList*>(target) ||
                              (dynamic_cast<ListBox*>(target) && !target->hasListener(WidgetEvent::Activated));
  // If no button takes the press, this is false and GTK handles Return as usual.
  return isReturn(event->keyval) && passesReturnOn && pressDefaultButton();
}

// A top-level window also closes as those of documents do.
gboolean Window::keyWasNotUsed(GdkEventKey* event) {
  if (event->keyval != GDK_KEY_Escape && !(kind_ == Kind::TopLevel && isControlKey(*event, 'w'))) return FALSE;
  if (!pressButton(cancelButton)) askToClose();
  return TRUE;
}

}  // namespace viewer
