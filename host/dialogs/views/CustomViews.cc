// Views that a plug-in draws, measures and works through its procedures.
#include "host/api/views/CustomViews.h"

#include "host/dialogs/views/ViewsStart.h"
#include "host/view/input/Cursors.h"
#include "host/view/input/Input.h"
#include "host/view/page/Canvases.h"
#include "host/widgets/Views.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

// Each event or question from the widget layer becomes a call through ask to one of the plug-in's
// procedures. A procedure may be missing, so callers of ask must make sense of a plain false.
class CustomView : public Widget, public OwnViewClass {
 public:
  // The table of procedures is copied, so the caller's structure may go away after the call. The
  // client data is kept as a bare pointer and must stay valid for as long as the view can call a
  // procedure.
  CustomView(const HVCustomViewProcedures& procedures, void* clientData)
      : procedures_(procedures), clientData_(clientData) {}

  const char* viewType() const override { return "HVCustomView"; }
  bool takesFocus() const override { return ask(procedures_.canGetFocus); }

  void setText(std::string text) override {  // it shows no text but what the plug-in draws
    setAccessibleName(text);
    Widget::setText(std::move(text));
  }

 protected:
  GtkWidget* build() override {
    GtkWidget* const area = gtk_event_box_new();
    // An event box without a visible window has one for input alone. It hears the pointer, while
    // drawing lands on the parent's window, so what lies behind shows wherever the plug-in paints
    // nothing.
    gtk_event_box_set_visible_window(GTK_EVENT_BOX(area), FALSE);
    gtk_widget_add_events(area, GDK_BUTTON_PRESS_MASK | GDK_POINTER_MOTION_MASK);
    listen<&CustomView::draw>(area, "expose-event");
    listen<&CustomView::shown>(area, "map");
    listen<&CustomView::pressed>(area, "button-press-event");
    listen<&CustomView::pointerMoved>(area, "motion-notify-event");
    listen<&CustomView::keyPressed>(area, "key-press-event");
    listen<&CustomView::focusChanged>(area, "focus-in-event");
    listen<&CustomView::focusChanged>(area, "focus-out-event");
    return area;
  }

  Widths measureWidths() override {
    // The width from desiredSize serves as both least and natural width, and desiredWidth may then
    // overwrite either. If desiredSize says 120 and desiredWidth is missing, both stay 120. The -1
    // stands where measureHeight passes a known width.
    Widths widths{.natural = desiredSize().width};
    widths.least = widths.natural;
    ask(procedures_.desiredWidth, -1, &widths.least, &widths.natural);
    return widths;
  }

  int measureHeight(int width) override {
    int least = 0, desired = desiredSize().height;
    ask(procedures_.desiredHeight, width, &least, &desired);
    // The least height wins over a smaller desired one: 30 and 20 give 30.
    return std::max(least, desired);
  }

 private:
  // Answers what the procedure says; false when it is missing or fails.
  template <class Procedure, class... Arguments>
  bool ask(Procedure* procedure, Arguments... arguments) const {
    // The answer is set last, so a procedure that fails midway leaves it false. A procedure
    // without a result answers false even when it ran.
    bool answer = false;
    if (procedure)
      shielded([&] {
        if constexpr (std::is_void_v<decltype(procedure(arguments..., clientData_))>)
          procedure(arguments..., clientData_);
        else
          answer = procedure(arguments..., clientData_);
      });
    return answer;
  }

  Size desiredSize() const {
    Size size;
    ask(procedures_.desiredSize, &size.width, &size.height);
    return size;
  }

  // This cannot be known earlier: the plug-in makes the view before the object that answers is whole.
  void shown() { gtk_widget_set_can_focus(gtk(), takesFocus()); }

  gboolean draw(GdkEventExpose* event) {
    paintWidget(gtk(), event, [this](cairo_t* cairo, int width, int height) {
      // The rectangle starts at 0, 0, so the plug-in draws in the view's own coordinates.
      const HVRect all{0, 0, width, height};
      withCanvas(cairo, resolved(ThemeColor::Text),
                 [&](HVCanvas canvas) { ask(procedures_.draw, canvas, &all, uint16_t(0)); });
    });
    return TRUE;
  }

  gboolean pressed(GdkEventButton* event) {
    // GDK reports the third press of a triple click as a plain press first, and that one has
    // already been offered. The middle button is left to whoever else handles the event.
    if (event->type == GDK_3BUTTON_PRESS || event->button == 2) return FALSE;
    // The focus moves before the click is offered, while the press is still the current event from
    // which focusReason reads its answer.
    if (gtk_widget_get_can_focus(gtk())) gtk_widget_grab_focus(gtk());
    gdk_pointer_ungrab(event->time);  // the view hears no more of it, and the button may be let go over a page
    return offerClick(
        {int(event->x), int(event->y), event->type == GDK_2BUTTON_PRESS ? 2 : 1, event->button == 3, event});
  }

  bool takeClick(Click& click) override {
    const ClickScope scope;
    const uint32_t modifiers = click.event ? modifiersOf(click.event->state) : 0;
    // The procedure runs first and may forward the click while it does; a forwarded click counts
    // as not taken, even if the procedure answered true.
    return ask(click.isRight ? procedures_.rightClick : procedures_.click, click.x, click.y, click.count, modifiers) &&
           !click.isForwarded;
  }

  // The plug-in sets the cursor as it does over a page.
  gboolean pointerMoved(GdkEventMotion* event) {
    const bool isSet = ask(procedures_.adjustCursor, int(event->x), int(event->y));
    // The procedure may have brought the view down, so the window is touched only if the view is
    // not dying.
    if (!isDying()) gdk_window_set_cursor(event->window, isSet ? gdkCursorOf(HavrView::currentCursor()) : cursor());
    return FALSE;
  }

  gboolean keyPressed(GdkEventKey* event) {
    // A key without a code, or one the plug-in declines, answers FALSE, and GTK goes on with it,
    // for example to move the focus on Tab.
    return keyCodeOf(*event) && ask(procedures_.keyDown, keyCodeOf(*event), uint32_t(modifiersOf(event->state)));
  }

  gboolean focusChanged(GdkEventFocus* event) {
    event->in ? ask(procedures_.gotFocus, focusReason()) : ask(procedures_.lostFocus);
    return FALSE;
  }

  static HVFocusReason focusReason() {
    // GTK hands out a copy of the event, which must be freed below. Any key press counts as Tab:
    // with Shift held the answer is kFocusByShiftTab, otherwise kFocusByTab.
    GdkEvent* const event = gtk_get_current_event();
    if (!event) return kFocusByProgram;
    const HVFocusReason reason = event->type == GDK_BUTTON_PRESS     ? kFocusByClick
                                 : event->type != GDK_KEY_PRESS      ? kFocusByProgram
                                 : event->key.state & GDK_SHIFT_MASK ? kFocusByShiftTab
                                                                     : kFocusByTab;
    gdk_event_free(event);
    return reason;
  }

  const HVCustomViewProcedures procedures_;
  void* const clientData_;
};

}  // namespace

void provideCustomViews() {
  gHVCustomDrawViewFTab
      ->provide<HVCustomDrawView::create,
                [](HVView parent, uint32_t id, const HVCustomViewProcedures* procedures, void* clientData) {
                  // This must come before the next line, which dereferences the pointer to copy
                  // the table.
                  if (!procedures) raise(kErrorBadParameter, "a custom view needs its procedures");
                  return newView<CustomView>(parent, id, *procedures, clientData);
                }>();
}

}  // namespace viewer
