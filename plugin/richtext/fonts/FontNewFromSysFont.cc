/*
 * Makes fonts from those installed in the system. PDEMoxObjFromPDSysFont makes a font dictionary
 * in a document, embedded if possible and otherwise not; FontNewFromSysFont finds the font by
 * name, calls it, adds style and shared encoding, and enters the result in the font store. The
 * functions at the end instead answer a host font to write with and enter nothing in the store.
 * Host errors are mostly caught and become a null result, but a missing character collection is
 * raised again by the functions that make dictionaries.
 */
#include "plugin/richtext/fonts/FontNewFromSysFont.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "host/api/PDFEditWrite.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/FontEncodings.h"
#include "plugin/richtext/fonts/FontStyleEntries.h"
#include "plugin/richtext/fonts/ResourceFiles.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constexpr int32_t kMissingSomeCollection = 0x55;  // the number in the host's error

// What the codes of a new font stand for. None: the font decides.
class Encoding {
 public:
  Encoding() = default;
  explicit Encoding(PDEEncoding encoding) : encoding_(encoding) {}
  // An encoding has one owner, as a second would release it twice. There is no move constructor
  // either, so a function can return an Encoding only by constructing it in the return statement.
  Encoding(const Encoding&) = delete;
  Encoding& operator=(Encoding&& other) noexcept {
    // The old encoding goes to the temporary on the right, whose destructor releases it.
    std::swap(encoding_, other.encoding_);
    return *this;
  }
  ~Encoding() {
    if (encoding_) PDFEditWrite::releaseEncoding(encoding_);
  }
  PDEEncoding get() const { return encoding_; }

 private:
  PDEEncoding encoding_ = nullptr;
};

Encoding SysEncodingForOrdering(HSAtom ordering) {
  const CharacterCollection* const collection = CollectionOfOrdering(ordering);
  return Encoding(PDFEditWrite::encodingFromCMap(collection ? HSAtom(collection->characterMap) : kNoAtom));
}

bool hasCollection(const PDSysFontAttributes& font) { return font.ordering != kNoAtom; }

// Fonts of type Type0 do not count, even when they are flagged as nonsymbolic.
bool hasLatinLetters(const PDSysFontAttributes& font) { return font.flags & kFontNonsymbolic && font.type != Type0_K; }

// An OpenType program can go into the file as it is.
bool isPlainOpenType(const PDSysFontAttributes& font) {
  // Relies on the order of the host's package constants: whatever lies between these two, both
  // included, passes.
  return !(font.flags & kFontSymbolic) && kPackageOpenTypeCFF <= font.packageType &&
         font.packageType <= kPackageOpenTypeTrueType;
}

// --- The dictionary -----------------------------------------------------------------------------------

// Makes a font and answers its dictionary; the null object when the host fails.
MoxObj dictionaryFor(MoxDoc document, const auto& makeFont) {
  MoxObj dictionary;
  guarded([&] {
    const ContentFont font(makeFont());
    PDFEditWrite::completeContentFont(font.get(), 0);
    // The host font ends with this lambda, so the caller gets a copy that belongs to its document.
    // If a step raises, the assignment is not reached and the answer stays null.
    dictionary = Mox::copyObject(PDFEditRead::contentFontObject(font.get()), document, true);
  });
  return dictionary;
}

// The encoding of a font with a collection, and the host's flags for it. Tells which collection is missing.
std::optional<uint32_t> encodeCollection(PDSysFont font, HSAtom ordering, Encoding& encoding) {
  std::optional<uint32_t> flags;
  const bool isDone = guarded([&] {
    encoding = SysEncodingForOrdering(ordering);
    flags = uint32_t(PDSysFont::fontCreationFlags(font, encoding.get()));
  });
  // Just the low 16 bits are compared, as the rest of the code does not tell which error it is.
  // Any other failure answers no flags, and the caller then makes the font without them.
  if (isDone || (Core::errorCode() & 0xFFFF) != kMissingSomeCollection) return flags;
  const CharacterCollection* const collection = CollectionOfOrdering(ordering);
  raiseHostError(collection ? collection->missingError : Core::errorCode());
}

// --- Its place in the document --------------------------------------------------------------------------

// "WinCP1251+Symbol" is the font "Symbol" with that encoding.
struct WantedFont {
  HSAtom name;
  HSAtom encoding = kNoAtom;

