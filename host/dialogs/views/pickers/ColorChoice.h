// The state of a colour picker, on whichever button: the colour that it shows, its swatch, and the palette that it
// opens.
#pragma once

#include <optional>

#include "host/api/views/Pickers.h"
#include "host/core/Callback.h"
#include "host/widgets/Widget.h"

namespace viewer {

struct ColorChoice {
  std::optional<PDColorValue> color = PDColorValue{kColorRGB, {0, 0, 0, 0}};  // none: mixed
  HVColorPickerType type = kPickMarkupColor;
  bool offersNoColor = false, offersOtherColors = true;
  Callback<HVColorSelectView::ExecuteProcedure> execute;
  std::function<void()> showAgain;  // lets the button show a new colour

  std::string name() const;  // "Red", "No Color", "Mixed", "#1A2B3C"
  void paint(cairo_t* cairo, const GdkRectangle& area, const GdkColor& ink) const;
};

// Opens the palette for the choice that is attached to the button.
void openPalette(Widget& button);

}  // namespace viewer
