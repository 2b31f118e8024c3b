// Asks for the function tables that the host and other plug-ins serve, and keeps them in their globals.
#pragma once

#include <cstdint>

#include "host/api/HostTable.h"

// The table at that version (major << 16 | minor) or a newer one that we know. False, and a null
// table, when nobody serves it.
bool GetRequestedHFT(const char* name, uint32_t version, HFT* table);

// Takes the tables without which the plug-in does not load at all.
bool acquireSetupTables();
// Takes the tables without which the plug-in stays inactive: other plug-ins, which offer some of them, are loaded by
// now. Takes what is there of the optional ones, too.
bool acquireImportTables();
