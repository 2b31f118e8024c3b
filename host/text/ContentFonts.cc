// Content fonts: fonts of this machine in the form that documents have them, and fonts of documents looked at in
// the same way. Callers copy the dictionary into their document.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <memory>
#include <unordered_map>

#include "host/api/HSExtra.h"
#include "host/api/PDFEditRead.h"
#include "host/api/PDFEditWrite.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectDocuments.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/text/FontDictionaries.h"
#include "host/text/FontEncodings.h"
#include "host/text/LazyStream.h"
#include "host/text/SystemFonts.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

// Raised when fileOfCharacterMap finds no file for a character map.
constexpr int32_t kNoCollectionFiles = 0x40030055;

// Takes the name without its slash, which QPDF wants in front.
QPDFObjectHandle newName(const std::string& name) { return QPDFObjectHandle::newName("/" + name); }

// Comes in two kinds. One made from a font of this machine has `font` set, and its dictionary is
// written on first request. One of a document has no `font`, but its dictionary from the start.
struct ContentFont {
  const SystemFont* font = nullptr;  // null for a font of a document
  // A map that is not empty makes a composite font; otherwise the 256 glyph names count, and only
  // if hasEncoding is set.
  PDEEncodingRec encoding = {};
  bool hasEncoding = false;
  bool isEmbedded = false;
  MoxObj dictionary = {};
  int32_t references = 1;
};

// --- Handles --------------------------------------------------------------------------------------------

class ContentFonts {
 public:
  // The number goes up with each font, so a stale handle does not meet a newer font but is noticed
  // in of().
  static PDEFont add(ContentFont font) {
    const PDEFont handle{++last_, 1};
    fonts_.emplace(handle, std::move(font));
    return handle;
  }
  // The reference stays good while other fonts are added, since an unordered_map does not move its
  // elements, but not beyond the release of this font.
  static ContentFont& of(PDEFont handle) {
    const auto found = fonts_.find(handle);
    if (found == fonts_.end()) raise(kErrorBadParameter, "this content font was released");
    return found->second;
  }
  // An unknown handle is passed over here, whereas of() raises.
  static void release(PDEFont handle) {
    const auto found = fonts_.find(handle);
    if (found != fonts_.end() && --found->second.references == 0) fonts_.erase(found);
  }

 private:
  static inline std::unordered_map<PDEFont, ContentFont> fonts_;
  static inline uint32_t last_ = 0;
};

// --- Dictionaries of fonts of this machine ------------------------------------------------------------------

class FontWriter {
 public:
  // Needs a font of this machine that has a face; newFont has checked both.
  explicit FontWriter(const ContentFont& font)
      : font_(font), face_(*font.font->face()), store_(ObjectStore::of(ownDocument())), pdf_(store_.pdf()) {}

  MoxObj write() {
    // The object is made indirect so that it has a handle of its own and can be referred to.
    QPDFObjectHandle dictionary = pdf_.makeIndirectObject(font_.encoding.map.empty() ? simpleFont() : compositeFont());
    return store_.handleOf(dictionary);
  }

 private:
  // The document in which font objects are made. It is never closed, since callers copy what they get.
  static MoxDoc ownDocument() {
    static const MoxDoc document = newObjectDocument();
    return document;
  }

  uint32_t flags() const {
    const SystemFont& font = *font_.font;
    // Just one of symbolic and nonsymbolic is set; either the record or the face is enough for
    // symbolic.
    return (font.isSymbolic || face_.isSymbolic() ? kFontSymbolic : kFontNonsymbolic) |
           (font.isFixedPitch ? kFontFixedPitch : 0u) | (font.isItalic ? kFontItalic : 0u);
  }

  // --- One byte a character ---

  // 0 for a font in its own encoding.
  char32_t characterOf(int code) const {
    return font_.hasEncoding ? characterOfName(font_.encoding.names[size_t(code)]) : 0;
  }
  // With an encoding the way goes from code to glyph name to character to glyph. Without one the
  // face looks up the code itself.
  uint32_t glyphOf(int code) const {
    return font_.hasEncoding ? face_.glyphOf(characterOf(code)) : face_.glyphOfCode(uint8_t(code));
  }

