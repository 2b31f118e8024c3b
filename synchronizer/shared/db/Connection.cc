#include "synchronizer/shared/db/Connection.h"

#include <sqlite3.h>
#include <unistd.h>

#include "synchronizer/shared/files/PRUtils.h"

using SQLiteUtils::SQLiteException;

namespace {

[[noreturn]] void fail(sqlite3* database, const std::string& text) {
  throw SQLiteException(text + ": SQLite Error='" + sqlite3_errmsg(database) + "'", sqlite3_errcode(database));
}

}  // namespace

bool SQLiteException::isBusy() const { return code == SQLITE_BUSY; }
bool SQLiteException::isDamaged() const { return code == SQLITE_NOTADB || code == SQLITE_CORRUPT; }

// --- ResultSet -------------------------------------------------------------------------------------

ResultSet::~ResultSet() { sqlite3_reset(statement_); }

bool ResultSet::Next() {
  const int result = sqlite3_step(statement_);
  if (result != SQLITE_ROW && result != SQLITE_DONE)
    fail(sqlite3_db_handle(statement_), "Error stepping prepared statement");
  return result == SQLITE_ROW;
}

bool ResultSet::IsNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }

int64_t ResultSet::GetLong(int column) const {
  CheckNull(column);
  return sqlite3_column_int64(statement_, column);
}

std::string ResultSet::GetString(int column) const {
  CheckNull(column);
  const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
  return text ? std::string(text, std::size_t(sqlite3_column_bytes(statement_, column))) : "";
}

std::string ResultSet::GetBytes(int column) const {
  CheckNull(column);
  const auto* const bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
  return bytes ? std::string(bytes, std::size_t(sqlite3_column_bytes(statement_, column))) : "";
}

void ResultSet::CheckNull(int column) const {
  if (IsNull(column)) throw SQLiteException("attempt to fetch null column", SQLITE_ERROR);
}

// --- PreparedStatement -----------------------------------------------------------------------------

PreparedStatement::PreparedStatement(sqlite3* database, std::string_view sql) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, sql.data(), int(sql.size()), &statement, nullptr) != SQLITE_OK)
    fail(database, "Error parsing stmt '" + std::string(sql) + "'");
  statement_.reset(statement);
}

void PreparedStatement::SetLong(int index, int64_t value) {
  if (sqlite3_bind_int64(statement_.get(), index + 1, value) != SQLITE_OK)
    fail(sqlite3_db_handle(statement_.get()), "Error binding parameter");
}

void PreparedStatement::SetString(int index, std::string_view value) {
  const char* const text = value.empty() ? "" : value.data();  // no pointer would be a null
  if (sqlite3_bind_text64(statement_.get(), index + 1, text, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8) != SQLITE_OK)
    fail(sqlite3_db_handle(statement_.get()), "Error binding parameter");
}

void PreparedStatement::SetBytes(int index, std::string_view value) {
  const char* const bytes = value.empty() ? "" : value.data();
  if (sqlite3_bind_blob64(statement_.get(), index + 1, bytes, value.size(), SQLITE_TRANSIENT) != SQLITE_OK)
    fail(sqlite3_db_handle(statement_.get()), "Error binding parameter");
}

void PreparedStatement::SetNull(int index) {
  if (sqlite3_bind_null(statement_.get(), index + 1) != SQLITE_OK)
    fail(sqlite3_db_handle(statement_.get()), "Error binding parameter");
}

void PreparedStatement::Finalize::operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }

// --- Connection ------------------------------------------------------------------------------------

Connection Connection::Connect(const std::string& path) {
  if (access(path.c_str(), F_OK) != 0) throw NoSuchDatabaseException("no such database " + path);
  return Connection(path, SQLITE_OPEN_READWRITE);
}

Connection Connection::CreateSchema(const std::string& path) {
  PRUtils::InsurePath(path);
  return Connection(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
}

Connection::Connection(const std::string& path, int flags) {
  sqlite3* database = nullptr;
  const int result = sqlite3_open_v2(path.c_str(), &database, flags | SQLITE_OPEN_NOMUTEX, nullptr);
  database_.reset(database);
  if (result != SQLITE_OK) fail(database, "error opening database " + path);
  SetBusyTimeout(std::chrono::seconds(5));
}

void Connection::Close() {
  statements_.clear();
  database_.reset();
}

void Connection::DropSchema(const std::string& path) {
  Close();
  unlink(path.c_str());
}

bool Connection::Ping() { return database_ && ExecuteQuery("select 1").Next(); }

void Connection::SetBusyTimeout(std::chrono::milliseconds timeout) {
  sqlite3_busy_timeout(database_.get(), int(timeout.count()));
}

void Connection::SetAutoCommit(bool on) {
  if (on == isInTransaction()) ExecuteUpdate(on ? "ROLLBACK" : "BEGIN IMMEDIATE");
}

void Connection::Commit() {
  if (isInTransaction()) ExecuteUpdate("COMMIT");
}

void Connection::Rollback() {
  if (!isInTransaction()) return;
  SetAutoCommit(true);
  SetAutoCommit(false);
}

PreparedStatement& Connection::PrepareStatement(std::string_view sql) {
  auto found = statements_.find(sql);
  if (found == statements_.end()) found = statements_.try_emplace(std::string(sql), database_.get(), sql).first;
  return found->second;
}

int Connection::ExecuteUpdates(std::span<const char* const> sqls) {
  const int before = sqlite3_total_changes(database_.get());
  for (const char* sql : sqls)
    if (sqlite3_exec(database_.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK)
      fail(database_.get(), "Error executing sqlite statement '" + std::string(sql) + "'");
  return sqlite3_total_changes(database_.get()) - before;
}

int64_t Connection::LastInsertId() const { return sqlite3_last_insert_rowid(database_.get()); }
int Connection::changes() const { return sqlite3_changes(database_.get()); }
bool Connection::isInTransaction() const { return !sqlite3_get_autocommit(database_.get()); }
void Connection::Disconnect::operator()(sqlite3* database) const { sqlite3_close_v2(database); }

Transaction::~Transaction() {
  try {
    connection_.SetAutoCommit(true);
  } catch (const SQLiteException&) {  // SQLite ends the transaction itself when it cannot go back
  }
}
