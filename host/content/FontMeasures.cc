/*
 * Works out the advance and the boxes of glyphs from a font's dictionary, with one class for fonts
 * of one-byte codes, one for Type 3 and one for Type 0. FontMeasures::of() picks the class, whose
 * constructor reads the tables; measure() then runs once for a code and measuresOf() keeps the
 * answer. Most boxes are estimates from the width and the font's heights, but the glyphs of Type 3
 * are read as content to see where they paint. What cannot be measured ends in a refusal, partly
 * at construction and partly when a code is first asked for.
 */
#include "host/content/FontMeasures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "host/content/CodeMap.h"
#include "host/content/ContentReader.h"
#include "host/content/GlyphInk.h"
#include "host/content/StandardWidths.h"
#include "host/core/Refusal.h"

namespace viewer::content {
namespace {

constexpr char kUnknownWidths[] = "A font does not tell how wide its letters are.";
constexpr double kThousand = 1000;
constexpr double kOverhang = 0.2;  // of letters that lean

// How far the letters of a font reach below and above the line.
struct Heights {
  double descent = -0.35, ascent = 0.95;  // what readers take when they are not told
  double depth = -0.3;                    // of its ink, at least

  // A font's own measures may be anything. The core always holds the body of small letters, and never reaches the lines
  // above and below unless the font's own middle lies there.
  GlyphMeasures glyph(double width) const {
    // With the usual heights the quarter is 0.325 and the middle 0.3, so the core runs from -0.35
    // + 0.325 = -0.025 to 0.95 - 0.325 = 0.625.
    const double quarter = (ascent - descent) / 4, middle = (ascent + descent) / 2;
    const double low = std::min(std::clamp(descent + quarter, -0.35, 0.15), middle);
    const double high = std::max(std::clamp(ascent - quarter, 0.4, 0.8), middle);
    const double left = std::min(width, 0.0), right = std::max(width, 0.0);
    // Marks without a width stand over the letter before them.
    const double reach = width == 0 ? 1 : kOverhang;
    return {width,
            {left, low, right, high},
            {left - reach, std::min(descent, depth), right + reach, std::max(ascent, 1.0)},
            {}};
  }
};

Heights heightsOf(const Object& descriptor) {
  constexpr double kBeyondBelief = 3, kHanging = 0.2;
  const auto told = [&](const char* key, double usual) {
    // The sign is dropped because fonts write /Descent both ways: -207 and 207 both end as -0.207.
    // Zero, or three times the font size and more, counts as not told.
    const double height = std::abs(numberEntry(descriptor, key, 0)) / kThousand;
    return height > 0 && height < kBeyondBelief ? height : usual;
  };
  Heights heights{-told("/Descent", -Heights().descent), told("/Ascent", Heights().ascent)};
  // The large brackets of formulas hang far down from their line.
  if (const auto box = Box::of(entry(descriptor, "/FontBBox")); box && heights.ascent < kHanging)
    heights.depth = std::clamp(box->bottom / kThousand, -kBeyondBelief, heights.depth);
  return heights;
}

class SimpleFont : public FontMeasures {
 public:
  SimpleFont(const Object& font, Effort& effort)
      : FontMeasures(font, effort), heights_(heightsOf(entry(font, "/FontDescriptor"))) {
    widths_.fill(numberEntry(entry(font, "/FontDescriptor"), "/MissingWidth", 0));
    if (Object list = entry(font, "/Widths"); list.isArray()) {
      double code = numberEntry(font, "/FirstChar", 0);
      const double last = std::min(numberEntry(font, "/LastChar", 255), 255.0);
      for (Object& width : list.getArrayAsVector()) {
        // The test keeps the index inside the 256 widths, whatever /FirstChar and the length of
        // the list are. An entry that is no number becomes NAN, so that the font is refused only
        // if a text uses that code.
        if (code >= 0 && code <= last) widths_[size_t(code)] = width.isNumber() ? numberOf(width) : NAN;
        ++code;
      }
    } else {
      widths_ = standardWidthsOf(font);
    }
    if (entry(font, "/FontDescriptor").isNull() && isStandardFont(font)) heights_ = {-0.21, 0.7};
  }

 protected:
  double widthOf(std::string_view code) const {
    // The cast matters where char is signed: code 0xE9 would otherwise be a negative index. The
    // code must not be empty.
    const double width = widths_[uint8_t(code[0])];
    if (std::isnan(width)) refuse(kUnknownWidths);
    return width;
  }

 private:
  GlyphMeasures measure(std::string_view code) override { return heights_.glyph(widthOf(code) / kThousand); }

