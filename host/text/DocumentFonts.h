// The fonts that laid-out text uses in one document. All appearances share them: ten thousand comments in one
// font bring one font into the file.
//
// A font from this machine goes in with the glyphs that were used, and grows with each new one. Its codes
// never change, so that what was written before stays right. What it looks like is worked out when the
// document is saved or drawn.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include "host/pdf/documents/Documents.h"
#include "host/text/FontFaces.h"

namespace viewer {

// A glyph that is a picture of its own. Lengths are in thousandths of the font size, from its place on the line.
struct PictureOfGlyph {
  HSAtom name = 0;  // by which the operators call it; none for a glyph with an outline
  double left = 0, bottom = 0, width = 0, height = 0;
};

class DocumentFont {
 public:
  virtual ~DocumentFont() = default;
  HSAtom name() const { return name_; }

  // Answers the bytes for a glyph. Its width is in thousandths.
  virtual std::string code(uint32_t glyph) const = 0;
  double width(uint32_t glyph) const;
  // True when readers find this text behind the glyph's code.
  virtual bool tells(uint32_t glyph, std::u16string_view text) = 0;

  // Answers the dictionary, with these glyphs and those of before. It is made when first asked for.
  virtual MoxObj object(const std::set<uint32_t>& glyphs) = 0;

  // Readers do not agree on fonts with colours. So emoji are drawn as images, and the font only tells their text.
  virtual PictureOfGlyph picture(uint32_t glyph) { return {}; }
  virtual MoxObj image(uint32_t glyph) { return {}; }

 protected:
  DocumentFont(HSAtom name, const FontFace& face) : face_(face), name_(name) {}
  const FontFace& face_;

 private:
  HSAtom name_;
};

class DocumentFonts {
 public:
  static DocumentFonts& of(MoxDoc document);
  explicit DocumentFonts(Document& document) : DocumentFonts(document.store()) {}
  explicit DocumentFonts(ObjectStore& store) : store_(store) {}

  // Answers "Helvetica-Bold" and the like, which every reader has; the face has the same widths.
  DocumentFont& standard(const char* baseName, const FontFace& face);
  DocumentFont& embedded(const FontFace& face);

  static bool isStandardCharacter(char32_t character);  // one that standard fonts have

 private:
  HSAtom newName();

  ObjectStore& store_;
  std::map<std::string, std::unique_ptr<DocumentFont>, std::less<>> standard_;
  std::map<const FontFace*, std::unique_ptr<DocumentFont>> embedded_;
};

}  // namespace viewer