  // The name is computed once, because /BaseFont and the descriptor must agree, and the name of an
  // embedded font comes from subsetName.
  QPDFObjectHandle simpleFont() {
    const std::string name = font_.isEmbedded ? subsetName(font_.font->name) : font_.font->name;
    const bool isTrueType = face_.outlines() == FontFace::Outlines::kTrueType;
    // Leading codes without a glyph are left out of /Widths. If code 32 is the first with one, 224
    // widths follow. Stopping at 255 leaves at least one entry.
    int first = 0;
    while (first < 255 && !glyphOf(first)) ++first;
    std::vector<QPDFObjectHandle> widths;
    std::set<char32_t> characters;
    for (int code = first; code < 256; ++code) {
      const uint32_t glyph = glyphOf(code);
      // Codes without a glyph get a 0 and are not skipped, since a reader finds a width at code
      // minus /FirstChar.
      widths.push_back(number(glyph ? face_.width(glyph) : 0));
      // Gathers what a subset has to contain. In the font's own encoding characterOf gives 0, the
      // set stays empty, and descriptor embeds the whole program.
      if (const char32_t character = characterOf(code); character && glyph) characters.insert(character);
    }
    QPDFObjectHandle font = QPDFObjectHandle::newDictionary({{"/Type", newName("Font")},
                                                             {"/Subtype", newName(isTrueType ? "TrueType" : "Type1")},
                                                             {"/BaseFont", newName(name)},
                                                             {"/FirstChar", QPDFObjectHandle::newInteger(first)},
                                                             {"/LastChar", QPDFObjectHandle::newInteger(255)},
                                                             {"/Widths", QPDFObjectHandle::newArray(widths)},
                                                             {"/FontDescriptor", descriptor(name, characters)}});
    // Without /Encoding, the codes keep the meaning that the font itself gives them.
    if (font_.hasEncoding) font.replaceKey("/Encoding", differences());
    return font;
  }

  // Lists only what differs from WinAnsiEncoding, which is compared through code page 1252.
  QPDFObjectHandle differences() const {
    std::vector<QPDFObjectHandle> list;
    int next = -1;
    for (int code = 0; code < 256; ++code) {
      const std::string& name = font_.encoding.names[size_t(code)];
      const char byte = char(code);
      const std::u16string usual = decoded({&byte, 1}, "CP1252");
      // Codes below 0x20 are listed whenever they have a name, as WinAnsiEncoding defines no
      // glyphs there.
      if (name.empty() || (code >= 0x20 && usual.front() == characterOfName(name))) continue;
      // A number opens a run and the names after it take the following codes: differences at 128,
      // 129 and 140 give 128, two names, 140, one name.
      if (code != next) list.push_back(QPDFObjectHandle::newInteger(code));
      list.push_back(newName(name));
      next = code + 1;
    }
    return QPDFObjectHandle::newDictionary({{"/Type", newName("Encoding")},
                                            {"/BaseEncoding", newName("WinAnsiEncoding")},
                                            {"/Differences", QPDFObjectHandle::newArray(list)}});
  }

  QPDFObjectHandle descriptor(const std::string& name, const std::set<char32_t>& characters) {
    QPDFObjectHandle descriptor = newFontDescriptor(face_, name, flags());
    // A Type 1 file must first be taken out of its segments, so it does not go through embed.
    if (font_.isEmbedded && face_.outlines() == FontFace::Outlines::kType1) {
      embedType1(descriptor);
    } else if (font_.isEmbedded) {
      // The stream may ask for the program after this writer is gone, so the function holds the
      // face's address and a copy of the characters, not `this`.
      const FontFace* const face = &face_;
      embed(descriptor, programDictionary(face_, false), [face, characters] {
        // Falls back on the whole program when there are no characters to choose by or no subset
        // comes out.
        const std::string part = characters.empty() ? "" : face->subsetOfCharacters(characters);
        return part.empty() ? face->wholeProgram() : part;
      });
    }
    return pdf_.makeIndirectObject(descriptor);
  }

