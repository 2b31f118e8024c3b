// A button of a toolbar: a sample that it draws, a caption, and an arrow when it opens a list. A click leaves the
// keyboard where it is; with the keyboard, Left and Right go to the neighbours and Down opens the list.
#pragma once

#include "host/widgets/Views.h"
#include "host/widgets/controls/Buttons.h"

namespace viewer {

class FlatButton : public Button, public OwnViewClass {
 public:
  // The label is the button's tool tip and accessible name, and its caption if that is asked for.
  void setLabel(std::string label, bool isShown);
  bool isDown() const { return isDown_; }
  void setDown(bool on);

 protected:
  FlatButton();
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override { return Widget::measureWidths(); }

  // The things that the button shows at present.
  struct Face {
    Size sample;              // none when it is empty
    std::string value;        // in words
    int valueCharacters = 0;  // the value stands beside the sample, always this wide
    bool hasList = false;
  };
  virtual Face face() = 0;
  virtual void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) = 0;
  virtual void openList() {}
  void refreshFace() { refresh(false); }  // GTK tells the layout when the size changes

  GtkWidget* arrow() const { return arrow_; }

 private:
  void toggled();
  void shown();
  gboolean keyPressed(GdkEventKey* event);

  GtkWidget *sample_ = nullptr, *caption_ = nullptr, *value_ = nullptr, *arrow_ = nullptr;
  std::string label_;
  bool showsLabel_ = false, isDown_ = false;
};

}  // namespace viewer
