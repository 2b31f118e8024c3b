/*
 * Gives laid-out text the PDF fonts of one document, as three kinds behind one interface: standard
 * fonts that are merely named, subsets embedded from a face, and Type 3 fonts with blank glyphs
 * over which pictures are drawn. DocumentFonts finds or makes a font, code() gives the bytes for a
 * glyph, and object() brings the dictionary up to date with the glyphs in use. Font programs and
 * character maps are streams that are filled later from shared state, so glyphs can still be added
 * after the dictionary exists.
 */
#include "host/text/DocumentFonts.h"

#include <cmath>
#include <cstdio>

#include "host/api/PDSysFont.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/StreamData.h"
#include "host/text/FontDictionaries.h"
#include "host/text/LazyStream.h"

namespace viewer {
namespace {

QPDFObjectHandle newName(const std::string& name) { return QPDFObjectHandle::newName(name); }

// Answers the code in WinAnsiEncoding; 0 for a character that it lacks.
uint8_t standardCode(char32_t character) {
  // Built once by decoding the bytes from 0x20 to 0xFF and then read backwards: the euro sign
  // U+20AC is found under byte 0x80. Starting at 0x20 leaves 0 free to mean that there is no code.
  static const auto codes = [] {
    std::map<char32_t, uint8_t> map;
    for (int code = 0x20; code < 0x100; ++code) {
      const char byte = char(code);
      if (const std::u16string text = decoded({&byte, 1}, "CP1252"); text.size() == 1 && text[0] != 0xFFFD)
        map[text[0]] = uint8_t(code);
    }
    map.erase(0x7F);
    return map;
  }();
  const auto found = codes.find(character);
  return found == codes.end() ? 0 : found->second;
}

// --- Fonts that every reader has ------------------------------------------------------------------------

class StandardDocumentFont : public DocumentFont {
 public:
  StandardDocumentFont(ObjectStore& store, HSAtom name, const char* baseName, const FontFace& face)
      : DocumentFont(name, face), store_(store), baseName_(baseName) {}

  std::string code(uint32_t glyph) const override { return {char(standardCode(face_.characterOf(glyph)))}; }
  // Records nothing, as readers derive the text from WinAnsiEncoding. One UTF-16 unit can match; a
  // surrogate pair has two and fails.
  bool tells(uint32_t glyph, std::u16string_view text) override {
    return text.size() == 1 && standardCode(text[0]) == standardCode(face_.characterOf(glyph));
  }

  // The glyphs are ignored because nothing of the font is embedded, so one dictionary serves from
  // the first call on.
  MoxObj object(const std::set<uint32_t>&) override {
    if (!font_.isInitialized()) {
      font_ = store_.pdf().makeIndirectObject(
          QPDFObjectHandle::newDictionary({{"/Type", newName("/Font")},
                                           {"/Subtype", newName("/Type1")},
                                           {"/BaseFont", newName(std::string("/") + baseName_)},
                                           {"/Encoding", newName("/WinAnsiEncoding")}}));
      store_.changed(font_);
    }
    return store_.handleOf(font_);
  }

