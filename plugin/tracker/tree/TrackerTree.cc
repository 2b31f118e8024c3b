/*
 * Keeps the rows of a tree view in step with the resources directly under one root. News of feeds
 * ends in updatePanel(), which queues top-level IDs for one deferred applyUpdates(). For each ID,
 * refresh() has a new outline built and fill() lays it over the nodes that are there. topLevel_
 * owns the data while the nodes hold bare pointers to it, so a node must get new data or go before
 * its old data dies. News is taken in only between acquire() and release().
 */
#include "plugin/tracker/tree/TrackerTree.h"

#include <algorithm>

#include "host/api/StoredCabinets.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/tracker/tree/CArticleData.h"
#include "plugin/tracker/tree/FeedOutline.h"

namespace {

constexpr const char *kSection = "VORezozuz", *kOrders = "Containers";

CResourceManager& resources() { return *CResourceManager::sm_instance; }

class Suspension {
 public:
  explicit Suspension(const CHVTreeViewClass& view) : view_(view) { view_.Suspend(); }
  // Resuming in the destructor covers the early return in refresh() and an exception as well.
  ~Suspension() { view_.Resume(); }

 private:
  const CHVTreeViewClass& view_;
};

// The order of the top level of each container, by the container's root.
CAgg allOrders() {
  const HSCabinetOwner cabinet(HavrView::cabinetPreference(kSection, kOrders));
  CAgg orders = cabinet ? HSCab2CAgg(cabinet.get()) : CAgg();
  orders.toMap();
  return orders;
}

// An order that is already saved causes no write. Otherwise the old and the new value are passed,
// each as a map with this root alone.
void setContainerPref(ResourceID root, const std::vector<ResourceID>& ids) {
  const auto orderOf = [&](CAgg order) { return CAgg2HSCab(CAgg::Map{{CEStr(root), std::move(order)}}).release(); };
  const CAgg before = allOrders()[CEStr(root)];
  if (before == CAgg(ids)) return;
  HavrViewUserInterface::changeCabinetPreference(kSection, kOrders, orderOf(before), orderOf(ids));
  HavrViewUserInterface::savePreferences(kSection);
}

CTrackerData* findBelow(CTrackerData& data, const std::function<bool(CTrackerData&)>& matches) {
  if (matches(data)) return &data;
  for (const CTrackerData::Pointer& child : data.children())
    if (CTrackerData* const found = findBelow(*child, matches)) return found;
  return nullptr;
}

}  // namespace

void TrackerTree::acquire() {
  if (std::exchange(isAcquired_, true)) return;
  resources().addReference(root_);
  resources().observers().add(this);
  CRSSFeedUIManager::sm_instance->observers().add(this);
  // Filled directly and not by updatePanel(), because applyUpdates() follows at once and needs no
  // deferred call. The saved order becomes the order of the rows, since refresh() puts each new
  // one last.
  pending_ = savedOrder();
  if (resources().isResourceKnown(root_)) setContainerPref(root_, pending_);
  isShownEmpty_ = false;
  applyUpdates();
}

void TrackerTree::release() {
  if (!std::exchange(isAcquired_, false)) return;
  resources().observers().remove(this);
  CRSSFeedUIManager::sm_instance->observers().remove(this);
  // The deferred call carries a bare pointer to this tree.
  HavrViewUserInterface::cancelDeferredCall(&PendingUpdates, this);
  pending_.clear();
  // The rows go before topLevel_ is cleared, because their nodes point to the data that it owns.
  view_.RemoveAllItems();
  topLevel_.clear();
  versions_.clear();
  resources().removeReference(root_);
}

// Merges the saved order with what is there now. With 7, 3, 9 saved and the dependencies 3, 5, 7,
// the result is 7, 3, 5: 9 is gone, and 5 is new and goes to the end. Since each ID is erased from
// the set when it is used, one that was saved twice comes out once.
std::vector<ResourceID> TrackerTree::savedOrder() const {
  const std::vector<ResourceID> all = resources().getDirectDependencies(root_);
  std::set<ResourceID> left(all.begin(), all.end());
  std::vector<ResourceID> order;
  CAgg orders = allOrders();
  for (const CAgg& id : orders[CEStr(root_)].toVector())
    if (left.erase(id.toHSInt32())) order.push_back(id.toHSInt32());
  order.insert(order.end(), left.begin(), left.end());
  return order;
}

void TrackerTree::moveInSavedOrder(ResourceID source, ResourceID target, bool isBefore) {
  std::vector<ResourceID> order = savedOrder();
  std::erase(order, source);
  // Searched after the source is erased, so that its leaving cannot shift the place. Moving 3
  // behind 7 in 3, 5, 7 gives 5, 7 and then 5, 7, 3. Without the target, the source goes last.
  const auto place = std::ranges::find(order, target);
  order.insert(isBefore || place == order.end() ? place : place + 1, source);
  setContainerPref(root_, order);
}

// --- News --------------------------------------------------------------------------------------------------

