// What the person sees and does of one document's shared review: checks, publishes, working offline, the button that
// shows how the server is, and the bezel with the results.
#pragma once

#include <list>
#include <memory>

#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/status/CStatusBezel.h"
#include "plugin/collab/status/StatusMessages.h"

class CSharedDoc final : public std::enable_shared_from_this<CSharedDoc>,
                         private CAsyncAnnotStore::CObserver,
                         private CStatusBezel::Handler {
 public:
  enum class SyncType { kNone, kByUser, kPeriodic };

  explicit CSharedDoc(HVDoc document);
  ~CSharedDoc() override;
  CSharedDoc(const CSharedDoc&) = delete;
  CSharedDoc& operator=(const CSharedDoc&) = delete;

  bool isConnected() const { return !isOffline_; }
  void setIsConnected(bool connected);

  // To sync or to publish ends working offline. Neither does anything while the last one of its kind still runs.
  void sync(SyncType type);
  void publish();
  bool canPublish() const;
  void returnToSender();  // by e-mail

  void doUpdate();  // the review's comments may have changed

  void getProps(HSCabinet properties) const;
  HVView createStatusView(HVView parent);

 private:
  using State = CAsyncAnnotStore::State;
  using Changes = CAsyncAnnotStore::Changes;

  CAsyncAnnotStore* store() const;  // null once the review has ended
  CWorkflowInfo* review() const;

  void didUpdateComments(PDDoc) override {}  // the collaboration manager tells of that
  void didChangeSyncState(PDDoc, State oldState, State newState) override;
  void didPublish(PDDoc, State state) override;
  bool didClick() override;
  void didChangeConnectedState() override { setIsConnected(isOffline_); }
  void didFade() override;

  void didAppear();
  void planChecks();  // that come by themselves, as often as the person has chosen
  static void preferenceDidChange(const char* section, const char* key, void* record);
  void syncResourceOnIdle();
  void doCheckIfOffline();
  void offerAgain();
  void takeOwnershipOfComments();
  bool tellsOfFeedsNotRead(bool isAsked);
  void showBezel(Announcement what, const Changes& changes);
  void setErrorStatus(int32_t status, bool whilePublishing);

  void updateButton();
  void buttonUpdate();
  HVIconBundle getStatusIcon() const;
  void willPopup(HVMenu menu);
  void showTracker();
  void saveAnArchiveCopy();

  // Makes a member function a procedure of the host.
  template <auto Member>
  static void Call(void* record) {
    const auto alive = static_cast<CSharedDoc*>(record)->shared_from_this();
    (*alive.*Member)();
  }

  const HVDoc document_;
  std::weak_ptr<CAnnotStore> observed_;  // the document may have left it
  CStatusBezel bezel_{*this};
  std::list<CHVBaseView> statusViews_;
  Changes offered_;                        // what the bezel has last offered
  std::vector<std::string> feedsNotRead_;  // as they were last told
  SyncType pendingSync_ = SyncType::kNone;
  int32_t frame_ = 0;
  bool isOffline_ = false, isPublishing_ = false;
  bool hasSynced_ = false, hasTicked_ = false;
};