 private:
  ObjectStore& store_;
  // Just the pointer is kept, so the characters must outlive this font.
  const char* baseName_;
  QPDFObjectHandle font_;
};

// --- Fonts of this machine --------------------------------------------------------------------------------

std::string hexadecimal(std::u16string_view units) {
  // Four digits a unit give big-endian UTF-16, as character maps want it: U+1F600 becomes
  // D83DDE00.
  std::string text;
  char digits[8];
  for (const char16_t unit : units) {
    std::snprintf(digits, sizeof digits, "%04X", unsigned(unit));
    text += digits;
  }
  return text;
}

// Writes the map by which readers find the text behind codes of so many bytes.
std::string mapOfCharacters(const std::map<uint32_t, std::u16string>& texts, int bytes) {
  // A bfchar block may hold 100 entries at most, so 250 lines become blocks of 100, 100 and 50.
  constexpr size_t kMostLines = 100;
  const auto digits = [bytes](uint32_t code) {
    // With one byte a code the two leading digits go: 0x41 gives 0041 and then <41>, and the code
    // space ends at <FF> instead of <FFFF>.
    return '<' + hexadecimal(std::u16string(1, char16_t(code))).substr(bytes == 1 ? 2 : 0) + '>';
  };
  std::vector<std::string> lines;
  for (const auto& [code, text] : texts)
    if (!text.empty()) lines.push_back(digits(code) + " <" + hexadecimal(text) + ">\n");
  std::string map =
      "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n"
      "/CIDSystemInfo << /Registry (Marqel) /Ordering (Text) /Supplement 0 >> def\n"
      "/CMapName /Marqel-Text def\n/CMapType 2 def\n1 begincodespacerange\n" +
      digits(0) + ' ' + digits(0xFFFF) + "\nendcodespacerange\n";
  for (size_t i = 0; i < lines.size(); i += kMostLines) {
    const size_t end = std::min(i + kMostLines, lines.size());
    map += std::to_string(end - i) + " beginbfchar\n";
    for (size_t line = i; line < end; ++line) map += lines[line];
    map += "endbfchar\n";
  }
  return map + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

// The streams of an embedded font are made from this. Copies of them in other documents may outlive the font.
struct UsedGlyphs {
  // Held by reference, so the face has to live as long as the streams that share this.
  const FontFace& face;
  std::set<uint32_t> glyphs{0};
  std::map<uint32_t, std::u16string> texts;

  std::string characterMap() const;
};

class EmbeddedDocumentFont : public DocumentFont {
 public:
  EmbeddedDocumentFont(ObjectStore& store, HSAtom name, const FontFace& face)
      : DocumentFont(name, face), store_(store), used_(std::make_shared<UsedGlyphs>(UsedGlyphs{face, {0}, {}})) {}

  std::string code(uint32_t glyph) const override {
    const uint32_t cid = face_.cidOf(glyph);
    // High byte first, as Identity-H reads codes: CID 0x0123 gives the bytes 01 23.
    return {char(cid >> 8), char(cid)};
  }

  // A glyph stands for the first text that it showed.
  bool tells(uint32_t glyph, std::u16string_view text) override {
    // Asking also records: try_emplace keeps an earlier text and stores this one if there is none.
    // A glyph first told as "fi" answers false for "f" later. Glyph 0 stays out of the map and
    // matches nothing but an empty text.
    return glyph == 0 ? text.empty() : used_->texts.try_emplace(glyph, text).first->second == text;
  }

  MoxObj object(const std::set<uint32_t>& glyphs) override {
    // Glyphs are added and not removed, so a larger set proves that there is a new one. Otherwise
    // nothing is marked as changed.
    const size_t before = used_->glyphs.size();
    used_->glyphs.insert(glyphs.begin(), glyphs.end());
    const bool isNew = !font_.isInitialized();
    // Has to come before the calls below, since it creates the streams and the descendant that
    // they use.
    if (isNew) make();
    if (isNew || used_->glyphs.size() > before) {
      program_->changed(store_);
      characters_->changed(store_);
      descendant_.replaceKey("/W", widths());
      store_.changed(descendant_);
    }
    return store_.handleOf(font_);
  }

 private:
  void make() {
    QPDF& pdf = store_.pdf();
    const std::string name = subsetName(face_.postScriptName());
    const bool isTrueType = face_.outlines() == FontFace::Outlines::kTrueType;

    // The function captures used_ and not this, so the stream can be filled after the font object
    // is gone. It makes the subset at that moment, with the glyphs collected by then.
    program_ = LazyStream::make(
        pdf, programDictionary(face_, true), [used = used_] { return used->face.subset(used->glyphs); }, isTrueType);
    QPDFObjectHandle descriptor = newFontDescriptor(face_, name, kFontSymbolic);
    descriptor.replaceKey(programKey(face_), program_->object());

    descendant_ = pdf.makeIndirectObject(QPDFObjectHandle::newDictionary(
        {{"/Type", newName("/Font")},
         {"/Subtype", newName(isTrueType ? "/CIDFontType2" : "/CIDFontType0")},
         {"/BaseFont", newName("/" + name)},
         {"/CIDSystemInfo", QPDFObjectHandle::parse("<< /Registry (Marqel) /Ordering (Identity) /Supplement 0 >>")},
         {"/FontDescriptor", pdf.makeIndirectObject(descriptor)}}));
    if (isTrueType) descendant_.replaceKey("/CIDToGIDMap", newName("/Identity"));

    characters_ = LazyStream::make(pdf, QPDFObjectHandle::newDictionary({{"/Filter", newName("/FlateDecode")}}),
                                   [used = used_] { return used->characterMap(); });
    font_ = pdf.makeIndirectObject(
        QPDFObjectHandle::newDictionary({{"/Type", newName("/Font")},
                                         {"/Subtype", newName("/Type0")},
                                         {"/BaseFont", newName("/" + name)},
                                         {"/Encoding", newName("/Identity-H")},
                                         {"/DescendantFonts", QPDFObjectHandle::newArray(std::vector{descendant_})},
                                         {"/ToUnicode", characters_->object()}}));
    store_.changed(font_);
  }

  // Runs of neighbours: [36 [667 667] 68 [556]]. 1000 is what readers assume.
  QPDFObjectHandle widths() const {
    // Sorted, because a run must hold consecutive codes. With 36, 37 and 68, code 37 equals next
    // and joins the run; 68 differs from 38, so the run is closed and another begins.
    std::map<uint32_t, double> byCode;
    for (const uint32_t glyph : used_->glyphs)
      if (const double width = this->width(glyph); width != 1000) byCode[face_.cidOf(glyph)] = width;
    std::vector<QPDFObjectHandle> list, run;
    uint32_t next = 0;
    for (const auto& [code, width] : byCode) {
      if (code != next && !run.empty()) list.push_back(QPDFObjectHandle::newArray(std::exchange(run, {})));
      if (run.empty()) list.push_back(QPDFObjectHandle::newInteger(code));
      run.push_back(number(width));
      next = code + 1;
    }
    if (!run.empty()) list.push_back(QPDFObjectHandle::newArray(run));
    return QPDFObjectHandle::newArray(list);
  }

  ObjectStore& store_;
  std::shared_ptr<UsedGlyphs> used_;
  QPDFObjectHandle font_, descendant_;
  std::shared_ptr<LazyStream> program_, characters_;
};

// Texts are kept by glyph, but readers look them up by code, hence the change of key. A glyph that
// was told a text but did not reach object() is left out.
std::string UsedGlyphs::characterMap() const {
  std::map<uint32_t, std::u16string> byCode;
  for (const uint32_t glyph : glyphs)
    if (const auto text = texts.find(glyph); text != texts.end()) byCode[face.cidOf(glyph)] = text->second;
  return mapOfCharacters(byCode, 2);
}

// --- Coloured pictures of this machine's fonts --------------------------------------------------------------

class PictureDocumentFont : public DocumentFont {
 public:
  PictureDocumentFont(ObjectStore& store, HSAtom name, const FontFace& face)
      : DocumentFont(name, face), store_(store) {}

  // The text of 255 different glyphs can be found; the others are only seen.
  std::string code(uint32_t glyph) const override {
    // A new glyph gets the next code from 1 to 255, and a known one keeps its own. Once 255 are
    // given out, further glyphs share code 0.
    if (codes_.size() < 255) codes_.try_emplace(glyph, uint8_t(codes_.size() + 1));
    const auto found = codes_.find(glyph);
    return {char(found == codes_.end() ? 0 : found->second)};
  }
  bool tells(uint32_t glyph, std::u16string_view text) override {
    return texts_->try_emplace(uint8_t(code(glyph)[0]), text).first->second == text;
  }

  // Glyphs without a drawing, as wide as the pictures.
  MoxObj object(const std::set<uint32_t>&) override {
    if (!font_.isInitialized()) make();
    // The glyphs passed in are not looked at: code() has numbered them, so it must be called
    // before this. With no new code since the last time, the dictionary still holds.
    if (codes_.size() == toldCodes_) return store_.handleOf(font_);
    toldCodes_ = codes_.size();
    std::map<uint8_t, uint32_t> glyphs;
    // Codes run from 1 without gaps, so /Widths, which begins at /FirstChar 1, and /Differences,
    // which begins at 1 too, stay in step.
    for (const auto& [glyph, code] : codes_) glyphs[code] = glyph;
    QPDFObjectHandle widths = QPDFObjectHandle::newArray(), drawings = QPDFObjectHandle::newDictionary();
    QPDFObjectHandle names = QPDFObjectHandle::newArray({QPDFObjectHandle::newInteger(1)});
    for (const auto& [code, glyph] : glyphs) {
      const std::string name = "/g" + std::to_string(code);
      widths.appendItem(number(width(glyph)));
      names.appendItem(newName(name));
      // The operator d0 sets the advance and paints nothing: "600 0 d0" moves on by 600 units,
      // which the font matrix turns into 0.6 of the font size.
      drawings.replaceKey(
          name, QPDFObjectHandle::newStream(&store_.pdf(), std::to_string(std::lround(width(glyph))) + " 0 d0"));
    }
    font_.replaceKey("/Widths", widths);
    font_.replaceKey("/LastChar", QPDFObjectHandle::newInteger(int64_t(codes_.size())));
    font_.replaceKey("/CharProcs", drawings);
    font_.replaceKey("/Encoding", QPDFObjectHandle::newDictionary({{"/Differences", names}}));
    characters_->changed(store_);
    store_.changed(font_);
    return store_.handleOf(font_);
  }

  PictureOfGlyph picture(uint32_t glyph) override { return drawn(glyph).place; }
  MoxObj image(uint32_t glyph) override { return store_.handleOf(drawn(glyph).image); }

 private:
  struct Drawn {
    PictureOfGlyph place;
    QPDFObjectHandle image;
  };

  void make() {
    characters_ =
        LazyStream::make(store_.pdf(), QPDFObjectHandle::newDictionary({{"/Filter", newName("/FlateDecode")}}),
                         [texts = texts_] { return mapOfCharacters(*texts, 1); });
    font_ = store_.pdf().makeIndirectObject(
        QPDFObjectHandle::parse("<< /Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 0 0] "
                                "/FirstChar 1 /Resources << >> >>"));
    font_.replaceKey("/ToUnicode", characters_->object());
  }

  Drawn& drawn(uint32_t glyph) {
    // A glyph without a picture gets an entry too, with no name and no image, so the face is asked
    // once a glyph. References into a std::map stay valid as it grows.
    const auto [found, isNew] = drawn_.try_emplace(glyph);
    const GlyphPicture picture = isNew ? face_.picture(glyph) : GlyphPicture();
    if (picture.width == 0) return found->second;
    const double width = picture.width * picture.pixel, height = picture.height * picture.pixel;
    // The face gives the top edge, but the bottom is needed: top 900 and height 1000 give -100.
    // The font's name in front keeps glyph 5 of two fonts apart, as T1g5 and T2g5.
    found->second.place = {atom(std::string(atomText(name())) + "g" + std::to_string(glyph)), picture.left,
                           picture.top - height, width, height};
    found->second.image = image(picture, "/DeviceRGB", picture.colors);
    // A PDF image in DeviceRGB has no alpha channel, so the opacities become a grey image of the
    // same size that serves as soft mask.
    found->second.image.getDict().replaceKey("/SMask", image(picture, "/DeviceGray", picture.opacities));
    store_.changed(found->second.image);
    return found->second;
  }

  QPDFObjectHandle image(const GlyphPicture& picture, const char* space, const std::string& samples) {
    const QPDFObjectHandle dictionary =
        QPDFObjectHandle::newDictionary({{"/Type", newName("/XObject")},
                                         {"/Subtype", newName("/Image")},
                                         {"/Width", QPDFObjectHandle::newInteger(picture.width)},
                                         {"/Height", QPDFObjectHandle::newInteger(picture.height)},
                                         {"/BitsPerComponent", QPDFObjectHandle::newInteger(8)},
                                         {"/ColorSpace", newName(space)},
                                         {"/Filter", newName("/FlateDecode")}});
    QPDFObjectHandle stream = QPDFObjectHandle::newStream(&store_.pdf());
    stream.replaceDict(dictionary);
    setStoredData(stream, encodedData(samples, dictionary));
    return stream;
  }

  ObjectStore& store_;
  QPDFObjectHandle font_;
  mutable std::map<uint32_t, uint8_t> codes_;  // by glyph
  size_t toldCodes_ = 0;
  std::map<uint32_t, Drawn> drawn_;
  const std::shared_ptr<std::map<uint32_t, std::u16string>> texts_ =
      std::make_shared<std::map<uint32_t, std::u16string>>();  // by code
  std::shared_ptr<LazyStream> characters_;
};

}  // namespace

// Rounded in one place, so that callers and the widths in the font dictionaries agree: 556.4 is
// 556 for both.
double DocumentFont::width(uint32_t glyph) const { return std::round(face_.width(glyph)); }

DocumentFonts& DocumentFonts::of(MoxDoc document) {
  ObjectStore& store = ObjectStore::of(document);
  if (store.document()) return store.document()->part<DocumentFonts>();
  static std::map<MoxDoc, std::unique_ptr<DocumentFonts>> others;  // of object documents
  // Done at each call, because nothing tells this table when an object document is closed.
  std::erase_if(others, [](const auto& entry) { return !ObjectStore::find(entry.first); });
  std::unique_ptr<DocumentFonts>& fonts = others[document];
  if (!fonts) fonts = std::make_unique<DocumentFonts>(store);
  return *fonts;
}

HSAtom DocumentFonts::newName() { return atom("T" + std::to_string(standard_.size() + embedded_.size())); }

DocumentFont& DocumentFonts::standard(const char* baseName, const FontFace& face) {
  const auto found = standard_.find(std::string_view(baseName));
  if (found != standard_.end()) return *found->second;
  const HSAtom name = newName();
  return *(standard_[baseName] = std::make_unique<StandardDocumentFont>(store_, name, baseName, face));
}

DocumentFont& DocumentFonts::embedded(const FontFace& face) {
  // Found by the address of the face, so a face must stay where it is, and two objects for the
  // same font would be embedded as two fonts.
  const auto found = embedded_.find(&face);
  if (found != embedded_.end()) return *found->second;
  // Taken before the slot is added, as the name counts the entries. After T0 for a standard font
  // this gives T1; one line later it would give T2, and so would the next standard font.
  const HSAtom name = newName();
  std::unique_ptr<DocumentFont>& font = embedded_[&face];
  if (face.outlines() == FontFace::Outlines::kPictures)
    font = std::make_unique<PictureDocumentFont>(store_, name, face);
  else
    font = std::make_unique<EmbeddedDocumentFont>(store_, name, face);
  return *font;
}

bool DocumentFonts::isStandardCharacter(char32_t character) { return standardCode(character) != 0; }

}  // namespace viewer
