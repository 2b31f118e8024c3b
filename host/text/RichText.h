// Rich text inside the host: runs of characters, each in one style. Callers have them in cabinets, whose
// keys HavrTextServices.h lists.
//
// What a style does not say is left to whoever lays the text out.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/core/cabinets/Cabinets.h"

struct ATSTextAttributesRec;

namespace viewer {

struct RunStyle {
  std::vector<std::string> families;  // the best first
  std::optional<std::string> font;    // a font by its name, instead of a family
  std::optional<double> size;
  std::optional<int32_t> weight;
  std::optional<std::string> fontStyle;  // "normal", "italic"
  std::optional<std::string> stretch;    // "normal", "condensed" ...
  std::optional<PDColorValue> color;
  std::optional<bool> underline, strikethrough, superscript, subscript;
  // These belong to whole paragraphs: the first run decides.
  std::optional<std::string> alignment;  // "left", "center", "right", "justify"
  std::optional<std::string> direction;  // "ltr", "rtl"
  std::optional<double> lineSpacing;     // from one baseline to the next

  void fillFrom(const RunStyle& defaults);
  bool saysNothing() const { return *this == RunStyle(); }
  friend bool operator==(const RunStyle& a, const RunStyle& b);
};

struct RichRun {
  std::u16string text;  // lines end with a carriage return
  RunStyle style;
  bool endsParagraph = false;
  friend bool operator==(const RichRun&, const RichRun&) = default;
};
using RichText = std::vector<RichRun>;

RunStyle styleOf(HSCabinet cabinet);  // null: says nothing
RunStyle styleOf(const ATSTextAttributesRec& attributes);
RichText runsOf(HSCabinet cabinet);
void putStyle(HSCabinetRec& cabinet, const RunStyle& style);
void putRuns(HSCabinetRec& cabinet, const RichText& text);
OwnedCabinet cabinetOf(const RichText& text);

// Answers the texts of all runs, each paragraph on a line of its own.
std::u16string plainText(const RichText& text);

}  // namespace viewer
