/*
 * Answers questions about a document from the viewer, the document model and the path of its file.
 */
#include "plugin/viewer/HVDocQueries.h"

#include <string>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/MailFolders.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSPathName.h"

HVDoc HFMoxDocGetHVDoc(MoxDoc document) { return CPDDoc(PDModel::documentFromObjectStore(document)).getHVDoc(); }

bool HVDocIsEmailAttachment(HVDoc document) {
  if (HavrView::isInBrowser(document)) return false;
  std::string path;
  guarded([&] {
    if (const HSFile file = CPDDoc(HavrView::modelDocumentOf(document)).getFile()) path = CHSPathName(file).diPath();
  });
  // The path is still empty when the document has no file or the guarded block failed.
  return isInMailFolder(path);
}

bool HVDocIsCertified(HVDoc document) {
  const PDDoc model = HavrView::modelDocumentOf(document);
  return model && PDModel::isCertified(model);
}

bool MarqelDocAllowsSummarize(PDDoc document) {
  const CPDDoc doc(document);
  // The null test comes first, so that no permission is asked of a missing document. Of kPermCopy
  // and kPermSecurity, either one will do.
  return document && doc.isPermitted(kPermAnnotations, kPermAny) &&
         doc.isPermitted(kPermDocument, kPermHighQualityPrint) &&
         (doc.isPermitted(kPermDocument, kPermCopy) || doc.isPermitted(kPermDocument, kPermSecurity));
}
