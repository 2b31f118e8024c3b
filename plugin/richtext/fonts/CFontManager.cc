/*
 * Finds fonts for texts in three tables of families: built-in fonts, the fonts of each document
 * and the installed ones. The first call of LoadNames runs Init, which lists the installed fonts
 * and registers an idle procedure; LoadNames then reads at once what the idle time has not yet
 * read. Questions load the document's table where it is missing and try the tables in a fixed
 * order. The tables are shared by all callers, and notifications about closed and saved documents
 * keep them current. Pointers to FontData lead into these tables, so they hold only until the
 * table changes.
 */
#include "plugin/richtext/fonts/CFontManager.h"

#include <strings.h>

#include <algorithm>
#include <map>
#include <span>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/richtext/fonts/BaseFontFaces.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/FontStyleEntries.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constinit const CLazyAtom sansSerif_K("sans-serif");

// Ignores case, so "Arial" and "ARIAL" share one entry, under the spelling that came first.
struct FontNameLess {
  bool operator()(HSAtom a, HSAtom b) const { return strcasecmp(Core::atomText(a), Core::atomText(b)) < 0; }
};
using Families = std::map<HSAtom, std::vector<FontData>, FontNameLess>;

bool gIsInitialized = false;
std::vector<PDSysFont> gSysFonts;
std::size_t gKnownSysFonts = 0;  // so many of them are among the families
Families gSysFamilies;
Families gBaseFamilies;
// A document has a key here once LoadDoc has found its font dictionary, even an empty one. A
// missing key makes the next question read the document.
std::map<MoxDoc, Families> gDocFamilies;

std::span<FontData> fontsOf(Families& families, HSAtom family) {
  // Uses find because the index operator would add an empty family for a name that is merely asked
  // about.
  const auto found = families.find(family);
  return found == families.end() ? std::span<FontData>() : found->second;
}

std::span<FontData> documentFonts(MoxObj resources, HSAtom family) {
  const auto found = gDocFamilies.find(Mox::documentOfObject(resources));
  return found == gDocFamilies.end() ? std::span<FontData>() : fontsOf(found->second, family);
}

// Looks at some fonts at a time, so that nobody has to wait where a machine has thousands.
void learnFonts(void*) {
  constexpr std::size_t kAtATime = 4;
  // With ten fonts the calls end at 4, 8 and 10, and the third takes the procedure off the idle
  // list. Without fonts the first call does so.
  const std::size_t end = std::min(gKnownSysFonts + kAtATime, gSysFonts.size());
  for (; gKnownSysFonts < end; ++gKnownSysFonts) {
    const PDSysFont font = gSysFonts[gKnownSysFonts];
    gSysFamilies[PDSysFont::fontFamilyName(font)].emplace_back(font);
  }
  if (gKnownSysFonts == gSysFonts.size()) HavrView::unregisterIdle(&learnFonts, nullptr);
}

void documentCloses(PDDoc document, void*) { CFontManager::RemoveDoc(PDModel::objectStore(document)); }

void documentWasSaved(PDDoc document, int32_t, void*) {
  const MoxDoc objects = PDModel::objectStore(document);
  // Reads anew only what had been read before; other documents still wait for their first
  // question.
  if (CFontManager::RemoveDoc(objects)) CFontManager::LoadDoc(objects);
}

// The data are not const because a match is noted in them. Whoever must keep the data unchanged
// passes a copy.
FontData* firstMatch(std::span<FontData> fonts, CSSFontData& data) {
  const auto found = std::ranges::find_if(fonts, [&data](FontData& font) { return font.matches(data); });
  return found == fonts.end() ? nullptr : &*found;
}

// Goes through the families in the order of their names and compares nothing but the script, so
// the style of the result is left to chance.
FontData* firstOfScript(Families& families, int32_t script) {
  for (auto& [name, fonts] : families)
    for (FontData& font : fonts)
      if (font.GetOSFontProperties().script == script) return &font;
  return nullptr;
}

// Text goes on with another font; the user learns once why it looks as it does.
bool makeBuiltInFont(CSSFontData& data) {
  // The check comes first, so that no font is made for a script whose files the machine lacks.
  return CFontManager::CheckRequiredResources(data.script, Mox::documentOfObject(data.resources)) &&
         BasefontGetOrNewFromGenericFamilyAndScript(data);
}

}  // namespace

// --- What it knows ------------------------------------------------------------------------------------------

