// Cabinets of our own that last over runs, each in a file named after its section and its name.
//
// Everybody who acquires a cabinet gets the same one. It is written when the last has released it, and stays in
// memory until the next idle time, for those who come back soon. Other viewers and jobs of the person may have it, too:
// what is written is what was changed here, and each acquire brings in what they have written. Save after each change:
// a viewer may be killed.
#pragma once

#include "plugin/core/values/HSCab.h"

HSCabinet HSCabAcquireLocal(const char* section, const char* name);
void HSCabReleaseLocal(HSCabinet cabinet);
void HSCabDiscardLocal(HSCabinet cabinet);            // the last release writes nothing
void HSCabSaveLocal(HSCabinet cabinet);               // writes it now
void HSCabCancelIdleReleaseLocal(HSCabinet cabinet);  // does not wait for the idle time

// What is in the file now, as a cabinet of the caller's own.
HSCabinetOwner HSCabAcquireLocalTemp(const char* section, const char* name);

// Bracket the life of the plug-in. The last release writes all cabinets that are still in use.
void HSCabUtilsAcquire();
void HSCabUtilsRelease();
