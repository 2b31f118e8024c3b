// The manager's life, and what it makes of the Synchronizer's events. Its operations are in ResourceOperations.cc.
#include "plugin/sync/CResourceManager.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/sync/ExportedResources.h"
#include "plugin/sync/FeedCode.h"
#include "plugin/sync/ResourceIcons.h"
#include "plugin/sync/ResourceLogins.h"
#include "plugin/sync/link/SynchronizerLink.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

using namespace std::chrono_literals;
using namespace ResourceStatus;

namespace {

constexpr const char* kSection = "VORezozuz";

// Events ring the idle procedure up at once. By itself it comes only to restore a link that had to pause.
constexpr int32_t kIdlePeriod = 60 * 60;
constexpr int32_t kTicksToNextQuestion = 60;
constexpr auto kIdleBudget = 500ms;
constexpr int32_t kUsualMinutes = 120;

void callSoon(HavrView::IdleProcedure* procedure, void* manager) {
  guarded([&] { HavrViewUserInterface::callDelayed(procedure, manager, 0); });
}

}  // namespace

CResourceManager* CResourceManager::sm_instance = nullptr;

void CResourceManagerInit() {
  if (!CResourceManager::sm_instance) CResourceManager::sm_instance = new CResourceManager;
}

void CResourceManagerTerm() {
  ExportedResourcesTerm();
  delete std::exchange(CResourceManager::sm_instance, nullptr);
}

CResourceManager::CResourceManager()
    : link_(std::make_unique<SynchronizerLink>(
          HavrView::booleanPreference(kSection, "NeedSynchronizer", true), [this] { didConnect(); },
          [this] { callSoon(&ProcessUpdatesOnIdle, this); })),
      logins_(std::make_unique<ResourceLogins>()),
      icons_(std::make_unique<ResourceIcons>()),
      feedCode_(std::make_unique<FeedCode>(*this, [this] { callSoon(&ProcessUpdatesOnIdle, this); })) {
  if (HavrView::booleanPreference(kSection, "LoadOnStart", false)) HavrView::callAfterStart(&LateInit, this, 10);
}

CResourceManager::~CResourceManager() {
  guarded([this] {
    for (auto* procedure : {&LateInit, &DelayInit, &ProcessUpdatesOnIdle}) HavrView::unregisterIdle(procedure, this);
    writeLoadOnStart();
  });
}

void CResourceManager::LateInit(void* manager) { HavrViewUserInterface::callDeferred(&DelayInit, manager); }
void CResourceManager::DelayInit(void* manager) { static_cast<CResourceManager*>(manager)->startup(); }

void CResourceManager::startup() { link_->startup(); }
bool CResourceManager::hasStartedUp() const { return link_->hasStartedUp(); }
bool CResourceManager::isSynchronizerNeeded() const { return link_->isNeeded(); }

std::string CResourceManager::errorOfFolder() {
  constexpr std::size_t kLeastRoom = 64 * 1024;
  std::string path = ApplicationPaths::CreateUserDirPath();
  std::error_code error;
  std::filesystem::create_directories(path, error);
  if (error) return error.message();
  const FileDescriptor file(mkostemp((path += "XXXXXX").data(), O_CLOEXEC));
  if (!file || !file.writeAll(std::string(kLeastRoom, ' ')) || fsync(file.get()) != 0)
    error = {errno, std::system_category()};
  if (file) unlink(path.c_str());
  return error ? error.message() : "";
}

void CResourceManager::forgetLogins() { logins_->forget(); }
void CResourceManager::forgetCancelledLogins() { logins_->forgetCancelled(); }
CCommands& CResourceManager::commands() { return link_->commands(); }

// --- Connecting ------------------------------------------------------------------------------------

void CResourceManager::didConnect() {
  HavrView::registerIdle(&ProcessUpdatesOnIdle, this, kIdlePeriod);
  for (const auto& [id, resource] : byID_)
    if (resource->isLoaded()) unsure_.insert(id);
  std::map<ResourceID, ResourceInfo> all;
  for (const ResourceID id : commands().getAllResources())
    if (ResourceInfo info = commands().getResourceInfo(id); !info.url.empty()) all[id] = std::move(info);
  if (!link_->isConnected()) return;
  copyGraph(all);
  for (const auto& [id, isByName] : std::map(awaited_))
    if (isByName || all[id].state != kSuspend) commands().syncResources({id});
  addRequiredResources();
}

