/*
 * Keeps what clients store for single pages of documents, in caches that give up the entry unused
 * for longest. Functions in the host's table create, fill, ask and destroy them, and one observer
 * clears the caches of what a change to a page or document makes stale. Entries are removed
 * through PDPageCacheRec::drop, which calls their destroy functions.
 */
#include "host/pdf/pages/PageCaches.h"

#include <algorithm>
#include <set>

#include "host/core/Errors.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

std::set<PDPageCache>& caches() {
  static auto& all = *new std::set<PDPageCache>;
  return all;
}

void dropEverywhere(Document& document, int32_t page) {
  // A destroy function may create or destroy caches, so the loop goes over a copy and asks whether
  // each cache still exists.
  const auto all = caches();  // what an entry does when it goes is its own business
  for (PDPageCache cache : all)
    if (caches().contains(cache)) cache->drop(document.handle(), page);
}

class Changes : public PageObserver, public DocumentObserver {
  void pageContentsChanged(Document& document, int32_t page) override { dropEverywhere(document, page); }
  // Pages may have other numbers now, so the document's entries all go.
  void pagesChanged(Document& document) override { dropEverywhere(document, -1); }
  void documentWillClose(Document& document) override { dropEverywhere(document, -1); }
};

}  // namespace

void providePageCaches() {
  static Changes changes;
  addPageObserver(changes);
  addDocumentObserver(changes);

  HostTable& model = *gPDModelHFT;
  model.provide<PDModel::newPageCache, [](int32_t capacity) {
    return *caches().insert(new PDPageCacheRec(size_t(std::max(capacity, 1)))).first;
  }>();
  model.provide<PDModel::destroyPageCache, [](PDPageCache cache) {
    // The cache leaves the set before its destructor calls destroy functions, so dropEverywhere
    // cannot reach it meanwhile. An unknown pointer is left alone.
    if (caches().erase(cache)) delete cache;
  }>();
  model
      .provide<PDModel::addPageCacheEntry, [](PDPageCache cache, PDDoc document, int32_t page,
                                              const PDPageCacheEntry* entry) { cache->add(document, page, *entry); }>();
  model.provide<PDModel::pageCacheEntry,
                [](PDPageCache cache, PDDoc document, int32_t page) { return cache->find(document, page); }>();
}

}  // namespace viewer

PDPageCacheRec::~PDPageCacheRec() {
  while (!entries.empty()) drop(entries.front().document, -1);
}

void PDPageCacheRec::add(PDDoc document, int32_t page, const PDPageCacheEntry& entry) {
  drop(document, page);
  entries.push_front({document, page, entry});
  if (entries.size() > capacity) drop(entries.back().document, entries.back().page);
}

void* PDPageCacheRec::find(PDDoc document, int32_t page) {
  const auto found = std::ranges::find_if(
      entries, [&](const Entry& entry) { return entry.document == document && entry.page == page; });
  if (found == entries.end()) return nullptr;
  // Keeps the list in order from the last used to the longest unused, which add() drops from the
  // back.
  entries.splice(entries.begin(), entries, found);
  return found->entry.clientData;
}

void PDPageCacheRec::drop(PDDoc document, int32_t page) {
  // Entries leave the list before their destroy functions run, so one that calls back into the
  // cache neither meets them nor disturbs the loop.
  std::list<Entry> dropped;
  for (auto entry = entries.begin(); entry != entries.end();) {
    // Taken first, since a moved entry leads on into dropped.
    const auto next = std::next(entry);
    if (entry->document == document && (page < 0 || entry->page == page)) dropped.splice(dropped.end(), entries, entry);
    entry = next;
  }
  for (const Entry& entry : dropped)
    if (entry.entry.destroy) viewer::shielded([&] { entry.entry.destroy(entry.entry.clientData); });
}
