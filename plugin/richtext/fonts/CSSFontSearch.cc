#include "plugin/richtext/fonts/CSSFontSearch.h"

#include <algorithm>
#include <span>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BaseFontFaces.h"
#include "plugin/richtext/fonts/ContentFont.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constinit const CLazyAtom sansSerif_K("sans-serif");

// The search ends with a font that the user does not want.
bool offerDocumentFont(MoxObj name, MoxObj dictionary, void* data) {
  CSSFontData& wanted = *static_cast<CSSFontData*>(data);
  const ContentFont font = ContentFont::of(dictionary);
  if (!wanted.checkEmbedPrefs(font.get())) return false;
  OSFontProperties properties;
  PDFEditRead::contentFontProperties(font.get(), &properties, 0);
  wanted.cacheMatchingFont(Mox::nameValue(name), properties);
  return true;
}

bool isInexact(const CSSFontData& data) { return data.inexact; }

// Until all have exactly what they want. A font that cannot be read is passed over.
void offerInstalledFonts(std::span<CSSFontData> list) {
  FontsForEach([list](PDSysFont font) {
    guarded([&] {
      OSFontProperties properties;
      PDSysFont::fontProperties(font, &properties);
      for (CSSFontData& data : list) data.cacheMatchingFont(font, properties);
    });
    return std::ranges::any_of(list, &isInexact);
  });
}

}  // namespace

bool FontGetFromCSSFontProperties(MoxObj resources, CSSFontData& data) {
  Mox::enumerateEntries(PIMoxDictEnsure(resources, Font_K), &offerDocumentFont, &data);
  return !data.inexact;
}

void FontGetOrNewFromCSSFontProperties(MoxObj resources, std::vector<CSSFontData>& list) {
  std::ptrdiff_t found = std::ranges::count_if(
      list, [resources](CSSFontData& data) { return FontGetFromCSSFontProperties(resources, data); });
  const auto count = std::ptrdiff_t(list.size());
  if (found < count) found += std::ranges::count_if(list, &CSSFontData::cacheMatchingBaseFont);
  if (found < count) {
    offerInstalledFonts(list);
    for (CSSFontData& data : list) {
      if (!data.inexact || data.generic.resName != 0) continue;
      if (data.generic.family == 0) data.generic.family = sansSerif_K;
      BasefontGetOrNewFromGenericFamilyAndScript(data);
    }
  }
  for (CSSFontData& data : list) data.createFonts();
}
