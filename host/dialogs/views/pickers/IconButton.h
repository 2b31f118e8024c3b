// A flat button whose sample is the icon of a plug-in.
#pragma once

#include <memory>

#include "host/dialogs/views/pickers/FlatButton.h"

namespace viewer {

class IconButton : public FlatButton {
 public:
  void setIcon(HVIconBundle icon);  // null: none

 protected:
  Face face() override;
  void paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) override;

 private:
  GdkPixbuf* picture();  // read only once the button shows

  HVIconBundle icon_ = nullptr;
  std::unique_ptr<GdkPixbuf, decltype(&g_object_unref)> picture_{nullptr, &g_object_unref};
};

}  // namespace viewer
