// The resource manager as a feature uses it, with the real Synchronizer in a home of its own.
#pragma once

#include "host/core/IdleCalls.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/support/WithPlugin.h"
#include "tests/support/sync/ScriptedServer.h"
#include "tests/support/sync/SynchronizerHome.h"

using Strings = std::vector<std::string>;
using IDs = std::vector<ResourceID>;

class ResourceClient : protected CResourceManager::Observer {
 protected:
  ResourceClient() { restartViewer(); }
  ~ResourceClient() override { renewManager(); }

  static CResourceManager& manager() { return *CResourceManager::sm_instance; }
  static void renewManager() {
    CResourceManagerTerm();
    CResourceManagerInit();
  }
  // For whoever's home is current.
  void restartViewer() {
    renewManager();
    manager().observers().add(this);
    statuses_.clear();
    removed.clear();
  }

  static ResourceID root() { return manager().getRootResourceID(kTrackerRootURN); }
  // It is in use from now on.
  static ResourceID subscribe(const std::string& url) {
    const ResourceID id = manager().addResource(root(), url, CResource::kRequest,
                                                url.ends_with('/') ? CResourceManager::IS_DIRECTORY : 0);
    manager().addReference(id);
    return id;
  }

  virtual bool runUntil(const std::function<bool()>& condition) {
    return eventually([&] {
      viewer::runIdleWork();
      return condition();
    });
  }
  // Answers the status in the next update that observers get for the resource; -1 when none comes.
  int32_t nextStatus(ResourceID id) {
    if (!runUntil([&] { return !statuses_[id].empty(); })) return -1;
    const int32_t status = statuses_[id].front();
    statuses_[id].pop_front();
    return status;
  }
  int32_t update(ResourceID id, bool withDependencies = false) {
    statuses_.erase(id);
    manager().requestResource(id, withDependencies);
    return nextStatus(id);
  }

  // Answers the titles; those that are read have a "*" behind them.
  static Strings titles(ResourceID id) {
    Strings all;
    for (int32_t item = 0; item < manager().countArticles(id); item++)
      all.push_back(manager().getContents(id, item)[Title_K].toEStr().utf8() + (manager().isRead(id, item) ? "*" : ""));
    return all;
  }
  static CAgg channelWith(const Strings& titles) {
    CAgg channel = CAgg::HSAtomMap{{Title_K, "Mine"}};
    for (const std::string& title : titles)
      channel[Items_K].toVector().push_back(CAgg::HSAtomMap{{Title_K, title}, {Guid_K, title}});
    return channel;
  }

  void didUpdateResource(ResourceID id, int32_t status, CResource::State) override { statuses_[id].push_back(status); }
  void willRemoveDependency(ResourceID, ResourceID child) override { removed.push_back(child); }

  SynchronizerHome home;
  IDs removed;

 private:
  std::map<ResourceID, std::deque<int32_t>> statuses_;
};

class WithResources : public WithPlugin, protected ResourceClient {};
