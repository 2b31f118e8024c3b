/*
 * Turns laid-out lines into the operators of a text object. All lines are looked at first to find
 * the faces to embed, then one Writer takes them in turn and remembers the state that the stream
 * is in, so that an operator is written only for a change. Codes wait in a buffer until show()
 * writes them, which has to happen before anything that would alter how they look. Pictures and
 * strokes are gathered apart and follow after the text. The glyphs noted in FontUses on the way
 * are what resourcesOf() builds fonts and images from, so it comes after operatorsOf().
 */
#include "host/text/TextOperators.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

constexpr int kDecimals = 2;  // a hundredth of a point is less than any printer shows

std::string numberText(double value) { return fixedText(toFixed(value), kDecimals); }
// Answers the number as it is written, with two decimals.
double written(double value) { return std::round(value * 100) / 100; }

std::string hexadecimal(std::string_view bytes) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  for (const char byte : bytes) {
    text += kDigits[uint8_t(byte) >> 4];
    text += kDigits[uint8_t(byte) & 15];
  }
  return text;
}

std::u32string charactersOf(std::u16string_view units) {
  std::u32string characters;
  for (size_t i = 0; i < units.size(); ++i) {
    const bool isPair = units[i] >= 0xD800 && units[i] < 0xDC00 && i + 1 < units.size();
    // 0xD7C0 is 0xD800 less 0x40, which adds the 0x10000 that pairs leave out: D83D DE00 gives
    // 0x7D << 10 plus 0x200, which is 0x1F600. A first half at the very end stays as it is.
    characters += isPair ? char32_t((units[i] - 0xD7C0) << 10) + (units[i + 1] & 0x3FF) : char32_t(units[i]);
    if (isPair) ++i;
  }
  return characters;
}
std::u16string unitsOf(std::u32string_view characters) {
  std::u16string units;
  for (const char32_t character : characters) {
    // The way back: 0x1F600 >> 10 is 0x7D and gives D83D, its low ten bits 0x200 give DE00.
    if (character >= 0x10000) units += char16_t(0xD7C0 + (character >> 10));
    units += character >= 0x10000 ? char16_t(0xDC00 + (character & 0x3FF)) : char16_t(character);
  }
  return units;
}

bool isSame(const PDColorValue& a, const PDColorValue& b) {
  // Compares all parts, also those that the colour space does not use. A needless difference costs
  // one more operator, nothing else.
  return a.space == b.space && std::ranges::equal(a.value, b.value);
}

// Fonts that stand for a standard one, but show characters that it lacks. They must come along with the document,
// and then for all of the text, so that it looks alike.
std::set<const FontFace*> facesToEmbed(const std::vector<TextLine>& lines) {
  std::set<const FontFace*> faces;
  for (const TextLine& line : lines)
    for (const GlyphRun& run : line.runs) {
      // A bold or slanted look that is made up here, and any cluster that is not a single known
      // glyph or blank, rules out the standard font. One such run is enough to embed its face for
      // all lines.
      bool isStandard = run.choice->isTwin(*run.face) && !run.isEmboldened && run.slant == 0;
      for (const GlyphCluster& cluster : run.clusters)
        isStandard = isStandard && cluster.glyphs.size() == 1 && cluster.glyphs[0].id != 0 &&
                     (cluster.glyphs[0].id == Glyph::kBlank ||
                      DocumentFonts::isStandardCharacter(run.face->characterOf(cluster.glyphs[0].id)));
      if (!isStandard) faces.insert(run.face);
    }
  return faces;
}

// The members mirror what a reader of the stream would have at this point. Whatever appends an
// operator to text_ calls show() first, or waiting codes would appear in the new state.
class Writer {
 public:
  Writer(DocumentFonts& fonts, FontUses& uses, std::set<const FontFace*> embedded)
      : fonts_(fonts), uses_(uses), embedded_(std::move(embedded)) {}

  void add(const TextLine& line, double left, double baseline) {
    lineX_ = left + line.x;
    baseline_ = baseline;
    // Makes the first glyph of the line write its position anew instead of a gap.
    isPlaced_ = false;
    for (const GlyphRun& run : line.runs)
      if (run.color.space != kColorNone) add(run);
    // Nothing may wait beyond the line, since the next one moves the origin.
    show();
    decorate(line, &GlyphRun::isUnderlined, &FaceMetrics::underlinePosition);
    decorate(line, &GlyphRun::isStruckThrough, &FaceMetrics::strikeoutPosition);
  }

