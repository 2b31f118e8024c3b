/*
 * Draws small pictures, arrows, crosses and focus frames with cairo inside GTK widgets. newDrawing
 * ties a painter to an image widget, whose expose event then runs it with the text colour of that
 * moment; the arrow and the close button are built on it. Focus frames are painted after the
 * widget's own drawing, so that they lie on top.
 */
#include "host/widgets/Drawings.h"

#include "host/widgets/Theme.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

constexpr int kArrowWidth = 7;

gboolean draw(GtkWidget* area, GdkEventExpose* event, InkPainter* painter) {
  const GdkColor ink = textColorOf(area);
  // The function holds its own copy of the painter, as the original belongs to the area and goes
  // with it.
  paintPicture(area, event, [&, paint = *painter](cairo_t* cairo, int width, int height) {
    gdk_cairo_set_source_color(cairo, &ink);
    paint(cairo, width, height, ink);
  });
  return TRUE;
}

gboolean drawFocusFrame(GtkWidget* widget, GdkEventExpose* event) {
  if (!gtk_widget_has_focus(widget)) return FALSE;
  paintWidget(widget, event, [](cairo_t* cairo, int width, int height) {
    paintFocusFrame(cairo, {0, 0, width, height});
  });
  // FALSE lets the handling of the event go on.
  return FALSE;
}

}  // namespace

// Menu items do not pass their state on to the picture beside their text.
GdkColor textColorOf(GtkWidget* widget) {
  // The state comes from the menu item if there is one, the colours from the widget's own style.
  GtkWidget* const item = gtk_widget_get_ancestor(widget, GTK_TYPE_MENU_ITEM);
  const GtkStateType state = gtk_widget_get_state(item ? item : widget);
  return gtk_widget_get_style(widget)->fg[gtk_widget_is_sensitive(widget) ? state : GTK_STATE_NORMAL];
}

void paintFocusFrame(cairo_t* cairo, const GdkRectangle& place) {
  const GdkColor color = resolved(ThemeColor::Selection);
  const double line = scaled(2);
  cairo_save(cairo);
  gdk_cairo_set_source_color(cairo, &color);
  cairo_set_line_width(cairo, line);
  // A stroke lies half on each side of its path. With a line of 2 the path runs 1 inside the
  // edges, and the frame stays within the place.
  cairo_rectangle(cairo, place.x + line / 2, place.y + line / 2, place.width - line, place.height - line);
  cairo_stroke(cairo);
  cairo_restore(cairo);
}

void paintArrow(cairo_t* cairo, double middleX, double middleY, bool pointsRight) {
  const double half = scaled(kArrowWidth) / 2.0;
  cairo_save(cairo);
  cairo_translate(cairo, middleX, middleY);
  // The triangle is drawn pointing down; a quarter turn back makes it point right.
  if (pointsRight) cairo_rotate(cairo, -G_PI_2);
  cairo_move_to(cairo, -half, -half / 2);
  cairo_rel_line_to(cairo, 2 * half, 0);
  cairo_rel_line_to(cairo, -half, half * 1.15);
  cairo_fill(cairo);
  cairo_restore(cairo);
}

GtkWidget* newArrow() {
  return newDrawing(scaled(kArrowWidth), 1, [](cairo_t* cairo, int width, int height, const GdkColor&) {
    paintArrow(cairo, width / 2.0, height / 2);
  });
}

void frameFocus(GtkWidget* widget) {
  // Connected to run after the default handler, which would otherwise paint over the frame.
  g_signal_connect_after(widget, "expose-event", G_CALLBACK(&drawFocusFrame), nullptr);
}

GtkWidget* newCloseButton(const char* name) {
  GtkWidget* const button = gtk_button_new();
  gtk_button_set_relief(GTK_BUTTON(button), GTK_RELIEF_NONE);
  gtk_button_set_focus_on_click(GTK_BUTTON(button), FALSE);
  gtk_container_add(GTK_CONTAINER(button),
                    newDrawing(scaled(12), scaled(12), [](cairo_t* cairo, int width, int height, const GdkColor&) {
                      const double reach = scaled(4);
                      cairo_translate(cairo, width / 2.0, height / 2.0);
                      // The two rounds draw the two diagonals, from upper left and from lower
                      // left.
                      for (const double side : {-reach, reach}) {
                        cairo_move_to(cairo, -reach, side);
                        cairo_line_to(cairo, reach, -side);
                      }
                      cairo_set_line_width(cairo, 1.5 * reach / 4);
                      cairo_stroke(cairo);
                    }));
  gtk_widget_set_tooltip_text(button, name);
  // The button has no text, so screen readers need the name from here.
  atk_object_set_name(gtk_widget_get_accessible(button), name);
  frameFocus(button);
  gtk_widget_show_all(button);
  return button;
}

GtkWidget* newDrawing(int width, int height, InkPainter painter) {
  GtkWidget* const area = gtk_image_new();
  gtk_widget_set_size_request(area, width, height);
  // The connection owns the painter and deletes it when it ends, at the latest with the area.
  g_signal_connect_data(
      area, "expose-event", G_CALLBACK(&draw), new InkPainter(std::move(painter)),
      [](gpointer kept, GClosure*) { delete static_cast<InkPainter*>(kept); }, GConnectFlags(0));
  return area;
}

cairo_t* newCairoFor(const GdkEventExpose& event, GdkWindow* outer) {
  // The caller has to destroy the context. The clip is set before the coordinates move, because
  // the region counts from the event's window.
  cairo_t* const cairo = gdk_cairo_create(event.window);
  gdk_cairo_region(cairo, event.region);
  cairo_clip(cairo);
  // Each step outwards takes off the window's position in its parent. For a window at 10, 5 in the
  // outer one, the point 10, 5 then falls on the window's own corner.
  for (GdkWindow* window = event.window; window && window != outer; window = gdk_window_get_parent(window)) {
    int x = 0, y = 0;
    gdk_window_get_position(window, &x, &y);
    cairo_translate(cairo, -x, -y);
  }
  return cairo;
}

}  // namespace viewer
