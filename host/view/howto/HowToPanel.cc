/*
 * Builds the widgets of the panel once and then only refills them for the page that its document
 * shows. refresh asks which page that is, shows or hides the frame, and calls fill when the page
 * is another one; fill ends with the list of the other pages. The buttons change no widget
 * themselves: they tell the functions of HowToPages.h, and the panel follows at the next refresh.
 * The handlers work from document_ and the list from page_, so refresh sets both before it fills
 * anything.
 */
#include "host/view/howto/HowToPanel.h"

#include <algorithm>

#include "host/core/Encodings.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kWidth = 310, kTitleWidth = 230, kMargin = 12;

GtkWidget* newLabel() {
  GtkWidget* const label = gtk_label_new(nullptr);
  gtk_misc_set_alignment(GTK_MISC(label), 0, 0.5);
  gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
  return label;
}

// Only the title is escaped, not the format, so a format may hold tags such as <b> while a title
// with "<" or "&" in it still shows as plain text.
void setLabel(GtkWidget* label, const char* format, const std::string& title) {
  gchar* const markup = g_markup_printf_escaped(format, withoutMnemonic(title).c_str());
  gtk_label_set_markup(GTK_LABEL(label), markup);
  g_free(markup);
}

GtkWidget* newFlatButton(GtkWidget* face) {
  GtkWidget* const button = gtk_button_new();
  gtk_button_set_relief(GTK_BUTTON(button), GTK_RELIEF_NONE);
  gtk_button_set_focus_on_click(GTK_BUTTON(button), FALSE);  // the keyboard stays with the page
  gtk_container_add(GTK_CONTAINER(button), face);
  frameFocus(button);
  return button;
}

GtkWidget* newTextView() {
  GtkWidget* const widget = gtk_text_view_new();
  GtkTextView* const view = GTK_TEXT_VIEW(widget);
  gtk_widget_set_can_focus(widget, FALSE);
  gtk_text_view_set_editable(view, FALSE);
  gtk_text_view_set_cursor_visible(view, FALSE);
  gtk_text_view_set_wrap_mode(view, GTK_WRAP_WORD_CHAR);
  gtk_text_view_set_left_margin(view, kMargin);
  gtk_text_view_set_right_margin(view, kMargin);
  gtk_text_view_set_pixels_above_lines(view, 6);
  GtkTextBuffer* const buffer = gtk_text_view_get_buffer(view);
  gtk_text_buffer_create_tag(buffer, "bold", "weight", PANGO_WEIGHT_BOLD, nullptr);
  gtk_text_buffer_create_tag(buffer, "italic", "style", PANGO_STYLE_ITALIC, nullptr);
  gtk_text_buffer_create_tag(buffer, "heading", "weight", PANGO_WEIGHT_BOLD, "pixels-above-lines", 14, nullptr);
  return widget;
}

// Font and colour are the theme's. A paragraph that is one bold run is a heading.
void showText(GtkTextBuffer* buffer, const RichText& text) {
  gtk_text_buffer_set_text(buffer, "", 0);
  bool beginsParagraph = true;
  for (RichRun run : text) {
    // A run without a weight counts as 400, and bold begins at 600. A bold run gets "heading" only
    // if the run before it ended a paragraph and it ends one too: in "Note: read on", with only
    // "Note:" bold, it begins the paragraph but does not end it, so it gets "bold". Bold is asked
    // first, so a run that is bold and italic gets the tag for bold.
    const bool isBold = run.style.weight.value_or(400) >= 600;
    const char* const tag = isBold ? (beginsParagraph && run.endsParagraph ? "heading" : "bold")
                            : run.style.fontStyle == "italic" ? "italic"
                                                              : nullptr;
    beginsParagraph = run.endsParagraph;
    std::ranges::replace(run.text, u'\r', u'\n');
    GtkTextIter end;
    gtk_text_buffer_get_end_iter(buffer, &end);
    // The names of tags end at the first null, so a null tag inserts the run without any.
    gtk_text_buffer_insert_with_tags_by_name(buffer, &end, toUTF8(run.text).c_str(), -1, tag, nullptr);
  }
}

}  // namespace

HowToPanel::HowToPanel() {
  text_ = newTextView();
  GtkWidget* const scrolled = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scrolled), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_container_add(GTK_CONTAINER(scrolled), text_);
  others_ = gtk_vbox_new(FALSE, 0);
  gtk_container_set_border_width(GTK_CONTAINER(others_), 4);
  autoShow_ = gtk_check_button_new_with_label("");
  gtk_container_set_border_width(GTK_CONTAINER(autoShow_), 6);
  connect<&HowToPanel::autoShowToggled>(autoShow_, "toggled", this);

  GtkWidget* const column = gtk_vbox_new(FALSE, 0);
  gtk_widget_set_size_request(column, scaled(kWidth), -1);
  for (GtkWidget* part : {newHeader(), gtk_hseparator_new(), scrolled, gtk_hseparator_new(), others_, autoShow_})
    gtk_box_pack_start(GTK_BOX(column), part, part == scrolled, TRUE, 0);
  frame_ = gtk_hbox_new(FALSE, 0);
  gtk_box_pack_start(GTK_BOX(frame_), gtk_vseparator_new(), FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(frame_), column, TRUE, TRUE, 0);
  // The parts inside are made visible here once, and then the frame alone is hidden. Without the
  // last of these three calls, a gtk_widget_show_all on the window would open the panel although
  // no page is shown.
  gtk_widget_show_all(frame_);
  gtk_widget_hide(frame_);
  gtk_widget_set_no_show_all(frame_, TRUE);
}

