// The members of a document's own "Collab": its store, its reviewer, and what its review prescribes.
#include "host/api/FeatHFT.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/CRSSReader.h"
#include "plugin/feeds/CRSSWriter.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptRights.h"
#include "plugin/xml/CAgg2XML.h"
#include "plugin/xml/CXML2CAgg.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-script.h"

namespace collabscript {
namespace {

PDDoc documentOf(const MemberCall& call) { return DocumentOfScriptObject(call.object); }
HVDoc viewOf(const MemberCall& call) { return ViewOf(documentOf(call)); }

// --- The store -----------------------------------------------------------------------------------

std::shared_ptr<CAnnotStore> storeOf(const MemberCall& call, HSText user) {
  const PDDoc document = documentOf(call);
  return document ? CAnnotStore::newFromDoc(document, CEStr(user)) : nullptr;
}

void init(const MemberCall& call) {
  HSText user = nullptr;
  call.parse({{"cUser", &user}});
  const std::shared_ptr<CAnnotStore> store = storeOf(call, user);
  call.answer(store && store->init(false));
}

void sync(const MemberCall& call) {
  HSText user = nullptr;
  bool sends = true, receives = true;
  call.parse({{"cUser", &user}, {"bUpdateStore", &sends, kOptional}, {"bUpdateDoc", &receives, kOptional}});
  const std::shared_ptr<CAnnotStore> store = storeOf(call, user);
  // A document's script gets what the last check has brought: it could keep the person waiting for ever.
  auto* const shared =
      receives && QSHFT::isPrivileged(call.context()) ? dynamic_cast<CAsyncAnnotStore*>(store.get()) : nullptr;
  const bool isUpToDate = !shared || shared->syncStateAndWait();
  if (shared)
    for (const std::string& name : shared->getFeedsNotRead())
      QSHFT::printConsoleLine(("The comments in " + name + " cannot be read.").c_str());
  call.answer(store && store->sync(sends, receives) && isUpToDate);
}

void animateSyncButton(const MemberCall& call) {
  bool animates = false;
  call.parse({{"bAnimate", &animates, kOptional}});
  AnimateSyncButtonIcon(animates);
  call.answer(true);
}

// --- The review and its people -------------------------------------------------------------------

void docID(const MemberCall& call) {
  call.answer(documentOf(call) ? CWorkflowMgr::get().getDocID(documentOf(call)) : "");
}
void isOutlook(const MemberCall& call) { call.answer(CollabIsOutlook()); }

bool mayKnowUserName(HVDoc view) {
  return (view && gCHVCollabMgr->shouldAllowCollabUserPropAccess(view)) || mayUseIdentity();
}

void user(const MemberCall& call) {
  const HVDoc view = viewOf(call);
  if (!mayKnowUserName(view)) call.refuse(kQSNotAllowed);
  if (view) call.answer(gCHVCollabMgr->getUserName(view));
}

void setUser(const MemberCall& call) {
  const CHSText name = CHSText::adopt(QSHFT::valueToText(call.value));
  if (const HVDoc view = viewOf(call)) gCHVCollabMgr->setUserName(view, CEStr(name.get()));
}

template <bool (CHVCollabMgr::*Get)(HVDoc) const>
void flag(const MemberCall& call) {
  if (const HVDoc view = viewOf(call)) call.answer((*gCHVCollabMgr.*Get)(view));
}

template <void (CHVCollabMgr::*Set)(HVDoc, bool)>
void setFlag(const MemberCall& call) {
  if (const HVDoc view = viewOf(call)) (*gCHVCollabMgr.*Set)(view, QSHFT::valueToBoolean(call.value));
}

template <CHSText (CWorkflowInfo::*Get)() const>
void addresses(const MemberCall& call) {
  const CWorkflowInfo* const record = OwnRecordOf(documentOf(call));
  if (const CHSText text = record ? (record->*Get)() : nullptr; !text.isEmpty()) call.answer(text);
}

std::vector<CPDAnnot*> allCommentsOf(PDDoc document) {
  CAnnotScannerSyncScanPDDoc(document);
  return gCPDAnnotFactory->getAnnotVector(document, CPDSortBy::kSortByInternal, false, CPDFilterCategory::kFilterAll);
}

// Asks the person whether to make all comments their own. A No removes the comments, as the question says.
void takeOwnershipOfComments(const MemberCall& call) {
  const HVDoc view = viewOf(call);
  if (!view) call.refuse(kQSBadArguments, "the document is not open");
  const std::vector<CPDAnnot*> comments = allCommentsOf(documentOf(call));
  if (comments.empty()) return;
  if (QSHFT::refusesDialog()) call.refuse(kQSFailed, "nobody can be asked");
  if (HVDocSharedReviewTakeOwnership(view, comments, IDS_SHARED_REVIEW_TAKE_OWNERSHIP_INITIATOR_DELETE, IDS_YES))
    return;
  if (const PDDoc document = documentOf(call)) {
    std::vector<CPDAnnot*> left = allCommentsOf(document);  // some may have come or gone during the question
    std::erase_if(left, [&](CPDAnnot* comment) { return std::ranges::count(comments, comment) == 0; });
    gCPDAnnotFactory->destroy(left, false);
  }
}

// --- For automated trials ------------------------------------------------------------------------

// The comment as another reviewer would get it. Void when it does not arrive.
CAgg throughFeed(CAgg comment) {
  CRSSAnnotCollection sent, received;
  sent.addAnnot(std::move(comment));
  CAgg channel;
  sent.convertToArticles(channel[Items_K].toVector());
  const HostStream text(CAgg2XML::openStream(CRSSWriter(std::move(channel)).writeMessage()));
  CXML2CAgg parser;
  if (!parser.parse(text.get()) || !CRSSReader::CanHandle(parser.root)) return {};
  channel = CRSSReader().readMessage(parser.root);
  for (const CAgg& item : channel[Items_K].toVector()) received.addArticle(item);
  return received.annotations.empty() ? CAgg() : received.annotations.front();
}

void testSharedReviewComment(const MemberCall& call) {
  QSValue comment = nullptr;
  call.parse({{"oComment", &comment}});
  RequireFeat(call, ScriptObject(scriptProperty(call.object, "Feat")));
  guarded([&] {
    if (const CAgg received = throughFeed(QSValToCAgg(comment)); received.getType() != CAgg::kVoid)
      call.answer(received);
  });
}

using Manager = CHVCollabMgr;

constexpr Member kMembers[] = {
    method<init, Access::ownDocument>("init"),
    method<sync, Access::ownDocument>("sync"),
    method<animateSyncButton, Access::ownDocument>("animateSyncButton"),
    readOnly<docID, Access::ownDocument>("docID"),
    readOnly<isOutlook, Access::anybody>("isOutlook"),
    property<user, setUser, Access::ownDocument>("user"),
    property<flag<&Manager::getShowAnnotToolsWhenNoCollab>, setFlag<&Manager::setShowAnnotToolsWhenNoCollab>,
             Access::ownDocument>("showAnnotToolsWhenNoCollab"),
    property<flag<&Manager::getPrivateAnnotsAllowed>, setFlag<&Manager::setPrivateAnnotsAllowed>, Access::ownDocument>(
        "privateAnnotsAllowed"),
    property<flag<&Manager::getHaveAdminPrivs>, setFlag<&Manager::setHaveAdminPrivs>, Access::ownDocument>(
        "haveAdminPrivs"),
    property<flag<&Manager::getShowBasicAuditTrail>, setFlag<&Manager::setShowBasicAuditTrail>, Access::ownDocument>(
        "showBasicAuditTrail"),
    readOnly<addresses<&CWorkflowInfo::getInitiator>, Access::ownDocument>("initiatorEmail"),
    readOnly<addresses<&CWorkflowInfo::getInvitees>, Access::privileged>("reviewersEmail"),
    method<takeOwnershipOfComments, Access::privileged>("takeOwnershipOfComments"),
    method<testSharedReviewComment, Access::ownDocument>("testSharedReviewComment"),  // stays the last
};

}  // namespace

Members DocumentMembers() { return gFeatHFT ? Members(kMembers) : Members(kMembers).first(std::size(kMembers) - 1); }

}  // namespace collabscript
