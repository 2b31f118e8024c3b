// Push buttons, check boxes and radio buttons. Their texts have "&" before the access key; a press sends Changed.
#pragma once

#include "host/widgets/Widget.h"

namespace viewer {

class Button : public Widget {
 public:
  explicit Button(std::string text = {}) { setText(std::move(text)); }

  bool takesFocus() const override { return true; }
  // Does what a press by the user does; nothing when it is disabled or hidden.
  virtual void press();
  // With false, a click leaves the keyboard where it is, as in a toolbar.
  void setFocusOnClick(bool on);

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  GtkWidget* listenedTo(GtkWidget* button);  // for build(): a click on it is a press
  void updateFocusOnClick();
  bool canBePressed() const { return isEnabled() && isVisible(); }

 private:
  void clicked() { press(); }

  bool focusesOnClick_ = true;
};

class CheckBox : public Button {
 public:
  using Button::Button;

  bool isOn() const { return isOn_; }
  virtual void setOn(bool on);
  // A mixed box is neither on nor off, until it is set or pressed.
  void setMixed();
  void press() override;

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override { return Widget::measureWidths(); }

 private:
  bool isOn_ = false, isMixed_ = false;
};

// Turning one on turns the others of its group off: those of the same name in its tree, or, if it has no name, its
// siblings.
class RadioButton : public CheckBox {
 public:
  explicit RadioButton(std::string text = {}, std::string group = {})
      : CheckBox(std::move(text)), group_(std::move(group)) {}

  void setOn(bool on) override;
  void press() override;

 protected:
  GtkWidget* build() override;
  void update() override;

 private:
  std::vector<RadioButton*> group();
  gboolean keyPressed(GdkEventKey* event);
  gboolean focusOffered(GtkDirectionType direction);

  std::string group_;
};

// A button that shows what its owner draws. A subclass may put something else into it, or open something on a press.
class PictureButton : public Button {
 public:
  using Painter = std::function<void(cairo_t* cairo, int width, int height)>;

  void setPicture(int width, int height, Painter painter);
  bool isDown() const { return isDown_; }
  void setDown(bool on);

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override { return Widget::measureWidths(); }

 private:
  gboolean draw(GdkEventExpose* event);
  void showWhetherDown() { refresh(false); }  // a click alone does not leave it down

  Painter painter_;
  GtkWidget* area_ = nullptr;
  int width_ = 16, height_ = 16;
  bool isDown_ = false;
};

}  // namespace viewer
