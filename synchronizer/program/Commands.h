// The answers to the viewers' commands. A change is on the disk before its reply, and no reply waits for a transfer.
//
// What cannot be done, or names no resource, gets a reply without values.
#pragma once

#include "synchronizer/program/Scheduler.h"
#include "synchronizer/shared/channel/CSynchronizerCmdUri.h"

class Commands {
 public:
  Commands(Viewers& viewers, ResourceStore& store, Ledger& ledger, Scheduler& scheduler, Reports& reports)
      : viewers_(viewers), store_(store), ledger_(ledger), scheduler_(scheduler), reports_(reports) {}

  // Answers none, with nothing changed, while a viewer holds the database's lock.
  std::optional<std::string> answer(const std::string& text, pid_t viewer);

 private:
  struct Command : CSynchronizerCmdUri {
    Command(const std::string& text, pid_t viewer) : CSynchronizerCmdUri(text), viewer(viewer) {}
    std::vector<ResourceID> ids(std::string_view key) const;
    ResourceID id(std::string_view key = "id") const;
    const pid_t viewer;
  };
  using Reply = CSynchronizerCmdUri::Parameters;

  Reply registerViewer(const Command& command);
  Reply createRoot(const Command& command);
  Reply addResource(const Command& command);
  Reply removeResource(const Command& command);
  Reply getID(const Command& command);
  Reply listIDs(const Command& command);
  Reply getInfo(const Command& command);
  Reply synchronize(const Command& command);
  Reply setState(const Command& command);
  Reply authenticate(const Command& command);
  Reply getReadState(const Command& command);
  Reply setReadState(const Command& command);
  Reply noteOwnFeed(const Command& command);
  Reply setInterval(const Command& command);
  Reply getAlertWindow(const Command& command);
  Reply setAlertWindow(const Command& command);

  Viewers& viewers_;
  ResourceStore& store_;
  Ledger& ledger_;
  Scheduler& scheduler_;
  Reports& reports_;
};
