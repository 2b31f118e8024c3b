#include "plugin/appearance/FontStore.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "plugin/appearance/PIMox.h"
#include "plugin/core/CLazyAtom.h"

namespace {

constinit const CLazyAtom Fields_K("Fields");

struct StandardFont {
  CLazyAtom shortName, baseName;
  bool isText = true;  // not of symbols, which have an encoding of their own
};
constinit const StandardFont kStandardFonts[] = {
    {CLazyAtom("Cour"), CLazyAtom("Courier")},        {CLazyAtom("CoOb"), CLazyAtom("Courier-Oblique")},
    {CLazyAtom("CoBo"), CLazyAtom("Courier-Bold")},   {CLazyAtom("CoBO"), CLazyAtom("Courier-BoldOblique")},
    {CLazyAtom("Helv"), CLazyAtom("Helvetica")},      {CLazyAtom("HeOb"), CLazyAtom("Helvetica-Oblique")},
    {CLazyAtom("HeBo"), CLazyAtom("Helvetica-Bold")}, {CLazyAtom("HeBO"), CLazyAtom("Helvetica-BoldOblique")},
    {CLazyAtom("TiRo"), CLazyAtom("Times-Roman")},    {CLazyAtom("TiIt"), CLazyAtom("Times-Italic")},
    {CLazyAtom("TiBo"), CLazyAtom("Times-Bold")},     {CLazyAtom("TiBI"), CLazyAtom("Times-BoldItalic")},
    {CLazyAtom("Symb"), CLazyAtom("Symbol"), false},  {CLazyAtom("ZaDb"), CLazyAtom("ZapfDingbats"), false},
};

const StandardFont* standardFont(HSAtom name) {
  const auto* found =
      std::ranges::find_if(kStandardFonts, [name](const auto& f) { return f.shortName == name || f.baseName == name; });
  return found == std::end(kStandardFonts) ? nullptr : found;
}

}  // namespace

MoxObj FontGetDefaultStore(MoxDoc document) {
  const MoxObj form = PIMoxDictEnsureEx(Mox::documentCatalog(document), InteractiveForm_K, true);
  PIMoxArrayEnsure(form, Fields_K, true);
  return PIMoxDictEnsure(form, DR_K);
}

MoxObj FontGet(MoxObj store, HSAtom name) {
  const MoxObj fonts = Mox::entryValue(store, Font_K);
  return Mox::objectType(fonts) == kMoxDictionary ? Mox::entryValue(fonts, name) : MoxObj();
}

MoxObj FontNew(MoxObj store, HSAtom name) {
  const StandardFont* const standard = standardFont(name);
  const MoxDoc document = Mox::documentOfObject(store);
  const MoxObj font = Mox::newDictionary(document, true, 5);
  const auto put = [=](HSAtom key, HSAtom value) { Mox::putEntry(font, key, Mox::newName(document, false, value)); };
  put(Type_K, Font_K);
  put(Subtype_K, Type1_K);
  put(Name_K, name);
  put(BaseFont_K, FontGetBaseName(name));
  if (!standard || standard->isText) put(Encoding_K, WinAnsiEncoding_K);
  Mox::putEntry(PIMoxDictEnsure(store, Font_K), name, font);
  return font;
}

MoxObj FontGetOrNew(MoxObj store, HSAtom name) {
  const MoxObj font = FontGet(store, name);
  return Mox::objectType(font) == kMoxDictionary ? font : FontNew(store, name);
}

HSAtom FontGetAbbrevName(HSAtom baseName) {
  const StandardFont* const font = standardFont(baseName);
  return font ? HSAtom(font->shortName) : baseName;
}

HSAtom FontGetBaseName(HSAtom shortName) {
  const StandardFont* const font = standardFont(shortName);
  return font ? HSAtom(font->baseName) : shortName;
}
