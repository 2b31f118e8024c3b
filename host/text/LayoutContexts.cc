// The layout contexts of table HavrTextServices: text in, operators of a content stream out.
#include <algorithm>
#include <cstring>
#include <optional>
#include <set>

#include "host/api/viewer/TextOnPage.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/text/RichMarkup.h"
#include "host/text/SystemFonts.h"
#include "host/text/TextLayout.h"
#include "host/text/TextOperators.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

// An edge with this value, the largest HSFixed, leaves the box open in that direction.
constexpr HSFixed kNoLimit = 0x7FFFFFFF;

// Accepts edges in either order, with y rising upwards: edges 100 and 300, 650 and 700 give left
// 100, top 700, width 200 and height 50, also when swapped.
struct Box {
  explicit Box(const HSFixedRect& rect)
      : left(toDouble(std::min(rect.left, rect.right))),
        top(toDouble(std::max(rect.top, rect.bottom))),
        width(std::max(rect.left, rect.right) == kNoLimit ? TextLayout::kUnlimited
                                                          : std::abs(toDouble(rect.right) - toDouble(rect.left))),
        height(std::max(rect.top, rect.bottom) == kNoLimit ? TextLayout::kUnlimited
                                                           : std::abs(toDouble(rect.top) - toDouble(rect.bottom))) {}
  double left, top, width, height;
};

// Relies on the lines being in order from the top: if the last starts at 24 and is 12 high, the
// text is 36 high.
double heightOf(const std::vector<TextLine>& lines) {
  return lines.empty() ? 0 : lines.back().top + lines.back().height;
}
// Counts widthOfBlanks too, which extend leaves out: a line of 80 with 5 of blanks measures 85
// here.
double widthOf(const std::vector<TextLine>& lines) {
  double width = 0;
  for (const TextLine& line : lines) width = std::max(width, line.width + line.widthOfBlanks);
  return width;
}

}  // namespace
}  // namespace viewer

// What a context remembers between calls. uses, extent and withoutFont gather over all texts
// emitted until the context is closed, while text, style and isLabel are replaced with each new
// text.
struct ATSContextRec {
  explicit ATSContextRec(MoxDoc handle) : document(handle) {}

  MoxDoc document;
  viewer::RunStyle defaults;
  viewer::FontUses uses;
  // textExtent answers this.
  std::optional<HSFixedRect> extent;
  std::set<std::u16string> withoutFont;  // letters
  // emitContent flows this once more.
  viewer::RichText text;
  viewer::RunStyle style;
  bool isLabel = false;
};

// A text that flows through several boxes. The layout keeps its place between calls of
// flowNextPiece. The style is worked out when the record is made, so later changes to the
// context's defaults do not reach it.
struct ATSRichTextRec {
  ATSRichTextRec(const viewer::RichText& text, const viewer::RunStyle& style) : layout(text, style) {}
  viewer::TextLayout layout;
  bool wasTooHigh = false;  // the last box took nothing
};

