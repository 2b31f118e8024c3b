// The comment store of a document in a shared review. Each reviewer publishes their comments as one feed in a common
// folder, and reads the feeds of the others there. The Synchronizer fetches and uploads: nothing here waits for a
// server, and results come later, to the observers.
//
//   store.syncState();                   // a check; when it is over, getWaitingChanges() tells what it found
//   store.sync(false, true);             // puts that into the document
//   store.sync(true, false);             // publishes
//
// The functions live in one file a subject: CAsyncAnnotStore.cc (resources and their reports), StoreMerge.cc (what
// differs from the document), StoreKeptWords.cc (what gives way in it), StorePublishing.cc, StoreClosing.cc.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewedDocument.h"
#include "plugin/collab/shared/ReviewAddresses.h"
#include "plugin/collab/shared/ReviewAttachments.h"
#include "plugin/collab/shared/ReviewComments.h"
#include "plugin/collab/shared/Transfers.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/sync/CResourceManager.h"

class CAsyncAnnotStore : public CAnnotStore,
                         public ReviewedDocument,
                         private CResourceManager::Observer,
                         private CWorkflowMgr::CWorkflowMgrObserver,
                         private CPDAnnotFactoryObserver {
 public:
  using State = TransferState;
  using enum TransferState;

  // Besides the codes of HTTP: why a publish did not even begin. The last one also means a check: see getFeedsNotRead.
  static constexpr int32_t kStatusNoIdentity = -1, kStatusNotWritten = -2, kStatusTooLarge = -4,
                           kStatusFeedTooLarge = -5, kStatusFeedsNotRead = -3;

  struct Changes {
    int32_t added = 0, changed = 0, deleted = 0;
    int32_t total() const { return added + changed + deleted; }
    bool operator==(const Changes&) const = default;
  };

  // No observer may close the document while it is told.
  class CObserver {
   public:
    virtual ~CObserver() = default;
    virtual void didUpdateComments(PDDoc document) = 0;
    virtual void didChangeSyncState(PDDoc document, State oldState, State newState) {}
    // A publish is done, or has failed. The Synchronizer goes on trying, so a publish that has failed may yet be done.
    virtual void didPublish(PDDoc document, State state) {}
  };

  // The reviewer's identity takes the place of the name. Without an e-mail address in it, or without the record of a
  // shared review, the store stays empty and takes nothing.
  CAsyncAnnotStore(PDDoc document, const CEStr& userName, CWorkflowInfo* workflowInfo);
  ~CAsyncAnnotStore() override;

  void addObserver(CObserver* observer) { observers_.add(observer); }
  void removeObserver(CObserver* observer) { observers_.remove(observer); }
  CWorkflowInfo* getWorkflowInfo() const { return workflowInfo_; }  // null once the review was removed

  // --- Receiving -----------------------------------------------------------------------------------
  // Asks the server for all of the review. `isWished`: the person waits for it, and not a clock.
  void syncState(bool isWished = true);
  bool syncStateAndWait();  // for a minute at most, and until Escape. False when something did not come
  State getSyncState() const { return syncState_; }
  int32_t getSyncStatusCode() const { return downloads_.getStatusCode(); }
  std::vector<std::string> getFeedsNotRead() const;  // the names of single files that the check could not read
  Changes getWaitingChanges() { return differences().incoming; }  // what receiving would do to the document
  bool hasNewsOfOthers() { return differences().isOfOthers; }
  bool hasOwnNews() { return differences().isOwn; }  // from another copy of the document

  // While it is set, what arrives goes into the document unasked, and is not marked as read.
  bool getAutoImport() const { return autoImport_; }
  void setAutoImport(bool imports) { autoImport_ = imports; }
  void setIsRead();

  // --- Publishing ----------------------------------------------------------------------------------
  // Gives a newcomer a feed, by which the others see who takes part. What they have written stays private. It is
  // repeated with each check until it has worked.
  void announceReviewer();
  // Whether a comment that has this author in the document is this person's own.
  bool isOwn(const CEStr& author, const CAnnotRef& reference) const override {
    return isOwn(author, reference, comments_.findShown(reference));
  }
  // Counts also the comments of an upload that has failed. It costs nothing while nothing has changed.
  int32_t countPendingToPublishComments();
  bool hasSomethingToPublish();  // those, a note that is being typed, or an upload that has not succeeded yet
  // The state is "in progress" also while a publish that `update` could not take yet waits for the own feed.
  State getPublishState() const { return publishState_; }
  int32_t getPublishStatusCode() const { return publishStatusCode_; }
  Changes getPublishedChanges() const { return published_; }  // since the last upload that succeeded before

  // Comments by others that nobody has published, and that this person could publish as their own. Each is offered
  // once.
  std::vector<CPDAnnot*> commentsToAdopt();
  void declineToAdopt();

  // --- Closing. Each is true when the person was asked about unpublished comments. ------------------
  bool showCloseReviewDialog(bool forceSync, bool* closes);
  bool canDoClose(int32_t closeType, bool* closes) override { return showCloseReviewDialog(false, closes); }
  bool doForceSyncIfRequired();

  // --- CAnnotStore ---------------------------------------------------------------------------------
  bool init(bool skipOwn) override;
  bool sync(bool send, bool receive) override;
  std::unique_ptr<CAnnotEnum> enumerate(bool forSync) override;
  bool update(const Refs& deleted, const Records& added, const Records& changed) override;
  bool complete(Records& records) override;

 private:
  class CAsyncAnnotEnum;
  using Comment = ReviewComments::Comment;
  using Shown = ReviewComments::Shown;
  using Feed = ReviewComments::Feed;

  // Reports wait until it is idle.
  enum class Activity { kIdle, kBusy, kFirstLoad };
  // What has been read of the review since this computer has it. Each means all before it, too.
  enum class Knowledge {
    kNothing,
    kList,      // the source
    kOwnFeed,   // or that there is none
    kAllFeeds,  // what none of them has is unpublished
  };

  struct Report {
    ResourceID id;
    int32_t status;
  };
  struct Differences {
    Changes incoming = {};
    int32_t outgoing = 0;
    bool isOfOthers = false, isOwn = false;
    uint64_t documentVersion = 0, reviewVersion = 0;
    bool isAdmin = false;
  };

  void didAddResource(ResourceID id) override;
  void didUpdateResource(ResourceID id, int32_t status, CResource::State state) override;
  void willRemove(CWorkflowInfo* info) override;
  void didAdd(CWorkflowInfo* info) override;
  void commentsWillLeave(PDDoc document, bool isCopy) override;
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override;

  // CAsyncAnnotStore.cc
  void listen(bool starts);
  void noteFormerNames();
  // Outside of shared reviews a person's comments bear their log-in name, or the name of their identity.
  bool isFormerName(const CEStr& author) const;
  bool hasStartedTheReview() const;
  bool awaitsInitiator() const;
  static void preferenceDidChange(const char* section, const char* key, void* store);
  bool connect();
  int32_t whyNotConnected() const;
  void disconnect();
  std::vector<ResourceID> roots() const;
  std::vector<ResourceID> feeds() const;
  std::vector<ResourceID> dependencies() const;
  bool concerns(ResourceID id) const;
  bool isAtItsAddress(const std::string& key, const CEStr& reviewer) const;
  ResourceID findOwnFeed() const;
  void handleReports();
  void handle(const Report& report);
  bool syncReviewState(bool marksRead);
  bool syncCommentsFromResource(const CResource& feed);
  void followDependencies();
  bool updateConnectionStatus(const Report& report);  // these two: whether a check has ended well
  bool failsCheck(const Report& report) const;
  bool findsAllFeedsRead();
  bool knowsAllFeeds() const { return knowledge_ == Knowledge::kAllFeeds; }
  bool setSyncState(State state);

  // StoreMerge.cc
  bool isOwn(const CEStr& author, const CAnnotRef& reference, const Shown* shown) const;
  bool maySpeakFor(const CEStr& author) const override { return isAdmin() || isOwn(author, {}, nullptr); }
  bool isOwnNews(MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) const;
  bool isOfAnother(const CAnnotRef& reference, const Local& local, const Shown& shown) const;
  bool hasAdopted(const CAnnotRef& reference) const;
  bool isDraft(const CAnnotRef& reference, const Shown& shown, const Local* local);
  bool mayStillCome(const CAnnotRef& reference, const Local& local);
  MergeStep stepOfUnpublished(const CAnnotRef& reference, const Local& local);
  MergeStep stepOf(const CAnnotRef& reference, const Shown* shown, const Local* local);
  MergeStep stepOf(const CAgg* record, const CPDAnnot* annot, bool sends) override;
  bool comesInNow(MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) const;
  using StepVisitor = std::function<void(MergeStep, const CAnnotRef&, const Shown*, const Local*)>;
  void visitSteps(const StepVisitor& visit);  // of all comments. Either side may lack it
  bool exchange(bool sends, bool receives, Activity kind);
  const Differences& differences();
  void leaveUnpublished(const Refs& comments);
  void nameAuthors();

  // StoreKeptWords.cc
  struct Incoming {
    CAnnotRef reference;
    CommentVersion version;
    std::optional<KeptWords> lost = {};
  };
  std::vector<Incoming> whatComesIn();
  Published publishedOf(const CAnnotRef& reference) const override;
  bool needsNote(const CAnnotRef& note, const CAgg& words) override;
  void markForeignWords();

  // StorePublishing.cc
  bool wasThereBefore(const CAnnotRef& reference, const Local& local);
  void announce();
  static void wasSaved(PDDoc document, int32_t error, void* store);
  static void noteIsTyped(HVDoc document, void* store);
  static void selectionWasCleared(HVDoc document, void* store);
  bool knowsOwnFeed();
  bool findsOwnFeedRead();
  bool waitForOwnFeed();
  bool refusePublish(int32_t status);
  ResourceID findOrAddOwnFeed();
  // The next two answer kOK, or the status that tells why nothing was written. Without `deleted` nobody publishes, and
  // no other draft goes out.
  int32_t writeOwnFeed(ResourceID id, const Refs* deleted, const Records& records);
  int32_t putInto(Feed& own, const Records& records, ResourceID id, std::vector<ResourceID>& uploads);
  void putNotesInto(Feed& own) const;
  void takeDeletedOutOf(Feed& own, const Refs& deleted);
  bool isOutlived(Feed& own, const CAgg& record, CommentVersion& version);
  void tellMarks(Feed& own);
  std::optional<CAgg> sendEnclosure(const CAgg& record, ResourceID feed, std::vector<ResourceID>& uploads);
  std::optional<int32_t> handOver(const Feed& own, ResourceID id);
  void resumeUploads();
  void followPublish(const Report& report);
  void setPublishState(State state, int32_t status);

  // StoreClosing.cc
  bool publishOnClosing(bool forceSync);

  CWorkflowInfo* workflowInfo_;
  const CEStr email_;
  std::vector<CEStr> formerNames_;
  CResourceManager* resources_ = nullptr;  // null in a store that stays empty
  std::string reviewURN_;
  ReviewAddresses addresses_;
  ResourceID sourceResourceID_ = kNoResource;
  ResourceID unlistedOwnFeedID_ = kNoResource;  // of an own feed that lies elsewhere than the source
  ObserverList<CObserver> observers_;

  ReviewComments comments_;
  ReviewAttachments attachments_;
  CommentDates notAdopted_;  // by others: the person does not want to publish them, or their feed has vanished
  CommentDates offeredToAdopt_;
  CommentDates before_;                          // what the initiator's document had when the review began
  CommentDates formerDrafts_;                    // that the file was saved with, perhaps under another e-mail address
  std::map<ResourceID, uint64_t> feedVersions_;  // as they were read
  std::optional<Differences> differences_;

  std::set<ResourceID> knownDependencies_;
  Transfers downloads_, uploads_;
  State syncState_ = kStateDone, publishState_ = kStateDone;
  int32_t publishStatusCode_ = ResourceStatus::kOK;
  Changes published_;

  Activity activity_ = Activity::kIdle;
  std::deque<Report> reports_;  // that came during it
  Knowledge knowledge_ = Knowledge::kNothing;

  bool autoImport_ = false;
  bool isTyping_ = false;  // what it gives is no comment yet
  bool firstChangeChecked_ = false;
  bool publishWaits_ = false;  // for the own feed to be read
  bool savesCopy_ = false;     // the document's own file stays as it is
  bool isNewcomer_ = false;
};