  // The file has segments of text, of bytes and again of text, each behind 0x80, its kind and its length.
  // Documents have them one after the other.
  void embedType1(QPDFObjectHandle descriptor) {
    constexpr uint8_t kMark = 0x80, kLastKind = 2;
    const std::string file = face_.wholeProgram();
    std::string program;
    // The clear text, the encrypted portion and the closing text, which become /Length1, /Length2
    // and /Length3.
    std::array<int64_t, 3> lengths{};
    size_t part = 0;
    // Six bytes stand in front of each segment: mark, kind and four of length. Kind 3, the end of
    // the file, stops the loop.
    for (size_t at = 0; at + 6 < file.size() && uint8_t(file[at]) == kMark && file[at + 1] <= kLastKind;) {
      size_t length = 0;
      // The lowest byte comes first: 0x10, 0x02, 0, 0 is 16 + 512 = 528.
      for (size_t i = 0; i < 4; ++i) length |= size_t(uint8_t(file[at + 2 + i])) << (8 * i);
      const bool isText = file[at + 1] == 1;
      // Moves on when the kind changes, so neighbouring segments of one kind are added up: kinds
      // 1, 1, 2, 2, 1 go to parts 0, 0, 1, 1, 2.
      if (isText == (part == 1)) ++part;
      // Bytes after the closing text would be a fourth part, for which there is no length.
      if (part >= lengths.size()) break;
      program += file.substr(at + 6, length);
      lengths[part] += int64_t(length);
      at += 6 + length;
    }
    // Also reached when the file does not begin with a mark, as one without segments.
    if (program.empty()) raise(kErrorGeneric, ("The font " + font_.font->name + " cannot be embedded.").c_str());
    QPDFObjectHandle dictionary = programDictionary(face_, false);
    for (size_t i = 0; i < lengths.size(); ++i)
      dictionary.replaceKey("/Length" + std::to_string(i + 1), QPDFObjectHandle::newInteger(lengths[i]));
    // The joined program is captured by value, since the stream can outlast this call.
    descriptor.replaceKey(programKey(face_),
                          LazyStream::make(pdf_, dictionary, [program] { return program; })->object());
  }

  void embed(QPDFObjectHandle descriptor, QPDFObjectHandle dictionary, std::function<std::string()> program) {
    const bool tellsLength = face_.outlines() == FontFace::Outlines::kTrueType;
    descriptor.replaceKey(programKey(face_),
                          LazyStream::make(pdf_, dictionary, std::move(program), tellsLength)->object());
  }

  // --- Two bytes a character ---

  QPDFObjectHandle compositeFont() {
    // A Type0 dictionary only names the encoding and its single descendant; widths, descriptor and
    // program belong to the descendant.
    const bool isTrueType = face_.outlines() == FontFace::Outlines::kTrueType;
    // With Identity-H the two bytes of a code are the glyph's number. Other maps lead to the
    // numbers of a character collection, so the widths and the system info differ.
    const bool hasGlyphCodes = font_.encoding.map == "Identity-H";
    const std::string name = font_.isEmbedded ? subsetName(font_.font->name) : font_.font->name;
    QPDFObjectHandle descriptor = newFontDescriptor(face_, name, flags());
    if (font_.isEmbedded) {
      const FontFace* const face = &face_;
      // All glyphs go in, as it is not known here which ones the callers' texts will use.
      embed(descriptor, programDictionary(face_, true), [face] { return face->subset(face->allGlyphs()); });
    }
    QPDFObjectHandle descendant =
        QPDFObjectHandle::newDictionary({{"/Type", newName("Font")},
                                         {"/Subtype", newName(isTrueType ? "CIDFontType2" : "CIDFontType0")},
                                         {"/BaseFont", newName(name)},
                                         {"/CIDSystemInfo", systemInfo(hasGlyphCodes)},
                                         {"/FontDescriptor", pdf_.makeIndirectObject(descriptor)},
                                         {"/W", hasGlyphCodes ? widthsOfGlyphs() : widthsOfLetters()}});
    // Tells readers that the character numbers are the glyph numbers of the embedded TrueType
    // program.
    if (isTrueType && font_.isEmbedded) descendant.replaceKey("/CIDToGIDMap", newName("Identity"));
    return QPDFObjectHandle::newDictionary(
        {{"/Type", newName("Font")},
         {"/Subtype", newName("Type0")},
         {"/BaseFont", newName(name)},
         {"/Encoding", newName(font_.encoding.map)},
         {"/DescendantFonts", QPDFObjectHandle::newArray(std::vector{pdf_.makeIndirectObject(descendant)})}});
  }

  // Glyph codes belong to no public collection and get names of their own; otherwise registry and
  // ordering have to fit the character map.
  QPDFObjectHandle systemInfo(bool hasGlyphCodes) const {
    const PDSysFontAttributes attributes = attributesOf(*font_.font);
    const std::string registry = hasGlyphCodes ? "Marqel" : registryOfCharacterMap(font_.encoding.map);
    const std::string ordering = hasGlyphCodes ? "Identity" : atomText(attributes.ordering);
    return QPDFObjectHandle::newDictionary({{"/Registry", QPDFObjectHandle::newString(registry)},
                                            {"/Ordering", QPDFObjectHandle::newString(ordering)},
                                            {"/Supplement", QPDFObjectHandle::newInteger(0)}});
  }

