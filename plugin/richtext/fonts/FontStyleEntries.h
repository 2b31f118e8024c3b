// Family, stretch and weight of a font, as its descriptor tells them: so readers find a substitute that looks alike.
#pragma once

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

// Where the descriptor lacks them. Nothing for a dictionary that is no font.
void FontDescriptorSetStyle(MoxObj font, const OSFontProperties& style);
// From what the host knows of the font. With false the document does not become modified.
void FontEnsureStyleEntries(MoxObj font, bool markModified);

// kNoAtom when it has none. Never raises and never marks the document as modified.
HSAtom GetFontFamilyFromMoxObj(MoxObj font);

MoxObj FontDescriptorOf(MoxObj font);  // of a composite font that of its inner one; the null object for no font
