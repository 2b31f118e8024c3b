/*
 * Looks up its item once, on construction, so the panel has to be in its group by then.
 */
#include "plugin/ui/properties/edits/CTDMPropsEdit.h"

#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

CTDMPropsEdit::CTDMPropsEdit(CTDMMarqelPropsPanel& panel, const char* id, std::vector<HSAtom> keys)
    : panel_(panel), item_(panel.getPanelItem(id)), keys_(std::move(keys)) {}

bool CTDMPropsEdit::isEnabled() const { return isApplicable_ && panel_.mayEdit(); }
