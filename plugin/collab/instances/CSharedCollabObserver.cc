/*
 * Turns local changes to review records, offline copies and comment stores into messages for the
 * other viewer, and applies those that come from there without sending them back. A save between a
 * Begin and an End call is announced too, and the local document closes once the other viewer
 * reports that it has opened the result. If the announcement cannot be sent, an upload waits in a
 * local cabinet and an offline copy is opened here. All this hangs on one observer, which is made
 * by the idle procedure or by an earlier call from outside, but not before
 * CSharedCollabObserverNotifyCanInitialize().
 */
#include "plugin/collab/instances/CSharedCollabObserver.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Notifications.h"
#include "host/api/UnixPrivate.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/BrowserInvitations.h"
#include "plugin/collab/instances/CHavrelaInstanceComm.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/core/values/HSCabLocal.h"

namespace {

// Both viewers must use the same codes. messageCode() packs the letters as bytes, so "csB1" is
// 0x63734231.
constexpr int32_t kUploaded = messageCode("csB1");        // the URL
constexpr int32_t kUploadOpened = messageCode("csB2");    // the same
constexpr int32_t kStoreSettings = messageCode("csDD");   // "type:settings"
constexpr int32_t kDefaultStore = messageCode("csDS");    // the type
constexpr int32_t kWentOffline = messageCode("csF1");     // the path of the copy
constexpr int32_t kCopyOpened = messageCode("csF2");      // the same
constexpr int32_t kOfflineRecords = messageCode("csOR");  // the ID of a copy that is gone; without one, any change
constexpr int32_t kReviewRecords = messageCode("csWC");

// --- An upload that no other viewer has taken waits in a local cabinet for the next one that starts --------------

constexpr const char* kWaitingURLs = "GoOnlineURLs";

void leaveForNextViewer(const std::string& text) {
  const HSCabinet cabinet = HSCabAcquireLocal("Collab", kWaitingURLs);
  HSCabPutString(cabinet, HSCabEncodeName(text).c_str(), text);  // a key that no other viewer gives to another text
  HSCabCancelIdleReleaseLocal(cabinet);
  HSCabReleaseLocal(cabinet);
}

std::vector<std::string> takeWaiting() {
  const HSCabinet cabinet = HSCabAcquireLocal("Collab", kWaitingURLs);
  std::vector<std::string> texts;
  for (const std::string& key : HSCabKeys(cabinet)) texts.emplace_back(HSCabString(cabinet, key.c_str()));
  HSExtra::makeCabinetEmpty(cabinet);
  HSCabCancelIdleReleaseLocal(cabinet);
  HSCabReleaseLocal(cabinet);
  return texts;
}

class CSharedCollabObserver final : CWorkflowMgr::CWorkflowMgrObserver, CHVCollabMgrObserver, CPDOfflineMgrObserver {
 public:
  CSharedCollabObserver() {
    CWorkflowMgr::get().addObserver(this);
    gCHVCollabMgr->addObserver(this);
    gCPDOfflineMgr->addObserver(this);
    Notifications::documentWillClose.listen(gExtensionID, &WillClose, this);
  }
  ~CSharedCollabObserver() override {
    Notifications::documentWillClose.stopListening(gExtensionID, &WillClose, this);
    // A call still waiting would run with a pointer to an observer that is gone.
    HavrViewUserInterface::cancelDeferredCall(&OpenCopyHere, this);
    gCPDOfflineMgr->removeObserver(this);
    gCHVCollabMgr->removeObserver(this);
    CWorkflowMgr::get().removeObserver(this);
  }

  // What waits for a start is done only by a viewer with windows.
  void registerStartupRoutines() {
    if (hasDisplay()) link_.RegisterClientStartupRoutine([this] { Startup(); });
  }

  void beginBBR() { uploadDepth_++; }
  void endBBR() { uploadDepth_--; }
  void beginGoOffline() {
    // Only the outermost begin forgets the copy of an earlier run; a nested one, at depth 2, keeps
    // what has been noted.
    if (++goOfflineDepth_ == 1) offlineCopy_.reset();
  }
  void endGoOffline() {
    if (--goOfflineDepth_ == 0 && offlineCopy_) didGoOfflineFinish();
  }

  void didSave(HVDoc document, const CHSPathName& path) {
    // The upload is asked about first, so a save at depth 1 of both is handed over as an upload.
    if (uploadDepth_ == 1) {
      didUploadDocForBBR(document, PercentEncodeURL(URLWithoutLogin(path.urlPath())));
    } else if (goOfflineDepth_ == 1) {
      offlineCopy_ = {document, path.diPath()};
    }
  }
  void didOpenUploadedBBR(const std::string& url) { send(kUploadOpened, url); }

 private:
  // A document that closes here as soon as the other viewer has opened what is at that place.
  struct HandOver {
    HVDoc document;
    std::string place;
  };

