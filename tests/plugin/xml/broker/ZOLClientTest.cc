/*
 * Checks how the broker and the XML engine behind it are started, used and ended. A failed start
 * must leave room for another try, an engine that has gone must not be called, and errors must
 * keep their kind and text on the way through. Both live in state shared by the whole process, so
 * the fixture unloads them before each test; tests then load them with LazyLoadXML or simply by
 * parsing.
 */
#include <dlfcn.h>

#include "plugin/xml/broker/CTXE8Expat.h"
#include "samples/Places.h"
#include "tests/plugin/xml/XMLText.h"

namespace {

using namespace ZOL_T_NMT;

#define GREETINGS(X) X(Greet, "GreetProc", int())
ZOL_INTERFACE(Greetings, GREETINGS, "Greetings");

// The engine goes first, as it is reached through the broker.
void unloadAll() {
  UnloadXML();
  ZOLClientTerminate();
}

// Each test begins without broker and engine.
class ZOLClientTest : public WithPlugin {
  void SetUp() override { unloadAll(); }
};

TEST_F(ZOLClientTest, aFailedStartLeavesNothingBehind) {
  EXPECT_EQ(__XML_ParserCreate(nullptr), nullptr);
  EXPECT_FALSE(ZOLClientInit(nullptr));
  // Static, like missing, because the lookup given to ZOLClientInit is a plain function pointer
  // and its lambda can capture nothing. The library is not closed, so the pointer stays good.
  static ZOLLookUp* const real = reinterpret_cast<decltype(&ZOLGetGetProcAddress)>(
      dlsym(dlopen(MARQEL_PROGRAMS "/libZOL.so", RTLD_NOW), "ZOLGetGetProcAddress"))();
  static std::string missing;
  for (const char* name : {"ZOLIsMultiThreaded", "NewContainer", "GetCoreError", "GetCString", "Alloc"}) {
    missing = name;
    // Each name is withheld twice: had the first failure left the client half started, the second
    // try could report success.
    for (int attempt = 0; attempt < 2; ++attempt)
      EXPECT_FALSE(ZOLClientInit([](const char* interface, const char* name, const char* qualifiedName) {
        return name == missing ? nullptr : real(interface, name, qualifiedName);
      })) << name;
  }
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

TEST_F(ZOLClientTest, anEngineThatLeftIsNotCalledAgain) {
  ASSERT_TRUE(LazyLoadXML());
  // Uses the engine once, so that the client has already had its procedures when the engine
  // leaves.
  __XML_ParserFree(__XML_ParserCreate(nullptr));
  ASSERT_TRUE(CTXE8_ExpatTerminate());
  // Without a broker the same call gives null; with the broker there but the engine gone it
  // throws.
  EXPECT_THROW(__XML_ParserCreate(nullptr), CZOLError);
  UnloadXML();
  EXPECT_EQ(XMLName(treeOf("<a/>")), "a");
}

TEST_F(ZOLClientTest, whoStartedEndsWhenTheNextOneFails) {
  std::string events;
  // Writes + and its name when started and - when ended. The member made last comes first both
  // times, so c and b are up when a fails; they are ended and a is not, because it never started.
  struct Member : LazyTerminate {
    Member(std::string& events, char name) : events(events), name(name) {}
    bool Initialize() override {
      if (fails) throw std::runtime_error("fails");
      (events += '+') += name;
      return true;
    }
    void Terminate() override { (events += '-') += name; }
    std::string& events;
    const char name;
    bool fails = false;
  } first(events, 'a'), second(events, 'b'), third(events, 'c');
  first.fails = true;
  EXPECT_FALSE(LazyLoadXML());
  // The second load has to start c and b anew, since the failed one ended them.
  first.fails = false;
  EXPECT_TRUE(LazyLoadXML());
  unloadAll();
  EXPECT_EQ(events,
            "+c+b-c-b"
            "+c+b+a"
            "-c-b-a");
}

TEST_F(ZOLClientTest, othersFindTheEngineAndWhatWeOfferUntilItIsTakenBack) {
  ASSERT_TRUE(LazyLoadXML());
  const auto* const engine = _t_ZTXE8ExpatInterface::kName;
  EXPECT_TRUE(ZOLQueryProcAddress(engine, "ExpatMemMalloc", "TXE8Expat_ExpatMemMalloc"));
  CTXE8_ExpatVersionRec version{};
  EXPECT_TRUE(CTXE8_ExpatGetVersion(version));
  EXPECT_EQ(std::tuple(version.major, version.minor, version.build), std::tuple(3u, 3u, 208u));

  const Greetings offered{[] { return 7; }};
  EXPECT_TRUE(ZOLRegisterProcTable(offered));
  EXPECT_FALSE(ZOLRegisterProcTable(offered)) << "the name is taken";
  EXPECT_EQ(TZOLInterfaceClient<Greetings>::Procs().Greet(), 7);
  ZOLUnregisterInterface(Greetings::kName);
  // The client has used this table before, yet after it is taken back it must throw and not go on
  // with what it got then.
  EXPECT_THROW(TZOLInterfaceClient<Greetings>::Procs(), CZOLError);
}

TEST_F(ZOLClientTest, errorsKeepKindAndTextOnTheWayThroughTheBroker) {
  ASSERT_TRUE(LazyLoadXML());
  // Sends an error through the broker and reports what is thrown at the other end: std::bad_alloc
  // keeps its type, and the others arrive as CZOLError with their text.
  const auto cameBack = [](const std::exception& sent) -> std::string {
    try {
      ZOLThrowError(CZOLError::Create(sent));
    } catch (const std::bad_alloc&) {
      return "no memory";
    } catch (const CZOLError& error) {
      return error.what();
    }
  };
  EXPECT_EQ(cameBack(std::runtime_error("broken")), "broken");
  EXPECT_EQ(cameBack(CZOLError("lost", "ZOL")), "lost");
  EXPECT_EQ(cameBack(std::bad_alloc()), "no memory");
  const ZOLErrorInterface& errors = TZOLInterfaceClient<ZOLErrorInterface>::Procs();
  // The kind alone does not make a std::bad_alloc: this error says out of memory too, but comes
  // back as a CZOLError with its own text.
  EXPECT_EQ(cameBack(CZOLError(errors.NewError("full", "disk", kKLTOutOfMemory, nullptr, nullptr))), "full");
  EXPECT_EQ(cameBack(CZOLError(nullptr)), "Invalid CZOLError");
}

}  // namespace
