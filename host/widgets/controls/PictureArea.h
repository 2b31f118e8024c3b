// An icon, or an area that its owner draws. Clicks on it are events of the widget.
#pragma once

#include "host/widgets/Widget.h"

namespace viewer {

class PictureArea : public Widget {
 public:
  using Painter = std::function<void(cairo_t* cairo, int width, int height)>;

  // The image is shown in the middle, and smaller if it does not fit. The area takes a reference of its own; null shows
  // nothing.
  void setImage(GdkPixbuf* image);
  // The painter draws over the image, in the picture's own coordinates.
  void setPainter(Painter painter);
  std::function<void()> whenThemeChanges;  // for an image in its colours

 protected:
  GtkWidget* build() override;
  void dispose() override { setImage(nullptr); }
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  gboolean draw(GdkEventExpose* event);
  void restyled(GtkStyle* before) { isOutdated_ = before != nullptr; }

  GdkPixbuf* image_ = nullptr;
  bool isOutdated_ = false;
  Painter painter_;
};

// Lets the painter draw a GTK widget, in that widget's coordinates. A failure ends here.
void paintWidget(GtkWidget* widget, const GdkEventExpose* event, const PictureArea::Painter& painter);
// Does the same, and paints pale while the widget is disabled.
void paintPicture(GtkWidget* widget, const GdkEventExpose* event, const PictureArea::Painter& painter);
// Draws the image in the middle of the rectangle, and smaller if it does not fit.
void drawImage(cairo_t* cairo, GdkPixbuf* image, const HVRect& rectangle);

}  // namespace viewer
