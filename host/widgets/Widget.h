// The one kind of object behind dialog items, UIT items and views.
//
// A widget keeps its own state and makes its GTK widget only when it is first shown or measured, so a hidden one
// costs next to nothing and all of them work without a screen. It lives from make() to destroy(); whoever keeps one
// for longer than a call keeps its handle or a WidgetPtr, which notice when it is gone.
//
//   Box& row = Widget::make<Box>(&parent, Box::kRow);
//   CheckBox& box = Widget::make<CheckBox>(&row, "&Locked");
//   box.on(WidgetEvent::Changed, [](Widget& source) { ... });
//
// A new class of widget overrides build() and update(), calls refresh() from its setters, and connects to GTK with
// listen(). Then it never hears of the changes that the program made, and may be destroyed inside any call-back.
#pragma once

#include <gtk/gtk.h>

#include <climits>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/widgets/Signals.h"

namespace viewer {

class EntryList;
class Widget;
using WidgetHandle = HostHandle<Widget>;

enum class WidgetEvent {
  Dying,    // parents before their children, while the tree still stands
  Resized,  // the layout gave it another size
  // These three come only from the user, and also reach the listeners of all ancestors.
  Changed,    // pressed, ticked, chosen, or typed and committed
  Editing,    // on the way to a change: a key in a field, a slider that is still held
  Activated,  // Return in a field or list, a double click on an entry
  // Widgets that do not use the mouse themselves send these: labels, pictures, boxes. See currentClick().
  Click,
  DoubleClick,
  RightClick,
  PointerIn,
  PointerOut,
};

struct Click {
  int x = 0, y = 0;  // in the widget that is being told
  int count = 1;
  bool isRight = false;
  const GdkEventButton* event = nullptr;
  bool isForwarded = false;  // set by a listener: the click goes on to the parent
};
// Answers the click that listeners are being told of; null at other times.
Click* currentClick();

// Stretch and Fill both cover the cell; Fill also expands it.
enum class Align { Inherit, Start, Center, End, Stretch, Fill };

struct Edges {
  int left = 0, top = 0, right = 0, bottom = 0;
};

// The wishes of a widget to the box that holds it.
struct Placement {
  Align horizontal = Align::Inherit, vertical = Align::Inherit;
  // The widget's column takes the spare width, its row the spare height. So do those of a box with such a child.
  bool expandsH = false, expandsV = false;
  bool isIgnored = false;  // it takes no room, and keeps the frame that it has
  Edges margins;           // round it, inside its cell
  int width = -1;          // in place of its natural width
  int minWidth = 0, maxWidth = INT_MAX;
  int minHeight = 0, maxHeight = INT_MAX;
};

struct Size {
  int width = 0, height = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

struct Widths {
  int least = 0;
  int natural = 0;
};

// All shown members of a group are as wide as the widest.
struct WidthGroup {
  std::vector<WidgetHandle> members;
  int width = 0;
};

class Widget : public std::enable_shared_from_this<Widget> {
 public:
  // Makes a new widget as the last child of the parent. One without a parent lives until somebody destroys it.
  template <class Class, class... Arguments>
  static Class& make(Widget* parent, Arguments&&... arguments) {
    const auto widget = std::make_shared<Class>(std::forward<Arguments>(arguments)...);
    widget->Widget::enter(parent);
    return *widget;
  }
  virtual ~Widget() = default;
  Widget(const Widget&) = delete;
  Widget& operator=(const Widget&) = delete;

  // Destroys the widget with its children. This is harmless when it is dying already.
  void destroy();
  bool isDying() const { return isDying_; }
  WidgetHandle handle() const { return handle_; }
  static Widget* find(WidgetHandle handle);  // null when stale

  uint32_t id = 0;  // four characters, or a small number

  // --- The tree
  Widget* parent() const { return parent_; }
  Widget& root();
  const std::vector<Widget*>& children() const { return children_; }
  // Moves the widget to the end of another parent's children, with all its state. Null takes it out of the tree.
  void moveTo(Widget* parent);
  // Visits the widget itself and all below it, in reading order, until the visitor answers true. Answers that widget.
  Widget* search(const std::function<bool(Widget&)>& visit);
  Widget* withId(uint32_t wanted);
  template <class Class>
  Class* ancestor() {  // itself, too
    for (Widget* widget = this; widget; widget = widget->parent_)
      if (auto* found = dynamic_cast<Class*>(widget)) return found;
    return nullptr;
  }

