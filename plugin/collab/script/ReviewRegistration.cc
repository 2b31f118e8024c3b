/*
 * Enters documents into reviews and approvals by finding or making their records in CWorkflowMgr,
 * and reports the result as a Registration. RegisterReview hands a shared invitation to
 * registerSharedReview, which may ask the person first. For other reviews it adds to the
 * document's own record, makes a new one, or answers kSavedElsewhere when another file already
 * stands for the review. RegisterApproval removes earlier received rounds before it adds its
 * record, then makes the comments read-only. New records are filled inside a CWorkflowMgr::Batch.
 */
#include "plugin/collab/script/ReviewRegistration.h"

#include <algorithm>
#include <filesystem>

#include "host/api/viewer/Collaboration.h"
#include "host/api/viewer/HowTo.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/MailAddresses.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/DeclinedReviews.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/MQMakeAllCommentsReadOnly.h"
#include "resources/strings/collab-script.h"
#include "resources/strings/review-commands.h"

namespace {

// --- Filling records -----------------------------------------------------------------------------

void addToRecord(CWorkflowInfo& record, const Invitation& invitation) {
  // registerSharedReview has a Batch open when it calls this, so batches have to nest.
  const CWorkflowMgr::Batch batch;
  record.addPeople(invitation.invitees, invitation.cc, invitation.bcc);
  if (!invitation.initScript.isNull()) record.setInitJS(invitation.initScript);
}

// Writes only the fields that the invitation has, and replaces what was there. addToRecord, for a
// record that is already in use, adds people instead and leaves the initiator and the dates alone.
void fillRecord(CWorkflowInfo& record, const Invitation& invitation) {
  if (invitation.initiator.get()) record.setInitiator(invitation.initiator);
  if (invitation.invitees.get()) record.setInvitees(invitation.invitees);
  if (invitation.cc.get()) record.setCCed(invitation.cc);
  if (invitation.bcc.get()) record.setBCCed(invitation.bcc);
  if (invitation.sentDate) record.setSentDate(invitation.sentDate);
  if (invitation.deadDate) record.setDeadDate(invitation.deadDate);
  if (!invitation.initScript.isNull()) record.setInitJS(invitation.initScript);
}

// The copy of a shared review is the same for everybody, so only the address tells who began it.
bool isOwnReview(const ReviewInvitation& invitation) {
  // Without an initiator the review is the person's own. With one, an unshared review always
  // counts as received, while a shared one is still the person's own if the initiator's address is
  // that of their identity.
  return !invitation.initiator.get() ||
         (invitation.shared && IsSameAddress(CEStr(invitation.initiator.get()), IdentityText(kEmail)));
}

CWorkflowInfo* addReviewRecord(PDDoc document, CWorkflowInfo::WorkflowType type, const ReviewInvitation& invitation) {
  CWorkflowInfo* const record = CWorkflowMgr::get().addInfoForDoc(document, type == CWorkflowInfo::kBrowserReview);
  if (!record) return nullptr;
  record->setWorkflowType(type);
  if (invitation.isOriginal) record->setOriginalDoc();
  record->setDirection(isOwnReview(invitation) ? CWorkflowInfo::kInitiated : CWorkflowInfo::kReceived);
  fillRecord(*record, invitation);
  record->setAutoShowCommentingToolbar(invitation.commentingToolbar);
  record->setAutoShowAdvCommentingToolbar(invitation.advancedToolbar);
  record->setAutoShowMeasuringToolbar(invitation.measuringToolbar);
  return record;
}

// --- Shared reviews ------------------------------------------------------------------------------

CWorkflowInfo* findSharedRecord(const std::string& id) {
  CWorkflowInfo* const record = CWorkflowMgr::get().findInfoForDocID(id);
  // A record of another kind under the same ID counts as none.
  return record && record->getWorkflowType() == CWorkflowInfo::kSharedReview ? record : nullptr;
}

// The dialog is one of the viewer's own scripts, which no document can replace.
bool agreesToJoin(PDDoc document, const ReviewInvitation::Shared& review, bool isWished) {
  // If no dialog may be shown, the answer is no, so nobody joins without having been asked.
  if (QSHFT::refusesDialog()) return false;
  QSObject object = QSHFT::documentObject(document);
  QSContext context = QSHFT::contextOfObject(object);
  const ScriptEvent event(context, "External", object);
  const ScriptArguments arguments(
      context, {QSHFT::newTextValue(context, kEngineOwns, CHSText(review.id).get()),
                QSHFT::newTextValue(context, kEngineOwns, CHSText(review.source).get()),
                QSHFT::newObjectValue(object, kEngineOwns), QSHFT::newBooleanValue(context, kEngineOwns, isWished)});
  const ScriptValue answer(context);
  // A call that fails counts as a no, the same as an answer of false.
  return QSHFT::callMethod(object, "CBSharedReviewSecurityDialog", arguments, answer) && QSHFT::valueToBoolean(answer);
}

Registration registerSharedReview(HVDoc view, const ReviewInvitation& invitation) {
  const ReviewInvitation::Shared& review = *invitation.shared;
  const PDDoc document = HavrView::modelDocumentOf(view);
  CResourceManager* const resources = CResourceManager::sm_instance;
  // Shared reviews need the synchronizer. Without it nothing is recorded, and the person is told
  // only if a dialog may appear.
  if (!resources || !resources->isSynchronizerNeeded()) {
    if (invitation.showsInterface && !QSHFT::refusesDialog())
      CAlert::Message(view, IDS_SHARED_REVIEWS_SWITCHED_OFF, "Marqel:SharedReviewsSwitchedOff");
    return Registration::kDeclined;
  }

  CWorkflowInfo* record = findSharedRecord(review.id);
  // The ID alone does not prove that it is the same review: its source has to match too. A known
  // ID with another source leads to the question again.
  const bool isSameReview = record && record->isCommentSourceURL(review.source);
  // A document stays in the review that it has joined.
  if (gCHVCollabMgr->isSharedReview(view) && (!isSameReview || gCHVCollabMgr->getSharedReviewInfo(view) != record))
    return Registration::kDeclined;
  // Without an email address in the identity, the person is asked even about a review that is
  // already recorded.
  const bool hasJoined = isSameReview && !IdentityText(kEmail).isEmpty();
  if (!hasJoined && invitation.showsInterface && !agreesToJoin(document, review, invitation.isWished)) {
    // The person can still join later, although this call ends as declined.
    OfferToJoinLater(view, invitation);
    return Registration::kDeclined;
  }
  // The document may have been closed while the question was open, so the view is tested before it
  // is used again.
  if (!HavrView::documentIsLive(view)) return Registration::kDeclined;
  resources->startup();

  const CWorkflowMgr::Batch batch;
  record = findSharedRecord(review.id);  // anything may have happened during the question
  if (record) {
    addToRecord(*record, invitation);
    record->setPDDoc(document);
  } else {
    record = addReviewRecord(document, CWorkflowInfo::kSharedReview, invitation);
    if (!record) return Registration::kDeclined;
    // The ID is what findSharedRecord looks for, so the next opening finds this record and does
    // not make a second one.
    record->setDocID(review.id);
  }
  // Someone who has joined keeps the source and the driver on record. A new yes stores those of
  // the invitation, also over the ones in a record that had another source.
  if (!hasJoined) {
    record->setCommentSourceURL(review.source);
    if (!review.driver.empty()) record->setDriverURI(review.driver);
  }
  gCHVCollabMgr->setDocumentIsSharedReview(view, record, !hasJoined && invitation.showsInterface, true);
  return Registration::kDone;
}

// --- The other kinds -----------------------------------------------------------------------------

void noteIfSent(CWorkflowInfo& record, PDDoc document) {
  if (record.getsAnswers()) NoteSentComments(record, document);
}

// For the person who has begun the review, any copy may be an answer: a reviewer's program that runs no scripts sends
// the start script back. That person is asked whether to merge it.
bool isAnswer(const CWorkflowInfo& review, int32_t match) { return review.getsAnswers() && match & kMatchPermanentID; }

// Not every folder of a mail program is known to be one. Nobody can answer in a file that it has thrown away. One that
// is missing elsewhere may lie on a disk that comes back.
bool hasLostItsFile(const CWorkflowInfo& review) {
  // Only a received email review can lose its file in this sense. Records that the person
  // initiated are kept.
  if (review.getWorkflowType() != CWorkflowInfo::kEmailReview || review.getDirection() != CWorkflowInfo::kReceived)
    return false;
  const CHSPathName path = review.getLocalPath();
  // A record without a path proves nothing, and a document that is open or still on disk is not
  // lost.
  if (!path || review.getPDDoc() || path.isExistingFile()) return false;
  const std::string place = path.platformPath();
  const std::string folders[] = {"/tmp/", "/var/tmp/", std::filesystem::temp_directory_path().string() + "/"};
  // The slash at the end of each folder keeps names apart: "/tmp/a.pdf" matches "/tmp/", but
  // "/tmpfiles/a.pdf" does not.
  return std::ranges::any_of(folders, [&](const std::string& folder) { return place.starts_with(folder); });
}

void tellSavedElsewhere(HVDoc view, const CWorkflowInfo& record) {
  const bool isInitiator = record.getDirection() == CWorkflowInfo::kInitiated;
  CAlert::Message(view, isInitiator ? IDS_REOPEN_INVITATION_INIT : IDS_REOPEN_INVITATION_REVIEWER, nullptr, kAlertNote,
                  true);
}

Registration registerNewReview(HVDoc view, const ReviewInvitation& invitation) {
  const CPDDoc document = HavrView::modelDocumentOf(view);
  const bool isInBrowser = HVDocIsInBrowser(view);
  if (!isInBrowser && invitation.initiator.get()) document.setFlags(kDocNeedsFullSave);
  {
    const CWorkflowMgr::Batch batch;
    CWorkflowInfo* const record = addReviewRecord(
        document, isInBrowser ? CWorkflowInfo::kBrowserReview : CWorkflowInfo::kEmailReview, invitation);
    if (!record) return Registration::kDeclined;
    noteIfSent(*record, document);
  }
  // Runs after the Batch has ended, once the record is complete.
  if (gCHVPrefMgr->getPref("openToolbarsForReviews").toHSBool()) CWorkflowMgr::get().showToolbarsForWorkflow(view);
  return Registration::kDone;
}

// Each round of an approval comes as another copy of the document.
void removeEarlierRound(PDDoc document) {
  const std::string identifier = fileIdentifierOf(document, FileIdentifier::permanent);
  CWorkflowMgr& records = CWorkflowMgr::get();
  records.visitDocs([&](CWorkflowInfo* info) {
    const bool isReceived =
        info->getWorkflowType() == CWorkflowInfo::kApproval && info->getDirection() == CWorkflowInfo::kReceived;
    // Without a permanent identifier nothing is removed, since other documents that lack one would
    // seem to match. The removal happens during the visit, so visitDocs has to cope with losing
    // the record it is at.
    if (isReceived && !identifier.empty() && CDocDataStore::identityOf(info->getCab()).permanentID == identifier)
      records.removeInfo(info);
    return true;
  });
}

void showApprovalHelp(HVDoc view, const ApprovalInvitation& invitation) {
  // The page is for those who take part, so the initiator does not get it.
  if (invitation.showsInterface && !invitation.isInitiating)
    HavrViewUserInterface::showHowToPage(view, ParticipateInApprovalReview_K);
}

}  // namespace