  // Splits at the first plus, and only after the prefix "WinCP"; a name like "ABCDEF+Symbol" stays
  // whole. The encoding is not checked here: for an unknown one attachEncoding finds nothing and
  // adds nothing.
  explicit WantedFont(HSAtom fullName) : name(fullName) {
    const std::string text = Core::atomText(fullName);
    const std::size_t plus = text.find('+');
    if (!text.starts_with("WinCP") || plus == text.npos) return;
    encoding = Core::atomFromText(text.substr(0, plus).c_str());
    name = Core::atomFromText(text.substr(plus + 1).c_str());
  }
};

// Gives the font the encoding that all fonts of the document share. If that fails, the font is good without it.
void attachEncoding(MoxObj font, MoxObj store, HSAtom name) {
  guarded([&] {
    const MoxObj encoding = EncodingGetOrNew(store, name), toUnicode = ToUnicodeGetOrNew(store, name);
    // PDFDocEncoding has no map, so its fonts normally keep their Flags. With a map the italic bit
    // is cleared and the others stay; Flags that are missing or no integer become 0.
    if (toUnicode) {
      const MoxObj flags = Mox::entryValue(font, Flags_K);
      PIMoxPutInteger(font, Flags_K,
                      Mox::objectType(flags) == kMoxInteger ? Mox::integerValue(flags) & ~int32_t(kFontItalic) : 0);
      Mox::putEntry(font, ToUnicode_K, toUnicode);
    }
    if (encoding) Mox::putEntry(font, Encoding_K, encoding);
  });
}

// Names the public character collection "Identity". What the host writes there does not have the right registry.
void FontSetIdentityCIDSystemInfo(MoxObj type0Font) {
  // Changes the dictionary in place. An error is swallowed, and what was put before it stays.
  guarded([&] {
    const MoxObj descendant = Mox::elementValue(Mox::entryValue(type0Font, DescendantFonts_K), 0);
    const MoxObj collection = Mox::entryValue(descendant, CIDSystemInfo_K);
    const auto put = [&](HSAtom key, std::string_view text) {
      Mox::putEntry(collection, key,
                    Mox::newString(Mox::documentOfObject(collection), false, text.data(), int32_t(text.size())));
    };
    // Without a registry of our own, that of the host remains.
    if (const std::string registry = CIDRegistry(); !registry.empty()) put(Registry_K, registry);
    put(Ordering_K, "Identity");
    PIMoxPutInteger(collection, Supplement_K, 0);
  });
}

}  // namespace

MoxObj PDEMoxObjFromPDSysFont(PDSysFont font, MoxDoc document, bool tryEmbed, bool allowOpenType) {
  const ShowWaitCursor waiting;
  const PDSysFontAttributes attributes = SysFontAttributes(font);
  Encoding encoding;
  // Empty means that the font is to be made without an encoding from here: it has neither a
  // collection nor Latin letters, or the host failed on its collection.
  std::optional<uint32_t> flags;
  if (hasCollection(attributes)) {
    flags = encodeCollection(font, attributes.ordering, encoding);
  } else if (hasLatinLetters(attributes)) {
    encoding = Encoding(PDFEditWrite::encodingFromTable(kNoAtom, PDFEditWrite::pdfDocEncodingGlyphNames()));
    flags = uint32_t(PDSysFont::fontCreationFlags(font, encoding.get()));
  }

  // May be called only when flags has a value, since it reads it without a test.
  const auto encodedFont = [&](uint32_t more) {
    return PDFEditWrite::newContentFontEncoded(font, encoding.get(), kNoAtom, *flags | more);
  };
  if (tryEmbed && !hasCollection(attributes) && LegalToEmbedThisSysFont(font)) {
    // Replaces the flags found above. They stay replaced when embedding fails, so the attempt
    // without embedding then goes through encodedFont as well.
    flags = allowOpenType && isPlainOpenType(attributes) ? uint32_t(kAllowOpenTypeFont) : 0;
    const MoxObj dictionary = dictionaryFor(document, [&] { return encodedFont(kOrdinaryFont | kEmbedFont); });
    if (dictionary) return dictionary;
  }
  return dictionaryFor(document, [&] {
    constexpr uint32_t kNotEmbedded = kOrdinaryFont | kDoNotEmbedFont;
    return flags ? encodedFont(kNotEmbedded) : PDFEditWrite::newContentFont(font, kNotEmbedded);
  });
}

