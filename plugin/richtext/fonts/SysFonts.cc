/*
 * Looks up the machine's fonts and reads their licence and symbol flags. Both searches walk the
 * fonts through FontsForEach, whose visitor answers false to stop, so the first match in that
 * order wins. Reading attributes can raise; the searches guard that for each font, so one that
 * cannot be read is passed over.
 */
#include "plugin/richtext/fonts/SysFonts.h"

#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

PDSysFontAttributes SysFontAttributes(PDSysFont font) {
  PDSysFontAttributes attributes;
  PDSysFont::fontAttributes(font, &attributes, sizeof attributes);
  return attributes;
}

PDSysFont SysFontByName(HSAtom name, bool byPostScriptName) {
  PDSysFont found;
  FontsForEach([&](PDSysFont font) {
    bool isIt = !byPostScriptName && PDSysFont::fontName(font) == name;
    if (byPostScriptName) guarded([&] { isIt = SysFontAttributes(font).psName == name; });
    if (isIt) found = font;
    return !isIt;
  });
  return found;
}

bool LegalToEmbedThisSysFont(PDSysFont font, bool forEditing) {
  return !(SysFontAttributes(font).protection & (forEditing ? kNoEmbedding | kNoEditableEmbedding : kNoEmbedding));
}

PDSysFont PDSysFontByNameForUsage(HSAtom name, bool forEditing) {
  // Starts from the first match by name, so a name whose fonts all refuse embedding still gives a
  // font.
  PDSysFont found = SysFontByName(name);
  FontsForEach([&](PDSysFont font) {
    bool isLegal = false;
    if (PDSysFont::fontName(font) == name) guarded([&] { isLegal = LegalToEmbedThisSysFont(font, forEditing); });
    if (isLegal) found = font;
    return !isLegal;
  });
  return found;
}

bool SysFontIsSymbolic(PDSysFont font) { return SysFontAttributes(font).flags & kFontSymbolic; }

bool FontIsSymbolic(HSAtom name) {
  const HSAtom shortName = FontGetAbbrevName(name);
  // Built-in names are settled first, so an installed font of the same name has no say.
  if (isBase14(shortName) || isBaseCID(shortName)) return false;
  const PDSysFont font = SysFontByName(name);
  return font && SysFontIsSymbolic(font);
}
