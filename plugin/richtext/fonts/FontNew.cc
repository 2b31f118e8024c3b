// The dictionaries of the built-in fonts. Those of installed fonts are made in FontNewFromSysFont.cc.
#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CIDFontNew.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/FontEncodings.h"
#include "plugin/richtext/fonts/FontNewFromSysFont.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

constinit const CLazyAtom Type1_K{"Type1"};

// Makes the font a composite one: Encoding names the character map that turns codes into CIDs, and
// the descendants hold the glyphs.
void describeCIDFont(MoxObj font, HSAtom encoding, MoxObj descendants) {
  PIMoxPutName(font, Subtype_K, Type0_K);
  PIMoxPutName(font, Encoding_K, encoding);
  Mox::putEntry(font, DescendantFonts_K, descendants);
}

// Adds what depends on the kind. Latin fonts share the PDFDocEncoding in the store. Symbol fonts
// get no Encoding, so the codes keep the meaning that the font itself gives them.
void describe(MoxObj font, FontKind kind, HSAtom baseName, MoxObj store) {
  switch (kind) {
    case FontKind::kNone:
      return;
    case FontKind::kLatin:
      PIMoxPutName(font, Subtype_K, Type1_K);
      return Mox::putEntry(font, Encoding_K, EncodingGetOrNew(store, PDFDocEncoding_K));
    case FontKind::kSymbols:
      return PIMoxPutName(font, Subtype_K, Type1_K);
    case FontKind::kJapanese:
      return describeCIDFont(font, KanjiEncoding_K, CIDFontNewJapan1(store, baseName));
    case FontKind::kTraditionalChinese:
      return describeCIDFont(font, CHTEncoding_K, CIDFontNewCNS1(store, baseName));
    case FontKind::kSimplifiedChinese:
      return describeCIDFont(font, CHSEncoding_K, CIDFontNewGB1(store, baseName));
    case FontKind::kKorean:
      return describeCIDFont(font, KOREncoding_K, CIDFontNewKorea1(store, baseName));
  }
}

}  // namespace

MoxObj FontNew(MoxObj store, HSAtom name, bool byPostScriptName, bool noOpenType) {
  const MoxObj fonts = PIMoxDictEnsure(store, Font_K);
  const HSAtom baseName = FontGetBaseName(name);
  // A built-in font has a base name that differs from its name. Without one, or with the same, the
  // name is looked for among the installed fonts, except that the base name of a CID font raises
  // the error for its missing collection.
  if (baseName == kNoAtom || baseName == name) {
    if (isBaseCID(name)) raiseHostError(CollectionOfScript(FontGetScript(name))->missingError);
    return FontNewFromSysFont(store, name, byPostScriptName, noOpenType);
  }

  MoxObj font;
  const bool isMade = guarded([&] {
    font = Mox::newDictionary(Mox::documentOfObject(store), true, 6);
    PIMoxPutName(font, Type_K, Font_K);
    PIMoxPutName(font, Name_K, name);
    PIMoxPutName(font, BaseFont_K, baseName);
    describe(font, FontGetType(name), baseName, store);
    // Put into the store last, so a failure above leaves no unfinished font there, and the caller
    // gets the null object.
    Mox::putEntry(fonts, name, font);
  });
  return isMade ? font : MoxObj();
}
