// Suites for drawing in dialogs, and the operations that draw and measure icons there.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT sTDMDrawer = nullptr;
namespace TDMDrawerSuite {
inline constexpr HostOperation<&sTDMDrawer, 1002, void(TDMDrawer drawer, HVRect* bounds)> getBounds{"getBounds"};
inline constexpr HostOperation<&sTDMDrawer, 1003, void(TDMDrawer drawer, const HVRect* bounds)> setBounds{"setBounds"};
inline constexpr HostOperation<&sTDMDrawer, 17, void(TDMDrawer drawer, TDMColor color)> setTextColor{"setTextColor"};
// Draws one line of text, at the left.
inline constexpr HostOperation<&sTDMDrawer, 50, void(TDMDrawer drawer, const char16_t* text, const HVRect* bounds)>
    drawText{"drawText"};
}  // namespace TDMDrawerSuite

inline HFT sTDMImage = nullptr;
namespace TDMImageSuite {
// Makes a transparent image. Null for a size outside 1 to 4096.
inline constexpr HostOperation<&sTDMImage, 1000, TDMImage(int32_t width, int32_t height, int32_t options)> create{
    "create"};
inline constexpr HostOperation<&sTDMImage, 1001, void(TDMImage image)> destroyImage{"destroyImage"};
inline constexpr HostOperation<&sTDMImage, 1002, void(TDMImage image, int32_t* width, int32_t* height)> getSize{
    "getSize"};
// This clears the image.
inline constexpr HostOperation<&sTDMImage, 1003, TDMDrawer(TDMImage image)> openDrawer{"openDrawer"};
inline constexpr HostOperation<&sTDMImage, 1004, void(TDMImage image, TDMDrawer drawer)> closeDrawer{"closeDrawer"};
inline constexpr HostOperation<&sTDMImage, 1005, void(TDMImage image, TDMDrawer drawer, int32_t x, int32_t y)> copyTo{
    "copyTo"};
}  // namespace TDMImageSuite

namespace HavrViewUserInterface {
// Draws the icon in the middle of the rectangle, and smaller if it does not fit.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 301,
                               void(UITPort port, const HVRect* rectangle, HVIconBundle icon, int32_t mode)>
    drawIconInRect{"drawIconInRect"};
}  // namespace HavrViewUserInterface
