// What scripts read from and write to the records of reviews and of offline copies, and the person's folders of
// reviews.
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/collab/manager/ReviewRemoval.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/offline/ShowDiscussTDMDialog.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HexText.h"
#include "plugin/script/ScriptHandles.h"
#include "resources/strings/collab-script.h"

namespace collabscript {
namespace {

// The document may be null, as canProxy allows for.
PDDoc parseDocument(const MemberCall& call) {
  QSObject object = nullptr;
  call.parse({{"doc", &object}});
  return DocumentOfScriptObject(object);
}

// Turns a missing record into a script error. The dereference relies on refuse not coming back.
CWorkflowInfo& required(const MemberCall& call, CWorkflowInfo* record) {
  if (!record) call.refuse(kQSBadArguments, "there is no such review");
  return *record;
}

// --- Which review a document is in ---------------------------------------------------------------

template <CWorkflowInfo::WorkflowType Type>
void isOfType(const MemberCall& call) {
  QSObject object = nullptr;
  bool alsoAsCopy = false;
  call.parse({{"doc", &object}, {"bLax", &alsoAsCopy, kOptional}});
  const PDDoc document = DocumentOfScriptObject(object);
  // bLax widens the lookup to documents that are copies of the reviewed one. Without a document or
  // a record the answer is false, not an error.
  const CWorkflowInfo* const record = document ? CWorkflowMgr::get().findInfoForDoc(document, alsoAsCopy) : nullptr;
  call.answer(record && record->getWorkflowType() == Type);
}

void isOfflineReview(const MemberCall& call) {
  const PDDoc document = parseDocument(call);
  const HVDoc view = ViewOf(document);
  // A document without a view, or one shown in a browser, gets false before gCPDOfflineMgr is
  // asked.
  call.answer(view && !HVDocIsInBrowser(view) && gCPDOfflineMgr->isOfflineCopy(document));
}

// --- The record of a review ----------------------------------------------------------------------

// No document's script ends a shared review: any file with the permanent identifier of the reviewed one would reach it.
void unregisterReview(const MemberCall& call) {
  QSValue reference = nullptr;
  call.parse({{"doc", &reference}});
  CWorkflowInfo* record = RecordOf(reference);
  if (record && record->getWorkflowType() == CWorkflowInfo::kSharedReview && QSHFT::ownerOfRunningScript())
    record = nullptr;
  // Answered before the removal, so that record is not used once RemoveReview has had it. A
  // document's script that names a shared review gets false, just as for an unknown one.
  call.answer(record != nullptr);
  if (record) RemoveReview(record);
}

// Writes only when both the date and the record are there. Otherwise nothing changes and the
// script gets no error. The record is looked up last and used at once.
void setReviewRespondedDate(const MemberCall& call) {
  QSObject object = nullptr;
  QSValue value = nullptr;
  call.parse({{"doc", &object}, {"date", &value}});
  const CWorkflowInfo::Date date = DateOf(value);
  if (CWorkflowInfo* const record = OwnRecordOf(DocumentOfScriptObject(object)); record && date)
    record->setRespondedDate(date);
}

// An unknown ID and a failed mailing are both script errors, so a call that ends without one means
// that returnToInitiator reported success.
void returnToInitiator(const MemberCall& call) {
  const char* id = "";
  call.parse({{"cReviewID", &id}});
  CWorkflowInfo& record = required(call, CWorkflowMgr::get().findInfoForDocID(id));
  if (!record.returnToInitiator(miGetZString(IDS_RETURN_TO_INITIATOR_SUBJECT),
                                miGetZString(IDS_RETURN_TO_INITIATOR_MESSAGE)))
    call.refuse(kQSFailed, "the document was not mailed");
}

// Without a record there is neither an answer nor an error.
void getCCaddr(const MemberCall& call) {
  if (const CWorkflowInfo* record = OwnRecordOf(parseDocument(call))) call.answer(record->getCCed());
}

// Keeps the rule of getCCaddr: no record, no answer.
void hasInitiatorEmailRequest(const MemberCall& call) {
  if (const CWorkflowInfo* record = OwnRecordOf(parseDocument(call))) call.answer(record->getInitiatorEmailRequest());
}

// A property has no arguments to parse, so the document is the one behind call.object.
void addedAnnotCount(const MemberCall& call) {
  call.answer(gCPDAnnotFactory->getAddedAnnotCount(DocumentOfScriptObject(call.object)));
}

// --- Copies that lead to a review by their permanent identifier ----------------------------------

void answerInHex(const MemberCall& call, std::string_view bytes) {
  // Identifiers are raw bytes and no text, so they cross to the script as hex digits.
  // registerProxy reads the same form back with fromHex.
  call.answer(ScriptObject(QSValCreateSafeString(call.context(), toHex(bytes))));
}

void createUniqueDocID(const MemberCall& call) {
  HSUniqueId id;
  HavrSupport::newUniqueId(&id);
  // The length goes along with the bytes, because a zero among them would end a C string early.
  answerInHex(call, {reinterpret_cast<const char*>(id.bytes), sizeof id.bytes});
}

void canProxy(const MemberCall& call) {
  const PDDoc document = parseDocument(call);
  // A null document gives false and never reaches CollabDocIsProxyable.
  call.answer(document && CollabDocIsProxyable(document));
}

// Adds one more permanent identifier to the record of the document's own review. permID comes in
// hex, the form that createUniqueDocID and getProxy give out, and is kept as bytes. A document
// without a record is refused.
void registerProxy(const MemberCall& call) {
  QSObject object = nullptr;
  HSText digits = nullptr;
  call.parse({{"doc", &object}, {"permID", &digits}});
  required(call, OwnRecordOf(DocumentOfScriptObject(object)))
      .addProxy(DocIdentity{.permanentID = fromHex(CHSText(digits).units())});
}

void getProxy(const MemberCall& call) {
  const std::string identifier = required(call, OwnRecordOf(parseDocument(call))).getProxy().permanentID;
  // A review without a proxy gives no answer, while a missing record has already been refused
  // above.
  if (!identifier.empty()) answerInHex(call, identifier);
}

// --- Offline copies ------------------------------------------------------------------------------

// The record for a document's object or an ID, be it the online document or the copy. A document's script finds
// its own.
HSCabinet offlineRecordOf(const MemberCall& call, QSValue reference) {
  // The reference is tried as an ID first and as a document second. One that is neither finds
  // nothing in both rounds and ends in the refusal.
  const std::optional<std::string> id = StringOf(reference);
  const PDDoc document = DocumentOf(reference), owner = QSHFT::ownerOfRunningScript();
  // The first round takes the reference for the online document, the second for the copy. Where
  // both rounds would find a record, the online one wins.
  for (const bool asOnline : {true, false}) {
    const HSCabinet record = id         ? gCPDOfflineMgr->findOfflineInfo(*id, asOnline)
                             : document ? gCPDOfflineMgr->findOfflineInfo(document, asOnline)
                                        : nullptr;
    // While a document's script runs, its owner must lead to this very record in the same role. A
    // copy's script that passes its own document gets past the first round without a match and
    // finds the record in the second, where both lookups are made with asOnline false.
    if (record && (!owner || record == gCPDOfflineMgr->findOfflineInfo(owner, asOnline))) return record;
  }
  call.refuse(kQSBadArguments, "there is no such offline copy");
}

void unregisterOffline(const MemberCall& call) {
  QSValue reference = nullptr;
  call.parse({{"doc", &reference}});
  // offlineRecordOf gives a record or refuses, so removeOfflineInfo is never handed a null one.
  call.answer(gCPDOfflineMgr->removeOfflineInfo(offlineRecordOf(call, reference)));
}

// Saves the copy and fetches the online document, without a question.
void goBackOnline(const MemberCall& call) {
  QSValue reference = nullptr;
  call.parse({{"oDoc", &reference, kOptional}});
  const CHSPathName path = CPDOfflineMgr::localPathOf(offlineRecordOf(call, reference));
  const HVDoc copy = path ? HavrView::documentOfFile(path.getFileSystem(), path.get()) : HVDoc();
  // Only a copy that is open now can go back online this way. Without a path or an open view the
  // call ends quietly, with no error for the script.
  if (!copy) return;
  HavrView::bringDocumentToFront(copy);
  ShowDiscussTDMDialog(copy);
}

// --- Folders of reviews, in named sets -----------------------------------------------------------

void getReviewFolder(const MemberCall& call) {
  const char* set = "";
  QSValue reference = nullptr;
  call.parse({{"cCategory", &set}, {"oDoc", &reference, kOptional}});
  // The folder is kept in the record, so a reference that leads to no review is refused instead of
  // answered with an empty name.
  call.answer(required(call, RecordOf(reference)).getFolder().utf8());
}

void setReviewFolder(const MemberCall& call) {
  const char* set = "";
  QSValue reference = nullptr;
  HSText folder = nullptr;
  call.parse({{"cCategory", &set}, {"oDoc", &reference}, {"cFolder", &folder}});
  required(call, RecordOf(reference)).setFolder(CHSText(folder));
}

void getReviewFolders(const MemberCall& call) {
  const char* set = "";
  QSValue unused = nullptr;
  call.parse({{"cCategory", &set}, {"oDoc", &unused, kOptional}});
  std::vector<CHSText> names = CWorkflowMgr::get().getWorkflowFolders(set);
  // A document's script learns only the folder that its own review lies in. With the folders "A",
  // "B" and "C" and its review in "B", it gets "B" alone.
  if (const PDDoc owner = QSHFT::ownerOfRunningScript()) {
    const CWorkflowInfo* const record = OwnRecordOf(owner);
    const std::string own = record ? record->getFolder().utf8() : "";
    std::erase_if(names, [&](const CHSText& name) { return name.utf8() != own; });
  }
  // When there are no folders, or the filter has left none, the script gets no answer instead of
  // an empty list.
  if (!names.empty()) call.answer(CAgg(names));
}

// One body serves adding and removing. Change is the method of CWorkflowMgr to call, fixed at
// compile time by the entry in the table, so both methods need the same signature.
template <void (CWorkflowMgr::*Change)(const CEStr&, const CHSText&)>
void changeFolders(const MemberCall& call) {
  const char* set = "";
  HSText folder = nullptr;
  call.parse({{"cCategory", &set}, {"cFolder", &folder}});
  (CWorkflowMgr::get().*Change)(set, CHSText(folder));
}

// Ties each script name to its procedure and to who may use it. Tests inside a procedure come on
// top of Access: unregisterReview is open to ownDocument, yet it still turns a document's script
// away from a shared review.
constexpr Member kMembers[] = {
    method<isOfType<CWorkflowInfo::kBrowserReview>, Access::ownDocument>("isOnlineReview"),
    method<isOfType<CWorkflowInfo::kEmailReview>, Access::ownDocument>("isEmailReview"),
    method<isOfType<CWorkflowInfo::kApproval>, Access::ownDocument>("isApprovalWorkflow"),
    method<isOfType<CWorkflowInfo::kSharedReview>, Access::ownDocument>("isSharedReview"),
    method<isOfflineReview, Access::ownDocument>("isOfflineReview"),
    method<unregisterReview, Access::ownDocument>("unregisterReview"),
    method<setReviewRespondedDate, Access::ownDocument>("setReviewRespondedDate"),
    method<returnToInitiator, Access::privileged>("returnToInitiator"),
    method<getCCaddr, Access::privileged>("getCCaddr"),
    method<hasInitiatorEmailRequest, Access::privileged>("hasInitiatorEmailRequest"),
    readOnly<addedAnnotCount, Access::ownDocument>("addedAnnotCount"),
    method<createUniqueDocID, Access::anybody>("createUniqueDocID"),
    method<canProxy, Access::ownDocument>("canProxy"),
    method<registerProxy, Access::ownDocument>("registerProxy"),
    method<getProxy, Access::ownDocument>("getProxy"),
    method<unregisterOffline, Access::ownDocument>("unregisterOffline"),
    method<goBackOnline, Access::noDocument>("goBackOnline"),
    method<getReviewFolder, Access::ownDocument>("getReviewFolder"),
    method<setReviewFolder, Access::ownDocument>("setReviewFolder"),
    method<getReviewFolders, Access::ownDocument>("getReviewFolders"),
    method<changeFolders<&CWorkflowMgr::addWorkflowFolder>, Access::noDocument>("addReviewFolder"),
    method<changeFolders<&CWorkflowMgr::removeWorkflowFolder>, Access::noDocument>("removeReviewFolder"),
};

}  // namespace

// The span refers to kMembers, which lasts as long as the program, so the caller owns nothing.
Members RecordMembers() { return kMembers; }

}  // namespace collabscript
