/*
 * Passes the calls of other plug-ins on to the resource manager. Operations that need it running
 * go through started, and answer kNoResource, null, false or nothing when there is no manager.
 * Handlers are kept as observers of the manager, one for each clientData, and are told of updates
 * with a freshly filled info.
 */
#include "plugin/sync/ExportedResources.h"

#include "plugin/core/HostMemory.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/sync/CResourceManager.h"

namespace {

CResourceManager* started() {
  if (CResourceManager::sm_instance) CResourceManager::sm_instance->startup();
  return CResourceManager::sm_instance;
}

CResource::State stateOfTable(int32_t state) {
  // Numbers outside kCreate to kDelete become kSuspend. HFTGetResourceInfo, the other way round,
  // leaves state at its default for kSuspend.
  return state >= kCreate && state <= kDelete ? CResource::State(state) : kSuspend;
}

class CHFTNotificationClient : public CResourceManager::Observer {
 public:
  // Needs an existing manager, as does the destructor.
  CHFTNotificationClient(SOAPResourceHandler* handler, void* clientData) : handler_(handler), clientData_(clientData) {
    CResourceManager::sm_instance->observers().add(this);
  }
  ~CHFTNotificationClient() override { CResourceManager::sm_instance->observers().remove(this); }

 private:
  // The handler may unregister itself.
  void didUpdateResource(ResourceID id, int32_t, CResource::State) override {
    SOAPResourceInfo info;
    HFTGetResourceInfo(id, &info);
    // These are locals, so nothing of this object is touched after the handler returns, when it
    // may already be deleted. The handler may use info only during the call.
    const HostBlock<int32_t> dependencies(info.dependencies);
    handler_(id, &info, clientData_);
  }

  SOAPResourceHandler* const handler_;
  void* const clientData_;
};

std::map<void*, CHFTNotificationClient>& clients() {
  // Never destroyed: at the exit of the process the clients would otherwise unsubscribe from a
  // manager that may be gone.
  static auto& byClientData = *new std::map<void*, CHFTNotificationClient>;
  return byClientData;
}

}  // namespace

int32_t HFTCreateResourceRoot(const char* urn) {
  return urn && started() ? started()->getRootResourceID(urn) : kNoResource;
}
int32_t HFTGetResourceID(const char* url) {
  return url && started() ? started()->isResourceKnown(url, true) : kNoResource;
}

int32_t HFTAddResource(int32_t parent, const char* url, int32_t, int32_t state) {
  return url && started() ? started()->addResource(parent, url, stateOfTable(state), 0) : kNoResource;
}

void HFTSetResourceState(int32_t id, int32_t state) {
  if (CResourceManager* const manager = started()) manager->setState(id, stateOfTable(state));
}

void HFTGetResourceInfo(int32_t id, SOAPResourceInfo* info) {
  CResourceManager* const manager = started();
  if (!manager || !info || info->size < sizeof *info) return;
  *info = {.size = info->size, .id = id, .status = ResourceStatus::kNotFound};
  const CResource* const resource = manager->findInDependencyCache(id, false);
  if (!resource) return;
  if (resource->getState() != kSuspend) info->state = resource->getState();
  info->status = resource->getStatus();
  const std::vector<ResourceID> ids = resource->getDependencies();
  if (!ids.empty()) info->dependencies = static_cast<int32_t*>(miCopyMem(ids.data(), ids.size() * sizeof(ResourceID)));
  // If the copy fails, the count stays 0, to match the null list.
  if (info->dependencies) info->dependencyCount = int32_t(ids.size());
}

HSCabinet HFTGetResourceContents(const char* url) {
  const ResourceID id = HFTGetResourceID(url);
  if (id == kNoResource) return nullptr;
  CResourceManager& manager = *CResourceManager::sm_instance;
  // The resource is kept in use while its contents are copied, since getContents only returns a
  // reference.
  manager.addReference(id);
  CAgg contents = manager.getContents(id);
  manager.removeReference(id);
  return CAgg2HSCab(std::move(contents)).release();
}

void HFTRemoveResource(int32_t parent, int32_t child) {
  if (CResourceManager* const manager = started()) manager->removeDependency(parent, child);
}

void HFTRegisterNotificationHandler(SOAPResourceHandler* handler, void* clientData) {
  // try_emplace would keep an older handler with the same clientData, so that one goes first. A
  // null handler therefore just unregisters.
  clients().erase(clientData);
  if (CResourceManager::sm_instance && handler) clients().try_emplace(clientData, handler, clientData);
}

void HFTUnregisterNotificationHandler(SOAPResourceHandler*, void* clientData) { clients().erase(clientData); }

char* HFTGetResourceURI(int32_t id) {
  return started() ? copyToHostHeap(started()->getResourceURL(id).utf8()) : nullptr;
}

bool HFTSynchronizerIsAvailable() {
  return CResourceManager::sm_instance && CResourceManager::sm_instance->isSynchronizerNeeded();
}

// Starts first, then answers what HFTSynchronizerIsAvailable says.
bool HFTSynchronizerForceStart() { return started() && HFTSynchronizerIsAvailable(); }
bool HFTSynchronizerIsRunning() {
  return CResourceManager::sm_instance && CResourceManager::sm_instance->hasStartedUp();
}

// Has to run while the manager exists, because each client unsubscribes from it when destroyed.
void ExportedResourcesTerm() { clients().clear(); }
