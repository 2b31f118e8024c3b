// Pictures of buttons and menu items: icon bundles of plug-ins, and the host's own, which are drawn.
#pragma once

#include <gtk/gtk.h>

#include <string>

#include "host/api/HavrView.h"

namespace viewer {

// Answers a picture that the caller gives back and does not change, or null when the bundle has none for that state.
// Its ink (kIconInk) and its swatch (kIconSwatch) have the colours given. Without them the ink has the text colour of
// the theme, and the swatch a pale shade of the ink.
GdkPixbuf* newIconPicture(HVIconBundle icon, HVIconState state, const GdkColor* swatch = nullptr,
                          const GdkColor* ink = nullptr);

// These do the same from the bytes of a picture file (null for a broken one) and of its drawing, if there is one, and
// from pixels as the stream of a bundle has them.
GdkPixbuf* newIconPictureOfFile(std::string_view bytes, std::string_view drawing);
GdkPixbuf* newIconPictureOfPixels(const std::string& pixels, int width, int height);

// Makes an image in the colour of the widget's text that follows its state. Null for an unknown name.
GtkWidget* newOwnIcon(const char* name);

}  // namespace viewer
