/*
 * Carries out review commands on the active document and answers whether their menu items and
 * buttons may be used or shown. The active view is looked up at each call, and from it comes the
 * review record whose type and direction decide the case. The work then goes to review scripts,
 * the collaboration manager, the invitation dialog or a mail. ExchangeComments is the longest
 * path: warning, loading of the present comments, a count kept during the sync, then a passing
 * message. Since a dialog or a sync may close the view, it is tested again after both.
 */
#include "plugin/review/commands/ReviewCommands.h"

#include <algorithm>
#include <set>

#include "host/api/Pathlet.h"
#include "host/api/viewer/Collaboration.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/BrowserInvitations.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/offline/ShowDiscussTDMDialog.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/ReviewMail.h"
#include "plugin/collab/records/ReviewScripts.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/collab/status/StatusMessages.h"
#include "plugin/feeds/comments/CAnnotRef.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotObserver.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "resources/strings/buttons.h"
#include "resources/strings/review-commands.h"

namespace {

HVDoc activeView() { return GetAliveDoc({}); }
PDDoc activeDocument() { return HavrView::modelDocumentOf(activeView()); }

// Null for a null view as well as for a document without a review, so callers need just the one
// test. The lookup is strict unless a caller passes kLoose, as DoMergeCommentsVisibleProc does.
CWorkflowInfo* reviewOf(HVDoc view, bool loose = CWorkflowMgr::kStrict) {
  return view ? CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(view), loose) : nullptr;
}

bool isEmailReview(const CWorkflowInfo* review) {
  return review && review->getWorkflowType() == CWorkflowInfo::kEmailReview;
}

bool permits(HVDoc view, PDPermissionOperation operation) {
  return HavrViewUserInterface::permitsQuietly(view, kPermAnnotations, operation);
}

// Fills in "{url}" only. A "{review}" in the text stays for DoSendReviewReminder, which replaces
// it in subject and message together. For types other than e-mail and browser reviews the message
// is empty.
CHSText reminderMessage(const CWorkflowInfo& review) {
  if (isEmailReview(&review)) return miGetZString(IDS_REVIEW_FOLLOWUP_EMAIL);
  if (review.getWorkflowType() != CWorkflowInfo::kBrowserReview) return "";
  CHSText message = miGetZString(IDS_REVIEW_FOLLOWUP_BROWSER);
  message.replace("{url}", review.getRemoteURL());
  return message;
}

// Counts new comments. When a file has changed, all its comments come again in place of those that were there.
class Arrivals : CPDAnnotFactoryObserver, CPDAnnotObserver {
 public:
  // Registered with the factory twice, because additions and deaths are told through two observer
  // interfaces. Counting begins here, so what is already loaded must be interned before an object
  // of this class is made.
  Arrivals() {
    gCPDAnnotFactory->addObserver(this);
    gCPDAnnotFactory->addOmniObserver(this);
  }
  ~Arrivals() override {
    gCPDAnnotFactory->removeOmniObserver(this);
    gCPDAnnotFactory->removeObserver(this);
  }
  // A copy would not be registered with the factory, yet its destructor would deregister it.
  Arrivals(const Arrivals&) = delete;
  Arrivals& operator=(const Arrivals&) = delete;

  int32_t count() const {
    // Example: a changed file held a, b and c and now brings a, b, c and d. The first three are in
    // both sets, so the count is 1. A comment that only went away is not in come_ and does not
    // lower the count.
    return int32_t(std::ranges::count_if(come_, [this](const CAnnotRef& comment) { return !gone_.contains(comment); }));
  }

 private:
  using Refs = std::set<CAnnotRef, CAnnotRefLess>;

  // Pop-ups are left out, or a comment with its pop-up would count as two. Name and page together
  // identify a comment, so one that is both added and interned still takes a single place in the
  // set. The reference is built from values and outlives the annotation, as it must for one that
  // dies.
  static void note(const CPDAnnot* annot, Refs& refs) {
    if (annot->getSubtype() != Popup_K) refs.insert({annot->getParam(name_K).toEStr(), annot->getPage()});
  }
  void didAddAnnot(CPDAnnot* annot) override { note(annot, come_); }
  void didInternAnnot(CPDAnnot* annot) override { note(annot, come_); }
  void willDie(CPDAnnot* annot) override { note(annot, gone_); }