  // All collections begin with the letters of ASCII; ideographs are as wide as they are high.
  QPDFObjectHandle widthsOfLetters() const {
    // The blank is number 1 and the tilde number 95. Numbers without an entry have the PDF default
    // width of 1000, a full em.
    std::vector<QPDFObjectHandle> widths;
    for (char32_t character = ' '; character <= '~'; ++character)
      widths.push_back(number(face_.width(face_.glyphOf(character))));
    return QPDFObjectHandle::newArray({QPDFObjectHandle::newInteger(1), QPDFObjectHandle::newArray(widths)});
  }

  QPDFObjectHandle widthsOfGlyphs() const {
    std::vector<QPDFObjectHandle> widths;
    // A width belongs to the glyph whose number is its place in the list, so allGlyphs must count
    // from 0 without gaps.
    for (const uint32_t glyph : face_.allGlyphs()) widths.push_back(number(face_.width(glyph)));
    return QPDFObjectHandle::newArray({QPDFObjectHandle::newInteger(0), QPDFObjectHandle::newArray(widths)});
  }

  // Only references are held: the ContentFont must outlive the writer, which dictionaryOf uses as
  // a temporary.
  const ContentFont& font_;
  const FontFace& face_;
  ObjectStore& store_;
  QPDF& pdf_;
};

// Checks and notes the request; the dictionary is written later by dictionaryOf. Whatever cannot
// be met raises here, before a handle exists.
PDEFont newFont(PDSysFont handle, PDEEncoding encoding, HSAtom, uint32_t flags) {
  if (!handle || !handle.record()->face()) raise(kErrorBadParameter, "there is no such font");
  ContentFont font{.font = handle.record()};
  // Either embedding flag is enough, but kDoNotEmbedFont overrules both.
  font.isEmbedded = flags & (kEmbedFont | kSubsetLater) && !(flags & kDoNotEmbedFont);
  if (font.isEmbedded && font.font->face()->protection() != 0)
    raise(kErrorBadState, ("The licence of " + font.font->name + " forbids to embed it.").c_str());
  if (encoding) {
    // The encoding is copied, so the caller may release its own right after this call.
    font.encoding = *encoding;
    font.hasEncoding = true;
  }
  const std::string& map = font.encoding.map;
  // Identity-H needs no file, as its codes are glyph numbers already.
  if (!map.empty() && map != "Identity-H" && fileOfCharacterMap(map).empty()) raise(kNoCollectionFiles);
  return ContentFonts::add(std::move(font));
}

MoxObj dictionaryOf(PDEFont handle) {
  ContentFont& font = ContentFonts::of(handle);
  // Written once and kept, so that later calls answer the same object. A font of a document has
  // its dictionary already and does not reach FontWriter, which would need a system font.
  if (!font.dictionary) font.dictionary = FontWriter(font).write();
  return font.dictionary;
}

// Tells which codes the font can have; raises when the files for them are missing.
int32_t creationFlags(PDSysFont handle, PDEEncoding encoding) {
  if (!handle || !handle.record()->face()) raise(kErrorBadParameter, "there is no such font");
  // Without a character map, codes are single bytes, which is open to either kind of outlines.
  if (!encoding || encoding->map.empty()) return kOrdinaryFont;
  // Composite fonts are not offered for Type 1 outlines; this is answered with -1 and not raised.
  if (handle.record()->face()->outlines() == FontFace::Outlines::kType1) return -1;
  if (encoding->map != "Identity-H" && fileOfCharacterMap(encoding->map).empty()) raise(kNoCollectionFiles);
  return kOrdinaryFont;
}

PDEEncoding encodingFromMap(HSAtom name) {
  const std::string map = name == kNoAtom ? "" : atomText(name);
  if (map != "Identity-H" && fileOfCharacterMap(map).empty()) raise(kNoCollectionFiles);
  // Belongs to the caller until releaseEncoding deletes it.
  return new PDEEncodingRec{map, {}};
}

