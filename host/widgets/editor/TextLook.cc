/*
 * Turns the style of a rich run into values that GTK and Pango can draw, and rich text into runs
 * with plain line ends. A look gives the base font through newFont, and shown gives a run's size
 * as a scale of it, so both have to start from the same size. Colours too close to the paper are
 * mixed with the ink until they can be read.
 */
#include "host/widgets/editor/TextLook.h"

#include <algorithm>
#include <cmath>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/widgets/Colors.h"

namespace viewer {
namespace {

constexpr double kUsualSize = 12, kSmallestUsualSize = 9, kScriptScale = 0.7;
constexpr double kLeastContrast = 4.5;  // as the guidelines for readable texts have it

double luminanceOf(const GdkColor& color) {
  const auto light = [](guint16 part) {
    const double share = part / 65535.0;
    return share <= 0.04045 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * light(color.red) + 0.7152 * light(color.green) + 0.0722 * light(color.blue);
}

double contrastOf(const GdkColor& one, const GdkColor& other) {
  const auto [darker, lighter] = std::minmax({luminanceOf(one), luminanceOf(other)});
  return (lighter + 0.05) / (darker + 0.05);
}

// Mixes in as much of the ink as it takes. Pure black is how most programs write "no colour chosen".
std::optional<GdkColor> madeReadable(const GdkColor& color, const GdkColor& paper, const GdkColor& ink) {
  if (!color.red && !color.green && !color.blue) return std::nullopt;
  constexpr int kSteps = 16;
  GdkColor readable = color;
  // Each round mixes from the original colour again, with 1/16 more of the ink, and the loop ends
  // at a share of 1 even if the contrast is still too low.
  for (int step = 1; step <= kSteps && contrastOf(readable, paper) < kLeastContrast; ++step)
    readable = blended(color, ink, double(step) / kSteps);
  return readable;
}

double scaleInList(double size) {
  // Sizes from 9 to 12 count as equal. Beyond them 14 gives about 1.17, while 18 is held at 1.4
  // and 6 at 0.85.
  return size >= kSmallestUsualSize && size <= kUsualSize ? 1 : std::clamp(size / kUsualSize, 0.85, 1.4);
}

}  // namespace

TextLook TextLook::withFlags(HVFontFlags flags) const {
  TextLook changed = *this;
  changed.isBold = flags & kFontHeading;
  changed.ink = flags & (kFontSecondary | kFontCount) ? ThemeColor::DimText : ThemeColor::Text;
  return changed;
}

double TextLook::sizeOfPlainRuns() const { return size > 0 ? size : kUsualSize; }

// The caller owns the copy and frees it with pango_font_description_free. Zoom counts only
// together with a size; without one the theme's size stays.
PangoFontDescription* TextLook::newFont() const {
  PangoFontDescription* const font = pango_font_description_copy(pango_context_get_font_description(textContext()));
  if (!family.empty()) pango_font_description_set_family(font, family.c_str());
  if (size > 0) pango_font_description_set_size(font, int(size * zoom * PANGO_SCALE));
  if (isBold) pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
  return font;
}

ShownStyle TextLook::shown(const RunStyle& style) const {
  ShownStyle result;
  if (size > 0)
    for (const std::string& name : style.families) result.family += (result.family.empty() ? "" : ",") + name;
  // Zoom is left out because newFont has already put it into the font: in a look of size 12, a run
  // of 24 gets 2 at any zoom.
  if (style.size && *style.size > 0)
    result.scale = size > 0 ? std::clamp(*style.size, 4.0, 144.0) / size : scaleInList(*style.size);
  result.weight = std::clamp<int>(style.weight.value_or(isBold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL), 100, 900);
  result.isItalic = style.fontStyle.value_or("normal") != "normal";
  result.isUnderlined = style.underline.value_or(false);
  result.isStruck = style.strikethrough.value_or(false);
  if (const bool isAbove = style.superscript.value_or(false); isAbove || style.subscript.value_or(false)) {
    // The rise is reckoned before the scale shrinks, so it follows the run's full size: 12 at zoom
    // 1 gives 12 * 0.45 * 1024, cut to 5529. Superscript wins when both are set.
    result.rise = int(sizeOfPlainRuns() * zoom * result.scale * (isAbove ? 0.45 : -0.2) * PANGO_SCALE);
    result.scale *= kScriptScale;
  }
  if (style.color) result.color = madeReadable(gdkColorOf(*style.color), resolved(paper), resolved(ink));
  return result;
}

GtkJustification justificationOf(const RunStyle& style, const std::string& text) {
  if (style.alignment == "center") return GTK_JUSTIFY_CENTER;
  if (style.alignment != "left" && style.alignment != "right" && !style.direction) return GTK_JUSTIFY_LEFT;
  // Right-aligned Hebrew also begins at the right, so the two values agree and the answer is GTK's
  // left; right-aligned English gives GTK's right.
  const bool isAtRight = style.alignment == "right" || (style.alignment != "left" && style.direction == "rtl");
  G_GNUC_BEGIN_IGNORE_DEPRECATIONS  // GTK itself asks this function
      const bool beginsAtRight = pango_find_base_dir(text.data(), int(text.size())) == PANGO_DIRECTION_RTL;
  G_GNUC_END_IGNORE_DEPRECATIONS
  return isAtRight == beginsAtRight ? GTK_JUSTIFY_LEFT : GTK_JUSTIFY_RIGHT;
}

std::vector<ShownRun> shownRuns(const RichText& text) {
  std::vector<ShownRun> runs;
  char16_t before = 0;
  for (const RichRun& run : text) {
    std::u16string units;
    for (const char16_t unit : run.text) {
      // The unit before is remembered across runs, so a "\r" that ends one run and a "\n" that
      // begins the next make a single line end.
      const bool endsPair = unit == u'\n' && before == u'\r';
      before = unit;
      if (!endsPair && unit) units += unit == u'\r' || unit == u'\u2029' ? u'\n' : unit;
    }
    // An empty run that ends a paragraph becomes a lone "\n" here, which keeps the blank line.
    if (run.endsParagraph && !units.ends_with(u'\n') && &run != &text.back()) units += u'\n';
    if (!units.empty()) runs.push_back({toUTF8(units), run.style});
  }
  return runs;
}

void replaceRuns(HSCabinet cabinet, const RichText& text) {
  if (!cabinet) raise(kErrorBadParameter, "there is no cabinet to fill");
  cabinet->clear();
  putRuns(*cabinet, text);
}

}  // namespace viewer
