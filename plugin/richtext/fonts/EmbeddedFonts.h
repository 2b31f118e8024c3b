// Font programs that a document brings along. Their licence may allow to show them, but not to write with them.
//
// Nothing in Marqel calls these but richtext/flow.
#pragma once

#include "host/api/HostTypes.h"

// The null object for composite fonts, for fonts without a descriptor and for what is no font.
MoxObj SingleByteFontDescriptor(MoxObj font);

bool IsSingleByteFontEmbedded(MoxObj font);  // false for composite fonts
bool IsLegallyEmbeddedForEdit(MoxObj font);  // false, too, when this machine does not know the font
void UnembedFont(MoxObj font);               // takes the program out; composite fonts keep theirs

// When a comment is about to be written with a font whose embedded program is not for that: the old font gets a new
// name and everything written with it follows; a new font takes the place. Without `force` only where an installed
// font does not stand in for it anyway. Answers the new name of the old font, or kNoAtom when nothing was to do.
HSAtom MakeDocSafeForFont(MoxDoc document, HSAtom name, bool force);
