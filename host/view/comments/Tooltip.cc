/*
 * Builds the one tool tip of the viewer as a hidden pop-up window and shows it at the pointer when
 * a timer runs out. showTooltip() first hides the old one, then turns header and body into Pango
 * markup, puts them into a window and starts the timer; appear() places and shows it. The window,
 * its view and the timer live together in one State, which hideTooltip() empties at any stage. All
 * of this belongs to the GTK thread.
 */
#include "host/view/comments/Tooltip.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <string>

#include "host/core/Encodings.h"
#include "host/view/page/PageArea.h"
#include "host/widgets/Colors.h"

namespace viewer {
namespace {

constexpr guint kDelay = 400;        // milliseconds
constexpr size_t kMostUnits = 1000;  // the rest is in the pop-up note
constexpr int kMostLines = 20;
constexpr int kWidest = 380;  // pixels
// Texts of comments bring their own colours, made for paper: so the tool tip is pale under every theme.
constexpr GdkColor kPaper = {0, 0xFFFF, 0xFDFD, 0xEEEE}, kInk = {0, 0x2222, 0x2222, 0x2222};
constexpr GdkColor kQuietInk = {0, 0x5555, 0x5555, 0x5555}, kEdge = {0, 0xB8B8, 0xB4B4, 0x9C9C};

struct State {
  GtkWidget* window = nullptr;
  HVPageView view;
  // Not 0 only while appear() is still to come.
  guint timer = 0;
} tooltip;

std::string attributesOf(const RunStyle& style) {
  std::string attributes;
  // A weight that is not given counts as 400, the regular one.
  if (style.weight.value_or(400) >= 700) attributes += " weight='bold'";
  if (style.fontStyle == "italic") attributes += " style='italic'";
  if (style.underline.value_or(false)) attributes += " underline='single'";
  if (style.strikethrough.value_or(false)) attributes += " strikethrough='true'";
  // Superscript wins if both are set. The rise is in 1024ths of a point, so 4000 is nearly 4
  // points.
  if (style.superscript.value_or(false))
    attributes += " rise='4000' size='smaller'";
  else if (style.subscript.value_or(false))
    attributes += " rise='-2000' size='smaller'";
  if (style.color) {
    const GdkColor color = gdkColorOf(*style.color);
    // The weights add up to 10, so the limit is 70 percent of white. Yellow reaches 9 and is
    // replaced by the dark ink; pure green reaches 6 and stays.
    const bool isTooPale = 3 * color.red + 6 * color.green + color.blue > 7 * 0xFFFF;
    gchar* const name = gdk_color_to_string(isTooPale ? &kInk : &color);
    attributes += std::string(" foreground='") + name + "'";
    g_free(name);
  }
  return attributes;
}

// Answers the text in the font of the interface, cut to the length that a tool tip should have.
std::string pangoMarkupOf(const RichText& text) {
  std::string markup;
  size_t units = 0;
  int lines = 1;
  // Each run gets a span of its own, closed at once, so the markup stays well formed wherever the
  // text is cut.
  for (const RichRun& run : text) {
    std::u16string part;
    bool isCut = false;
    // The last paragraph gets no break, which would leave an empty line at the bottom.
    for (const char16_t unit : run.endsParagraph&&& run != &text.back() ? run.text + u'\r' : run.text) {
      const bool endsLine = unit == u'\r' || unit == u'\n';
      // The second half of a surrogate pair. It is let through even beyond the limit, since a cut
      // before it would leave half a character.
      const bool continuesCharacter = (unit & 0xFC00) == 0xDC00;
      if ((isCut = (++units > kMostUnits && !continuesCharacter) || (endsLine && ++lines > kMostLines))) break;
      // Other control characters become blanks. A zero among them would end the C string below too
      // early.
      part += endsLine ? u'\n' : unit < u' ' ? u' ' : unit;
    }
    // The text may hold < or &, which would otherwise be read as markup.
    gchar* const escaped = g_markup_escape_text(toUTF8(part).c_str(), -1);
    markup += "<span" + attributesOf(run.style) + ">" + escaped + "</span>";
    g_free(escaped);
    if (isCut) return markup + "…";
  }
  return markup;
}

GtkWidget* newLabel(const std::string& markup, const GdkColor& ink) {
  GtkWidget* const label = gtk_label_new(nullptr);
  gtk_label_set_markup(GTK_LABEL(label), markup.c_str());
  gtk_misc_set_alignment(GTK_MISC(label), 0, 0);
  gtk_widget_modify_fg(label, GTK_STATE_NORMAL, &ink);
  int width = 0;
  // Measured before wrapping is on, so this is the width of the longest line. Short texts keep
  // their natural width; only wider ones are fixed at kWidest.
  pango_layout_get_pixel_size(gtk_label_get_layout(GTK_LABEL(label)), &width, nullptr);
  if (width > kWidest) {
    gtk_label_set_line_wrap(GTK_LABEL(label), TRUE);
    gtk_label_set_line_wrap_mode(GTK_LABEL(label), PANGO_WRAP_WORD_CHAR);
    gtk_widget_set_size_request(label, kWidest, -1);
  }
  return label;
}

// Labels and boxes have no window of their own in GTK 2 and so paint no background; an event box
// does.
GtkWidget* newArea(const GdkColor& color) {
  GtkWidget* const area = gtk_event_box_new();
  gtk_widget_modify_bg(area, GTK_STATE_NORMAL, &color);
  return area;
}

GtkWidget* newWindow(const RichText& header, const RichText& body) {
  GtkWidget* const column = gtk_vbox_new(FALSE, 4);
  gtk_container_set_border_width(GTK_CONTAINER(column), 6);
  const auto append = [column](GtkWidget* widget) { gtk_box_pack_start(GTK_BOX(column), widget, FALSE, FALSE, 0); };
  if (!header.empty()) append(newLabel("<small><b>" + pangoMarkupOf(header) + "</b></small>", kQuietInk));
  if (!header.empty() && !body.empty()) {
    GtkWidget* const line = newArea(kEdge);
    gtk_widget_set_size_request(line, -1, 1);
    append(line);
  }
  if (!body.empty()) append(newLabel(pangoMarkupOf(body), kInk));

  GtkWidget* const paper = newArea(kPaper);
  gtk_container_add(GTK_CONTAINER(paper), column);
  GtkWidget* const window = gtk_window_new(GTK_WINDOW_POPUP);
  gtk_window_set_type_hint(GTK_WINDOW(window), GDK_WINDOW_TYPE_HINT_TOOLTIP);
  // The edge is this background showing through the border of one pixel that the paper leaves
  // free.
  gtk_widget_modify_bg(window, GTK_STATE_NORMAL, &kEdge);
  gtk_container_set_border_width(GTK_CONTAINER(window), 1);
  gtk_container_add(GTK_CONTAINER(window), paper);
  // Shows the contents but not the window, which waits for appear().
  gtk_widget_show_all(paper);
  return window;
}

// Shows the tool tip below the pointer, or above it where the screen ends; never under it.
gboolean appear(gpointer) {
  // Returning G_SOURCE_REMOVE ends this timer, so hideTooltip() must not remove it again by its
  // number.
  tooltip.timer = 0;
  // The view may have gone during the delay. The window then stays hidden until hideTooltip()
  // destroys it.
  if (!PageArea::of(tooltip.view)) return G_SOURCE_REMOVE;
  GdkScreen* screen = nullptr;
  int x = 0, y = 0;
  gdk_display_get_pointer(gdk_display_get_default(), &screen, &x, &y, nullptr);
  GdkRectangle monitor;
  gdk_screen_get_monitor_geometry(screen, gdk_screen_get_monitor_at_point(screen, x, y), &monitor);
  GtkRequisition size;
  gtk_widget_size_request(tooltip.window, &size);
  const bool fitsBelow = y + 22 + size.height <= monitor.y + monitor.height;
  // Moved left where the monitor ends: on one 1920 wide, with the pointer at 1800 and a tip 300
  // wide, it starts at 1620 instead of 1812. It may then span the pointer sideways, but the
  // distance of 22 below or 10 above keeps it clear.
  gtk_window_move(GTK_WINDOW(tooltip.window), std::min(x + 12, monitor.x + monitor.width - size.width),
                  fitsBelow ? y + 22 : y - 10 - size.height);
  gtk_widget_show(tooltip.window);
  return G_SOURCE_REMOVE;
}

}  // namespace

void showTooltip(HVPageView view, const RichText& header, const RichText& body) {
  hideTooltip();
  if (!PageArea::of(view) || (header.empty() && body.empty())) return;
  tooltip = {newWindow(header, body), view, g_timeout_add(kDelay, &appear, nullptr)};
}

void hideTooltip() {
  // The state is emptied before anything is destroyed, so a call that comes in during the
  // destruction finds nothing left to do.
  const State old = std::exchange(tooltip, {});
  if (old.timer) g_source_remove(old.timer);
  if (old.window) gtk_widget_destroy(old.window);
}

}  // namespace viewer
