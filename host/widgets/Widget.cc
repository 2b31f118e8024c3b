/*
 * Keeps a tree of widgets whose state holds with or without GTK: gtk() builds the real widget when
 * first asked, and copies the state into it. A widget owns itself from enter() to release();
 * destroy() first tells the whole branch, then takes it apart. Events run through send() to
 * listeners, and some climb to ancestors. Layout goes two ways: invalidateLayout() forgets
 * measures upwards, and layOutIfDue() later arranges from the root down. Listeners may destroy
 * widgets, so methods that lead to them hold a shared pointer meanwhile.
 */
#include "host/widgets/Widget.h"

#include <algorithm>

#include "host/widgets/Alerts.h"
#include "host/widgets/FittingRoom.h"
#include "host/widgets/HandleTable.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Theme.h"
#include "host/widgets/Window.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

// Points to a variable of the offerClick() that is running, and is null outside of it.
Click* gClick = nullptr;
// The target of the latest focus(). A handle, because the widget may go before it is mapped.
WidgetHandle gWantsFocus;

// Under this key a GTK widget points back to its Widget, for owning().
GQuark ownerKey() {
  static const GQuark key = g_quark_from_static_string("marqel-widget");
  return key;
}

// Clicks are not among them: offerClick() carries those upwards itself, and stops where one is
// taken.
bool reachesAncestors(WidgetEvent event) {
  return event == WidgetEvent::Changed || event == WidgetEvent::Editing || event == WidgetEvent::Activated;
}

// Answers whether the event tells of something that a person does once, and expects an effect of.
bool isCommand(WidgetEvent event) {
  constexpr WidgetEvent kCommands[] = {WidgetEvent::Changed, WidgetEvent::Activated, WidgetEvent::Click,
                                       WidgetEvent::DoubleClick, WidgetEvent::RightClick};
  return std::ranges::find(kCommands, event) != std::end(kCommands);
}

std::string madeValid(std::string text) {
  if (g_utf8_validate(text.data(), gssize(text.size()), nullptr)) return text;
  gchar* valid = g_utf8_make_valid(text.data(), gssize(text.size()));
  text = valid;
  g_free(valid);
  return text;
}

// Keeps the widgets alive while their listeners are called, which may destroy or move any of them.
std::vector<std::shared_ptr<Widget>> keptAlive(const std::vector<Widget*>& widgets) {
  std::vector<std::shared_ptr<Widget>> kept;
  for (Widget* widget : widgets) kept.push_back(widget->shared_from_this());
  return kept;
}

}  // namespace

Click* currentClick() { return gClick; }

// Counts characters, not bytes, so the cut never splits one: three characters of "Größe" are four
// bytes, and give "Grö…". A text that just fits stays whole. In broken UTF-8 the last step may
// lead past the end, hence the comparison with >=.
std::string abridged(const std::string& text, size_t characters) {
  size_t end = 0;
  for (size_t count = 0; end < text.size() && count < characters; ++count)
    end += size_t(g_utf8_skip[static_cast<unsigned char>(text[end])]);
  return madeValid(end >= text.size() ? text : text.substr(0, end) + "…");
}

// --- Life

void Widget::enter(Widget* parent) {
  // The widget holds itself from here on. An empty self_ means elsewhere that it has been
  // released, or was never entered. It must belong to a shared pointer already, so a constructor
  // cannot call this.
  self_ = shared_from_this();
  handle_ = HandleTable<Widget>::add(this);
  moveTo(parent);
}

Widget* Widget::find(WidgetHandle handle) { return HandleTable<Widget>::find(handle); }

// Death is announced to the whole branch while the tree still stands, and only then is anything
// taken apart. A listener that calls destroy() again in between changes nothing.
void Widget::destroy() {
  if (isDying_) return;
  const auto alive = shared_from_this();
  announceDeath();
  release();
}

void Widget::announceDeath() {
  // The flag makes each widget tell this once, although release() comes through here again. tell()
  // is used because send() stops at a dying widget.
  if (!std::exchange(isDying_, true)) tell(WidgetEvent::Dying, *this);
  // A listener may have moved a child to another parent. Such a child lives on.
  for (const auto& child : keptAlive(children_))
    if (child->parent_ == this) child->announceDeath();
}

