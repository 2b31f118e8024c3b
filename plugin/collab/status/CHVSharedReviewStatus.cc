// The row that shared reviews have in the message bar: its command, its toolbar, and a CSharedDoc for each document.
#include <map>

#include "host/api/viewer/Toolbars.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/bar/StatusCommand.h"
#include "plugin/collab/status/CSharedDoc.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/core/CModule.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/shared-review.h"

// Keeps one CSharedDoc record for each document in a shared review and connects it to the host's
// message bar, toolbar, menus and scripts. A module object creates the observer class, which adds
// itself to the collaboration and workflow managers; their news then updates, refreshes or drops
// records. Buttons, menu procedures and script functions go through recordOf, which makes a record
// when first asked and yields null without a review, so they do nothing or answer false there. The
// collaboration manager must exist before the module is initialised, because the observer's
// constructor dereferences it.
void (*gSaveAnArchiveCopy)(HVDoc document) = nullptr;

namespace {

constexpr const char* kStatusName = "ReviewingSharedStatus";

class CHVSharedReviewStatus : CHVCollabMgrObserver, CWorkflowMgr::CWorkflowMgrObserver {
 public:
  // Set for the observer's lifetime. The free functions below can be called outside that time, and
  // recordOf then answers null.
  static inline CHVSharedReviewStatus* sm_instance = nullptr;

  CHVSharedReviewStatus() {
    sm_instance = this;
    gCHVCollabMgr->addObserver(this);
    CWorkflowMgr::get().addObserver(this);
  }
  ~CHVSharedReviewStatus() override {
    // Cleared first, so that a call arriving during the teardown makes no new record. Either
    // manager may already be gone, so each is checked before the observer is removed from it.
    sm_instance = nullptr;
    if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
    if (gCHVCollabMgr) gCHVCollabMgr->removeObserver(this);
  }

  // Made at the first question. Null for a document that is in no shared review.
  static std::shared_ptr<CSharedDoc> recordOf(HVDoc document) {
    if (!sm_instance || !gCHVCollabMgr->isSharedReview(document)) return nullptr;
    // The reference is to the map's own slot, which operator[] creates empty for a new document;
    // filling it on the next line stores the record. CSharedDoc has to live in a shared_ptr
    // because its host procedures call shared_from_this.
    std::shared_ptr<CSharedDoc>& record = sm_instance->documents_[document];
    if (!record) record = std::make_shared<CSharedDoc>(document);
    return record;
  }

 private:
  void didSyncCollab(HVDoc document) override { didUpdateAsyncComments(document, nullptr); }
  void didUpdateAsyncComments(HVDoc document, CAnnotStore*) override {
    if (const auto record = recordOf(document)) record->doUpdate();
  }
  // Drops only the map's reference. A record in the middle of one of its host procedures holds
  // another one to itself, and is destroyed when that procedure returns.
  void didEndCollab(HVDoc document) override { documents_.erase(document); }
  void didAdd(CWorkflowInfo*) override { refreshRows(); }
  void willRemove(CWorkflowInfo*) override { refreshRows(); }

  void refreshRows() const {
    for (const auto& [document, record] : documents_) HavrView::refreshStatusItems(document, false);
  }

