#include "plugin/collab/manager/CReturnedCopies.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Panels.h"
#include "host/api/viewer/TypedComments.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/manager/CIdleTasks.h"
#include "plugin/collab/records/CDocDataStore.h"
#include "plugin/collab/records/CElevatePDDocPermissions.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-manager.h"

namespace {

// The review of which this is a copy; null for a tracked document itself, and for all others.
CWorkflowInfo* reviewOfCopy(HVDoc document, int32_t* match = nullptr) {
  const PDDoc model = HavrView::modelDocumentOf(document);
  CWorkflowMgr& reviews = CWorkflowMgr::get();
  CWorkflowInfo* const review = model ? reviews.findInfoForDoc(model, CWorkflowMgr::kLoose, match) : nullptr;
  return review && !reviews.findInfoForDoc(model, CWorkflowMgr::kStrict) ? review : nullptr;
}

int32_t askToMerge(HVDoc copy) {
  CHSText name = GimmeFileName(copy);
  name.replace("&", "&&");
  CHSText whatItIs(miGetZString(IDS_MERGE_CONFIRM1));
  whatItIs.replace("{name}", name);
  MQFancyAlertParamsRec alert{
      .title = IDS_MERGE_CONFIRM_TITLE,
      .entries = {{.iconName = "C_ImportComments_Ban.png", .text = whatItIs}, {.text = IDS_MERGE_CONFIRM2}},
      .button1 = IDS_YES,
      .button2 = IDS_CANCEL,
      .button3 = IDS_NO_OPEN_THIS_COPY_ONLY};
  return MQFancyAlert(alert);
}

void tellHowToMergeLater() {
  MQFancyAlertParamsRec alert{.title = IDS_MERGE_CONFIRM_NOT_YET_TITLE,
                              .entries = {{.text = IDS_MERGE_CONFIRM_NOT_YET_VIEWER}},
                              .button1 = IDS_OK,
                              .hasCheckBox = true,
                              .preferenceKey = "Marqel:MergeNotYet"};
  MQFancyAlert(alert);
}

bool importComments(PDDoc tracked, PDDoc copy) {
  for (const PDDoc document : {tracked, copy}) HavrViewUserInterface::endTyping(document);
  const CElevatePDDocPermissions mayRead(copy, kPermAnnotations, kPermExport);
  return CollabImportNotes(tracked, copy) >= 0;
}

void concludeApproval(HVDoc copy, CWorkflowInfo& approval) {
  gCPDAnnotFactory->internPage(HavrView::modelDocumentOf(copy), 0);
  const std::vector<CAgg> states = gCHVCollabMgr->getApprovalState(copy);
  const auto count = [&](HSAtom state) {
    return std::ranges::count(states, state, [](const CAgg& record) { return record[state_K].toHSAtom(); });
  };
  const bool isApproved = count(Approve_K) > 0 && count(Approve_K) == CountStateAnnots(copy, ApprovalStatus_K);
  if (!isApproved && count(Reject_K) == 0) return;
  const CWorkflowInfo::WorkflowState outcome = isApproved ? CWorkflowInfo::kCompleted : CWorkflowInfo::kRejected;
  if (approval.getWorkflowState() == outcome) return;  // it was told before
  approval.setWorkflowState(outcome);
  CAlert::Message(copy, isApproved ? IDS_APPROVAL_SUCCESS : IDS_APPROVAL_FAILURE);
}

}  // namespace

CReturnedCopies::CReturnedCopies(CIdleTasks& idleTasks) : idleTasks_(idleTasks) {
  HavrSupport::replace<HavrView::openFileWithParameters>(gHavrViewHFT, &OpenFromFileWithParams, gExtensionID);
}

CReturnedCopies::~CReturnedCopies() {
  guarded([] { HavrSupport::withdraw<HavrView::openFileWithParameters>(gHavrViewHFT, &OpenFromFileWithParams); });
}

HVDoc CReturnedCopies::OpenFromFileWithParams(HSPath path, HSFileSystem fileSystem, HSText temporaryTitle,
                                              const HVOpenParameters* parameters) {
  const Temporarily opening(isHostOpening_, true);
  return HavrSupport::replaced<HavrView::openFileWithParameters>(gHavrViewHFT, &OpenFromFileWithParams, gExtensionID)(
      path, fileSystem, temporaryTitle, parameters);
}

void CReturnedCopies::didOpen(HVDoc document) {
  int32_t match = 0;
  CWorkflowInfo* const review = reviewOfCopy(document, &match);
  if (!review) return;
  const bool isInitiator = review->getDirection() == CWorkflowInfo::kInitiated;
  if (review->getWorkflowType() == CWorkflowInfo::kEmailReview && match & kMatchPermanentID) {
    if (!aborted_.contains(document)) offerMerge(document, isInitiator);
    aborted_.erase(document);
  } else if (review->getWorkflowType() == CWorkflowInfo::kApproval && isInitiator) {
    concludeApproval(document, *review);
  }
}

void CReturnedCopies::offerMerge(HVDoc copy, bool isInitiator) {
  const int32_t answer = !isInitiator                                         ? kFancyAlertOther
                         : gCHVPrefMgr->getPref("confirmEBRMerge").toHSBool() ? askToMerge(copy)
                                                                              : kFancyAlertOK;
  if (answer == kFancyAlertCancelled) return HavrViewUserInterface::closeDocumentDeferred(copy, true);
  if (answer != kFancyAlertOther) return mergeOnIdle(copy, true);
  tellHowToMergeLater();
  if (reviewOfCopy(copy)) idleTasks_.add(copy, [copy] { HavrViewUserInterface::showPanel(copy, AnnotManager_K); });
}

void CReturnedCopies::mergeOnIdle(HVDoc copy, bool closes) {
  idleTasks_.add(copy, [=, this] { isHostOpening_ ? mergeOnIdle(copy, closes) : merge(copy, closes); });
}

void CReturnedCopies::merge(HVDoc copy, bool closes) {
  CWorkflowInfo* const review =
      CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(copy), CWorkflowMgr::kLoose);
  if (!review) return;
  const HVDoc tracked = [&] {
    const Temporarily opening(isOpeningTracked_, true);
    return review->openForCollab(true);
  }();
  if (!tracked || tracked == copy || HavrView::documentIsDead(copy)) return;

  const bool isAborted = aborted_.erase(copy) > 0;
  const PDDoc target = HavrView::modelDocumentOf(tracked), source = HavrView::modelDocumentOf(copy);
  if (!isAborted && PDModel::countPages(target) != PDModel::countPages(source))
    return CAlert::Message(copy, IDS_MERGE_OTHER_PAGES, nullptr, kAlertCaution, true);
  if (!isAborted && !importComments(target, source))
    return CAlert::Message(copy, IDS_MERGE_FAILED, nullptr, kAlertCaution, true);
  if (closes) HavrView::closeDocument(copy, true);
}
