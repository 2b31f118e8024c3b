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

// An array and not a pointer to a literal, because ObjectWith takes it as a template argument. The
// same name is the key of the private data in infoOf, getReviewInfo and the finalizer.
constexpr char kInfo[] = "ReviewID";
// A hidden property, not a hold: most handlers refer to their "ReviewInfo", and the two would never be collected.
constexpr const char* kHandler = "_handler";

CJSReviewInfo* infoOf(QSObject object) { return static_cast<CJSReviewInfo*>(QSHFT::getPrivateData(object, kInfo)); }

using InfoMember = MemberOf<ObjectWith<kInfo, kQSMissing, kNoError>>;

// --- Properties. Without the record they have no value. ------------------------------------------

template <CAgg (*Get)(CJSReviewInfo&, const CWorkflowInfo&)>
void value(const MemberCall& call) {
  // Get computes the value from the record as it is at the time of reading. The record is looked
  // up anew for each read, because it may have been removed since the object was made. A void
  // result gives no answer.
  CJSReviewInfo& info = *infoOf(call.object);
  const CWorkflowInfo* const record = info.findRecord();
  if (const CAgg found = record ? Get(info, *record) : CAgg(); found.getType() != CAgg::kVoid) call.answer(found);
}

// Goes through updateInfo on each read and then picks the member that Field points to: nComments,
// for one, reads Account::comments.
template <auto Field>
CAgg ofAccount(CJSReviewInfo& info, const CWorkflowInfo& record) {
  return info.updateInfo(record).*Field;
}

template <CWorkflowInfo::Date (CWorkflowInfo::*Get)() const>
CAgg dateOf(CJSReviewInfo&, const CWorkflowInfo& record) {
  const CWorkflowInfo::Date date = (record.*Get)();
  // A date that was never set becomes a void CAgg, which value() leaves unanswered.
  return date ? CAgg(*date) : CAgg();
}

CAgg authors(CJSReviewInfo&, const CWorkflowInfo& record) { return record.getCommentState(); }
CAgg draftComments(CJSReviewInfo&, const CWorkflowInfo& record) { return record.getDraftCommentCount(); }
CAgg reviewURL(CJSReviewInfo& info, const CWorkflowInfo&) { return info.getReviewURL(); }
CAgg reviewID(CJSReviewInfo& info, const CWorkflowInfo&) { return info.getReviewID(); }
// Lets aComments exist as a property that has no value.
void noValue(const MemberCall&) {}

// --- Methods -------------------------------------------------------------------------------------

void setHandler(const MemberCall& call) {
  QSObject handler = nullptr;
  call.parse({{"oHandler", &handler}});
  // Setting a handler again replaces the earlier one, since both go under the same name.
  QSHFT::defineValue(call.object, kHandler, ScriptValue(handler), QSHFT::kHidden);
}

// Runs when the CJSReviewInfo reports a change, which can be outside any script, so it enters the
// object's own context first.
void tellHandler(QSObject object) {
  // Keeps the object alive during the call, because the handler may drop the last reference to it.
  const ScriptObject held = ScriptObject::hold(object);
  const ScriptBracket bracket(QSHFT::contextOfObject(object));
  if (const ScriptObject handler(scriptProperty(object, kHandler)); handler)
    QSObjectSafeCall(handler, "didUpdateReview", nullptr, nullptr);
}

void setMetadata(const MemberCall& call) {
  const char* name = "";
  QSValue given = nullptr;
  call.parse({{"cName", &name}, {"oProp", &given}});
  // Converted before the record is looked up: reading the given object can run script code, and a
  // pointer fetched earlier might no longer be good.
  const CAgg metadata = QSValToCAgg(given);
  if (CWorkflowInfo* const record = infoOf(call.object)->findRecord()) record->setReviewMetadata(name, metadata);
}

