// The spelling service (see host/api/Spell.h): its clients, and the menu Edit > Check Spelling that lists them.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

// The menu's shortcut key checks what is selected, if a client can check that, else everything.
void addSpellingMenu(HVMenu editMenu);

void provideSpelling();

}  // namespace viewer
