// Decides which resource is tried when, starts its transfer, and sees to what follows from the outcome.
//
// A resource is at rest, with or without a time for its next try, or it has one job: held back for its attachments,
// queued at its server, or under way. What the job does is decided when it starts, by the state in the store.
#pragma once

#include <deque>
#include <map>
#include <set>

#include "synchronizer/program/Alerts.h"
#include "synchronizer/program/Ledger.h"
#include "synchronizer/program/Reports.h"
#include "synchronizer/program/transfer/Logins.h"

class Scheduler {
 public:
  Scheduler(EventLoop& loop, ResourceStore& store, Ledger& ledger, Reports& reports);

  // Tries the resource now, whatever its state, and reports. A download that is under way may be too old, and is
  // repeated.
  void request(ResourceID id);
  void retryUploads();
  void planDownloads();  // anew, since they have another interval
  void stateChanged(ResourceID id);
  void follow(const Ledger::Changes& changes);

  void logIn(ResourceID id, const std::string& authinfo);
  void takeLogin(const ResourceUrl& address) { logins_.takeFrom(address); }
  void forgetLogins() { logins_.forget(); }

  Transfer::Progress progress(ResourceID id) const;

 private:
  using WallTime = std::chrono::system_clock::time_point;

  struct Job {
    std::string server;
    std::set<ResourceID> attachments;  // that are to have their try first
    std::optional<Resource> started;   // as it was then
    Ledger::Time began;
    std::unique_ptr<Transfer> transfer;
    std::optional<Outcome> outcome;  // that waits for the database
    bool again = false;
  };

  void enqueue(const Resource& resource, bool attachmentsFirst);
  void startQueued();
  void start(ResourceID id, Job& job);
  Order orderFor(const Resource& resource);
  void enterOutcomes();
  bool enter(ResourceID id, Job& job);
  void finish(ResourceID id, const Outcome& outcome, const Ledger::Changes& changes);
  void endJob(ResourceID id);

  void plan(const Resource& resource);
  void noteTry(ResourceID id, int32_t status);
  void planAt(ResourceID id, std::optional<WallTime> time);
  void startDue();

  EventLoop& loop_;
  ResourceStore& store_;
  Ledger& ledger_;
  Reports& reports_;
  Logins logins_;
  Alerts alerts_;

  std::map<ResourceID, Job> jobs_;
  std::map<std::string, std::deque<ResourceID>> queues_;  // by server
  std::map<std::string, int> running_;                    // by server
  int runningInAll_ = 0;
  std::set<ResourceID> held_;
  std::deque<ResourceID> finished_;
  std::set<ResourceID> newcomers_;      // in folders that were known before, and not fetched yet
  std::map<ResourceID, int> failures_;  // in a row, of uploads and of servers

  std::map<ResourceID, WallTime> dueTimes_;
  std::set<std::pair<WallTime, ResourceID>> agenda_;
  EventLoop::Timer starter_, enterer_, alarm_;
};
