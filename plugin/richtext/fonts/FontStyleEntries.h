// Family, stretch and weight of a font, as its descriptor tells them: so readers find a substitute that looks alike.
#pragma once

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

// Adds the entries that the descriptor lacks. Does nothing to a dictionary that is no font.
void FontDescriptorSetStyle(MoxObj font, const OSFontProperties& style);
// The same with what the host knows of the font. Unless markModified, the document does not become modified.
void FontEnsureStyleEntries(MoxObj font, bool markModified);

// kNoAtom when it has none. Never raises and never marks the document as modified.
HSAtom GetFontFamilyFromMoxObj(MoxObj font);

MoxObj FontDescriptorOf(MoxObj font);  // of a composite font that of its inner one; the null object for no font