  std::string text() const {
    if (text_.empty()) return "";
    // The outer q and Q give back font, colour and rendering mode to whatever follows.
    std::string text = "q\nBT\n" + text_ + "ET\n" + pictures_;
    // The fill colour outlasts ET, so the strokes go on from the last one that the text set.
    // Pictures have their own q and Q and do not change it.
    PDColorValue color = color_;
    for (const Stroke& stroke : strokes_) {
      if (!isSame(color, stroke.color)) text += colorText(stroke.color, "g", "rg", "k");
      color = stroke.color;
      // Strokes are filled rectangles, given by their lower edge: a middle of 98 and a thickness
      // of 1 begin at 97.5.
      text += numberText(stroke.left) + ' ' + numberText(stroke.middle - stroke.thickness / 2) + ' ' +
              numberText(stroke.right - stroke.left) + ' ' + numberText(stroke.thickness) + " re f\n";
    }
    return text + "Q\n";
  }

 private:
  void add(const GlyphRun& run) {
    DocumentFont& font = embedded_.contains(run.face) ? fonts_.embedded(*run.face)
                                                      : fonts_.standard(run.choice->standardName(), *run.face);
    std::set<uint32_t>& used = uses_[&font];
    setFont(font, run);
    double x = lineX_ + run.x;
    for (const GlyphCluster& cluster : run.clusters) {
      // Asked before any code is written, because the marked span has to open in front of the
      // first one.
      const bool isTold = tells(font, *run.face, cluster);
      if (!isTold) beginActualText(cluster.text);
      for (const Glyph& glyph : cluster.glyphs) {
        // Layout counts in coarser steps than fonts do.
        const double usual = glyph.id == Glyph::kBlank ? 0 : font.width(glyph.id) * run.size / 1000;
        // At 12 points, differences below 0.024 count as none. Otherwise they would add up from
        // glyph to glyph until place() wrote gaps that nobody asked for.
        const double advance = std::abs(glyph.advance - usual) < run.size / 500 ? usual : glyph.advance;
        if (glyph.id != Glyph::kBlank) {
          setRise(run.rise + glyph.dy);
          place(run, x + glyph.dx);
          if (const PictureOfGlyph picture = font.picture(glyph.id); picture.name)
            draw(picture, run, x + glyph.dx, glyph.dy);
          codes_ += hexadecimal(font.code(glyph.id));
          used.insert(glyph.id);
          // The pen goes by the font's width, as the reader's does, while x goes by the layout.
          // Where they part, place() writes a gap before the next glyph; a blank has no code and
          // moves only x.
          pen_ += usual;
        }
        x += advance;
      }
      if (!isTold) endActualText();
    }
  }

  void draw(const PictureOfGlyph& picture, const GlyphRun& run, double x, double rise) {
    // Measures of pictures are thousandths of the size. Outside the text object Ts has no effect,
    // so the rise of run and glyph is added to the baseline here.
    const double scale = run.size / 1000;
    pictures_ += "q " + numberText(picture.width * scale) + " 0 0 " + numberText(picture.height * scale) + ' ' +
                 numberText(x + picture.left * scale) + ' ' +
                 numberText(baseline_ + run.rise + rise + picture.bottom * scale) + " cm /" + atomText(picture.name) +
                 " Do Q\n";
  }

  // Readers take text out of a file code by code. Where that would give another text, it is written beside them;
  // the codes then tell as much as they can to readers that know nothing of that.
  static bool tells(DocumentFont& font, const FontFace& face, const GlyphCluster& cluster) {
    std::vector<uint32_t> glyphs;
    for (const Glyph& glyph : cluster.glyphs)
      if (glyph.id != Glyph::kBlank) glyphs.push_back(glyph.id);
    // Blanks write no code, so there is nothing that could be told wrongly.
    if (glyphs.empty()) return true;
    if (glyphs.size() == 1) return font.tells(glyphs[0], cluster.text);

    // With several glyphs, each one's character is crossed off the text. For "fi" drawn as f and
    // i, both are found at place 0 and the codes suffice; drawn as i and f, the i is found at
    // place 1 and the text has to be written beside them.
    std::u32string rest = charactersOf(cluster.text);
    std::vector<uint32_t> unknown;
    bool isInOrder = true;
    for (const uint32_t glyph : glyphs) {
      const char32_t character = face.characterOf(glyph);
      const size_t place = character ? rest.find(character) : rest.npos;
      if (place == rest.npos) {
        unknown.push_back(glyph);
        continue;
      }
      // font.tells() stands first so that it is called for each glyph found, even when the order
      // is already broken.
      isInOrder = font.tells(glyph, unitsOf({&character, 1})) && place == 0 && isInOrder;
      rest.erase(place, 1);
    }
    // The first glyph without a character of its own gets all that is left, the others get an
    // empty text, so that nothing is told twice.
    for (const uint32_t glyph : unknown) font.tells(glyph, unitsOf(std::exchange(rest, {})));
    return isInOrder && unknown.empty() && rest.empty();
  }

