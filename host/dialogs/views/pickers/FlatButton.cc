/*
 * Builds a GTK toggle button from a row of parts and keeps it in step with what a derived class
 * says it shows. The derived class answers face() and draws the sample; setLabel() and setDown()
 * ask for a refresh, and update() then asks face() afresh and sets each part from it. isDown_
 * alone decides the pressed look: when GTK toggles the button by itself, toggled() puts it back at
 * once.
 */
#include "host/dialogs/views/pickers/FlatButton.h"

#include <gdk/gdkkeysyms.h>

#include "host/widgets/Drawings.h"

namespace viewer {
namespace {

constexpr int kLeastHeight = 18;
constexpr size_t kLongestLabel = 80;

void showText(GtkWidget* label, const std::string& text) {
  if (text != gtk_label_get_text(GTK_LABEL(label))) gtk_label_set_text(GTK_LABEL(label), text.c_str());
  gtk_widget_set_visible(label, !text.empty());
}

}  // namespace

FlatButton::FlatButton() { setFocusOnClick(false); }

void FlatButton::setLabel(std::string label, bool isShown) {
  label_ = abridged(label, kLongestLabel);
  showsLabel_ = isShown;
  setAccessibleName(label_);
  if (!isShown) setToolTip(label_);
  refreshFace();
}

void FlatButton::setDown(bool on) {
  if (std::exchange(isDown_, on) != on) refreshFace();
}

GtkWidget* FlatButton::build() {
  const WidgetPtr<FlatButton> self = this;
  sample_ = newDrawing(0, 0, [self](cairo_t* cairo, int width, int height, const GdkColor& ink) {
    if (self) self->paintSample(cairo, width, height, ink);
  });
  caption_ = gtk_label_new(nullptr);
  value_ = gtk_label_new(nullptr);
  gtk_misc_set_alignment(GTK_MISC(value_), 0, 0.5);
  gtk_label_set_ellipsize(GTK_LABEL(value_), PANGO_ELLIPSIZE_END);
  arrow_ = newArrow();
  GtkWidget* const row = gtk_hbox_new(FALSE, scaled(4));
  for (GtkWidget* part : {sample_, caption_, value_, arrow_}) gtk_box_pack_start(GTK_BOX(row), part, FALSE, FALSE, 0);
  GtkWidget* const button = gtk_toggle_button_new();
  gtk_button_set_relief(GTK_BUTTON(button), GTK_RELIEF_NONE);
  gtk_container_add(GTK_CONTAINER(button), row);
  gtk_widget_show(row);
  listen<&FlatButton::toggled>(button, "toggled");
  listen<&FlatButton::shown>(button, "map");
  listen<&FlatButton::keyPressed>(button, "key-press-event");
  return listenedTo(button);
}

void FlatButton::update() {
  const Face now = face();
  updateFocusOnClick();
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(gtk()), isDown_);
  gtk_widget_set_size_request(sample_, now.sample.width, std::max(now.sample.height, scaled(kLeastHeight)));
  gtk_widget_set_visible(sample_, now.sample.width > 0);
  showText(caption_, showsLabel_ ? label_ : "");
  showText(value_, now.valueCharacters ? now.value : "");
  gtk_widget_set_size_request(value_, now.valueCharacters * characterWidth(), -1);
  gtk_widget_set_visible(arrow_, now.hasList);
  atk_object_set_description(gtk_widget_get_accessible(gtk()), now.value.c_str());
  redraw();
}

// A click does not leave the button pressed: only its owner does.
void FlatButton::toggled() {
  // Setting the state back emits "toggled" once more, hence the Quiet around it.
  const Quiet quiet(*this);
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(gtk()), isDown_);
}

void FlatButton::shown() { askAgain(); }

gboolean FlatButton::keyPressed(GdkEventKey* event) {
  if (event->keyval == GDK_KEY_Down && face().hasList) {
    openList();
    return TRUE;
  }
  if (event->keyval != GDK_KEY_Left && event->keyval != GDK_KEY_Right) return FALSE;
  std::vector<Widget*> stops;
  root().search([&](Widget& one) {
    if (&one == this || one.canTakeFocus()) stops.push_back(&one);
    return false;
  });
  if (stops.size() == 1) return FALSE;  // the toolbar knows its neighbours
  // In a right-to-left layout Left leads forward: both tests are then true, and goesBack is false.
  const bool goesBack = (event->keyval == GDK_KEY_Left) != (gtk_widget_get_direction(gtk()) == GTK_TEXT_DIR_RTL);
  // This button is found in any case, since the search takes it even when it cannot take the
  // focus.
  const size_t own = size_t(std::ranges::find(stops, this) - stops.begin());
  // Wraps at both ends: with three stops and this one first, going back gives (0 + 2) % 3 = 2, the
  // last. Adding size - 1 keeps the unsigned index from falling below zero.
  stops[(own + (goesBack ? stops.size() - 1 : 1)) % stops.size()]->focus();
  return TRUE;
}

}  // namespace viewer