// The rows of a resource deeper down are rebuilt with those of the one at the top.
void TrackerTree::didUpdateResource(ResourceID id, int32_t, CResource::State) {
  if (!resources().hasDependency(root_, id, true)) {
    if (isOutdated(id)) updateTopLevelAbove(id);
    // recountUnread() adds 1 to the last index, which would overflow with INT32_MAX itself.
    return recountUnread(id, 0, INT32_MAX - 1);
  }
  updatePanel(id);
  didUpdateUI(resources().getResourceURL(id));
}

// Whether the rows of a resource have to be made anew. One that has no version here yet counts as soon as it has items.
bool TrackerTree::isOutdated(ResourceID id) const {
  const CResource* const resource = resources().findInDependencyCache(id, false);
  if (!resource) return false;
  const auto shown = versions_.find(id);
  return shown != versions_.end() ? shown->second != resource->getVersion() : !resource->getItems().empty();
}

// A feed can lie below several top-level resources, so the loop does not stop at the first.
// updatePanel() only queues, so topLevel_ does not change under the loop.
void TrackerTree::updateTopLevelAbove(ResourceID id) {
  for (const auto& [top, data] : topLevel_)
    if (resources().hasDependency(top, id, false)) updatePanel(top);
}

void TrackerTree::didUpdateUI(const CEStr& key) {
  if (const auto found = listeners_.find(key); found != listeners_.end())
    for (const CTrackerData* data : found->second) updatePanel(data->topmost().getID());
}

void TrackerTree::willRemoveDependency(ResourceID parent, ResourceID child) {
  // The row goes when the deferred refresh() finds the dependency gone and uses an empty outline.
  if (parent == root_) updatePanel(child);
}

void TrackerTree::didMarkRead(const CEStr& url, int32_t item, bool) {
  if (const CResource* const feed = resources().findInDependencyCache(url)) recountUnread(feed->getID(), item, item);
}

void TrackerTree::recountUnread(ResourceID feed, int32_t first, int32_t last) {
  // The set is sorted by feed, index and pointer, and a null pointer comes before the real ones.
  // For item 4 the range runs from {feed, 4, null} up to {feed, 5, null}, which takes in each row
  // that shows this item.
  const auto end = articles_.lower_bound({feed, last + 1, nullptr});
  for (auto each = articles_.lower_bound({feed, first, nullptr}); each != end; ++each)
    std::get<CArticleData*>(*each)->recountUnread();
  view_.ForceResize();
}

void TrackerTree::addUpdateListener(const CEStr& url, CTrackerData& data) {
  if (!url.isEmpty()) listeners_[url].insert(&data);
}

void TrackerTree::removeUpdateListener(const CEStr& url, CTrackerData& data) {
  const auto found = url.isEmpty() ? listeners_.end() : listeners_.find(url);
  // An address goes with its last listener, so the map keeps no empty sets.
  if (found != listeners_.end() && found->second.erase(&data) && found->second.empty()) listeners_.erase(found);
}

void TrackerTree::addArticle(CArticleData& article) { articles_.insert({article.getID(), article.index(), &article}); }
void TrackerTree::removeArticle(CArticleData& article) {
  articles_.erase({article.getID(), article.index(), &article});
}

void TrackerTree::updatePanel(ResourceID id) {
  if (!isAcquired_) return;
  // Only the first ID in an empty queue asks for the deferred call; later ones ride along with it.
  if (pending_.empty()) HavrViewUserInterface::callDeferred(&PendingUpdates, this);
  if (std::ranges::find(pending_, id) == pending_.end()) pending_.push_back(id);
}

void TrackerTree::PendingUpdates(void* tree) { static_cast<TrackerTree*>(tree)->applyUpdates(); }

// --- Rebuilding --------------------------------------------------------------------------------------------

void TrackerTree::applyUpdates() {
  // A driver may let a deferred call in while refresh() runs. That call is turned away here, and
  // its IDs wait in pending_ until the end of the outer one.
  if (isRefreshing_ || !isAcquired_) return;
  // A driver may close the window and so drop the last other owner of this tree.
  const auto alive = shared_from_this();
  {
    const Temporarily refreshing(isRefreshing_, true);
    // The queue is emptied before the loop, so news that arrives meanwhile collects in a fresh
    // one. Each ID has its own guard, so that a failure does not hold up the rest.
    for (const ResourceID id : std::exchange(pending_, {})) guarded([&] { refresh(id); });
  }
  if (!isAcquired_) return;
  // A call may still be waiting or may have been turned away above. Cancelling first leaves
  // exactly one if there is work, and none otherwise.
  HavrViewUserInterface::cancelDeferredCall(&PendingUpdates, this);
  if (!pending_.empty()) HavrViewUserInterface::callDeferred(&PendingUpdates, this);
  keepSomethingSelected();
}

