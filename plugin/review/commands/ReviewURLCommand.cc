// The links "havrela:Review?KEY=ID".
#include <vector>

#include "host/api/SendMail.h"
#include "host/api/dialogs/DialogWindows.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/BrowserInvitations.h"
#include "plugin/collab/manager/ReviewRemoval.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewMail.h"
#include "plugin/collab/records/ReviewScripts.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/CHVURLCommands.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/sync/CResourceManager.h"
#include "resources/strings/review-commands.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

CWorkflowInfo* reviewWith(const std::string& id) { return CWorkflowMgr::get().findInfoForDocID(id); }

// Two lookups under the same ID, told apart by the flag. When both would find a record, the one
// found with true wins.
HSCabinet offlineCopyWith(const std::string& id) {
  const HSCabinet ofOnlineDocument = gCPDOfflineMgr->findOfflineInfo(id, true);
  return ofOnlineDocument ? ofOnlineDocument : gCPDOfflineMgr->findOfflineInfo(id, false);
}

// A link that asks for the offline copy never opens the review. One that does not ask for it opens
// the review if there is a record, and falls back on an offline copy if there is none. An ID
// without a record does nothing.
void openReview(const std::string& id, bool wantsOfflineCopy) {
  if (CWorkflowInfo* const review = wantsOfflineCopy ? nullptr : reviewWith(id))
    review->openForCollab(true);
  else if (const HSCabinet copy = offlineCopyWith(id))
    gCPDOfflineMgr->openLocalCopy(copy, true);
}

bool confirmsRemoval(StrIDS question, const std::string& name) {
  return miHVAlertCode({}, kAlertQuestion, kAlertOKCancel, question, name) == HVAnswer::ok;
}

// Records are looked up again after the question: they may have gone meanwhile.
void removeReview(const std::string& id, bool isCopy) {
  if (const CWorkflowInfo* const review = isCopy ? nullptr : reviewWith(id)) {
    const std::string name = review->getDocName().utf8();
    // The choice of question rests on OpensForRemoval, so the person reads before answering
    // whether the removal will open the document.
    const StrIDS question =
        OpensForRemoval(*review) ? IDS_REVIEW_PANEL_CONFIRM_REMOVE_UNSAVED : IDS_REVIEW_PANEL_CONFIRM_REMOVE;
    // The title stands in both questions. A review without a document name is shown under the file
    // name of its local path.
    const std::string title = name.empty() ? review->getLocalPath().getFilename() : name;
    if (!confirmsRemoval(question, title)) return;
    // Searches by ID instead of using the pointer from above, which may dangle once a dialog has
    // been shown. If the record is gone there is nothing to do and no error, hence no second
    // question.
    const auto remove = [&](bool keepsComments) {
      if (CWorkflowInfo* const left = reviewWith(id)) RemoveReview(left, keepsComments);
    };
    // The first attempt keeps the comments. Only if it raises is the person asked about a removal
    // without them. That second attempt is outside guarded, so its failure goes on to the caller.
    if (!guarded([&] { remove(true); }) && confirmsRemoval(IDS_REVIEW_PANEL_CONFIRM_REMOVE_UNOPENED, title))
      remove(false);
  } else if (const HSCabinet copy = offlineCopyWith(id)) {
    const CHSPathName path = CPDOfflineMgr::localPathOf(copy);
    // A copy without a local path is neither asked about nor removed. The record is looked up
    // after the answer, and once more for the removal itself, so that no handle from before the
    // dialog is used.
    if (path && confirmsRemoval(IDS_REVIEW_PANEL_CONFIRM_REMOVE_COPY, path.getFilename()) && offlineCopyWith(id))
      gCPDOfflineMgr->removeOfflineInfo(offlineCopyWith(id));
  }
}

// The message is left empty. The subject comes from the same string as that of
// DoSendReviewReminder, but here "{initiator}" is replaced as well.
void emailAllReviewers(const CWorkflowInfo& review) {
  ReviewMail mail{review.getInvitees(), review.getCCed(), review.getBCCed()};
  mail.subject = miGetZString(IDS_REVIEW_FOLLOWUP_SUBJECT);
  mail.subject.replace("{review}", review.getDocName().utf8());
  mail.subject.replace("{initiator}", review.getInitiator().utf8());
  SendReviewMail(mail);
}

// A kind that matches none of the four names does nothing. The shared review has one more
// condition: its script runs only while the synchronizer is needed.
void initiate(std::string_view kind) {
  if (kind == "OnlineReview") CallGlobalReviewScript("MQSendForBrowserReview");
  if (kind == "EmailReview") CallGlobalReviewScript("MQSendForReview");
  if (kind == "SharedReview" && CResourceManager::sm_instance->isSynchronizerNeeded())
    CallGlobalReviewScript("MQSendForSharedReview");
  if (kind == "ApprovalWorkflow") CallGlobalReviewScript("MQStartApproval");
}

// --- Inviting ----------------------------------------------------------------------------------------

// A document that is closed opens at its address, and invites then.
void inviteToBrowserReview(CWorkflowInfo& review) {
  // The address has to be registered before the document opens, because the invitation is made at
  // opening. With the document already open this step is skipped and the dialog below does the
  // work.
  if (!review.getPDDoc()) RegisterDocForBBRInvite(review.getRemoteURL());
  const HVDoc view = review.openForCollab(false);
  if (!view) return;
  gCHVCollabMgr->begin(view);
  ShowInvitationDialog(view);
}

