#include "host/dialogs/views/pickers/IconButton.h"

#include "host/widgets/Icons.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {

void IconButton::setIcon(HVIconBundle icon) {
  if (std::exchange(icon_, icon) == icon) return;
  picture_.reset();
  refreshFace();
}

GdkPixbuf* IconButton::picture() {
  if (!picture_ && icon_) picture_.reset(newIconPicture(icon_, kIconNormal));
  return picture_.get();
}

FlatButton::Face IconButton::face() {
  Face shown;
  if (picture()) shown.sample = {gdk_pixbuf_get_width(picture()), gdk_pixbuf_get_height(picture())};
  return shown;
}

void IconButton::paintSample(cairo_t* cairo, int width, int height, const GdkColor&) {
  if (picture()) drawImage(cairo, picture(), {0, 0, width, height});
}

}  // namespace viewer
