// Tables "HSExtra" and "HavrViewUserInterface": cabinets that last over runs.
//
// Several viewers and jobs of a person may run at once. So what they write is never a whole cabinet, but what they have
// changed in it, which goes into what the others have written meanwhile. Write after each change: a viewer may be
// killed.
#pragma once

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"

// --- Files of their own, one for each section and name -----------------------------------------------
namespace HSExtra {

// Answers the cabinet with what others have written since; what was changed here stays. The host keeps the cabinet, and
// it stays in its place in memory until it is forgotten. Ask for it again before each use: while nobody has written,
// that takes no time.
HOST_OPERATION(gHSExtraHFT, 1335, storedCabinet, HSCabinet(const char* section, const char* name));
HOST_OPERATION(gHSExtraHFT, 1336, writeStoredCabinet, void(const char* section, const char* name));
// Drops the cabinet, with all that was changed in it and not written.
HOST_OPERATION(gHSExtraHFT, 1337, forgetStoredCabinet, void(const char* section, const char* name));
// Answers what the file holds now, as a cabinet of the caller's own.
HOST_OPERATION(gHSExtraHFT, 1338, readStoredCabinet, HSCabinet(const char* section, const char* name));
// Answers the cabinets within this one that others have removed since this was last asked, as elements of a cabinet of
// the caller's own. Until then they live on, for those who still use them.
HOST_OPERATION(gHSExtraHFT, 1339, takeRemovedCabinets, HSCabinet(const char* section, const char* name));

}  // namespace HSExtra

// --- Tables in the preferences -----------------------------------------------------------------------
namespace HavrViewUserInterface {

// Puts what differs between the two cabinets into the table as it is stored by now. Takes both over; null stands for no
// entries. A table without entries is removed.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1337, changeCabinetPreference,
               void(const char* section, const char* key, HSCabinet before, HSCabinet after));

}  // namespace HavrViewUserInterface
