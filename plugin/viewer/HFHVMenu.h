// Items that the plug-in adds to menus of the viewer.
//
//   HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd,
//                         {.name = "Marqel:Delete", .title = IDS_DELETE, .execute = &doDelete, .data = this});
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/api/HavrView.h"
#include "resources/StrIDS.h"

// One reference to a menu or an item, given back at the end of its scope.
struct ReleaseMenuReference {
  void operator()(HVMenu menu) const { HavrView::releaseMenu(menu); }
  void operator()(HVMenuItem item) const { HavrView::releaseMenuItem(item); }
};
using HVMenuReference = std::unique_ptr<HVMenuRec, ReleaseMenuReference>;
using HVMenuItemReference = std::unique_ptr<HVMenuItemRec, ReleaseMenuReference>;

inline constexpr StrIDS kNoTitle{-1};

struct HFHVMenuItemParts {  // what is null or zero is left out
  const char* name = nullptr;
  StrIDS title = kNoTitle;
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  HavrView::ConditionProcedure* marked = nullptr;
  HavrView::ConditionProcedure* visible = nullptr;
  void* data = nullptr;  // what all four get
  HVMenu submenu = nullptr;
  char shortcut = 0;
  uint16_t modifiers = 0;
  HVIconBundle icon = nullptr;
};

// Both add the item before the index; HavrView::kMenuEnd appends it. Without a title, the first one leaves the item's
// text empty, and the second one takes its name.
void HFHVMenuAddMenuItemEx(HVMenu menu, int32_t index, const HFHVMenuItemParts& item);
void HFHVMenuAddMenuItemSuper(HVMenu menu, int32_t index, const HFHVMenuItemParts& item);
void HFHVMenuAddSeparator(HVMenu menu, int32_t index, HavrView::ConditionProcedure* visible = nullptr,
                          void* data = nullptr);
inline void HFHVMenuAppend(HVMenu menu, HVMenuItemReference item) {  // nothing for null
  if (item) HavrView::addMenuItem(menu, item.get(), HavrView::kMenuEnd);
}

// Where the item of that name stands in the menu; HavrView::kMenuEnd when it does not. Raises for null.
int32_t GetMenuItemIndexSafe(HVMenu menu, const char* name);

// The name for an item that many menus have: "Menu:name". Raises for a null menu and an empty name.
std::string MakeUniqueMenuItemName(HVMenu menu, std::string_view name);