// The table must have 256 entries. A null entry leaves its code without a name, and a null table
// leaves all of them so.
PDEEncoding encodingFromTable(HSAtom, const char* const* names) {
  // Held by a unique_ptr while the names are copied, since copying strings can throw.
  auto encoding = std::make_unique<PDEEncodingRec>();
  for (size_t code = 0; names && code < 256; ++code)
    if (names[code]) encoding->names[code] = names[code];
  return encoding.release();
}

// --- Fonts of documents ---------------------------------------------------------------------------------------

QPDFObjectHandle dictionaryIn(QPDFObjectHandle container, const char* key) {
  // A missing or wrong entry becomes an empty dictionary, so that lookups can be chained without
  // checks.
  QPDFObjectHandle value = container.getKey(key);
  return value.isDictionary() ? value : QPDFObjectHandle::newDictionary();
}

// Answers the descendant of a composite font, which has most of its entries; any other font has them itself.
QPDFObjectHandle innerFont(QPDFObjectHandle font) {
  QPDFObjectHandle descendants = font.getKey("/DescendantFonts");
  const bool hasOne = descendants.isArray() && descendants.getArrayNItems() > 0;
  // A descendant that is missing or no dictionary falls back on the font itself.
  return hasOne && descendants.getArrayItem(0).isDictionary() ? descendants.getArrayItem(0) : font;
}

QPDFObjectHandle descriptorOf(QPDFObjectHandle font) { return dictionaryIn(innerFont(font), "/FontDescriptor"); }

// Takes strings and names alike, since /Ordering and /FontFamily are strings in PDF and /BaseFont
// is a name. Any other value gives an empty text.
std::string nameOf(QPDFObjectHandle dictionary, const char* key) {
  QPDFObjectHandle name = dictionary.getKey(key);
  if (name.isString()) return toUTF8(fromPDText(name.getStringValue()).units());
  return name.isName() ? name.getName().substr(1) : "";
}

std::string orderingOf(QPDFObjectHandle font) {
  return nameOf(dictionaryIn(innerFont(font), "/CIDSystemInfo"), "/Ordering");
}

// Takes off the mark of a subset: "ABCDEF+Garamond" becomes "Garamond". More than seven characters
// are required, so that a name is left.
std::string withoutMark(const std::string& name) { return name.size() > 7 && name[6] == '+' ? name.substr(7) : name; }

const SystemFont* systemFontOf(PDEFont handle) {
  const ContentFont& font = ContentFonts::of(handle);
  // For a font of a document this is a search by name and may find nothing; callers must expect
  // null.
  return font.font ? font.font : systemFontOfName(nameOf(objectOf(font.dictionary), "/BaseFont"));
}

bool isEmbedded(PDEFont handle) {
  const ContentFont& font = ContentFonts::of(handle);
  // The flag is set only for fonts of this machine; for those of documents the descriptor is
  // asked.
  if (font.font) return font.isEmbedded;
  QPDFObjectHandle descriptor = descriptorOf(objectOf(font.dictionary));
  // PDF has one key for each form of program, and any of them means that it is embedded.
  return descriptor.hasKey("/FontFile") || descriptor.hasKey("/FontFile2") || descriptor.hasKey("/FontFile3");
}

void tellAttributes(PDEFont handle, PDSysFontAttributes* result, int32_t size) {
  const ContentFont& font = ContentFonts::of(handle);
  const SystemFont* const known = systemFontOf(handle);
  // Begins with what a font of this machine tells; for a font of a document its own entries are
  // then laid over that.
  PDSysFontAttributes attributes = known && known->face() ? attributesOf(*known) : PDSysFontAttributes();
  if (!font.font) {
    QPDFObjectHandle dictionary = objectOf(font.dictionary);
    attributes.name = attributes.psName = atomOfStranger(withoutMark(nameOf(dictionary, "/BaseFont")));
    attributes.type = atomOfStranger(nameOf(dictionary, "/Subtype"));
    const std::string ordering = orderingOf(dictionary);
    attributes.ordering = ordering.empty() ? kNoAtom : atomOfStranger(ordering);
    if (QPDFObjectHandle flags = descriptorOf(dictionary).getKey("/Flags"); flags.isInteger())
      attributes.flags = uint32_t(flags.getIntValue());
  }
  // Writes no more than the size that the caller names, so a shorter record is not overrun. A
  // negative size writes nothing.
  std::memcpy(static_cast<void*>(result), &attributes, std::min(size_t(std::max(size, 0)), sizeof attributes));
}