  std::map<HVDoc, std::shared_ptr<CSharedDoc>> documents_;
};

std::shared_ptr<CSharedDoc> recordOf(HVDoc document) { return CHVSharedReviewStatus::recordOf(document); }
std::shared_ptr<CSharedDoc> activeRecord() { return recordOf(HavrView::activeDocument()); }

void getStatusProps(HVCommand, HVDoc document, HSCabinet properties) {
  if (const auto record = recordOf(document)) record->getProps(properties);
}

// --- The toolbar -----------------------------------------------------------------------------------

// Whoever presses a button wants to be asked for a log-in that they have refused before.
template <HavrView::ExecuteProcedure* Command>
void withFreshLogins(void*) {
  // Goes further than the sync and publish commands, which by themselves forget only cancelled
  // log-ins. It must come before the command, so that the command already starts without them.
  if (CResourceManager::sm_instance) CResourceManager::sm_instance->forgetLogins();
  Command(nullptr);
}

void DoReturnToSender(void*) {
  if (const auto record = activeRecord()) record->returnToSender();
}

bool VisibleNotConnected(void*) { return HVDocSharedReviewWorkOnlineVisible(HavrView::activeDocument()); }
// Also true for a document without a shared review: there VisibleNotConnected is false for want of
// a record. Only the missing observer hides these buttons then.
bool VisibleConnected(void*) { return CHVSharedReviewStatus::sm_instance && !VisibleNotConnected(nullptr); }

HVView CreateStatusView(HVView parent, void*) {
  const auto record = activeRecord();
  // Without a record the host gets an empty view handle.
  return record ? record->createStatusView(parent) : HVView();
}

struct Button {
  const char *name, *icon;
  StrIDS label, tip;
  int16_t labelPriority;
  HavrView::ExecuteProcedure* execute;
  HavrView::ConditionProcedure *enabled, *visible;
};

// A null enabled or visible procedure is handed to the host as it is. The first two buttons and
// the last two are never visible together, since VisibleConnected requires that
// VisibleNotConnected is false.
constexpr Button kButtons[] = {
    {"SR:CheckForNewComments", "A_CheckForNewComments_Lg_N.png", IDS_SHARED_REVIEW_TOOLBUTTON_CHECK_COMMENTS_LABEL,
     IDS_SHARED_REVIEW_TOOLBUTTON_CHECK_COMMENTS_TIP, 800, &withFreshLogins<&HVDocSharedReviewCheckComments>, nullptr,
     &VisibleConnected},
    {"SR:PublishComments", "A_PublishComments_Lg_N.png", IDS_SHARED_REVIEW_TOOLBUTTON_PUBLISH_LABEL,
     IDS_SHARED_REVIEW_TOOLBUTTON_PUBLISH_TIP, 820, &withFreshLogins<&HVDocSharedReviewPublish>,
     &HVDocSharedReviewPublishEnabled, &VisibleConnected},
    {"SR:SetConnected", "A_ReconnectToServer_Lg_N.png", IDS_SHARED_REVIEW_OFFLINE_GO_CONNECTED,
     IDS_SHARED_REVIEW_OFFLINE_GO_CONNECTED_TIP, 830, &withFreshLogins<&HVDocSharedReviewCheckComments>, nullptr,
     &VisibleNotConnected},
    {"SR:ReturnToInitiator", "A_DMBSendComments_Lg_N.png", IDS_SHARED_REVIEW_RETURN_TO_INITIATION,
     IDS_SHARED_REVIEW_RETURN_TO_INITIATION_TIP, 840, &DoReturnToSender, nullptr, &VisibleNotConnected}};

void makeToolbar() {
  constexpr int32_t kButtonFlags = 3;
  const HVToolbar toolbar = HavrView::newToolbar(kStatusName, "");
  const auto append = [toolbar](HVToolButton button) {
    HavrView::setButtonFlags(button, kButtonFlags);
    HavrView::addButton(toolbar, button, false, nullptr);
  };
  for (const Button& parts : kButtons) {
    const HVToolButton button =
        HavrView::newButton(Core::atomFromText(parts.name), miGetIconBundle6FromName(parts.icon), 1, false);
    HavrView::setButtonExecute(button, parts.execute, nullptr);
    HavrView::setButtonEnabled(button, parts.enabled, nullptr);
    HavrView::setButtonVisible(button, parts.visible, nullptr);
    HavrView::setButtonLabel(button, CHSText(miGetZString(parts.label)).get(), parts.labelPriority);
    HavrView::setButtonHelpText(button, miGetZString(parts.tip).c_str());
    append(button);
  }
  append(
      HavrViewUserInterface::newViewButton(Core::atomFromText("SR:SynchronizeComments"), &CreateStatusView, nullptr));
}

class CHVSharedReviewStatusModule : public CModule {
  bool init() override {
    status_.emplace();
    RegisterStatusCommand(kStatusName, &getStatusProps);
    // The toolbar is not removed in term, so a second init may find it and must not make another
    // one with the same name.
    if (!HavrView::toolbarNamed(kStatusName)) makeToolbar();
    return true;
  }
  bool term() override {
    // Destroys the observer and with it the map, which releases the records while the module is
    // still there.
    status_.reset();
    return true;
  }

  std::optional<CHVSharedReviewStatus> status_;
};

CHVSharedReviewStatusModule* gModule = nullptr;

}  // namespace

void CHVSharedReviewStatusInit() { gModule = new CHVSharedReviewStatusModule; }
// The global is null before the delete begins, so a repeated call deletes nothing.
void CHVSharedReviewStatusTerm() { delete std::exchange(gModule, nullptr); }

// --- For menus and scripts -------------------------------------------------------------------------

bool HVDocSharedReviewIsConnected(HVDoc document) {
  // No shared review counts as not connected, so a false answer alone does not mean that somebody
  // works offline.
  const auto record = recordOf(document);
  return record && record->isConnected();
}

void HVDocSharedReviewSetIsConnected(HVDoc document, bool connected) {
  if (const auto record = recordOf(document)) record->setIsConnected(connected);
}

bool HVDocSharedReviewWorkOnlineVisible(HVDoc document) {
  // Not simply the opposite of HVDocSharedReviewIsConnected: without a record both are false.
  return recordOf(document) && !HVDocSharedReviewIsConnected(document);
}

bool HVDocSharedReviewVisible(void*) { return activeRecord() != nullptr; }

bool HVDocSharedReviewPublishEnabled(void*) {
  const auto record = activeRecord();
  return record && record->canPublish();
}

void HVDocSharedReviewPublish(void*) {
  if (const auto record = activeRecord()) record->publish();
}

void HVDocSharedReviewCheckComments(void*) {
  // As a check by the user it reports its result even when nothing new has come, which a periodic
  // check does not.
  if (const auto record = activeRecord()) record->sync(CSharedDoc::SyncType::kByUser);
}

bool HVDocSharedReviewWorkOfflineVisible(void*) { return HVDocSharedReviewIsConnected(HavrView::activeDocument()); }
void HVDocSharedReviewWorkOffline(void*) { HVDocSharedReviewSetIsConnected(HavrView::activeDocument(), false); }
