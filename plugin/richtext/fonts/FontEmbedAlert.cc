#include "plugin/richtext/fonts/FontEmbedAlert.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/CSSFontSearch.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constexpr const char *kLetters = "Common:FontEmbedAlert", *kSymbols = "Common:FontEmbedSymbolicAlert";

FontEmbedWarning warningOf(bool symbolic, bool multiple) {
  FontEmbedWarning warning;
  warning.symbolic = symbolic;
  HavrViewUserInterface::textOfNumber(warning.message.ensure(), 13 + 2 * symbolic + 4 * multiple);
  return warning;
}

// Looking takes long: not for somebody who does not want to know.
void showUnless(HVDoc document, const auto& canEmbed) {
  if (HavrView::dontShowAgain(kLetters) && HavrView::dontShowAgain(kSymbols)) return;
  FontEmbedWarning warning;
  if (!canEmbed(warning)) ShowEmbedAlert(document, warning);
}

}  // namespace

bool CanEmbedAlertInfoForSysFont(PDSysFont font, FontEmbedWarning& warning) {
  if (LegalToEmbedThisSysFont(font, FontUsage::kEditing)) return true;
  warning = warningOf(SysFontIsSymbolic(font), false);
  return false;
}

bool CanEmbedAlertInfoForCAgg(const CAgg::Vector& runs, MoxObj resources, FontEmbedWarning& warning) {
  bool symbolic = false, multiple = false;
  if (CFontManager::CanEmbedFonts(runs, resources, symbolic, multiple)) return true;
  warning = warningOf(symbolic, multiple);
  return false;
}

bool CanEmbedAlertInfoForHSCab(HSCabinet runs, MoxObj resources, FontEmbedWarning& warning) {
  CAgg list = HSCab2CAgg(runs);
  return CanEmbedAlertInfoForCAgg(list.toVector(), resources, warning);
}

void ShowEmbedAlert(HVDoc document, const FontEmbedWarning& warning) {
  const char* const key = warning.symbolic ? kSymbols : kLetters;
  if (HavrView::dontShowAgain(key)) return;
  HVAlert alert{.document = document,
                .icon = kAlertCaution,
                .message = warning.message.get(),
                .checkBoxShown = true,
                .kind = kAlertOK};
  HavrView::showAlert(&alert);
  if (alert.checkBox) HavrView::setDontShowAgain(key, true);
}
