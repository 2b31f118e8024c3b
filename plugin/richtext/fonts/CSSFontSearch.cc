#include "plugin/richtext/fonts/CSSFontSearch.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/ContentFont.h"

namespace {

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
