/*
 * Finds the descriptor of a font and fills in its family, stretch and weight where they are
 * missing. The values come from the caller or, through FontEnsureStyleEntries, from the host.
 * Asking for the family can therefore write to the descriptor first: it fills the gaps, then reads
 * the entry back.
 */
#include "plugin/richtext/fonts/FontStyleEntries.h"

#include <optional>
#include <string>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/richtext/fonts/ContentFont.h"

namespace {
constinit const CLazyAtom FontStretch_K{"FontStretch"};
}  // namespace

MoxObj FontDescriptorOf(MoxObj font) {
  if (Mox::objectType(font) != kMoxDictionary) return MoxObj();
  const PDFont known = PDModel::fontFromObject(font);
  if (!known) return MoxObj();
  // A composite font has no descriptor of its own, so the search goes on in its first descendant,
  // which must be a dictionary too.
  if (PDModel::fontSubtype(known) == Type0_K) {
    const MoxObj descendants = Mox::entryValue(font, DescendantFonts_K);
    if (Mox::objectType(descendants) != kMoxArray || Mox::arrayLength(descendants) == 0) return MoxObj();
    font = Mox::elementValue(descendants, 0);
    if (Mox::objectType(font) != kMoxDictionary) return MoxObj();
  }
  const MoxObj descriptor = Mox::entryValue(font, FontDescriptor_K);
  return Mox::objectType(descriptor) == kMoxDictionary ? descriptor : MoxObj();
}

void FontDescriptorSetStyle(MoxObj font, const OSFontProperties& style) {
  const MoxObj descriptor = FontDescriptorOf(font);
  if (!descriptor) return;
  // What the descriptor already says wins over the style given here.
  const auto lacks = [descriptor](HSAtom key) { return !Mox::hasEntry(descriptor, key); };
  if (style.family != kNoAtom && lacks(FontFamily_K)) {
    const std::string family = CHSText(Core::atomText(style.family)).getString();
    Mox::putEntry(descriptor, FontFamily_K,
                  Mox::newString(Mox::documentOfObject(font), false, family.data(), int32_t(family.size())));
  }
  if (style.stretch != kNoAtom && lacks(FontStretch_K)) PIMoxPutName(descriptor, FontStretch_K, style.stretch);
  // A weight outside 100 to 900 is not written, so the 0 of a style that was never filled in
  // leaves no entry.
  if (100 <= style.weight && style.weight <= 900 && lacks(FontWeight_K))
    PIMoxPutInteger(descriptor, FontWeight_K, style.weight);
}

void FontEnsureStyleEntries(MoxObj font, bool markModified) {
  std::optional<CKeepPDDocFlags> keepFlags;
  // The keeper has to outlive the writing below, so it sits in an optional of the whole function
  // and not in a block of its own.
  if (!markModified) keepFlags.emplace(font);
  OSFontProperties style;
  PDFEditRead::contentFontProperties(ContentFont::of(font).get(), &style, 1);
  FontDescriptorSetStyle(font, style);
}

HSAtom GetFontFamilyFromMoxObj(MoxObj font) {
  HSAtom family = kNoAtom;
  guarded([&] {
    const MoxObj descriptor = FontDescriptorOf(font);
    if (!descriptor) return;
    if (!Mox::hasEntry(descriptor, FontFamily_K)) FontEnsureStyleEntries(font, false);
    const MoxObj name = Mox::entryValue(descriptor, FontFamily_K);
    // The family is accepted as a name or as a string; FontDescriptorSetStyle writes a string.
    // With any other type the answer stays kNoAtom.
    if (Mox::objectType(name) == kMoxName) family = Mox::nameValue(name);
    if (Mox::objectType(name) == kMoxString) family = CHSText(name).getHSAtom();
  });
  return family;
}
