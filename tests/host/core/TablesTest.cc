/*
 * Checks how a call through a host table finds its function, and how a table from a server is
 * requested. Each replacement of greet does its own part and calls replaced with its own address,
 * which leads to the function below it; the one added last runs first. The second test registers a
 * server and then asks for its table by name and version.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/Tables.h"

namespace {

HFT gSampleHFT = nullptr;
constexpr HostOperation<&gSampleHFT, 3, std::string(std::string)> greet{"greet"};
const auto kFirst = reinterpret_cast<HSExtension>(1);
const auto kSecond = reinterpret_cast<HSExtension>(2);

std::string polite(std::string name) {
  return "dear " + HavrSupport::replaced<greet>(gSampleHFT, &polite, kFirst)(name);
}
std::string loud(std::string name) { return HavrSupport::replaced<greet>(gSampleHFT, &loud, kSecond)(name) + "!"; }
std::string twice(std::string name) {
  return HavrSupport::replaced<greet>(gSampleHFT, &twice, kFirst)(name + " " + name);
}

TEST(ReplacedOperations, nestAndLeaveInAnyOrder) {
  gSampleHFT = &viewer::makeTable("Sample", 1);
  gSampleHFT->provide<greet, [](std::string name) { return name; }>();
  HavrSupport::replace<greet>(gSampleHFT, &polite, kFirst);
  HavrSupport::replace<greet>(gSampleHFT, &loud, kSecond);
  HavrSupport::replace<greet>(gSampleHFT, &twice, kFirst);
  // The call goes from twice to loud to polite to the provided function: "Ann" becomes "Ann Ann"
  // on the way in, then gets "dear " in front and "!" behind on the way out.
  EXPECT_EQ(greet("Ann"), "dear Ann Ann!");
  HavrSupport::withdraw<greet>(gSampleHFT, &loud);
  EXPECT_EQ(greet("Ann"), "dear Ann Ann");
  HavrSupport::replace<greet>(gSampleHFT, &loud, kSecond);
  // polite and twice both belong to kFirst and go together, which leaves loud directly above the
  // provided function.
  viewer::forgetReplacements(kFirst);
  EXPECT_EQ(greet("Ann"), "Ann!");
  HavrSupport::withdraw<greet>(gSampleHFT, &loud);
  EXPECT_EQ(greet("Ann"), "Ann");
}

HFT provideOffered(HSTableServer server, uint32_t version) {
  // Kept between calls, so that later requests get the same table. The version is checked first,
  // so another version gets null even when the table exists.
  static HFT table = nullptr;
  if (version != 0x00010000) return nullptr;
  if (!table) table = HavrSupport::newTable(server, 5);
  return table;
}

TEST(TablesOfPlugins, areAskedForLikeTheHostsOwn) {
  const HSAtom name = Core::atomFromText("OFFERED");
  EXPECT_EQ(Core::requestTable(name, 0x00010000), nullptr);
  HavrSupport::newTableServer("OFFERED", &provideOffered, nullptr, nullptr);
  const HFT table = Core::requestTable(name, 0x00010000);
  ASSERT_NE(table, nullptr);
  EXPECT_EQ(CoreTool::requestTable(name, 0x00010000), table);
  EXPECT_EQ(Core::requestTable(name, 0x00020000), nullptr);
  EXPECT_TRUE(HavrSupport::isTableValid(table));
  EXPECT_FALSE(HavrSupport::isTableValid(nullptr));
}

}  // namespace
