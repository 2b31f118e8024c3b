// Fonts of this machine as fonts of a document, embedded where their licence allows it.
#pragma once

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/richtext/fonts/ContentFont.h"

// What FontNew does for names that no built-in font has. Raises when the character map of the font is missing.
MoxObj FontNewFromSysFont(MoxObj store, HSAtom name, bool byPostScriptName, bool noOpenType);

// A dictionary for the font; the null object when the host makes none.
MoxObj PDEMoxObjFromPDSysFont(PDSysFont font, MoxDoc document, bool tryEmbed, bool allowOpenType);

// A font to write page contents with; none when the host makes none. With `identity` its codes are the glyphs
// themselves, which only a font without any protection can have. Never raises.
ContentFont FontNewFromSysFontAndEncoding(PDSysFont font, bool identity, bool embed, bool allowOpenType);
// The same for an installed font that is not built in, embedded and with glyphs for codes.
ContentFont FontNew_Identity(HSAtom name, bool byPostScriptName);