void Widget::release() {
  if (!self_) return;
  announceDeath();  // to children that a listener added meanwhile
  // Keeps the object until the end of this method, while the empty self_ turns away a nested
  // release(). It comes after the announcement, since tell() is silent without self_.
  const std::shared_ptr<Widget> last = std::move(self_);
  whenLayoutChanges = nullptr;
  dispose();
  // Either branch takes the child out of children_ through leaveParent(), so the loop ends.
  while (!children_.empty()) {
    Widget* child = children_.back();
    if (child->self_)
      child->release();
    else
      child->leaveParent();  // its own release is further up the stack
  }
  leaveParent();
  // Before the width group is updated, which drops the members whose handles find nothing.
  HandleTable<Widget>::remove(handle_);
  updateWidthGroup();
  // gtk_ is null before GTK destroys the widget, so what runs during that does not use it any
  // more. The last line gives back the reference that gtk() took.
  if (GtkWidget* made = std::exchange(gtk_, nullptr)) {
    g_object_set_qdata(G_OBJECT(made), ownerKey(), nullptr);
    gtk_widget_destroy(made);
    g_object_unref(made);
  }
  listeners_.clear();
}

// --- The tree

Widget& Widget::root() { return parent_ ? parent_->root() : *this; }

void Widget::leaveParent() {
  Widget* parent = std::exchange(parent_, nullptr);
  if (!parent) return;
  // Searches from the end, where release() takes its children. The base of a reverse iterator lies
  // one element further on, hence std::next.
  const auto place = std::find(parent->children_.rbegin(), parent->children_.rend(), this);
  parent->children_.erase(std::next(place).base());
  // The container gives up its reference here. The widget survives through the one that gtk()
  // took, and can be packed elsewhere.
  if (GtkWidget* holder = gtk_ ? gtk_widget_get_parent(gtk_) : nullptr)
    gtk_container_remove(GTK_CONTAINER(holder), gtk_);
  if (parent->isDying_) return;
  parent->childChanged(*this);
  parent->invalidateLayout();
}

void Widget::moveTo(Widget* parent) {
  // Both checks come before any change, so an error leaves the widget where it was.
  for (const Widget* above = parent; above; above = above->parent_)
    if (above == this) raise(kErrorBadParameter, "an item cannot lie inside itself");
  if (parent && !parent->self_) raise(kErrorBadParameter, "the parent is gone");
  // With the same parent again, the widget becomes its last child. The frame that it was given
  // does not count in the new place.
  leaveParent();
  frameOverride_.reset();
  hasGivenSize_ = false;
  if (!parent) return;
  parent_ = parent;
  parent->children_.push_back(this);
  if (isVisible_) root().contentsGrew();
  parent->childChanged(*this);
  parent->invalidateLayout();
}

// Depth first, beginning with this widget. The visitor may change the tree, so the loop reads the
// size anew each time and holds the child that it is in.
Widget* Widget::search(const std::function<bool(Widget&)>& visit) {
  if (visit(*this)) return this;
  for (size_t i = 0; i < children_.size(); ++i)
    if (Widget* found = children_[i]->shared_from_this()->search(visit)) return found;
  return nullptr;
}

Widget* Widget::withId(uint32_t wanted) {
  if (id == wanted) return this;
  for (Widget* child : children_)
    if (Widget* found = child->withId(wanted)) return found;
  return nullptr;
}

// --- State

void Widget::setText(std::string text) {
  // Comes before the comparison: the same broken text set twice is no change the second time.
  text = madeValid(std::move(text));
  if (text == text_) return;
  text_ = std::move(text);
  if (self_) refresh();
}

void Widget::show(bool on) {
  if (on == isVisible_) return;
  const auto alive = shared_from_this();
  isVisible_ = on;
  if (on) root().contentsGrew();
  // Hidden members do not count for the width of their group.
  updateWidthGroup();
  // The parent is told directly, as invalidateUpwards() of a hidden widget stops at that widget.
  if (parent_) {
    parent_->childChanged(*this);
    parent_->invalidateLayout();
  }
  if (gtk_) gtk_widget_set_visible(gtk_, on);
}

