#include "host/text/DocumentFonts.h"

#include <cmath>
#include <cstdio>

#include "host/api/PDSysFont.h"
#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "host/text/FontDictionaries.h"
#include "host/text/LazyStream.h"

namespace viewer {
namespace {

QPDFObjectHandle newName(const std::string& name) { return QPDFObjectHandle::newName(name); }

// In WinAnsiEncoding; 0 for a character that it lacks.
uint8_t standardCode(char32_t character) {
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
  bool tells(uint32_t glyph, std::u16string_view text) override {
    return text.size() == 1 && standardCode(text[0]) == standardCode(face_.characterOf(glyph));
  }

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
  const char* baseName_;
  QPDFObjectHandle font_;
};

// --- Fonts of this machine --------------------------------------------------------------------------------

std::string hexadecimal(std::u16string_view units) {
  std::string text;
  char digits[8];
  for (const char16_t unit : units) {
    std::snprintf(digits, sizeof digits, "%04X", unsigned(unit));
    text += digits;
  }
  return text;
}

// What the streams of an embedded font are made from. Copies of them in other documents may outlive this one.
struct UsedGlyphs {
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
    return {char(cid >> 8), char(cid)};
  }

  // A glyph stands for the first text that it showed.
  bool tells(uint32_t glyph, std::u16string_view text) override {
    return glyph == 0 ? text.empty() : used_->texts.try_emplace(glyph, text).first->second == text;
  }

  MoxObj object(const std::set<uint32_t>& glyphs) override {
    const size_t before = used_->glyphs.size();
    used_->glyphs.insert(glyphs.begin(), glyphs.end());
    const bool isNew = !font_.isInitialized();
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

std::string UsedGlyphs::characterMap() const {
  constexpr size_t kMostLines = 100;
  std::vector<std::string> lines;
  for (const uint32_t glyph : glyphs)
    if (const auto text = texts.find(glyph); text != texts.end() && !text->second.empty())
      lines.push_back('<' + hexadecimal(std::u16string(1, char16_t(face.cidOf(glyph)))) + "> <" +
                      hexadecimal(text->second) + ">\n");
  std::string map =
      "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n"
      "/CIDSystemInfo << /Registry (Marqel) /Ordering (Text) /Supplement 0 >> def\n"
      "/CMapName /Marqel-Text def\n/CMapType 2 def\n1 begincodespacerange\n<0000> <FFFF>\nendcodespacerange\n";
  for (size_t i = 0; i < lines.size(); i += kMostLines) {
    const size_t end = std::min(i + kMostLines, lines.size());
    map += std::to_string(end - i) + " beginbfchar\n";
    for (size_t line = i; line < end; ++line) map += lines[line];
    map += "endbfchar\n";
  }
  return map + "endcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

}  // namespace

double DocumentFont::width(uint32_t glyph) const { return std::round(face_.width(glyph)); }

DocumentFonts& DocumentFonts::of(MoxDoc document) {
  ObjectStore& store = ObjectStore::of(document);
  if (store.document()) return store.document()->part<DocumentFonts>();
  static std::map<MoxDoc, std::unique_ptr<DocumentFonts>> others;  // of object documents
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
  const auto found = embedded_.find(&face);
  if (found != embedded_.end()) return *found->second;
  const HSAtom name = newName();
  return *(embedded_[&face] = std::make_unique<EmbeddedDocumentFont>(store_, name, face));
}

bool DocumentFonts::isStandardCharacter(char32_t character) { return standardCode(character) != 0; }

}  // namespace viewer
