#include <dlfcn.h>

#include "plugin/xml/broker/ZOLClientObjects.h"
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

// Registers the interface; what the test leaves null must not be called.
template <class Interface>
void offer(const Interface& record) {
  auto procedures = std::bit_cast<typename Interface::Procedures>(record);
  for (size_t i = 0; i < procedures.size(); ++i)
    ZOLRegisterProcAddress(
        Interface::kName, Interface::kEntries[i].name, Interface::kEntries[i].qualifiedName,
        procedures[i] ? procedures[i] : +[] { FAIL() << "called"; });
}

TEST_F(ZOLClientTest, aFailedStartLeavesNothingBehind) {
  EXPECT_EQ(__XML_ParserCreate(nullptr), nullptr);
  static ZOLLookUp* const real = reinterpret_cast<decltype(&ZOLGetGetProcAddress)>(
      dlsym(dlopen(MARQEL_PROGRAMS "/libZOL.so", RTLD_NOW), "ZOLGetGetProcAddress"))();
  static std::string missing;
  for (const char* name : {"ZOLIsMultiThreaded", "NewContainer", "GetCoreError", "Alloc"}) {
    missing = name;
    for (int attempt = 0; attempt < 2; ++attempt)
      EXPECT_FALSE(ZOLClientInit([](const char* interface, const char* name, const char* qualified) {
        return name == missing ? nullptr : real(interface, name, qualified);
      })) << name;
  }
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

TEST_F(ZOLClientTest, anEngineThatLeftIsNotCalledAgain) {
  ASSERT_TRUE(LazyLoadXML());
  EXPECT_EQ(__XML_ExpatVersionInfo().major, 2);
  ASSERT_TRUE(CTXE8_ExpatTerminate());
  EXPECT_THROW(__XML_ExpatVersionInfo(), CZOLError);
  UnloadXML();
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

TEST_F(ZOLClientTest, errorsAndTextsGoBothWays) {
  ASSERT_TRUE(LazyLoadXML());
  EXPECT_STREQ((CZOLStringAtom("at ") + CZOLStringAtom::ToHex(reinterpret_cast<void*>(255))).c_str(), "at 0x000000ff");
  EXPECT_STREQ(CZOLError(std::runtime_error("broken")).what(), "broken");
  EXPECT_THROW(ZOLThrowError(CZOLError::Create(std::bad_alloc())), std::bad_alloc);
  EXPECT_THROW(CZOLContainerHolder(), CZOLError);
  EXPECT_THROW(CZOLCacheID(), CZOLError);
}

TEST_F(ZOLClientTest, objectsAreCountedAndOwnedByTheBroker) {
  ASSERT_TRUE(LazyLoadXML());
  static std::string calls;
  static ZOLClientObject given;
  ZOLCacheInterface cache{};
  cache.NewCacheID = [] { return reinterpret_cast<ZOLCacheID*>(&calls); };
  cache.AddRef = [](ZOLCacheID*) { calls += "+"; };
  cache.Release = [](ZOLCacheID*) { calls += "-"; };
  cache.MarkNoPurge = [](ZOLCacheID*, void*, int32_t) { calls += "["; };
  cache.MarkPurge = [](ZOLCacheID*, void*) { calls += "]"; };
  offer(cache);
  { const CZOLCacheLock lock(CZOLCacheID(), nullptr); }
  EXPECT_EQ(calls, "+[-]-");

  ZOLSharedBuffInterface buffers{};
  buffers.NewBuffer = [](size_t, void*, ZOLFreeData*) -> ZOLSharedBuff* { return nullptr; };
  offer(buffers);
  EXPECT_THROW(CZOLSharedBuff::NewBuffer(1, &calls, [](void*) { calls = "freed"; }), std::bad_alloc);
  EXPECT_EQ(calls, "freed");

  struct Unreadable : ZOLClientPositionableStream {
    ~Unreadable() override { calls += " gone"; }
    size_t Read(void*, size_t) override { throw std::runtime_error("unreadable"); }
    void Write(const void*, size_t) override {}
    void Seek(uint64_t position) override { calls = "at " + std::to_string(position); }
    uint64_t Mark() override { return 0; }
  };
  ZOLStreamFactoryInterface streams{};
  streams.NewClientPositionableStream = [](ZOLContainer**, const ZOLClientObject* object) -> ZOLError* {
    given = *object;
    return nullptr;
  };
  offer(streams);
  CZOLStreamFactory::NewClientPositionableStream(std::make_unique<Unreadable>());
  size_t got = 0;
  EXPECT_STREQ(CZOLError(given.read(given.object, nullptr, 0, &got)).what(), "unreadable");
  EXPECT_EQ(given.rewind(given.object), nullptr);
  given.destroy(given.object);
  EXPECT_EQ(calls, "at 0 gone");
  for (const char* name : {cache.kName, buffers.kName, streams.kName}) ZOLUnregisterInterface(name);
}

}  // namespace
