// The fonts that comments use in a document, each under a short name such as "Helv".
//
// They lie in the default resources of the document's interactive form, where form fields have theirs too.
// From a document and a name to a font that content can refer to:
//
//   const MoxObj font = FontGetOrNew(FontGetDefaultStore(document), Helv_K);
//
// A name is one of BuiltInFonts.h, that of a font of this machine ("LiberationSans-Bold"), or that with a
// Windows code page ("WinCP1251+Symbol"; see SystemFontNames.h).
#pragma once

#include "host/api/HostTypes.h"

MoxObj FontGetDefaultStore(MoxDoc document);  // made when missing

MoxObj FontGet(MoxObj store, HSAtom name);  // the null object when there is none
// The null object for a name that no font has. Raises when the files of a Chinese, Japanese or Korean font are
// missing (see CharacterCollections.h).
MoxObj FontGetOrNew(MoxObj store, HSAtom name);
void FontDelete(MoxObj store, HSAtom name);

// Takes the place of a font of that name. The two switches are for fonts of this machine: whether the name is the
// PostScript name, and whether an OpenType program must not go into the document as it is.
MoxObj FontNew(MoxObj store, HSAtom name, bool byPostScriptName = false, bool noOpenType = false);
