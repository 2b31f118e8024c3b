// Invitations to a browser-based review: an FDF file that names the document, sent by the inviter or by plain mail.
#include "host/api/HSExtra.h"
#include "plugin/collab/manager/CollabMgrState.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/review/exchange/FDFDocument.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-manager.h"

namespace {

// Warns that others may not get at a local path. Answers false when the person thinks better of it.
bool confirmLocalPath(HVDoc document) {
  constexpr const char* kKey = "Marqel:InviteFromFile";
  // Any saved value other than 0 means that the question is no longer asked.
  if (CAlert::GetSavedReturnValue(kKey) != 0) return true;
  CAlert alert;
  alert.setMessage(IDS_INVITE_FROM_FILE);
  alert.setIcon(kAlertNote);
  alert.setButton(1, IDS_YES);
  alert.setButton(2, IDS_NO);
  alert.setCheckBox(false);
  // Only the second button, No, stops the invitation.
  const bool goesOn = alert.execute(document) != 2;
  if (alert.getCheckBox()) CAlert::SetSavedReturnValue(kKey, 1);
  return goesOn;
}

// Works on its own copy of the text and supplies two values, docname and url. A {name} in the text
// is not among them; invite puts the sender in its place.
CHSText filledIn(AlertText text, const CHSText& name, const std::string& url) {
  const HSCabinetOwner values = CAgg2HSCab(CAgg::Map());
  HSExtra::putText(values.get(), "docname", CHSText(name).release());
  HSExtra::putText(values.get(), "url", CHSText(url).release());
  if (text.isGiven()) HSExtra::fillPlaceholders(text.get(), values.get());
  return text;
}

// The record may have gone while the dialog was open.
void noteInvited(HVDoc document, const EmailReviewTDMDialogInfoRec& mail) {
  // Does nothing for a null document or one whose record can't be found.
  const PDDoc model = document ? HavrView::modelDocumentOf(document) : PDDoc();
  if (CWorkflowInfo* const record = model ? CWorkflowMgr::get().findInfoForDoc(model) : nullptr)
    record->addPeople(mail.to, mail.cc, mail.bcc);
}

// Without a record, the file carries only the location. The identifiers of the record's proxy are
// added when its permanent one is not empty, and always as a pair.
FDFDocument invitationTo(const std::string& url, const CWorkflowInfo* record) {
  FDFDocument fdf = FDFCreate();
  FDFSetFile(fdf, url);
  if (const DocIdentity proxy = record ? record->getProxy() : DocIdentity(); !proxy.permanentID.empty())
    FDFSetIDs(fdf, proxy.permanentID, proxy.instanceID);
  return fdf;
}

}  // namespace

// The pointer is kept as it is, so the inviter must outlive its use here. Null makes invite fall
// back to the default inviter.
void CHVCollabMgr::setInviter(HVDoc document, CHVInviter* inviter) {
  state_->change(document, [&](State::Document& known) { known.inviter = inviter; });
}

void CHVCollabMgr::setDefaultInviter(CHVInviter* inviter) { state_->defaultInviter = inviter; }

// Prepares the FDF file and a mail with default texts, and offers both to the inviter. If that
// neither sends nor cancels, the person edits the mail in a dialog and it goes out as plain mail.
// Each of the two ways that send also adds the recipients to the workflow record.
InviteResult CHVCollabMgr::invite(HVDoc document, CWorkflowInfo* record, const CHSText& title,
                                  const CHSText& explanation) {
  // A login in the address is removed before it goes to other people. Without a document the
  // address is empty.
  const std::string url = document ? URLWithoutLogin(DocumentURL(HavrView::modelDocumentOf(document))) : "";
  const bool namesLocation = !record || record->getWorkflowType() == CWorkflowInfo::kBrowserReview;
  const FDFDocument fdf = invitationTo(url, record);
  // Only the first five characters are compared, which is enough to recognise a local file; an
  // empty address is simply no match.
  if (namesLocation && miSameUrlText(url.substr(0, 5), "file:", true) && !confirmLocalPath(document))
    return InviteResult::cancelled;

  const CHSText name = document ? GimmeFileName(document) : AlertText(IDS_INVITE_THE_PDF);
  CHSText sender;
  HavrView::identityText(kName, sender.get());
  // The identity in the preferences may hold no name; the reviewer's name then stands in.
  if (sender.isEmpty()) sender = getUserName(document).utf8();
  // A function because the text may be needed twice: for the first draft, and again if the inviter
  // asks for the default message.
  const auto ownWords = [&] {
    CHSText message = filledIn(IDS_INVITE_DEFAULT_MESSAGE, name, url);
    message.replace("{name}", sender);
    return message;
  };

  EmailReviewTDMDialogInfoRec mail{.title = title,
                                   .firstText = filledIn(explanation, name, url),
                                   .secondText = AlertText(IDS_INVITE_DEFAULT_INST2),
                                   .to = "",
                                   .cc = "",
                                   .bcc = "",
                                   .subject = filledIn(IDS_INVITE_DEFAULT_SUBJECT, name, url),
                                   .message = ownWords(),
                                   .messageLabel = AlertText(IDS_SEND_FOR_REVIEW_MSG_LABEL),
                                   .noReplyAll = true,
                                   .helpID = "Dlg_BrowserReview"};
  CHVInviter* const own = state_->read(document).inviter;
  // An inviter set for the document goes before the default one. With neither, the result is
  // notHandled.
  CHVInviter* const inviter = own ? own : state_->defaultInviter;
  const InviteResult result = inviter ? inviter->invite(document, fdf, mail) : InviteResult::notHandled;
  if (result == InviteResult::sent) noteInvited(document, mail);
  // The other results go on to the dialog.
  if (result == InviteResult::cancelled || result == InviteResult::sent) return result;

  if (result == InviteResult::useDefaultMessage) mail.message = ownWords();
  // The message may have come from the inviter with these placeholders still in it. In the default
  // text {name} is already filled, and replacing it again changes nothing.
  mail.message.replace("{name}", sender);
  mail.message.replace("{url}", url);
  // Said only when no inviter took the matter on; with useDefaultMessage the dialog opens without
  // it.
  if (result == InviteResult::notHandled) CAlert::Message(document, IDS_INVITE_URL_ONLY, "Marqel:InviteURLOnly");
  if (!ShowEmailReviewTDMDialog(document, mail)) return InviteResult::cancelled;
  const FDFMessage message{.attachmentName = nullptr,
                           .to = mail.to,
                           .cc = mail.cc,
                           .bcc = mail.bcc,
                           .subject = mail.subject,
                           .message = mail.message};
  // Recipients are noted only once the mail was handed over without an error. A failure shows an
  // alert and counts as cancelled.
  if (guarded([&] { FDFMailTo(fdf, message); })) {
    noteInvited(document, mail);
    // This is still the inviter's answer and not sent: without an inviter, a mail that went out
    // from here returns notHandled.
    return result;
  }
  CAlert::Message(document, IDS_INVITE_NOT_MAILED, nullptr, kAlertCaution);
  return InviteResult::cancelled;
}
