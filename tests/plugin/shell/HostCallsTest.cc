// The host must have all that the plug-in calls: no slot among these may be empty.
#include <set>

#include "host/api/HostTable.h"
#include "plugin/ui/framework/dialogs/TDMSuites.h"
#include "tests/support/WithPlugin.h"

struct HostCall {
  const char* tableName;
  HFT* table;
  int selector;
};
#include "HostCalls.h"  // made from the built library

TEST_F(WithPlugin, theHostHasAllThatThePluginCalls) {
  // The plug-in asks for these tables when it first needs them.
  AcquireTDMSuites();
  MLBasicSuite::acquireSuite("ML Files Suite", 3, &sMLFiles);
  MLBasicSuite::acquireSuite("HV-PlYt Suite", 1, &sHVPlYt);
  // Tables of other programs. The plug-in does without them.
  const std::set<HFT*> optional{&gHavrScriptInterfaceHFT, &gOCRLibraryHFT, &gQRMPrivHFT};
  ASSERT_GT(std::size(kHostCalls), 1000u);
  for (const auto& [name, table, selector] : kHostCalls)
    EXPECT_TRUE(*table ? (*table)->entry(selector) != nullptr : optional.contains(table)) << name << ' ' << selector;
}
