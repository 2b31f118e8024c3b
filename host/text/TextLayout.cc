/*
 * Breaks styled text into lines with Pango and reads them back as runs of glyphs with positions
 * and places in the text. The work goes paragraph by paragraph: readParagraph joins runs up to a
 * line end, layOut hands a portion to Pango, and readLine, measure and align turn each Pango line
 * into a TextLine. The object remembers where it stopped, in the text and in the paragraph, so the
 * next call goes on from there, even with another width. When a font turns out to be unusable, the
 * portion is laid out again with others.
 */
#include "host/text/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>

#include "host/core/Encodings.h"
#include "host/text/LayoutFonts.h"

namespace viewer {
namespace {

constexpr double kUsualSize = 12;
// Beyond it Pango's numbers would overflow; nothing is that wide.
constexpr double kWidest = 1e6;

// Pango's contexts, fonts and layouts are GObjects, so giving one up means dropping a reference.
template <class Object>
struct Unreference {
  void operator()(Object* object) const { g_object_unref(object); }
};
using Layout = std::unique_ptr<PangoLayout, Unreference<PangoLayout>>;
// Descriptions are not GObjects and have a function of their own to free them.
struct FreeDescription {
  void operator()(PangoFontDescription* description) const { pango_font_description_free(description); }
};
using Description = std::unique_ptr<PangoFontDescription, FreeDescription>;

double sizeOf(const RunStyle& style) {
  // A missing, zero or negative size becomes the usual one. Glyphs and line heights both get their
  // size here, so that they agree.
  const double size = style.size.value_or(kUsualSize);
  return size > 0 ? std::min(size, 10000.0) : kUsualSize;
}

Description describe(const FontChoice& choice, double size) {
  // In the order of PangoStretch, because the index found below is cast to it. An unknown word
  // leaves the stretch normal.
  constexpr std::string_view kStretches[] = {"ultra-condensed", "extra-condensed", "condensed",
                                             "semi-condensed",  "normal",          "semi-expanded",
                                             "expanded",        "extra-expanded",  "ultra-expanded"};
  Description description(pango_font_description_new());
  pango_font_description_set_family(description.get(), choice.families.c_str());
  pango_font_description_set_weight(description.get(), PangoWeight(std::clamp(choice.weight, 100, 1000)));
  pango_font_description_set_style(description.get(), choice.isItalic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
  const auto stretch = std::ranges::find(kStretches, choice.stretch);
  if (stretch != std::end(kStretches))
    pango_font_description_set_stretch(description.get(), PangoStretch(stretch - std::begin(kStretches)));
  // An absolute size is not multiplied by a screen resolution. Pango counts in 1024ths, so 12
  // becomes 12288.
  pango_font_description_set_absolute_size(description.get(), std::round(size * PANGO_SCALE));
  return description;
}

LineMetrics scaled(const FaceMetrics& metrics, double size) {
  // Metrics are in thousandths of the size: an ascent of 750 at size 12 gives 9.
  return {metrics.ascent * size / 1000, metrics.descent * size / 1000, metrics.leading * size / 1000};
}

}  // namespace

double GlyphCluster::width() const {
  double width = 0;
  for (const Glyph& glyph : glyphs) width += glyph.advance;
  return width;
}

LineMetrics lineMetricsOf(const RunStyle& style) {
  const Description description = describe(fontChoiceOf(style), sizeOf(style));
  for (;;) {
    // Goes round until a font has a face. This relies on a refused font being struck, so that the
    // next load picks another.
    LayoutFonts& fonts = LayoutFonts::instance();
    const std::unique_ptr<PangoFont, Unreference<PangoFont>> font(
        pango_context_load_font(fonts.context(), description.get()));
    if (const LayoutFonts::Use use = fonts.use(font.get()); use.face) return scaled(use.face->metrics(), sizeOf(style));
  }
}

// --- Paragraphs ---------------------------------------------------------------------------------------

namespace {

// Pieces follow each other without gaps; each reaches to the start of the next, the last to the
// end of the paragraph.
struct Piece {  // of a paragraph, in one style
  // In bytes of Paragraph::text, not of the text that was given.
  size_t start;
  RunStyle style;
  std::shared_ptr<const FontChoice> choice;