MoxObj FontNewFromSysFont(MoxObj store, HSAtom name, bool byPostScriptName, bool noOpenType) {
  if (name == kNoAtom) return MoxObj();
  MoxObj result;
  const bool isMade = guarded([&] {
    const WantedFont wanted(name);
    const PDSysFont found = SysFontByName(wanted.name, byPostScriptName);
    // Leaving here counts as success for guarded, but result is still null, so the caller gets the
    // null object without an error.
    if (!found) return;
    const MoxObj font = PDEMoxObjFromPDSysFont(found, Mox::documentOfObject(store), true, !noOpenType);
    if (!font) return;
    PDSysFont::notifyFontUse(PDModel::fontFromObject(font));
    // The full name, with its encoding prefix, is used here and as the key in the store, so that
    // "WinCP1251+Symbol" and "Symbol" are separate fonts.
    PIMoxPutName(font, Name_K, name);
    OSFontProperties style;
    PDSysFont::fontProperties(found, &style);
    FontDescriptorSetStyle(font, style);
    // The codes of Latin letters were made for PDFDocEncoding, whatever encoding the name asks for.
    const HSAtom encoding = hasLatinLetters(SysFontAttributes(found)) ? HSAtom(PDFDocEncoding_K) : wanted.encoding;
    if (encoding != kNoAtom) attachEncoding(font, store, encoding);
    Mox::putEntry(PIMoxDictEnsure(store, Font_K), name, font);
    result = font;
  });
  // guarded has caught the error that encodeCollection raised. It is raised again so that the
  // caller learns which collection is missing; other failures just give the null object.
  if (!isMade && IsMissingCollection(Core::errorCode())) raiseHostError(Core::errorCode());
  return isMade ? result : MoxObj();
}

// --- Fonts to write with ------------------------------------------------------------------------------------

ContentFont FontNewFromSysFontAndEncoding(PDSysFont font, bool identity, bool embed, bool allowOpenType) {
  ContentFont result;
  const bool isMade = guarded([&] {
    const PDSysFontAttributes attributes = SysFontAttributes(font);
    const bool isProtected = attributes.protection != 0;
    if (identity) {
      // Raised inside guarded, so the caller sees an empty font and not the error.
      if (isProtected) raiseHostError(kErrorBadState);
      // With this map the two-byte codes in the text are the CIDs themselves.
      const Encoding encoding(PDFEditWrite::encodingFromCMap(Core::atomFromText("Identity-H")));
      const int32_t flags = PDSysFont::fontCreationFlags(font, encoding.get());
      // The host answers -1 when it has no flags for this pair; as a uint32_t that would set every
      // bit.
      if (flags == -1) return;
      const uint32_t more = embed ? kSubsetLater | kWithToUnicode : kOrdinaryFont;
      result = ContentFont(PDFEditWrite::newContentFontEncoded(font, encoding.get(), kNoAtom, uint32_t(flags) | more));
      // A font to be embedded is not completed here, since its subset depends on text still to be
      // written.
      if (!embed) PDFEditWrite::completeContentFont(result.get(), 0);
      return FontSetIdentityCIDSystemInfo(PDFEditRead::contentFontObject(result.get()));
    }
    if (hasCollection(attributes)) {
      // In this branch embed and allowOpenType have no effect.
      const Encoding encoding = SysEncodingForOrdering(attributes.ordering);
      const uint32_t flags = uint32_t(PDSysFont::fontCreationFlags(font, encoding.get())) | kOrdinaryFont;
      result = ContentFont(PDFEditWrite::newContentFontEncoded(font, encoding.get(), kNoAtom, flags));
    } else {
      const uint32_t openType = allowOpenType && isPlainOpenType(attributes) ? uint32_t(kAllowOpenTypeFont) : 0;
      const uint32_t flags = embed && !isProtected ? kEmbedFont | openType : uint32_t(kDoNotEmbedFont);
      result = ContentFont(PDFEditWrite::newContentFont(font, flags | kOrdinaryFont));
    }
    PDFEditWrite::completeContentFont(result.get(), 0);
  });
  // The font may exist although completing it failed; then it is dropped and an empty one
  // answered. The move is needed because a conditional expression would otherwise copy.
  return isMade ? std::move(result) : ContentFont();
}

// Looks up the font only when its base name equals its name, and answers an empty font otherwise.
// The result is embedded with its subset left open, so it still has to be completed after writing.
ContentFont FontNew_Identity(HSAtom name, bool byPostScriptName) {
  const bool isBuiltIn = FontGetBaseName(name) != name;
  const PDSysFont font = isBuiltIn ? PDSysFont() : SysFontByName(name, byPostScriptName);
  return font ? FontNewFromSysFontAndEncoding(font, true, true, false) : ContentFont();
}
