// Decides how runs of rich text look on the screen, the same where they are read and where they are edited.
#pragma once

#include <pango/pango.h>

#include <optional>
#include <string>

#include "host/api/views/HVView.h"
#include "host/text/RichText.h"
#include "host/widgets/Theme.h"

namespace viewer {

struct ShownStyle {
  std::string family;  // empty: the theme's
  double scale = 1;    // of the look's size
  int weight = PANGO_WEIGHT_NORMAL;
  bool isItalic = false, isUnderlined = false, isStruck = false;
  int rise = 0;                   // in Pango's units
  std::optional<GdkColor> color;  // none: the ink
};

struct TextLook {
  // These count for what the runs do not say. Without a size it is the theme's font, which rows of lists have: there
  // the runs' families do not count, and their sizes only a little.
  std::string family;
  double size = 0;
  double zoom = 1;
  Color paper = ThemeColor::Base, ink = ThemeColor::Text;
  bool isBold = false;

  TextLook withFlags(HVFontFlags flags) const;
  double sizeOfPlainRuns() const;
  PangoFontDescription* newFont() const;
  // A colour that could not be read on the paper is brought nearer to the ink.
  ShownStyle shown(const RunStyle& style) const;
};

// Answers where a paragraph of that text and style stands, as GTK and Pango count: their "left" is where its writing
// begins.
GtkJustification justificationOf(const RunStyle& style, const std::string& text);

struct ShownRun {
  std::string text;  // valid UTF-8; lines end with "\n"
  RunStyle style;
};
std::vector<ShownRun> shownRuns(const RichText& text);

// Fills a cabinet that a caller has handed over for this.
void replaceRuns(HSCabinet cabinet, const RichText& text);

}  // namespace viewer
