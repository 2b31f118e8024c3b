// The warning that a comment's fonts may not be embedded, so that others see the comment differently. It comes until
// the person ticks "do not show again", for letters and for symbols apart.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"
#include "host/api/PDSysFont.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/richtext/fonts/CSSFontData.h"

struct FontEmbedWarning {
  CHSText message;
  bool symbolic = false;  // a font with symbols is among them
};

// False when a font may not be embedded; then they fill in the warning. The font store is that of the document.
bool CanEmbedAlertInfoForSysFont(PDSysFont font, FontEmbedWarning& warning);
bool CanEmbedAlertInfoForCAgg(const CAgg::Vector& runs, MoxObj resources, FontEmbedWarning& warning);
bool CanEmbedAlertInfoForHSCab(HSCabinet runs, MoxObj resources, FontEmbedWarning& warning);

void ShowEmbedAlert(HVDoc document, const FontEmbedWarning& warning);
