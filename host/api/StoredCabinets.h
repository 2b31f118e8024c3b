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
inline constexpr HostOperation<&gHSExtraHFT, 1335, HSCabinet(const char* section, const char* name)> storedCabinet{
    "storedCabinet"};
inline constexpr HostOperation<&gHSExtraHFT, 1336, void(const char* section, const char* name)> writeStoredCabinet{
    "writeStoredCabinet"};
// Drops the cabinet, with all that was changed in it and not written.
inline constexpr HostOperation<&gHSExtraHFT, 1337, void(const char* section, const char* name)> forgetStoredCabinet{
    "forgetStoredCabinet"};
// Answers what the file holds now, as a cabinet of the caller's own.
inline constexpr HostOperation<&gHSExtraHFT, 1338, HSCabinet(const char* section, const char* name)> readStoredCabinet{
    "readStoredCabinet"};
// Answers the cabinets within this one that others have removed since this was last asked, as elements of a cabinet of
// the caller's own. Until then they live on, for those who still use them.
inline constexpr HostOperation<&gHSExtraHFT, 1339, HSCabinet(const char* section, const char* name)>
    takeRemovedCabinets{"takeRemovedCabinets"};

}  // namespace HSExtra

// --- Tables in the preferences -----------------------------------------------------------------------
namespace HavrViewUserInterface {

// Puts what differs between the two cabinets into the table as it is stored by now. Takes both over; null stands for no
// entries. A table without entries is removed.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1337,
                               void(const char* section, const char* key, HSCabinet before, HSCabinet after)>
    changeCabinetPreference{"changeCabinetPreference"};

}  // namespace HavrViewUserInterface