  // --- State. No setter sends an event.
  virtual void setText(std::string text);  // UTF-8
  virtual std::string text() const { return text_; }
  virtual EntryList* entries() { return nullptr; }
  void show(bool on);  // a hidden widget takes no room
  bool isSetVisible() const { return isVisible_; }
  bool isVisible() const;  // with all its parents
  void enable(bool on);
  bool isSetEnabled() const { return isEnabled_; }
  bool isEnabled() const;
  void setToolTip(std::string text);
  void setAccessibleName(std::string name);
  const std::string& accessibleName() const { return accessibleName_; }
  // The cursor shows over a label, picture or box. It is not owned; null is the parent's.
  void setCursor(GdkCursor* cursor) { cursor_ = cursor; }
  GdkCursor* cursor() const { return cursor_ || !parent_ ? cursor_ : parent_->cursor(); }

  virtual bool takesFocus() const { return false; }
  bool canTakeFocus() const;  // as it is now: not while it is hidden, disabled or behind another tab
  // A box passes the keyboard on to its first child that takes it. Remembered until the widget is in a window.
  void focus();
  bool hasFocus() const;  // it or one below it, within its window
  void redraw();
  // Somebody else draws it from now on, in its own coordinates, and may let it draw itself in between.
  using Drawing = std::function<void(cairo_t* cairo, Size size, const std::function<void()>& drawAsUsual)>;
  void drawInstead(Drawing drawing);

  // --- Events. A failure inside a listener ends there.
  using Listener = std::function<void(Widget& source)>;
  int on(WidgetEvent event, Listener listener);  // a number for off(), never 0
  void off(int registration);
  bool hasListener(WidgetEvent event) const;
  void send(WidgetEvent event);
  // Offers a click to this widget, then to its ancestors. False when nobody took it.
  bool offerClick(Click click);

  // Answers what a suite or a view table wants to remember about this widget; it is made at the first call.
  template <class Record>
  Record& attached() {
    for (auto& [type, record] : attachments_)
      if (type == typeid(Record)) return *static_cast<Record*>(record.get());
    return *static_cast<Record*>(attachments_.emplace_back(typeid(Record), std::make_shared<Record>()).second.get());
  }

  // --- Layout
  const Placement& placement() const { return placement_; }
  Placement& place();  // to change it: place().horizontal = Align::Fill
  void joinWidthGroup(std::shared_ptr<WidthGroup> group);
  Widths widths();
  int heightAt(int width);
  // Answers its place in the parent, after the layout that is due. A root that nobody gave a size has its natural one.
  HVRect frame();
  HVRect frameInRoot();
  // The parent's layout, or whoever holds a root, calls this to give the widget its place; the widget then arranges its
  // children.
  void setFrame(const HVRect& frame);
  // Gives it another place than the layout did, until its parent is laid out for another reason.
  void overrideFrame(const HVRect& frame);
  // Call this when its size may have changed.
  void invalidateLayout();
  // Called on a root whenever something in its tree may have changed its size.
  std::function<void()> whenLayoutChanges;

  // --- GTK
  // Answers the GTK widget, which is made if need be; that needs a screen. The widget keeps a reference of its own. A
  // box can be put into any GTK container: it asks for its least width, and for the height that it needs at the width
  // that it was given.
  GtkWidget* gtk();
  GtkWidget* gtkIfMade() const { return gtk_; }
  // Answers the widget that a GTK widget belongs to or lies in; null for none.
  static Widget* owning(GtkWidget* widget);
  // Answers the part that takes the keyboard and bears the accessible name. This is only asked once gtk() is made.
  virtual GtkWidget* focusTarget() { return gtk_; }

 protected:
  Widget() = default;

  // Answers the new GTK widget, with its inner parts shown.
  virtual GtkWidget* build() = 0;
  // Brings the GTK widget in line with the state; also runs after build().
  virtual void update() {}
  // Setters call this. It runs update() if the GTK widget is made, and asks for a new layout unless the size stays.
  void refresh(bool mayChangeSize = true);
  // By default this answers what the GTK widget asks for.
  virtual Widths measureWidths();
  virtual int measureHeight(int width);
  // Answers the size in which it is laid out while it has no parent: the one that it was given, else its natural one.
  virtual Size sizeAsRoot();
  // Gives the children their frames, in a widget of that size.
  virtual void arrange(int width, int height) {}
  // A child came, went, or was shown or hidden. A widget that builds on a GTK container of its own puts the
  // children's gtk() into it here and in update(); a child that goes has been taken out already.
  virtual void childChanged(Widget& child) {}
  // Called on a root when a widget was added or shown somewhere in its tree.
  virtual void contentsGrew() {}
  // Called after the Dying event, while the GTK widget is still there.
  virtual void dispose() {}
  // Answers true when the click ends here. By default it does when somebody listens and does not forward it.
  virtual bool takeClick(Click& click);

