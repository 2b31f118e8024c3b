// Takes glyphs out of the text of one content stream, so that the others stay where they are and nothing tells how many
// there were, or how wide each was.
//
// Within a string one number stands for a whole run. A run may also go over many operations, each glyph with a move of
// its own: those moves go, and the next glyph that stays is put in its place by a matrix.
#pragma once

#include <string>
#include <vector>

#include "host/content/TextPen.h"
#include "host/redaction/cutting/Rewriting.h"
#include "host/redaction/geometry/Regions.h"

namespace viewer::content {

// The fate of something that is painted. Both are true when it was cut.
struct Fate {
  bool isLost = false, isKept = false;
};

// A glyph that stays, and may reach into a region with its edge.
struct KeptGlyph {
  Quad ink, reach;  // where its ink is as a rule, and at most
  Box baseline;     // round the pen's way along it; a point for one without a width
  bool isAskew;     // turned, mirrored or drawn: readers of text only guess at its box
};

// The fates of the glyphs of a page, as far as others want to know them.
struct GlyphFates {
  std::vector<KeptGlyph> kept;
  int32_t lostNeighbours = 0;  // letters that went although most of each lay outside the regions
};

class TextCutter {
 public:
  TextCutter(Rewriting& rewriting, Regions& regions, GlyphFates& fates)
      : rewriting_(rewriting), regions_(regions), fates_(fates) {}

  void begin();
  void move(size_t place, GraphicsState& state);
  Fate show(size_t place, GraphicsState& state, FontMeasures& font);
  // Removes the moves since the last glyph.
  void eraseMoves();

 private:
  class ShownText;
  bool takes(std::string_view code, const GraphicsState& state, FontMeasures& font);
  bool take(const Quad& body, std::string_view code, FontMeasures& font);
  bool isOnlyGrazed(const Box& body, std::string_view code, const Matrix& toPage, FontMeasures& font);
  std::string placing(const GraphicsState& state) const;

  Rewriting& rewriting_;
  Regions& regions_;
  GlyphFates& fates_;
  TextPen pen_;
  // True when a reader of what is written would have another pen, or another beginning of the line.
  bool isPenAstray_ = false, isLineAstray_ = false;

  struct Move {
    size_t place;
    std::string sideEffect;
  };
  std::vector<Move> moves_;  // since the last glyph
};

}  // namespace viewer::content