void inviteToEmailReview(CWorkflowInfo& review) {
  // Both values must be taken before the document is opened, since opening changes them.
  const bool wasOpen = bool(review.getPDDoc());
  const int32_t windowsBefore = HavrView::documentCount();
  const HVDoc view = review.openForCollab(true);
  if (!view) return;
  // Example: with 2 windows before and 3 after, the new one was opened for this invitation and is
  // closed again. If the count stays at 2, or the document was open before, the window is left
  // alone.
  const bool isOnlyForThis = !wasOpen && HavrView::documentCount() > windowsBefore;
  ShowInvitationDialog(view);
  // The dialog may have ended with the window closed, hence the test before closing it.
  if (isOnlyForThis && HavrView::documentIsLive(view)) HavrView::closeDocument(view, true);
}

// The server, or a folder that has none.
std::string placeOfComments(const CWorkflowInfo& review) {
  const CEStr server = review.getCommentServer();
  return server.isEmpty() ? ResourceUrl(review.getCommentSourceURL().utf8()).filePath() : server.utf8();
}

void inviteToSharedReview(const CWorkflowInfo& review) {
  // An open document or a known local path is enough for the text that speaks of an attachment.
  // Without either, the text with the link is used. The review is handed to the mail in both
  // cases.
  const bool hasAttachment = review.getPDDoc() || review.getLocalPath();
  ReviewMail mail{.subject = miGetZString(IDS_SHARED_REVIEW_PREVIEW_INVITE_SUBJ),
                  .message = miGetZString(hasAttachment ? IDS_SHARED_REVIEW_PREVIEW_INVITE_ATTACHED_EMAIL
                                                        : IDS_SHARED_REVIEW_PREVIEW_INVITE_LINK_EMAIL),
                  .attached = &review};
  const std::string name = review.getDocName().utf8();
  mail.subject.replace("%docname%", name);
  // The subject has its own "%docname%", while the body is filled from the named entries of this
  // cabinet. The owner frees it on return, also when a step below raises.
  const HSCabinetOwner fields(HSExtra::newCabinet());
  HSCabPutString(fields.get(), "review_name", name);
  HSCabPutString(fields.get(), "review_url", review.getRemoteURL());
  HSCabPutString(fields.get(), "server_name", placeOfComments(review));
  // These entries are present but empty, so that filling the message finds a value for them too.
  for (const char* unused : {"deadline_msg", "client_requirement_msg", "get_reader_text"})
    HSCabPutString(fields.get(), unused, "");
  HSExtra::fillPlaceholders(mail.message.get(), fields.get());
  SendReviewMail(mail);
}

// Runs later than the link that asked for it, so the review is looked up again and may have gone.
// Approvals are passed over in silence.
void invite(const std::string& id) {
  CWorkflowInfo* const review = reviewWith(id);
  if (!review) return;
  switch (review->getWorkflowType()) {
    case CWorkflowInfo::kBrowserReview:
      return inviteToBrowserReview(*review);
    case CWorkflowInfo::kEmailReview:
      return inviteToEmailReview(*review);
    case CWorkflowInfo::kSharedReview:
      return inviteToSharedReview(*review);
    case CWorkflowInfo::kApproval:
      return;
  }
}

// Invitations open windows and dialogs, which the page with the link must not be waiting for.
std::vector<std::string> gWaitingInvitations;

void inviteWaiting(void*) {
  // The list is emptied before the first invitation runs. An invitation that is asked for while a
  // dialog is open thus goes into a new list and schedules its own call, and the list walked here
  // does not change. Each one is guarded alone: a failure is shown and the next still runs.
  for (const std::string& id : std::exchange(gWaitingInvitations, {}))
    if (!guarded([&] { invite(id); })) HavrView::showErrorAlert({}, Core::errorCode());
}

void inviteLater(const std::string& id) {
  // Tested before the ID is added: only the first entry schedules a call. Two links followed in
  // quick succession give one deferred call, which serves both in their order.
  if (gWaitingInvitations.empty()) HavrViewUserInterface::callDeferred(&inviteWaiting, nullptr);
  gWaitingInvitations.push_back(id);
}

}  // namespace

// The keys are handled independently and in this order, so one link may ask for several things.
// Opening and removing are tried without testing for their key, and do nothing when no record is
// found. "type" serves them both.
void RunReviewURLCommand(HSCabinet parameters) {
  const auto valueOf = [&](const char* key) { return std::string(HSCabString(parameters, key)); };
  openReview(valueOf("open"), valueOf("type") == "offline");
  removeReview(valueOf("remove"), valueOf("type") == "offline");
  if (HSExtra::hasEntry(parameters, "preference"))
    HavrViewUserInterface::openPreferences(Core::atomFromText("Collaboration"));
  // Needs the table of mail functions, since inviting ends in a mail for some reviews. An ID
  // without a review is dropped here, before anything is scheduled.
  if (gSendMailHFT && reviewWith(valueOf("invite"))) inviteLater(valueOf("invite"));
  if (const CWorkflowInfo* const review = reviewWith(valueOf("emailAllReviewers"))) emailAllReviewers(*review);
  initiate(valueOf("initiate"));
}

// Both steps are needed. If IDs were left in the list, inviteLater would take a call to be
// scheduled already and would never schedule another.
void CancelWaitingInvitations() {
  HavrViewUserInterface::cancelDeferredCall(&inviteWaiting, nullptr);
  gWaitingInvitations.clear();
}