  void beginActualText(const std::u16string& text) {
    // Earlier codes must stay outside the span.
    show();
    // FE FF announces UTF-16 with the high byte first, so é becomes FEFF00E9. Hexadecimal digits
    // keep the stream ASCII.
    std::string bytes = "\xFE\xFF";
    for (const char16_t unit : text) bytes += {char(unit >> 8), char(unit)};
    text_ += "/Span<</ActualText<" + hexadecimal(bytes) + ">>>BDC\n";
  }
  void endActualText() {
    // The codes of the cluster have to be written before the span closes.
    show();
    text_ += "EMC\n";
  }

  // --- State: nothing is written that holds already -----------------------------------------------------

  void setFont(DocumentFont& font, const GlyphRun& run) {
    if (font_ != &font || size_ != run.size) {
      // Waiting codes belong to the old font, and waiting gaps count in thousandths of the old
      // size.
      show();
      font_ = &font;
      size_ = run.size;
      text_ += "/" + std::string(atomText(font.name())) + ' ' + fixedText(toFixed(run.size)) + " Tf\n";
    }
    if (!isSame(color_, run.color)) {
      show();
      color_ = run.color;
      text_ += colorText(run.color, "g", "rg", "k");
    }
    // Only emboldened text has its outlines stroked, so the stroke colour is left alone for all
    // other text.
    if (run.isEmboldened && !isSame(strokeColor_, run.color)) {
      show();
      strokeColor_ = run.color;
      text_ += colorText(run.color, "G", "RG", "K");
    }
    if (isBold_ != run.isEmboldened) {
      show();
      isBold_ = run.isEmboldened;
      // Mode 2 fills the glyphs and strokes their outlines, at 12 points with a line of 0.4. Mode
      // 0 only fills.
      text_ += isBold_ ? numberText(run.size / 30) + " w 2 Tr\n" : "0 Tr\n";
    }
    if (slant_ != run.slant) {
      show();
      slant_ = run.slant;
      // Only a text matrix can slant, so the next glyph must be placed with Tm, even within a
      // line.
      isPlaced_ = false;
      needsMatrix_ = true;
    }
  }

  static std::string colorText(const PDColorValue& color, const char* gray, const char* rgb, const char* cmyk) {
    // The caller names the operators, small letters for filling and capitals for stroking.
    // Whatever is neither RGB nor CMYK is written as gray with one part.
    const auto [name, count] = color.space == kColorRGB    ? std::pair(rgb, 3)
                               : color.space == kColorCMYK ? std::pair(cmyk, 4)
                                                           : std::pair(gray, 1);
    std::string text;
    for (int i = 0; i < count; ++i) text += fixedText(color.value[i]) + ' ';
    return text + name + '\n';
  }

  void setRise(double rise) {
    // Rounded before it is compared, so that 3.001 after 3.004 writes nothing.
    rise = written(rise);
    if (rise_ == rise) return;
    show();
    rise_ = rise;
    text_ += numberText(rise) + " Ts\n";
  }

  // Brings the pen to x, at the start of a line with an operator, within it by a gap.
  void place(const GlyphRun& run, double x) {
    if (!isPlaced_) {
      show();
      // Td counts from the last origin. Both ends are rounded as they are written, so errors do
      // not add up from line to line.
      x = written(x);
      const double y = written(baseline_);
      if (needsMatrix_)
        text_ += "1 0 " + fixedText(toFixed(slant_)) + " 1 " + numberText(x) + ' ' + numberText(y) + " Tm\n";
      else
        text_ += numberText(x - originX_) + ' ' + numberText(y - originY_) + " Td\n";
      // While the matrix slants, Td would move sideways when it moves down, so each start writes a
      // whole matrix until an upright one has replaced it.
      needsMatrix_ = slant_ != 0;  // the next one has to take it back
      originX_ = pen_ = x;
      originY_ = y;
      isPlaced_ = true;
      return;
    }
    // Numbers in TJ are thousandths of the size and move to the left: at size 10, with the pen at
    // 100 and x at 101, the gap is -100.
    const double gap = std::round((pen_ - x) * 1000 / run.size);
    // The pen is not corrected here, so what is left out counts towards the next gap.
    if (std::abs(gap) < 2) return;
    if (!codes_.empty()) pieces_ += '<' + std::exchange(codes_, "") + '>';
    pieces_ += std::to_string(int64_t(gap));
    // Goes by the rounded gap, because that is how far the reader's pen moves.
    pen_ -= gap * run.size / 1000;
  }

