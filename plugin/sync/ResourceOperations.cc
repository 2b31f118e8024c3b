// What the other features ask of the resource manager.
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/ResourceIcons.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

// getContents returns a reference, so what it gives for an unknown resource must live on.
const CAgg& noContents() {
  static const CAgg none;
  return none;
}

const CAgg& inboxElement(const CAgg& record, const char* name) {
  return record[Extension_K][std::string(kInboxNamespace) + ":" + name];
}

std::string textOf(const CAgg& element) {
  const CEStr* text = element.getIf<CAgg::kEStr>();
  // strip works on a copy, as the element is const. Anything but text gives an empty string.
  return text ? CEStr(*text).strip().utf8() : "";
}

}  // namespace

// --- Finding resources -----------------------------------------------------------------------------

ResourceID CResourceManager::getRootResourceID(const std::string& urn) { return commands().createRootResource(urn); }

// The cache answers first. linkedOnly matters only there, where it turns away a resource without
// parents; a URL that is not cached is looked up by the Synchronizer, whatever linkedOnly says.
ResourceID CResourceManager::isResourceKnown(const CEStr& url, bool linkedOnly) {
  const CResource* resource = findInDependencyCache(url);
  if (!resource) return commands().getResourceID(url.utf8());
  return linkedOnly && resource->parents_.empty() ? kNoResource : resource->getID();
}

CEStr CResourceManager::getResourceURL(ResourceID id) {
  const CResource* resource = findInDependencyCache(id, false);
  return resource ? resource->getURL() : commands().getResourceInfo(id).url;
}

// Asks the Synchronizer even for a cached resource, so status and unread are its figures and not
// those of the node.
CAgg CResourceManager::getResourceInfo(ResourceID id) {
  const ResourceInfo info = commands().getResourceInfo(id);
  return CAgg::Map{{"url", info.url}, {"flags", info.flags}, {"status", info.status}, {"unread", info.unread}};
}

// --- Reading one -----------------------------------------------------------------------------------

template <class Query, class... Arguments>
auto CResourceManager::ask(ResourceID id, Query query, Arguments... arguments) {
  // Without a node the answer is value-initialized: 0, false or an empty list. The return type
  // auto makes copies, which is why getContents, which returns a reference, does without ask.
  const Node resource = node(id);
  using Answer = std::invoke_result_t<Query, CResource&, Arguments...>;
  return resource ? std::invoke(query, *resource, arguments...) : Answer();
}

CResource::State CResourceManager::getState(ResourceID id) { return ask(id, &CResource::getState); }
CResource::Type CResourceManager::getResourceType(ResourceID id) { return ask(id, &CResource::getType); }
int32_t CResourceManager::countUnread(ResourceID id) { return ask(id, &CResource::countUnread); }
bool CResourceManager::isRead(ResourceID id, int32_t item) { return ask(id, &CResource::isRead, item); }

bool CResourceManager::hasUnread(ResourceID id, bool deep) {
  if (!isResourceKnown(id)) return false;
  const auto hasSome = [this](ResourceID one) { return countUnread(one) > 0; };
  return hasSome(id) || (deep && std::ranges::any_of(getDependencies(id), hasSome));
}

int32_t CResourceManager::getStatusCode(ResourceID id) const {
  // find adds nothing for an unknown id, and unlike operator[] it works in a const method.
  const auto found = byID_.find(id);
  return found == byID_.end() ? ResourceStatus::kNotFound : found->second->getStatus();
}

int32_t CResourceManager::countArticles(ResourceID id) {
  return ask(id, [](const CResource& resource) { return int32_t(resource.getItems().size()); });
}

std::vector<ResourceID> CResourceManager::getResourceEnclosures(ResourceID id, int32_t item) {
  return ask(id, &CResource::getEnclosures, item);
}

const CAgg& CResourceManager::getContents(ResourceID id) {
  const Node resource = node(id);
  return resource ? resource->getContents() : noContents();
}

const CAgg& CResourceManager::getContents(ResourceID id, int32_t item) {
  const Node resource = node(id);
  // With 3 items, 2 is the last index that gives an item; 3 and -1 give the whole contents, as
  // does a resource that is not loaded.
  const bool hasItem = resource && resource->isLoaded() && item >= 0 && item < std::ssize(resource->getItems());
  return hasItem ? resource->getItems()[item] : getContents(id);
}

// --- Links -----------------------------------------------------------------------------------------

std::vector<ResourceID> CResourceManager::getResourceReferences(ResourceID id) {
  return ask(id, &CResource::getParents);
}
std::vector<ResourceID> CResourceManager::getDependencies(ResourceID id) {
  return ask(id, &CResource::getDependencies);
}

