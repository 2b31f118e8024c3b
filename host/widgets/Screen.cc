#include "host/widgets/Screen.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "host/widgets/Colors.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

bool isConnected = false;
double dotsPerInch = 96;

std::string themeInUse() {
  gchar* theme = nullptr;
  g_object_get(gtk_settings_get_default(), "gtk-theme-name", &theme, nullptr);
  const std::string name = theme ? theme : "";
  g_free(theme);
  return name;
}

std::string themeOfDesktop() {
  GValue theme = G_VALUE_INIT;
  g_value_init(&theme, G_TYPE_STRING);
  const bool isKnown = gdk_screen_get_setting(gdk_screen_get_default(), "gtk-theme-name", &theme);
  const std::string name = isKnown && g_value_get_string(&theme) ? g_value_get_string(&theme) : "";
  g_value_unset(&theme);
  return name;
}

bool isDrawnByGTK2(const std::string& theme) {
  gchar* const shared = gtk_rc_get_theme_dir();
  const std::string folders[] = {shared, std::string(g_get_home_dir()) + "/.themes"};
  g_free(shared);
  std::error_code ignored;
  for (const std::string& folder : folders)
    if (std::filesystem::exists(folder + "/" + theme + "/gtk-2.0/gtkrc", ignored)) return true;
  return false;
}

bool isDark(const std::string& theme) {
  gchar* const lower = g_ascii_strdown(theme.c_str(), -1);
  const std::string_view name = lower;
  const bool isDark = name.find("dark") != name.npos || name.find("inverse") != name.npos;
  g_free(lower);
  return isDark;
}

// Answers the colour of disabled text. Dark themes make it black in buttons and menus, whose dark areas are pictures.
GdkColor disabledInk(const GtkStyle& style, bool isInField) {
  constexpr double kLeastContrast = 0.3;
  const GdkColor* const inks = isInField ? style.text : style.fg;
  const GdkColor window = resolved(ThemeColor::Window);
  const double contrast = std::abs(brightnessOf(inks[GTK_STATE_INSENSITIVE]) - brightnessOf(window));
  return contrast < kLeastContrast ? blended(inks[GTK_STATE_NORMAL], window, 0.5) : inks[GTK_STATE_INSENSITIVE];
}

// GTK embosses disabled texts: a white shadow blurs them, most of all on dark themes. Themes that draw texts by
// themselves go on doing so.
void drawDisabledTextFlat() {
  GTK_STYLE_CLASS(g_type_class_ref(GTK_TYPE_STYLE))->draw_layout = [](GtkStyle* style, GdkWindow* window,
                                                                      GtkStateType state, gboolean isInField,
                                                                      GdkRectangle* area, GtkWidget*, const gchar*,
                                                                      gint x, gint y, PangoLayout* layout) {
    GdkGC* const pen = (isInField ? style->text_gc : style->fg_gc)[state];
    const GdkColor ink = disabledInk(*style, isInField);
    if (area) gdk_gc_set_clip_rectangle(pen, area);
    gdk_draw_layout_with_colors(window, pen, x, y, layout, state == GTK_STATE_INSENSITIVE ? &ink : nullptr, nullptr);
    if (area) gdk_gc_set_clip_rectangle(pen, nullptr);
  };
}

// Many themes of today are for later versions of GTK only. Without a theme GTK would look as it did in 1998.
void useTheme(const std::string& wanted) {
  const bool isChosen = !wanted.empty() && wanted != "Raleigh" && wanted != "Default" && isDrawnByGTK2(wanted);
  const std::string theme = isChosen ? wanted : isDark(wanted) ? "Adwaita-dark" : "Adwaita";
  if (theme != themeInUse()) g_object_set(gtk_settings_get_default(), "gtk-theme-name", theme.c_str(), nullptr);
}

void chooseTheme() {
  GtkSettings* const settings = gtk_settings_get_default();
  if (themeOfDesktop().empty()) g_object_set(settings, "gtk-button-images", FALSE, "gtk-menu-images", FALSE, nullptr);
  useTheme(themeInUse());
  const auto follow = +[] {
    const std::string theme = themeOfDesktop();
    useTheme(theme.empty() ? themeInUse() : theme);
  };
  g_signal_connect(settings, "notify::gtk-theme-name", G_CALLBACK(follow), nullptr);
  gtk_rc_parse_string(
      "style \"viewer-bar\" { GtkToolbar::shadow-type = none  GtkToolbar::internal-padding = 3 }\n"
      "widget_class \"*<GtkToolbar>\" style \"viewer-bar\"\n");
}