  // If a style asks for both, superscript wins.
  bool isRaised() const { return style.superscript.value_or(false); }
  bool isLowered() const { return !isRaised() && style.subscript.value_or(false); }
  double glyphSize() const { return isRaised() || isLowered() ? sizeOf(style) / 2 : sizeOf(style); }
  // At size 12 the glyphs are 6 high; superscript rises by 4.8, and subscript sinks by 1.5.
  double rise() const { return isRaised() ? glyphSize() / 1.25 : isLowered() ? -glyphSize() / 4 : 0; }
};

bool isLineEnd(char16_t unit) {
  return unit == u'\r' || unit == u'\n' || unit == u'\v' || unit == u'\f' || unit == 0x85 || unit == 0x2028 ||
         unit == 0x2029;
}

// Both are single bytes that never occur inside a longer UTF-8 character, so bytes can be tested
// one by one.
bool isBlank(char c) { return c == ' ' || c == '\t'; }

// Answers where to cut a text that is longer: behind a blank if there is one.
size_t endOfPart(std::string_view text, size_t start, size_t end, size_t longest) {
  // With start 0 and longest 6, "aaa bbb ccc" is cut at 4, behind the first blank.
  if (end - start <= longest) return end;
  const size_t limit = start + longest;
  if (const size_t blank = text.substr(0, limit).find_last_of(" \t"); blank != text.npos && blank > start)
    return blank + 1;
  // Without a blank, the cut moves back over continuation bytes so as not to split a character. It
  // stays behind the start, so loops that call this get on.
  size_t cut = limit;
  while (cut > start + 1 && (text[cut] & 0xC0) == 0x80) --cut;
  return cut;
}

}  // namespace

// One paragraph without its line end. There are two ways of counting its bytes: Pango and the
// pieces use `text`, while finished lines speak of the text as given, with inGivenText leading
// from one to the other.
struct TextLayout::Paragraph {
  std::string text;  // UTF-8, in which letters and their accents are one character: fonts have them so
  struct Shift {
    size_t place, missing;
  };
  // The counts add up and the places rise. For "a", "e" with a separate acute, "b", the text is
  // one byte shorter from 3 on, so "b" at 3 was at 4.
  std::vector<Shift> shifts;  // from each place on, so many bytes fewer than in the text that was given
  std::vector<Piece> pieces;
  // All before it has been given out as lines; the next layout starts here.
  size_t next = 0;                                     // of the text
  PangoDirection direction = PANGO_DIRECTION_NEUTRAL;  // not known before the first line

  const Piece& pieceAt(size_t place) const {
    // Finds the last piece that starts at or before the place. The pieces must be sorted and there
    // must be at least one.
    const auto after = std::ranges::upper_bound(pieces, place, {}, &Piece::start);
    return after == pieces.begin() ? *after : *(after - 1);
  }
  // The first piece speaks for the whole paragraph in direction, alignment and line spacing.
  const RunStyle& style() const { return pieces.front().style; }
  size_t inGivenText(size_t place) const {
    const auto after = std::ranges::upper_bound(shifts, place, {}, &Shift::place);
    return after == shifts.begin() ? place : place + (after - 1)->missing;
  }

