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

bool LegalToEmbedThisSysFont(PDSysFont font);  // in a file whose text others may go on writing
