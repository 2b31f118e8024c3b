// The fonts that comments use, in the default resources of their document, by a short name such as "Helv".
#pragma once

#include "host/api/HostTypes.h"

MoxObj FontGetDefaultStore(MoxDoc document);  // the default resources; made when missing
MoxObj FontGet(MoxObj store, HSAtom name);    // the null object when there is none
// A font by its short name or base name, one of those that every PDF reader has: "Helv" is Helvetica.
MoxObj FontNew(MoxObj store, HSAtom name);
MoxObj FontGetOrNew(MoxObj store, HSAtom name);

HSAtom FontGetAbbrevName(HSAtom baseName);  // "Helv" of "Helvetica"; the name itself for other fonts
HSAtom FontGetBaseName(HSAtom shortName);   // and back