bool Widget::isVisible() const { return isVisible_ && (!parent_ || parent_->isVisible()); }

void Widget::enable(bool on) {
  if (on == isEnabled_) return;
  isEnabled_ = on;
  // GTK gets only the widget's own flag, and by itself greys out what lies in a disabled
  // container.
  if (gtk_) gtk_widget_set_sensitive(gtk_, on);
}

bool Widget::isEnabled() const { return isEnabled_ && (!parent_ || parent_->isEnabled()); }

void Widget::setToolTip(std::string text) {
  toolTip_ = abridged(text, 1000);
  if (gtk_) gtk_widget_set_tooltip_text(gtk_, toolTip_.empty() ? nullptr : toolTip_.c_str());
}

void Widget::setAccessibleName(std::string name) {
  accessibleName_ = abridged(name, 200);
  if (gtk_) applyCommonState();
}

void Widget::applyCommonState() {
  gtk_widget_set_visible(gtk_, isVisible_);
  gtk_widget_set_sensitive(gtk_, isEnabled_);
  if (!toolTip_.empty()) gtk_widget_set_tooltip_text(gtk_, toolTip_.c_str());
  if (!accessibleName_.empty()) atk_object_set_name(gtk_widget_get_accessible(focusTarget()), accessibleName_.c_str());
}

// GTK marks the children on the hidden pages of a notebook as not child-visible, so all GTK
// ancestors are asked. A widget that is not built yet passes this test.
bool Widget::canTakeFocus() const {
  bool isBehindTab = false;
  for (GtkWidget* each = gtk_; each; each = gtk_widget_get_parent(each))
    isBehindTab |= !gtk_widget_get_child_visible(each);
  return takesFocus() && isVisible() && isEnabled() && !isBehindTab;
}

void Widget::focus() {
  // A widget that takes no focus itself hands it to the first one below that can.
  Widget* target = takesFocus() ? this : search(&Widget::canTakeFocus);
  if (!target) return;
  // A window that is not open yet only remembers the target.
  if (Window* window = ancestor<Window>(); window && !window->isOpen()) {
    window->firstFocus_ = target;
  } else if (hasScreen()) {
    target->gtk();
    gWantsFocus = target->handle_;
    // The topmost GTK ancestor need not be a window while the branch is not packed yet. Then the
    // focus waits for "map".
    if (gtk_widget_is_toplevel(gtk_widget_get_toplevel(target->gtk_)))
      target->focusIfWanted();
    else
      target->listen<&Widget::focusIfWanted>(target->gtk_, "map", true);
  }
}

void Widget::focusIfWanted() {
  if (gWantsFocus != handle_) return;
  // Cleared first, so that a later "map" of the same widget does not take the focus again.
  gWantsFocus = {};
  GtkWidget* target = focusTarget();
  // A container passes the focus on to a child, unless the focus is inside it already.
  if (gtk_widget_get_can_focus(target))
    gtk_widget_grab_focus(target);
  else if (!hasFocus())
    gtk_widget_child_focus(target, GTK_DIR_TAB_FORWARD);
}

bool Widget::hasFocus() const {
  GtkWidget* top = gtk_ ? gtk_widget_get_toplevel(gtk_) : nullptr;
  GtkWidget* focused = top && GTK_IS_WINDOW(top) ? gtk_window_get_focus(GTK_WINDOW(top)) : nullptr;
  return focused && (focused == gtk_ || gtk_widget_is_ancestor(focused, gtk_));
}

void Widget::redraw() {
  if (gtk_) gtk_widget_queue_draw(gtk_);
}

void Widget::drawInstead(Drawing drawing) {
  drawing_ = std::move(drawing);
  redraw();
}

// TRUE keeps GTK from painting the widget itself; the drawing can still ask for that through the
// function it gets. Exposes of other GDK windows, such as those of children, pass.
gboolean Widget::eventComes(GdkEvent* event) {
  if (!drawing_ || event->type != GDK_EXPOSE || event->expose.window != gtk_widget_get_window(gtk_)) return FALSE;
  const Drawing drawing = std::exchange(drawing_, nullptr);  // so the same event passes the second time
  paintWidget(gtk_, &event->expose, [&](cairo_t* cairo, int width, int height) {
    drawing(cairo, {width, height}, [&] {
      if (gtk_) gtk_widget_send_expose(gtk_, event);
    });
  });
  // Put back unless the drawing has set another one meanwhile.
  if (!drawing_) drawing_ = drawing;
  return TRUE;
}

