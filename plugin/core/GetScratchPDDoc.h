// One document without pages, for objects that never go into a user's file: drag pictures, samples
// in dialogs, what is measured before it is drawn.
#pragma once

#include "host/api/HostTypes.h"

// Null when there is none yet and none is to be made.
PDDoc GetScratchPDDoc(bool create);
// Closes it when the plug-in is unloaded.
void closeScratchPDDoc();
