/*
 * Finds and removes font programs through the font descriptor, and asks the installed fonts
 * whether embedding is allowed.
 */
#include "plugin/richtext/fonts/EmbeddedFonts.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/richtext/fonts/ContentFont.h"
#include "plugin/richtext/fonts/FontStyleEntries.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constinit const CLazyAtom FontFile_K("FontFile"), FontFile2_K("FontFile2"), FontFile3_K("FontFile3");
constexpr const CLazyAtom* kPrograms[] = {&FontFile_K, &FontFile2_K, &FontFile3_K};

}  // namespace

MoxObj SingleByteFontDescriptor(MoxObj font) {
  const MoxObj descriptor = FontDescriptorOf(font);
  // The descriptor is tested first, so the subtype is not asked of a font without one.
  return descriptor && PDModel::fontSubtype(PDModel::fontFromObject(font)) != Type0_K ? descriptor : MoxObj();
}

bool IsSingleByteFontEmbedded(MoxObj font) {
  const MoxObj descriptor = SingleByteFontDescriptor(font);
  return descriptor && std::ranges::any_of(kPrograms, [descriptor](const CLazyAtom* program) {
           return Mox::hasEntry(descriptor, *program);
         });
}

bool IsLegallyEmbeddedForEdit(MoxObj font) {
  // The permission is read from the matching installed font, not from the program inside the
  // document.
  const PDSysFont installed = PDSysFont::fontForContentFont(ContentFont::of(font).get(), 7);
  return installed && LegalToEmbedThisSysFont(installed);
}

void UnembedFont(MoxObj font) {
  // Which of the three keys holds the program depends on its format, so all of them are removed.
  if (const MoxObj descriptor = SingleByteFontDescriptor(font))
    for (const CLazyAtom* program : kPrograms) Mox::removeEntry(descriptor, *program);
}
