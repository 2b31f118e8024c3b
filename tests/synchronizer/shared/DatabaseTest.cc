#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "synchronizer/shared/db/Database.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

void subscribe() {
  Database::GetConnection().ExecuteUpdate("insert into resources(url, ttl, synchpriority) values('u', 1, 0)");
}
bool hasSubscription() { return Database::GetConnection().ExecuteQuery("select 1 from resources").Next(); }

TEST(DatabaseTest, onlyWhatIsNoDatabaseOrOlderIsSetAside) {
  const auto change = [](const char* sql) { return [sql] { Database::GetConnection().ExecuteUpdate(sql); }; };
  const std::pair<std::function<void()>, bool> cases[] = {
      {change("update global_state set schema_version=1003"), true},
      {change("update global_state set schema_version=1001"), false},
      {change("drop table global_state"), false},
      {[] { std::ofstream(Database::GetSchemaName()) << std::string(9000, 'x'); }, false},
  };
  for (const auto& [happen, isKept] : cases) {
    const SynchronizerHome home;
    subscribe();
    happen();
    EXPECT_EQ(hasSubscription(), isKept);
    EXPECT_EQ(std::filesystem::exists(Database::GetSchemaName() + ".old"), !isKept);
  }
}

TEST(DatabaseTest, oneThatIsLockedIsGivenUpOnAndKept) {
  const SynchronizerHome home;
  subscribe();
  {
    Connection hog = Database::GetConnection();
    hog.ExecuteUpdate("pragma journal_mode=delete");
    hog.ExecuteUpdate("begin exclusive");
    EXPECT_THROW(Database::GetConnection(), SQLiteUtils::SQLiteException);
  }
  EXPECT_TRUE(hasSubscription());
}

TEST(DatabaseTest, thoseWhoComeTogetherMakeOneAndALockCountsOnlyWhenReleased) {
  const SynchronizerHome home;
  {
    std::vector<std::jthread> comers;
    for (int i = 0; i < 4; i++) comers.emplace_back([] { EXPECT_EQ(ResourceLock(1).path(), ""); });
  }
  EXPECT_FALSE(std::filesystem::exists(Database::GetSchemaName() + ".old"));
  subscribe();
  ResourceLock(1).setWritten(kCreate, 5, "");
  EXPECT_FALSE(Database::GetConnection().ExecuteQuery("select 1 from resources where state=?", kCreate).Next());
}

TEST(DatabaseTest, aBlobKeepsItsZerosAndARollbackBeginsAnew) {
  const SynchronizerHome home;
  const std::string path = Database::GetSchemaName(), blob("a\0b", 3);
  Connection connection = Connection::CreateSchema(path);
  connection.ExecuteUpdate("create table pairs(first, second)");
  PreparedStatement& insert = connection.PrepareStatement("insert into pairs values(?, ?)");
  insert.SetBytes(0, blob);
  insert.SetNull(1);
  EXPECT_FALSE(insert.ExecuteQuery().Next());

  connection.SetAutoCommit(false);
  for (int round = 0; round < 2; ++round) {
    connection.ExecuteUpdate("delete from pairs");
    connection.Rollback();
  }
  {
    ResultSet row = connection.ExecuteQuery("select first, second from pairs");
    ASSERT_TRUE(row.Next());
    EXPECT_EQ(row.GetBytes(0), blob);
    EXPECT_TRUE(row.IsNull(1));
  }
  EXPECT_TRUE(connection.Ping());
  connection.DropSchema(path);
  EXPECT_FALSE(connection.Ping());
  EXPECT_FALSE(std::filesystem::exists(path));
}

}  // namespace
