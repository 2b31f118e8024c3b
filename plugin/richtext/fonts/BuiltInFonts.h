// The fonts that comments use without taking them along: every PDF reader has them or a substitute.
//
// Fourteen are for Western text and symbols. Seven are for Chinese, Japanese and Korean; they are offered only where
// this machine has a font of that script and the character maps, so that people see what they write.
//
// Resources call each by a short name ("HeBo"), font dictionaries by its base name ("Helvetica-Bold"). Short names
// differ by case: "HeBO" is bold and oblique.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CHSText.h"

enum class FontKind : int32_t {
  kNone = 0,
  kLatin = 1,
  kJapanese = 2,
  kTraditionalChinese = 3,
  kSimplifiedChinese = 4,
  kKorean = 5,
  kSymbols = 12,  // with an encoding of its own
};

int32_t FontStoreGetNumFonts();
HSAtom FontStoreGetNthFontName(int32_t index);  // the short name; kNoAtom outside the list

HSAtom FontGetBaseName(HSAtom shortName);                   // the name itself for other fonts
HSAtom FontGetAbbrevName(HSAtom baseName);                  // the short name; the name itself for other fonts
HSAtom FontGetAbbrevNameEx(HSAtom baseName);                // also of fonts that this machine cannot show
FontKind FontGetType(HSAtom shortName);                     // kNone for other fonts
const char* FontGetLanguage(HSAtom eitherName);             // "ENU", "JPN", "CHT", "CHS" or "KOR"; null for other fonts
bool FontGetUINameHSText(HSAtom shortName, CHSText& text);  // as lists show it; false for other fonts

int32_t FontGetScript(HSAtom shortName);  // HSScript, also of fonts that are not offered; Roman for others
bool isBase14(HSAtom shortName);
bool isBaseCID(HSAtom shortName);  // one of the seven, whether it is offered or not

void FontTerm();  // the list is made anew when somebody asks again
