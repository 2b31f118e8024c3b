// Sets text of any script in lines: fonts for every character, shaping, both directions of reading, line
// breaks, alignment. Knows nothing of PDF.
//
// Lengths are in points. Lines lie below each other from 0 downwards, each with its baseline.
#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "host/text/FontFaces.h"
#include "host/text/RichText.h"
#include "host/text/StandardFonts.h"

namespace viewer {

struct Glyph {
  static constexpr uint32_t kBlank = UINT32_MAX;  // only room
  uint32_t id = kBlank;
  double advance = 0;
  double dx = 0, dy = 0;  // away from its place
};

// The smallest part of a text that cannot be taken apart: often one character and one glyph.
struct GlyphCluster {
  std::u16string text;
  std::vector<Glyph> glyphs;
  double width() const;
};

// Glyphs side by side in one font, size and colour, from left to right.
struct GlyphRun {
  const FontFace* face = nullptr;
  std::shared_ptr<const FontChoice> choice;  // what was asked for
  double size = 0;
  double rise = 0;  // of sub- and superscripts
  PDColorValue color;
  bool isUnderlined = false, isStruckThrough = false;
  bool isEmboldened = false;  // the font has no bold face
  double slant = 0;           // nor an italic one
  double x = 0, width = 0;
  std::vector<GlyphCluster> clusters;
};

// The characters that belong together as a cluster, and their room in the line.
struct LineCharacter {
  size_t start = 0, end = 0;  // in the paragraph, as bytes of UTF-8
  double x = 0, width = 0;
  bool isRightToLeft = false;
};

struct TextLine {
  double top = 0;                 // below the top of the text
  double ascent = 0, height = 0;  // the baseline lies the ascent below the top
  double x = 0, width = 0;        // without the blanks at its end
  double widthOfBlanks = 0;
  std::vector<GlyphRun> runs;
  size_t start = 0, end = 0;          // in the paragraph, with the blanks at its end
  std::vector<LineCharacter> places;  // from left to right, blanks too
};

class TextLayout {
 public:
  static constexpr double kUnlimited = std::numeric_limits<double>::infinity();

  // What styles do not say comes from the defaults, which name a size.
  TextLayout(RichText text, RunStyle defaults);
  ~TextLayout();
  TextLayout(const TextLayout&) = delete;
  TextLayout& operator=(const TextLayout&) = delete;

  // Answers lines for a box of that width, from where the last call ended. Stops before the line that would go beyond
  // the height, but sets at least `minimum` lines. Only the first may begin within a paragraph.
  std::vector<TextLine> lines(double width, double height = kUnlimited, size_t minimum = 0);
  // Does the same for a box that cuts off what is too much: also the line that lies across its lower edge is answered.
  std::vector<TextLine> linesShowingIn(double width, double height);
  bool isDone() const;

 private:
  struct Paragraph;
  enum class Until { lineEndsBelow, lineBeginsBelow };
  std::vector<TextLine> linesUntil(Until until, double width, double height, size_t minimum);
  void readParagraph();

  // A text can have millions of paragraphs, and a box shows few, so each paragraph is made when it is its turn.
  const RichText text_;
  const RunStyle defaults_;
  size_t run_ = 0, unit_ = 0;             // where the next paragraph begins
  std::unique_ptr<Paragraph> paragraph_;  // null when all is done
  const RunStyle* lastStyle_ = nullptr;   // whose choice this is
  std::shared_ptr<const FontChoice> lastChoice_;
};

// The height of a line in that style, as lines() has it.
struct LineMetrics {
  double ascent = 0, descent = 0, leading = 0;
};
LineMetrics lineMetricsOf(const RunStyle& style);

}  // namespace viewer
