// Table "QSHFT": limits for scripts, on atoms, on values and on time.
#pragma once

#include "host/api/QSHFT.h"

// This is raised when a value of a script is too large to be handed over. Nobody gets a part of it.
inline constexpr int32_t kErrorTooLargeForOneCall = 0x4003007A;
// This is raised for a Date that no file can hold, such as new Date("soon").
inline constexpr int32_t kErrorInvalidDate = 0x4003007C;

namespace QSHFT {

// Answers the atom of a word that a script of that context has given. An atom stays for the whole run, and there are
// only so many: the scripts of each document may add some, those of the person more. Raises when there is no room.
// Without a context it counts for the document whose script runs, if one does.
inline constexpr HostOperation<&gQSHFT, 1404, HSAtom(QSContext context, const char* word)> atomOfScript{"atomOfScript"};

// Reads the clock by which scripts are judged, in nanoseconds: it stands while a dialog is open, and while other
// programs have the processor.
inline constexpr HostOperation<&gQSHFT, 1406, int64_t()> timeOfScripts{"timeOfScripts"};

}  // namespace QSHFT
