#include "plugin/richtext/fonts/BaseFontFaces.h"

#include <algorithm>

#include "plugin/core/CLazyAtom.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

constinit const CLazyAtom Times_K("Times"), HeiseiKakuGo_K("Heisei Kaku Go"), HeiseiMin_K("Heisei Min"),
    MHeiFamily_K("M Hei"), MSungFamily_K("M Sung"), STSongFamily_K("ST Song"), HYSMyeongJoFamily_K("HYS Myeong Jo"),
    HYGoThicFamily_K("HY Go Thic"), fantasy_K("fantasy"), serif_K("serif"), cursive_K("cursive");

// The atoms are held by reference, so the table can be initialized at compile time; they become an
// HSAtom when they are compared or returned.
struct BaseFontFace {
  const CLazyAtom &shortName, &family;
  bool isBold = false, isItalic = false;
};
constinit const BaseFontFace kFaces[] = {
    {Cour_K, Courier_K},
    {CoBl_K, Courier_K, true},
    {CoOb_K, Courier_K, false, true},
    {CoBO_K, Courier_K, true, true},
    {Helv_K, Helvetica_K},
    {HeBl_K, Helvetica_K, true},
    {HeOb_K, Helvetica_K, false, true},
    {HeBO_K, Helvetica_K, true, true},
    {TiRo_K, Times_K},
    {TiBo_K, Times_K, true},
    {TiIt_K, Times_K, false, true},
    {TiBI_K, Times_K, true, true},
    {Symb_K, Symbol_K},
    {ZaDb_K, ZapfDingbats_K},
    {KaGo_K, HeiseiKakuGo_K},
    {KaMi_K, HeiseiMin_K},
    {MHei_K, MHeiFamily_K},
    {MSun_K, MSungFamily_K},
    {STSo_K, STSongFamily_K},
    {HySm_K, HYSMyeongJoFamily_K},
    {HyGo_K, HYGoThicFamily_K},
};

const BaseFontFace* faceOf(HSAtom shortName) {
  const auto* const found =
      std::ranges::find_if(kFaces, [shortName](const BaseFontFace& face) { return face.shortName == shortName; });
  return found == std::end(kFaces) ? nullptr : found;
}

// Symbol has one face, so bold and italic are ignored for it. A family that is not listed here
// ends up as Helvetica. The three bases have all four styles in kFaces, so the lookup finds a
// face: monospace in bold gives CoBl_K.
HSAtom genericFont(HSAtom family, bool bold, bool italic) {
  if (family == Symbol_K) return Symb_K;
  const bool isSerif = family == serif_K || family == fantasy_K || family == cursive_K;
  const HSAtom base = family == monospace_K ? Courier_K : isSerif ? Times_K : Helvetica_K;
  return ExtendedBase14FontFromFamilyNameWithStyle(base, bold, italic);
}

}  // namespace

HSAtom BaseFontGetFamilyName(HSAtom shortName) {
  const BaseFontFace* const face = faceOf(shortName);
  return face ? HSAtom(face->family) : kNoAtom;
}

// Both flags are written even for an unknown font, where they become false, so callers need not
// set them first.
HSAtom FamilyNameAndStyleFromBase14(HSAtom shortName, bool& bold, bool& italic) {
  const BaseFontFace* const face = faceOf(shortName);
  bold = face && face->isBold;
  italic = face && face->isItalic;
  return BaseFontGetFamilyName(shortName);
}

// The style has to match exactly: Symbol in bold gives kNoAtom, and falling back to the plain face
// is left to the caller.
HSAtom ExtendedBase14FontFromFamilyNameWithStyle(HSAtom family, bool bold, bool italic) {
  const auto* const found = std::ranges::find_if(kFaces, [=](const BaseFontFace& face) {
    return face.family == family && face.isBold == bold && face.isItalic == italic;
  });
  return found == std::end(kFaces) ? kNoAtom : HSAtom(found->shortName);
}

OSFontProperties BaseFontGetOSFontProperties(HSAtom shortName) {
  OSFontProperties properties{.weight = 400, .stretch = cssNormal_K};
  bool isBold = false;
  properties.family = FamilyNameAndStyleFromBase14(shortName, isBold, properties.italic);
  if (isBold) properties.weight = 700;
  // The two symbol fonts are singled out because FontGetScript would answer Roman for them.
  properties.script = shortName == Symb_K || shortName == ZaDb_K ? -1 : FontGetScript(shortName);
  return properties;
}

HSAtom BaseFontOfFamily(HSAtom family, bool bold, bool italic) {
  // The table itself calls this family Times, so without this return the lookup below would find a
  // built-in face.
  if (family == Times_K) return kNoAtom;
  const HSAtom known = family == TimesRoman_K ? HSAtom(Times_K) : family;
  HSAtom font = ExtendedBase14FontFromFamilyNameWithStyle(known, bold, italic);
  // Second try for families with a single face: Heisei Min in bold has no row of its own and gets
  // KaMi_K.
  if (font == kNoAtom) font = ExtendedBase14FontFromFamilyNameWithStyle(known, false, false);
  return FontGetType(font) == FontKind::kNone ? kNoAtom : font;  // not one that this machine cannot show
}

bool BasefontGetOrNewFromGenericFamilyAndScript(CSSFontData& data) {
  const CharacterCollection* const collection = CollectionOfScript(data.script);
  // The script goes before the generic family, and a font chosen by script ignores bold and
  // italic. The name is noted only once the font is in the document, so a failure leaves resName
  // as it was.
  const HSAtom font = collection ? HSAtom(collection->builtInFont)
                                 : genericFont(data.generic.family, data.wantsBold(), data.wantsItalic());
  if (!FontGetOrNew(data.resources, font)) return false;
  data.generic.resName = font;
  return true;
}
