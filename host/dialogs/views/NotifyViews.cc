// The panel that floats at the upper right of the pages, or at the lower right while somebody writes there. It is a
// window of its own, so it paints the pages itself where they show through.
#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <numbers>

#include "host/api/views/HVNotifyView.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/view/input/EditControl.h"
#include "host/view/input/Input.h"
#include "host/view/page/PageArea.h"
#include "host/view/window/FocusRound.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Box.h"
#include "host/widgets/Colors.h"
#include "host/widgets/Typing.h"
#include "host/widgets/Views.h"
#include "host/widgets/controls/Buttons.h"
#include "host/widgets/controls/Label.h"

namespace viewer {
namespace {

// Unscaled lengths: place and outline pass them through scaled() before use.
constexpr int kDistance = 14, kRadius = 7;
constexpr GdkColor kWhite{0, 0xffff, 0xffff, 0xffff};

// Traces a rounded rectangle and leaves stroking or filling to the caller. The corner centres stay
// put while the inset shortens the radius, so the curves are concentric: with a scaled radius of 7
// and an inset of 3, the arcs have radius 4 around centres 7 from the edges, and the sides run 3
// inside them. cairo joins the arcs by straight lines.
void outline(cairo_t* cairo, double width, double height, double inset) {
  constexpr double kQuarter = std::numbers::pi / 2;
  const double radius = scaled(kRadius) - inset, near = scaled(kRadius);
  // Keeps the first arc from being joined to a point left by an earlier path, such as the
  // rectangle in letPagesThrough.
  cairo_new_sub_path(cairo);
  cairo_arc(cairo, width - near, near, radius, -kQuarter, 0);
  cairo_arc(cairo, width - near, height - near, radius, 0, kQuarter);
  cairo_arc(cairo, near, height - near, radius, kQuarter, 2 * kQuarter);
  cairo_arc(cairo, near, near, radius, 2 * kQuarter, 3 * kQuarter);
  cairo_close_path(cairo);
}

class NotifyView : public Box, public OwnViewClass {
 public:
  NotifyView(PageArea& pages, const Color& background) : pages_(pages) {
    restyle().background = background;
    restyle().padding = {scaled(14), scaled(12), scaled(12), scaled(12)};
  }
  const char* viewType() const override { return "HVNotifyView"; }

  // Has to run once after construction, as in create, because window_ is null until then. The
  // view's widget is hidden first; when it is shown later, follow places the window and shows it
  // too.
  void floatOverPages() {
    show(false);
    window_ = gtk_event_box_new();
    // A reference beside the overlay's own keeps window_ valid when the overlay destroys it before
    // dispose has run.
    g_object_ref(window_);
    gtk_widget_set_can_focus(window_, TRUE);
    atk_object_set_role(gtk_widget_get_accessible(window_), ATK_ROLE_ALERT);
    gtk_container_add(GTK_CONTAINER(window_), gtk());
    gtk_fixed_put(pages_.overlay(), window_, 0, 0);
    joinFocusRound(window_, window_);
    listen<&NotifyView::follow>(gtk(), "notify::visible");
    listen<&NotifyView::letPagesThrough>(window_, "expose-event", true);
    listen<&NotifyView::keyPressed>(window_, "key-press-event");
    listen<&NotifyView::pagesResized>(pages_.canvas(), "size-allocate");
    listen<&NotifyView::pagesHaveEvent>(pages_.canvas(), "event");
    listen<&NotifyView::focusMoves>(gtk_widget_get_toplevel(pages_.canvas()), "set-focus");
    listen<&NotifyView::destroyWithPages>(window_, "destroy");
    whenLayoutChanges = [this] { soon<&NotifyView::placeSoon>(*this); };
  }

  void setContainer(Widget& container) {
    if (container.parent() != this) container.moveTo(this);
    container.search([](Widget& part) {
      if (auto* label = dynamic_cast<Label*>(&part)) label->setLines(0);
      if (dynamic_cast<Button*>(&part)) gtk_button_set_relief(GTK_BUTTON(part.gtk()), GTK_RELIEF_NORMAL);
      return false;
    });
  }