void TrackerTree::refresh(ResourceID id) {
  const FeedOutline outline =
      isAcquired_ && resources().hasDependency(root_, id, true) ? outlineOf(*this, id) : FeedOutline();
  // Read after the outline is built, as drivers may change the selection meanwhile. The shared
  // pointer keeps the old data alive for the comparison of identities below.
  const Data selected = selection_ && selection_->topmost().getID() == id ? selection_ : nullptr;
  if (selected) view_.DeselectAll();
  if (!isAcquired_) return;  // a driver has had the window closed
  for (const auto& [part, version] : outline.versions) versions_[part] = version;
  if (selected && !outline.top && topLevel_.contains(id)) return removeSelected(id);
  {
    const Suspension suspension(view_);
    // Holds the old data to the end of the block, by when its nodes have new data or are gone.
    const Data before = std::exchange(topLevel_[id], outline.top);
    HVTreeNode node = before ? before->node() : nullptr;
    // A failed resource gives up its node even if it stays, and so gets a new one at the end.
    if (node && (!outline.top || outline.hasFailed)) view_.RemoveItem(std::exchange(node, nullptr));
    if (!outline.top) return void(topLevel_.erase(id));
    fill(node ? node : view_.InsertItem(kLastChild, nullptr), *outline.top);
  }
  if (!selected) return;
  const CTrackerData* const same =
      findBelow(*outline.top, [&](CTrackerData& data) { return data.identity() == selected->identity(); });
  view_.ClickItem((same ? same : outline.top.get())->node(), false, false);
}

// Removes the selected row. The next one is selected then, or the last.
void TrackerTree::removeSelected(ResourceID id) {
  // The ID must be in topLevel_, which refresh() has checked, as an empty handle has no mapped().
  // The data stays alive here until its row is gone.
  const Data gone = topLevel_.extract(id).mapped();
  const HVTreeNode next = view_.GetItem(kNextSibling, gone->node());
  const HVTreeNode neighbour = next ? next : view_.GetItem(kPreviousSibling, gone->node());
  view_.RemoveItem(gone->node());
  if (neighbour) showAndSelect(neighbour);
}

// What was there keeps its node, so that the tree keeps its scroll position and what the user has closed.
void TrackerTree::fill(HVTreeNode node, CTrackerData& data) {
  CTrackerData* const before = dataOf(node);
  // A row that is new or had no children is opened. One that had some stays as the user left it.
  if (!before || before->children().empty()) view_.SetItemOpen(node, true);
  if (before) before->detach();
  view_.SetItemData(node, &data);
  data.attach(node);

  // Old rows and new children are walked side by side. From A, B, C to A, D, C: A keeps its node,
  // B is removed as it is not staying, D is inserted before C, and C keeps its node. If A, B
  // becomes B, A, then B gets a new node before A, and its old one is removed at the end.
  std::unordered_set<CEStr> staying;
  HVTreeNode next = view_.GetItem(kFirstChild, node);
  if (next)
    for (const Data& child : data.children()) staying.insert(child->identity());
  // The next sibling is fetched before the row is removed, since a removed node can no longer be
  // asked.
  const auto removeNext = [&] { view_.RemoveItem(std::exchange(next, view_.GetItem(kNextSibling, next))); };
  for (const Data& child : data.children()) {
    while (next && !staying.contains(dataOf(next)->identity())) removeNext();
    if (next && dataOf(next)->identity() == child->identity())
      fill(std::exchange(next, view_.GetItem(kNextSibling, next)), *child);
    else
      fill(next ? view_.InsertItem(kPreviousSibling, next) : view_.InsertItem(kLastChild, node), *child);
  }
  while (next) removeNext();
}

// Selects the first row when none is selected, so that the page never shows what is gone.
void TrackerTree::keepSomethingSelected() {
  const HVTreeNode first = view_.GetItem(kFirstChild, nullptr);
  const bool wasShownEmpty = std::exchange(isShownEmpty_, !first);
  if (first && !selection_) view_.ClickItem(first, false, false);
  // Called only when the tree turns empty, not at each update while it stays so.
  if (!first && !wasShownEmpty) showViews_(nullptr);
}

CTrackerData* TrackerTree::dataOf(HVTreeNode node) const {
  return node ? static_cast<CTrackerData*>(view_.GetItemData(node)) : nullptr;
}

CTrackerData* TrackerTree::find(const CEStr& url) const {
  const auto topLevelOf = [this](const CEStr& address) -> CTrackerData* {
    const CResource* const resource = resources().findInDependencyCache(address);
    const auto found = resource ? topLevel_.find(resource->getID()) : topLevel_.end();
    return found == topLevel_.end() ? nullptr : found->second.get();
  };
  const int32_t mark = url.indexOf(u'#');
  CTrackerData* const feed = mark < 0 ? nullptr : topLevelOf(url.substr(0, mark));
  // Without a mark, or when no top-level feed has the part before it, the whole address is looked
  // up.
  if (!feed) return topLevelOf(url);
  const CEStr wanted = feed->getURL() + url.substr(mark);
  CTrackerData* const article = findBelow(*feed, [&](CTrackerData& data) { return data.getURL() == wanted; });
  // An article that has no row leads to its feed.
  return article ? article : feed;
}
