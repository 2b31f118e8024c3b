/*
 * Measures and draws text through a single Pango layout that is used again for each call. Both
 * measure and draw first load their font and text with set, so nothing carries over from an
 * earlier call and they may come in any order. The medium, fixed at construction, decides whether
 * glyph positions and metrics are rounded to whole pixels.
 */
#include "host/html/Typesetter.h"

#include <algorithm>

namespace viewer::html {

Typesetter::Typesetter(Medium medium, PangoFontMap* fonts) {
  const bool isScreen = medium == Medium::screen;
  PangoContext* context = pango_font_map_create_context(fonts);
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_style(options, isScreen ? CAIRO_HINT_STYLE_SLIGHT : CAIRO_HINT_STYLE_NONE);
  cairo_font_options_set_hint_metrics(options, isScreen ? CAIRO_HINT_METRICS_ON : CAIRO_HINT_METRICS_OFF);
  pango_cairo_context_set_font_options(context, options);
  cairo_font_options_destroy(options);
  pango_context_set_round_glyph_positions(context, isScreen);
  layout_ = pango_layout_new(context);
  pango_layout_set_single_paragraph_mode(layout_, TRUE);
  // The layout holds its own reference to the context, so releasing the layout in the destructor
  // frees both.
  g_object_unref(context);
}

void Typesetter::set(const LaidOutPage& page, uint32_t index, std::string_view text) {
  const LaidOutPage::Font& font = page.fonts.at(index);
  PangoFontDescription* description = pango_font_description_new();
  pango_font_description_set_family(description, std::string(page[font.family]).c_str());
  // An absolute size is in device units, not points, so the resolution of the font map does not
  // change it. Size 13 is passed as 13 * 1024.
  pango_font_description_set_absolute_size(description, font.size * PANGO_SCALE);
  pango_font_description_set_weight(description, PangoWeight(font.weight));
  pango_font_description_set_style(description, font.isItalic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
  pango_layout_set_font_description(layout_, description);
  pango_font_description_free(description);
  // The view need not end in a zero byte, so its length is passed; an empty one may have a null
  // pointer.
  pango_layout_set_text(layout_, text.empty() ? "" : text.data(), int(text.size()));
}

Typesetter::Extent Typesetter::measure(const LaidOutPage& page, uint32_t font, std::string_view text) {
  set(page, font, text);
  int width = 0, height = 0;
  pango_layout_get_size(layout_, &width, &height);
  // Width and ascent are rounded to the nearest pixel but height upwards, so that no line is too
  // low for its letters: 10.4 gives 10 and 11.
  return {PANGO_PIXELS(width), PANGO_PIXELS(pango_layout_get_baseline(layout_)), PANGO_PIXELS_CEIL(height)};
}

void Typesetter::draw(cairo_t* cairo, const LaidOutPage& page, const LaidOutPage::Mark& mark) {
  const LaidOutPage::Font& font = page.fonts.at(mark.index);
  // Pango draws a line from its baseline, so the ascent of the font is added to the top of the
  // area. Lines are a sixteenth of the font size, but at least one pixel: 1 for size 13, 2 for
  // size 32.
  const int baseline = mark.area.top + font.ascent, thickness = std::max(font.size / 16, 1);
  set(page, mark.index, page[mark.text]);
  cairo_move_to(cairo, mark.area.left, baseline);
  pango_cairo_show_layout_line(cairo, pango_layout_get_line_readonly(layout_, 0));
  cairo_new_path(cairo);
  if (font.isUnderlined) cairo_rectangle(cairo, mark.area.left, baseline + thickness, mark.area.width(), thickness);
  if (font.isStruck) cairo_rectangle(cairo, mark.area.left, baseline - font.size / 3, mark.area.width(), thickness);
  if (font.isUnderlined || font.isStruck) cairo_fill(cairo);
}

}  // namespace viewer::html
