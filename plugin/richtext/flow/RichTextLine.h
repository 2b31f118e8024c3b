// Lines of styled text, wrapped and measured, as CLayout draws them. Whoever wraps the text fills them in.
//
// Nothing in Marqel makes such lines but richtext/flow: the viewer lays out text boxes (CLayout::flowComplexRichText).
#pragma once

#include <vector>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

struct RichTextRun {
  CEStr text;
  HSAtom font = kNoAtom;  // what the content calls it
  MoxObj fontObject;
  HSFixed size = 0;  // as shown: sub- and superscripts are smaller than their text
  PDColorValue color{kColorGray, {}};
  HSFixed rise = 0;
  HSFixed width = 0;
  HSFixed descent = 0;   // negative
  HSFixedRect inkedBox;  // from where the run begins on the baseline, without the blanks at its ends
  bool isUnderlined = false, isStruckThrough = false;
  bool isSynthBold = false, isSynthItalic = false;  // the font has no such face

  HSFixedPoint place = {};  // where it was drawn
  bool isPlaced = false;
};

struct RichTextLine {
  std::vector<RichTextRun> runs;
  HSFixed height = 0;
  HSFixed descent = 0;  // negative
  HSFixed width = 0;
  int32_t alignment = 0;  // 0 left, 1 centred, 2 right

  // How far the line's beginning lies from the left side.
  HSFixed offsetIn(const HSFixedRect& rect) const;
};
