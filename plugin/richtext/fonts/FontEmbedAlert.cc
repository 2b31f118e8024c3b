#include "plugin/richtext/fonts/FontEmbedAlert.h"

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/FontStore.h"

bool CanEmbedAlertInfoForCAgg(const CAgg::Vector& runs, MoxObj resources, FontEmbedWarning& warning) {
  bool multiple = false;
  if (CFontManager::CanEmbedFonts(runs, resources, warning.symbolic, multiple)) return true;
  HavrViewUserInterface::textOfNumber(warning.message.ensure(), 13 + 2 * warning.symbolic + 4 * multiple);
  return false;
}

void ShowEmbedAlertForCAgg(HVDoc document, const CAgg::Vector& runs) {
  constexpr const char *kLetters = "Common:FontEmbedAlert", *kSymbols = "Common:FontEmbedSymbolicAlert";
  if (HavrView::dontShowAgain(kLetters) && HavrView::dontShowAgain(kSymbols)) return;  // looking takes long
  const PDDoc model = HavrView::modelDocumentOf(document);
  const CKeepPDDocFlags keepFlags(model);
  FontEmbedWarning warning;
  if (CanEmbedAlertInfoForCAgg(runs, FontGetDefaultStore(PDModel::objectStore(model)), warning)) return;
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
