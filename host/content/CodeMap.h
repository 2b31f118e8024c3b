// How the bytes of a string in a composite font fall into codes, and which glyph each code stands for: a CMap.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "host/pdf/objects/Entries.h"

namespace viewer::content {

class CodeMap {
 public:
  // Reads the /Encoding of a font: a stream, or the name of a map of this machine. Refuses what it cannot read.
  explicit CodeMap(const Object& encoding);

  bool isVertical() const { return isVertical_; }
  size_t size() const { return glyphs_.size(); }
  // Answers the length of the first code. Refuses bytes that begin with none.
  size_t lengthOfCode(std::string_view bytes) const;
  uint32_t glyphOf(std::string_view code) const;

 private:
  struct Range {
    std::string first, last;
    uint32_t glyph = 0;  // of the first
  };
  void read(Object encoding, int depth);
  void parse(const std::string& text, int depth);

  std::vector<Range> spaces_;
  std::vector<Range> glyphs_;  // the later ones hold
  bool isVertical_ = false;
};

}  // namespace viewer::content
