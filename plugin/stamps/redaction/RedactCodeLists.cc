/*
 * Shows code sets and codes as entries of a dialog list and turns a selection back into places.
 * Both fill functions empty the list first and end with a placeholder if nothing was added; its id
 * lets GetSelectedPlaces pass over it. GetNthCodeSet skips removed sets as FillSetListItem does,
 * so a selected place leads back to the set it stands for.
 */
#include "plugin/stamps/redaction/RedactCodeLists.h"

#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/redaction.h"

namespace {

constexpr int32_t kPlaceholderId = -1;

void add(ITDMItem list, const CHSText& name, int32_t selected) {
  // The count before the addition serves as the place of the new entry, so -1 selects none.
  TDMUtils::AddStringToItemList(list, name, list.getList().getCount() == selected);
}

void addPlaceholderIfEmpty(ITDMItem list, StrIDS text) {
  if (list.getList().getCount() == 0) TDMUtils::AddStringToItemList(list, text, false, kPlaceholderId);
}

}  // namespace

RedactCodeSet* GetNthCodeSet(int32_t place, RedactCodeSets& sets) {
  // With A, a removed B and C, place 1 gives C, as B does not use up the count.
  for (RedactCodeSet& set : sets)
    if (!set.isRemoved && place-- == 0) return &set;
  return nullptr;
}

void FillSetListItem(ITDMItem list, const RedactCodeSets& sets, int32_t selected) {
  TDMUtils::RemoveAllEntries(list);
  for (const RedactCodeSet& set : sets)
    if (!set.isRemoved) add(list, set.name, selected);
  addPlaceholderIfEmpty(list, IDS_REDACT_NO_SETS);
}

void FillCodeListItem(ITDMItem list, const RedactCodeSet* set, int32_t selected) {
  TDMUtils::RemoveAllEntries(list);
  if (set)
    for (const RedactCode& code : set->codes) add(list, code.name, selected);
  addPlaceholderIfEmpty(list, IDS_REDACT_NO_CODES);
}

std::vector<int32_t> GetSelectedPlaces(ITDMItem item) {
  const ITDMList list = item.getList();
  std::vector<int32_t> places;
  for (int32_t place = 0; place < list.getCount(); ++place)
    if (const ITDMEntry entry = list.getEntry(place); entry.isSelected() && entry.getId() != kPlaceholderId)
      places.push_back(place);
  return places;
}

int32_t GetSelectedPlace(ITDMItem list) {
  const std::vector<int32_t> places = GetSelectedPlaces(list);
  return places.size() == 1 ? places.front() : -1;
}