  void show() {
    if (codes_.empty()) return;
    // Without gaps a plain string does; with them, the last codes close the array.
    if (pieces_.empty())
      text_ += '<' + codes_ + "> Tj\n";
    else
      text_ += '[' + pieces_ + '<' + codes_ + ">] TJ\n";
    codes_.clear();
    pieces_.clear();
  }

  // --- Lines under and through text ---------------------------------------------------------------------

  struct Stroke {
    PDColorValue color;
    // Of the text, not of the stroke: only runs of one size share a stroke.
    double size;
    double left, right, middle, thickness;
  };

  // Fonts side by side share one line, as low and as thick as any of them has it.
  void decorate(const TextLine& line, bool GlyphRun::*isWanted, double FaceMetrics::*position) {
    // Starts anew for each line and each kind of stroke, so that none is joined to one from an
    // earlier call. While it is true, the last stroke is that of the run before.
    bool continues = false;
    for (const GlyphRun& run : line.runs) {
      const bool isShown = run.*isWanted && run.color.space != kColorNone;
      const FaceMetrics& metrics = run.face->metrics();
      const double left = lineX_ + run.x, right = left + run.width;
      const double middle = baseline_ + run.rise + metrics.*position * run.size / 1000;
      // Very thin lines are widened to a tenth of a point, which two decimals can still show.
      const double thickness = std::max(0.1, metrics.lineThickness * run.size / 1000);
      if (isShown && continues && isSame(strokes_.back().color, run.color) && strokes_.back().size == run.size) {
        Stroke& stroke = strokes_.back();
        stroke.right = right;
        // Heights grow upwards on the page, so the smaller one is the lower one.
        stroke.middle = std::min(stroke.middle, middle);
        stroke.thickness = std::max(stroke.thickness, thickness);
      } else if (isShown) {
        strokes_.push_back({run.color, run.size, left, right, middle, thickness});
      }
      continues = isShown;
    }
  }

  DocumentFonts& fonts_;
  FontUses& uses_;
  const std::set<const FontFace*> embedded_;

  std::string text_, pictures_;
  std::vector<Stroke> strokes_;
  std::string pieces_, codes_;  // not shown yet
  const DocumentFont* font_ = nullptr;
  double size_ = 0, rise_ = 0, slant_ = 0;
  // Black in gray, with which a page begins, so plain black text needs no colour operator.
  PDColorValue color_{kColorGray, {}}, strokeColor_{kColorGray, {}};
  bool isBold_ = false;

  double lineX_ = 0, baseline_ = 0;
  double originX_ = 0, originY_ = 0;  // from which Td counts
  // Where the reader's pen stands after the codes so far, gaps included.
  double pen_ = 0;
  bool isPlaced_ = false;
  bool needsMatrix_ = false;
};

}  // namespace

std::vector<TextResource> resourcesOf(const FontUses& uses) {
  std::vector<TextResource> resources;
  for (const auto& [font, glyphs] : uses) {
    // The font gets the whole set of its glyphs at once, so later uses would be missing from it.
    resources.push_back({"Font", font->name(), font->object(glyphs)});
    for (const uint32_t glyph : glyphs)
      if (const HSAtom name = font->picture(glyph).name) resources.push_back({"XObject", name, font->image(glyph)});
  }
  return resources;
}

void addTo(QPDFObjectHandle resources, const FontUses& uses) {
  for (const auto& [kind, name, object] : resourcesOf(uses)) {
    const std::string list = std::string("/") + kind;
    // Lists that the page already has are kept and added to; an entry of the same name is
    // replaced.
    if (!resources.hasKey(list)) resources.replaceKey(list, QPDFObjectHandle::newDictionary());
    resources.getKey(list).replaceKey(std::string("/") + atomText(name), objectOf(object));
  }
}

std::string operatorsOf(const std::vector<TextLine>& lines, double left, double top, DocumentFonts& fonts,
                        FontUses& uses) {
  Writer writer(fonts, uses, facesToEmbed(lines));
  // Lines count downwards, the page upwards: with the top at 700, a line at 14 with an ascent of
  // 10 has its baseline at 676.
  for (const TextLine& line : lines) writer.add(line, left, top - line.top - line.ascent);
  return writer.text();
}

}  // namespace viewer
