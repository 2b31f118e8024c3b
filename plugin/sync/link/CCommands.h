// One operation for each command of the Synchronizer. Each waits for its reply, ten seconds at most.
//
// None fails: after a broken exchange the link is made anew and the command is sent once more. Without a reply, ids are
// kNoResource and all else is empty.
#pragma once

#include <functional>
#include <optional>

#include "plugin/sync/link/CChannelUtils.h"
#include "synchronizer/shared/channel/CSharedMemoryChannel.h"

struct ResourceInfo {
  std::string url;  // empty for a resource that the program does not have
  int32_t flags = 0;
  int32_t status = 0;
  int32_t unread = 0;
  ResourceState state = kSuspend;
  std::vector<ResourceID> dependencies;
};

// The marks by which an item that was read is known again; either may be empty.
struct ReadMark {
  std::string guid, hash;
  auto operator<=>(const ReadMark&) const = default;
};

class CCommands : public CRequestResponseChannel {
 public:
  struct Progress {
    int32_t done, size;  // both the size of the contents when no download is under way
    int32_t status;
  };

  // `restart` answers whether the link stands again.
  CCommands(CChannelController& controller, std::function<bool()> restart);

  void registerForNotification();

  ResourceID createRootResource(const std::string& urn);
  ResourceID addResource(ResourceID parent, const std::string& url, ResourceState state, int32_t flags);
  bool addDependency(ResourceID parent, ResourceID id);  // whether the program has both
  void removeResource(ResourceID parent, ResourceID id);

  ResourceID getResourceID(const std::string& url);
  std::vector<ResourceID> getAllResources();
  ResourceInfo getResourceInfo(ResourceID id);
  Progress getProgress(ResourceID id);

  void syncResources(const std::vector<ResourceID>& ids);
  void setState(ResourceID id, ResourceState state);
  void authenticateResource(ResourceID id, const std::string& authinfo);  // empty: with the stored log-in

  std::vector<ReadMark> getReadItems(ResourceID id);
  void setIsRead(const std::vector<ResourceID>& ids, bool read);  // all their items
  void setIsRead(ResourceID id, const ReadMark& item, bool read);

  void setInterval(ResourceID id, int32_t minutes);  // between two looks at what is below it
  void noteOwnFeed(const std::string& url);          // of which no alert tells

  void setAlertWindow(int32_t seconds);
  int32_t getAlertWindow();

 private:
  CChannelUtils::ParsedMessage doCommand(std::string_view name, const CChannelUtils::Parameters& parameters = {});

  const std::function<bool()> restart_;
};