  // While an object of this class lives, the signals connected with listen() are not heard: the program is changing
  // that widget.
  class Quiet {
   public:
    explicit Quiet(Widget& widget) : widget_(widget.shared_from_this()) { ++widget_->quiet_; }
    ~Quiet() { --widget_->quiet_; }
    Quiet(const Quiet&) = delete;

   private:
    std::shared_ptr<Widget> widget_;
  };

  // Connects a signal of the GTK widget, or of a part of it, to a member that gets the arguments after the instance.
  template <auto Member>
  void listen(gpointer instance, const char* signal, bool after = false) {
    connectSignal(instance, signal, G_CALLBACK(&Relay<Member>::call), after);
  }

 private:
  friend class Pane;
  template <auto Member>
  struct Relay;
  template <class Class, class Result, class... Arguments, Result (Class::*Member)(Arguments...)>
  struct Relay<Member> {
    static Result call(gpointer, Arguments... arguments, WidgetHandle* handle) {
      Widget* widget = find(*handle);
      if (!widget || widget->quiet_ || widget->isDying_) return Result();
      const std::shared_ptr<Widget> alive = widget->shared_from_this();
      return detail::Handler<Member>::call(nullptr, arguments..., static_cast<Class*>(widget));
    }
  };
  struct Registration {
    int number;
    WidgetEvent event;
    Listener listener;
  };

  void enter(Widget* parent);
  void leaveParent();
  void announceDeath();
  void release();
  void connectSignal(gpointer instance, const char* signal, GCallback relay, bool after);
  void tell(WidgetEvent event, Widget& source);
  void applyCommonState();
  void forgetMeasures();
  Widths ownWidths();
  void layOutIfDue();
  void takeFrame(const HVRect& frame);
  void updateWidthGroup();
  void invalidateUpwards();
  void sizeRequested(GtkRequisition* size);
  void focusIfWanted();
  gboolean eventComes(GdkEvent* event);

  std::shared_ptr<Widget> self_;  // until it is destroyed
  WidgetHandle handle_;
  Widget* parent_ = nullptr;
  std::vector<Widget*> children_;
  GtkWidget* gtk_ = nullptr;
  GdkCursor* cursor_ = nullptr;
  std::string text_, toolTip_, accessibleName_;
  std::vector<Registration> listeners_;
  std::vector<std::pair<std::type_index, std::shared_ptr<void>>> attachments_;
  Drawing drawing_;
  Placement placement_;
  std::shared_ptr<WidthGroup> widthGroup_;
  std::optional<Widths> widths_;
  std::optional<Size> lastRequest_;
  int measuredAtWidth_ = -1, measuredHeight_ = 0;
  HVRect frame_;
  std::optional<HVRect> frameOverride_;
  int quiet_ = 0;
  bool isVisible_ = true, isEnabled_ = true, isDying_ = false;
  bool needsArranging_ = true, hasGivenSize_ = false, hasOverrides_ = false;
};

// Answers valid UTF-8, cut with an ellipsis after so many characters: this is as much as every control can show of any
// text.
std::string abridged(const std::string& text, size_t characters);

// --- Handles as they cross the border: TDMItem, UITItem, HVView and the like all name a widget.

template <class Handle>
Handle handleOf(const Widget* widget) {
  return widget ? Handle{widget->handle().index, widget->handle().generation} : Handle{};
}

// Answers null for a stale handle and for a widget of another class.
template <class Class = Widget, class Tag>
Class* findWidget(HostHandle<Tag> handle) {
  return dynamic_cast<Class*>(Widget::find({handle.index, handle.generation}));
}

// Raises where findWidget answers null.
template <class Class = Widget, class Tag>
Class& widgetOf(HostHandle<Tag> handle) {
  Class* widget = findWidget<Class>(handle);
  if (!widget) raise(kErrorBadParameter, "this item or view is gone, or of another kind");
  return *widget;
}

// A pointer that is null once its widget is gone.
template <class Class = Widget>
class WidgetPtr {
 public:
  WidgetPtr(Class* widget = nullptr) : handle_(handleOf<WidgetHandle>(widget)) {}
  Class* get() const { return static_cast<Class*>(Widget::find(handle_)); }
  Class* operator->() const { return get(); }
  Class& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  WidgetHandle handle_;
};

}  // namespace viewer
