// Forms and pages as pictures in windows and dialogs: samples of icons, stamps and pages. They fill the
// rectangle as far as their proportions allow, and stand in its middle.
#pragma once

#include <cstdint>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTypes.h"

struct _GdkDrawable;

// Erasing paints the place white first.
void HFHVDrawMoxObjEx(MoxObj form, _GdkDrawable* window, const HVRect& rect, bool erase);
void HFHVDrawPage(PDPage page, _GdkDrawable* window, const HVRect& rect);

// The same for items of dialogs, which give their own rectangle and the one to draw in. What is no form
// is not drawn, and a page that cannot be drawn raises nothing.
void HVDrawMoxObjInUITPort(MoxObj form, const HVRect& itemRect, const HVRect& rect, UITPort port, bool erase);
void HFHVDrawPageToUITPort(PDPage page, UITPort port, const HVRect& itemRect, const HVRect& rect);

// The space that a form takes where it is drawn.
HSFixedRect GetMatrixTransformedBBox(MoxObj form);

// Answers the size of the rectangle in pixels, on a screen of 110 dots per inch; made smaller if it does not fit.
struct HVDimensions {
  int32_t width = 0, height = 0;
  friend bool operator==(const HVDimensions&, const HVDimensions&) = default;
};
HVDimensions GetScaledAndConstrainedDimensions(const HSFixedRect& rect, int32_t maxWidth, int32_t maxHeight);
