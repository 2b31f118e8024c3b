// The script with which a mailed document enters its review can ask to be taken out of it ("selfDestruct"), so that a
// saved copy does not register again.
#pragma once

#include "host/api/HostTypes.h"

// Removes the running script once it has ended, unless the document has closed by then. Does nothing for a script that
// is not one of the document's.
void RemoveRunningScriptLater(HVDoc document);

void StartScriptRemovalTerm();
