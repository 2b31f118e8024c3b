// Which module the texts, dialogs and pictures come from: a library of the user's language, or the
// plug-in itself, which speaks English.
#pragma once

// Finds the language in the preferences or in HAVR_LANG and opens its library, "Marqel.FRA" for
// French. Without one the plug-in's own resources serve. Always true.
bool mdCommonInit();

void* mdGetLocaleDependentResourceHandle();