GtkWidget* HowToPanel::newHeader() {
  icon_ = gtk_image_new();
  title_ = newLabel();
  gtk_label_set_ellipsize(GTK_LABEL(title_), PANGO_ELLIPSIZE_NONE);
  gtk_label_set_line_wrap(GTK_LABEL(title_), TRUE);
  gtk_widget_set_size_request(title_, scaled(kTitleWidth), -1);  // where it wraps
  GtkWidget* const close = newCloseButton("Close");
  connect<&HowToPanel::closed>(close, "clicked", this);
  GtkWidget* const row = gtk_hbox_new(FALSE, 6);
  gtk_box_pack_start(GTK_BOX(row), icon_, FALSE, FALSE, 0);
  gtk_box_pack_start(GTK_BOX(row), title_, TRUE, TRUE, 0);
  gtk_box_pack_start(GTK_BOX(row), close, FALSE, FALSE, 0);
  GtkWidget* const padded = gtk_alignment_new(0, 0, 1, 1);
  gtk_alignment_set_padding(GTK_ALIGNMENT(padded), 3, 3, kMargin, 3);
  gtk_container_add(GTK_CONTAINER(padded), row);
  return padded;
}

void HowToPanel::refresh(HVDoc document) {
  document_ = document;
  const HowToPage* const page = shownHowToPage(document);
  gtk_widget_set_visible(frame_, page != nullptr);
  // A closed panel has kNoAtom here, so a page that is opened again counts as new and is filled
  // again, with its text and check mark read afresh. As long as the same page stays shown, further
  // calls leave the widgets as they are.
  const HSAtom before = std::exchange(page_, page ? page->name : kNoAtom);
  if (page && page_ != before) fill(*page);
}

void HowToPanel::fill(const HowToPage& page) {
  setLabel(title_, "<b>%s</b>", page.title);
  GdkPixbuf* const picture = page.icon ? newIconPicture(page.icon, kIconNormal) : nullptr;
  gtk_image_set_from_pixbuf(GTK_IMAGE(icon_), picture);
  gtk_widget_set_visible(icon_, picture != nullptr);
  // The image holds a reference of its own, so the one from newIconPicture is given back here.
  if (picture) g_object_unref(picture);
  showText(gtk_text_view_get_buffer(GTK_TEXT_VIEW(text_)), page.text());
  gtk_widget_set_visible(autoShow_, !page.autoShowLabel.empty());
  gtk_button_set_label(GTK_BUTTON(autoShow_), withoutMnemonic(page.autoShowLabel).c_str());
  // This can emit "toggled" and so run autoShowToggled, though nobody clicked. By then document_
  // is the new one, and what is stored is the value that was just read from the same page.
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(autoShow_), page.showsByItself());
  listOthers();
}

void HowToPanel::listOthers() {
  // The old buttons go first, or the list would grow with each page that is turned.
  gtk_container_foreach(
      GTK_CONTAINER(others_), [](GtkWidget* button, gpointer) { gtk_widget_destroy(button); }, nullptr);
  for (const HowToPage& other : offeredHowToPages()) {
    if (other.name == page_) continue;
    GtkWidget* const label = newLabel();
    setLabel(label, "\u203A  %s", other.title);
    GtkWidget* const button = newFlatButton(label);
    // The pages in this loop are copies that end with it, so a button keeps no pointer to its page
    // but the atom, packed into the pointer value, with nothing to free.
    g_object_set_data(G_OBJECT(button), "page", GUINT_TO_POINTER(other.name));
    g_signal_connect(button, "clicked", G_CALLBACK(+[](GObject* clicked, HowToPanel* panel) {
                       turnToHowToPage(panel->document_, HSAtom(GPOINTER_TO_UINT(g_object_get_data(clicked, "page"))));
                     }),
                     this);
    gtk_box_pack_start(GTK_BOX(others_), button, FALSE, FALSE, 0);
  }
  gtk_widget_show_all(others_);
}

void HowToPanel::closed() { showHowToPanel(document_, false); }

void HowToPanel::autoShowToggled() {
  const HowToPage* const page = shownHowToPage(document_);
  // The panel can be closed, or its page can have no label and so a hidden button. fill sets the
  // button for such a page too, and this check keeps that from being stored.
  if (page && !page->autoShowLabel.empty())
    page->setShowsByItself(gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(autoShow_)));
}

}  // namespace viewer
