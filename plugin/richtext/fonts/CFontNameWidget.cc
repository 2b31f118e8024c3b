/*
 * Gathers the fonts that a person can choose from and keeps a control in step with them. Loading
 * fills one vector for each group, and setFontNames then hands the control the texts together with
 * the addresses of the entries. An item is later recognised by that address, so the vectors and
 * the two optional entries must not change or go while the control still shows them. Hence
 * loadAllFonts comes before setFontNames, and items are removed before their entries. Choosing
 * works both ways: from a name to an item, and from an item to a name or a font in the document.
 */
#include "plugin/richtext/fonts/CFontNameWidget.h"

#include <algorithm>
#include <string_view>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CharacterCollections.h"
#include "plugin/richtext/fonts/ContentFont.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/FontStyleEntries.h"
#include "plugin/richtext/fonts/SysFonts.h"
#include "plugin/richtext/fonts/SystemFontNames.h"
#include "resources/strings/fonts.h"

namespace {

using FontNameData = CFontNameWidget::FontNameData;

struct BaseFamily {
  const CLazyAtom& name;
  StrIDS shownName;
};
constinit const CLazyAtom Times_K("Times");
// Stands for the built-in fonts when the list shows families. They appear in this order, as
// nothing sorts them.
constinit const BaseFamily kBaseFamilies[] = {{Courier_K, IDS_FONT_COURIER},
                                              {Helvetica_K, IDS_FONT_HELV},
                                              {Times_K, IDS_FONT_TIMES_ROMAN},
                                              {Symbol_K, IDS_FONT_SYMBOL},
                                              {ZapfDingbats_K, IDS_FONT_ZAPF_DINGBATS}};

// Such a font comes with the viewer, so everybody who has the viewer has the font.
bool isTovraFont(HSAtom name) {
  // Compares only the start, with case, so "DejaVuSans-Bold" counts too.
  const std::string_view text = Core::atomText(name);
  return text.starts_with("Liberation") || text.starts_with("DejaVu");
}

// Fonts for scripts that need shaping are of use only where the file can bring them along.
bool isForComments(PDSysFont font) {
  const int32_t script = PDSysFont::fontScript(font);
  return script == kScriptRoman || CollectionOfScript(script) || LegalToEmbedThisSysFont(font);
}

// Four faces that show the same family name leave one entry, that of the face loaded first: the
// stable sort keeps equal names in their order, and unique drops all but the first of neighbours.
void sortByName(std::vector<FontNameData>& fonts) {
  std::ranges::stable_sort(fonts, {}, &FontNameData::uiName);
  const auto rest = std::ranges::unique(fonts, {}, &FontNameData::uiName);
  fonts.erase(rest.begin(), rest.end());
}

}  // namespace

// --- Fonts to choose from -----------------------------------------------------------------------------------

void CFontNameWidget::loadAllFonts() {
  if (has(kDocumentFonts)) loadFontsFromDoc();
  if (has(kBuiltInFonts)) loadBasefonts();
  if (has(kSystemFonts)) loadSystemFonts();
  // An existing entry is kept, since the control may hold its address.
  if (!has(kVariesEntry) || varies_) return;
  varies_.emplace();
  HavrViewUserInterface::textOfNumber(varies_->uiName.get(), 0);
  varies_->name = varies_->uiName.getHSAtom();
}

void CFontNameWidget::reloadDocFonts(MoxDoc document) {
  // Noted even when the list shows no document fonts, because nameOfAbsentFont looks into this
  // document.
  document_ = document;
  if (!has(kDocumentFonts)) return;
  clearFontList();  // its entries are about to go
  loadFontsFromDoc();
  setFontNames();
}

void CFontNameWidget::loadFontsFromDoc() {
  // Cleared before the test, so that a widget left without a document does not keep the fonts of
  // the former one.
  documentFonts_.clear();
  if (!document_) return;
  Mox::enumerateEntries(
      PIMoxDictEnsure(FontGetDefaultStore(document_), Font_K),
      [](MoxObj key, MoxObj font, void* widget) {
        auto& self = *static_cast<CFontNameWidget*>(widget);
        if (auto entry = self.documentFont(Mox::nameValue(key), font)) self.documentFonts_.push_back(*std::move(entry));
        return true;
      },
      this);
  sortByName(documentFonts_);
}

