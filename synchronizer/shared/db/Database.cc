/*
 * Opens the user's SQLite database, or makes a new one when there is none, when it is damaged or
 * when its schema is too old. GetConnection tries openCurrent and falls back on CreateTables,
 * which moves the old file away and builds the schema in one transaction; Rebuild goes straight to
 * CreateTables. Both hold a lock on the "metadata/" folder from before the check until the
 * connection is ready, so that two processes cannot rename and create at once. The lock ends on
 * return, while the connection passes to the caller.
 */
#include "synchronizer/shared/db/Database.h"

#include <cerrno>
#include <cstdio>
#include <optional>

#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/files/PRUtils.h"

namespace Database {
namespace {

// CreateTables runs these in order, so a table has to come before its indexes and rows. The
// inserted 1002 must not fall below the minimum in VerifySchema: otherwise the next GetConnection
// would set aside the database that was just made.
constexpr const char* CREATE_SCHEMA_QUERIES[] = {
    "create table global_state(gid integer not null primary key, notification_state text not null default '3600', "
    "notification_enabled integer not null default 1, schema_version integer not null)",
    "insert into global_state(gid, schema_version ) values(1,1002)",
    "create table resources(rid integer not null primary key autoincrement, url text(512) not null unique, state "
    "integer not null default 0, lastsynchronized integer default 0, ttl integer not null, ttloverride integer default "
    "null, skiphours integer default 0, skipdays integer default 0, synchpriority integer not null, synchretries "
    "integer default 0, flags integer default 0, contentsize integer default 0, cursyncetag text(128), "
    "cursynclastmodified text(128) default NULL, cursynccontentsize integer default -1, cursynctotalsynced integer "
    "default -1, responsecode integer default 0, lock integer default 0 )",
    "create index resources_synchpriority on resources(synchpriority)",
    "create index resources_state on resources(state)",
    "create index resources_responsecode on resources(responsecode)",
    "create index resources_url on resources(url)",
    "create table response_headers(id integer not null primary key autoincrement, rid integer not null, name text(64), "
    "value text(128) )",
    "create index response_headers_rid on response_headers(rid)",
    "create table resources_items(id integer not null primary key autoincrement, rid integer not null, hash text(128), "
    "guid text(512), last_modified text(64), ordinal integer not null, read integer default(0) )",
    "create index resources_items_rid on resources_items(rid)",
    "create table dependencies(id integer not null primary key autoincrement, rid integer not null, did integer not "
    "null )",
    "create index rid on dependencies(rid)",
    "create unique index rid_did on dependencies(rid,did)",
    "create table RESOURCE_STATES(id INT NOT NULL, name VARCHAR(16), PRIMARY KEY(id) )",
    "insert into RESOURCE_STATES (id,name) values (0,'SUSPEND') ",
    "insert into RESOURCE_STATES (id,name) values (1,'CREATE') ",
    "insert into RESOURCE_STATES (id,name) values (2,'REQUEST') ",
    "insert into RESOURCE_STATES (id,name) values (3,'UPDATE') ",
    "insert into RESOURCE_STATES (id,name) values (4,'DELETE') ",
};

bool hasRow(Connection& connection, std::string_view query) { return connection.ExecuteQuery(query).Next(); }

// The column is looked up first because the second query names it, and SQLite refuses a query on a
// column that does not exist. A stored version of 1003 passes and 1001 does not; a missing row
// counts as an old schema.
bool VerifySchema(Connection& connection) {
  return hasRow(connection, "select 1 from pragma_table_info('global_state') where name='schema_version'") &&
         hasRow(connection, "select 1 from global_state where gid=1 and schema_version >= 1002");
}

// Answers none when there is no database of ours. One that is busy, full or unreadable may be ours, so that throws.
std::optional<Connection> openCurrent(const std::string& path) {
  try {
    // The connection lives inside the try block, so one that fails the check is destroyed before
    // CreateTables renames its file.
    Connection connection = Connection::Connect(path);
    if (VerifySchema(connection)) return connection;
  } catch (const NoSuchDatabaseException&) {
  } catch (const SQLiteUtils::SQLiteException& failure) {
    if (!failure.isDamaged()) throw;
  }
  return std::nullopt;
}

// Keeps a damaged database under another name, with its journals: one that stayed behind would be played into the new
// file.
void setAside(const std::string& path) {
  if (access(path.c_str(), F_OK) != 0) return;
  // The suffix goes after ".old" because SQLite finds a journal by the database's name plus the
  // suffix: "Synchronizer80-wal" becomes "Synchronizer80.old-wal", which still belongs to
  // "Synchronizer80.old".
  for (const std::string suffix : {"-journal", "-wal", "-shm", ""}) {
    const std::string old = path + ".old" + suffix;
    // Removes the copy of an earlier time even if nothing follows it under this suffix. A stale
    // ".old-wal" would otherwise lie beside a newer ".old" that it does not belong to.
    unlink(old.c_str());
    // ENOENT is normal, since a database seldom has every kind of journal. Other errors throw
    // before a new file is made.
    if (std::rename((path + suffix).c_str(), old.c_str()) != 0 && errno != ENOENT)
      throw PRException("cannot rename " + path + suffix);
  }
}

Connection CreateTables(const std::string& path) {
  setAside(path);
  Connection connection = Connection::CreateSchema(path);
  // Has to precede the transaction: SQLite does not switch to or from WAL inside one.
  connection.ExecuteUpdate("pragma journal_mode=wal");  // a change is one write, and readers wait for nobody
  // From here to Commit the tables and their first rows are one transaction, so nobody finds a
  // global_state without its version row.
  connection.SetAutoCommit(false);
  connection.ExecuteUpdates(CREATE_SCHEMA_QUERIES);
  connection.Commit();
  return connection;
}

// Keeps others from judging a database that is half made.
FileDescriptor lockFolder() {
  // The trailing separator matters, as InsurePath makes folders only up to the last one. The
  // descriptor that is returned carries the lock, so callers keep it in a variable for as long as
  // they need it.
  const std::string folder = ApplicationPaths::InsureUserDir() + "metadata/";
  PRUtils::InsurePath(folder);
  return FileDescriptor::lockFolder(folder);
}

}  // namespace

std::string GetSchemaName() { return ApplicationPaths::CreateUserDirPath() + "metadata/Synchronizer80"; }

Connection GetConnection() {
  const FileDescriptor lock = lockFolder();
  if (auto connection = openCurrent(GetSchemaName())) return std::move(*connection);
  return CreateTables(GetSchemaName());
}

Connection Rebuild() {
  const FileDescriptor lock = lockFolder();
  // Makes no check first, because a database can pass VerifySchema, which reads only global_state,
  // while its other tables are unreadable.
  return CreateTables(GetSchemaName());
}

}  // namespace Database
