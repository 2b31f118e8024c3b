#include "plugin/richtext/fonts/SysFonts.h"

#include "plugin/core/HostExceptions.h"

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

bool LegalToEmbedThisSysFont(PDSysFont font) {
  return !(SysFontAttributes(font).protection & (kNoEmbedding | kNoEditableEmbedding));
}