Registration RegisterReview(HVDoc view, const ReviewInvitation& invitation) {
  if (invitation.shared) return registerSharedReview(view, invitation);
  const PDDoc document = HavrView::modelDocumentOf(view);
  CWorkflowMgr& records = CWorkflowMgr::get();
  // The document has its own record, as when its start script runs at a second opening. People are
  // added to it, and no second record is made.
  if (CWorkflowInfo* const own = records.findInfoForDoc(document)) {
    addToRecord(*own, invitation);
    noteIfSent(*own, document);
    return Registration::kDone;
  }
  // No record is this document's own, so a loose match is tried. match tells what agreed, and
  // isAnswer needs it to find out whether the permanent identifier did.
  int32_t match = 0;
  CWorkflowInfo* other = records.findInfoForDoc(document, CWorkflowMgr::kLoose, &match);
  // exchange empties other before the record goes, so the test below sees none and the document is
  // registered as new.
  if (other && hasLostItsFile(*other)) records.removeInfo(std::exchange(other, nullptr));
  // A browser review on either side does not tie the document to another file, so it gets a record
  // of its own.
  if (!other || other->getWorkflowType() == CWorkflowInfo::kBrowserReview || HVDocIsInBrowser(view))
    return registerNewReview(view, invitation);
  // The initiator gets no message and the import is not aborted, because this copy may carry a
  // reviewer's comments.
  if (isAnswer(*other, match)) return Registration::kSavedElsewhere;
  gCHVCollabMgr->abortImport(view);
  if (invitation.showsInterface && !QSHFT::refusesDialog()) tellSavedElsewhere(view, *other);
  return Registration::kSavedElsewhere;
}