  Heights heights_;
  std::array<double, 256> widths_;
};

// Finds out where a drawn glyph really paints: readers do not hold it to the box that it tells.
class GlyphReader : public ContentReader {
 public:
  GlyphReader(const Object& drawing, const Object& resources, const Matrix& matrix, Effort& effort)
      : ContentReader(effort, matrix, {-Box::kFar, -Box::kFar, Box::kFar, Box::kFar}) {
    if (Object(drawing).isStream()) read(drawing, resources, Damage::kRefused);
  }

  Box box;

 private:
  void paint(const Box& painted) override {
    // The reader starts with a clip that reaches to kFar, and "sh" paints the whole clip. A right
    // edge still at kFar thus means a shading that nothing bounds.
    if (painted.right == Box::kFar) refuse("A font has letters that fill the whole page.");
    box.add(painted);
  }
  void paintForm(const Object& form) override {
    // The base class would pass over such a form in silence, and the glyph would seem smaller than
    // it is.
    if (!Box::of(entry(form, "/BBox"))) refuse(kUnknownWidths);
    ContentReader::paintForm(form);
  }
  void showText(const Operation&) override { refuse("A font has letters that are made of other text."); }
};

// Type 3: its glyphs are content streams, in a space of their own.
class DrawnFont : public SimpleFont {
 public:
  DrawnFont(const Object& font, Effort& effort)
      : SimpleFont(font, effort),
        matrix_(matrixOf(entry(font, "/FontMatrix"))),
        drawings_(entry(font, "/CharProcs")),
        resources_(entry(font, "/Resources")),
        names_(differencesOf(font)) {
    if (numbersOf(entry(font, "/FontMatrix")).size() != 6) refuse(kUnknownWidths);
    if (const auto box = Box::of(entry(font, "/FontBBox"))) box_ = Box::around(matrix_ * *box);
  }
  bool isOfDrawings() const override { return true; }

 private:
  GlyphMeasures measure(std::string_view code) override {
    // Widths of Type 3 are in glyph space, so the font's matrix scales them instead of the usual
    // thousandth: 50 under a scale of 0.01 gives 0.5.
    const double width = widthOf(code) * matrix_.a;
    const Box own = GlyphReader(entry(drawings_, names_[uint8_t(code[0])]), resources_, matrix_, effort_).box;
    const Box all = box_.height() > 0 ? box_ : own;
    GlyphMeasures glyph = Heights().glyph(width);
    glyph.drawing = own;
    if (!(all.height() > 0)) return glyph;
    // The box of the whole font may be that of one huge bracket. No letter is much higher than it is wide.
    const double size = std::min(all.height(), 2.5 * std::max({std::abs(width), own.width(), own.height()}));
    // Some fonts stand on their heads, with their letters below the line, and the text turns them back.
    const double low = matrix_.d < 0 && own.middle().y < 0 ? -0.75 : -0.25;
    // For a font box from -1 to 3 and a glyph 0.7 high and less wide, the size is min(4, 2.5 *
    // 0.7) = 1.75. The line then runs from -0.4375 to 1.3125, and the core, a quarter less at both
    // ends, from 0 to 0.875.
    const Box line = all.within({-Box::kFar, low * size, Box::kFar, (low + 1) * size});
    // The font's box may lie wholly outside that band; then its full height has to serve.
    const Box across = line.height() > 0 ? line : all;
    glyph.core.bottom = across.bottom + across.height() / 4;
    glyph.core.top = across.top - across.height() / 4;
    glyph.ink = own.isEmpty() ? glyph.core : own;
    return glyph;
  }

  Matrix matrix_;
  Object drawings_, resources_;
  std::array<std::string, 256> names_;
  Box box_;
};

// Reads /W or /W2: so many numbers for each glyph.
class NumbersOfGlyphs {
 public:
  // The list mixes two forms. With a count of 1, "10 [500 600]" gives glyph 10 the width 500 and
  // glyph 11 the width 600, while "20 30 700" gives 700 to all from 20 to 30.
  NumbersOfGlyphs(const Object& list, size_t count) : count_(count) {
    std::vector<Object> items = itemsOf(list);
    for (size_t i = 0; i < items.size();) {
      if (i + 1 == items.size() || !items[i].isNumber()) refuse(kUnknownWidths);
      const double first = numberOf(items[i]);
      if (items[i + 1].isArray()) {
        std::vector<double> numbers = numbersOf(items[i + 1]);
        if (numbers.size() != size_t(items[i + 1].getArrayNItems())) refuse(kUnknownWidths);
        // Braces evaluate from left to right, so the size is read before the numbers are moved
        // away.
        ranges_.push_back({first, first + double(numbers.size() / count) - 1, std::move(numbers)});
        i += 2;
      } else {
        const auto begin = items.begin() + ptrdiff_t(i) + 1;
        if (i + 2 + count > items.size()) refuse(kUnknownWidths);
        const std::vector<double> numbers = numbersOf(Object::newArray({begin, begin + 1 + ptrdiff_t(count)}));
        if (numbers.empty()) refuse(kUnknownWidths);
        ranges_.push_back({first, numbers[0], {numbers.begin() + 1, numbers.end()}});
        i += 2 + count;
      }
    }
  }