// --- Events

int Widget::on(WidgetEvent event, Listener listener) {
  // Counts over all widgets and starts at 1, so 0 can stand for no registration. Adding at the end
  // keeps listeners_ in rising order, which tell() relies on.
  static int lastNumber = 0;
  listeners_.push_back({++lastNumber, event, std::move(listener)});
  return lastNumber;
}

void Widget::off(int registration) {
  std::erase_if(listeners_, [&](const Registration& one) { return one.number == registration; });
}

bool Widget::hasListener(WidgetEvent event) const {
  return std::ranges::find(listeners_, event, &Registration::event) != listeners_.end();
}

// A listener may add and remove listeners. Those that come meanwhile are not told, nor those that went.
void Widget::tell(WidgetEvent event, Widget& source) {
  if (listeners_.empty()) return;
  // Say 3, 5 and 8 listen to this event, and 3 removes 5 and adds 9. Then 8 is told next, and 9 is
  // not, being newer than 8. The search starts anew each time, because a change to the list makes
  // iterators invalid.
  const int newest = listeners_.back().number;
  for (int told = 0; source.self_;) {
    const auto next = std::ranges::find_if(
        listeners_, [&](const Registration& one) { return one.number > told && one.event == event; });
    if (next == listeners_.end() || next->number > newest) return;
    told = next->number;
    // Calls a copy, so a listener may remove itself while it runs.
    const auto call = [listener = next->listener, &source] { listener(source); };
    isCommand(event) ? startedByPerson(call) : shielded(call);
  }
}

void Widget::send(WidgetEvent event) {
  const auto alive = shared_from_this();
  // The parent is read after the listeners have run, so the event follows a widget that they
  // moved. It stops once the sender is dying.
  for (auto widget = alive; widget && !isDying_;) {
    widget->tell(event, *this);
    widget = widget->parent_ && reachesAncestors(event) ? widget->parent_->shared_from_this() : nullptr;
  }
}

// A right click stays one whatever its count. Without a listener for just this kind, the click is
// left to the parent: a double click does not fall back to Click. A listener can also pass it on,
// by setting isForwarded in currentClick().
bool Widget::takeClick(Click& click) {
  const WidgetEvent event = click.isRight     ? WidgetEvent::RightClick
                            : click.count > 1 ? WidgetEvent::DoubleClick
                                              : WidgetEvent::Click;
  if (!hasListener(event)) return false;
  send(event);
  return !click.isForwarded;
}

bool Widget::offerClick(Click click) {
  const auto alive = shared_from_this();
  click.isForwarded = false;
  // The outer click is put back afterwards, as a listener may cause another click to be offered.
  Click* outer = std::exchange(gClick, &click);
  bool isTaken = false;
  if (isEnabled()) shielded([&] { isTaken = takeClick(click); });
  gClick = outer;
  // A disabled widget takes nothing, but its parent is still asked. A widget that died of the
  // click ends the matter.
  if (isTaken || isDying_) return true;
  // Into the parent's coordinates: 5 in a child whose left edge is at 20 becomes 25.
  click.x += frame_.left;
  click.y += frame_.top;
  return parent_ && parent_->offerClick(click);
}

// --- Layout

Placement& Widget::place() {
  // Handing out the reference counts as a change, since nothing tells whether the caller writes to
  // it.
  if (self_) invalidateLayout();
  return placement_;
}

void Widget::joinWidthGroup(std::shared_ptr<WidthGroup> group) {
  if (widthGroup_) std::erase(widthGroup_->members, handle_);
  widthGroup_ = std::move(group);
  if (widthGroup_) widthGroup_->members.push_back(handle_);
  invalidateLayout();
}

