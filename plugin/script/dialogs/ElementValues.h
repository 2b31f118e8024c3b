// What load() puts into the items of a script's dialog, and what store() reads from them. docs/scripts.md has the
// forms.
#pragma once

#include <map>

#include "plugin/core/values/CAgg.h"
#include "plugin/ui/framework/dialogs/ITDMHandles.h"

enum class ElementKind { list, text, boolean, hierarchy, picture, range, lines, table, other };
ElementKind classify(ITDMItem item, bool forLoad);

// Pictures are not its business.
class ElementValues {
 public:
  void load(ITDMItem item, CAgg& value);
  void store(ITDMItem item, CAgg& out);  // leaves `out` alone for an item without a value

 private:
  struct Table {
    std::map<CEStr, int32_t, CEStrLessNumbersFirst> columns;  // the host's id for each key
    std::vector<int32_t> rows;
  };

  void LoadMultiColumnListView(ITDMItem item, CAgg& value);
  void StoreMultiColumnListView(ITDMItem item, CAgg& out);

  std::map<int32_t, Table> listColumnState_;  // by the id of the item
};
