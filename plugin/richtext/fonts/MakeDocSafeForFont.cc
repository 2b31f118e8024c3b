/*
 * Moves an embedded font that may not be used for editing to a prefixed name and has a new font
 * made under the old one. MakeDocSafeForFont decides with hasToGiveWay, renames the font's
 * dictionary and its place in the store, then goes through the annotations of all pages. Their
 * default appearances are changed as text, so that existing fields and comments go on showing the
 * old font.
 */
#include <algorithm>
#include <charconv>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/Core.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/DAParser.h"
#include "plugin/appearance/objects/TextAppearance.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/ShowWaitCursor.h"
#include "plugin/richtext/fonts/EmbeddedFonts.h"
#include "plugin/richtext/fonts/FontRenamePrefix.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

// --- In default appearances -------------------------------------------------------------------------

constexpr std::string_view kWhite("\0\t\n\f\r ", 6);
// The length is given because the text contains a zero character, at which a plain literal would
// end.
constexpr std::string_view kDelimiters("()<>[]{}/%\0\t\n\f\r ", 16);

// "Arial#20Bold" stands for "Arial Bold".
std::string decodedName(std::string_view written) {
  // Two hexadecimal digits must follow the "#": "#20" becomes a space, while "#4G" or a "#2" at
  // the end stays as written. The digits are skipped only after a real escape.
  std::string name;
  for (std::size_t i = 0; i < written.size(); ++i) {
    const std::string_view digits = written[i] == '#' ? written.substr(i + 1, 2) : "";
    uint8_t code = 0;
    const char* const end = digits.data() + digits.size();
    const bool isEscape = digits.size() == 2 && std::from_chars(digits.data(), end, code, 16).ptr == end;
    name += isEscape ? char(code) : written[i];
    if (isEscape) i += digits.size();
  }
  return name;
}

// Answers where the font's name begins in each "/Name size Tf".
std::vector<std::size_t> placesOfFont(std::string_view appearance, std::string_view font) {
  std::vector<std::size_t> places;
  std::string_view name, size;  // the last two words
  for (std::size_t at = 0; (at = appearance.find_first_not_of(kWhite, at)) != appearance.npos;) {
    // The search starts one character further on, since a word may begin with a delimiter itself,
    // as "/Helv" does; this also makes each round move forward.
    const std::size_t end = std::min(appearance.find_first_of(kDelimiters, at + 1), appearance.size());
    const std::string_view word = appearance.substr(at, end - at);
    // In "/Helv 12 Tf" the word "Tf" is met when name is "/Helv" and size is "12". The place is 1,
    // just behind the slash, where the prefix can be inserted.
    if (word == "Tf" && name.starts_with('/') && decodedName(name.substr(1)) == font)
      places.push_back(std::size_t(name.data() - appearance.data()) + 1);
    name = size;
    size = word;
    at = end;
  }
  return places;
}

// The null object when the appearance has another font.
MoxObj DARenameFont(std::string_view prefix, HSAtom name, MoxObj da) {
  TextAppearance_t shown;
  if (!guarded([&] { DAParser(da).parseString(shown); }) || shown.fontName != name) return MoxObj();
  int32_t length = 0;
  const char* const bytes = Mox::stringValue(da, &length);
  std::string appearance(bytes, std::size_t(length));
  const std::vector<std::size_t> places = placesOfFont(appearance, Core::atomText(name));
  if (places.empty()) return MoxObj();
  // Inserting from the back keeps the earlier places valid; from the front, each insertion would
  // shift all later ones by the length of the prefix.
  for (auto place = places.rbegin(); place != places.rend(); ++place) appearance.insert(*place, prefix);
  return Mox::newString(Mox::documentOfObject(da), false, appearance.data(), int32_t(appearance.size()));
}

// The dictionary that holds the entry for the field: itself, an ancestor, or the form. Null when none does.
MoxObj ownerOfInheritable(MoxObj field, HSAtom key) {
  std::set<MoxObj> visited;  // damaged files have fields that are their own ancestors
  // The form is looked up before the loop, which changes field on its way up. It is the last
  // resort, after all ancestors.
  const MoxObj form = Mox::entryValue(Mox::documentCatalog(Mox::documentOfObject(field)), InteractiveForm_K);
  while (Mox::objectType(field) == kMoxDictionary && visited.insert(field).second) {
    if (Mox::hasEntry(field, key)) return field;
    field = Mox::entryValue(field, Parent_K);
  }
  return Mox::objectType(form) == kMoxDictionary && Mox::hasEntry(form, key) ? form : MoxObj();
}

