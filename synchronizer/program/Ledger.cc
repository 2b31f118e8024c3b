/*
 * Turns a finished transfer or a viewer's write into rows, files and links within one transaction.
 * Feeds and folder listings end in `relink`, which fits a resource's links to what its contents
 * name: `adopt` takes in the named ones, and `mayUnlink` holds back links that the contents could
 * not have known. When a link was dropped, `commit` also deletes what no root reaches, and then
 * the files. Two maps, of link times and of the last write entered, live in memory only and start
 * empty.
 */
#include "synchronizer/program/Ledger.h"

#include <algorithm>

#include "synchronizer/shared/db/ResourceLock.h"

using namespace std::chrono_literals;
using namespace ResourceFlags;

namespace {

// Lists of feeds can name lists without end, and each other.
constexpr int kDeepest = 10;
constexpr int64_t kMostInSubscription = 10'000;  // links

// The longest time from linking a new resource to the end of writing it.
constexpr auto kTimeToWrite = 60s;

}  // namespace

Ledger::Changes Ledger::enterOutcome(const Resource& before, Time began, const Outcome& outcome) {
  Transaction transaction = store_.begin();
  const std::optional<Resource> resource = store_.find(before.id);
  if (!resource) return {.deleted = {before.id}};
  Changes changes;
  changes.isOvertaken = resource->writeCount != before.writeCount;
  if (changes.isOvertaken) {
    // The newer contents have grown from these.
    if (outcome.sent && ResourceStatus::isSuccess(outcome.status))
      if (const auto sent = outcome.sent->readAll()) NewFile::write(ResourceLock::basePath(before.id), *sent);
    return changes;
  }

  // `deleteUnreached` spares what waits for its upload, so a resource that lost its last link
  // meanwhile can go only after it.
  bool mayHaveOrphans = before.waitsForUpload();
  store_.recordTry(before.id, outcome.status == ResourceStatus::kNotModified ? ResourceStatus::kOK : outcome.status);
  // The viewer that has written this resource may have died before it could tell what is in it.
  if (resource->state == kCreate || resource->state == kUpdate) enterStoredFeed(*resource, changes);
  if (resource->waitsForUpload()) enterUpload(*resource, outcome.status);
  if (outcome.fileNames)
    mayHaveOrphans = relink(*resource, namedByFolder(*outcome.fileNames, ResourceUrl(resource->url)), began, changes);
  if (outcome.feed) mayHaveOrphans = enterFeed(*resource, *outcome.feed, began, changes);
  const auto finish = [&] { changes.deleted = commit(transaction, mayHaveOrphans); };
  if (outcome.contents) {
    store_.recordContents(before.id, outcome.contents->descriptor().size(), outcome.validators);
    PRUtils::InsurePath(ResourceLock::contentFolder());
    outcome.contents->replace(ResourceLock::contentPath(before.id), finish);
  } else {
    finish();
  }
  return changes;
}

void Ledger::enterUpload(const Resource& resource, int32_t status) {
  const std::string file = ResourceLock::contentPath(resource.id);
  if (resource.state == kDelete) {
    // Not found is as good as deleted. After another failure the state stays, and `waitingUploads`
    // lists the resource again.
    if (!ResourceStatus::isGood(status) && status != ResourceStatus::kNotFound) return;
    store_.setState(resource.id, kSuspend);
    store_.recordContents(resource.id, 0, {});
    store_.recordFeed(resource.id, {});
    unlink(file.c_str());
    unlink(ResourceLock::basePath(resource.id).c_str());
  } else if (ResourceStatus::isGood(status) || access(file.c_str(), F_OK) != 0) {  // or there is nothing to send
    store_.setState(resource.id, kRequest);
    // The old validators describe what the server had before the upload, so they are dropped while
    // the size stays.
    store_.recordContents(resource.id, resource.contentSize, {});
    unlink(ResourceLock::basePath(resource.id).c_str());
    protectLink(resource.id);
  }
}

Ledger::Changes Ledger::enterWrittenContents(const Resource& resource) {
  Changes changes;
  Transaction transaction = store_.begin();
  changes.deleted = commit(transaction, enterStoredFeed(resource, changes));
  // Noted only after the commit: if the lock makes it throw, the next attempt reads the feed
  // again.
  enteredWrites_[resource.id] = resource.writeCount;
  return changes;
}

bool Ledger::enterStoredFeed(const Resource& resource, Changes& changes) {
  const auto entered = enteredWrites_.find(resource.id);
  // The same write is read once: with count 4 noted, the end of its upload skips the file. After a
  // restart nothing is noted, and it is read.
  if (resource.has(kEnclosure) || (entered != enteredWrites_.end() && entered->second == resource.writeCount))
    return false;
  const auto feed = readFeedSummary(FileDescriptor(ResourceLock::contentPath(resource.id), O_RDONLY));
  return feed && enterFeed(resource, *feed, EventLoop::Clock::now(), changes);
}

Ledger::Changes Ledger::enterRemovedLink(ResourceID parent, ResourceID child) {
  Transaction transaction = store_.begin();
  return {.deleted = commit(transaction, store_.unlink(parent, child))};
}

