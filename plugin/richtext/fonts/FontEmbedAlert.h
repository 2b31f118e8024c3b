// The warning that a comment's fonts may not be embedded, so that its text shows in others. It comes until the person
// ticks "do not show again", for letters and for symbols apart.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/richtext/fonts/CSSFontData.h"

struct FontEmbedWarning {
  CHSText message = {};
  bool symbolic = false;  // a font with symbols is among them
};

// False when a font may not be embedded; then they fill in the warning. Runs come as records, also in a cabinet. The
// font store is that of the document.
bool CanEmbedAlertInfoForSysFont(PDSysFont font, FontEmbedWarning& warning);
bool CanEmbedAlertInfoForCAgg(const CAgg::Vector& runs, MoxObj resources, FontEmbedWarning& warning);
bool CanEmbedAlertInfoForHSCab(HSCabinet runs, MoxObj resources, FontEmbedWarning& warning);
// Puts a font for each description into the document, too.
bool CanEmbedAlertInfoForVector(std::vector<CSSFontData>& list, MoxObj resources, FontEmbedWarning& warning);

// These show the warning, but only when there is something to warn of.
void ShowEmbedAlertForSysFont(HVDoc document, PDSysFont font);
void ShowEmbedAlertForCAgg(HVDoc document, const CAgg::Vector& runs);
void ShowEmbedAlertForHSCab(HVDoc document, HSCabinet runs);