  const double* find(uint32_t glyph) const {
    // The first range that fits wins. One set of numbers serves its whole range; otherwise glyph
    // first + 2 with a count of 3 starts at index 6. An empty array makes a range whose last lies
    // before its first, so it never matches and is never indexed.
    for (const auto& [first, last, numbers] : ranges_)
      if (first <= glyph && glyph <= last)
        return &numbers[numbers.size() == count_ ? 0 : size_t(glyph - first) * count_];
    return nullptr;
  }
  size_t size() const { return ranges_.size(); }

 private:
  struct Range {
    double first, last;
    std::vector<double> numbers;  // for all alike, or for each
  };
  size_t count_;
  std::vector<Range> ranges_;
};

class CompositeFont : public FontMeasures {
 public:
  CompositeFont(const Object& font, const Object& glyphs, Effort& effort)
      : FontMeasures(font, effort),
        codes_(entry(font, "/Encoding")),
        widths_(entry(glyphs, "/W"), 1),
        verticals_(entry(glyphs, "/W2"), 3),
        usualWidth_(numberEntry(glyphs, "/DW", kThousand)),
        heights_(heightsOf(entry(glyphs, "/FontDescriptor"))) {
    if (const std::vector<double> told = numbersOf(entry(glyphs, "/DW2")); told.size() == 2)
      usualVertical_ = {told[0], told[1]};
  }
  bool isVertical() const override { return codes_.isVertical(); }
  size_t lengthOfCode(std::string_view bytes) const override { return codes_.lengthOfCode(bytes); }

 private:
  GlyphMeasures measure(std::string_view code) override {
    // The lookups go through the tables from the start, so their cost grows with the tables.
    effort_.spend((codes_.size() + widths_.size() + verticals_.size()) / 64);
    const uint32_t glyph = codes_.glyphOf(code);
    const double* told = widths_.find(glyph);
    const double width = (told ? *told : usualWidth_) / kThousand;
    if (!isVertical()) return heights_.glyph(width);

    told = verticals_.find(glyph);
    const double advance = (told ? told[0] : usualVertical_[1]) / kThousand;
    const Point origin =
        told ? 1 / kThousand * Point{told[1], told[2]} : Point{width / 2, usualVertical_[0] / kThousand};
    // The line runs downwards here, so the middle half is taken from the width. A width of 1 with
    // the usual numbers gives an origin of (0.5, 0.88), an advance of -1 and a core from -0.25 to
    // 0.25 across and from -1 to 0 along the line.
    const Box core{width / 4 - origin.x, std::min(advance, 0.0), 3 * width / 4 - origin.x, std::max(advance, 0.0)};
    return {advance, core, Box::around(shiftBy(-1 * origin) * heights_.glyph(width).ink), {}};
  }

  CodeMap codes_;
  NumbersOfGlyphs widths_, verticals_;
  double usualWidth_;
  std::array<double, 2> usualVertical_{880, -1000};  // the height of the pen over the glyph's origin, and its advance
  Heights heights_;
};

}  // namespace

std::unique_ptr<FontMeasures> FontMeasures::of(const Object& font, Effort& effort) {
  if (hasName(font, "/Subtype", "/Type3")) return std::make_unique<DrawnFont>(font, effort);
  if (!hasName(font, "/Subtype", "/Type0")) return std::make_unique<SimpleFont>(font, effort);
  std::vector<Object> glyphs = itemsOf(entry(font, "/DescendantFonts"));
  if (glyphs.empty() || !glyphs[0].isDictionary()) refuse(kUnknownWidths);
  return std::make_unique<CompositeFont>(font, glyphs[0], effort);
}

const GlyphMeasures& FontMeasures::measuresOf(std::string_view code) {
  const std::string key(code);
  const auto known = known_.find(key);
  // References into the map stay valid when it grows, so callers may hold one while they measure
  // other codes.
  return known != known_.end() ? known->second : known_.emplace(key, measure(code)).first->second;
}

const GlyphMeasures& FontMeasures::closeMeasuresOf(std::string_view code) {
  measuresOf(code);
  GlyphMeasures& glyph = known_.at(std::string(code));
  // The code is noted before the look, so a look that brings nothing is not repeated and the
  // estimate stays. A found box changes the kept entry itself, so measuresOf() answers with it
  // from then on.
  if (isOfDrawings() || !lookedAt_.emplace(code).second) return glyph;
  if (const std::optional<Box> ink = inkOfGlyph(font_, code, effort_); ink && !ink->isEmpty())
    glyph.ink = glyph.drawing = *ink;
  return glyph;
}

}  // namespace viewer::content