// The other members are laid out anew only when the width of the group changes.
void Widget::updateWidthGroup() {
  if (!widthGroup_) return;
  std::erase_if(widthGroup_->members, [](WidgetHandle member) { return !find(member); });
  int width = 0;
  // Uses ownWidths(), because widths() contains the width of the group, which could then never
  // shrink. Members of 60, 80 and 75 make 80; when the second falls to 70, the group falls to 75.
  for (WidgetHandle handle : widthGroup_->members)
    if (Widget* member = find(handle); member->isVisible_ && !member->isDying_)
      width = std::max(width, member->ownWidths().natural);
  if (std::exchange(widthGroup_->width, width) == width) return;
  // Goes through a copy, as whenLayoutChanges may run in here and change the members.
  for (WidgetHandle handle : std::vector(widthGroup_->members))
    if (Widget* member = find(handle); member && member->parent_) member->parent_->invalidateUpwards();
}

Widths Widget::ownWidths() {
  const FittingRoom room;
  if (!widths_) widths_ = measureWidths();
  Widths own = *widths_;
  if (placement_.width >= 0) own.natural = placement_.width;
  // The minimum is applied last and wins over the maximum. Measured as 40 to 200, with limits of
  // 60 and 120, the widget gets 60 to 120. A fixed width of 50 would be raised to 60.
  own.least = std::max(std::min(own.least, placement_.maxWidth), placement_.minWidth);
  own.natural = std::max(std::min(own.natural, placement_.maxWidth), own.least);
  return own;
}

Widths Widget::widths() {
  const Widths own = ownWidths();
  if (!widthGroup_) return own;
  const int width = std::max(own.natural, widthGroup_->width);
  // What cannot shrink by itself does not shrink in a group, either: in a group of 80, 60 to 60
  // becomes 80 to 80, but 40 to 60 becomes 40 to 80.
  return {own.least == own.natural ? width : own.least, width};
}

int Widget::heightAt(int width) {
  // Remembers the height for one width only. The limits are applied outside of that, so new ones
  // count without measuring again.
  if (width != measuredAtWidth_) {
    const FittingRoom room;
    measuredHeight_ = measureHeight(width);
    measuredAtWidth_ = width;
  }
  return std::max(std::min(measuredHeight_, placement_.maxHeight), placement_.minHeight);
}

Widths Widget::measureWidths() {
  const int width = hasScreen() ? FittingRoom().measure(gtk()).width : characterWidth() * 10;
  return {width, width};
}

int Widget::measureHeight(int) { return hasScreen() ? FittingRoom().measure(gtk()).height : controlHeight(); }

Size Widget::sizeAsRoot() {
  // A size that was given before stays; only without one does the natural size count.
  if (hasGivenSize_) return {frame_.right - frame_.left, frame_.bottom - frame_.top};
  const int width = widths().natural;
  return {width, heightAt(width)};
}

void Widget::forgetMeasures() {
  widths_.reset();
  measuredAtWidth_ = -1;
  needsArranging_ = true;
}

void Widget::invalidateLayout() {
  // Measures are forgotten all the way up first, or the groups would be reckoned from old widths.
  // Ancestors may be in groups, too.
  invalidateUpwards();
  for (Widget* widget = this; widget; widget = widget->parent_) widget->updateWidthGroup();
}

void Widget::invalidateUpwards() {
  if (isDying_) return;
  forgetMeasures();
  // A frame that was set by overrideFrame() lasts until the layout of the parent is next
  // invalidated.
  if (std::exchange(hasOverrides_, false))
    for (Widget* child : children_) child->frameOverride_.reset();
  if (gtk_) gtk_widget_queue_resize(gtk_);
  // A hidden widget takes no room, so its parent need not know. At the root, the owner of the
  // layout is told instead.
  if (parent_ && isVisible_)
    parent_->invalidateUpwards();
  else if (!parent_ && whenLayoutChanges)
    whenLayoutChanges();
}

// GTK asks anew when the theme or the contents of its widget have changed.
void Widget::sizeRequested(GtkRequisition* request) {
  const Size size{request->width, request->height};
  // The first request is no change, since there is nothing to compare it with. The others only
  // count when the size differs.
  if (std::exchange(lastRequest_, size).value_or(size) == size) return;
  for (Widget* widget = this; widget; widget = widget->parent_) widget->forgetMeasures();
  if (root().whenLayoutChanges) root().whenLayoutChanges();
}

