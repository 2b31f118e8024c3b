// Enters into the store what a transfer has brought or a viewer has written: contents, items, links and status.
//
// Each entry is one transaction, and throws a busy SQLiteException, with nothing changed, while a viewer has the lock.
#pragma once

#include <map>
#include <set>

#include "synchronizer/program/EventLoop.h"
#include "synchronizer/program/ResourceStore.h"
#include "synchronizer/program/reading/NamedResources.h"
#include "synchronizer/program/transfer/Transfer.h"

class Ledger {
 public:
  using Time = EventLoop::Clock::time_point;

  // The consequences of an entry.
  struct Changes {
    bool isOvertaken = false;             // a viewer has written meanwhile: nothing was entered
    std::vector<ResourceID> wanted = {};  // new dependencies, to be fetched
    std::vector<ResourceID> deleted = {};
  };

  explicit Ledger(ResourceStore& store) : store_(store) {}

  // `before` is the resource as it was when the transfer began.
  Changes enterOutcome(const Resource& before, Time began, const Outcome& outcome);
  Changes enterWrittenContents(const Resource& resource);
  Changes enterRemovedLink(ResourceID parent, ResourceID child);

  // Call this when a viewer has just linked the resource: an answer that is on its way cannot know it yet.
  void protectLink(ResourceID id) { linkedAt_[id] = EventLoop::Clock::now(); }

 private:
  struct Place {
    std::set<ResourceID> above;  // itself too
    bool isTooDeep = false;
    ResourceID subscription = kNoResource;  // the one of them that lies right under a root
  };

  void enterUpload(const Resource& resource, int32_t status);
  // These answer whether a link was dropped.
  bool enterStoredFeed(const Resource& resource, Changes& changes);
  bool enterFeed(const Resource& resource, const FeedSummary& feed, Time began, Changes& changes);
  bool relink(const Resource& parent, const std::vector<NamedResource>& named, Time began, Changes& changes);

  bool adopt(ResourceID parent, ResourceID id, const NamedResource& named);
  bool mayUnlink(const Resource& parent, const Resource& child, Time began) const;
  Place placeOf(ResourceID id);
  std::vector<ResourceID> commit(Transaction& transaction, bool mayHaveOrphans);

  ResourceStore& store_;
  std::map<ResourceID, Time> linkedAt_;
  std::map<ResourceID, int64_t> enteredWrites_;
};
