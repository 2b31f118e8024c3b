/*
 * Caches, by document, the items that plug-in commands want in its message bar. A refresh marks
 * the document as stale and defers one pass, which asks the global commands again, stores their
 * sorted answers and reports that the interface changed. Readers get that cache, so reading runs
 * no command. Names that were closed are kept beside the items and filtered out at reading.
 */
#include "host/commands/StatusItems.h"

#include <algorithm>
#include <map>
#include <set>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/commands/Commands.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/InterfaceState.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/StatusItems.h"

namespace viewer {
namespace {

// `items` has the highest priority first. `closed` is kept apart from it, so a closed item stays
// hidden when a refresh without `reopen` replaces the items.
struct Bar {
  std::vector<StatusItem> items;
  std::set<HSAtom> closed;
};

struct Bars {
  std::map<HVDoc, Bar> ofDocuments;
  std::set<HVDoc> stale;
};

Bars& bars() {
  static auto& all = *new Bars;
  return all;
}

bool isLive(HVDoc document) {
  const ShownDocument* shown = findShown(document);
  return shown && shown->isLive();
}

StatusItem itemOf(HSAtom name, const HSCabinetRec& properties) {
  const auto atomAt = [&](const char* key) { return properties.valueOr(key, AtomValue{kNoAtom}).atom; };
  const auto textAt = [&](const char* key) { return properties.text(key) ? utf8Of(properties.text(key)) : ""; };
  // The pointer is untyped, so its type name is checked before the cast; another type gives no
  // icon.
  const PointerValue* icon = properties.get<PointerValue>("MDCE:Icon");
  return {.name = name,
          .icon = icon && icon->typeName() == "HVIcon" ? static_cast<HVIconBundle>(icon->pointer()) : nullptr,
          .description = textAt("MDCE:Description"),
          .instructions = textAt("MDCE:Instructions"),
          .toolbar = atomAt("MDCE:ToolBar"),
          .floatingToolbar = atomAt("MDCE:FloatingToolBar"),
          .helpPage = atomAt("MDCE:TaskPanel"),
          .priority = properties.valueOr("MDCE:Priority", uint32_t(properties.valueOr("MDCE:Priority", int32_t(0))))};
}

// Any document can be typed on. Only one whose author has granted that for readers says so of itself.
bool isOffered(HSAtom name, HVDoc document) {
  if (name != atom("TypewriterToolStatus")) return true;
  const MoxObj catalog = Mox::documentCatalog(PDModel::objectStore(HavrView::modelDocumentOf(document)));
  const MoxObj grants = Mox::entryValue(catalog, atom("Perms"));
  return Mox::objectType(grants) == kMoxDictionary && Mox::entryValue(grants, atom("UR3"));
}

std::vector<StatusItem> askCommands(HVDoc document) {
  std::vector<StatusItem> items;
  for (const HSAtom name : globalCommandNames()) {
    // With a shield around each command, one that fails loses its own item and the others keep
    // theirs.
    shielded([&] {
      if (!isOffered(name, document)) return;
      const OwnedCabinet properties = propertiesFor(HavrView::globalCommand(name), document, "IsMDCEItem");
      if (properties->valueOr("IsMDCEItem", false) && properties->valueOr("MDCE:Active", false))
        items.push_back(itemOf(name, *properties));
    });
  }
  // Equal priorities keep the order of globalCommandNames.
  std::ranges::stable_sort(items, std::greater(), &StatusItem::priority);
  return items;
}

void refreshStale(void*) {
  // Emptied before the commands are asked, so that a refresh which they cause finds the set empty
  // and defers another pass instead of being lost.
  for (const HVDoc document : std::exchange(bars().stale, {})) {
    if (!isLive(document)) continue;
    std::vector<StatusItem> items = askCommands(document);
    bars().ofDocuments[document].items = std::move(items);
  }
  std::erase_if(bars().ofDocuments, [](const auto& entry) { return !isLive(entry.first); });
  interfaceChanged();
}

void refresh(HVDoc document, bool reopen) {
  if (!isLive(document)) return;
  if (reopen) bars().ofDocuments[document].closed.clear();
  // Must come before the insert: an empty set means that no pass is waiting. Three refreshes in a
  // row defer one call.
  if (bars().stale.empty()) callDeferred(&refreshStale, nullptr);
  bars().stale.insert(document);
}

// Answers the items as the commands last told them.
std::vector<StatusItem> statusItemsOf(HVDoc document) {
  const auto bar = bars().ofDocuments.find(document);
  if (bar == bars().ofDocuments.end()) return {};
  std::vector<StatusItem> items = bar->second.items;
  std::erase_if(items, [&](const StatusItem& item) { return bar->second.closed.contains(item.name); });
  return items;
}

void closeStatusItem(HVDoc document, HSAtom name) {
  // Makes the entry if the document has none yet, so the name is hidden once items arrive.
  bars().ofDocuments[document].closed.insert(name);
  interfaceChanged();
}

}  // namespace

void provideStatusItems() {
  showStatusItemsOf({&statusItemsOf, &closeStatusItem});
  gHavrViewHFT->provide<HavrView::refreshStatusItems, &refresh>();
}

}  // namespace viewer
