// The items with which a person chooses a review state, wherever they stand, and menus that are rebuilt in place.
#pragma once

#include <cstdint>
#include <deque>

#include "host/api/HavrView.h"
#include "plugin/model/CHVReviewRules.h"

// What the procedures of an item get as their client data.
struct CHVStateMenu {
  HSAtom state;
  HSAtom model;
  void* clientData;
};
using CHVStateMenus = std::deque<CHVStateMenu>;  // outlives the items

// Appends an item for each state that comments of the document can have: in a submenu for each model, where several are
// offered. The records are made anew.
// Without a filter all but the hidden models are offered. Any of the procedures may be null.
void HVAddStateMenus(HVMenu menu, HVDoc document, CHVStateMenus& records, HavrView::ExecuteProcedure* execute,
                     HavrView::ConditionProcedure* enabled, HavrView::ConditionProcedure* marked, void* clientData,
                     int32_t options, HVStateFilterProc filter);

void HVClearMenu(HVMenu menu);  // its submenus too
void HVCopyMenu(HVMenu destination, HVMenu source, int32_t index = HavrView::kMenuEnd);
void HVSquashMenu(HVMenu destination, HVMenu source);  // copies of the source's items replace its own
