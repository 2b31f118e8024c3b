/*
 * Turns the theme's style into colours, and lays out and measures text with Pango. With a screen,
 * colours and font come from one hidden label; without one, fixed colours and a context with Sans
 * 10 take its place, so that text can be measured all the same. The character size and the text
 * scale are kept until the Pango context or its serial changes, so a new font counts from the next
 * call. fitLayout() may need lineHeight(), which itself measures a text; this ends because that
 * text has no limit of lines.
 */
#include "host/widgets/Theme.h"

#include <cmath>

#include "host/widgets/Screen.h"
#include "host/widgets/TextScale.h"

namespace viewer {
namespace {

// GdkColor has 16 bits for each part. The factor 257 maps the full range exactly: 0 stays 0, and
// 255 becomes 65535.
constexpr GdkColor rgb(int red, int green, int blue) {
  return {0, guint16(red * 257), guint16(green * 257), guint16(blue * 257)};
}

// A label in a window that is never shown: GTK keeps its style and font up to date.
GtkWidget* sampleLabel() {
  // Made at the first call, so callers ask hasScreen() before. The style is ensured at once
  // because a widget that is not realized may have none of its own yet.
  static GtkWidget* label = [] {
    GtkWidget* made = gtk_label_new("");
    gtk_container_add(GTK_CONTAINER(gtk_window_new(GTK_WINDOW_POPUP)), made);
    gtk_widget_ensure_style(made);
    return made;
  }();
  return label;
}

GdkColor themeColor(ThemeColor which) {
  const GtkStyle* style = hasScreen() ? gtk_widget_get_style(sampleLabel()) : nullptr;
  const GdkColor text = style ? style->fg[GTK_STATE_NORMAL] : rgb(0, 0, 0);
  const GdkColor window = style ? style->bg[GTK_STATE_NORMAL] : rgb(240, 240, 240);
  const GdkColor base = style ? style->base[GTK_STATE_NORMAL] : rgb(255, 255, 255);
  // Green adds most to brightness, so it alone decides. A dark theme gets the lighter variants of
  // the fixed colours below.
  const bool isDark = text.green > window.green;
  switch (which) {
    case ThemeColor::Text:
      return text;
    case ThemeColor::DimText:
      // Without a screen this is 30% of the way from black to 240, which is 72 of 255.
      return blended(text, window, 0.3);
    case ThemeColor::DisabledText:
      return style ? style->fg[GTK_STATE_INSENSITIVE] : blended(text, window, 0.5);
    case ThemeColor::Link:
      return isDark ? rgb(120, 174, 237) : rgb(26, 95, 180);
    case ThemeColor::Warning:
      return isDark ? rgb(255, 123, 99) : rgb(192, 28, 40);
    case ThemeColor::Window:
      return window;
    case ThemeColor::Base:
      return base;
    case ThemeColor::Stripe:
      return blended(base, text, 0.06);
    case ThemeColor::Selection:
      return style ? style->base[GTK_STATE_SELECTED] : rgb(53, 132, 228);
    case ThemeColor::SelectedText:
      return style ? style->text[GTK_STATE_SELECTED] : base;
    case ThemeColor::Frame:
      return blended(window, text, 0.22);
    case ThemeColor::ToolTip:
      return blended(base, rgb(246, 211, 45), 0.22);
  }
  // Only a value outside the enumeration gets here.
  return text;
}

}  // namespace

// The context stays with the label or the static variable: callers do not release it. It becomes
// another one when the screen starts, which is why the caches below compare the pointer, too.
PangoContext* textContext() {
  if (hasScreen()) return gtk_widget_get_pango_context(sampleLabel());
  static PangoContext* context = [] {
    PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
    PangoFontDescription* font = pango_font_description_from_string("Sans 10");
    pango_context_set_font_description(made, font);
    pango_font_description_free(font);
    return made;
  }();
  return context;
}

GdkColor resolved(const Color& color) {
  if (const auto* fixed = std::get_if<GdkColor>(&color)) return *fixed;
  const auto* named = std::get_if<ThemeColor>(&color);
  return themeColor(named ? *named : ThemeColor::Text);
}

// A share of 0 gives the first colour, 1 the second. Keep it between them, or a part may leave the
// range of 16 bits.
GdkColor blended(const GdkColor& from, const GdkColor& to, double share) {
  const auto part = [share](guint16 a, guint16 b) { return guint16(std::lerp(double(a), double(b), share)); };
  return {0, part(from.red, to.red), part(from.green, to.green), part(from.blue, to.blue)};
}

// The caller owns the list. An attribute covers the whole text unless it is given a range.
PangoAttrList* newAttributes(const FontStyle& font) {
  PangoAttrList* list = pango_attr_list_new();
  if (font.bold) pango_attr_list_insert(list, pango_attr_weight_new(PANGO_WEIGHT_BOLD));
  if (font.italic) pango_attr_list_insert(list, pango_attr_style_new(PANGO_STYLE_ITALIC));
  if (font.underlined) pango_attr_list_insert(list, pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
  if (font.scale != 1) pango_attr_list_insert(list, pango_attr_scale_new(font.scale));
  return list;
}

// With 3 lines of 17 pixels at scale 1, the height is 3.4 * 17 = 57 pixels: enough for three lines
// (51), too little for a fourth (68). A single line takes the negative height instead. Pango cuts
// only where there is a width, so a negative width turns that off.
void fitLayout(PangoLayout* layout, const FontStyle& font, int width, int lines) {
  pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
  pango_layout_set_width(layout, width < 0 ? -1 : std::max(1, width) * PANGO_SCALE);
  pango_layout_set_ellipsize(layout, lines > 0 && width >= 0 ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE);
  // A negative height counts the lines of each paragraph; the lines of all of them take a height in pixels.
  pango_layout_set_height(layout, lines > 1 ? int((lines + 0.4) * lineHeight() * font.scale * PANGO_SCALE) : -1);
}

PangoLayout* newTextLayout(std::string_view text, const FontStyle& font, int width, int lines) {
  PangoLayout* layout = pango_layout_new(textContext());
  PangoAttrList* attributes = newAttributes(font);
  pango_layout_set_attributes(layout, attributes);
  pango_attr_list_unref(attributes);
  // An empty view may have a null pointer. Other texts need no final zero, as their length goes
  // along.
  pango_layout_set_text(layout, text.empty() ? "" : text.data(), int(text.size()));
  fitLayout(layout, font, width, lines);
  return layout;
}

Size measureText(std::string_view text, const FontStyle& font, int width, int lines) {
  PangoLayout* layout = newTextLayout(text, font, width, lines);
  Size size;
  pango_layout_get_pixel_size(layout, &size.width, &size.height);
  g_object_unref(layout);
  return size;
}

namespace {
Size characterSize() {
  static Size size;
  static std::pair<PangoContext*, guint> measuredIn;
  // The serial changes with the font or resolution of the context. The first call finds a null
  // pointer in measuredIn, and so measures.
  if (const std::pair now{textContext(), pango_context_get_serial(textContext())}; now != measuredIn) {
    measuredIn = now;
    size = measureText("0123456789");
    // The average of ten digits, rounded: 83 pixels give 8, and 85 give 9.
    size.width = (size.width + 5) / 10;
  }
  return size;
}
}  // namespace

int lineHeight() { return characterSize().height; }
int controlHeight() { return lineHeight() + 14; }
int characterWidth() { return characterSize().width; }

// A font of 12 points at 120 dots an inch is 20 pixels high; the usual one is 13.33. That makes
// 1.5. Rounding to quarters hides small differences: at 100 dots an inch, 10 points still give 1.
double textScale() {
  constexpr double kUsualSize = 10 * 96 / 72.0;
  static double scale = 1;
  static std::pair<PangoContext*, guint> measuredIn;
  PangoContext* const context = textContext();
  if (const std::pair now{context, pango_context_get_serial(context)}; std::exchange(measuredIn, now) != now) {
    const PangoFontDescription* const font = pango_context_get_font_description(context);
    const double resolution = pango_cairo_context_get_resolution(context);
    // An absolute size is in pixels already. A resolution that was never set is negative, and
    // counts as 96.
    const double size = double(pango_font_description_get_size(font)) / PANGO_SCALE *
                        (pango_font_description_get_size_is_absolute(font) ? 1 : std::max(resolution, 96.0) / 72);
    scale = std::max(1.0, std::round(4 * size / kUsualSize) / 4);
  }
  return scale;
}

int scaled(int pixels) { return int(std::lround(pixels * textScale())); }

}  // namespace viewer
