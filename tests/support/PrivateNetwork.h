// For tests that need port 53 or multicast: the test runs once more, in the network of private-network.sh.
//
//   TEST_F(DiscoveryTest, findsThePrinter) {
//     if (!isInPrivateNetwork()) return runInPrivateNetwork();
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>

#include "samples/Places.h"

inline bool isInPrivateNetwork() { return std::getenv("MARQEL_PRIVATE_NETWORK"); }

inline void runInPrivateNetwork() {
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  const std::string command = "'" MARQEL_SOURCE "/tests/fixtures/services/private-network.sh' '" +
                              std::filesystem::read_symlink("/proc/self/exe").string() +
                              "' --gtest_brief=1 --gtest_filter=" + test.test_suite_name() + "." + test.name();
  const int status = std::system(command.c_str());
  if (WIFEXITED(status) && WEXITSTATUS(status) == 77) GTEST_SKIP() << "this system refuses network namespaces";
  EXPECT_EQ(status, 0) << "in the private network";
}
