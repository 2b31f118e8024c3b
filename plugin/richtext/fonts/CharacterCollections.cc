/*
 * Finds the character map and font that belong to an East Asian script, by script number or by the
 * name of a character collection, and recognises and reports the error raised when their files are
 * not installed.
 */
#include "plugin/richtext/fonts/CharacterCollections.h"

#include <algorithm>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"

namespace {

constinit const CharacterCollection kCollections[] = {
    {kScriptJapanese, "Japan", KanjiEncoding_K, KaGo_K, 0x40030053},
    {kScriptTraditionalChinese, "CNS", CHTEncoding_K, MHei_K, 0x40030051},
    {kScriptSimplifiedChinese, "GB", CHSEncoding_K, STSo_K, 0x40030050},
    {kScriptKorean, "Korea", KOREncoding_K, HySm_K, 0x40030052},
};

const CharacterCollection* find(const auto& isWanted) {
  const auto* const found = std::ranges::find_if(kCollections, isWanted);
  return found == std::end(kCollections) ? nullptr : found;
}

}  // namespace

const CharacterCollection* CollectionOfScript(int32_t script) {
  return find([script](const CharacterCollection& collection) { return collection.script == script; });
}

const CharacterCollection* CollectionOfOrdering(HSAtom ordering) {
  const std::string_view name = Core::atomText(ordering);
  // The table has only the start of the name, so Japan1 and Japan2 both find Japan.
  return find([name](const CharacterCollection& collection) { return name.starts_with(collection.ordering); });
}

bool IsMissingCollection(int32_t error) {
  // The number is in the low 16 bits, the system in the 8 above: 0x40030053 is number 0x53 of
  // system 3. That number counts only for system 3, 0x50 to 0x52 for any.
  const int32_t number = error & 0xFFFF, system = error >> 16 & 0xFF;
  return (0x50 <= number && number <= 0x52) || (number == 0x53 && system == 3);
}

void ReportMissingCollection(int32_t error, MoxDoc document) {
  HavrView::reportMissingResource(PDModel::documentFromObjectStore(document), error & 0xFFFF, "");
}