void getMetadata(const MemberCall& call) {
  const char* name = "";
  call.parse({{"cName", &name}});
  const CWorkflowInfo* const record = infoOf(call.object)->findRecord();
  // An unknown name and a missing record look the same to the script: no answer.
  if (const CAgg found = record ? record->getReviewMetadata(name) : CAgg(); found.getType() != CAgg::kVoid)
    call.answer(found);
}

constexpr InfoMember kOfEveryReview[] = {
    readOnly<value<reviewID>, Access::anybody>("cReviewID"),
    readOnly<value<reviewURL>, Access::anybody>("cReviewURL"),
    readOnly<value<dateOf<&CWorkflowInfo::getSentDate>>, Access::anybody>("oSent"),
    readOnly<value<dateOf<&CWorkflowInfo::getRespondedDate>>, Access::anybody>("oLastUpdate"),
    readOnly<value<ofAccount<&Account::comments>>, Access::anybody>("nComments"),
    readOnly<value<ofAccount<&Account::reviewers>>, Access::anybody>("oReviewers"),
    readOnly<value<authors>, Access::anybody>("oAuthors"),
    readOnly<value<ofAccount<&Account::newReviewers>>, Access::anybody>("nNewReviewers"),
    readOnly<value<ofAccount<&Account::initiatorEmail>>, Access::anybody>("cInitiatorEmail"),
    readOnly<value<ofAccount<&Account::initiatorName>>, Access::anybody>("cInitiatorName"),
};

constexpr InfoMember kOfSharedReviews[] = {
    method<setHandler, Access::anybody>("setHandler"),
    method<setMetadata, Access::anybody>("setMetadata"),
    method<getMetadata, Access::anybody>("getMetadata"),
    readOnly<value<dateOf<&CWorkflowInfo::getDeadDate>>, Access::anybody>("oDeadline"),
    readOnly<value<draftComments>, Access::anybody>("nDraftComments"),
    readOnly<value<ofAccount<&Account::newComments>>, Access::anybody>("nNewComments"),
    readOnly<value<ofAccount<&Account::connectionStatus>>, Access::anybody>("nConnectionStatus"),
    readOnly<value<ofAccount<&Account::hasEverConnected>>, Access::anybody>("bHasEverConnected"),
    readOnly<noValue, Access::anybody>("aComments"),
};

void getReviewInfo(const MemberCall& call) {
  const char* id = "";
  call.parse({{"cReviewID", &id}});
  // Made before the lookup, so that no pointer to a record is held while the engine creates an
  // object. For an unknown ID the object is left to the engine, and the script gets no answer.
  QSObject object = QSHFT::newObject(call.context(), kEngineOwns, "ReviewInfo", nullptr);
  if (!object) call.refuse(kQSMissing);
  const CWorkflowInfo* const record = CWorkflowMgr::get().findInfoForDocID(id);
  if (!record) return;
  const bool isShared = record->getWorkflowType() == CWorkflowInfo::kSharedReview;
  QSHFT::setFinalizer(object, [](QSObject object) {
    // Takes over the CJSReviewInfo and deletes it at the end of the function, after the object has
    // lost its pointer to it.
    const std::unique_ptr<CJSReviewInfo> ending(infoOf(object));
    QSHFT::setPrivateData(object, kInfo, nullptr);
    return true;
  });
  // The callback keeps a plain pointer to the object, which does not stop it from being collected.
  // The finalizer deletes the CJSReviewInfo that was given the callback, so the two end together.
  QSHFT::setPrivateData(object, kInfo, new CJSReviewInfo(*record, [object] { tellHandler(object); }));
  addMembers(object, kOfEveryReview);
  // The kind is settled when the object is made. For other reviews, setHandler, the metadata and
  // the deadline do not exist at all.
  if (isShared) addMembers(object, kOfSharedReviews);
  call.answer(object);
}

constexpr Member kMembers[] = {method<getReviewInfo, Access::privileged>("getReviewInfo")};

}  // namespace

Members ReviewInfoMembers() { return kMembers; }

}  // namespace collabscript
