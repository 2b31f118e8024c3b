// The resources of the plug-in as the host reads them, through the module's handle.
#include <set>

#include "host/api/ModuleResources.h"
#include "host/api/libFendrix.h"
#include "plugin/core/PluginIdentity.h"
#include "tests/support/WithPlugin.h"

extern "C" EnumResourcesInType _enumResourcesInType;

namespace {

std::string_view bytesOf(HSResource resource) {
  return {static_cast<const char*>(libFendrix::loadResource(gHandle, resource)),
          libFendrix::resourceSize(gHandle, resource)};
}

}  // namespace

TEST_F(WithPlugin, findsResourcesByIdAndKind) {
  const uint32_t picture = resourceIdOfName("A_TypeWriter_Lg_N.png");
  const struct {
    uint32_t id;
    const char* kind;
    const char* opening;  // null: not found
  } cases[] = {
      {10000, "ZDCT", "ZString Binary Format"},
      {10000, nullptr, "ZString Binary Format"},  // the dictionary comes before all else of that number
      {picture, "PNGI", "\x89PNG"},
      {picture, "pngi", "\x89PNG"},
      {picture, "BNDL", nullptr},
      {1, nullptr, nullptr},
  };
  for (const auto& [id, kind, opening] : cases) {
    HSResource resource = libFendrix::findResource(gHandle, id, kind, nullptr);
    ASSERT_EQ(resource != nullptr, opening != nullptr) << id;
    if (!resource) continue;
    EXPECT_TRUE(bytesOf(resource).starts_with(opening)) << id;
    EXPECT_EQ(*bytesOf(resource).end(), '\0') << id;
  }
}

TEST(Resources, visitsOneKindUntilTheVisitorHasEnough) {
  std::set<uint32_t> seen;
  const auto countTo = [&seen](const char* kind, ResourceVisitor* visit) {
    seen.clear();
    return _enumResourcesInType(nullptr, kind, visit, &seen);
  };
  const auto goOn = [](void*, const char*, uint32_t id, void* seen) -> int32_t {
    static_cast<std::set<uint32_t>*>(seen)->insert(id);
    return 5;
  };
  const auto stop = [](void*, const char*, uint32_t id, void* seen) -> int32_t {
    static_cast<std::set<uint32_t>*>(seen)->insert(id);
    return 0;
  };
  EXPECT_EQ(countTo("ZDCT", goOn), 5);
  EXPECT_EQ(seen, (std::set<uint32_t>{10000, 10001}));
  EXPECT_EQ(countTo("ZDCT", stop), 1);
  EXPECT_EQ(seen.size(), 1u);
  EXPECT_EQ(countTo("zdct", goOn), 0);
}
