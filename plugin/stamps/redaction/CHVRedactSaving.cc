// A mark looks much like a redaction and hides nothing. So no document with marks is saved without a question.
#include "host/api/HavrSupport.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Packages.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/redaction.h"

namespace {

// A save that is under way. "Save" may turn into "Save As", and that is no reason to ask again.
struct Verified {
  explicit Verified(HVDoc document) : outer(std::exchange(current, document)) {}
  ~Verified() { current = outer; }
  static inline HVDoc current;
  const HVDoc outer;
};

// A failure of the save passes on to whoever wanted it, who tells the person.
template <const auto& Operation, class... Arguments>
bool verifiedSave(HVDoc document, Arguments... arguments) {
  if (document != Verified::current && CHVRedact::instance() && !CHVRedact::instance()->mVerifySave(document))
    return false;
  const Verified verified(document);
  return HavrSupport::replaced<Operation>(gHavrViewHFT, &verifiedSave<Operation, Arguments...>, gExtensionID)(
      document, arguments...);
}

// A document that was just opened may have tens of thousands of comments that nobody has read yet. Answers false when
// the person does not wait for it.
bool readComments(HVDoc shown) {
  const PDDoc document = HavrView::modelDocumentOf(shown);
  if (!CAnnotScannerScanningPDDoc(document)) return true;
  HavrViewUserInterface::LongWork work(shown, "Reading the comments");
  bool goesOn = true;
  CAnnotScannerSyncScanPDDoc(document, [&] { return goesOn = work.goesOn(0, 0); });
  return goesOn;
}

template <const auto& Operation, class... Arguments>
void verifyBefore() {
  HavrSupport::replace<Operation>(gHavrViewHFT, &verifiedSave<Operation, Arguments...>, gExtensionID);
}

}  // namespace

bool CHVRedact::mVerifySave(HVDoc document) {
  if (const PDDoc cover = HavrView::packageDocument(document); cover && cover != HavrView::modelDocumentOf(document))
    return true;  // one file goes back into its package, which is asked about when it is saved
  return readComments(document) && (!mHasRedactions(document, true, true) ||
                                    CAlert::Confirm(document, IDS_REDACT_CONFIRM_SAVE, nullptr, kAlertQuestion, true));
}

void CHVRedactReplaceHFTs() {
  constexpr uint32_t kVersionWithSaveEntries = 0x00080000;
  if (gHavrViewHFT->version() < kVersionWithSaveEntries) return;
  verifyBefore<HavrView::saveDocument>();
  verifyBefore<HavrView::saveDocumentAs>();
  verifyBefore<HavrView::saveDocumentWithParameters, PDSaveParameters*>();
}