  Refs come_, gone_;
};

}  // namespace

// --- Browser reviews ---------------------------------------------------------------------------------

void UploadForBrowserReviewExecute(void*) {
  // The script and the registration run inside guarded, so that a failure in them cannot skip the
  // matching end call below.
  CSharedCollabObserverBBRBegin();
  guarded([] {
    // The script is told whether the document already has a review. What it returns is taken as
    // text, the address under which the document is registered for the invitation.
    const CAgg address = CallReviewScript(activeDocument(), "CBBBRInit", {reviewOf(activeView()) != nullptr});
    RegisterDocForBBRInvite(address.toCHSText());
  });
  CSharedCollabObserverBBREnd();
}

bool UploadForBrowserReviewEnabled(void*) {
  const HVDoc view = activeView();
  return view && !HVDocIsInBrowser(view) && !CollabDisabled(view);
}

// Shared reviews are excluded although they may be open for collaboration too. The permission to
// create comments is asked last, when there is a view to ask it of.
bool IsCollabCommandEnabled() {
  const HVDoc view = activeView();
  return view && gCHVCollabMgr->isOpenForCollab(view) && !gCHVCollabMgr->isSharedReview(view) &&
         permits(view, kPermCreate);
}

// A ticked box silences the warning also when this upload is refused.
bool UploadWarning(HVDoc document) {
  constexpr const char* kKey = "Marqel:UploadWarning";
  constexpr int32_t kSend = 1;
  // Returns true without a question when there is no document, when nothing waits to be sent, or
  // when an earlier ticked box left a value other than 0 under the key.
  if (!document || !gCHVCollabMgr->isDirty(document) || CAlert::GetSavedReturnValue(kKey) != 0) return true;
  CAlert alert;
  alert.setTitle(IDS_SEND_COMMENTS);
  alert.setMessage(IDS_UPLOAD_WARNING);
  alert.setIcon(kAlertCaution);
  alert.setButton(kSend, IDS_UPLOAD_WARNING_SEND);
  alert.setButton(2, IDS_CANCEL);
  alert.setCheckBox(false);
  const int32_t answer = alert.execute(document);
  // What is stored is kSend and not the answer given. It is 1, so the test for 0 at the top fails
  // from then on and no alert is built.
  if (alert.getCheckBox()) CAlert::SetSavedReturnValue(kKey, kSend);
  return answer == kSend;
}

// True means that a sync was tried, not that it succeeded: a failed one is told to the person and
// still gives true. False comes before anything is exchanged, also when there is no view or when
// it closed during the warning.
bool ExchangeComments(bool send, bool receive) {
  const HVDoc view = activeView();
  if (!view || (send && !UploadWarning(view)) || !HavrView::documentIsLive(view)) return false;
  // Must come before the Arrivals object. Comments that are in the document but not yet loaded
  // would otherwise be interned during the sync and be counted as new.
  gCPDAnnotFactory->internPDDoc(HavrView::modelDocumentOf(view));
  const Arrivals arrivals;
  // Read before the sync, since sending may change the dirty state and the message below depends
  // on whether there was something to send.
  const bool sends = send && gCHVCollabMgr->isDirty(view);
  const bool isDone = gCHVCollabMgr->sync(view, send, receive, false);
  // The sync may let the document close. There is then no window to show a message in, but the
  // exchange did take place.
  if (!HavrView::documentIsLive(view)) return true;

  CHSText news = miGetZString(isDone ? IDS_COMMENTS_SENT : IDS_COMMENTS_NOT_EXCHANGED);
  // With comments sent and 2 received, the text is the "sent" sentence, a space, and the sentence
  // for 2 added comments. With nothing to send, the second sentence stands alone. After a failure
  // no count is given, and the last argument of the call below marks the message as a failure.
  if (isDone && receive) {
    const CHSText received = MessageOfChanges(Announcement::kAdded, {.added = arrivals.count()}) + ".";
    news = sends ? news + " " + received : received;
  }
  HavrViewUserInterface::tellInPassing(view, news.get(), !isDone);
  return true;
}

bool IsOfflineCopyDoc(HVDoc document) {
  const PDDoc model = HavrView::modelDocumentOf(document);
  return model && gCPDOfflineMgr->isOfflineCopy(model);
}

