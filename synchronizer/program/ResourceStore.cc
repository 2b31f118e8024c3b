/*
 * Keeps resources, the links between them and their feed items in one SQLite database, and follows
 * links up or down with recursive queries, whose `union` drops what was met before and so ends
 * even in a circle. The temporary table `url_keys` finds a resource by a key of its address; it is
 * filled at the start, and `add` and `deleteUnreached` change it along with `resources`. Apart
 * from the start, changes here open no transaction of their own, so a caller that makes several
 * needs one around them.
 */
#include "synchronizer/program/ResourceStore.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <set>

#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/db/Database.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

using SQLiteUtils::SQLiteException;

namespace {

int64_t highestContentFile() {
  int64_t highest = 0;
  std::error_code missing;
  for (const auto& file : std::filesystem::directory_iterator(ResourceLock::contentFolder(), missing)) {
    const std::string name = file.path().filename();
    // Takes the number after the first dash, so x-41 gives 41; without a dash, `npos + 1` is 0 and
    // the name is read from its start. Numbers in the upper half of the 32-bit range are passed
    // over, so that one stray file cannot use up the ids.
    if (const int64_t id = std::atoll(&name[name.find('-') + 1]); id < INT32_MAX / 2) highest = std::max(highest, id);
  }
  return highest;
}

}  // namespace

template <class... Values>
std::vector<ResourceID> ResourceStore::ids(std::string_view query, const Values&... values) {
  std::vector<ResourceID> found;
  for (ResultSet row = database_.ExecuteQuery(query, values...); row.Next();) found.push_back(row.GetInt(0));
  return found;
}

template <class... Values>
int64_t ResourceStore::number(std::string_view query, const Values&... values) {
  ResultSet row = database_.ExecuteQuery(query, values...);
  return row.Next() ? row.GetLong(0) : 0;
}

// The database is made anew only when its resources cannot be read. Other damage fails only what meets it.
ResourceStore::ResourceStore() : database_(Database::GetConnection()) {
  if (!canReadResources()) {
    database_.Close();
    database_ = Database::Rebuild();
  }
  prepare();
  removeLogins();
  // From here on a locked database fails at once instead of being waited for, which would hold up
  // the whole loop.
  database_.SetBusyTimeout({});
}

bool ResourceStore::canReadResources() {
  try {
    return number("select count(*) from pragma_quick_check('resources') where quick_check!='ok'") == 0;
  } catch (const SQLiteException& failure) {
    // A busy database, for one, is no reason to make it anew, so other failures go on to the
    // caller.
    if (!failure.isDamaged()) throw;
    return false;
  }
}

void ResourceStore::prepare() {
  constexpr const char* kInMemory[] = {"pragma temp_store=memory",
                                       "create temp table url_keys(rid integer primary key, key text unique)"};
  database_.ExecuteUpdates(kInMemory);
  // When two addresses share a key, the row read first holds it, and `idOf` does not find the
  // other.
  for (ResultSet row = database_.ExecuteQuery("select rid, url from resources"); row.Next();)
    database_.ExecuteUpdate("insert or ignore into url_keys values(?, ?)", row.GetInt(0),
                            ResourceUrl::keyOf(row.GetString(1)));

  database_.ExecuteUpdate("create table if not exists own_feeds(key text primary key)");
  // The index serves as the mark of a prepared database. It is made in one transaction with the
  // rest, so a start cut short is prepared again.
  if (number("select count(*) from sqlite_master where name='dependencies_did'") > 0) return;
  // A new database. Its ids begin above those of an earlier one, whose files may still be there.
  Transaction transaction = begin();
  database_.ExecuteUpdate("create index dependencies_did on dependencies(did)");
  database_.ExecuteUpdate("create index resources_items_hash on resources_items(rid, hash)");
  // SQLite continues from the number stored here: with 41 as the highest file, the first new
  // resource gets 42 and no old file passes for its contents.
  database_.ExecuteUpdate(
      "insert into sqlite_sequence select 'resources', ? "
      "where not exists (select 1 from sqlite_sequence where name='resources')",
      highestContentFile());
  transaction.commit();
}

void ResourceStore::removeLogins() {
  // The pattern only narrows the search: it asks for two colons before an @, as in an address with
  // name and password, but a path can have them too. `login` decides.
  for (ResultSet row = database_.ExecuteQuery("select url from resources where url like '%:%:%@%'"); row.Next();)
    if (!isLocalURL(row.GetString(0)) && !ResourceUrl(row.GetString(0)).login().empty())
      addressesWithLogin_.push_back(row.GetString(0));
  if (addressesWithLogin_.empty()) return;
  Transaction transaction = begin();
  for (const std::string& url : addressesWithLogin_)
    database_.ExecuteUpdate("update or ignore resources set url=? where url=?", ResourceUrl(url).withoutLogin().text(),
                            url);
  transaction.commit();
}

// --- Resources -------------------------------------------------------------------------------------