void Widget::takeFrame(const HVRect& frame) {
  const int width = frame.right - frame.left, height = frame.bottom - frame.top;
  const bool isResized = width != frame_.right - frame_.left || height != frame_.bottom - frame_.top;
  frame_ = frame;
  // Frames are relative to the parent, so a mere move leaves the children as they are.
  if (!isResized && !needsArranging_) return;
  const auto alive = shared_from_this();
  // Cleared before arrange(), so that an invalidation during it stays due.
  needsArranging_ = false;
  arrange(width, height);
  if (isResized) send(WidgetEvent::Resized);
}

void Widget::setFrame(const HVRect& frame) {
  hasGivenSize_ = true;
  takeFrame(frameOverride_.value_or(frame));
}

void Widget::overrideFrame(const HVRect& frame) {
  layOutIfDue();
  frameOverride_ = frame;
  if (parent_) parent_->hasOverrides_ = true;
  setFrame(frame);
  if (gtk_) gtk_widget_queue_resize(gtk_);
}

void Widget::layOutIfDue() {
  // The ancestors go first, since arranging them may give this widget its frame. What is still due
  // afterwards is laid out like a root.
  if (parent_) parent_->layOutIfDue();
  if (!needsArranging_) return;
  const Size size = sizeAsRoot();  // also of one that is hidden, or lies in a GTK container
  takeFrame({frame_.left, frame_.top, frame_.left + size.width, frame_.top + size.height});
}

HVRect Widget::frame() {
  const auto alive = shared_from_this();
  layOutIfDue();
  return frame_;
}

HVRect Widget::frameInRoot() {
  const auto alive = shared_from_this();
  // Brings the layout of the ancestors up to date as well, so their frames can be added up below.
  // The root's own position is left out: 5 within 20 gives 25, and the root itself starts at 0.
  const HVRect own = frame();
  int x = 0, y = 0;
  for (const Widget* widget = this; widget->parent_; widget = widget->parent_) {
    x += widget->frame_.left;
    y += widget->frame_.top;
  }
  return {x, y, x + own.right - own.left, y + own.bottom - own.top};
}

// --- GTK

GtkWidget* Widget::gtk() {
  if (gtk_) return gtk_;
  if (!hasScreen()) raise(kErrorBadState, "there is no screen");
  const Quiet quiet(*this);
  for (const Widget* child : children_) FittingRoom::letOut(child->gtk_);
  // Takes a reference of our own, so the widget outlives its removal from a container. build()
  // must not call gtk() of the same widget, as gtk_ is still null then.
  gtk_ = GTK_WIDGET(g_object_ref_sink(build()));
  g_object_set_qdata(G_OBJECT(gtk_), ownerKey(), this);
  if (!dynamic_cast<Box*>(this)) {
    listen<&Widget::sizeRequested>(gtk_, "size-request", true);
    FittingRoom::watch(gtk_);
  }
  listen<&Widget::eventComes>(gtk_, "event");
  applyCommonState();
  update();

  return gtk_;
}

// Climbs from an inner part to the nearest GTK widget that has an owner, and answers null if there
// is none.
Widget* Widget::owning(GtkWidget* widget) {
  for (; widget; widget = gtk_widget_get_parent(widget))
    if (gpointer owner = g_object_get_qdata(G_OBJECT(widget), ownerKey())) return static_cast<Widget*>(owner);
  return nullptr;
}

void Widget::refresh(bool mayChangeSize) {
  if (!self_) return;
  const Quiet quiet(*this);
  // Without a GTK widget there is nothing to update yet: gtk() does it after building.
  if (gtk_) update();
  if (mayChangeSize) invalidateLayout();
}

void Widget::connectSignal(gpointer instance, const char* signal, GCallback relay, bool after) {
  // Each connection has its own copy of the handle, which is deleted with the closure. Unlike an
  // address, a handle can be looked up to learn whether the widget is still there.
  g_signal_connect_data(
      instance, signal, relay, new WidgetHandle(handle_),
      [](gpointer handle, GClosure*) { delete static_cast<WidgetHandle*>(handle); },
      after ? G_CONNECT_AFTER : GConnectFlags(0));
}

}  // namespace viewer