  // --- Changes here. What came from the other viewer is not sent back. ---
  void didChange() override {
    if (isFollowing_) return;
    // Saving may itself report a change; with the flag set that report ends at the check above
    // instead of coming back here without end.
    const Temporarily saving(isFollowing_, true);
    CWorkflowMgr::get().saveAllDocInfo();
    send(kReviewRecords);
  }
  void didChangeDefaultStore() override {
    if (!isFollowing_) send(kDefaultStore, nameOf(gCHVCollabMgr->getDefaultAnnotStore()));
  }
  void didChangeStoreSettings(HSAtom type) override {
    const CEStr* const settings = gCHVCollabMgr->getAnnotStore(type);
    if (!isFollowing_) send(kStoreSettings, nameOf(type) + ":" + (settings ? settings->utf8() : ""));
  }
  void didRemoveOfflineDocument(const std::string& localID) override { shareOfflineRecords(localID); }
  // The other viewer has to know, or the one that ends last would write back where the copy was, and that its comments
  // are still to be fetched.
  void didChangeOfflineDocument(const std::string&) override { shareOfflineRecords(""); }
  void didImportOfflineNotes(PDDoc, int32_t) override { shareOfflineRecords(""); }

  void shareOfflineRecords(const std::string& removedID) {
    if (isFollowing_) return;
    // Saved before the message goes, because the other viewer answers it by restoring the records
    // from what was saved.
    CPDOfflineMgr::saveAllOfflineInfo();
    send(kOfflineRecords, removedID);
  }

  static std::string nameOf(HSAtom type) { return type == kNoAtom ? "" : Core::atomText(type); }
  bool send(int32_t code, std::string_view data = {}) { return link_.SendMessageToOtherInstance(code, data); }

  // --- Changes there ---
  void ProcessReceivedData(int32_t code, const std::string& data) {
    switch (code) {
      case kUploaded:
        return CollabAddURLToInviteList(data);
      case kUploadOpened:
        return didOpenDocPathOtherInstance(data);
      case kWentOffline:
        return didGoOfflineComing(data);
      case kCopyOpened:
        return didGoOfflineDocPathOpened(data);
      default:
        return follow(code, data);
    }
  }

  void follow(int32_t code, const std::string& data) {
    // The calls below can set off the same notifications as a change made here. With the flag set
    // these send nothing; otherwise the two viewers could go on answering each other.
    const Temporarily following(isFollowing_, true);
    if (code == kReviewRecords) {
      CWorkflowMgr::get().reload();
    } else if (code == kOfflineRecords) {
      CPDOfflineMgr::restoreAllOfflineInfo();
      if (!data.empty()) gCPDOfflineMgr->didRemoveDocument(data);
    } else if (code == kDefaultStore) {
      gCHVCollabMgr->setDefaultAnnotStore(data.empty() ? kNoAtom : Core::atomFromText(data.c_str()));
    } else if (const std::size_t colon = data.find(':'); code == kStoreSettings && colon != data.npos) {
      // Split at the first colon, as the settings may have some of their own: "T:a:b" gives the
      // type "T" and the settings "a:b".
      gCHVCollabMgr->setAnnotStoreSettings(Core::atomFromText(data.substr(0, colon).c_str()), data.substr(colon + 1));
    }
  }

  // --- Handing documents over ---
  void Startup() {
    send(kReviewRecords);  // the document that this viewer was started with may have joined a review already
    if (!UnixPrivate::isPrimaryInstance()) return;
    for (const std::string& url : takeWaiting())
      if (!url.starts_with("\xFE\xFF") && url.find("://") != url.npos) CollabAddURLToInviteList(url);
    // The document at such an address may be the one that this viewer was started with.
    for (int32_t i = 0; i < HavrView::documentCount(); i++) CollabHVDocDidOpen(HavrView::documentAt(i));
  }

  void didUploadDocForBBR(HVDoc document, const std::string& url) {
    // Kept also when the sending fails: a viewer that later takes the address from the cabinet can
    // still report it, and didOpenDocPathOtherInstance() finds the document here.
    uploads_.push_back({document, url});
    // Sending also fails with an address of 1001 bytes or more, which then goes by way of the
    // cabinet.
    if (!send(kUploaded, url)) leaveForNextViewer(url);
  }
  void didOpenDocPathOtherInstance(const std::string& url) {
    // Whole texts are compared, so the report must spell the address as it was sent. Of two
    // uploads to one address, the first is closed.
    const auto upload = std::ranges::find(uploads_, url, &HandOver::place);
    if (upload == uploads_.end()) return;
    HavrViewUserInterface::closeDocumentDeferred(upload->document, true);
    uploads_.erase(upload);
  }