void CFontManager::Init() {
  gIsInitialized = true;
  // Term leaves this table filled; without the clearing, a second Init would enter each built-in
  // font twice.
  gBaseFamilies.clear();
  for (int32_t i = 0; i < FontStoreGetNumFonts(); ++i) {
    const HSAtom font = FontStoreGetNthFontName(i);
    gBaseFamilies[BaseFontGetFamilyName(font)].emplace_back(font);
  }
  FontsForEach([](PDSysFont font) {
    gSysFonts.push_back(font);
    return true;
  });
  HavrView::registerIdle(&learnFonts, nullptr, 10);
  Notifications::modelDocumentCloses.listen(gExtensionID, &documentCloses, nullptr);
  Notifications::modelDocumentWasSaved.listen(gExtensionID, &documentWasSaved, nullptr);
  Notifications::extensionsWillEnd.listen(
      gExtensionID, +[](void*) { Term(); }, nullptr);
}

void CFontManager::Term() {
  HavrView::unregisterIdle(&learnFonts, nullptr);
  gSysFonts.clear();
  // Has to fall to zero together with the list, since learnFonts uses it as an index into
  // gSysFonts.
  gKnownSysFonts = 0;
  gSysFamilies.clear();
  gDocFamilies.clear();
  gIsInitialized = false;
}

void CFontManager::LoadNames() {
  if (!gIsInitialized) Init();
  while (gKnownSysFonts < gSysFonts.size()) learnFonts(nullptr);
}

void CFontManager::LoadDoc(MoxDoc document) {
  MoxObj fonts = Mox::documentCatalog(document);
  for (const CLazyAtom* key : {&InteractiveForm_K, &DR_K, &Font_K}) {
    fonts = Mox::entryValue(fonts, *key);
    // Leaves before the document gets its key, so a document without form fonts is looked at again
    // with the next question.
    if (Mox::objectType(fonts) != kMoxDictionary) return;
  }
  Families& families = gDocFamilies[document];
  std::vector<HSAtom> names;
  Mox::enumerateEntries(
      fonts,
      [](MoxObj key, MoxObj, void* list) {
        static_cast<std::vector<HSAtom>*>(list)->push_back(Mox::nameValue(key));
        return true;
      },
      &names);
  for (const HSAtom name : names) {
    const FontData::InDocument font{document, name};
    const HSAtom family = GetFontFamilyFromMoxObj(Mox::entryValue(fonts, name));
    if (family == kNoAtom) continue;
    std::vector<FontData>& known = families[family];
    // LoadDoc can run many times for one document, and a known font must not be entered twice.
    // Nothing is taken out here: a font deleted from the document stays known until RemoveDoc.
    if (std::ranges::none_of(known, [&font](const FontData& other) { return other.isFont(font); }))
      known.emplace_back(font);
  }
}

bool CFontManager::RemoveDoc(MoxDoc document) { return gDocFamilies.erase(document) != 0; }

// --- Questions ------------------------------------------------------------------------------------------------

FontData* CFontManager::GetMatchingFontData(const CSSFontData& data, bool refresh) {
  LoadNames();
  if (data.families.empty()) return nullptr;
  const HSAtom family = data.families.front().family;
  const MoxDoc document = Mox::documentOfObject(data.resources);
  if (refresh || !gDocFamilies.contains(document)) LoadDoc(document);

  // Matching writes into the data, and the caller's are const.
  CSSFontData tried = data;
  if (FontData* builtIn = firstMatch(fontsOf(gBaseFamilies, family), tried)) return builtIn;
  if (FontData* own = firstMatch(documentFonts(data.resources, family), tried)) return own;
  const std::span<FontData> installed = fontsOf(gSysFamilies, family);
  // The only font of a family is taken without a comparison: where just a regular face is
  // installed, it answers for bold text too.
  if (installed.size() == 1) return &installed.front();
  if (FontData* exact = firstMatch(installed, tried)) return exact;
  // No face fits exactly. The last resort is the installed font that the data themselves lead to,
  // provided it belongs to this family.
  const auto best =
      std::ranges::find_if(installed, [&tried](const FontData& font) { return font.isFont(tried.getSysFont()); });
  return best == installed.end() ? nullptr : &*best;
}

void CFontManager::GetOSFontProperties(const CSSFontData& data, OSFontProperties& properties) {
  if (FontData* font = GetMatchingFontData(data, true)) properties = font->GetOSFontProperties();
}