  void add(std::u16string_view units);
  size_t endOfPortion(double width) const;
  Layout layOut(double width, size_t last) const;
  bool readLine(PangoLayoutLine* source, TextLine& line) const;
  void readRun(const PangoGlyphItem& item, const LayoutFonts::Use& use, size_t end, TextLine& line) const;
  void measure(TextLine& line) const;
  void align(TextLine& line, double width) const;
};

// The first paragraph is read at once, so isDone is right before any line was asked for; an empty
// text is done from the start.
TextLayout::TextLayout(RichText text, RunStyle defaults) : text_(std::move(text)), defaults_(std::move(defaults)) {
  if (!text_.empty()) readParagraph();
}

// Has to stand here, where Paragraph is complete, because paragraph_ owns one.
TextLayout::~TextLayout() = default;

bool TextLayout::isDone() const { return !paragraph_; }

void TextLayout::Paragraph::add(std::u16string_view units) {
  // The range of combining marks that are joined with the letter before them.
  const auto isAccent = [](char16_t unit) { return unit >= 0x0300 && unit < 0x0370; };
  const auto isSurrogate = [](char16_t unit) { return unit >= 0xD800 && unit < 0xE000; };
  size_t done = 0;
  for (size_t i = 1; i < units.size(); ++i) {
    // Behind a surrogate the letter would be half a character, so such accents are left as they
    // are. The loop starts at 1 because the first unit has no letter before it.
    if (!isAccent(units[i]) || isSurrogate(units[i - 1])) continue;
    const size_t letter = i - 1;
    while (i < units.size() && isAccent(units[i])) ++i;
    const std::string given = toUTF8(units.substr(letter, i - letter));
    gchar* const composed = g_utf8_normalize(given.data(), gssize(given.size()), G_NORMALIZE_NFC);
    // Copies the untouched units since the last letter with accents, then the composed form.
    text += toUTF8(units.substr(done, letter - done)) + composed;
    const size_t missing = given.size() - std::strlen(composed);
    // Recorded behind the composed letter, and only when the length changed. The earlier sum is
    // included, so that inGivenText needs just one entry.
    if (missing) shifts.push_back({text.size(), missing + (shifts.empty() ? 0 : shifts.back().missing)});
    g_free(composed);
    done = i;
  }
  text += toUTF8(units.substr(done));
}

// Behind the last line end of a text there is one more, which is empty.
void TextLayout::readParagraph() {
  paragraph_.reset();
  // Leaves paragraph_ null, which is how isDone knows the end. After a last line end, run_ still
  // stands on its run, so an empty paragraph comes first.
  if (run_ == text_.size()) return;
  paragraph_ = std::make_unique<Paragraph>();
  Paragraph& paragraph = *paragraph_;
  for (; run_ < text_.size(); ++run_, unit_ = 0) {
    const RichRun& run = text_[run_];
    // Runs of equal style share one choice of fonts, which is looked up only when the style
    // changes. The styles are compared before the defaults are filled in, as those are the same
    // for all.
    if (!lastStyle_ || !(*lastStyle_ == run.style)) lastChoice_.reset();
    // Points into text_, which must therefore stay unchanged.
    lastStyle_ = &run.style;
    RunStyle style = run.style;
    style.fillFrom(defaults_);
    if (!lastChoice_) lastChoice_ = std::make_shared<const FontChoice>(fontChoiceOf(style));
    // An empty piece goes only when another follows, so an empty paragraph keeps one piece and
    // with it a style and a height.
    if (!paragraph.pieces.empty() && paragraph.pieces.back().start == paragraph.text.size())
      paragraph.pieces.pop_back();  // it has no text
    paragraph.pieces.push_back({paragraph.text.size(), std::move(style), lastChoice_});

    const std::u16string_view units = run.text;
    // Starts at unit_, as an earlier paragraph may have ended within this run.
    const auto end = std::find_if(units.begin() + ptrdiff_t(unit_), units.end(), &isLineEnd);
    const size_t length = size_t(end - units.begin());
    paragraph.add(units.substr(unit_, length - unit_));
    if (end != units.end()) {
      // CR and LF together are one line end: in "a\r\nb" the next paragraph starts at 3.
      unit_ = length + (units.substr(length, 2) == u"\r\n" ? 2 : 1);
      return;
    }
    // A run that closes a paragraph and already ends with a line end counts once, not twice.
    // Behind the last run nothing is closed, so no extra empty paragraph appears.
    if (run.endsParagraph && (units.empty() || !isLineEnd(units.back())) && run_ + 1 < text_.size()) {
      ++run_;
      unit_ = 0;
      return;
    }
  }
}

// --- Lines --------------------------------------------------------------------------------------------

// Pango sets all that it gets, and a page has room for little of a long paragraph.
size_t TextLayout::Paragraph::endOfPortion(double width) const {
  constexpr size_t kLongest = 20'000;
  // Without a real limit of width the paragraph is to be one line, which a cut would break in two.
  return width >= kWidest ? text.size() : endOfPart(text, next, text.size(), kLongest);
}

// Lays out the text from `next` to `last`.
Layout TextLayout::Paragraph::layOut(double width, size_t last) const {
  PangoContext* const context = LayoutFonts::instance().context();
  const std::string told = style().direction.value_or("");
  // What the style says holds until the first line has settled the direction; from then on later
  // portions follow that line, even if they begin with another script.
  const bool isRightToLeft = direction == PANGO_DIRECTION_NEUTRAL ? told == "rtl" : direction == PANGO_DIRECTION_RTL;
  // The context is shared between layouts, so the direction is set anew each time.
  pango_context_set_base_dir(context, isRightToLeft ? PANGO_DIRECTION_RTL : PANGO_DIRECTION_LTR);
  Layout layout(pango_layout_new(context));
  // Pango may guess from the letters only while nothing is known and nothing was told.
  pango_layout_set_auto_dir(layout.get(), direction == PANGO_DIRECTION_NEUTRAL && told.empty());
  pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
  // A box that was made for the text may be too narrow by what its program rounded away.
  constexpr double kRounding = 0.5;
  // A width of 100 becomes 100.5 times 1024, that is 102912. The clamp keeps the product within an
  // int.
  pango_layout_set_width(layout.get(), int(std::ceil((std::clamp(width, 0.0, kWidest) + kRounding) * PANGO_SCALE)));
  pango_layout_set_justify(layout.get(), style().alignment == "justify" && width < kWidest);
  // Pango sees the text from `next` on, so its indices have to be shifted by `next` on the way in
  // and out.
  pango_layout_set_text(layout.get(), text.data() + next, int(last - next));

  PangoAttrList* const attributes = pango_attr_list_new();
  pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(FALSE));  // in a word that is wider than a line
  for (size_t i = 0; i < pieces.size() && pieces[i].start <= last; ++i) {
    const size_t end = i + 1 < pieces.size() ? pieces[i + 1].start : text.size();
    // Passes over pieces that were used up by earlier lines. The last one is kept even if nothing
    // is left of it, so that empty text has a font.
    if (end < next || (end == next && i + 1 < pieces.size())) continue;
    const size_t start = std::max(pieces[i].start, next);
    const auto add = [&](PangoAttribute* attribute, size_t from, size_t to) {
      attribute->start_index = guint(from - next);
      // The last piece stays open at the end, so that it also covers text of no length.
      attribute->end_index = to < end || i + 1 < pieces.size() ? guint(to - next) : guint(PANGO_ATTR_INDEX_TO_TEXT_END);
      pango_attr_list_insert(attributes, attribute);
    };
    const Description font = describe(*pieces[i].choice, pieces[i].glyphSize());
    // Pango shapes a stretch of equal text anew for each line that it fills. One without end would take as long.
    constexpr size_t kLongestStretch = 5000;
    size_t from = start;
    // Runs at least once, so an empty piece gets its font too. A piece of 12000 letters without
    // blanks is split into 5000, 5000 and 2000.
    do {
      const size_t to = endOfPart(text, from, end, kLongestStretch);
      add(pango_attr_font_desc_new(font.get()), from, to);
      from = to;
    } while (from < end && from < last);
    // Readers set their own fonts letter by letter.
    if (pieces[i].choice->standard != StandardFamily::kNone)
      add(pango_attr_font_features_new("kern=0,liga=0,clig=0,calt=0"), start, end);
  }
  pango_layout_set_attributes(layout.get(), attributes);
  // The layout holds its own reference, and the list owns the attributes put into it.
  pango_attr_list_unref(attributes);
  return layout;
}

void TextLayout::Paragraph::readRun(const PangoGlyphItem& item, const LayoutFonts::Use& use, size_t end,
                                    TextLine& line) const {
  const PangoGlyphString& glyphs = *item.glyphs;
  const size_t begin = next + size_t(item.item->offset);
  // Read from the right, clusters come with falling starts, so the end of one is the next larger
  // start, not that of the next glyph. With starts 4, 2, 0 and a length of 6, the first covers 4
  // to 6.
  std::vector<int> starts(glyphs.log_clusters, glyphs.log_clusters + glyphs.num_glyphs);
  std::ranges::sort(starts);
  GlyphRun* run = nullptr;
  const Piece* piece = nullptr;
  // The inner loop moves i on over all glyphs of one cluster.
  for (int i = 0; i < glyphs.num_glyphs;) {
    const int start = glyphs.log_clusters[i];
    const auto after = std::ranges::upper_bound(starts, start);
    const size_t from = begin + size_t(start);
    const size_t to = begin + size_t(after == starts.end() ? item.item->length : *after);
    GlyphCluster cluster{fromUTF8(std::string_view(text).substr(from, to - from)), {}};
    const Piece* const itsPiece = &pieceAt(from);
    for (; i < glyphs.num_glyphs && glyphs.log_clusters[i] == start; ++i) {
      const PangoGlyphInfo& info = glyphs.glyphs[i];
      const auto points = [](int units) { return double(units) / PANGO_SCALE; };
      // Pango counts y downwards, while the glyph's offset counts upwards, hence the minus.
      Glyph glyph{info.glyph, points(info.geometry.width), points(info.geometry.x_offset),
                  -points(info.geometry.y_offset)};
      if (info.glyph == PANGO_GLYPH_EMPTY) glyph.id = Glyph::kBlank;
      // Pango marks characters that the font lacks and gives them the width of its own box. Glyph
      // 0 of the face is used with its own width instead.
      if (info.glyph & PANGO_GLYPH_UNKNOWN_FLAG && glyph.id != Glyph::kBlank)
        glyph = {.id = 0, .advance = use.face->width(0) * itsPiece->glyphSize() / 1000};
      cluster.glyphs.push_back(glyph);
    }
    const double width = cluster.width();
    const bool isRightToLeft = item.item->analysis.level % 2 != 0;
    // Blanks at the end of the line get a place, but no glyphs, and do not add to the width by
    // which the line is aligned.
    if (from >= end) {
      line.places.push_back(
          {inGivenText(from), inGivenText(to), line.width + line.widthOfBlanks, width, isRightToLeft});
      line.widthOfBlanks += width;
      continue;
    }
    line.places.push_back({inGivenText(from), inGivenText(to), line.width, width, isRightToLeft});
    // A new run begins with each piece. As `piece` starts null, the first visible cluster opens
    // one, so `run` is set before it is used.
    if (itsPiece != piece) {
      piece = itsPiece;
      const RunStyle& style = piece->style;
      run = &line.runs.emplace_back();
      run->face = use.face;
      run->choice = piece->choice;
      run->size = piece->glyphSize();
      run->rise = piece->rise();
      run->color = style.color.value_or(PDColorValue{kColorGray, {}});
      run->isUnderlined = style.underline.value_or(false);
      run->isStruckThrough = style.strikethrough.value_or(false);
      run->isEmboldened = use.isEmboldened;
      run->slant = use.slant;
      run->x = line.width;
    }
    run->width += width;
    line.width += width;
    run->clusters.push_back(std::move(cluster));
  }
}

// Answers false when documents cannot have one of the fonts. That font is struck then, and the layout is void.
bool TextLayout::Paragraph::readLine(PangoLayoutLine* source, TextLine& line) const {
  // The line's end includes its blanks as given, so it is taken before `end` is moved back to the
  // last visible character.
  const size_t start = next + size_t(source->start_index);
  size_t end = start + size_t(source->length);
  line.start = inGivenText(start);
  line.end = inGivenText(end);
  while (end > start && isBlank(text[end - 1])) --end;
  // The runs come as they are seen from left to right, so adding up widths gives their positions.
  for (const GSList* item = source->runs; item; item = item->next) {
    const PangoGlyphItem& run = *static_cast<const PangoGlyphItem*>(item->data);
    const LayoutFonts::Use use = LayoutFonts::instance().use(run.item->analysis.font);
    if (!use.face) return false;
    readRun(run, use, end, line);
  }
  // If one reads from the right, blanks at the end of a line hang out on its left.
  for (LineCharacter& place : line.places)
    if (place.start >= inGivenText(end) && place.isRightToLeft) place.x -= line.widthOfBlanks;
  return true;
}

// The line is as high as the highest of its fonts.
void TextLayout::Paragraph::measure(TextLine& line) const {
  LineMetrics most;
  const auto add = [&most](const LineMetrics& metrics) {
    most.ascent = std::max(most.ascent, metrics.ascent);
    most.descent = std::max(most.descent, metrics.descent);
    most.leading = std::max(most.leading, metrics.leading);
  };
  for (const GlyphRun& run : line.runs)
    add(scaled(run.face->metrics(),
               run.rise == 0 ? run.size : 2 * run.size));  // sub- and superscripts are half as high
  // A line that shows no glyphs still needs a height and takes it from the style at `next`.
  if (line.runs.empty()) add(lineMetricsOf(pieceAt(next).style));
  line.ascent = most.ascent;
  // A spacing above zero replaces the natural height, even if the fonts are higher; the ascent
  // stays that of the fonts.
  const double spacing = style().lineSpacing.value_or(0);
  line.height = spacing > 0 ? spacing : most.ascent + most.descent + most.leading;
}

void TextLayout::Paragraph::align(TextLine& line, double width) const {
  if (width >= kWidest) return;
  // The line may be slightly wider than asked, because of the rounding allowed in layOut; it must
  // not move left then.
  const double room = std::max(0.0, width - line.width);
  // Needs the direction that linesUntil takes from the first line. In a room of 200, a line of 150
  // starts at 25 if centred and at 50 if set right.
  const std::string natural = direction == PANGO_DIRECTION_RTL ? "right" : "left";
  const std::string& alignment = style().alignment ? *style().alignment : natural;
  if (alignment == "center") line.x = room / 2;
  if (alignment == "right" || (alignment == "justify" && natural == "right")) line.x = room;
}

std::vector<TextLine> TextLayout::lines(double width, double height, size_t minimum) {
  // Stops before the first line that does not fit completely, but not before `minimum` lines are
  // there.
  return linesUntil(Until::lineEndsBelow, width, height, minimum);
}

std::vector<TextLine> TextLayout::linesShowingIn(double width, double height) {
  // Also takes the line that the lower edge cuts through.
  return linesUntil(Until::lineBeginsBelow, width, height, 0);
}

std::vector<TextLine> TextLayout::linesUntil(Until until, double width, double height, size_t minimum) {
  std::vector<TextLine> lines;
  double top = 0;
  while (!isDone()) {
    // Fetched anew in each round, because readParagraph replaces the object.
    Paragraph& paragraph = *paragraph_;
    const size_t end = paragraph.endOfPortion(width), linesBefore = lines.size();
    const bool goesOn = end < paragraph.text.size();
    size_t next = end;
    const Layout layout = paragraph.layOut(width, end);
    const GSList* const first = pango_layout_get_lines_readonly(layout.get());
    const GSList* item = first;
    for (; item; item = item->next) {
      PangoLayoutLine* const source = static_cast<PangoLayoutLine*>(item->data);
      // The last line of a portion was broken by the cut, not by the width, so it is left to the
      // next portion. If it is the only one it is taken, or nothing would move on.
      if (goesOn && !item->next && item != first) {  // the next portion has more for this line
        next = paragraph.next + size_t(source->start_index);
        // Null tells the code below that no font failed.
        item = nullptr;
        break;
      }
      TextLine line;
      line.top = top;
      if (!paragraph.readLine(source, line)) break;
      // Must precede align, which depends on it.
      if (paragraph.direction == PANGO_DIRECTION_NEUTRAL) paragraph.direction = PangoDirection(source->resolved_dir);
      paragraph.measure(line);
      const bool isBelow = until == Until::lineBeginsBelow ? top >= height : top + line.height > height;
      if (isBelow && lines.size() >= minimum) {
        // This line is not used up: the next call lays out the paragraph again from its start.
        paragraph.next += size_t(source->start_index);
        return lines;
      }
      paragraph.align(line, width);
      top += line.height;
      lines.push_back(std::move(line));
    }
    // An item that is left means that readLine met an unusable font. The lines of this portion are
    // dropped and the height goes back to where they began; `next` has not moved, so the same text
    // is laid out again.
    if (item && lines.size() > linesBefore) top = lines[linesBefore].top;
    if (item)
      lines.resize(linesBefore);  // once more, with other fonts
    else if (goesOn)
      paragraph.next = next;
    else
      readParagraph();
  }
  return lines;
}

}  // namespace viewer
