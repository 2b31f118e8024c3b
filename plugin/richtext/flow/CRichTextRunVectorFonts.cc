// The runs of a styled text get fonts of the document that they are drawn into.
#include <string>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/EmbeddedFonts.h"
#include "plugin/richtext/fonts/FontRenamePrefix.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"

namespace {

bool namesFont(const CRichTextRun& run) { return run.getFont() != 0 && run.getFont() != kNoAtom; }

// The null object, too, for a built-in font whose files are missing: the font manager finds another one and tells.
MoxObj getOrMakeFont(MoxObj store, HSAtom name) {
  MoxObj font;
  if (!guarded([&] { font = FontGetOrNew(store, name); }) && !IsMissingCollection(Core::errorCode()))
    raiseHostError(Core::errorCode());
  return font;
}

// The program of a font that may not be written with stays behind.
void addForeignFont(MoxObj copy, HSAtom name, MoxObj store) {
  if (IsSingleByteFontEmbedded(copy) && !IsLegallyEmbeddedForEdit(copy)) UnembedFont(copy);
  Mox::putEntry(PIMoxDictEnsure(store, Font_K), name, copy);
}

// A font of another document, under the name that it had before it was renamed there. Answers that name.
HSAtom copyFont(MoxObj font, HSAtom name, MoxObj store) {
  std::string prefix;
  const bool wasRenamed = FontWasRenamed(name, prefix);
  if (wasRenamed) name = RemovePrefix(name, prefix);
  if (FontGet(store, name)) return name;
  const MoxObj copy = Mox::copyObject(font, Mox::documentOfObject(store), true);
  if (wasRenamed) RemoveRenamePrefixFromFont(copy, prefix);
  addForeignFont(copy, name, store);
  return name;
}

void realizeNamedFont(CRichTextRun& run, MoxObj store) {
  const HSAtom name = run.getFont();
  const bool isOwn = Mox::documentOfObject(run.getResources()) == Mox::documentOfObject(store);
  if (FontGet(store, name)) {
    if (!isOwn) run.setFont(name, store);
  } else if (isOwn) {
    run.setFont(getOrMakeFont(store, name) ? name : HSAtom(0), store);
  } else if (const MoxObj foreign = FontGet(run.getResources(), name)) {
    run.setFont(copyFont(foreign, name, store), store);
  }
}

}  // namespace

void CRichTextRunVector::realizeFonts(MoxDoc document, bool ignoreRestrictions) {
  const MoxObj store = FontGetDefaultStore(document);
  PIMoxDictEnsure(store, Font_K);
  std::vector<CSSFontData> list;  // of runs that name none
  for (CRichTextRun& run : runs_) {
    if (namesFont(run)) realizeNamedFont(run, store);
    if (namesFont(run)) continue;
    CSSFontData& data = list.emplace_back(store);
    data.setPropsFromRichTextRun(run);
    data.owner = &run;
  }
  CFontManager::GetOrCreateFonts(list, ignoreRestrictions);
  for (const CSSFontData& data : list) {
    FontGetOrNew(store, data.getResourceName());  // a last resort is only named
    data.owner->setFont(data.getResourceName(), store);
    data.owner->setSynthBold(data.synthBold);
    data.owner->setSynthItalic(data.synthItalic);
  }
}

void CRichTextRunVector::copyFontsToDR(MoxDoc document) const {
  const MoxObj store = FontGetDefaultStore(document);
  for (const CRichTextRun& run : runs_) {
    if (!namesFont(run)) continue;
    const HSAtom name = run.getFont();
    MakeDocSafeForFont(document, name, false);
    if (FontGet(store, name)) continue;
    if (const MoxObj foreign = FontGet(run.getResources(), name))
      addForeignFont(Mox::copyObject(foreign, document, true), name, store);
  }
}
