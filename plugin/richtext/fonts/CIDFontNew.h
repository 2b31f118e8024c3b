// The inner dictionaries of the built-in Chinese, Japanese and Korean fonts: measures and widths, no program.
#pragma once

#include "host/api/HostTypes.h"

// Each makes what goes under /DescendantFonts of the font with that base name.
MoxObj CIDFontNewJapan1(MoxObj store, HSAtom baseName);
MoxObj CIDFontNewCNS1(MoxObj store, HSAtom baseName);
MoxObj CIDFontNewGB1(MoxObj store, HSAtom baseName);
MoxObj CIDFontNewKorea1(MoxObj store, HSAtom baseName);
