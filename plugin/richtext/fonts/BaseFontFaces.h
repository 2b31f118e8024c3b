// Families and faces of the built-in fonts: which of them is "Helvetica", bold and italic.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"

class CSSFontData;

// kNoAtom for other fonts. Times-Roman is of the family "Times".
HSAtom BaseFontGetFamilyName(HSAtom shortName);
HSAtom FamilyNameAndStyleFromBase14(HSAtom shortName, bool& bold, bool& italic);
HSAtom ExtendedBase14FontFromFamilyNameWithStyle(HSAtom family, bool bold, bool italic);
OSFontProperties BaseFontGetOSFontProperties(HSAtom shortName);

// The face for a family that a text asks for, or kNoAtom. Texts call the family of Times-Roman by that name; one that
// asks for "Times" gets an installed font. Families with a single face have it for every style.
HSAtom BaseFontOfFamily(HSAtom family, bool bold, bool italic);

// Puts a built-in font for the script that the data want, or for their generic family, into the document and notes it
// there as that of the generic family. False when it cannot be had; raises when files for the script are missing.
bool BasefontGetOrNewFromGenericFamilyAndScript(CSSFontData& data);