// The frame of a window manager goes a moment after the window in it.
void waitForFrameToGo(GdkWindow* window) {
  constexpr gint64 kLongest = 100'000;  // microseconds
  const gint64 latest = g_get_monotonic_time() + kLongest;
  const auto hasFrame = [window] {
    XID root = None, parent = None, *children = nullptr;
    guint count = 0;
    XQueryTree(GDK_WINDOW_XDISPLAY(window), GDK_WINDOW_XID(window), &root, &parent, &children, &count);
    if (children) XFree(children);
    return parent != root;
  };
  while (hasFrame() && g_get_monotonic_time() < latest) g_usleep(1000);
}

// Whoever has asked a question may be busy for long with the answer, and no main loop runs meanwhile. So what a modal
// window has covered is drawn as soon as it is gone.
void drawWhatQuestionsCovered() {
  const auto draw = +[](GSignalInvocationHint*, guint, const GValue* values, gpointer) -> gboolean {
    gpointer const gone = g_value_get_object(values);
    if (!GTK_IS_WINDOW(gone) || !gtk_window_get_modal(GTK_WINDOW(gone))) return TRUE;
    waitForFrameToGo(gtk_widget_get_window(GTK_WIDGET(gone)));
    for (GtkWindow* below = GTK_WINDOW(gone); (below = gtk_window_get_transient_for(below));) {
      GdkWindow* const window = gtk_widget_get_window(GTK_WIDGET(below));
      if (!window) continue;
      gdk_window_invalidate_rect(window, nullptr, TRUE);
      gdk_window_process_updates(window, TRUE);
    }
    gdk_flush();
    return TRUE;
  };
  g_type_class_unref(g_type_class_ref(GTK_TYPE_WIDGET));  // makes its signals known
  g_signal_add_emission_hook(g_signal_lookup("unmap", GTK_TYPE_WIDGET), 0, draw, nullptr, nullptr);
}

// The first drawing waits until the display has told what it can do. When a window is there, that is a long wait: the
// display has much to do then.
void drawForTheFirstTime() {
  GdkPixmap* const place = gdk_pixmap_new(gdk_get_default_root_window(), 1, 1, -1);
  GdkPixbuf* const picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, 1, 1);
  gdk_pixbuf_fill(picture, 0);
  cairo_t* const cairo = gdk_cairo_create(place);
  gdk_cairo_set_source_pixbuf(cairo, picture, 0, 0);
  cairo_paint(cairo);
  cairo_destroy(cairo);
  gdk_draw_pixbuf(place, nullptr, picture, 0, 0, 0, 0, 1, 1, GDK_RGB_DITHER_NONE, 0, 0);
  g_object_unref(picture);
  g_object_unref(place);
}

// GTK keeps its list of recent files there, and complains in a home that has no such folder yet.
void makeDataFolder() { g_mkdir_with_parents(g_get_user_data_dir(), 0700); }

// GTK would end the program in the middle of its work, and objects would go while others still need them.
int endWithoutDisplay(Display*) {
  std::fputs("marqel-viewer: The connection to the display was lost.\n", stderr);
  std::quick_exit(1);
}

// GTK would end the program for one picture or window that is already gone. It goes on without that.
int reportFault(Display* display, XErrorEvent* fault) {
  char text[200];
  XGetErrorText(display, fault->error_code, text, sizeof text);
  std::fprintf(stderr, "marqel-viewer: The display refused request %d.%d: %s.\n", fault->request_code,
               fault->minor_code, text);
  return 0;
}

}  // namespace

bool startScreen() {
  static const bool started = [] {
    pango_cairo_font_map_get_default();  // looks for the fonts beside all that follows
    if (!gtk_init_check(nullptr, nullptr)) return false;
    XSetIOErrorHandler(&endWithoutDisplay);
    XSetErrorHandler(&reportFault);
    if (gEventHandler) gdk_event_handler_set(gEventHandler, nullptr, nullptr);
    drawForTheFirstTime();
    drawDisabledTextFlat();
    drawWhatQuestionsCovered();
    chooseTheme();
    makeDataFolder();
    const double resolution = gdk_screen_get_resolution(gdk_screen_get_default());
    if (resolution > 0) dotsPerInch = resolution;
    const bool isInstalled = gtk_icon_theme_has_icon(gtk_icon_theme_get_default(), "marqel");
    gtk_window_set_default_icon_name(isInstalled ? "marqel" : "application-pdf");
    return isConnected = true;
  }();
  return started;
}

bool hasScreen() { return isConnected; }
double screenResolution() { return dotsPerInch; }

GtkWidget* topLevelWidget() {
  static GtkWidget* widget = nullptr;
  if (!widget && isConnected) widget = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  return widget;
}

void doubleClickLimits(int32_t* distance, int32_t* time) {
  *distance = 5, *time = 400;
  if (hasScreen())
    g_object_get(gtk_settings_get_default(), "gtk-double-click-distance", distance, "gtk-double-click-time", time,
                 nullptr);
}

}  // namespace viewer