  void didGoOfflineFinish() {
    CPDOfflineMgr::saveAllOfflineInfo();
    if (!send(kWentOffline, offlineCopy_->place)) HavrViewUserInterface::callDeferred(&OpenCopyHere, this);
  }
  // Opens the offline copy in this viewer, if there is no other one that does so.
  static void OpenCopyHere(void* data) {
    auto& self = *static_cast<CSharedCollabObserver*>(data);
    // Empty when the document has closed since the call was asked for, because WillClose() drops
    // the noted copy; then nothing is opened.
    const std::string place = self.offlineCopy_ ? self.offlineCopy_->place : "";
    if (!place.empty() && openCopy(place)) self.didGoOfflineDocPathOpened(place);
  }
  static bool openCopy(const std::string& diPath) {
    const CHSPathName path = CHSPathName::fromDIPath(diPath);
    HVDoc copy;
    // If the path does not resolve or the opening fails, the handle stays empty and the answer is
    // false, so neither caller goes on to let the online document close.
    if (path) guarded([&] { copy = HavrView::openFile(path.getFileSystem(), path.get(), nullptr); });
    return bool(copy);
  }
  void didGoOfflineComing(const std::string& diPath) {
    // The records come first, so that the copy is already known as one when it opens.
    follow(kOfflineRecords, "");
    if (openCopy(diPath)) send(kCopyOpened, diPath);
  }
  void didGoOfflineDocPathOpened(const std::string& diPath) {
    // A report for another path, or one that comes after the document has closed, changes nothing.
    if (!offlineCopy_ || offlineCopy_->place != diPath) return;
    const HVDoc online = offlineCopy_->document;
    // Forgotten before the calls below, so that a second report of the same copy does nothing. The
    // document was taken out first, since it goes with the entry.
    offlineCopy_.reset();
    gCHVCollabMgr->sendLastComments(online);
    HavrViewUserInterface::closeDocumentDeferred(online, true);
  }

  // Drops what waits for a closing document, or a later report would try to close a document that
  // is gone.
  static void WillClose(HVDoc document, void* data) {
    auto& self = *static_cast<CSharedCollabObserver*>(data);
    std::erase_if(self.uploads_, [&](const HandOver& upload) { return upload.document == document; });
    if (self.offlineCopy_ && self.offlineCopy_->document == document) self.offlineCopy_.reset();
  }

  bool isFollowing_ = false;
  int uploadDepth_ = 0, goOfflineDepth_ = 0;
  std::vector<HandOver> uploads_;
  std::optional<HandOver> offlineCopy_;
  // Has to stay the last member: it is made after the ones its receiver uses and destroyed before
  // them.
  CHavrelaInstanceComm link_{"Collab", [this](int32_t code, const auto& data) { ProcessReceivedData(code, data); }};
};

// --- Start and end -----------------------------------------------------------------------------------------------

constexpr const auto& kSaveOperation = PDModel::saveDocumentWithParameters;

std::unique_ptr<CSharedCollabObserver> gObserver;
bool gMayStart = false;

void SharedCollabObserverStartProc(void*);

// Answers null until the viewer has started.
CSharedCollabObserver* startedObserver() {
  if (gMayStart && !gObserver) {
    HavrView::unregisterIdle(&SharedCollabObserverStartProc, nullptr);
    gObserver = std::make_unique<CSharedCollabObserver>();
    // The observer must be stored first: the startup routine may run within this call, and if
    // something it sets off asks for the observer again, a second one would be made.
    gObserver->registerStartupRoutines();
  }
  return gObserver.get();
}

void SharedCollabObserverStartProc(void*) { startedObserver(); }

void SharedCollabSaveWithParamsProc(PDDoc document, PDSaveParameters* parameters) {
  // The operation that was replaced runs first, so that the file is written before the other
  // viewer hears of it.
  HavrSupport::replaced<kSaveOperation>(gPDModelHFT, &SharedCollabSaveWithParamsProc, gExtensionID)(document,
                                                                                                    parameters);
  const HVDoc shown = HavrView::documentShowing(document);
  if (!gObserver || !shown || !parameters->newPath) return;
  guarded([&] { gObserver->didSave(shown, CHSPathName(parameters->newPath, parameters->fileSystem)); });
}

}  // namespace

void CSharedCollabObserverInit() {
  // Runs again and again until the viewer has started; startedObserver() then unregisters it.
  HavrView::registerIdle(&SharedCollabObserverStartProc, nullptr, 0);
  HavrSupport::replace<kSaveOperation>(gPDModelHFT, &SharedCollabSaveWithParamsProc, gExtensionID);
}

void CSharedCollabObserverTerm() {
  HavrSupport::withdraw<kSaveOperation>(gPDModelHFT, &SharedCollabSaveWithParamsProc);
  HavrView::unregisterIdle(&SharedCollabObserverStartProc, nullptr);
  // Cleared before the observer goes, so that no late call makes a new one.
  gMayStart = false;
  gObserver.reset();
}

void CSharedCollabObserverNotifyCanInitialize() { gMayStart = true; }

void CSharedCollabObserverBBRBegin() {
  // An upload can come before the idle procedure has run, so the observer is made here if need be.
  if (CSharedCollabObserver* const observer = startedObserver()) observer->beginBBR();
}
void CSharedCollabObserverBBREnd() {
  if (gObserver) gObserver->endBBR();
}
void CSharedCollabObserverGoOfflineBegin() {
  if (CSharedCollabObserver* const observer = startedObserver()) observer->beginGoOffline();
}
void CSharedCollabObserverGoOfflineEnd() {
  if (gObserver) gObserver->endGoOffline();
}
void CSharedCollabObserverDidOpenUploadedBBR(const std::string& url) {
  if (CSharedCollabObserver* const observer = startedObserver()) observer->didOpenUploadedBBR(url);
}
