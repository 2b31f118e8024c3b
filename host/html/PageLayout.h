// Lays HTML out, with litehtml. A few nested tables keep that busy for ever, and one number in an attribute takes all
// memory: so this is only for a SeparateProcess.
#pragma once

#include "host/html/PageSource.h"
#include "host/html/Typesetter.h"

namespace viewer::html {

struct Viewport {
  Medium medium = Medium::screen;
  int width = 0, height = 0;
  int scrollBarWidth = 0;  // which a page loses when it is higher than the viewport
  std::string fontFamily = "sans-serif";
  int fontSize = 13;
  int dotsPerInch = 96;  // for lengths in points
  // Colours by the names that style sheets have for them, in small letters. Other names mean black.
  std::map<std::string, std::string> systemColors = {};
  friend bool operator==(const Viewport&, const Viewport&) = default;
};

// Limits the memory of this process, and its time from now on. Answers the font map for it.
PangoFontMap* beginLayoutProcess(int seconds);
// The viewer calls this before such a process begins.
void prepareForLayoutProcess();

LaidOutPage layOut(const PageSource& source, const Viewport& viewport, PangoFontMap* fonts);

}  // namespace viewer::html
