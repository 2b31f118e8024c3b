/*
 * Makes one Pango layout for each paragraph, so that each can have its own side, and stacks them
 * to measure or draw. The constructor limits the text, splits it at line ends and hands the runs
 * of each paragraph to addParagraph(). Both heightAt() and draw() set the width anew, so they can
 * be called in any order and with different widths.
 */
#include "host/widgets/editor/RichParagraphs.h"

#include <algorithm>

#include "host/widgets/Widget.h"

namespace viewer {
namespace {

// A label of 3 lines has room for 1200 characters; without a number of lines the room is 6000.
constexpr long kLongestText = 6000, kLongestLine = 400;  // characters

// Pango counts in bytes of the UTF-8 text, so start and end are byte positions. The list takes
// over the attributes.
void addAttributes(PangoAttrList* list, const ShownStyle& style, size_t start, size_t end) {
  const auto add = [&](PangoAttribute* attribute) {
    attribute->start_index = guint(start);
    attribute->end_index = guint(end);
    pango_attr_list_insert(list, attribute);
  };
  add(pango_attr_weight_new(PangoWeight(style.weight)));
  if (!style.family.empty()) add(pango_attr_family_new(style.family.c_str()));
  if (style.scale != 1) add(pango_attr_scale_new(style.scale));
  if (style.isItalic) add(pango_attr_style_new(PANGO_STYLE_ITALIC));
  if (style.isUnderlined) add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
  if (style.isStruck) add(pango_attr_strikethrough_new(TRUE));
  if (style.rise) add(pango_attr_rise_new(style.rise));
  if (style.color) add(pango_attr_foreground_new(style.color->red, style.color->green, style.color->blue));
}

Size sizeAt(PangoLayout* layout, int width) {
  // Below zero the lines are not wrapped, and 0 is raised to one pixel. Pango wants its own units,
  // 1024 to a pixel.
  pango_layout_set_width(layout, width < 0 ? -1 : std::max(1, width) * PANGO_SCALE);
  Size size;
  pango_layout_get_pixel_size(layout, &size.width, &size.height);
  return size;
}

}  // namespace

RichParagraphs::RichParagraphs(const std::vector<ShownRun>& runs, const TextLook& look, int lines) {
  long room = lines > 0 ? lines * kLongestLine : kLongestText;
  std::vector<ShownRun> paragraph;
  for (auto run = runs.begin(); run != runs.end() && room > 0; ++run) {
    std::string text = abridged(run->text, size_t(room));
    room -= g_utf8_strlen(text.data(), gssize(text.size()));
    // With a number of lines all becomes one paragraph: no line end is left for the loop below to
    // split at.
    if (lines > 0) std::ranges::replace(text, '\n', ' ');
    text_ += text;
    size_t start = 0;
    for (size_t end; (end = text.find('\n', start)) != text.npos; start = end + 1) {
      paragraph.push_back({text.substr(start, end - start), run->style});
      addParagraph(std::exchange(paragraph, {}), look, lines);
    }
    if (start < text.size()) paragraph.push_back({text.substr(start), run->style});
  }
  // Added even if nothing stands behind the last line end, so an empty text still has the height
  // of a line.
  addParagraph(paragraph, look, lines);
}

void RichParagraphs::addParagraph(const std::vector<ShownRun>& runs, const TextLook& look, int lines) {
  PangoLayout* const layout = paragraphs_.emplace_back(pango_layout_new(textContext()), &g_object_unref).get();
  std::string text;
  PangoAttrList* const attributes = pango_attr_list_new();
  pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(FALSE));  // people's texts show as they were typed
  for (const ShownRun& run : runs) {
    // The size before the run is added is where it begins: "ab" and "cd" get 0 to 2 and 2 to 4.
    addAttributes(attributes, look.shown(run.style), text.size(), text.size() + run.text.size());
    text += run.text;
  }
  pango_layout_set_text(layout, text.c_str(), int(text.size()));
  pango_layout_set_attributes(layout, attributes);
  // The layout has its own reference to the list, and below its own copy of the font.
  pango_attr_list_unref(attributes);
  PangoFontDescription* const font = look.newFont();
  pango_layout_set_font_description(layout, font);
  pango_font_description_free(font);

  pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
  if (lines > 0) {
    pango_layout_set_ellipsize(layout, PANGO_ELLIPSIZE_END);
    // A negative height is a number of lines to Pango, a positive one would be a measure.
    pango_layout_set_height(layout, -lines);
  }
  const GtkJustification side = runs.empty() ? GTK_JUSTIFY_LEFT : justificationOf(runs.front().style, text);
  pango_layout_set_alignment(layout, side == GTK_JUSTIFY_CENTER  ? PANGO_ALIGN_CENTER
                                     : side == GTK_JUSTIFY_RIGHT ? PANGO_ALIGN_RIGHT
                                                                 : PANGO_ALIGN_LEFT);
}

int RichParagraphs::heightAt(int width) {
  int height = 0;
  for (const Layout& paragraph : paragraphs_) height += sizeAt(paragraph.get(), width).height;
  return height;
}

void RichParagraphs::draw(cairo_t* cairo, int width) {
  int top = 0;
  for (const Layout& paragraph : paragraphs_) {
    cairo_move_to(cairo, 0, top);
    // This also sets the width, so it must come before the layout is shown.
    top += sizeAt(paragraph.get(), width).height;
    pango_cairo_show_layout(cairo, paragraph.get());
  }
}

}  // namespace viewer
