// "Collab.getReviewInfo", and the objects of the class "ReviewInfo" that it answers:
//
//   var info = Collab.getReviewInfo(id);
//   info.setHandler({didUpdateReview: function () { show(info.nComments, info.oReviewers); }});
#include "plugin/collab/script/CJSReviewInfo.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace collabscript {
namespace {

using Account = CJSReviewInfo::Account;

constexpr const char* kInfo = "ReviewID";
// A hidden property, not a hold: most handlers refer to their "ReviewInfo", and the two would never be collected.
constexpr const char* kHandler = "_handler";

CJSReviewInfo* infoOf(QSObject object) { return static_cast<CJSReviewInfo*>(QSHFT::getPrivateData(object, kInfo)); }

// --- Properties. Without the record they have no value. ------------------------------------------

template <CAgg (*Get)(CJSReviewInfo&, const CWorkflowInfo&)>
void value(const MemberCall& call) {
  CJSReviewInfo* const info = infoOf(call.object);
  const CWorkflowInfo* const record = info ? info->findRecord() : nullptr;
  if (const CAgg found = record ? Get(*info, *record) : CAgg(); found.getType() != CAgg::kVoid) call.answer(found);
}

template <auto Field>
CAgg ofAccount(CJSReviewInfo& info, const CWorkflowInfo& record) {
  return info.updateInfo(record).*Field;
}

template <CWorkflowInfo::Date (CWorkflowInfo::*Get)() const>
CAgg dateOf(CJSReviewInfo&, const CWorkflowInfo& record) {
  const CWorkflowInfo::Date date = (record.*Get)();
  return date ? CAgg(*date) : CAgg();
}

CAgg authors(CJSReviewInfo&, const CWorkflowInfo& record) { return record.getCommentState(); }
CAgg draftComments(CJSReviewInfo&, const CWorkflowInfo& record) { return record.getDraftCommentCount(); }
CAgg reviewURL(CJSReviewInfo& info, const CWorkflowInfo&) { return info.getReviewURL(); }
CAgg reviewID(CJSReviewInfo& info, const CWorkflowInfo&) { return info.getReviewID(); }
void noValue(const MemberCall&) {}

// --- Methods -------------------------------------------------------------------------------------

CJSReviewInfo& requiredInfo(const MemberCall& call) {
  CJSReviewInfo* const info = infoOf(call.object);
  if (!info) call.refuse(kQSMissing);
  return *info;
}

void setHandler(const MemberCall& call) {
  requiredInfo(call);
  QSObject handler = nullptr;
  call.parse({{"oHandler", &handler}});
  QSHFT::defineValue(call.object, kHandler, ScriptValue(handler), QSHFT::kHidden);
}

void tellHandler(QSObject object) {
  const ScriptObject held = ScriptObject::hold(object);
  const ScriptBracket bracket(QSHFT::contextOfObject(object));
  if (const ScriptObject handler(scriptProperty(object, kHandler)); handler)
    QSObjectSafeCall(handler, "didUpdateReview", nullptr, nullptr);
}

void setMetadata(const MemberCall& call) {
  const CJSReviewInfo& info = requiredInfo(call);
  const char* name = "";
  QSValue given = nullptr;
  call.parse({{"cName", &name}, {"oProp", &given}});
  const CAgg metadata = QSValToCAgg(given);
  if (CWorkflowInfo* const record = info.findRecord()) record->setReviewMetadata(name, metadata);
}

void getMetadata(const MemberCall& call) {
  const CJSReviewInfo& info = requiredInfo(call);
  const char* name = "";
  call.parse({{"cName", &name}});
  const CWorkflowInfo* const record = info.findRecord();
  if (const CAgg found = record ? record->getReviewMetadata(name) : CAgg(); found.getType() != CAgg::kVoid)
    call.answer(found);
}

constexpr Member kOfEveryReview[] = {
    readOnly<value<reviewID>>("cReviewID"),
    readOnly<value<reviewURL>>("cReviewURL"),
    readOnly<value<dateOf<&CWorkflowInfo::getSentDate>>>("oSent"),
    readOnly<value<dateOf<&CWorkflowInfo::getRespondedDate>>>("oLastUpdate"),
    readOnly<value<ofAccount<&Account::comments>>>("nComments"),
    readOnly<value<ofAccount<&Account::reviewers>>>("oReviewers"),
    readOnly<value<authors>>("oAuthors"),
    readOnly<value<ofAccount<&Account::newReviewers>>>("nNewReviewers"),
    readOnly<value<ofAccount<&Account::initiatorEmail>>>("cInitiatorEmail"),
    readOnly<value<ofAccount<&Account::initiatorName>>>("cInitiatorName"),
};

constexpr Member kOfSharedReviews[] = {
    method<setHandler>("setHandler"),
    method<setMetadata>("setMetadata"),
    method<getMetadata>("getMetadata"),
    readOnly<value<dateOf<&CWorkflowInfo::getDeadDate>>>("oDeadline"),
    readOnly<value<draftComments>>("nDraftComments"),
    readOnly<value<ofAccount<&Account::newComments>>>("nNewComments"),
    readOnly<value<ofAccount<&Account::connectionStatus>>>("nConnectionStatus"),
    readOnly<value<ofAccount<&Account::hasEverConnected>>>("bHasEverConnected"),
    readOnly<noValue>("aComments"),
};

void getReviewInfo(const MemberCall& call) {
  const char* id = "";
  call.parse({{"cReviewID", &id}});
  QSObject object = QSHFT::newObject(call.context(), kEngineOwns, "ReviewInfo", nullptr);
  if (!object) call.refuse(kQSMissing);
  const CWorkflowInfo* const record = CWorkflowMgr::get().findInfoForDocID(id);
  if (!record) return;
  const bool isShared = record->getWorkflowType() == CWorkflowInfo::kSharedReview;
  QSHFT::setFinalizer(object, [](QSObject object) {
    const std::unique_ptr<CJSReviewInfo> ending(infoOf(object));
    QSHFT::setPrivateData(object, kInfo, nullptr);
    return true;
  });
  QSHFT::setPrivateData(object, kInfo, new CJSReviewInfo(*record, [object] { tellHandler(object); }));
  AddMembers(object, kOfEveryReview);
  if (isShared) AddMembers(object, kOfSharedReviews);
  call.answer(object);
}

constexpr Member kMembers[] = {method<getReviewInfo, Access::privileged>("getReviewInfo")};

}  // namespace

Members ReviewInfoMembers() { return kMembers; }

}  // namespace collabscript
