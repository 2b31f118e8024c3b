/*
 * Paints rich text on an image widget and measures it for the layout. The paragraphs are set from
 * runs and look when first needed and then serve measuring, drawing and the accessible name.
 * forgetLines() drops them when the runs, the look or the theme's style change.
 */
#include "host/widgets/editor/RichLabel.h"

#include "host/core/Encodings.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {
constexpr int kNarrowest = 8, kNatural = 30;  // characters
}

void RichLabel::setRuns(RichText runs) {
  if (runs == runs_) return;
  runs_ = std::move(runs);
  forgetLines();
}

void RichLabel::setText(std::string text) { setRuns({{fromUTF8(text), {}}}); }
std::string RichLabel::text() const { return toUTF8(plainText(runs_)); }

void RichLabel::setLook(const TextLook& look) {
  look_ = look;
  forgetLines();
}

void RichLabel::forgetLines() {
  paragraphs_.reset();
  refresh();
}

RichParagraphs& RichLabel::paragraphs() {
  if (!paragraphs_) paragraphs_.emplace(shownRuns(runs_), look_, lines_);
  return *paragraphs_;
}

GtkWidget* RichLabel::build() {
  GtkWidget* const area = gtk_image_new();
  listen<&RichLabel::draw>(area, "expose-event");
  listen<&RichLabel::restyled>(area, "style-set");
  return area;
}

// Screen readers get the text as it was laid out, so a long one is shortened for them too.
void RichLabel::update() { atk_object_set_name(gtk_widget_get_accessible(gtk()), paragraphs().text().c_str()); }

void RichLabel::restyled(GtkStyle* before) {
  // The first style of a widget has none before it, and then no lines are out of date.
  if (before) forgetLines();
}

// The text of a label never widens the box round it. So the widths are known before the text is set in lines.
Widths RichLabel::measureWidths() { return {kNarrowest * characterWidth(), kNatural * characterWidth()}; }

int RichLabel::measureHeight(int width) {
  // Of a width of 100 the text gets 94, and 6 are added to its height.
  return paragraphs().heightAt(width - 2 * kRichTextPadding) + 2 * kRichTextPadding;
}

gboolean RichLabel::draw(GdkEventExpose* event) {
  paintWidget(gtk(), event, [this](cairo_t* cairo, int width, int) {
    const GdkColor ink = resolved(isEnabled() ? look_.ink : ThemeColor::DisabledText);
    gdk_cairo_set_source_color(cairo, &ink);
    cairo_translate(cairo, kRichTextPadding, kRichTextPadding);
    paragraphs().draw(cairo, width - 2 * kRichTextPadding);
  });
  return TRUE;
}

}  // namespace viewer