// Resources may have gone while the link was broken, even the whole database.
void CResourceManager::copyGraph(const std::map<ResourceID, ResourceInfo>& all) {
  unconfirmed_.clear();
  for (const auto& [id, resource] : std::map(byID_)) {
    const auto kept = all.find(id);
    if (kept == all.end() || (!resource->getURL().isEmpty() && resource->getURL() != kept->second.url))
      resource->leaveGraph();
  }
  for (const auto& [id, info] : all) {
    enter(id, info);
    if (isUploadState(info.state)) unconfirmed_.insert(id);
  }
  for (const auto& [id, info] : all)
    if (isResourceKnown(id)) node(id)->updateDependencies(info.dependencies);
  knowsAllResources_ = true;
  noteReviews();
}

void CResourceManager::addRequiredResources() {
  const HSCabinetOwner cabinet(HavrView::cabinetPreference(kSection, "Required"));
  const CAgg required = cabinet ? HSCab2CAgg(cabinet.get()) : CAgg();
  const CAgg::Vector* entries = required.getIf<CAgg::kVector>();
  if (!entries) return;
  for (const CAgg& entry : *entries) {
    const CEStr parent = entry["ParentURI"].toEStr(), url = entry["ResourceURI"].toEStr();
    if (parent.isEmpty() || url.isEmpty()) continue;
    addResource(getRootResourceID(parent.utf8()), url, kRequest, entry["Flags"].toHSInt32());
  }
}

// Whoever has reviews hears of what is new in them while a viewer runs, unless the alerts are off.
void CResourceManager::noteReviews() {
  const CResource* const reviews = findInDependencyCache(kCollaborationRootURN);
  const bool hasReviews = reviews && !reviews->getDirectDependencies().empty();
  if (hasReviews)
    commands().setInterval(reviews->getID(), HavrView::integerPreference("Tracker", "DefaultFeedTTL", kUsualMinutes));
  expectsAlerts_ = hasReviews && getAlertWindow() > 0;
  writeLoadOnStart();
}

// Says whether the next viewer connects unasked. One that never saw the program's resources cannot say no. The wish
// goes to the disk at once: it matters most when this viewer has no orderly end.
void CResourceManager::writeLoadOnStart() {
  const bool wanted = hasCodeOrIcons_ || expectsAlerts_ || !unconfirmed_.empty();
  if ((!wanted && !knowsAllResources_) || wanted == HavrView::booleanPreference(kSection, "LoadOnStart", false)) return;
  guarded([&] {
    HavrViewUserInterface::setBooleanPreference(kSection, "LoadOnStart", wanted);
    HavrViewUserInterface::savePreferences(kSection);
  });
}

void CResourceManager::noteUpload(ResourceID id, bool waits) {
  if (waits) {
    unconfirmed_.insert(id);
  } else {
    unconfirmed_.erase(id);
  }
  writeLoadOnStart();
}

// --- The cache of nodes ----------------------------------------------------------------------------

CResourceManager::Node CResourceManager::node(ResourceID id) {
  if (const auto found = byID_.find(id); found != byID_.end()) return found->second;
  return id < 0 ? nullptr : enter(id, commands().getResourceInfo(id));
}

// A node that was made while the program was away learns here what it is.
CResourceManager::Node CResourceManager::enter(ResourceID id, const ResourceInfo& info) {
  Node& slot = byID_[id];
  if (!slot) slot = std::make_shared<CResource>(*this, id);
  const Node resource = slot;
  if (!resource->getURL().isEmpty() || info.url.empty()) return resource;
  byURL_[ResourceUrl::keyOf(info.url)] = resource.get();
  resource->takeInfo(info);
  if ((info.flags & (IS_JAVASCRIPT | IS_ICON)) && !std::exchange(hasCodeOrIcons_, true)) writeLoadOnStart();
  return resource;
}

void CResourceManager::removeFromDependencyCache(const CResource& resource) {
  const auto named = byURL_.find(ResourceUrl::keyOf(resource.getURL().utf8()));
  if (named != byURL_.end() && named->second == &resource) byURL_.erase(named);
  forgetWish(resource.getID());
  unsure_.erase(resource.getID());
  byID_.erase(resource.getID());
}

CResource* CResourceManager::findInDependencyCache(ResourceID id, bool create) {
  return create || byID_.contains(id) ? node(id).get() : nullptr;
}

CResource* CResourceManager::findInDependencyCache(const CEStr& url) const {
  const auto found = byURL_.find(ResourceUrl::keyOf(url.utf8()));
  return found == byURL_.end() ? nullptr : found->second;
}

// --- Events ----------------------------------------------------------------------------------------

