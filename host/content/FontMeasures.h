// Measures the glyphs of a font: how a string falls into codes, how far each moves the pen, and what room it takes.
//
// Lengths are in text space for a font of size 1, from the place of the pen.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "host/content/Plane.h"
#include "host/core/Effort.h"

namespace viewer::content {

struct GlyphMeasures {
  double advance = 0;  // along the line
  Box core;            // as long as the glyph, but only the middle half across the line
  Box ink;             // where its ink may be
  Box drawing;         // all that it paints, in a font of drawings and after a closer look; else empty
};

class FontMeasures {
 public:
  // Refuses a font whose codes or widths cannot be told.
  static std::unique_ptr<FontMeasures> of(const Object& font, Effort& effort);
  virtual ~FontMeasures() = default;

  virtual bool isVertical() const { return false; }
  virtual bool isOfDrawings() const { return false; }
  virtual size_t lengthOfCode(std::string_view bytes) const { return 1; }
  const GlyphMeasures& measuresOf(std::string_view code);
  // Accents and dots may have no width, and in some fonts all letters have none. Only a closer look, which takes a
  // while, tells where such a glyph paints.
  const GlyphMeasures& closeMeasuresOf(std::string_view code);

 protected:
  FontMeasures(const Object& font, Effort& effort) : effort_(effort), font_(font) {}
  Effort& effort_;

 private:
  virtual GlyphMeasures measure(std::string_view code) = 0;

  const Object font_;
  std::unordered_map<std::string, GlyphMeasures> known_;
  std::unordered_set<std::string> lookedAt_;
};

}  // namespace viewer::content
