// The members with which a document enters a review or an approval. Mailed documents call them as they open, so they
// are open to anybody; ReviewRegistration.h does the work.
#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/viewer/Collaboration.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/script/ReviewRegistration.h"
#include "plugin/collab/script/StartScriptRemoval.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/ui/comments/MQMakeAllCommentsReadOnly.h"

namespace collabscript {
namespace {

// --- What the members share ----------------------------------------------------------------------

// The arguments that reviews and approvals have alike.
struct InvitationArguments {
  // parse writes through pointers to these fields, so the values here are what an omitted optional
  // argument leaves behind: the interface is shown and the start script stays.
  QSObject document = nullptr;
  QSValue initiator = nullptr, sentDate = nullptr, deadDate = nullptr;
  HSText initScript = nullptr, invitees = nullptr, cc = nullptr, bcc = nullptr;
  bool ui = true, selfDestruct = false;

  // Copies only what reviews and approvals share. The toolbars, the shared part and isInitiating
  // are set by the callers, and selfDestruct stays here because it concerns the script and not the
  // record.
  void fill(Invitation& invitation) const {
    // An initiator that cannot be read as text leaves the field as it was. A review without an
    // initiator counts as the person's own in isOwnReview.
    if (const std::optional<std::string> address = StringOf(initiator)) invitation.initiator = *address;
    invitation.invitees = CHSText(invitees);
    invitation.cc = CHSText(cc);
    invitation.bcc = CHSText(bcc);
    invitation.initScript = CEStr(initScript);
    invitation.sentDate = DateOf(sentDate);
    invitation.deadDate = DateOf(deadDate);
    invitation.showsInterface = ui;
  }
};

// Call it after all arguments are read: their getters are script code, which may close the document.
HVDoc viewThatPermits(const MemberCall& call, QSObject object, int32_t operation) {
  // RunMember turns this exception into false. Unlike the refusal below, it names no error code
  // here.
  if (!MarkedScript::allowsChange(call.object, call.name)) throw MemberCall::Refused();
  const CPDDoc document = DocumentOfScriptObject(object);
  if (!document.isValid() || !document.isPermitted(kPermAnnotations, operation)) call.refuse(kQSNotAllowed);
  // Even a valid document may have no view, so the callers test the result for null.
  return document.getHVDoc();
}

// Answers false while the document is opened only for a merge.
bool takesPart(const MemberCall& call, HVDoc view) {
  if (HavrViewUserInterface::refusesCollaboration(view)) call.refuse(kQSNotAllowed);
  // The callers then stop without an answer and without touching a record.
  return !gCHVCollabMgr->inInternalOpen(view);
}

// --- Reviews -------------------------------------------------------------------------------------

// The ID becomes a part of links and of the names of resources.
bool isReviewID(std::string_view id) {
  constexpr std::string_view kAllowed = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.";
  // "Review-1.a" passes, "a/b" fails at the slash, and an empty ID fails as well.
  return !id.empty() && id.find_first_not_of(kAllowed) == id.npos;
}

// The person is shown the source: a line break or a zero in it would hide the rest.
ReviewInvitation::Shared sharedReviewOf(const MemberCall& call, const char* id, const char* source,
                                        const char* driver) {
  if (!isReviewID(id)) call.refuse(kQSBadArguments, "id may have letters, digits, \"-\", \"_\" and \".\" only");
  // Decoding comes before the test, so that an escaped line break is found too: "%0A" becomes byte
  // 10, which is below the space at 32. The byte is taken as unsigned, since a UTF-8 byte such as
  // 0xC3 would be negative in a signed char and count as a control character.
  std::string url = PercentDecodeURL(source);
  if (url.empty() || std::ranges::any_of(url, [](unsigned char byte) { return byte < ' '; }))
    call.refuse(kQSBadArguments, "source is no URL");
  // The decoded form is the one that is kept, shown in the question and compared with the record's
  // source.
  return {id, std::move(url), driver};
}

bool isDeadline(QSValue value, const CWorkflowInfo::Date& date) {
  // Accepts a date object with a year from 1901 to 2198, so 1900 and 2199 fail. Text fails even
  // when DateOf could make a date of it.
  return date && QSHFT::valueType(value) == kQSObject && !StringOf(value) && date->year > 1900 && date->year < 2199;
}

void readToolbars(QSValue value, ReviewInvitation& invitation) {
  // An omitted argument becomes an empty CAgg that has none of the names, so the invitation keeps
  // its own values. A name that the script's object lacks keeps its value in the same way.
  const CAgg toolbars = value ? QSValToCAgg(value) : CAgg();
  const auto read = [&](const CEStr& name, bool& shows) {
    if (toolbars.has(name)) shows = toolbars[name].toHSBool();
  };
  read("Commenting", invitation.commentingToolbar);
  read("AdvCommenting", invitation.advancedToolbar);
  read("Measuring", invitation.measuringToolbar);
}

// Answers true also when the person has declined: scripts know false as "saved in another file".
void registerReview(const MemberCall& call) {
  InvitationArguments given;
  ReviewInvitation invitation;
  QSValue toolbars = nullptr;
  // id starts as null and not as an empty text. Null means that the review is not shared, while an
  // empty ID that a script passes is refused by isReviewID.
  const char *id = nullptr, *source = "", *driver = "";
  call.parse({{"doc", &given.document},
              {"initiator", &given.initiator},
              {"initScript", &given.initScript, kOptional},
              {"invitees", &given.invitees, kOptional},
              {"cc", &given.cc, kOptional},
              {"bcc", &given.bcc, kOptional},
              {"sentDate", &given.sentDate, kOptional},
              {"deadDate", &given.deadDate, kOptional},
              {"ui", &given.ui, kOptional},
              {"toolbars", &toolbars, kOptional},
              {"selfDestruct", &given.selfDestruct, kOptional},
              {"id", &id, kOptional},
              {"source", &source, kOptional},
              {"driver", &driver, kOptional},
              {"requireSave", &invitation.isOriginal, kOptional}});
  if (!HavrView::booleanPreference("Collab", "EnableReviewRegistration", true)) call.refuse(kQSNotAllowed);
  given.fill(invitation);
  // A deadline that fails the test is dropped, and the registration goes on without one.
  if (!isDeadline(given.deadDate, invitation.deadDate)) invitation.deadDate.reset();
  readToolbars(toolbars, invitation);
  if (id) {
    invitation.shared = sharedReviewOf(call, id, source, driver);
    // registerSharedReview asks the person nothing when showsInterface is false. A script without
    // rights therefore cannot use ui to join a shared review silently.
    if (!QSHFT::isPrivileged(call.context())) invitation.showsInterface = true;
  }

  const HVDoc view = viewThatPermits(call, given.document, kPermCreate);
  if (AllReviewsAreDisabled(view)) call.refuse(kQSNotAllowed);
  // Nothing has been decided in these cases, so the script gets no answer: there is no view to
  // work in, or the document is open just for a merge.
  if (!view || !takesPart(call, view)) return;
  // Only kDone lets the start script be removed. After kDeclined or kSavedElsewhere it stays in
  // the document and can register again at another opening.
  const Registration outcome = RegisterReview(view, invitation);
  // A shared review has no other way back into its document than this script.
  if (outcome == Registration::kDone && given.selfDestruct && !invitation.shared) RemoveRunningScriptLater(view);
  call.answer(outcome != Registration::kSavedElsewhere);
}

// --- Approvals -----------------------------------------------------------------------------------

void registerApproval(const MemberCall& call) {
  InvitationArguments given;
  ApprovalInvitation invitation;
  call.parse({{"doc", &given.document},
              {"initiator", &given.initiator},
              {"bInitiating", &invitation.isInitiating, kOptional},
              {"initScript", &given.initScript, kOptional},
              {"invitees", &given.invitees, kOptional},
              {"cc", &given.cc, kOptional},
              {"sentDate", &given.sentDate, kOptional},
              {"deadDate", &given.deadDate, kOptional},
              {"ui", &given.ui, kOptional},
              {"selfDestruct", &given.selfDestruct},
              {"initiatorEmail", &invitation.initiatorWantsEmail, kOptional}});
  given.fill(invitation);

  const HVDoc view = viewThatPermits(call, given.document, kPermCreate);
  // A document in a browser is passed over without an answer, as is one that is open for a merge.
  if (!view || HVDocIsInBrowser(view) || !takesPart(call, view)) return;
  if (RegisterApproval(view, invitation) == Registration::kDone && given.selfDestruct) RemoveRunningScriptLater(view);
  // The outcome is not told apart here: a declined approval answers true just as a registered one
  // does. Only the removal of the script depends on kDone.
  call.answer(true);
}

void unregisterApproval(const MemberCall& call) {
  QSValue reference = nullptr;
  call.parse({{"doc", &reference}});
  // Stands as the answer for the early return below and is replaced by true once the record is
  // removed.
  call.answer(false);
  // An object that is neither text nor a document is an error. Text, or a document that has no
  // record, simply gets false.
  if (QSHFT::valueType(reference) == kQSObject && !StringOf(reference) && !DocumentOf(reference))
    call.refuse(kQSBadArguments, "doc is no document");
  CWorkflowInfo* const record = RecordOf(reference);
  // Records of other kinds are left alone, so this member cannot end a review.
  if (!record || record->getWorkflowType() != CWorkflowInfo::kApproval) return;
  CWorkflowMgr::get().removeInfo(record);
  call.answer(true);
}

void makeAllCommentsReadOnly(const MemberCall& call) {
  QSObject object = nullptr;
  bool undoable = false, selfDestruct = false;
  call.parse({{"doc", &object}, {"undoable", &undoable, kOptional}, {"selfDestruct", &selfDestruct}});
  // Asks for kPermModify where the registrations ask for kPermCreate, because comments that
  // already exist are changed.
  const HVDoc view = viewThatPermits(call, object, kPermModify);
  if (!view || HVDocIsInBrowser(view)) return;
  // Comes before the test for a merge, so the script is taken out in that case too, although the
  // comments are then left as they are. The removal has to wait, since the script is still
  // running.
  if (selfDestruct) RemoveRunningScriptLater(view);
  if (gCHVCollabMgr->inInternalOpen(view)) return;
  const CPDDoc document = HavrView::modelDocumentOf(view);
  document.setFlags(kDocNeedsFullSave);
  MQMakeAllCommentsReadOnly(document, undoable);
  HavrView::afterCollaborationChange(view);
  call.answer(true);
}

// --- For automated trials ------------------------------------------------------------------------

bool isFeatEvent() {
  // Without a current event, or with one that carries no entries, the result is false.
  QSObject event = QSHFT::currentEvent();
  const auto entries = event ? static_cast<HSCabinet>(QSHFT::getPrivateData(event, "Event")) : nullptr;
  return entries && HSExtra::booleanEntry(entries, "bFEAT", false);
}

void publish(const MemberCall& call) {
  QSObject feat = nullptr;
  const char* url = "";
  call.parse({{"Feat", &feat}, {"destURL", &url}});
  // The table opens publish to anybody, so the restriction sits here. The script's Feat object is
  // passed on only while the current event has bFEAT set; otherwise RequireFeat gets null.
  RequireFeat(call, isFeatEvent() ? feat : nullptr);
  // publish belongs to the global object, so the document comes from the target of the context and
  // not from call.object.
  const PDDoc document = DocumentOfScriptObject(QSHFT::targetObject(call.context()));
  if (!document) call.refuse(kQSFailed, "There must be an active document.");
  HSFileSystem webDAV = HavrSupport::fileSystemOfName(CHTTP_K);
  // Without a file system for HTTP the path stays empty, and the call ends in the same refusal as
  // for a bad address.
  const CHSPathName path = webDAV ? CHSPathName::fromPlatformPath(url, webDAV) : CHSPathName();
  if (!path) call.refuse(kQSBadArguments, "destURL is no address on a WebDAV server");
  CollabPublish(document, path);
}

constexpr Member kMembers[] = {
    method<registerReview, Access::ownDocument>("registerReview"),
    method<registerApproval, Access::ownDocument>("registerApproval"),
    method<unregisterApproval, Access::ownDocument>("unregisterApproval"),
    method<makeAllCommentsReadOnly, Access::ownDocument>("makeAllCommentsReadOnly"),
    method<publish, Access::anybody>("publish"),
};

}  // namespace

Members RegistrationMembers() { return kMembers; }

}  // namespace collabscript