// What has come for a document waits until long work is done with it.
void CResourceManager::ProcessUpdatesOnIdle(void* manager) {
  if (HavrViewUserInterface::isAtWork({}))
    return HavrViewUserInterface::callDelayed(&ProcessUpdatesOnIdle, manager, kTicksToNextQuestion);
  static_cast<CResourceManager*>(manager)->processUpdatesOnIdle();
}

void CResourceManager::processUpdatesOnIdle() {
  if (processing_) return;  // below a prompt
  const Temporarily processing(processing_, true);
  const auto deadline = std::chrono::steady_clock::now() + kIdleBudget;
  while (const std::optional<CResourceEvent> event = link_->takeEvent()) {
    guarded([&] { event->kind == CResourceEvent::kUpdate ? handleUpdate(*event) : handleAuthentication(*event); });
    if (std::chrono::steady_clock::now() > deadline) return callSoon(&ProcessUpdatesOnIdle, this);
  }
  for (const CResourceEvent& question : std::exchange(postponed_, {})) guarded([&] { handleAuthentication(question); });
  link_->reconnectIfLost();
  feedCode_->offerWaitingCode();
}

void CResourceManager::forgetWish(ResourceID id) {
  awaited_.erase(id);
  wished_.erase(id);
  std::erase_if(postponed_, [id](const CResourceEvent& question) { return question.id == id; });
}

void CResourceManager::handleUpdate(const CResourceEvent& event) {
  forgetWish(event.id);
  if (const bool wasWritten = unconfirmed_.contains(event.id); wasWritten || event.waitsForUpload) {
    const ResourceState state = commands().getResourceInfo(event.id).state;  // may be newer than the event
    if (link_->isConnected()) noteUpload(event.id, isUploadState(state));
    // A refused upload would still wait, and a deletion ends in another state. So this was a look for what was not
    // there yet, and the upload has an event of its own.
    if (wasWritten && !event.waitsForUpload && event.status == kNotFound && state != kSuspend) return;
  }
  if (!isResourceKnown(event.id)) return handleNewResource(event);

  const Node resource = node(event.id);
  const bool isUnchanged = event.status == kNotModified;
  const bool isNews = !isUnchanged || !isGood(resource->status_);
  if (isNews) resource->status_ = isUnchanged ? kOK : event.status;
  const bool isUnsure = unsure_.erase(event.id) && resource->getType() != CResource::kSupplied;
  if (resource->isLoaded() && (!isUnchanged || isUnsure)) resource->updateContents();
  followLinks(*resource, event);
  if (resource->isLoaded() && !resource->dropped_) tellUpdate(*resource);
  if (isNews) tellNews(*resource);
}

void CResourceManager::handleNewResource(const CResourceEvent& event) {
  const ResourceInfo info = commands().getResourceInfo(event.id);
  if (info.url.empty()) return;  // it was deleted while the report was on its way
  const Node resource = enter(event.id, info);
  resource->status_ = event.status == kNotModified ? kOK : event.status;
  resource->updateDependencies(info.dependencies);
  observers_.tell([&](Observer& observer) { observer.didAddResource(event.id); });
  tellNews(*resource);
}

// A list that differs may be older than a link that was made here since, so the program is asked for today's.
void CResourceManager::followLinks(CResource& resource, const CResourceEvent& event) {
  if (!event.dependencies || *event.dependencies == resource.getDirectDependencies()) return;
  const ResourceInfo info = commands().getResourceInfo(event.id);
  resource.updateDependencies(info.url.empty() ? *event.dependencies : info.dependencies);
  resource.didUpdateDependent();
}

void CResourceManager::handleAuthentication(const CResourceEvent& event) {
  const Node resource = node(event.id);
  if (!resource) return;
  const LogInAnswer answer =
      logins_->answer(resource->getURL().utf8(), event.realm, event.authinfo, wished_.contains(event.id));
  if (answer.kind == CredentialAnswer::kGiven) {
    awaited_[event.id] = true;
    return commands().authenticateResource(event.id, answer.authinfo);
  }
  if (answer.kind == CredentialAnswer::kAskLater) {
    postponed_.push_back(event);
    return HavrViewUserInterface::callDelayed(&ProcessUpdatesOnIdle, this, kTicksToNextQuestion);
  }
  forgetWish(event.id);
  resource->status_ = kUnauthorized;
  tellUpdate(*resource);
  tellNews(*resource);
}

void CResourceManager::tellUpdate(const CResource& resource) {
  observers_.tell([&](Observer& observer) {
    observer.didUpdateResource(resource.getID(), resource.getStatus(), resource.getState());
  });
}

void CResourceManager::tellNews(CResource& resource) {
  resource.unread_.reset();
  observers_.tell([id = resource.getID()](Observer& observer) { observer.didChangeNews(id); });
}
