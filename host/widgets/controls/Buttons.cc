#include "host/widgets/controls/Buttons.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>

#include "host/widgets/Drawings.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Window.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

constexpr size_t kLongestCaption = 140;
constexpr const char* kOffButtonKey = "marqel-off-button";

}  // namespace

// --- Button

void Button::press() {
  if (!canBePressed()) return;
  const auto alive = shared_from_this();
  if (Window* window = ancestor<Window>()) window->commitTyping();  // an access key leaves the focus in the field
  send(WidgetEvent::Changed);
}

void Button::setFocusOnClick(bool on) {
  focusesOnClick_ = on;
  refresh(false);
}

GtkWidget* Button::listenedTo(GtkWidget* button) {
  listen<&Button::clicked>(button, "clicked");
  frameFocus(button);
  return button;
}

GtkWidget* Button::build() { return listenedTo(gtk_button_new()); }

void Button::updateFocusOnClick() { gtk_button_set_focus_on_click(GTK_BUTTON(gtk()), focusesOnClick_); }

void Button::update() {
  updateFocusOnClick();
  GtkButton* button = GTK_BUTTON(gtk());
  const std::string caption = withMnemonic(abridged(text(), kLongestCaption));
  if (g_strcmp0(gtk_button_get_label(button), caption.c_str()) == 0) return;
  gtk_button_set_use_underline(button, TRUE);
  gtk_button_set_label(button, caption.c_str());
}

// Some room beside the text, and one width for all short texts.
Widths Button::measureWidths() {
  const int least = Widget::measureWidths().least;
  return {least, std::max(least + scaled(12), scaled(84))};
}

// --- CheckBox

void CheckBox::setOn(bool on) {
  isOn_ = on;
  isMixed_ = false;
  refresh(false);
}

void CheckBox::setMixed() {
  isOn_ = false;
  isMixed_ = true;
  refresh(false);
}

void CheckBox::press() {
  if (!canBePressed()) return;
  setOn(!isOn_);
  send(WidgetEvent::Changed);
}

GtkWidget* CheckBox::build() { return listenedTo(gtk_check_button_new()); }

void CheckBox::update() {
  Button::update();
  gtk_toggle_button_set_inconsistent(GTK_TOGGLE_BUTTON(gtk()), isMixed_);
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(gtk()), isOn_);
}

// --- RadioButton

std::vector<RadioButton*> RadioButton::group() {
  std::vector<RadioButton*> members;
  (group_.empty() && parent() ? *parent() : root()).search([&](Widget& widget) {
    auto* radio = dynamic_cast<RadioButton*>(&widget);
    if (radio && radio->group_ == group_ && (!group_.empty() || radio->parent() == parent())) members.push_back(radio);
    return false;
  });
  return members;
}

void RadioButton::setOn(bool on) {
  if (on)
    for (RadioButton* other : group())
      if (other != this && other->isOn()) other->CheckBox::setOn(false);
  CheckBox::setOn(on);
}

void RadioButton::press() {
  if (!isOn()) CheckBox::press();
}

// GTK cannot turn a radio button off but by turning another one on. So each has an unseen partner.
GtkWidget* RadioButton::build() {
  GtkWidget* off = gtk_radio_button_new(nullptr);
  GtkWidget* button = gtk_radio_button_new_from_widget(GTK_RADIO_BUTTON(off));
  g_object_set_data_full(G_OBJECT(button), kOffButtonKey, g_object_ref_sink(off), &g_object_unref);
  listen<&RadioButton::keyPressed>(button, "key-press-event");
  listen<&RadioButton::focusOffered>(button, "focus");
  return listenedTo(button);
}

void RadioButton::update() {
  if (!isOn()) gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(g_object_get_data(G_OBJECT(gtk()), kOffButtonKey)), TRUE);
  CheckBox::update();
}

// Tab stops at the one that is on, and at all while none is.
gboolean RadioButton::focusOffered(GtkDirectionType) {
  if (hasFocus() || std::ranges::any_of(group(), [](auto* one) { return one->isOn() && one->canBePressed(); }))
    return FALSE;
  focus();
  return TRUE;
}

gboolean RadioButton::keyPressed(GdkEventKey* event) {
  const bool goesBack = event->keyval == GDK_KEY_Up || event->keyval == GDK_KEY_Left;
  if (!goesBack && event->keyval != GDK_KEY_Down && event->keyval != GDK_KEY_Right) return FALSE;
  std::vector<RadioButton*> members = group();
  std::erase_if(members, [this](RadioButton* one) { return one != this && !one->canBePressed(); });
  const size_t own = size_t(std::ranges::find(members, this) - members.begin());
  const WidgetPtr<RadioButton> next = members[(own + (goesBack ? members.size() - 1 : 1)) % members.size()];
  next->focus();
  if (next) next->press();
  return TRUE;
}

// --- PictureButton

void PictureButton::setPicture(int width, int height, Painter painter) {
  width_ = width;
  height_ = height;
  painter_ = std::move(painter);
  refresh();
}

void PictureButton::setDown(bool on) {
  isDown_ = on;
  refresh(false);
}

GtkWidget* PictureButton::build() {
  GtkWidget* button = gtk_toggle_button_new();
  area_ = gtk_image_new();
  gtk_container_add(GTK_CONTAINER(button), area_);
  gtk_widget_show(area_);
  listen<&PictureButton::draw>(area_, "expose-event");
  listen<&PictureButton::showWhetherDown>(button, "toggled");
  return listenedTo(button);
}

void PictureButton::update() {
  updateFocusOnClick();
  gtk_widget_set_size_request(area_, width_, height_);
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(gtk()), isDown_);
  redraw();
}

gboolean PictureButton::draw(GdkEventExpose* event) {
  paintPicture(area_, event, painter_);
  return TRUE;
}

}  // namespace viewer
