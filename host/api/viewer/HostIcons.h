// The viewer's own icons, and the two colours that it replaces in every icon that it shows.
#pragma once

#include <array>

#include "host/api/HavrViewUserInterface.h"

using IconColor = std::array<uint8_t, 3>;
inline constexpr IconColor kIconInk{0x2E, 0x34, 0x36};     // becomes the text colour of the theme
inline constexpr IconColor kIconSwatch{0xF6, 0xC1, 0x2D};  // becomes the colour that the icon is drawn with

// This is added to the state of an HVIconImage whose data are not the picture, but the drawing (SVG) that it was made
// from. Where texts are large, the viewer draws a larger picture from it.
inline constexpr int16_t kIconDrawing = 8;

namespace HavrViewUserInterface {

// The icon stays the viewer's. Null for an unknown name.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1140, iconNamed, HVIconBundle(const char* name));
// Prepares an icon for paper: the swatch gets the colour, and the ink stays. Reads the stream and closes it; a new one
// with one whole picture takes its place, or with none when the old one was too short.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1150, tintIconStream,
               void(const PDColorValue* color, int32_t width, int32_t height, HSStream* pixels));
// Takes a length that suits texts of 10 points at 96 dots an inch, and answers what suits the texts of this screen, in
// pixels. Icons grow in this way by themselves.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1910, scaledToText, int32_t(int32_t pixels));

}  // namespace HavrViewUserInterface
