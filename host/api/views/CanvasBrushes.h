// The theme's colours and marks, for views that a plug-in draws.
#pragma once

#include "host/api/views/HVView.h"

inline constexpr auto kBrushSelection = HVBrush(13);
inline constexpr auto kBrushPaper = HVBrush(24);  // white on dark themes, too: for what is made for pages

namespace HavrViewUserInterface {
// Draws, just inside the rectangle, the mark of a view that has the keyboard.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1202, void(HVCanvas canvas, const HVRect* rectangle)>
    drawFocusRect{"drawFocusRect"};
// The canvas draws in that colour from now on.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1207, void(HVCanvas canvas, HVBrush brush)> setBrush{
    "setBrush"};
}  // namespace HavrViewUserInterface