  // Has to come after floatOverPages. At 1 the pages do not show through, at 0 they cover the
  // panel fully.
  void setOpacity(float opacity) {
    opacity_ = std::clamp(opacity, 0.f, 1.f);
    gtk_widget_queue_draw(window_);
  }

  Callback<HVNotifyView::ClickProcedure> click, rightClick;

 private:
  // The click counts as taken even when no procedure is set. Without an event the modifiers are 0.
  bool takeClick(Click& taken) override {
    const uint32_t modifiers = taken.event ? modifiersOf(taken.event->state) : 0;
    startedByPerson([&] { (taken.isRight ? rightClick : click).call(viewOf(*this), taken.count, modifiers); });
    return true;
  }

  // Return or space counts as one click without modifiers, but only while the window itself has
  // the focus: keys pressed in a button of the container stay with that button.
  gboolean keyPressed(GdkEventKey* event) {
    if (!gtk_widget_is_focus(window_) || (keyCodeOf(*event) != kReturnKey && event->keyval != GDK_KEY_space))
      return FALSE;
    startedByPerson([&] { click.call(viewOf(*this), 1, 0u); });
    return TRUE;
  }

  // The focus goes back to the pages while the window still stands, and the view's widget leaves
  // it before gtk_widget_destroy, which would destroy a child as well. The tests of the parents
  // cover a window that the pages have already destroyed.
  void dispose() override {
    if (gtk_widget_get_parent(window_) && gtk_widget_is_focus(window_)) pages_.takeFocus();
    if (gtk_widget_get_parent(gtk()) == window_) gtk_container_remove(GTK_CONTAINER(window_), gtk());
    gtk_widget_destroy(window_);
    g_object_unref(window_);
  }
  void destroyWithPages() { destroy(); }

  // When the visibility changes, the panel starts again from the top, wherever it stood before.
  void follow(GParamSpec*) {
    isLow_ = false;
    placeOverPages();
  }
  void focusMoves(GtkWidget*) { soon<&NotifyView::placeSoon>(*this); }
  // Placing sets a size request, which should not happen in the middle of GTK's own layout, so it
  // goes through soon.
  void pagesResized(GtkAllocation*) { soon<&NotifyView::placeSoon>(*this); }
  static void placeSoon(Widget& view) { static_cast<NotifyView&>(view).placeOverPages(); }

  // With a scale of 1, a canvas of 800 by 600 and a panel of 320 by 100, x is 800 - 14 - 320 =
  // 466, and y is 14, or 600 - 14 - 100 = 486 when low. The width stays at least 1 on a very
  // narrow canvas. A panel too high for the canvas gets y 14 on either side.
  GdkRectangle place() {
    const GtkAllocation& room = pages_.canvas()->allocation;
    const int distance = scaled(kDistance);
    const int width = std::max(1, std::min(widths().natural, room.width - 2 * distance)), height = heightAt(width);
    return {std::max(0, room.width - distance - width),
            isLow_ ? std::max(distance, room.height - distance - height) : distance, width, height};
  }

  // Whether somebody writes there, in a note or on the page.
  bool isTypedInto(const GdkRectangle& place) const {
    GtkWidget* const focus = gtk_window_get_focus(GTK_WINDOW(gtk_widget_get_toplevel(window_)));
    GdkRectangle text{};
    if (isText(focus)) {
      gtk_widget_translate_coordinates(focus, GTK_WIDGET(pages_.overlay()), 0, 0, &text.x, &text.y);
      text.width = focus->allocation.width;
      text.height = focus->allocation.height;
    } else if (const EditControl* const edit = pages_.view() ? EditControl::of(pages_.view()->handle()) : nullptr) {
      const HVRect caret = edit->caretRect();
      text = {0, caret.top, place.x + place.width, caret.bottom - caret.top};  // the line may grow
    }
    // An empty rectangle meets nothing, so the answer is false when neither a text has the focus
    // nor an edit is open.
    return gdk_rectangle_intersect(&place, &text, nullptr);
  }

