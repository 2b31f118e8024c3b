// Suites for drawing in dialogs, and the operations that draw and measure icons there.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT sTDMDrawer = nullptr;
namespace TDMDrawerSuite {
HOST_OPERATION(sTDMDrawer, 1002, getBounds, void(TDMDrawer drawer, HVRect* bounds));
HOST_OPERATION(sTDMDrawer, 1003, setBounds, void(TDMDrawer drawer, const HVRect* bounds));
HOST_OPERATION(sTDMDrawer, 17, setTextColor, void(TDMDrawer drawer, TDMColor color));
// Draws one line of text, at the left.
HOST_OPERATION(sTDMDrawer, 50, drawText, void(TDMDrawer drawer, const char16_t* text, const HVRect* bounds));
}  // namespace TDMDrawerSuite

inline HFT sTDMImage = nullptr;
namespace TDMImageSuite {
// Makes a transparent image. Null for a size outside 1 to 4096.
HOST_OPERATION(sTDMImage, 1000, create, TDMImage(int32_t width, int32_t height, int32_t options));
HOST_OPERATION(sTDMImage, 1001, destroyImage, void(TDMImage image));
HOST_OPERATION(sTDMImage, 1002, getSize, void(TDMImage image, int32_t* width, int32_t* height));
// This clears the image.
HOST_OPERATION(sTDMImage, 1003, openDrawer, TDMDrawer(TDMImage image));
HOST_OPERATION(sTDMImage, 1004, closeDrawer, void(TDMImage image, TDMDrawer drawer));
HOST_OPERATION(sTDMImage, 1005, copyTo, void(TDMImage image, TDMDrawer drawer, int32_t x, int32_t y));
}  // namespace TDMImageSuite

namespace HavrViewUserInterface {
// Draws the icon in the middle of the rectangle, and smaller if it does not fit.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 301, drawIconInRect,
               void(UITPort port, const HVRect* rectangle, HVIconBundle icon, int32_t mode));
}  // namespace HavrViewUserInterface
