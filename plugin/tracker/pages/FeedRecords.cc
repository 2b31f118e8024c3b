/*
 * Looks up feeds in the resource manager's cache and hands out references into their contents,
 * without copying.
 */
#include "plugin/tracker/pages/FeedRecords.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "synchronizer/shared/FeedNames.h"

const CAgg& FeedRecord(const CEStr& url, int32_t item) {
  // Static, so that the reference to an empty record outlives the call.
  static const CAgg none;
  const CResource* feed = url.isEmpty() ? nullptr : CResourceManager::sm_instance->findInDependencyCache(url);
  if (!feed || !feed->isLoaded()) return none;
  return item == -1 ? feed->getContents() : feed->getContents()[Items_K][item];
}

int32_t CountFeedItems(const CEStr& url) {
  const CAgg::Vector* items = FeedRecord(url)[Items_K].getIf<CAgg::kVector>();
  return items ? int32_t(items->size()) : 0;
}

bool IsFeedUnusable(const CEStr& url) {
  const CResource* feed = url.isEmpty() ? nullptr : CResourceManager::sm_instance->findInDependencyCache(url);
  // A feed that the cache does not know gives false. Callers may therefore take true as a promise
  // that the cache has an entry.
  return feed && (feed->getType() == CResource::kNone || feed->getType() == CResource::kXML);
}

const CAgg& InboxElement(const CAgg& record, const char* name) { return InboxChild(record[Extension_K], name); }

const CAgg& InboxChild(const CAgg& element, const char* name) { return element[qualifiedName(kInboxNamespace, name)]; }
