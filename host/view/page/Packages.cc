// Tells whether a shown document is a package, and asks before a change that breaks signatures.
#include "host/api/viewer/Packages.h"

#include "host/pdf/documents/Documents.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

// Only the presence of a /Collection entry in the document's catalog counts; what the entry holds
// is not examined.
bool isPackage(HVDoc shown) { return documentOf(shownOf(shown).document()).pdf().getRoot().hasKey("/Collection"); }

// The question names the embedded document's file, or the shown document's title when `embedded`
// is null. The other three arguments have no influence on it.
bool askConsent(HVDoc shown, PDDoc embedded, int32_t, bool, int32_t) {
  constexpr int kCancel = 1, kGoOn = 2;
  const std::string name = embedded ? nameOfFile(documentOf(embedded).file()) : shownOf(shown).title();
  Alert alert{shown,
              "",
              kAlertCaution,
              "\"" + name + "\" is signed, and will lose its signatures.",
              "What is removed must not stay in the file, so the file has to be written anew. No signature "
              "outlasts that.",
              {{kCancel, "&Cancel"}, {kGoOn, "C&ontinue"}}};
  // Consent needs the Continue button: any other result counts as a refusal.
  return showAlert(alert) == kGoOn;
}

}  // namespace

void providePackages() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::isPackage, &isPackage>();
  // Answers a null document when the shown one is no package, so callers can ask for both facts at
  // once.
  view.provide<HavrView::packageDocument,
               [](HVDoc shown) { return isPackage(shown) ? shownOf(shown).document() : PDDoc(); }>();
  view.provide<HavrView::askConsent, &askConsent>();
}

}  // namespace viewer