bool CFontManager::CheckRequiredResources(const CSSFontData& data, MoxDoc document) {
  FontData* const font = GetMatchingFontData(data, true);
  return !font || CheckRequiredResources(font->GetOSFontProperties().script, document);
}

bool CFontManager::CanEmbedFont(const CSSFontData& data, bool& symbolic) {
  // Leaves `symbolic` as it was, so the caller has to give it a value first, as CanEmbedFonts
  // does.
  if (data.families.empty()) return true;
  const FontData* const font = GetMatchingFontData(data, true);
  symbolic = font && font->GetFlags() & kFontSymbolic;
  return !font || !(font->GetPermissions() & (kNoEmbedding | kNoEditableEmbedding));
}

bool CFontManager::CanEmbedFonts(const CAgg::Vector& runs, MoxObj resources, bool& symbolic, bool& multiple) {
  // Counts runs, not fonts: two runs in the same font set it as well.
  multiple = runs.size() > 1;
  symbolic = false;
  bool canAll = true;
  for (const CAgg& run : runs) {
    CSSFontData data(resources);
    data.setPropsFromCAgg(run);
    bool isSymbolic = false;
    // The loop does not end at the first forbidden font, because a later one may still set
    // `symbolic`. A symbol font that may be embedded does not set it.
    if (CanEmbedFont(data, isSymbolic)) continue;
    canAll = false;
    symbolic |= isSymbolic;
  }
  return canAll;
}

// --- Fonts in the document ---------------------------------------------------------------------------------------

void CFontManager::GetOrCreateMatchingFont(CSSFontData& data, bool refresh, bool ignoreRestrictions) {
  LoadNames();
  const HSAtom family = data.families.empty() ? HSAtom(0) : data.families.front().family;
  const MoxDoc document = Mox::documentOfObject(data.resources);
  if (refresh || !gDocFamilies.contains(document)) LoadDoc(document);

  const auto takeOwn = [&](FontData& font) {
    // Decided before matches is asked, which would note the forbidden font in the data. Any
    // permission bit rules out an embedded font here, while CanEmbedFont looks at two of them.
    const bool isForbidden = !ignoreRestrictions && font.IsEmbedded() && font.GetPermissions() != 0;
    return !isForbidden && font.matches(data);
  };
  // Ends at the first success: a font of the document wins over a built-in one, and that over an
  // installed one. GetMatchingFontData asks the built-in fonts first.
  const bool isFound = std::ranges::any_of(documentFonts(data.resources, family), takeOwn) ||
                       data.cacheMatchingBaseFont() || firstMatch(fontsOf(gSysFamilies, family), data);
  if (!isFound) {
    if (data.generic.family == 0) data.generic.family = sansSerif_K;
    GetFontForScript(data, true);
  }
  data.createFonts();
}

void CFontManager::GetOrCreateFonts(std::vector<CSSFontData>& list, bool ignoreRestrictions) {
  // One reading serves the whole list, so the calls below go without a refresh.
  if (!list.empty()) LoadDoc(Mox::documentOfObject(list.front().resources));
  for (CSSFontData& data : list) GetOrCreateMatchingFont(data, false, ignoreRestrictions);
}

HSAtom CFontManager::GetFontForScript(CSSFontData& data, bool helveticaFallback) {
  LoadNames();
  // Other scripts skip the built-in fonts and go straight to the search below, which also follows
  // when making a built-in font fails.
  const bool hasBuiltInFonts = data.script == kScriptRoman || CollectionOfScript(data.script);
  if (hasBuiltInFonts) {
    if (data.generic.family == kNoAtom) data.generic.family = sansSerif_K;
    if (makeBuiltInFont(data)) return data.getResourceName();
  }
  // The document is not read here: one that has not been read yet counts as having no fonts.
  const auto own = gDocFamilies.find(Mox::documentOfObject(data.resources));
  if (FontData* font = own == gDocFamilies.end() ? nullptr : firstOfScript(own->second, data.script))
    data.generic.resName = font->GetResourceName();
  else if (FontData* installed = firstOfScript(gSysFamilies, data.script))
    data.generic.resName = installed->GetOrCreateFontInDR(data.resources);
  else if (helveticaFallback)
    data.generic.resName = ExtendedBase14FontFromFamilyNameWithStyle(Helvetica_K, data.wantsBold(), data.wantsItalic());
  else
    return kNoAtom;
  return data.getResourceName();
}