namespace viewer {
namespace {

ATSContextRec& existing(ATSContext context) {
  if (!context) raise(kErrorBadParameter, "no layout context given");
  return *context;
}

// The defaults are filled in after the caller's attributes. Without attributes, an empty style is
// filled from them.
RunStyle styleIn(const ATSContextRec& context, const ATSTextAttributesRec* attributes) {
  RunStyle style = attributes ? styleOf(*attributes) : RunStyle();
  style.fillFrom(context.defaults);
  return style;
}

// Replaces the text that emitContent will flow. measure and fittingSize come through here as well,
// so after either of them emitContent draws the text that was measured.
ATSContextRec& contextWith(ATSContext handle, RichText text, const ATSTextAttributesRec* attributes) {
  ATSContextRec& context = existing(handle);
  context.text = std::move(text);
  context.style = styleIn(context, attributes);
  context.isLabel = attributes && attributes->isLabel;
  return context;
}

void extend(ATSContextRec& context, const Box& box, const std::vector<TextLine>& lines) {
  // Without this, the starting values below, which are the wrong way round so that the first line
  // sets both, would end up in the extent.
  if (lines.empty()) return;
  double left = TextLayout::kUnlimited, right = -TextLayout::kUnlimited;
  for (const TextLine& line : lines) {
    left = std::min(left, box.left + line.x);
    right = std::max(right, box.left + line.x + line.width);
  }
  // Lines run down from the top while y rises upwards: a top of 700 and a height of 36 give a
  // bottom of 664.
  const HSFixedRect rect{toFixed(left), toFixed(box.top), toFixed(right), toFixed(box.top - heightOf(lines))};
  // The first rectangle is united with itself, which leaves it unchanged. Later ones only widen
  // the extent.
  HSFixedRect& all = context.extent ? *context.extent : context.extent.emplace(rect);
  all = {std::min(all.left, rect.left), std::max(all.top, rect.top), std::max(all.right, rect.right),
         std::min(all.bottom, rect.bottom)};
}

// Glyph 0 is what a font shows for a character it lacks. The text of the whole cluster is noted,
// as its characters are drawn together, and the set keeps each text once.
void noteLettersWithoutFont(ATSContextRec& context, const std::vector<TextLine>& lines) {
  const auto isMissing = [](const Glyph& glyph) { return glyph.id == 0; };
  for (const TextLine& line : lines)
    for (const GlyphRun& run : line.runs)
      for (const GlyphCluster& cluster : run.clusters)
        if (std::ranges::any_of(cluster.glyphs, isMissing)) context.withoutFont.insert(cluster.text);
}

// Texts that are laid out as a whole come from comments, which strangers write. Nobody reads more than this in one box.
RichText legiblePart(RichText text) {
  // Each line break costs as much as 20 characters, so 5,000 breaks use up the allowance just as
  // 100,000 letters do. That bounds the number of lines as well as the length.
  constexpr size_t kMostCharacters = 100'000, kCostOfLine = 20;
  size_t left = kMostCharacters;
  for (size_t run = 0; run < text.size(); ++run) {
    std::u16string& units = text[run].text;
    size_t end = 0;
    for (; end < units.size() && left > 0; ++end)
      left -= std::min(left, units[end] == u'\r' || units[end] == u'\n' ? kCostOfLine : 1);
    // Drops the first half of a surrogate pair at the end, such as 0xD83D, where the cut may have
    // fallen inside the pair.
    if (end > 0 && (units[end - 1] & 0xFC00) == 0xD800) --end;
    units.resize(end);
    if (text[run].endsParagraph) left -= std::min(left, kCostOfLine);
    // Drops the runs after this one. The loop then ends too, as its condition reads the new size.
    if (left == 0) text.resize(run + 1);
  }
  return text;
}

// The lines of a text in a box. A file can have thousands of equal boxes with one text: those take the lines of the one
// before.
std::vector<TextLine> linesIn(const Box& box, const RichText& text, const RunStyle& style, bool onlyInside) {
  constexpr size_t kMostKept = 500;
  struct Known {
    RichText text;
    RunStyle style;
    double width = 0, height = 0;
    bool onlyInside = false;
    std::vector<TextLine> lines;
  };
  // Holds a single result for the life of the program. It is never destroyed, so nothing depends
  // on the order of destruction at exit.
  static Known& last = *new Known;
  // Everything that shapes the lines must be compared here. The place of the box is left out
  // because lines are relative to it, and emit adds the place. The numbers come first, as
  // comparing texts costs more.
  if (!last.lines.empty() && last.width == box.width && last.height == box.height && last.onlyInside == onlyInside &&
      last.style == style && last.text == text)
    return last.lines;
  TextLayout layout(text, style);
  std::vector<TextLine> lines = onlyInside ? layout.linesShowingIn(box.width, box.height) : layout.lines(box.width);
  // Longer results are not kept, and the earlier one stays. Callers get a copy, so emit may move
  // its lines without changing the kept ones.
  if (lines.size() <= kMostKept) last = {text, style, box.width, box.height, onlyInside, lines};
  return lines;
}

HSText emit(ATSContext handle, const HSFixedRect* rect, bool onlyInside) {
  ATSContextRec& context = existing(handle);
  if (!rect) raise(kErrorBadParameter, "no box given");
  const auto& alignment = context.style.alignment;
  const Box box(*rect);
  Box room = box;
  // A label is laid out without a width limit, so the box does not wrap it. Its alignment then has
  // no width to work with and is done by hand below.
  if (context.isLabel) room.width = TextLayout::kUnlimited;
  std::vector<TextLine> lines = linesIn(room, context.text, context.style, onlyInside);
  // In a box of 200, a line of 80 starts at 60 when centered and at 120 on the right. A line wider
  // than the box sticks out: 80 centered in 50 starts at -15.
  if (context.isLabel && box.width != TextLayout::kUnlimited)
    for (TextLine& line : lines)
      line.x = (box.width - line.width) * (alignment == "center" ? 0.5 : alignment == "right" ? 1 : 0);
  extend(context, box, lines);
  noteLettersWithoutFont(context, lines);
  // The font uses handed over here are what contextResources reports later, so a caller should ask
  // for resources after the text has been emitted.
  return newText(operatorsOf(lines, box.left, box.top, DocumentFonts::of(context.document), context.uses));
}

HSText flow(ATSContext context, RichText text, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
            bool onlyInside) {
  return emit(&contextWith(context, legiblePart(std::move(text)), attributes), rect, onlyInside);
}

// An empty text gives no runs at all, not one empty run. The run has no style of its own. The
// limit is applied here too, because measure and fittingSize do not pass through flow.
RichText plainRun(HSText text) {
  return unitsOf(text).empty() ? RichText() : legiblePart({{unitsOf(text), RunStyle(), false}});
}

void measure(ATSContext handle, HSText text, const ATSTextAttributesRec* attributes, HSFixed* width, HSFixed* height) {
  const ATSContextRec& context = contextWith(handle, plainRun(text), attributes);
  const std::vector<TextLine> lines = TextLayout(context.text, context.style).lines(TextLayout::kUnlimited);
  // The height is that of the first line only, even when the text has line breaks, while the width
  // is that of the widest line. An empty text is as high as one line of its style.
  const LineMetrics usual = lineMetricsOf(context.style);
  *width = toFixed(widthOf(lines));
  *height = toFixed(lines.empty() ? usual.ascent + usual.descent + usual.leading : lines.front().height);
}

// Changes only what is given: kNoAtom keeps the font, and a size of 0 or less keeps the size.
void assumeFont(ATSContext context, HSAtom font, HSFixed size) {
  RunStyle& defaults = existing(context).defaults;
  if (font != kNoAtom) defaults.font = atomText(font);
  if (size > 0) defaults.size = toDouble(size);
}

// --- Sizes --------------------------------------------------------------------------------------------

struct Extent {
  double width, height;
};

// Finds the largest size at which the text fits the room, to within a sixteenth. width and height
// bring the room in and take the extent of the text out.
HSFixed fittingSize(ATSContext handle, HSText text, const ATSTextAttributesRec* attributes, HSFixed* width,
                    HSFixed* height, bool multiline, HSFixed minimum, HSFixed maximum) {
  constexpr double kSmallest = 4, kLargestLine = 144, kLargestText = 12, kStep = 1.0 / 16;
  ATSContextRec& context = contextWith(handle, plainRun(text), attributes);
  const Extent room{std::abs(toDouble(*width)), std::abs(toDouble(*height))};
  const auto extentAt = [&](double size) {
    // Written to the context itself, so the size of the last call stays there and emitContent
    // later draws with it.
    context.style.size = size;
    const std::vector<TextLine> lines =
        TextLayout(context.text, context.style).lines(multiline ? room.width : TextLayout::kUnlimited);
    return Extent{widthOf(lines), heightOf(lines)};
  };
  const auto fits = [&room](const Extent& extent) {
    // Lets a text through that fills the room exactly but for rounding.
    constexpr double kRounding = 0.01;
    return extent.width <= room.width + kRounding && extent.height <= room.height + kRounding;
  };

  const double most = maximum > 0 ? toDouble(maximum) : multiline ? kLargestText : kLargestLine;
  // A maximum below the smallest size wins: with a maximum of 3 and no minimum, both ends are 3
  // and the search is skipped.
  const double least = std::min(minimum > 0 ? toDouble(minimum) : kSmallest, most);
  double low = least, high = most;
  if (fits(extentAt(high))) low = high;
  // low moves only to sizes that fit, and high only to sizes that do not. From 4 to 144 this takes
  // 12 halvings. If no size tried fits, the answer is the least size, though the text may stick
  // out.
  while (high - low > kStep) {
    const double middle = (low + high) / 2;
    (fits(extentAt(middle)) ? low : high) = middle;
  }
  // Laid out once more, as the last size tried may have been one that was too large.
  const Extent extent = extentAt(low);
  *width = toFixed(extent.width);
  *height = toFixed(extent.height);
  return toFixed(low);
}

// --- Pieces -------------------------------------------------------------------------------------------

HSText flowNextPiece(ATSContext handle, ATSRichText richText, const HSFixedRect* rect, uint16_t, bool* overflow,
                     HSFixed* height) {
  ATSContextRec& context = existing(handle);
  if (!richText || !rect) raise(kErrorBadParameter);
  const Box box(*rect);
  const std::vector<TextLine> lines = richText->layout.lines(box.width, box.height, richText->wasTooHigh ? 1 : 0);
  // Asked only after lines, which moves the layout forward.
  const bool isDone = richText->layout.isDone();
  // After a box that took nothing while text was left, the next call passes 1 in place of 0 to
  // lines. The flag falls again as soon as a piece has lines or the text ends.
  richText->wasTooHigh = lines.empty() && !isDone;
  extend(context, box, lines);
  noteLettersWithoutFont(context, lines);
  if (overflow) *overflow = !isDone;
  if (height) *height = toFixed(heightOf(lines));
  return newText(operatorsOf(lines, box.left, box.top, DocumentFonts::of(context.document), context.uses));
}

// --- Fonts --------------------------------------------------------------------------------------------

ATSResourceRec* contextResources(ATSContext handle, int32_t* count) {
  ATSContextRec& context = existing(handle);
  *count = 0;
  // No text has used a font yet, so the caller gets null with a count of 0.
  if (context.uses.empty()) return nullptr;
  ObjectStore::of(context.document);  // the fonts end with their document
  std::vector<ATSResourceRec> records;
  for (const TextResource& resource : resourcesOf(context.uses))
    records.push_back({atom(resource.kind), resource.name, resource.object});
  const size_t size = records.size() * sizeof(ATSResourceRec);
  void* const block = allocate(size);
  if (!block) raise(kErrorNoMemory);
  // Copies raw bytes, and the vector destroys its records afterwards. ATSResourceRec must
  // therefore not own memory through its members.
  std::memcpy(block, static_cast<const void*>(records.data()), size);
  *count = int32_t(records.size());
  return static_cast<ATSResourceRec*>(block);
}

// The last of the four results is the full line height: 10 + 3 + 1 gives 14.
void fontMetrics(HSText family, bool bold, bool italic, HSFixed size, ATSFontMetricsInfo* result) {
  const LineMetrics metrics =
      lineMetricsOf(styleOf(ATSTextAttributesRec{.font = family, .bold = bold, .italic = italic, .size = size}));
  *result = {toFixed(metrics.ascent), toFixed(metrics.descent), toFixed(metrics.leading),
             toFixed(metrics.ascent + metrics.descent + metrics.leading)};
}

}  // namespace

// The table must exist before this runs, as the pointer is followed at once.
void provideLayout() {
  HostTable& table = *gHavrTextServicesHFT;
  table.provide<HavrTextServices::openContext, [](MoxDoc document, uint16_t, uint16_t) {
    ObjectStore::of(document);
    return new ATSContextRec(document);
  }>();
  table.provide<HavrTextServices::closeContext, [](ATSContext context) { delete context; }>();
  table.provide<HavrTextServices::afterOpen, [](ATSContext) {}>();
  table.provide<HavrTextServices::measureText, &measure>();
  table.provide<HavrTextServices::fittingSize, &fittingSize>();
  // Replaces all defaults, including those from assumeFont, so the order of the two calls matters.
  // Null attributes clear them.
  table.provide<HavrTextServices::setDefaultAttributes,
                [](ATSContext context, const ATSTextAttributesRec* attributes, uint16_t) {
                  existing(context).defaults = attributes ? styleOf(*attributes) : RunStyle();
                }>();
  table.provide<HavrTextServices::assumeFont, &assumeFont>();
  // Before any line has been placed, this answers a rectangle of zeros.
  table.provide<HavrTextServices::textExtent, [](ATSContext context, HSFixedRect* rect, uint16_t, int32_t) {
    *rect = existing(context).extent.value_or(HSFixedRect());
  }>();
  table.provide<HavrTextServices::lettersWithoutFont, [](ATSContext context) {
    std::u16string letters;
    for (const std::u16string& letter : existing(context).withoutFont) letters += letter;
    return newText(letters);
  }>();
  // The three ways to flow differ only in how they make their runs. After that they share the
  // limit, the remembered text and the output.
  table.provide<HavrTextServices::flowText,
                [](ATSContext context, HSText text, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
                   bool onlyInside) { return flow(context, plainRun(text), attributes, rect, onlyInside); }>();
  table.provide<HavrTextServices::flowRichText,
                [](ATSContext context, HSCabinet runs, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
                   bool onlyInside) { return flow(context, runsOf(runs), attributes, rect, onlyInside); }>();
  table.provide<HavrTextServices::flowRichString,
                [](ATSContext context, HSText text, const ATSTextAttributesRec* attributes, const HSFixedRect* rect,
                   bool onlyInside) {
                  return flow(context, runsOfText(unitsOf(text)), attributes, rect, onlyInside);
                }>();
  table.provide<HavrTextServices::emitContent, &emit>();
  // No kind of barcode is offered, and drawBarcode raises an error if called all the same.
  table.provide<HavrTextServices::canDrawBarcode, [](int32_t) { return false; }>();
  table.provide<HavrTextServices::drawBarcode,
                [](ATSContext, const ATSBarcodeAttributesRec*, const ATSTextAttributesRec*,
                   const HSFixedRect*) -> HSText { raise(kErrorBadParameter, "no such barcode is known"); }>();

  // These runs are not shortened by legiblePart, as they are taken box by box and not laid out as
  // a whole.
  table.provide<HavrTextServices::newRichText,
                [](ATSContext context, HSCabinet runs, const ATSTextAttributesRec* attributes) {
                  return new ATSRichTextRec(runsOf(runs), styleIn(existing(context), attributes));
                }>();
  table.provide<HavrTextServices::destroyRichText, [](ATSRichText richText) { delete richText; }>();
  table.provide<HavrTextServices::flowNextPiece, &flowNextPiece>();
  table.provide<HavrTextServices::contextResources, &contextResources>();

  table.provide<HavrTextServices::fontMetrics, &fontMetrics>();
}

}  // namespace viewer