std::vector<ResourceID> CResourceManager::getDirectDependencies(ResourceID id) {
  return ask(id, &CResource::getDirectDependencies);
}

bool CResourceManager::hasDependency(ResourceID parent, ResourceID child, bool directOnly) {
  // These checks come first because byID_[] would add an entry without a node for an unknown id,
  // and the next line dereferences both.
  if (!isResourceKnown(parent) || !isResourceKnown(child)) return false;
  return directOnly ? byID_[parent]->dependencies_.contains(child) : byID_[parent]->findDependency(*byID_[child]);
}

ResourceID CResourceManager::addResource(ResourceID parent, const CEStr& url, CResource::State state, int32_t flags) {
  if (parent == kNoResource || url.isEmpty()) return kNoResource;
  // A resource that exists already is just linked: state and flags then have no effect, and
  // observers are not told of an addition. If the link fails, as when the child has been deleted
  // meanwhile, the Synchronizer is asked to add it anew.
  if (const ResourceID known = isResourceKnown(url, true); known != kNoResource) {
    if (linkNodes(parent, known)) return known;
  }
  const ResourceID id = commands().addResource(parent, url.utf8(), state, flags);
  const Node from = node(parent), to = node(id);
  if (!to) return kNoResource;
  if (state == kRequest) {
    awaited_[id] = true;
    wished_.insert(id);
  }
  from->addDependency(*to);
  if (from->getURL() == kCollaborationRootURN) noteReviews();
  observers_.tell([&](Observer& observer) { observer.didAddResource(id); });
  return id;
}

void CResourceManager::addDependency(ResourceID parent, ResourceID child) { linkNodes(parent, child); }

// Answers false when the Synchronizer has deleted the child meanwhile, at another viewer's wish.
bool CResourceManager::linkNodes(ResourceID parent, ResourceID child) {
  const Node from = node(parent), to = node(child);
  if (!from || !to) return false;
  // A refusal counts only while the Synchronizer is alive; without it, the link is still made in
  // the cache. The command comes first, so a refusal leaves the cache unchanged.
  if (!commands().addDependency(parent, child) && commands().isAlive()) return false;
  from->addDependency(*to);
  if (from->getURL() == kCollaborationRootURN) noteReviews();
  return true;
}

void CResourceManager::removeDependency(ResourceID parent, ResourceID child) {
  const Node from = node(parent), to = node(child);
  if (!from || !to) return;
  from->removeDependency(*to);
  commands().removeResource(parent, child);
  // The command may have had to connect anew, which copies the links as they were before it.
  if (hasDependency(parent, child, true)) node(parent)->removeDependency(*node(child));
  if (from->getURL() == kCollaborationRootURN) noteReviews();
}

// --- Using and changing one ------------------------------------------------------------------------

void CResourceManager::addReference(ResourceID id) { ask(id, &CResource::incrementUseCount, 1); }

void CResourceManager::removeReference(ResourceID id) {
  if (isResourceKnown(id)) ask(id, &CResource::decrementUseCount, 1);
}

void CResourceManager::requestResource(ResourceID id, bool withDependencies, bool isWished) {
  const Node resource = node(id);
  if (!resource) return;
  std::vector<ResourceID> ids = withDependencies ? resource->getDependencies() : std::vector<ResourceID>();
  ids.insert(ids.begin(), id);
  commands().syncResources(ids);
  // Only the resource itself is marked as awaited. Asking for 5 with dependencies 7 and 9 sends 5,
  // 7, 9, sets 5 to true and enters 7 and 9 as false; |= keeps a true that an earlier request left
  // there.
  for (const ResourceID asked : ids) awaited_[asked] |= asked == id;
  if (isWished) wished_.insert(ids.begin(), ids.end());
}

void CResourceManager::setState(ResourceID id, CResource::State state) {
  const Node resource = node(id);
  if (!resource) return;
  if (isUploadState(state)) noteUpload(id, true);
  commands().setState(id, state);
  // Set last, so that a command that raises leaves the cached state as it was.
  resource->state_ = state;
}

// kNone leaves the type alone. Observers are told here, but pushing the contents out is left to
// setResource.
void CResourceManager::setContents(ResourceID id, CAgg contents, CResource::Type type) {
  const Node resource = node(id);
  if (!resource) return;
  resource->setContents(std::move(contents));
  if (type != CResource::kNone) resource->type_ = type;
  tellUpdate(*resource);
}

bool CResourceManager::setResource(ResourceID id, CAgg contents) {
  const Node resource = node(id);
  setContents(id, std::move(contents), CResource::kNone);
  // By now observers have been told of the new contents, so a false answer does not mean that
  // nothing has changed here.
  return resource && resource->pushContents();
}

