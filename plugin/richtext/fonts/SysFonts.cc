#include "plugin/richtext/fonts/SysFonts.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

constinit const CLazyAtom TrueType_K("TrueType");

bool isTheFont(PDSysFont font, HSAtom name, bool byPostScriptName, HSAtom type) {
  if (!byPostScriptName && PDSysFont::fontName(font) != name) return false;
  if (!byPostScriptName && type == kNoAtom) return true;
  bool isIt = false;
  guarded([&] {
    const PDSysFontAttributes attributes = SysFontAttributes(font);
    isIt = (!byPostScriptName || attributes.psName == name) && (type == kNoAtom || attributes.type == type);
  });
  return isIt;
}

}  // namespace

PDSysFontAttributes SysFontAttributes(PDSysFont font) {
  PDSysFontAttributes attributes;
  PDSysFont::fontAttributes(font, &attributes, sizeof attributes);
  return attributes;
}

PDSysFont SysFontByName(HSAtom name, bool byPostScriptName, HSAtom type) {
  PDSysFont found;
  FontsForEach([&](PDSysFont font) {
    if (isTheFont(font, name, byPostScriptName, type)) found = font;
    return !found;
  });
  return found;
}

bool LegalToEmbedThisSysFont(PDSysFont font, FontUsage usage) {
  const uint32_t protection = SysFontAttributes(font).protection;
  if (protection & kNoEmbedding) return false;
  return !(protection & kNoEditableEmbedding) || usage != FontUsage::kEditing;
}

bool SysFontIsSymbolic(PDSysFont font) { return SysFontAttributes(font).flags & kFontSymbolic; }

bool FontIsSymbolic(HSAtom name) {
  const HSAtom shortName = FontGetAbbrevName(name);
  if (isBase14(shortName) || isBaseCID(shortName)) return false;
  const PDSysFontAttributes wanted{.name = name};
  const PDSysFont font = PDSysFont::fontForAttributes(&wanted, sizeof wanted, 1);
  return font && SysFontIsSymbolic(font);
}