// No result for built-in fonts, which have entries anyway, and for fonts that do not tell their family.
std::optional<FontNameData> CFontNameWidget::documentFont(HSAtom key, MoxObj font) const {
  const HSAtom shortName = FontGetAbbrevName(key);
  if (isBase14(shortName) || isBaseCID(shortName)) return std::nullopt;
  const MoxObj descriptor = FontDescriptorOf(font);
  if (!descriptor || !Mox::hasEntry(descriptor, FontFamily_K)) return std::nullopt;

  const ContentFont content = ContentFont::of(font);
  PDSysFontAttributes attributes;
  PDFEditRead::contentFontAttributes(content.get(), &attributes, sizeof attributes);
  FontNameData entry;
  entry.name = has(kFamilies) ? GetFontFamilyFromMoxObj(font) : attributes.name;
  // A family gets no resource name, so getFontFromSelection answers kNoAtom for it.
  if (!has(kFamilies)) {
    entry.resourceName = key;
    FontGetUINameHSText(FontGetAbbrevName(entry.name), entry.uiName);
  }
  // The shown name comes from the first source that has one: the font store, which is asked only
  // for single fonts, then the installed font, then the plain name.
  const PDSysFont installed = PDSysFont::fontForContentFont(content.get(), 1);
  if (entry.uiName.isEmpty() && installed) entry.uiName = UINameCHSTextFromPDSysFont(installed, has(kFamilies));
  if (entry.uiName.isEmpty()) entry.uiName = Core::atomText(entry.name);
  return entry;
}

void CFontNameWidget::loadBasefonts() {
  baseFonts_.clear();
  if (has(kFamilies)) {
    for (const auto& [name, shownName] : kBaseFamilies) {
      FontNameData& entry = baseFonts_.emplace_back();
      entry.name = name;
      entry.uiName.set(shownName);
    }
    return;
  }
  for (int32_t i = 0; i < FontStoreGetNumFonts(); ++i) {
    const HSAtom font = FontStoreGetNthFontName(i);
    if (isBaseCID(font)) continue;
    FontNameData& entry = baseFonts_.emplace_back();
    // `name` is what selectWithName compares, `resourceName` what getFontFromSelection hands to
    // the font store; the two can differ.
    entry.name = FontGetBaseName(font);
    entry.resourceName = font;
    FontGetUINameHSText(font, entry.uiName);
  }
}

void CFontNameWidget::loadSystemFonts() {
  hostFonts_.clear();
  otherFonts_.clear();
  FontsForEach([this](PDSysFont font) {
    FontNameData entry;
    entry.uiName = UINameCHSTextFromPDSysFont(font, has(kFamilies));
    // Returning true goes on with the next font, so a font without a name to show is merely left
    // out.
    if (entry.uiName.isEmpty() || !isForComments(font)) return true;
    const HSAtom name = PDSysFont::fontName(font);
    entry.name = has(kFamilies) ? PDSysFont::fontFamilyName(font) : name;
    if (!has(kFamilies)) entry.resourceName = name;
    (isTovraFont(name) ? hostFonts_ : otherFonts_).push_back(std::move(entry));
    return true;
  });
  // Each group is sorted by itself, so equal names vanish only within a group.
  sortByName(hostFonts_);
  sortByName(otherFonts_);
}

// --- Showing them -----------------------------------------------------------------------------------------------

void CFontNameWidget::append(const std::vector<FontNameData>& fonts) {
  // Hands over the address of the element in the vector; a copy in the loop variable would leave
  // the control with a dangling pointer.
  for (const FontNameData& font : fonts) appendItem(font.uiName, &font);
}

void CFontNameWidget::setFontNames() {
  // Has to come before the reset, as an item may still point to absent_.
  clearFontList();
  absent_.reset();
  if (has(kDocumentFonts)) {
    append(documentFonts_);
    // Without document fonts there is no separator, or the list would begin with one.
    if (getNumItems() > 0) appendSeparator();
  }
  if (has(kBuiltInFonts)) {
    append(baseFonts_);
    appendSeparator();
  }
  if (has(kSystemFonts)) {
    append(hostFonts_);
    appendSeparator();
    append(otherFonts_);
  }
}

