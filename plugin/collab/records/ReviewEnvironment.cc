/*
 * Answers questions about the viewer, the mail program and a document's file, on which the
 * features of reviews depend. The functions keep no state. Where a host interface is absent or a
 * lookup fails, they fall back to a plain answer instead of raising an error.
 */
#include "plugin/collab/records/ReviewEnvironment.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/QRMPrivHFT.h"
#include "host/api/SendMail.h"
#include "host/api/Wirola.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostMemory.h"

namespace {

// Both bits have to be set: flags of 1 give 1 & 3 = 1, which is not 3. If the form or its entry is
// missing, of another type or unreadable, flags stays 0 and the answer is false.
bool isSignedAppendOnly(PDDoc document) {
  constexpr int32_t kSignedAndAppendOnly = 3;
  int32_t flags = 0;
  guarded([&] {
    const MoxObj form =
        Mox::entryValue(Mox::documentCatalog(CPDDoc(document).getMoxDoc()), Core::atomFromText("AcroForm"));
    if (Mox::objectType(form) != kMoxDictionary) return;
    const MoxObj entry = Mox::entryValue(form, Core::atomFromText("SigFlags"));
    if (Mox::objectType(entry) == kMoxInteger) flags = Mox::integerValue(entry);
  });
  return (flags & kSignedAndAppendOnly) == kSignedAndAppendOnly;
}

}  // namespace

bool AllReviewsAreDisabled(HVDoc document) {
  // Without the interface nobody can tell the browser, and reviews stay enabled.
  if (!document || !gQRMPrivHFT) return false;
  const char* const browser = QRMPrivHFT::browserName(document);
  // A browser without a name counts as one that has no reviews.
  return !browser || (browser != std::string_view("Standalone") && browser != std::string_view("Mozilla"));
}

bool CollabDisabled(HVDoc document) { return !gWirolaHFT || AllReviewsAreDisabled(document); }

bool HVDocIsInBrowser(HVDoc document) { return document && HavrView::isInBrowser(document); }

bool CollabIsOutlook() {
  char name[256] = "";
  if (!gSendMailHFT || !guarded([&] { SendMail::clientName(name, sizeof name); })) return false;
  const std::string_view client = name;
  // "Outlook Express" contains "Outlook" too, so it has to be ruled out by its second word.
  return client.find("Outlook") != client.npos && client.find("Express") == client.npos;
}

bool CollabDocIsProxyable(PDDoc document) {
  // The security handler matters just for documents that are signed and append-only; others pass
  // at once.
  return !isSignedAppendOnly(document) || PDModel::securityHandlerName(document) == Core::atomFromText("Standard");
}

CHSText GimmeFileName(HVDoc view) {
  const PDDoc document = HavrView::modelDocumentOf(view);
  const HSFile file = document ? CPDDoc(document).getFile() : nullptr;
  return file ? CHSPathName(file).getReadableName() : "";
}

std::string DocumentURL(PDDoc document) {
  const HSFile file = document ? CPDDoc(document).getFile() : nullptr;
  return file ? takeHostString(HavrSupport::fileURL(file)) : "";
}
