// One face of a font file: its measures, what its licence allows, and the part of it that a document needs.
//
// Lengths are in thousandths of the font size.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>

struct FT_FaceRec_;
struct hb_face_t;

namespace viewer {

struct FaceMetrics {
  double left = 0, bottom = 0, right = 0, top = 0;
  double ascent = 0, descent = 0;  // both positive
  double leading = 0;
  double capHeight = 0, xHeight = 0;
  double italicAngle = 0;                               // negative for letters that lean to the right
  double underlinePosition = 0, strikeoutPosition = 0;  // middle of the line
  double lineThickness = 0;
  double stemWidth = 88;
};

// A coloured glyph, as fonts of emoji have them.
struct GlyphPicture {
  int width = 0, height = 0;      // in pixels
  double left = 0, top = 0;       // of its place on the line
  double pixel = 0;               // the side of one
  std::string colors, opacities;  // three bytes and one for each, from the top left
};

class FontFace {
 public:
  // A face is opened once and kept. Null for a file that holds neither outlines nor coloured pictures.
  static const FontFace* of(const std::string& file, int index);
  ~FontFace();
  FontFace(const FontFace&) = delete;
  FontFace& operator=(const FontFace&) = delete;

  const std::string& file() const { return file_; }
  int index() const { return index_; }
  const std::string& postScriptName() const { return name_; }
  std::string_view family() const;
  const FaceMetrics& metrics() const { return metrics_; }

  double width(uint32_t glyph) const;
  uint32_t glyphOf(char32_t character) const;           // 0: none
  char32_t characterOf(uint32_t glyph) const;           // 0: none of its own
  uint32_t glyphOfCode(uint8_t code) const;             // in the font's own encoding; for symbols
  uint32_t glyphOfName(const std::string& name) const;  // 0: none
  // Answers the glyph's number in a CID font, by which PDF files call it; else the same number.
  uint32_t cidOf(uint32_t glyph) const;
  std::set<uint32_t> allGlyphs() const;

  enum class Outlines { kTrueType, kCFF, kType1, kPictures };
  Outlines outlines() const { return outlines_; }
  bool isCID() const { return isCID_; }
  std::string ordering() const;                        // of a CID font: "Japan1"
  bool isSymbolic() const;                             // its characters are no letters
  bool hasLayoutTables() const;                        // for scripts that need shaping
  uint32_t protection() const { return protection_; }  // PDSysFontProtection
  // True when PDF files that may be edited can take it along.
  bool isEmbeddable() const { return protection_ == 0 && outlines_ != Outlines::kType1; }

  GlyphPicture picture(uint32_t glyph) const;  // where the outlines are pictures

  // Answers the font's program with these glyphs, which keep their numbers. It has all glyphs when the licence forbids
  // parts.
  std::string subset(const std::set<uint32_t>& glyphs) const;
  // Does the same for simple fonts, which find glyphs by character. Empty when the font cannot be cut so.
  std::string subsetOfCharacters(const std::set<char32_t>& characters) const;
  std::string wholeProgram() const;

 private:
  FontFace(std::string file, int index, FT_FaceRec_* face);
  void readMetrics();
  void pinShape(void* input) const;
  std::string cut(void* input) const;
  hb_face_t* tables() const;

  std::string file_;
  int index_;
  FT_FaceRec_* face_;
  mutable hb_face_t* tables_ = nullptr;
  mutable std::unordered_map<uint32_t, char32_t> characters_;  // by glyph
  std::string name_;
  FaceMetrics metrics_;
  Outlines outlines_ = Outlines::kTrueType;
  bool isCID_ = false;
  uint32_t protection_ = 0;
  bool mayBeCut_ = true;
  double unit_ = 1;  // of the font's design, in thousandths
};

}  // namespace viewer
