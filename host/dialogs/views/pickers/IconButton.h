// A flat button whose sample is the icon of a plug-in.
#pragma once

#include "host/dialogs/views/pickers/FlatButton.h"

namespace viewer {

class IconButton : public FlatButton {
 public:
  void setIcon(HVIconBundle icon);  // null: none

 protected:
  Face face() override;
  void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) override;

 private:
  HVIconBundle icon_ = nullptr;
};

}  // namespace viewer
