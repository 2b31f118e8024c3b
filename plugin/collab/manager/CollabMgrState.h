// What CHVCollabMgr keeps, for the files that make it up: CHVCollabMgr.cc (its life, and what it knows of a document),
// ...Sessions.cc, ...SharedReviews.cc, ...Invitation.cc, ...StoreTypes.cc and ...States.cc.
#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>

#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/manager/CCollisionWarning.h"
#include "plugin/collab/manager/CIdleTasks.h"
#include "plugin/collab/manager/CImportWatcher.h"
#include "plugin/collab/manager/CReturnedCopies.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"

struct CHVCollabMgr::State final : CPDOfflineMgrObserver,
                                   CAsyncAnnotStore::CObserver,
                                   CWorkflowMgr::CWorkflowMgrObserver,
                                   CPDAnnotFilterHook {
  struct Document {
    bool isBegun = false;  // a browser-based review
    bool isDirty = false;
    std::shared_ptr<CAsyncAnnotStore> sharedStore;
    bool isLoaded = false;  // the first load has succeeded, own comments included

    CEStr userName, commentFeed, trackerUI;
    std::optional<bool> privateAnnotsAllowed, haveAdminPrivs, showBasicAuditTrail;
    bool showsToolsWithoutReview = false;
    CHVInviter* inviter = nullptr;
  };

  struct StoreType {
    StoreFactory factory = nullptr;
    CEStr uiName, settings = "";
    bool isHidden = false, isFSBased = false, hasNoSettings = false;
  };

  // Lives while a document's store works.
  class StoreAtWork {
   public:
    StoreAtWork(State& state, HVDoc document) : state_(state) { state.storesAtWork.push_back(document); }
    ~StoreAtWork() { state_.storesAtWork.pop_back(); }
    StoreAtWork(const StoreAtWork&) = delete;
    StoreAtWork& operator=(const StoreAtWork&) = delete;

   private:
    State& state_;
  };

  explicit State(CHVCollabMgr& manager);
  ~State() override;

  bool isStoreAtWork(HVDoc document) const { return std::ranges::find(storesAtWork, document) != storesAtWork.end(); }
  const Document& read(HVDoc document) const;  // all defaults for one without an entry
  // Nothing happens for a document that has closed, as it may whenever a script or an alert has run.
  void change(HVDoc document, const auto& work) {
    if (isOpen(document)) work(documents[document]);
  }
  static bool isOpen(HVDoc document);  // also while it is closing

  HSCabinet offlineRecordOf(HVDoc document) const;  // with the reviewer's properties; only outside of the review
  void listen(bool starts);
  void didOpen(HVDoc document);
  void willClose(HVDoc document);
  void showStatusDialog(HVDoc document, bool syncsAfterwards);
  void leaveSharedReview(HVDoc document);
  void removeUnusedFilterHook();
  const StoreType& storeType(HSAtom name) const;  // all defaults for an unknown one
  void restoreAnnotStoreSettingsFromPrefs();

  void didAddOfflineDocument(const std::string& localID) override;
  void didUpdateComments(PDDoc document) override;
  void didChange() override;
  using CPDAnnotFilterHook::should;
  Answer should(CPDFilterCategory category, CPDAnnot* annot) override;

  CHVCollabMgr& manager;
  std::map<HVDoc, Document> documents;
  std::vector<HVDoc> storesAtWork;
  PDDoc receiving = {};
  bool isSendingLastComments = false;
  CHVInviter* defaultInviter = nullptr;

  std::map<HSAtom, StoreType> storeTypes;
  HSAtom defaultStoreType = kNoAtom;
  HSAtom pendingDefault = kNoAtom;  // that of the last session, until it is registered
  CAgg savedSettings;

  CIdleTasks idleTasks;
  CReturnedCopies returnedCopies{idleTasks};
  CCollisionWarning collisionWarning;
  CImportWatcher importWatcher{idleTasks, collisionWarning, [this](HVDoc document) { return isStoreAtWork(document); }};
};
