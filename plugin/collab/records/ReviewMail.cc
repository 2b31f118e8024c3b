/*
 * Puts the texts of a mail and its attachment into a cabinet and hands that to the mail program.
 * An open document is first saved to a temporary file, so the mail has its present state;
 * otherwise the review's local file is attached. Errors from any of these steps end up in
 * SendReviewMail(), which turns them into an alert and false.
 */
#include "plugin/collab/records/ReviewMail.h"

#include <optional>

#include "host/api/SendMail.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/miTempFile.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/viewer/HVAlertError.h"

namespace {

// The name may come from an address, and be none for a file.
std::string attachmentName(const CWorkflowInfo& review, PDDoc copy) {
  std::string name = review.getDocName(copy).utf8();
  if (name.empty()) name = review.getLocalPath().getFilename();
  // "docs/plan.pdf" becomes "plan.pdf". Without a slash npos + 1 is 0, and nothing is erased.
  name.erase(0, name.rfind('/') + 1);
  // A name that is empty or has nothing but dots, such as "..", is no use for a file.
  return name.find_first_not_of('.') == name.npos ? "document.pdf" : name;
}

void send(const ReviewMail& mail) {
  const HSCabinetOwner cabinet(HSExtra::newCabinet());
  for (const auto& [key, text] : {std::pair{"to", &mail.to},
                                  {"cc", &mail.cc},
                                  {"bcc", &mail.bcc},
                                  {"subject", &mail.subject},
                                  {"message", &mail.message}})
    if (!text->isEmpty()) HSExtra::putText(cabinet.get(), key, CHSText(*text).release());
  HSExtra::putBoolean(cabinet.get(), "silent", false);
  HSExtra::putBoolean(cabinet.get(), "report", true);
  HSExtra::putBoolean(cabinet.get(), "ofReview", true);

  // Declared out here so that the temporary file outlives the block below and is still there when
  // sendMail() reads the path.
  std::optional<CTemporaryFile> copy;
  if (const PDDoc document = mail.copy || !mail.attached ? mail.copy : mail.attached->getPDDoc()) {
    const CKeepFileIdentifiers kept(document);
    CPDDoc(document).save(copy.emplace(attachmentName(*mail.attached, mail.copy)).path, kSaveFull | kSaveCopy);
  }
  const CHSPathName file = copy ? copy->path : mail.attached ? mail.attached->getLocalPath() : CHSPathName();
  if (file) HSExtra::putPath(cabinet.get(), "attachment", file.getFileSystem(), file.get());
  SendMail::sendMail(cabinet.get());
}

}  // namespace

bool SendReviewMail(const ReviewMail& mail) {
  if (!gSendMailHFT) return false;
  if (guarded([&] { send(mail); })) return true;
  // Whoever has cancelled the saving knows why no mail was sent.
  if (Core::errorCode() != kErrorSaveCancelled) HVAlertError({}, Core::errorCode());
  return false;
}