// The two entries of their own stand at the end.
int32_t CFontNameWidget::findItem(const FontNameData* data) {
  // Searches from the end, where those entries are. An empty list starts at -1, which is also the
  // answer when nothing is found.
  int32_t index = getNumItems() - 1;
  while (index >= 0 && getItemData(index) != data) --index;
  return index;
}

bool CFontNameWidget::isShown(const std::optional<FontNameData>& entry, int32_t index) {
  // Compares addresses, not names: a font that happens to have the same name is not taken for the
  // entry.
  return entry && getItemData(index) == &*entry;
}

// The entry must have a value. It is appended only when no item shows it yet, so repeated calls do
// not double it.
void CFontNameWidget::showAndSelect(const std::optional<FontNameData>& entry) {
  if (findItem(&*entry) < 0) appendItem(entry->uiName, &*entry);
  setSelection(findItem(&*entry));
}

// Takes away the item, not the entry: varies_ keeps its value and can be shown again.
void CFontNameWidget::remove(const std::optional<FontNameData>& entry) {
  if (!entry) return;
  if (const int32_t index = findItem(&*entry); index >= 0) deleteItem(index);
}

// --- Choosing ------------------------------------------------------------------------------------------------------

void CFontNameWidget::selectWithName(HSAtom name) {
  // Without a selection the index is -1 and the name kNoAtom, so asking for kNoAtom then changes
  // nothing.
  if (getFontNameFromSelection(getSelection()) == name) return;
  remove(varies_);
  remove(absent_);
  absent_.reset();
  // The first item with the name wins, so a font of the document comes before a built-in or
  // installed one of the same name.
  for (int32_t index = 0; index < getNumItems(); ++index)
    if (const FontNameData* const data = getItemData(index); data && data->name == name) return setSelection(index);
  if (!has(kAbsentFontEntry)) return selectNone();

  FontNameData entry;
  entry.name = FontGetAbbrevName(name);
  entry.uiName = nameOfAbsentFont(entry.name);
  if (entry.uiName.isEmpty()) return clearSelection();
  // Moved into the member before it is shown, because the control keeps the address and the local
  // entry ends with this call.
  absent_ = std::move(entry);
  showAndSelect(absent_);
}

CHSText CFontNameWidget::nameOfAbsentFont(HSAtom name) const {
  CHSText shown;
  if (isBaseCID(name) && FontGetUINameHSText(name, shown)) return shown;
  if (!document_) return CHSText(Core::atomText(name));
  if (const PDFont font = PDModel::fontFromObject(FontGet(FontGetDefaultStore(document_), name))) {
    char baseName[64] = "";
    PDModel::fontBaseName(font, baseName, sizeof baseName);
    return baseName;
  }
  // A font found nowhere is shown by its name only in a list of families. Otherwise the text is
  // usually empty, and selectWithName then clears the selection.
  return has(kFamilies) ? CHSText(Core::atomText(name)) : shown;
}

void CFontNameWidget::selectNone() {
  // Cleared first, so that the item is no longer selected when it is deleted.
  clearSelection();
  remove(varies_);
}

void CFontNameWidget::addAndSelectVariesEntry() {
  // Does nothing without kVariesEntry or before loadAllFonts, which makes the entry.
  if (varies_) showAndSelect(varies_);
}

HSAtom CFontNameWidget::getFontNameFromSelection(int32_t index) {
  const FontNameData* const data = getItemData(index);
  // For the "Varies" entry this is its own label as an atom, not a font; selectionIsVariesEntry
  // tells them apart.
  return data ? data->name : kNoAtom;
}

HSAtom CFontNameWidget::getFontFromSelection(int32_t index, MoxDoc document) {
  const FontNameData* const data = getItemData(index);
  const HSAtom name = data ? data->resourceName : kNoAtom;
  // Separators, families and the two special entries end here, as they have no resource name.
  if (name == kNoAtom) return kNoAtom;
  // A failure in the host becomes false here. Only a missing collection is reported to the user;
  // after any other error the caller just gets kNoAtom.
  if (guarded([&] { FontGetOrNew(FontGetDefaultStore(document), name); })) return name;
  if (const int32_t error = Core::errorCode(); IsMissingCollection(error)) ReportMissingCollection(error, document);
  return kNoAtom;
}
