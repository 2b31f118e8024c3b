#include "plugin/tracker/tree/FeedOutline.h"

#include <map>
#include <ranges>
#include <set>

#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/CArticleData.h"
#include "plugin/xml/EntityEncode.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr int kDeepestFeed = 10;
constexpr size_t kDeepestGroup = 10;
constexpr size_t kMostItems = 5000;  // of a feed: nobody reads more rows, and making them takes seconds
constexpr int kMostArticles = 50'000;

CResourceManager& resources() { return *CResourceManager::sm_instance; }

// Looks in the cache alone: an address that is not there would cost a question to the Synchronizer.
ResourceID idOf(const CEStr& url) {
  const CResource* const resource = url.isEmpty() ? nullptr : resources().findInDependencyCache(url);
  return resource ? resource->getID() : kNoResource;
}

class Builder {
 public:
  explicit Builder(TrackerTree& tree) : tree_(tree) {}

  // Answers null for a resource that the outline has already, and for what is no feed by design. What cannot be read
  // has no rows below its own. The name is for a feed that has none.
  CTrackerData::Pointer addResource(ResourceID id, int depth, const CEStr& name = "") {
    if (!resources().isResourceKnown(id) || depth > kDeepestFeed || visited_.contains(id)) return nullptr;
    const CResource::Type type = resources().getResourceType(id);
    if (type == CResource::kCode || type == CResource::kIcon || type == CResource::kDirectory) return nullptr;
    const auto data = type == CResource::kOPML ? std::make_shared<CAggregatedResourceData>(tree_, id, name)
                                               : std::make_shared<CResourceData>(tree_, id, name);
    addFeedItems(id, *data, depth);
    return data;
  }

  std::map<ResourceID, uint64_t> versions;

 private:
  struct Feed {
    ResourceID id;
    CEStr url, driverURL;
    int depth;
    std::vector<std::string> fragments;
    std::map<std::pair<CTrackerData*, std::u16string>, CTrackerData*> groups = {};  // by their parent and name

    bool has(int32_t index) const {  // a driver may have had the feed updated or removed
      return resources().isResourceKnown(id) && index >= 0 && index < std::ssize(fragments) &&
             index < resources().countArticles(id);
    }
  };

  void addFeedItems(ResourceID id, CTrackerData& top, int depth) {
    if (id == kNoResource || depth > kDeepestFeed || !visited_.insert(id).second) return;
    const CResource& resource = *resources().findInDependencyCache(id, false);
    versions[id] = resource.getVersion();
    size_t left = resource.countLeftOut();
    Feed feed{id, resources().getResourceURL(id), driverNamedBy(id, -1), depth, fragmentsOfItems(id)};
    const auto ui = CRSSFeedUIManager::sm_instance->getFeedUI(feed.driverURL);
    const std::vector<int32_t> order = ui->sortBy(feed.url);
    const bool isGrouped = ui->shouldGroupBy(feed.url), isList = top.getType() == CTrackerData::kAggregatedResource;
    if (order.size() > kMostItems) left += order.size() - kMostItems;
    for (const int32_t index : order | std::views::take(kMostItems)) {
      if (!feed.has(index) || ui->shouldFilter(feed.url, index)) continue;
      CTrackerData& parent = isGrouped ? addGroups(feed, ui->groupBy(feed.url, index), top) : top;
      if (!feed.has(index) || hasInboxFlag(resources().getContents(id, index), "hidden")) continue;
      if (isList)
        addOutline(feed, CAgg(resources().getContents(id, index)), parent, 0);  // drivers run before it is done with
      else if (++articles_ > kMostArticles)
        ++left;
      else
        addFeedItem(feed, index, parent);
    }
    tellOfRest(feed, left, top);
  }

  void tellOfRest(const Feed& feed, size_t count, CTrackerData& parent) {
    if (count > 0) parent.append(std::make_shared<CRestData>(tree_, feed.id, feed.url, count));
  }

  CTrackerData& addGroups(Feed& feed, const std::vector<CEStr>& path, CTrackerData& top) {
    CTrackerData* parent = &top;
    for (const CEStr& name : path | std::views::take(kDeepestGroup)) {
      CTrackerData*& group = feed.groups[{parent, name.utf16()}];
      if (!group) group = &parent->append(std::make_shared<CGroupData>(tree_, feed.id, feed.url, feed.driverURL, name));
      parent = group;
    }
    return *parent;
  }

  void addFeedItem(const Feed& feed, int32_t index, CTrackerData& parent) {
    const auto article =
        std::make_shared<CArticleData>(tree_, feed.id, feed.url, index, feed.fragments[size_t(index)], feed.driverURL);
    addFeedItems(idOf(article->subfeedURL()), parent.append(article), feed.depth + 1);
  }

  // A feed, or a folder, unless it holds none. Some have both an address and outlines below.
  void addOutline(const Feed& list, const CAgg& outline, CTrackerData& parent, size_t depth) {
    const CEStr name = DecodeReferences(outline[Title_K].toEStr()).strip();
    if (outline.has(URL_K)) {
      const CEStr url = ResourceUrl(list.url.utf8()).resolve(outline[URL_K].toEStr().utf8()).text();
      if (CTrackerData::Pointer feed = addListedFeed(idOf(url), list.depth + 1, name)) parent.append(std::move(feed));
    }
    const CAgg::Vector* const below = outline[Items_K].getIf<CAgg::kVector>();
    if (!below || depth == kDeepestGroup) return;
    const auto folder = std::make_shared<CGroupData>(tree_, list.id, list.url, list.driverURL, name);
    for (const CAgg& each : *below | std::views::take(kMostItems)) addOutline(list, each, *folder, depth + 1);
    if (below->size() > kMostItems) tellOfRest(list, below->size() - kMostItems, *folder);
    if (!folder->children().empty()) parent.append(folder);
  }

  // A feed may lie in several folders. A list shows once: two can name each other.
  CTrackerData::Pointer addListedFeed(ResourceID id, int depth, const CEStr& name) {
    if (resources().isResourceKnown(id) && resources().getResourceType(id) != CResource::kOPML) visited_.erase(id);
    return addResource(id, depth, name);
  }

  TrackerTree& tree_;
  std::set<ResourceID> visited_;
  int articles_ = 0;
};

}  // namespace

FeedOutline outlineOf(TrackerTree& tree, ResourceID id) {
  using namespace ResourceStatus;
  if (resources().countArticles(id) == 0 && hasInboxFlag(resources().getContents(id), "hiddenIfEmpty")) return {};
  const int32_t status = resources().getStatusCode(id);
  const CResource::Type type = resources().getResourceType(id);
  const bool hasContents = type != CResource::kNone && type != CResource::kXML;
  const bool isUnanswered = status == kNotTried || status == kNoAnswer || status == kBadCertificate;
  // An exported list is often deleted when its feeds have come. They go on.
  if (isGood(status) || ((isUnanswered || type == CResource::kOPML) && hasContents)) {
    Builder builder(tree);
    const CTrackerData::Pointer top = builder.addResource(id, 0);
    return {top, false, std::move(builder.versions)};
  }
  const bool isError = isUnanswered || (status >= 400 && status <= 599);
  if (!isError || resources().getResourceURL(id).startsWith("local://")) return {};
  return {std::make_shared<CResourceData>(tree, id), true};
}
