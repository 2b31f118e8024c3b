// What the codes of simple fonts stand for: encodings and maps to Unicode that all fonts of a document share.
//
// They lie in the font store under the names "PDFDocEncoding", "WinCP1250", "WinCP1251", "WinCP1252" and
// "WinCP1253". All functions answer the null object for other names; PDFDocEncoding needs no map to Unicode.
#pragma once

#include "host/api/HostTypes.h"

MoxObj EncodingGet(MoxObj store, HSAtom name);
MoxObj EncodingNew(MoxObj store, HSAtom name);  // never raises
MoxObj EncodingGetOrNew(MoxObj store, HSAtom name);

MoxObj ToUnicodeGet(MoxObj store, HSAtom name);
MoxObj ToUnicodeNew(MoxObj store, HSAtom name);
MoxObj ToUnicodeGetOrNew(MoxObj store, HSAtom name);