  // The panel keeps its side until somebody writes under it, then tries the other one, and returns
  // if that is written on as well. place() is called anew after each change because its answer
  // depends on isLow_.
  void placeOverPages() {
    if (isTypedInto(place())) {
      isLow_ = !isLow_;
      if (isTypedInto(place())) isLow_ = !isLow_;  // there, too
    }
    const GdkRectangle wanted = place();
    gtk_widget_set_size_request(window_, wanted.width, wanted.height);
    gtk_fixed_move(pages_.overlay(), window_, wanted.x, wanted.y);
    gtk_widget_set_visible(window_, isSetVisible());
    if (GdkWindow* const own = gtk_widget_get_window(window_)) gdk_window_raise(own);
  }

  // The panel holds a painted copy of the pages, so it is drawn again when they are. Key releases
  // are watched because the caret has moved by then. FALSE leaves the event to the pages.
  gboolean pagesHaveEvent(GdkEvent* event) {
    if (event->type == GDK_EXPOSE) gtk_widget_queue_draw(window_);
    if (event->type == GDK_KEY_RELEASE && isSetVisible() && isTypedInto(place())) placeOverPages();
    return FALSE;
  }

  gboolean letPagesThrough(GdkEventExpose* event) {
    const GtkAllocation &place = window_->allocation, &pages = pages_.canvas()->allocation;
    cairo_t* const cairo = gdk_cairo_create(event->window);
    const bool hasKeyboard = gtk_widget_has_focus(window_);
    // A line of width 1 at an inset of 0.5 covers exactly the outermost pixel. With the keyboard
    // focus the line is thicker, brighter and further in.
    outline(cairo, place.width, place.height, hasKeyboard ? 3 : 0.5);
    cairo_set_source_rgba(cairo, 1, 1, 1, hasKeyboard ? 0.9 : 0.2);
    cairo_set_line_width(cairo, hasKeyboard ? 2 : 1);
    cairo_stroke(cairo);

    // The shift puts the pages where they lie behind the panel, and ends with the group. At an
    // opacity of 0.75 they are laid over the panel with 0.25.
    cairo_push_group(cairo);
    cairo_translate(cairo, pages.x - place.x, pages.y - place.y);
    pages_.paintPages(cairo);
    cairo_pop_group_to_source(cairo);
    cairo_paint_with_alpha(cairo, 1 - opacity_);
    cairo_rectangle(cairo, 0, 0, place.width, place.height);
    // The group is still the source. By the even-odd rule only the area between the rectangle and
    // the rounded outline is filled, so the corners show the pages at full strength and look cut
    // off.
    outline(cairo, place.width, place.height, 0);
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(cairo);
    cairo_destroy(cairo);
    return FALSE;
  }

  PageArea& pages_;
  GtkWidget* window_ = nullptr;
  bool isLow_ = false;
  float opacity_ = 1;
};

HVView create(HVWindow window, const PDColorValue* background, int32_t) {
  PageArea* const pages = pagesOfWindow(window);
  if (!pages) return {};
  NotifyView& view =
      Widget::make<NotifyView>(nullptr, *pages, background ? Color(gdkColorOf(*background)) : ThemeColor::ToolTip);
  // showIcon reads this from the root of a picture area, so icons inside the panel are drawn in
  // white on a colour of the caller's.
  if (background) view.attached<IconInk>().color = kWhite;
  view.floatOverPages();
  return viewOf(view);
}

}  // namespace

void provideNotifyViews() {
  using namespace HVNotifyView;
  HostTable& table = *gHVNotifyViewFTab;
  table.provide<HVNotifyView::create, &viewer::create>();
  table.provide<setContainerView,
                [](HVView view, HVView container) { widgetOf<NotifyView>(view).setContainer(widgetOf(container)); }>();
  table.provide<setAlpha, [](HVView view, float opacity) { widgetOf<NotifyView>(view).setOpacity(opacity); }>();
  table.provide<setClickProc, [](HVView view, ClickProcedure* procedure, void* clientData) {
    widgetOf<NotifyView>(view).click = {procedure, clientData};
  }>();
  table.provide<setRightClickProc, [](HVView view, ClickProcedure* procedure, void* clientData) {
    widgetOf<NotifyView>(view).rightClick = {procedure, clientData};
  }>();
}

}  // namespace viewer
