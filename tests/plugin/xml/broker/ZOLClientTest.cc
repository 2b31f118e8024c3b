#include <dlfcn.h>

#include "plugin/xml/broker/CTXE8Expat.h"
#include "samples/Places.h"
#include "tests/plugin/xml/XMLText.h"

namespace {

using namespace ZOL_T_NMT;

// Each test begins without broker and engine.
class ZOLClientTest : public WithPlugin {
  void SetUp() override {
    UnloadXML();
    ZOLClientTerminate();
  }
};

TEST_F(ZOLClientTest, aFailedStartLeavesNothingBehind) {
  EXPECT_EQ(__XML_ParserCreate(nullptr), nullptr);
  for (int attempt = 0; attempt < 2; ++attempt)
    EXPECT_FALSE(ZOLClientInit([](const char*, const char*, const char*) -> HostProcedure { return nullptr; }));
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

TEST_F(ZOLClientTest, anEngineThatLeftIsNotCalledAgain) {
  ASSERT_TRUE(LazyLoadXML());
  __XML_ParserFree(__XML_ParserCreate(nullptr));
  ASSERT_TRUE(CTXE8_ExpatTerminate());
  EXPECT_THROW(__XML_ParserCreate(nullptr), CZOLError);
  UnloadXML();
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

}  // namespace
