#include "host/widgets/Pane.h"

#include <algorithm>

#include "host/widgets/Screen.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

GtkWidgetClass* gBase = nullptr;
WidgetPtr<> gUnderPointer;

struct {
  WidgetHandle box;
  guint32 time = 0;
  double x = 0, y = 0;  // on the screen
} gLastPress;

void pointAt(Widget* widget) {
  Widget* before = gUnderPointer.get();
  if (before == widget) return;
  gUnderPointer = widget;
  if (before) before->send(WidgetEvent::PointerOut);
  if (gUnderPointer) gUnderPointer->send(WidgetEvent::PointerIn);
}

}  // namespace

struct Pane::Instance {
  GtkFixed fixed;
  WidgetHandle box;
  GdkWindow* input;  // takes the mouse; GDK keeps it to itself, so it costs no window of the X server
  int givenWidth;

  static Instance& of(GtkWidget* pane) { return *reinterpret_cast<Instance*>(pane); }
};

GType Pane::type() {
  static const GType type = g_type_register_static_simple(
      GTK_TYPE_FIXED, "MarqelPane", sizeof(GtkFixedClass),
      [](gpointer made, gpointer) {
        gBase = GTK_WIDGET_CLASS(g_type_class_peek_parent(made));
        GtkWidgetClass& methods = *GTK_WIDGET_CLASS(made);
        methods.size_request = &request;
        methods.size_allocate = &allocate;
        methods.realize = &realize;
        methods.unrealize = &unrealize;
        methods.map = &map;
        methods.unmap = &unmap;
        methods.expose_event = &expose;
        methods.focus = &moveFocus;
        methods.button_press_event = &press;
        methods.motion_notify_event = &move;
        methods.leave_notify_event = &leave;
      },
      sizeof(Instance), nullptr, GTypeFlags(0));
  return type;
}

GtkWidget* Pane::create(Box& box) {
  GtkWidget* pane = GTK_WIDGET(g_object_new(type(), nullptr));
  Instance::of(pane).box = box.handle();
  return pane;
}

Box* Pane::boxOf(GtkWidget* pane) {
  Box* box = static_cast<Box*>(Widget::find(Instance::of(pane).box));
  return box && !box->isDying() ? box : nullptr;
}

bool Pane::isOutermost(GtkWidget* pane) {
  GtkWidget* parent = gtk_widget_get_parent(pane);
  return !parent || G_OBJECT_TYPE(parent) != type();
}

// Inside another pane nobody looks at the answer.
void Pane::request(GtkWidget* pane, GtkRequisition* size) {
  *size = {};
  gtk_container_foreach(
      GTK_CONTAINER(pane),
      [](GtkWidget* child, gpointer) {
        GtkRequisition unused;
        if (gtk_widget_get_visible(child)) gtk_widget_size_request(child, &unused);
      },
      nullptr);
  Box* box = boxOf(pane);
  if (!box || !isOutermost(pane)) return;
  shielded([&] {
    const Widths widths = box->widths();
    const int given = Instance::of(pane).givenWidth;
    *size = {widths.least, box->heightAt(given > 1 ? given : widths.natural)};
  });
}

void Pane::allocate(GtkWidget* pane, GtkAllocation* place) {
  gtk_widget_set_allocation(pane, place);
  Instance& instance = Instance::of(pane);
  if (instance.input) gdk_window_move_resize(instance.input, place->x, place->y, place->width, place->height);
  Box* box = boxOf(pane);
  if (!box) return;
  const auto alive = box->shared_from_this();
  const bool hasNewWidth = std::exchange(instance.givenWidth, place->width) != place->width;
  shielded([&] {
    if (!isOutermost(pane)) return box->layOutIfDue();
    const HVRect before = box->frame_;
    box->setFrame({before.left, before.top, before.left + place->width, before.top + place->height});
    if (hasNewWidth && box->heightAt(place->width) != pane->requisition.height) gtk_widget_queue_resize(pane);
  });
  for (size_t i = 0; i < box->children().size(); ++i) {
    const Widget& child = *box->children()[i];
    if (!child.gtk_ || !child.isVisible_ || gtk_widget_get_parent(child.gtk_) != pane) continue;
    const HVRect& frame = child.frame_;
    GtkAllocation inside{place->x + frame.left, place->y + frame.top, std::max(1, frame.right - frame.left),
                         std::max(1, frame.bottom - frame.top)};
    gtk_widget_size_allocate(child.gtk_, &inside);
  }
}

void Pane::realize(GtkWidget* pane) {
  gBase->realize(pane);
  GdkWindowAttr attributes{};
  attributes.window_type = GDK_WINDOW_CHILD;
  attributes.wclass = GDK_INPUT_ONLY;
  attributes.x = pane->allocation.x;
  attributes.y = pane->allocation.y;
  attributes.width = pane->allocation.width;
  attributes.height = pane->allocation.height;
  attributes.event_mask = GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_POINTER_MOTION_MASK |
                          GDK_LEAVE_NOTIFY_MASK | GDK_SCROLL_MASK;
  GdkWindow* input = gdk_window_new(gtk_widget_get_window(pane), &attributes, GDK_WA_X | GDK_WA_Y);
  gdk_window_set_user_data(input, pane);
  Instance::of(pane).input = input;
}