void CResourceManager::setIsResourceAggregated(ResourceID id, bool aggregated) {
  if (aggregated) {
    aggregated_.insert(id);
  } else {
    aggregated_.erase(id);
  }
}

CAgg CResourceManager::getAggregateResource(ResourceID id) {
  CAgg merged;
  if (const Node resource = node(id)) {
    resource->incrementUseCount(1);
    // guarded keeps an exception in the merge from skipping the decrement below; what was merged
    // until then is returned.
    guarded([&] { resource->updateAggregateContents(merged); });
    resource->decrementUseCount(1);
  }
  return merged;
}

void CResourceManager::setIsRead(ResourceID id, int32_t item, bool read) {
  const Node resource = node(id);
  if (!resource || !resource->isLoaded() || item < 0 || item >= std::ssize(resource->getItems())) return;
  // The Synchronizer gets a mark made from the item, while the node goes by the index.
  commands().setIsRead(id, CResource::markOf(resource->getItems()[item]), read);
  resource->setIsRead(item, read);
  tellNews(*resource);
}

void CResourceManager::setIsRead(ResourceID id, bool read) {
  if (ask(id, &CResource::isLoaded)) setIsRead(std::vector{id}, read);
}

void CResourceManager::setIsRead(const std::vector<ResourceID>& ids, bool read) {
  // One command covers all the ids, loaded or not. Nodes that are not loaded are not marked here,
  // but their news is still told.
  commands().setIsRead(ids, read);
  for (const ResourceID id : ids) {
    const Node resource = node(id);
    if (resource && resource->isLoaded()) resource->setIsRead(read);
    if (resource) tellNews(*resource);
  }
}

void CResourceManager::setReviewInterval(int32_t minutes) {
  // Minutes, kept as a preference of the viewer, whereas the alert window is in seconds and goes
  // to the Synchronizer.
  HavrViewUserInterface::setIntegerPreference("Tracker", "DefaultFeedTTL", minutes);
  noteReviews();
}

void CResourceManager::setAlertWindow(int32_t seconds) {
  commands().setAlertWindow(seconds);
  noteReviews();
}
int32_t CResourceManager::getAlertWindow() { return commands().getAlertWindow(); }

// --- What a feed brings along ----------------------------------------------------------------------

HVIconBundle CResourceManager::getIcon(const CEStr& url) { return icons_->getIcon(url); }
HVIconBundle CResourceManager::getIcon(ResourceID id) {
  // The check comes first because getResourceURL would ask the Synchronizer about an id that has
  // no node.
  return isResourceKnown(id) ? getIcon(getResourceURL(id)) : nullptr;
}

// item -1 means the feed itself. Empty and local values are returned as they are. A feed with a
// local URL may name any address, and a relative one is resolved against the item's baseURL, if it
// has one. For other feeds resolveOnSite decides, and what it turns down comes back empty.
CEStr CResourceManager::getExtensionValue(const char* element, ResourceID id, int32_t item) {
  const CResource* feed = findInDependencyCache(id, false);
  if (!feed || !feed->isLoaded()) return "";
  const CAgg& record = item == -1 ? feed->getContents() : feed->getContents()[Items_K][item];
  const std::string value = textOf(inboxElement(record, element)), feedURL = feed->getURL().utf8();
  if (value.empty() || isLocalURL(value)) return value;
  if (isLocalURL(feedURL)) {
    const std::string base = item == -1 ? "" : textOf(inboxElement(record, "baseURL"));
    return base.empty() || !ResourceUrl(value).isRelative() ? value : ResourceUrl(base).resolve(value).text();
  }
  const std::optional<ResourceUrl> url = ResourceUrl(feedURL).resolveOnSite(value);
  return url ? url->text() : "";
}

std::set<CEStr, CEStrLessNumbersFirst> CResourceManager::getResourceSupplements(ResourceID id) {
  const CResource* feed = findInDependencyCache(id, false);
  if (!feed || !feed->isLoaded()) return {};
  const CAgg& element = inboxElement(feed->getContents(), "supplement");
  std::set<CEStr, CEStrLessNumbersFirst> urls;
  // A lone element is wrapped in a vector, so one loop serves both forms. Entries that are not
  // text are skipped, equal ones fall together in the set, and unlike in getExtensionValue the
  // URLs are not resolved.
  for (const CAgg& entry : element.getType() == CAgg::kVector ? *element.getIf<CAgg::kVector>() : CAgg::Vector{element})
    if (const CEStr* text = entry.getIf<CAgg::kEStr>()) urls.insert(*text);
  return urls;
}
