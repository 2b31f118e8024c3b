// Code sets and codes in the lists of a dialog. Places count only the sets that are not removed; a list without
// anything to show has one entry that says so, and that is no set or code.
#pragma once

#include "plugin/stamps/redaction/RedactCodeSet.h"
#include "plugin/ui/framework/dialogs/ITDMHandles.h"

RedactCodeSet* GetNthCodeSet(int32_t place, RedactCodeSets& sets);  // null outside

// These fill a list, and select the entry at that place, if there is one.
void FillSetListItem(ITDMItem list, const RedactCodeSets& sets, int32_t selected = -1);
void FillCodeListItem(ITDMItem list, const RedactCodeSet* set, int32_t selected = -1);  // the set may be null

std::vector<int32_t> GetSelectedPlaces(ITDMItem list);  // ascending
int32_t GetSelectedPlace(ITDMItem list);                // -1 unless there is just one