// An ordering that is not listed, or none, counts as Roman.
int32_t scriptOfCollection(const std::string& ordering) {
  return ordering == "GB1"      ? kScriptSimplifiedChinese
         : ordering == "CNS1"   ? kScriptTraditionalChinese
         : ordering == "Japan1" ? kScriptJapanese
         : ordering == "Korea1" ? kScriptKorean
                                : kScriptRoman;
}

// The properties in the document go first; then those that the font's name and its file here tell.
void tellProperties(PDEFont handle, OSFontProperties* properties, int32_t) {
  const ContentFont& font = ContentFonts::of(handle);
  const SystemFont* const known = systemFontOf(handle);
  *properties = known ? propertiesOf(*known) : OSFontProperties();
  // A font of this machine has no dictionary entries to go by.
  if (font.font) return;
  QPDFObjectHandle dictionary = objectOf(font.dictionary), descriptor = descriptorOf(dictionary);
  const std::string name = withoutMark(nameOf(dictionary, "/BaseFont"));
  const auto says = [&name](const char* word) { return name.find(word) != name.npos; };
  // Guesses from the name when no font here matches: "Garamond-BoldItalic" gives weight 700,
  // italic and the family "Garamond".
  if (!known) {
    properties->weight = says("Bold") || says("Black") ? 700 : 400;
    properties->italic = says("Italic") || says("Oblique");
    properties->script = scriptOfCollection(orderingOf(dictionary));
    properties->stretch = atom("Normal");
    // Without a hyphen or comma the whole name is the family.
    properties->family = atomOfStranger(name.substr(0, name.find_first_of("-,")));
  }
  // Overrides the guess or the local font. Values outside the range are drawn in, such as 950 to
  // 900.
  if (QPDFObjectHandle weight = descriptor.getKey("/FontWeight"); weight.isNumber())
    properties->weight = int32_t(std::clamp(numberOf(weight), 100.0, 900.0));
  if (const std::string stretch = nameOf(descriptor, "/FontStretch"); !stretch.empty())
    properties->stretch = atomOfStranger(stretch);
  if (const std::string family = nameOf(descriptor, "/FontFamily"); !family.empty())
    properties->family = atomOfStranger(family);
}

PDEFont fontFromObject(MoxObj dictionary) {
  if (!PDModel::fontFromObject(dictionary)) raise(kErrorBadParameter, "this is no font");
  // Keeps the document's own object, which dictionaryOf then hands back unchanged.
  return ContentFonts::add({.dictionary = dictionary});
}

}  // namespace

void provideContentFonts() {
  HostTable& write = *gPDFEditWriteHFT;
  // No encoding is passed, so the font keeps its own codes.
  write.provide<PDFEditWrite::newContentFont,
                [](PDSysFont font, uint32_t flags) { return newFont(font, nullptr, kNoAtom, flags); }>();
  write.provide<PDFEditWrite::newContentFontEncoded, &newFont>();
  // Has the dictionary written now and not at the first request for it.
  write.provide<PDFEditWrite::completeContentFont, [](PDEFont font, int32_t) { dictionaryOf(font); }>();
  write.provide<PDFEditWrite::encodingFromCMap, &encodingFromMap>();
  write.provide<PDFEditWrite::encodingFromTable, &encodingFromTable>();
  // The counterpart of the two functions above, which make encodings with new.
  write.provide<PDFEditWrite::releaseEncoding, [](PDEEncoding encoding) { delete encoding; }>();
  write.provide<PDFEditWrite::pdfDocEncodingGlyphNames,
                []() -> const char* const* { return pdfDocGlyphNames().data(); }>();

  HostTable& read = *gPDFEditReadHFT;
  read.provide<PDFEditRead::contentFontFromObject, &fontFromObject>();
  read.provide<PDFEditRead::contentFontObject, &dictionaryOf>();
  read.provide<PDFEditRead::contentFontAttributes, &tellAttributes>();
  read.provide<PDFEditRead::contentFontProperties, &tellProperties>();
  read.provide<PDFEditRead::isContentFontEmbedded, &isEmbedded>();
  read.provide<PDFEditRead::releaseContentFont, &ContentFonts::release>();

  HostTable& fonts = *gPDSysFontHFT;
  // The answer is a null handle when no font of this machine matches.
  fonts.provide<PDSysFont::fontForContentFont, [](PDEFont font, int32_t) { return PDSysFont(systemFontOf(font)); }>();
  fonts.provide<PDSysFont::fontCreationFlags, &creationFlags>();
}

}  // namespace viewer