// Several widgets can inherit one DA entry. The first of them renames the font in it, and for the
// others the appearance then has another font than `name`, so the prefix is not added twice.
void AnnotRenameFontInDA(std::string_view prefix, HSAtom name, MoxObj annotation) {
  const MoxObj subtype = Mox::entryValue(annotation, Subtype_K);
  const HSAtom kind = Mox::objectType(subtype) == kMoxName ? Mox::nameValue(subtype) : kNoAtom;
  if (kind != Widget_K && kind != FreeText_K) return;
  const MoxObj owner = ownerOfInheritable(annotation, DA_K);
  const MoxObj renamed = owner ? DARenameFont(prefix, name, Mox::entryValue(owner, DA_K)) : MoxObj();
  if (!renamed) return;
  // DS is a second description of the text's style and may name the old font as well. It goes only
  // when DA was really renamed.
  if (kind == FreeText_K) Mox::removeEntry(owner, DS_K);
  Mox::putEntry(owner, DA_K, renamed);
}

void DocRenameFontInAnnotations(MoxDoc document, std::string_view prefix, HSAtom name) {
  const ShowWaitCursor waiting;
  const PDDoc pages = PDModel::documentFromObjectStore(document);
  for (int32_t number = 0, count = PDModel::countPages(pages); number < count; ++number)
    guarded([&] {  // a broken page is no reason to leave out the others
      const MoxObj annotations = Mox::entryValue(PDModel::pageObject(CSmartPDPage(pages, number)), Annots_K);
      if (Mox::objectType(annotations) != kMoxArray) return;
      for (int32_t i = 0; i < Mox::arrayLength(annotations); ++i)
        AnnotRenameFontInDA(prefix, name, Mox::elementValue(annotations, i));
    });
}

// --- The decision ---------------------------------------------------------------------------------------

// A font of another kind looks and measures differently; a protected one could not be written with either.
bool standsIn(PDSysFont installed, MoxObj font) {
  const PDSysFontAttributes attributes = SysFontAttributes(installed);
  // FontFile2 holds a TrueType program. Both fonts must be TrueType or both not, so an embedded
  // font without that entry needs an installed Type 1 font.
  const bool isTrueType = Mox::hasEntry(SingleByteFontDescriptor(font), Core::atomFromText("FontFile2"));
  return isTrueType == (attributes.packageType != kPackageType1) && LegalToEmbedThisSysFont(installed);
}

bool hasToGiveWay(MoxObj font, HSAtom name, bool force) {
  // Fonts that are not embedded, or that may be edited with, stay even when `force` is set.
  if (Mox::objectType(font) != kMoxDictionary || !IsSingleByteFontEmbedded(font) || IsLegallyEmbeddedForEdit(font))
    return false;
  if (force) return true;
  const PDSysFontAttributes wanted{.name = name};
  const PDSysFont installed = PDSysFont::fontForAttributes(&wanted, sizeof wanted, 1);
  // With no installed font of that name there is nothing to replace it with, and the font keeps
  // its name.
  return installed && !standsIn(installed, font);
}

}  // namespace

HSAtom MakeDocSafeForFont(MoxDoc document, HSAtom name, bool force) {
  constexpr uint32_t kFontsKeepTheirNames = 3;
  // This comes before FontGetDefaultStore, which would add a form to a document that lacks one.
  if (PDModel::documentFileStatus(PDModel::documentFromObjectStore(document)) & kFontsKeepTheirNames) return kNoAtom;
  const MoxObj store = FontGetDefaultStore(document), font = FontGet(store, name);
  if (!hasToGiveWay(font, name, force)) return kNoAtom;

  std::string prefix = FontMakeRenamePrefix();
  while (FontGet(store, FontNameAddPrefix(name, prefix))) prefix = FontMakeRenamePrefix();
  const HSAtom newName = FontNameAddPrefix(name, prefix);
  AddRenamePrefixToFont(font, prefix);
  // The font needs its new entry before FontNew takes over the old name, or the store would lose
  // it. With the prefix "HFJFMT-", "Helv" then leads to the new font and "HFJFMT-Helv" to the old
  // one.
  Mox::putEntry(Mox::entryValue(store, Font_K), newName, font);
  DocRenameFontInAnnotations(document, prefix, name);
  FontNew(store, name);
  return newName;
}
