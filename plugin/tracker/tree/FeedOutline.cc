#include "plugin/tracker/tree/FeedOutline.h"

#include <map>
#include <ranges>
#include <set>

#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/tree/CArticleData.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr int kDeepestFeed = 10;
constexpr size_t kDeepestGroup = 10;
constexpr size_t kMostItems = 5000;  // of a feed: nobody reads more rows, and making them takes seconds

CResourceManager& resources() { return *CResourceManager::sm_instance; }

// By the cache alone: an address that is not there would cost a question to the Synchronizer.
ResourceID idOf(const CEStr& url) {
  const CResource* const resource = url.isEmpty() ? nullptr : resources().findInDependencyCache(url);
  return resource ? resource->getID() : kNoResource;
}

class Builder {
 public:
  explicit Builder(TrackerTree& tree) : tree_(tree) {}

  // Null for what is neither a feed nor a list, and for one that the outline has already.
  CTrackerData::Pointer addResource(ResourceID id, int depth) {
    if (!resources().isResourceKnown(id) || depth > kDeepestFeed || visited_.contains(id)) return nullptr;
    const CResource::Type type = resources().getResourceType(id);
    CTrackerData::Pointer data;
    if (type == CResource::kOPML) data = std::make_shared<CAggregatedResourceData>(tree_, id);
    if (type == CResource::kRSS || type == CResource::kAtom || type == CResource::kSupplied)
      data = std::make_shared<CResourceData>(tree_, id);
    if (data) addFeedItems(id, *data, depth);
    return data;
  }

 private:
  struct Feed {
    ResourceID id;
    CEStr url, driverURL;
    int depth;
    std::map<std::pair<CTrackerData*, std::u16string>, CTrackerData*> groups = {};  // by their parent and name

    bool has(int32_t index) const {  // a driver may have had the feed updated or removed
      return resources().isResourceKnown(id) && index >= 0 && index < resources().countArticles(id);
    }
  };

  void addFeedItems(ResourceID id, CTrackerData& top, int depth) {
    if (id == kNoResource || depth > kDeepestFeed || !visited_.insert(id).second) return;
    Feed feed{id, resources().getResourceURL(id), driverNamedBy(id, -1), depth};
    const auto ui = CRSSFeedUIManager::sm_instance->getFeedUI(feed.driverURL);
    const std::vector<int32_t> order = ui->sortBy(feed.url);
    const bool isGrouped = ui->shouldGroupBy(feed.url), isList = top.getType() == CTrackerData::kAggregatedResource;
    for (const int32_t index : order | std::views::take(kMostItems)) {
      if (!feed.has(index) || ui->shouldFilter(feed.url, index)) continue;
      CTrackerData& parent = isGrouped ? addGroups(feed, ui->groupBy(feed.url, index), top) : top;
      if (!feed.has(index) || hasInboxFlag(resources().getContents(id, index), "hidden")) continue;
      isList ? addListedFeed(feed, index, parent) : addFeedItem(feed, index, parent);
    }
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
    const auto article = std::make_shared<CArticleData>(tree_, feed.id, feed.url, index, feed.driverURL);
    addFeedItems(idOf(article->subfeedURL()), parent.append(article), feed.depth + 1);
  }

  void addListedFeed(const Feed& list, int32_t index, CTrackerData& parent) {
    const CAgg& item = resources().getContents(list.id, index);
    if (item[Type_K].toHSAtom() == Group_K || !item.has(URL_K)) return;
    const CEStr url = ResourceUrl(list.url.utf8()).resolve(item[URL_K].toEStr().utf8()).text();
    if (CTrackerData::Pointer feed = addResource(idOf(url), list.depth + 1)) parent.append(std::move(feed));
  }

  TrackerTree& tree_;
  std::set<ResourceID> visited_;
};

}  // namespace

FeedOutline outlineOf(TrackerTree& tree, ResourceID id) {
  using namespace ResourceStatus;
  if (resources().countArticles(id) == 0 && hasInboxFlag(resources().getContents(id), "hiddenIfEmpty")) return {};
  const int32_t status = resources().getStatusCode(id);
  const CResource::Type type = resources().getResourceType(id);
  const bool hasContents = type != CResource::kNone && type != CResource::kXML;
  const bool isUnanswered = status == kNotTried || status == kNoAnswer || status == kBadCertificate;
  if (isGood(status) || (isUnanswered && hasContents))
    return {hasContents ? Builder(tree).addResource(id, 0) : std::make_shared<CResourceData>(tree, id)};
  const bool isError = isUnanswered || (status >= 400 && status <= 599);
  if (!isError || resources().getResourceURL(id).startsWith("local://")) return {};
  return {std::make_shared<CResourceData>(tree, id), true};
}
