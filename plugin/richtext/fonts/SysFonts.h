// The fonts of this machine: finding one by its name, and what its licence allows.
#pragma once

#include <type_traits>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

// What a font is put into a file for.
enum class FontUsage { kEditing = 1, kViewing = 2 };

// Calls visit(PDSysFont) for each font, always in the same order, until it answers false.
template <class Visit>
void FontsForEach(Visit&& visit) {
  PDSysFont::enumerateFonts(
      [](PDSysFont font, void* data) { return bool((*static_cast<std::remove_reference_t<Visit>*>(data))(font)); },
      const_cast<void*>(static_cast<const void*>(&visit)));
}

PDSysFontAttributes SysFontAttributes(PDSysFont font);  // raises when its file has gone

// The first font of that name, or null. With a type ("TrueType", "Type1") only one of that type will do.
PDSysFont SysFontByName(HSAtom name, bool byPostScriptName = false, HSAtom type = kNoAtom);

bool LegalToEmbedThisSysFont(PDSysFont font, FontUsage usage);
bool SysFontIsSymbolic(PDSysFont font);
bool FontIsSymbolic(HSAtom name);  // false for built-in fonts and unknown names