Registration RegisterApproval(HVDoc view, const ApprovalInvitation& invitation) {
  const CPDDoc document = HavrView::modelDocumentOf(view);
  CWorkflowMgr& records = CWorkflowMgr::get();
  // A file that is already recorded changes nothing. Yet the result is kDone, so registerApproval
  // may still remove the script.
  if (records.findInfoOfFile(document)) {
    showApprovalHelp(view, invitation);
    return Registration::kDone;
  }
  {
    const CWorkflowMgr::Batch batch;
    // Has to come before the new record is filled: a received approval with the same permanent
    // identifier is just what it removes, so it would take the new one too.
    removeEarlierRound(document);
    document.setFlags(kDocNeedsFullSave);
    CWorkflowInfo* const record = records.addInfoForDoc(document, false);
    if (!record) return Registration::kDeclined;
    record->setDirection(invitation.isInitiating ? CWorkflowInfo::kInitiated : CWorkflowInfo::kReceived);
    fillRecord(*record, invitation);
    // The wish for an email is stored only if the invitation names people in cc. Otherwise
    // initiatorEmail has no effect.
    if (invitation.cc.get()) record->setInitiatorEmailRequest(invitation.initiatorWantsEmail);
    record->setWorkflowType(CWorkflowInfo::kApproval);
    record->setWorkflowState(CWorkflowInfo::kRunning);
    showApprovalHelp(view, invitation);
  }
  // Happens after the Batch and only for a new record, so a second opening does not lock comments
  // that were added since.
  MQMakeAllCommentsReadOnly(document, false);
  HavrView::afterCollaborationChange(view);
  if (HVTool* const hand = HavrView::toolOfType(Core::atomFromText("Hand"))) HavrView::setActiveTool(hand, true);
  return Registration::kDone;
}
