// The warning that a comment's fonts may not be embedded, so that its text shows in others. It comes until the person
// ticks "do not show again", for letters and for symbols apart.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/CAgg.h"

struct FontEmbedWarning {
  CHSText message;
  bool symbolic = false;  // a font with symbols is among them
};

// False when a font of the runs may not be embedded; then it fills in the warning. The font store is that of the
// document.
bool CanEmbedAlertInfoForCAgg(const CAgg::Vector& runs, MoxObj resources, FontEmbedWarning& warning);

void ShowEmbedAlertForCAgg(HVDoc document, const CAgg::Vector& runs);  // only when there is something to warn of
