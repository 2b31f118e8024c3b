// A live account of one review: its reviewers and their comments, and for a shared review how their feeds were last
// reached. It is put together when somebody asks, from the review's record and the feeds in the resource manager.
#pragma once

#include <functional>
#include <set>
#include <string>

#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/sync/CResourceManager.h"

class CJSReviewInfo : private CResourceManager::Observer, private CWorkflowMgr::CWorkflowMgrObserver {
 public:
  struct Account {
    // By e-mail address: cStatus, and of those who have a feed nComments, nNewComments, cName, cCorporation, cTitle,
    // cState, bIsAdmin, bIsCurrentReviewer and bHasParticipated.
    CAgg::Map reviewers;
    CEStr initiatorEmail = "", initiatorName = "";
    int32_t comments = 0, newComments = 0, newReviewers = 0;
    std::set<std::string> guids = {};  // of the comments: one may be in the feeds of two people
    int32_t connectionStatus = 200;    // or that of a feed that failed
    bool hasEverConnected = false;
  };

  // The object may outlive the managers of reviews and resources. `didUpdateReview` runs when the account has been
  // dropped because the review has changed.
  CJSReviewInfo(const CWorkflowInfo& record, std::function<void()> didUpdateReview);
  ~CJSReviewInfo() override;
  CJSReviewInfo(const CJSReviewInfo&) = delete;
  CJSReviewInfo& operator=(const CJSReviewInfo&) = delete;

  const std::string& getReviewID() const { return reviewID_; }
  const CEStr& getReviewURL() const { return reviewURL_; }  // empty unless it is shared
  CWorkflowInfo* findRecord() const;                        // null once it is removed
  const Account& updateInfo(const CWorkflowInfo& record);

 private:
  void didUpdateResource(ResourceID id, int32_t status, CResource::State state) override;
  void didMarkRead(const CEStr& url, int32_t item, bool read) override { account_.reset(); }
  void didChange() override;

  bool findReviewResource();
  void readFeeds(Account& account);
  static bool processReview(const CAgg& channel, Account& account);

  const std::string reviewID_;
  const CEStr reviewURL_;
  const int32_t lastReviewerCount_;
  const std::function<void()> didUpdateReview_;
  ResourceID reviewResource_ = kNoResource;
  std::optional<Account> account_;
};
