// "Go Back Online": from an offline copy back to the document on the web.
#pragma once

#include "host/api/HostTypes.h"

// Saves the copy, opens its address and closes the copy. False, after an alert, when the address could not be opened;
// true also for a document that is no offline copy.
bool ShowDiscussTDMDialog(HVDoc copy);
