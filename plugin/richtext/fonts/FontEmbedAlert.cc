/*
 * Decides whether fonts may be embedded and, when one may not, words a warning and shows it as an
 * alert. The CanEmbedAlertInfo functions give the answer and fill in the warning. The
 * ShowEmbedAlert functions wrap them in a lambda and hand it to showUnless, which runs the check
 * while at least one of the two alerts is still wanted.
 */
#include "plugin/richtext/fonts/FontEmbedAlert.h"

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/CSSFontSearch.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

// Picks one of four texts, 13, 15, 17 or 19: a symbolic font among several gives 13 + 2 + 4 = 19.
FontEmbedWarning warningOf(bool symbolic, bool multiple) {
  FontEmbedWarning warning{.symbolic = symbolic};
  HavrViewUserInterface::textOfNumber(warning.message.ensure(), 13 + 2 * symbolic + 4 * multiple);
  return warning;
}

// canEmbed(FontEmbedWarning&) looks whether there is something to warn of.
void showUnless(HVDoc document, const auto& canEmbed) {
  constexpr const char *kLetters = "Common:FontEmbedAlert", *kSymbols = "Common:FontEmbedSymbolicAlert";
  // Which alert applies is known only after the check, so this can leave early only when both are
  // switched off.
  if (HavrView::dontShowAgain(kLetters) && HavrView::dontShowAgain(kSymbols)) return;  // looking takes long
  FontEmbedWarning warning;
  if (canEmbed(warning)) return;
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

}  // namespace

bool CanEmbedAlertInfoForSysFont(PDSysFont font, FontEmbedWarning& warning) {
  if (LegalToEmbedThisSysFont(font)) return true;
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

bool CanEmbedAlertInfoForVector(std::vector<CSSFontData>& list, MoxObj resources, FontEmbedWarning& warning) {
  FontGetOrNewFromCSSFontProperties(resources, list);
  bool canAll = true, symbolic = false;
  for (const CSSFontData& data : list) {
    FontEmbedWarning own;
    const PDSysFont font = SysFontByName(data.getResourceName());
    // A name without an installed font is passed over and does not make the answer false.
    if (!font || CanEmbedAlertInfoForSysFont(font, own)) continue;
    canAll = false;
    symbolic |= own.symbolic;
  }
  // The second argument counts the descriptions, not the refused fonts: one refused letter font in
  // a list of three gives text 13 + 4 = 17.
  if (!canAll) warning = warningOf(symbolic, list.size() > 1);
  return canAll;
}

void ShowEmbedAlertForSysFont(HVDoc document, PDSysFont font) {
  showUnless(document, [font](FontEmbedWarning& warning) { return CanEmbedAlertInfoForSysFont(font, warning); });
}

void ShowEmbedAlertForCAgg(HVDoc document, const CAgg::Vector& runs) {
  showUnless(document, [&](FontEmbedWarning& warning) {
    const PDDoc model = HavrView::modelDocumentOf(document);
    const CKeepPDDocFlags keepFlags(model);
    return CanEmbedAlertInfoForCAgg(runs, FontGetDefaultStore(PDModel::objectStore(model)), warning);
  });
}

void ShowEmbedAlertForHSCab(HVDoc document, HSCabinet runs) {
  // The check runs before the call below returns, so this local list outlives the references to
  // it.
  CAgg list = HSCab2CAgg(runs);
  ShowEmbedAlertForCAgg(document, list.toVector());
}
