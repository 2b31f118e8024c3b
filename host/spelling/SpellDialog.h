// The dialog "Check Spelling".
#pragma once

#include "host/api/Spell.h"

namespace viewer {

// Returns when the person closes the dialog. Tells them when there is no dictionary.
void runSpellDialog(SpellCheckParam& client, HVDoc document);

}  // namespace viewer