std::optional<Resource> ResourceStore::find(ResourceID id) {
  ResultSet row = database_.ExecuteQuery(
      "select url, state, flags, responsecode, contentsize, lock, lastsynchronized, ttl, skiphours, skipdays, "
      "ifnull(cursyncetag, ''), ifnull(cursynclastmodified, '') from resources where rid=?",
      id);
  if (!row.Next()) return std::nullopt;
  // A stored interval below one minute becomes one minute, and validators never recorded become
  // empty texts.
  return Resource{.id = id,
                  .url = row.GetString(0),
                  .state = ResourceState(row.GetInt(1)),
                  .flags = row.GetInt(2),
                  .status = row.GetInt(3),
                  .contentSize = row.GetLong(4),
                  .writeCount = row.GetLong(5),
                  .lastTry = Timetable::Time(std::chrono::seconds(uint32_t(row.GetLong(6)))),
                  .timetable = {std::max(1, row.GetInt(7)), uint32_t(row.GetInt(8)), uint32_t(row.GetInt(9))},
                  .validators = {row.GetString(10), row.GetString(11)}};
}

std::optional<ResourceID> ResourceStore::idOf(const std::string& url) {
  const std::vector<ResourceID> found = ids("select rid from url_keys where key=?", ResourceUrl::keyOf(url));
  return found.empty() ? std::nullopt : std::optional(found.front());
}

std::vector<ResourceID> ResourceStore::allIDs() { return ids("select rid from resources order by rid"); }

std::vector<ResourceID> ResourceStore::waitingUploads() {
  return ids("select rid from resources where state in (?, ?, ?) order by rid", kCreate, kUpdate, kDelete);
}

ResourceID ResourceStore::add(const std::string& url, ResourceState state, int32_t flags) {
  database_.ExecuteUpdate("insert into resources(url, state, flags, ttl, synchpriority) values(?, ?, ?, ?, 0)", url,
                          state, flags, Timetable::kUsualMinutes);
  const auto id = ResourceID(database_.LastInsertId());
  // The key must be new, or the table's unique constraint refuses it; `Ledger::relink` asks `idOf`
  // first.
  database_.ExecuteUpdate("insert into url_keys values(?, ?)", id, ResourceUrl::keyOf(url));
  return id;
}

void ResourceStore::setState(ResourceID id, ResourceState state) {
  // `lock` is the write count by which the ledger knows an overtaken transfer. A change from
  // request to update takes it from 5 to 6; leaving an upload state keeps it, and setting the
  // present state again changes nothing.
  database_.ExecuteUpdate("update resources set state=?1, lock=lock+?2 where rid=?3 and state!=?1", state,
                          int64_t(isUploadState(state)), id);
}

void ResourceStore::setFlags(ResourceID id, int32_t flags) {
  database_.ExecuteUpdate("update resources set flags=?1 where rid=?2 and flags!=?1", flags, id);
}

void ResourceStore::recordTry(ResourceID id, int32_t status) {
  database_.ExecuteUpdate("update resources set responsecode=?, lastsynchronized=unixepoch() where rid=?", status, id);
}

void ResourceStore::recordContents(ResourceID id, int64_t size, const Validators& validators) {
  database_.ExecuteUpdate("update resources set contentsize=?, cursyncetag=?, cursynclastmodified=? where rid=?", size,
                          validators.etag, validators.lastModified, id);
}

std::vector<ResourceID> ResourceStore::deleteUnreached() {
  // Walks down from the roots, so lists that only name each other go as well, though each still
  // has a parent. What waits for upload is spared.
  const std::vector<ResourceID> unreached =
      ids("with recursive reached(rid) as (select rid from resources where flags & ? "
          "  union select did from dependencies join reached using(rid)) "
          "select rid from resources where rid not in reached and state not in (?, ?, ?)",
          ResourceFlags::kRoot, kCreate, kUpdate, kDelete);
  for (const ResourceID id : unreached)
    for (const char* statement :
         {"delete from resources where rid=?1", "delete from url_keys where rid=?1",
          "delete from resources_items where rid=?1", "delete from dependencies where rid=?1 or did=?1"})
      database_.ExecuteUpdate(statement, id);
  // The rows are gone, but the files are the caller's to remove.
  return unreached;
}

// --- Links -----------------------------------------------------------------------------------------

std::vector<ResourceID> ResourceStore::dependencies(ResourceID id) {
  return ids("select did from dependencies where rid=? order by did", id);
}

std::vector<ResourceID> ResourceStore::parents(ResourceID id) {
  return ids("select rid from dependencies where did=?", id);
}

bool ResourceStore::isOfReview(ResourceID id) {
  const std::optional<ResourceID> reviews = idOf(kCollaborationRootURN);
  return reviews && number(
                        "with recursive above(did) as (select ? union select rid from dependencies join above "
                        "using(did)) select count(*) from above where did=?",
                        id, *reviews) > 0;
}

bool ResourceStore::isOwnFeed(ResourceID id) {
  return number("select count(*) from own_feeds join url_keys using(key) where rid=?", id) > 0;
}

