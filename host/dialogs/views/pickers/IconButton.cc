/*
 * Shows an icon as the sample of a flat button: face() makes the picture only to learn its size,
 * and paintSample() makes it again in the ink that it is given for that drawing.
 */
#include "host/dialogs/views/pickers/IconButton.h"

#include "host/widgets/Icons.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {

void IconButton::setIcon(HVIconBundle icon) {
  if (std::exchange(icon_, icon) != icon) refreshFace();
}

FlatButton::Face IconButton::face() {
  Face shown;
  if (GdkPixbuf* const picture = icon_ ? newIconPicture(icon_, kIconNormal) : nullptr) {
    shown.sample = {gdk_pixbuf_get_width(picture), gdk_pixbuf_get_height(picture)};
    g_object_unref(picture);
  }
  return shown;
}

void IconButton::paintSample(cairo_t* cairo, int width, int height, const GdkColor& ink) {
  if (GdkPixbuf* const picture = icon_ ? newIconPicture(icon_, kIconNormal, nullptr, &ink) : nullptr) {
    drawImage(cairo, picture, {0, 0, width, height});
    g_object_unref(picture);
  }
}

}  // namespace viewer
