/*
 * Polls a lookup from the host's idle calls and passes its records on as CAgg maps. A CQuery is
 * registered under its own address from its construction, and its destructor takes that back. For
 * a query the news of a turn is folded into one added and one removed set; a resolve gets a call
 * for each record. A lookup that is over is released, and whenOver is called once.
 */
#include "plugin/net/discovery/CDiscover.h"

#include "host/api/HavrView.h"
#include "plugin/net/discovery/CDNS.h"
#include "plugin/net/discovery/CRendezvous.h"

namespace {

CAgg mapOf(const CLookUp::Record& record) {
  CAgg map;
  for (const auto& [key, value] : record) map[key] = value;
  return map;
}

// An instance added and then removed in one batch is in both sets, and so ends as gone.
void tellChanges(const CLookUp::Records& records, const CQuery::QueryCallback& callback) {
  CAgg added, removed;
  for (CLookUp::Record record : records) {
    const bool isAdded = record["operation"] == "add";
    record.erase("operation");
    const CEStr name = record["name"];
    (isAdded ? added : removed)[name] = mapOf(record);
    // Removals are told last: one that has come back would seem gone.
    if (isAdded && removed.has(name)) removed.remove(name);
  }
  // Receivers test for void, so a set that was emptied above must not reach them as an empty map.
  if (removed.isCollectionTypeEmpty()) removed = CAgg();
  callback(added, removed);
}

}  // namespace

CQuery::CQuery(std::unique_ptr<CLookUp> lookUp, QueryCallback callback)
    : lookUp_(std::move(lookUp)), queryCallback_(std::move(callback)) {
  HavrView::registerIdle(&ConsumerProc, this, kIdlePeriod);
}

CQuery::CQuery(std::unique_ptr<CLookUp> lookUp, ResolveCallback callback)
    : lookUp_(std::move(lookUp)), resolveCallback_(std::move(callback)) {
  HavrView::registerIdle(&ConsumerProc, this, kIdlePeriod);
}

CQuery::~CQuery() { HavrView::unregisterIdle(&ConsumerProc, this); }

void CQuery::ConsumerProc(void* query) { static_cast<CQuery*>(query)->consume(); }

// Callbacks are called as copies, since they may destroy the query.
void CQuery::consume() {
  const CLookUp::News news = lookUp_ ? lookUp_->takeNews() : CLookUp::News();
  // Expires with this object, so it shows after a callback whether members may still be touched.
  const std::weak_ptr<int> life = life_;
  if (queryCallback_) {
    tellChanges(news.records, QueryCallback(queryCallback_));
  } else {
    const ResolveCallback callback = resolveCallback_;
    for (const CLookUp::Record& record : news.records)
      if (CAgg result = mapOf(record); !life.expired()) callback(result);
  }
  if (life.expired() || !news.isOver) return;

  lookUp_.reset();
  // A query stays registered and goes on getting calls, now with void sets.
  if (resolveCallback_) HavrView::unregisterIdle(&ConsumerProc, this);
  if (const std::function<void()> tell = whenOver) tell();
}

std::unique_ptr<CDiscover> CreateDiscoveryClient(DSRequestScope scope) {
  if (scope == DSScopeMulticast) return std::make_unique<CRendezvous>();
  if (scope == DSScopeUnicast) return std::make_unique<CDNS>();
  return nullptr;
}
