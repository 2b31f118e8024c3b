// The little of SQLite that plug-in and program need. Every failure throws SQLiteException.
//
//   for (ResultSet row = connection.ExecuteQuery("select url from resources where state=?", kRequest); row.Next();)
//     use(row.GetString(0));
//
// One thread uses a connection at a time. Parameters and columns count from 0.
#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "synchronizer/shared/PRException.h"

struct sqlite3;
struct sqlite3_stmt;

namespace SQLiteUtils {

class SQLiteException : public PRException {
 public:
  SQLiteException(const std::string& message, int code) : PRException(message), code(code) {}
  bool isBusy() const;     // another connection holds the lock
  bool isDamaged() const;  // the file is no database, or no longer one

  int code;
};

}  // namespace SQLiteUtils

class NoSuchDatabaseException : public PRException {
 public:
  using PRException::PRException;
};

// The rows of one run of a statement, which it must not outlive.
class ResultSet {
 public:
  explicit ResultSet(sqlite3_stmt* statement) : statement_(statement) {}
  ResultSet(const ResultSet&) = delete;
  ResultSet& operator=(const ResultSet&) = delete;
  ~ResultSet();

  bool Next();
  bool IsNull(int column) const;
  // These throw for a null.
  int32_t GetInt(int column) const { return int32_t(GetLong(column)); }
  int64_t GetLong(int column) const;
  std::string GetString(int column) const;
  std::string GetBytes(int column) const;

 private:
  void CheckNull(int column) const;

  sqlite3_stmt* const statement_;
};

class PreparedStatement {
 public:
  PreparedStatement(sqlite3* database, std::string_view sql);

  void SetLong(int index, int64_t value);
  void SetString(int index, std::string_view value);
  void SetBytes(int index, std::string_view value);  // a blob
  void SetNull(int index);
  ResultSet ExecuteQuery() { return ResultSet(statement_.get()); }

  void set(int index, int64_t value) { SetLong(index, value); }
  void set(int index, std::string_view value) { SetString(index, value); }
  void set(int index, std::nullptr_t) { SetNull(index); }

 private:
  struct Finalize {
    void operator()(sqlite3_stmt* statement) const;
  };
  std::unique_ptr<sqlite3_stmt, Finalize> statement_;
};

class Connection {
 public:
  static Connection Connect(const std::string& path);       // NoSuchDatabaseException when there is no file
  static Connection CreateSchema(const std::string& path);  // makes file and folders that are missing

  void Close();                              // before its end; nothing but Ping may be called then
  void DropSchema(const std::string& path);  // closes it and deletes the file
  bool Ping();                               // false when it is closed

  // How long to sleep for another connection's lock before giving up: five seconds at first.
  void SetBusyTimeout(std::chrono::milliseconds timeout);

  // Off begins a transaction, which takes the write lock at once. On discards the one that is open.
  void SetAutoCommit(bool on);
  void Commit();
  void Rollback();  // and begins anew

  // A statement is prepared once for each text and kept, so it has one result set at a time.
  PreparedStatement& PrepareStatement(std::string_view sql);

  template <class... Values>
  ResultSet ExecuteQuery(std::string_view sql, const Values&... values) {
    PreparedStatement& statement = PrepareStatement(sql);
    int index = 0;
    (statement.set(index++, values), ...);
    return statement.ExecuteQuery();
  }
  // Both answer how many rows were changed.
  template <class... Values>
  int ExecuteUpdate(std::string_view sql, const Values&... values) {
    for (ResultSet rows = ExecuteQuery(sql, values...); rows.Next();) continue;
    return changes();
  }
  int ExecuteUpdates(std::span<const char* const> sqls);
  int64_t LastInsertId() const;

 private:
  Connection(const std::string& path, int flags);
  int changes() const;
  bool isInTransaction() const;

  struct Disconnect {
    void operator()(sqlite3* database) const;
  };
  std::unique_ptr<sqlite3, Disconnect> database_;
  std::map<std::string, PreparedStatement, std::less<>> statements_;
};

// Holds the write lock; what was not committed is discarded at its end.
class Transaction {
 public:
  explicit Transaction(Connection& connection) : connection_(connection) { connection.SetAutoCommit(false); }
  Transaction(const Transaction&) = delete;
  Transaction& operator=(const Transaction&) = delete;
  ~Transaction();

  void commit() { connection_.Commit(); }

 private:
  Connection& connection_;
};