void Pane::unrealize(GtkWidget* pane) {
  GdkWindow* input = std::exchange(Instance::of(pane).input, nullptr);
  gdk_window_set_user_data(input, nullptr);
  gdk_window_destroy(input);
  gBase->unrealize(pane);
}

// The windows of the children are shown afterwards, and so lie above it.
void Pane::map(GtkWidget* pane) {
  gdk_window_show(Instance::of(pane).input);
  gBase->map(pane);
}

void Pane::unmap(GtkWidget* pane) {
  gdk_window_hide(Instance::of(pane).input);
  gBase->unmap(pane);
}

gboolean Pane::expose(GtkWidget* pane, GdkEventExpose* event) {
  if (Box* box = boxOf(pane))
    paintWidget(pane, event,
                [box = std::static_pointer_cast<Box>(box->shared_from_this())](cairo_t* cairo, int width, int height) {
                  box->paint(cairo, width, height);
                });
  return gBase->expose_event(pane, event);
}

// Tab follows the order of the children. GTK would go by their middles, which differ by a pixel within a row.
gboolean Pane::moveFocus(GtkWidget* pane, GtkDirectionType direction) {
  const Box* box = boxOf(pane);
  if (!box) return FALSE;
  GList* chain = nullptr;
  for (const Widget* child : box->children() | std::views::reverse)
    if (child->gtk_ && child->isVisible_ && gtk_widget_get_parent(child->gtk_) == pane)
      chain = g_list_prepend(chain, child->gtk_);
  gtk_container_set_focus_chain(GTK_CONTAINER(pane), chain);
  g_list_free(chain);
  const gboolean isTaken = gBase->focus(pane, direction);
  gtk_container_unset_focus_chain(GTK_CONTAINER(pane));
  return isTaken;
}

// The point comes in the box's coordinates and goes out in those of the answer.
Widget* Pane::pointedAt(Box& box, int& x, int& y) {
  for (Widget* child : box.children()) {
    const HVRect& frame = child->frame_;
    if (!child->isVisible_ || x < frame.left || x >= frame.right || y < frame.top || y >= frame.bottom) continue;
    x -= frame.left;
    y -= frame.top;
    return child;
  }
  return &box;
}

gboolean Pane::press(GtkWidget* pane, GdkEventButton* event) {
  Box* box = boxOf(pane);
  if (!box || event->window != Instance::of(pane).input || event->type == GDK_3BUTTON_PRESS) return FALSE;
  if (event->button != 1 && (event->button != 3 || event->type != GDK_BUTTON_PRESS)) return FALSE;
  if (event->button == 1 && endsDoubleClickOfAnother(*event, box)) return TRUE;
  Click click{int(event->x), int(event->y), event->type == GDK_2BUTTON_PRESS ? 2 : 1, event->button == 3, event};
  Widget* target = pointedAt(*box, click.x, click.y);
  return target->offerClick(click);
}

bool Pane::endsDoubleClickOfAnother(const GdkEventButton& event, const Box* box) {
  if (event.type != GDK_BUTTON_PRESS) return false;
  const WidgetHandle pressed = box ? box->handle() : WidgetHandle();
  int32_t distance = 0, time = 0;
  doubleClickLimits(&distance, &time);
  const bool continues = gLastPress.box && event.time - gLastPress.time <= guint32(time) &&
                         std::abs(event.x_root - gLastPress.x) <= distance &&
                         std::abs(event.y_root - gLastPress.y) <= distance;
  if (continues && gLastPress.box != pressed) return true;
  gLastPress = {pressed, event.time, event.x_root, event.y_root};
  return false;
}

void Pane::forgetClicks() { gLastPress = {}; }

gboolean Pane::move(GtkWidget* pane, GdkEventMotion* event) {
  Box* box = boxOf(pane);
  if (!box || event->window != Instance::of(pane).input) return FALSE;
  int x = int(event->x), y = int(event->y);
  pointAt(pointedAt(*box, x, y));
  GdkWindow* input = Instance::of(pane).input;
  GdkCursor* cursor = gUnderPointer && gUnderPointer->isEnabled() ? gUnderPointer->cursor() : nullptr;
  if (input && gdk_window_get_cursor(input) != cursor) gdk_window_set_cursor(input, cursor);
  return FALSE;
}

gboolean Pane::leave(GtkWidget* pane, GdkEventCrossing* event) {
  if (event->window == Instance::of(pane).input) pointAt(nullptr);
  return FALSE;
}

}  // namespace viewer
