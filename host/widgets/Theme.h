// The colours, fonts and distances of widgets, as the desktop's theme and the screen's resolution have them.
#pragma once

#include <gtk/gtk.h>

#include <string_view>
#include <variant>

#include "host/widgets/Widget.h"

namespace viewer {

enum class ThemeColor {
  Text,
  DimText,  // of less importance, but not disabled
  DisabledText,
  Link,
  Warning,
  Window,  // behind dialogs
  Base,    // behind lists and fields
  Stripe,  // a little apart from Base
  Selection,
  SelectedText,
  Frame,
  ToolTip,
};

// A colour may be none, one of the theme, or a fixed one.
using Color = std::variant<std::monostate, ThemeColor, GdkColor>;
GdkColor resolved(const Color& color);  // none is the colour of text
GdkColor blended(const GdkColor& from, const GdkColor& to, double share);

struct FontStyle {
  bool bold = false;
  bool italic = false;
  bool underlined = false;
  double scale = 1;
  friend bool operator==(const FontStyle&, const FontStyle&) = default;
};
PangoAttrList* newAttributes(const FontStyle& font);

// The text is wrapped to the width unless that is negative, and cut after so many lines unless they are 0. This works
// without a screen.
Size measureText(std::string_view text, const FontStyle& font = {}, int width = -1, int lines = 0);
PangoLayout* newTextLayout(std::string_view text, const FontStyle& font, int width, int lines);
// Makes a layout wrap and cut as measureText does.
void fitLayout(PangoLayout* layout, const FontStyle& font, int width, int lines);
PangoContext* textContext();  // with the font of labels
int lineHeight();
int controlHeight();   // of buttons, pop-up lists and fields, so that they line up
int characterWidth();  // of an average one

// Takes a distance that suits texts of 10 points at 96 dots an inch, and answers what suits the texts of this screen,
// in pixels. See TextScale.h.
int scaled(int pixels);
inline constexpr int kDialogMargin = 12;
inline constexpr int kFieldSpacing = 6;

}  // namespace viewer