bool GoBackOnlineVisibleProc(void*) { return IsOfflineCopyDoc(activeView()); }

void GoBackOnlineExecute(void*) {
  if (const HVDoc view = activeView()) ShowDiscussTDMDialog(view);
}

// --- For who received the document -------------------------------------------------------------------

// Toolbars ask all the time: no script runs for a document that was not received for review.
bool EmailSendCommentsEnabled(HVDoc document) {
  const CWorkflowInfo* const review = reviewOf(document);
  // The direction is tested before the script is called, and && stops at the first false.
  return review && review->getDirection() == CWorkflowInfo::kReceived &&
         CallReviewScript(HavrView::modelDocumentOf(document), "MQSendCommentsToAuthorEnabled").toHSBool();
}

void EmailSendCommentsExecute() {
  const CWorkflowInfo* const review = reviewOf(activeView());
  if (!review) return;
  // Approvals have a script of their own. Reviews of the other types share the one for comments.
  const bool isApproval = review->getWorkflowType() == CWorkflowInfo::kApproval;
  CallReviewScript(activeDocument(), isApproval ? "MQSendApprovalToAuthor" : "MQSendCommentsToAuthor");
}

bool MQSendCommentsEnabled(void*) {
  const HVDoc view = activeView();
  const CWorkflowInfo* const review = reviewOf(view);
  // Refuses the initiator rather than asking for kReceived as EmailSendCommentsEnabled does, so
  // another direction would pass as well. Both export and modify must be permitted for
  // annotations.
  return isEmailReview(review) && review->getDirection() != CWorkflowInfo::kInitiated && permits(view, kPermExport) &&
         permits(view, kPermModify);
}

void MQSendExecute(void*) { EmailSendCommentsExecute(); }

// --- For who sent it ---------------------------------------------------------------------------------

bool DoMergeCommentsVisibleProc(void*) {
  // Shown when the loose search finds an e-mail review and the strict one finds none: the document
  // resembles one under review but is not itself the recorded one. With a strict match there is
  // nothing to merge into another document, and the item stays hidden.
  return isEmailReview(reviewOf(activeView(), CWorkflowMgr::kLoose)) && !reviewOf(activeView());
}

void DoMergeCommentsOntoMasterDoc(void*) {
  if (const HVDoc view = activeView()) gCHVCollabMgr->importNotesIntoReviewOnIdle(view, false);
}

bool InitiatedEmailReviewVisibleProc(void*) {
  const CWorkflowInfo* const review = reviewOf(activeView());
  return isEmailReview(review) && review->getDirection() == CWorkflowInfo::kInitiated;
}

void ShowInvitationDialog(HVDoc document) {
  CWorkflowInfo* const review = reviewOf(document);
  if (!review) return;
  CHSText title = miGetZString(IDS_INVITE_TITLE);
  title.replace("%docname%", GimmeFileName(document));
  gCHVCollabMgr->invite(document, review, title, miGetZString(IDS_INVITE_ALREADY_THERE_INST1));
}

// E-mail reviews invite through the dialog, shared reviews through a link that carries the
// document's ID. For browser reviews, approvals and documents without a review nothing happens.
void InviteOthersExecute(void*) {
  const CWorkflowInfo* const review = reviewOf(activeView());
  if (isEmailReview(review))
    ShowInvitationDialog(activeView());
  else if (review && review->getWorkflowType() == CWorkflowInfo::kSharedReview)
    HavrViewUserInterface::runURLCommand(CreateReviewInviteURLWithDocID(review->getDocID()).c_str());
}

void DoSendReviewReminder(void*) {
  const CWorkflowInfo* const review = reviewOf(activeView());
  // Only the invitees count here: a review with people in CC or BCC but no invitees sends no
  // reminder.
  if (!review || review->getInvitees().isEmpty()) return;
  ReviewMail mail{review->getInvitees(), review->getCCed(), review->getBCCed(),
                  miGetZString(IDS_REVIEW_FOLLOWUP_SUBJECT), reminderMessage(*review)};
  // Runs over both texts after reminderMessage has chosen the body, so a placeholder in either is
  // filled with the same name.
  for (CHSText* text : {&mail.subject, &mail.message}) text->replace("{review}", review->getDocName().utf8());
  SendReviewMail(mail);
}