// Answers the resources that went with it.
std::vector<ResourceID> Ledger::commit(Transaction& transaction, bool mayHaveOrphans) {
  const std::vector<ResourceID> deleted = mayHaveOrphans ? store_.deleteUnreached() : std::vector<ResourceID>();
  transaction.commit();
  // Files go after the commit, since a commit that fails must leave the rows with their files.
  for (const ResourceID id : deleted) {
    unlink(ResourceLock::contentPath(id).c_str());
    unlink(ResourceLock::basePath(id).c_str());
    linkedAt_.erase(id);
    enteredWrites_.erase(id);
  }
  return deleted;
}

bool Ledger::enterFeed(const Resource& resource, const FeedSummary& feed, Time began, Changes& changes) {
  store_.recordFeed(resource.id, feed);
  std::vector<ResourceUrl> folders;
  for (const ResourceID id : store_.parents(resource.id))
    if (const auto parent = store_.find(id); parent && parent->has(kDirectory)) folders.emplace_back(parent->url);
  return relink(resource, namedByFeed(feed, resource.url, folders), began, changes);
}

bool Ledger::relink(const Resource& parent, const std::vector<NamedResource>& named, Time began, Changes& changes) {
  const Place place = placeOf(parent.id);
  std::map<bool, int64_t> room;  // for those that are fetched, and apart from it for those that are not
  // Links to suspended and to other resources have separate room, counted when first needed. With
  // 9,998 links of one kind below the subscription, two new ones fit and the third is passed over.
  const auto hasRoomFor = [&](const NamedResource& resource) {
    const bool isSuspended = resource.state == kSuspend;
    if (!room.contains(isSuspended))
      room[isSuspended] = kMostInSubscription - store_.countLinksBelow(place.subscription, isSuspended);
    return room[isSuspended]-- > 0;
  };

  // Sorted by id, as the binary search below needs, and read before `adopt` adds links.
  const std::vector<ResourceID> before = store_.dependencies(parent.id);
  std::set<ResourceID> kept;
  for (const NamedResource& resource : named) {
    std::optional<ResourceID> id = store_.idOf(resource.url.text());
    // A known resource is passed over if it lies above, which would close a circle, or was named
    // already. Depth stops only unknown ones, so a list too deep can still link what exists.
    if (id ? place.above.contains(*id) || kept.contains(*id) : place.isTooDeep) continue;
    if (!(id && std::ranges::binary_search(before, *id)) && !hasRoomFor(resource)) continue;
    if (!id) id = store_.add(resource.url.text(), resource.state, resource.flags);
    kept.insert(*id);
    if (adopt(parent.id, *id, resource)) changes.wanted.push_back(*id);
  }

  bool hasUnlinked = false;
  for (const ResourceID id : before) {
    const std::optional<Resource> child = kept.contains(id) ? std::nullopt : store_.find(id);
    if (child && mayUnlink(parent, *child, began)) hasUnlinked |= store_.unlink(parent.id, id);
  }
  return hasUnlinked;
}

// Answers whether the resource is to be fetched now. What somebody else has subscribed to keeps its kind.
bool Ledger::adopt(ResourceID parent, ResourceID id, const NamedResource& named) {
  const Resource child = store_.find(id).value();
  // Linked before the parents are counted: a count of one then means that nobody else has it.
  const bool isNewLink = store_.link(parent, id);
  // An enclosure is never read as a feed, so no stranger may declare one what others have as a feed.
  int32_t flags = child.flags | (named.flags & kNamed);
  if (!(named.flags & kEnclosure)) {
    flags &= ~kEnclosure;
  } else if (store_.parents(id).size() == 1) {
    flags |= kEnclosure;
  }
  store_.setFlags(id, flags);
  const bool wakes = named.state == kRequest && child.state == kSuspend && child.contentSize == 0;
  if (wakes) store_.setState(id, kRequest);
  return wakes || (isNewLink && child.state == kRequest);
}

bool Ledger::mayUnlink(const Resource& parent, const Resource& child, Time began) const {
  if (child.waitsForUpload() || !(parent.has(kDirectory) || child.has(kNamed))) return false;
  const auto linked = linkedAt_.find(child.id);
  const bool isAboutToBeWritten = child.state == kSuspend && child.status == ResourceStatus::kNotTried;
  // Linked at 10:00:00, a child missing from an answer begun at 09:59:58 stays, and from one begun
  // at 10:00:05 it goes. If it is suspended and untried, it stays until an answer begun after
  // 10:01:00.
  return linked == linkedAt_.end() || linked->second + (isAboutToBeWritten ? kTimeToWrite : 0s) < began;
}

Ledger::Place Ledger::placeOf(ResourceID id) {
  Place place{.above = {id}, .isTooDeep = true};
  std::vector<ResourceID> level = {id};
  // Climbs level by level, so the first root met is the nearest. A feed right under a root is
  // found at depth 1 and is its own subscription; at depth 10 it is too deep, as is one without a
  // root. The climb goes on to the top, since `relink` needs everything above.
  for (int depth = 1; !level.empty(); depth++) {
    for (const ResourceID below : std::exchange(level, {})) {
      for (const ResourceID parent : store_.parents(below)) {
        if (!place.above.insert(parent).second) continue;
        level.push_back(parent);
        const std::optional<Resource> resource = store_.find(parent);
        if (place.subscription != kNoResource || !resource || !resource->has(kRoot)) continue;
        place.subscription = below;
        place.isTooDeep = depth >= kDeepest;
      }
    }
  }
  return place;
}