void ResourceStore::noteOwnFeed(const std::string& url) {
  // The key is kept, not an id, so the note can come before the resource and outlives it.
  database_.ExecuteUpdate("insert or ignore into own_feeds values(?)", ResourceUrl::keyOf(url));
}

void ResourceStore::setInterval(ResourceID id, int32_t minutes) {
  database_.ExecuteUpdate("update resources set ttloverride=? where rid=?", minutes, id);
}

int32_t ResourceStore::intervalOf(ResourceID id) {
  // The shortest interval set on the resource or on anything above it holds: 60 on one list and 30
  // on another give 30. Those without one are ignored, and without any the answer is 0.
  return int32_t(
      number("with recursive above(rid) as (select ? union select dependencies.rid from dependencies join above on "
             "did=above.rid) select ifnull(min(ttloverride), 0) from above join resources using(rid)",
             id));
}

int64_t ResourceStore::countLinksBelow(ResourceID id, bool suspended) {
  // Counts links, not resources: a child in two lists counts twice. The last comparison picks
  // either the links to suspended children or those to all others.
  return number(
      "with recursive below(rid) as (select ? union select did from dependencies join below using(rid)) "
      "select count(*) from below join dependencies using(rid) join resources on resources.rid=did "
      "where (state=?)=?",
      id, kSuspend, int64_t(suspended));
}

bool ResourceStore::link(ResourceID parent, ResourceID child) {
  // Answers true only for a new link, by which `Ledger::adopt` knows what to fetch.
  return number("select count(*) from dependencies where rid=? and did=?", parent, child) == 0 &&
         database_.ExecuteUpdate("insert into dependencies(rid, did) values(?, ?)", parent, child);
}

bool ResourceStore::unlink(ResourceID parent, ResourceID child) {
  return database_.ExecuteUpdate("delete from dependencies where rid=? and did=?", parent, child);
}

// --- Items -----------------------------------------------------------------------------------------

void ResourceStore::recordFeed(ResourceID id, const FeedSummary& feed) {
  // The read marks are gathered before the rows go. If a and b were read and the feed now has b
  // and c, then b stays read, c is unread and the mark of a is lost.
  const std::vector<FeedItem> marked = readItems(id);
  const std::set<FeedItem> read(marked.begin(), marked.end());
  database_.ExecuteUpdate("delete from resources_items where rid=?", id);
  int64_t ordinal = 0;
  for (const FeedItem& item : feed.items)
    database_.ExecuteUpdate("insert into resources_items(rid, guid, hash, ordinal, read) values(?, ?, ?, ?, ?)", id,
                            item.guid, item.hash, ordinal++, int64_t(read.contains(item)));
  database_.ExecuteUpdate("update resources set ttl=?, skiphours=?, skipdays=? where rid=?", feed.timetable.minutes,
                          feed.timetable.skipHours, feed.timetable.skipDays, id);
}

void ResourceStore::markItem(ResourceID id, const FeedItem& item, bool read) {
  // Without a hash the guid alone decides. With one, the hash must match, and the guid too unless
  // the caller's is empty, which then covers every item with that hash. A row added below gets
  // ordinal -1, apart from the feed's items, which count from 0.
  const int found =
      item.hash.empty()
          ? database_.ExecuteUpdate("update resources_items set read=? where rid=? and guid=?", int64_t(read), id,
                                    item.guid)
          : database_.ExecuteUpdate("update resources_items set read=? where rid=? and hash=? and ?4 in (guid, '')",
                                    int64_t(read), id, item.hash, item.guid);
  // The items of a local resource may be known to the viewer alone.
  if (const std::optional<Resource> resource = find(id); !found && read && resource && resource->isLocal())
    database_.ExecuteUpdate("insert into resources_items(rid, guid, hash, ordinal, read) values(?, ?, ?, -1, 1)", id,
                            item.guid, item.hash);
}

void ResourceStore::markAll(ResourceID id, bool read) {
  database_.ExecuteUpdate("update resources_items set read=?1 where rid=?2 and read!=?1", int64_t(read), id);
}

std::vector<FeedItem> ResourceStore::readItems(ResourceID id) {
  std::vector<FeedItem> items;
  // An item with neither guid nor hash cannot be recognised again, so its mark is not carried
  // over.
  for (ResultSet row = database_.ExecuteQuery(
           "select guid, hash from resources_items where rid=? and read and (guid!='' or hash!='')", id);
       row.Next();)
    items.push_back({row.GetString(0), row.GetString(1)});
  return items;
}

int64_t ResourceStore::countUnread(ResourceID id) {
  return number("select count(*) from resources_items where rid=? and not read", id);
}

int64_t ResourceStore::alertWindow() { return number("select notification_state from global_state where gid=1"); }

void ResourceStore::setAlertWindow(int64_t seconds) {
  // Without that row nothing is stored, and `alertWindow` answers 0.
  database_.ExecuteUpdate("update global_state set notification_state=? where gid=1", seconds);
}
