// What the fonts of this machine are called: by font dialogs, in lists, and in the font store of a document.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/core/text/CHSText.h"

// The name for the font store of a font that a dialog calls by face and style: a built-in font, an installed one, or
// that with a code page ("WinCP1251+Symbol"). With `useTables`, faces of Western and East Asian code pages that look
// like built-in fonts become these. kNoAtom when nothing fits.
HSAtom FontNameFromSysFontName(std::string_view faceName, int32_t style, bool useTables = false);
// The plain style when the wanted one is missing, else a Helvetica.
HSAtom FontNameFromSysFontNameSure(std::string_view faceName, int32_t style, bool useTables = false);

// A face can name its character set by the number that Windows gives it: "Arial,204" is Cyrillic.
struct SysFontFace {
  std::string_view name;
  uint8_t charset;  // 1 when it names none
};
SysFontFace DemungeFontNameAndCharset(std::string_view platformName);
int32_t ConvertCodePageFromCharset(uint8_t charset);   // 0 when there is none
uint8_t ConvertCharsetFromCodePage(int32_t codePage);  // the same

// These convert between the name that the viewer has for an installed font and the PostScript name. Other names stay.
HSAtom EnsurePSNameForFont(HSAtom fontName);
HSAtom EnsurePDSysFontNameForFont(HSAtom psName);

// The name as lists show it: "Liberation Sans Bold", or only the family. Empty for a font without a name for people.
CHSText UINameCHSTextFromPDSysFont(PDSysFont font, bool familyOnly);
// Visits the fonts that have such a name, until the visitor answers false. Answers what it answered last.
bool FontEnumSysFonts(const std::function<bool(HSAtom fontName, const CHSText& uiName)>& visit);

bool CanAuthorWithFont(HSAtom name);  // built in or installed
