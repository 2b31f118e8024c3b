#include "plugin/richtext/fonts/CSSFontSearch.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BaseFontFaces.h"
#include "plugin/richtext/fonts/ContentFont.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constinit const CLazyAtom sansSerif_K("sans-serif");

// The search ends with a font that the user does not want. What is no font is passed over.
bool offerDocumentFont(MoxObj name, MoxObj dictionary, void* data) {
  CSSFontData& wanted = *static_cast<CSSFontData*>(data);
  bool isWanted = true;
  guarded([&] {
    const ContentFont font = ContentFont::of(dictionary);
    isWanted = wanted.checkEmbedPrefs(font.get());
    if (!isWanted) return;
    OSFontProperties properties;
    PDFEditRead::contentFontProperties(font.get(), &properties, 0);
    wanted.cacheMatchingFont(Mox::nameValue(name), properties);
  });
  return isWanted;
}

}  // namespace

bool FontGetFromCSSFontProperties(MoxObj resources, CSSFontData& data) {
  Mox::enumerateEntries(PIMoxDictEnsure(resources, Font_K), &offerDocumentFont, &data);
  return !data.inexact;
}

bool FontNewFromCSSFontProperties(CSSFontData& data, bool tryBase) {
  if (tryBase && data.cacheMatchingBaseFont()) return true;
  FontsForEach([&data](PDSysFont font) {
    guarded([&] {  // a font whose file has gone is passed over
      OSFontProperties properties;
      PDSysFont::fontProperties(font, &properties);
      data.cacheMatchingFont(font, properties);
    });
    return data.inexact;
  });
  return !data.inexact;
}

void FontGetOrNewFromCSSFontProperties(MoxObj resources, std::vector<CSSFontData>& list) {
  // First for all: a font that is added for one could end the search for the next.
  for (CSSFontData& data : list) FontGetFromCSSFontProperties(resources, data);
  for (CSSFontData& data : list) {
    if (data.inexact && !FontNewFromCSSFontProperties(data, true) && !data.getSysFont()) {
      if (data.generic.family == 0) data.generic.family = sansSerif_K;
      BasefontGetOrNewFromGenericFamilyAndScript(data);
    }
    data.createFonts();
  }
}
