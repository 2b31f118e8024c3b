// The fonts of this machine: finding one by its name, and what its licence allows.
#pragma once

#include <type_traits>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

// Calls visit(PDSysFont) for each font, always in the same order, until it answers false.
template <class Visit>
void FontsForEach(Visit&& visit) {
  PDSysFont::enumerateFonts(
      [](PDSysFont font, void* data) { return bool((*static_cast<std::remove_reference_t<Visit>*>(data))(font)); },
      const_cast<void*>(static_cast<const void*>(&visit)));
}

PDSysFontAttributes SysFontAttributes(PDSysFont font);  // raises when its file has gone

PDSysFont SysFontByName(HSAtom name, bool byPostScriptName = false);  // the first of that name, or null

// Others may go on writing text in the file, unless it is only for display and print.
bool LegalToEmbedThisSysFont(PDSysFont font, bool forEditing = true);
// Of several of that name the first that may be embedded; else the first, or null.
PDSysFont PDSysFontByNameForUsage(HSAtom name, bool forEditing);

bool SysFontIsSymbolic(PDSysFont font);  // has symbols in place of letters
bool FontIsSymbolic(HSAtom name);        // the same of an installed font; false for built-in ones
