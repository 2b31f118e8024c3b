/*
 * Answers whether an operation on a part of a document is allowed, and offers that answer to the
 * host's function tables. The questions all end in Permissions::allows, which asks the
 * certification first, then temporary elevations, then either the filter or the file's own
 * security settings. The state lives in the document's Permissions part, so filters and elevations
 * go when the document closes.
 */
#include "host/pdf/documents/Permissions.h"

#include <qpdf/QPDF.hh>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Elevation.h"
#include "host/api/viewer/Printing.h"
#include "host/pdf/documents/DocumentSecurity.h"

namespace viewer {
namespace {

// The author's signature binds everybody, also who has the owner's password.
bool certificationForbids(Document& document, int32_t object, int32_t operation) {
  const bool onlyReads = operation == kPermCopy || operation == kPermExport || operation == kPermHighQualityPrint ||
                         operation == kPermLowQualityPrint;
  // Copying on a certified document passes here, while modifying its pages is forbidden whatever
  // the certification says of comments.
  if (onlyReads || !isCertified(document)) return false;
  return object != kPermAnnotations || !certificationAllowsComments(document);
}

// A view without an open document gets a plain no, whereas requestPermission raises for a closed
// one.
bool viewerDocumentAllows(HVDoc viewed, int32_t object, int32_t operation) {
  Document* document = findDocument(HavrView::modelDocumentOf(viewed));
  return document && document->part<Permissions>().allows(object, operation);
}

}  // namespace

bool Permissions::allows(int32_t object, int32_t operation) const {
  if (certificationForbids(document_, object, operation)) return false;
  // Elevations are counted, so they may nest: two on and one off leave 1, which still allows. They
  // go before the filter but cannot lift a certification.
  if (const auto found = elevated_.find({object, operation}); found != elevated_.end() && found->second > 0)
    return true;
  // A filter replaces the file's settings entirely, even the freedom that the owner's password
  // gives.
  return filter_ ? filter_(document_.handle(), object, operation) == kPermGranted : fileAllows(object, operation);
}

bool Permissions::fileAllows(int32_t object, int32_t operation) const {
  QPDF& pdf = document_.pdf();
  if (!pdf.isEncrypted() || pdf.ownerPasswordMatched()) return true;
  switch (object) {
    case kPermAnnotations: {
      const bool onlyReads = operation == kPermCopy || operation == kPermExport;
      // Reading comments needs either right: a file that forbids changing them but allows
      // extraction still lets them be copied or exported.
      return pdf.allowModifyAnnotation() || (onlyReads && pdf.allowExtractAll());
    }
    case kPermPages:
      return pdf.allowModifyOther();
    case kPermDocument:
      // Operations not listed here leave both switches and end in the refusal below.
      switch (operation) {
        case kPermModify:
          return pdf.allowModifyOther();
        case kPermCopy:
          return pdf.allowExtractAll();
        case kPermHighQualityPrint:
          return pdf.allowPrintHighRes();
        case kPermLowQualityPrint:
          return pdf.allowPrintLowRes();
      }
  }
  return false;  // the owner's alone, such as changing the security
}

void providePermissions() {
  gPDModelHFT->provide<PDModel::requestPermission, [](PDDoc document, int32_t object, int32_t operation, void*) {
    return documentOf(document).part<Permissions>().allows(object, operation) ? kPermGranted : kPermDenied;
  }>();
  gPDModelHFT->provide<PDModel::setPermissionFilter, [](PDDoc document, PDModel::PermissionFilter* filter) {
    documentOf(document).part<Permissions>().setFilter(filter);
  }>();
  gPDModelHFT->provide<PDModel::elevatePermission, [](PDDoc document, int32_t object, int32_t operation, bool on) {
    documentOf(document).part<Permissions>().elevate(object, operation, on);
  }>();
  gPDModelHFT->provide<PDModel::needsConsent, [](PDDoc document, int32_t* value) {
    // A signature alone is enough, without certification. The answer goes out twice, through the
    // pointer, which must not be null, and as the result.
    const bool needed = isCertified(documentOf(document)) || isSigned(documentOf(document));
    *value = needed ? 1 : 0;
    return needed;
  }>();
  gHavrViewHFT->provide<HavrView::documentPermits, &viewerDocumentAllows>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::permitsQuietly, &viewerDocumentAllows>();
  // A refusal is final: only who opens the file with its owner's password may do more.
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::permitsAsking, &viewerDocumentAllows>();
}

}  // namespace viewer
