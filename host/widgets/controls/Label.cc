/*
 * Shows a read-only text through a GtkLabel, but measures and paints it to the width that the
 * label was given. The string is either plain or a caption, whose "&" marks the access key of the
 * field it describes; isCaption_ decides which. update() puts the text and the font attributes
 * into the GtkLabel, and draw() takes them from there.
 */
#include "host/widgets/controls/Label.h"

#include <algorithm>

#include "host/widgets/Labels.h"

namespace viewer {
namespace {

constexpr int kNarrowest = 4;  // characters
constexpr size_t kLongestLine = 400;
constexpr size_t kLongestText = 4000;

}  // namespace

void Label::setText(std::string text) {
  const bool wasCaption = std::exchange(isCaption_, false);
  Widget::setText(std::move(text));
  // The same string reads differently as a caption, so leaving that mode needs a refresh even if
  // the string is equal.
  if (wasCaption) refresh();
  if (field_) describe(*field_);
}

void Label::setCaption(std::string caption) {
  isCaption_ = true;
  Widget::setText(std::move(caption));
  refresh();
  if (field_) describe(*field_);
}

void Label::describe(Widget& field) {
  field_ = &field;
  std::string name = shownText();
  // Cuts colons and spaces at the end: in "Folder: " the last other character is at 5, so erasing
  // starts at 6. A text of nothing else gives npos + 1, which is 0, and so an empty name.
  name.erase(name.find_last_not_of(": ") + 1);
  field.setAccessibleName(name);
}

void Label::setLines(int lines) {
  lines_ = lines;
  refresh();
}

void Label::setWidestByItself(int characters) {
  widestByItself_ = characters;
  refresh();
}

void Label::setFont(const FontStyle& font) {
  if (std::exchange(font_, font) != font) refresh();
}

void Label::setColor(const Color& color) {
  color_ = color;
  redraw();
}

void Label::setTextAlignment(Align alignment) {
  alignment_ = alignment;
  redraw();
}

std::string Label::shownText() const {
  const std::string shown = abridged(text(), lines_ == 1 ? kLongestLine : kLongestText);
  return isCaption_ ? withoutMnemonic(shown) : shown;
}

// A caption is never cut; other texts give way.
Widths Label::measureWidths() {
  const int whole = measureText(shownText(), font_).width;
  if (isCaption_ && lines_ == 1) return {whole, whole};
  // With characters 7 wide and the limit at 56, a text of 700 gets {28, 392} and one of 20 gets
  // {20, 20}.
  return {std::min(whole, kNarrowest * characterWidth()), std::min(whole, widestByItself_ * characterWidth())};
}

int Label::measureHeight(int width) {
  const std::string shown = shownText();
  // Printable ASCII on one line needs no measuring. A line break or a character beyond ASCII fails
  // the test and is measured.
  const bool isOneLine =
      lines_ == 1 && font_.scale == 1 && std::ranges::all_of(shown, [](char c) { return g_ascii_isprint(c); });
  return isOneLine ? lineHeight() : measureText(shown, font_, width, lines_).height;
}

GtkWidget* Label::build() {
  GtkWidget* label = gtk_label_new(nullptr);
  listen<&Label::draw>(label, "expose-event");
  listen<&Label::accessKeyPressed>(label, "mnemonic-activate");
  return label;
}

void Label::update() {
  GtkLabel* label = GTK_LABEL(gtk());
  PangoAttrList* attributes = newAttributes(font_);
  gtk_label_set_attributes(label, attributes);
  pango_attr_list_unref(attributes);
  if (isCaption_)
    gtk_label_set_text_with_mnemonic(label, withMnemonic(abridged(text(), kLongestText)).c_str());
  else
    gtk_label_set_text(label, shownText().c_str());
}

// Draws the text itself, since GTK would wrap it to a width of its own choice.
gboolean Label::draw(GdkEventExpose* event) {
  const GtkAllocation& place = gtk()->allocation;
  // A copy, so that fitting and aligning leave the GtkLabel's own layout as it was.
  PangoLayout* layout = pango_layout_copy(gtk_label_get_layout(GTK_LABEL(gtk())));
  fitLayout(layout, font_, place.width, lines_);
  if (alignment_ != Align::Start)
    pango_layout_set_alignment(layout, alignment_ == Align::End      ? PANGO_ALIGN_RIGHT
                                       : alignment_ == Align::Center ? PANGO_ALIGN_CENTER
                                                                     : PANGO_ALIGN_LEFT);
  int height = 0;
  pango_layout_get_pixel_size(layout, nullptr, &height);
  const GdkColor color = resolved(gtk_widget_is_sensitive(gtk()) ? color_ : ThemeColor::DisabledText);
  cairo_t* cairo = gdk_cairo_create(event->window);
  gdk_cairo_region(cairo, event->region);
  cairo_clip(cairo);
  gdk_cairo_set_source_color(cairo, &color);
  // A GtkLabel has no window of its own, so the offset of its allocation counts. A single line is
  // centred: 16 high in 30, it starts 7 down. One that is too high starts at the top.
  cairo_move_to(cairo, place.x, place.y + (lines_ == 1 ? std::max(0, place.height - height) / 2 : 0));
  pango_cairo_show_layout(cairo, layout);
  cairo_destroy(cairo);
  g_object_unref(layout);
  // TRUE keeps GTK from drawing the text a second time.
  return TRUE;
}

gboolean Label::accessKeyPressed(gboolean) {
  if (field_ && field_->isEnabled() && field_->isVisible()) field_->focus();
  return TRUE;
}

}  // namespace viewer
