// All that the program remembers, in the database that it shares with the viewers. Nothing is cached beside it.
//
// It never waits for the lock: begin() throws a busy SQLiteException while a viewer holds it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "synchronizer/program/reading/FeedSummary.h"
#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/db/Connection.h"

// What a server has sent with a file, and by which it knows later whether our version is still the latest.
struct Validators {
  std::string etag, lastModified;
};

struct Resource {
  ResourceID id;
  std::string url;
  ResourceState state;
  int32_t flags;
  int32_t status;
  int64_t contentSize;
  int64_t writeCount;  // rises with each change that is to be uploaded
  Timetable::Time lastTry;
  Timetable timetable;
  Validators validators;

  bool has(int32_t flag) const { return flags & flag; }
  bool isLocal() const { return isLocalURL(url) || has(ResourceFlags::kRoot); }
  bool waitsForUpload() const { return isUploadState(state); }
};

class ResourceStore {
 public:
  ResourceStore();

  Transaction begin() { return Transaction(database_); }  // round every change

  // --- Resources ---
  std::optional<Resource> find(ResourceID id);
  std::optional<ResourceID> idOf(const std::string& url);  // however it is spelled
  std::vector<ResourceID> allIDs();
  std::vector<ResourceID> waitingUploads();

  ResourceID add(const std::string& url, ResourceState state, int32_t flags);
  void setState(ResourceID id, ResourceState state);
  void setFlags(ResourceID id, int32_t flags);
  void recordTry(ResourceID id, int32_t status);
  void recordContents(ResourceID id, int64_t size, const Validators& validators);
  // Deletes what no root reaches and no upload holds; their files are the caller's to remove.
  std::vector<ResourceID> deleteUnreached();

  // --- Links ---
  std::vector<ResourceID> dependencies(ResourceID id);
  std::vector<ResourceID> parents(ResourceID id);
  bool isOfReview(ResourceID id);
  bool isOwnFeed(ResourceID id);
  void noteOwnFeed(const std::string& url);  // also before there is one
  // The interval is in minutes, and for all that is below a resource; the shortest of several counts, and 0 means none.
  void setInterval(ResourceID id, int32_t minutes);
  int32_t intervalOf(ResourceID id);
  int64_t countLinksBelow(ResourceID id, bool suspended);  // at any depth, to those in that state
  bool link(ResourceID parent, ResourceID child);          // both: whether that changed anything
  bool unlink(ResourceID parent, ResourceID child);

  // --- Items ---
  void recordFeed(ResourceID id, const FeedSummary& feed);  // an item stays read while guid and hash stay
  void markItem(ResourceID id, const FeedItem& item, bool read);
  void markAll(ResourceID id, bool read);
  std::vector<FeedItem> readItems(ResourceID id);
  int64_t countUnread(ResourceID id);

  // Answers the addresses that an earlier version kept with their passwords. They have none any more.
  std::vector<std::string> takeAddressesWithLogin() { return std::exchange(addressesWithLogin_, {}); }

  int64_t alertWindow();
  void setAlertWindow(int64_t seconds);

 private:
  bool canReadResources();
  void prepare();
  void removeLogins();
  template <class... Values>
  std::vector<ResourceID> ids(std::string_view query, const Values&... values);
  template <class... Values>
  int64_t number(std::string_view query, const Values&... values);

  Connection database_;
  std::vector<std::string> addressesWithLogin_;
};
