#include "plugin/ui/framework/dialogs/TDMUtils.h"

#include <vector>

#include "host/api/Core.h"

namespace TDMUtils {
namespace {

template <class Entry>
Entry filled(Entry entry, const CHSText& text, bool select, int32_t id) {
  entry.setId(id);
  entry.setText(text);
  if (select) SmartSelect(entry, true);
  return entry;
}

}  // namespace

bool IsTDMAvailable() { return Core::requestTable(Core::atomFromText("HavrViewMallowin"), 0x00050000) != nullptr; }

void SetTextAndResize(ITDMItem item, const CHSText& text, std::span<const int32_t> ignored, bool movesUpWhenShorter) {
  if (!item) return;
  const ITDMDialog dialog = TDMItemSuite::getDialog(item);
  std::vector<std::pair<ITDMItem, HVRect>> staying;
  for (int32_t id : ignored) staying.emplace_back(dialog.getItem(id), dialog.getItem(id).getBounds());
  const HVRect before = item.getBounds();
  item.setText(text);
  item.show(!text.isEmpty() || !movesUpWhenShorter);
  TDMItemSuite::fitToText(item, movesUpWhenShorter ? 0 : before.bottom - before.top);
  for (const auto& [other, bounds] : staying) other.setBounds(bounds);
}

ITDMEntry InsertStringToItemList(ITDMItem item, const CHSText& text, bool select, int32_t id) {
  const ITDMList list = item.getList();
  int32_t index = 0;
  while (index < list.getCount() && list.getEntry(index).getText() <= text) ++index;
  return filled(list.insertEntry(index), text, select, id);
}

ITDMEntry InsertStringToItemList(ITDMItem item, StrIDS text, bool select, int32_t id) {
  return InsertStringToItemList(item, miGetZString(text), select, id);
}

ITDMEntry AddStringToItemList(ITDMItem item, const CHSText& text, bool select, int32_t id) {
  return filled(item.getList().appendEntry(), text, select, id);
}

ITDMEntry AddStringToItemList(ITDMItem item, StrIDS text, bool select, int32_t id) {
  return AddStringToItemList(item, miGetZString(text), select, id);
}

ITDMListEntry AddStringToItemHierarchyList(ITDMHierarchyList list, const CHSText& text, bool select, int32_t id) {
  return filled(list.appendEntry(), text, select, id);
}

CHSText GetTextOfSelectedEntry(ITDMItem item) {
  if (const ITDMEntry entry = GetSelectedEntry(item)) return entry.getText();
  const bool isTyped = item && std::string_view(TDMItemSuite::getType(item)).starts_with("TDM Text Edit");
  return isTyped ? item.getText() : CHSText(nullptr);
}

void SetSelectedEntryByIndex(ITDMItem item, int32_t index) { SmartSelect(item.getList().getEntry(index), true); }

bool SetSelectedEntryByText(ITDMItem item, const CHSText& text) {
  const ITDMList list = item.getList();
  for (int32_t index = 0; index < list.getCount(); ++index) {
    if (list.getEntry(index).getText() != text) continue;
    SmartSelect(list.getEntry(index), true);
    return true;
  }
  return false;
}

void SmartSelect(ITDMListEntry entry, bool select) {
  if (entry && select) {
    const ITDMHierarchyList list = TDMListEntrySuite::getList(entry);
    while (const ITDMListEntry selected = list.getFirstSelectedInTree()) selected.select(false);
  }
  entry.select(select);
}

void RemoveAllEntries(ITDMItem item) {
  item.getList().removeAll();
  item.getHierarchyList().removeAll();
}

}  // namespace TDMUtils
