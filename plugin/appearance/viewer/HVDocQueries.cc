/*
 * Answers questions about a document by way of its model. Whether it came by e-mail is judged from
 * its path alone, by looking for the folders in which mail programs keep attachments; whether it
 * may be summarized follows from its permissions.
 */
#include "plugin/appearance/viewer/HVDocQueries.h"

#include <algorithm>
#include <string>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSPathName.h"

namespace {

// The first ones are those of this system; the others lie on disks that came from elsewhere.
constexpr const char* kMailFolders[] = {
    "/tmp/mozilla_",
    "/.cache/evolution/tmp/",
    "/tmp/messageviewer_",
    "/.claws-mail/mimetmp/",
    "Qualcomm/Eudora/attach",
    "qualcomm/eudora/attach",
    "Temporary Internet Files/OLK",
    "Temporary Internet Files/Content.IE5",
    "Temp/E.Lotus.Notes.Data",
    "Temp/notes",
    "/Library/Mail/",
    "/Library/Mail Downloads/",
    "/Temporary Items/com.apple.mail.drag",
    "/Microsoft User Data/Saved Attachments/",
    "/Eudora Folder/Parts Folder/",
};

}  // namespace

HVDoc HFMoxDocGetHVDoc(MoxDoc document) { return CPDDoc(PDModel::documentFromObjectStore(document)).getHVDoc(); }

bool HVDocIsEmailAttachment(HVDoc document) {
  if (HavrView::isInBrowser(document)) return false;
  std::string path;
  guarded([&] {
    // Without a file, or after a failure, the path stays empty. No folder is found in it, and the
    // answer is false.
    if (const HSFile file = CPDDoc(HavrView::modelDocumentOf(document)).getFile()) path = CHSPathName(file).diPath();
  });
  // A folder may stand anywhere in the path, and case counts, which is why one of them is listed
  // in two spellings.
  return std::ranges::any_of(kMailFolders, [&](const char* folder) { return path.find(folder) != std::string::npos; });
}

bool HVDocIsCertified(HVDoc document) {
  const PDDoc model = HavrView::modelDocumentOf(document);
  return model && PDModel::isCertified(model);
}

bool MarqelDocAllowsSummarize(PDDoc document) {
  const CPDDoc doc(document);
  // Annotating and high-quality printing are both required, while either copying or changing the
  // security is enough. A null document is turned down before any permission is asked for.
  return document && doc.isPermitted(kPermAnnotations, kPermAny) &&
         doc.isPermitted(kPermDocument, kPermHighQualityPrint) &&
         (doc.isPermitted(kPermDocument, kPermCopy) || doc.isPermitted(kPermDocument, kPermSecurity));
}
