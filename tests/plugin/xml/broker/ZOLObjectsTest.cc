// Objects of the plug-in in the hands of a broker. The test plays those interfaces that the real one lacks.
#include <dlfcn.h>

#include <algorithm>
#include <map>
#include <optional>

#include "plugin/xml/broker/CTXE8Expat.h"
#include "plugin/xml/broker/ZOLClientObjects.h"
#include "samples/Places.h"
#include "tests/support/WithPlugin.h"

using namespace ZOL_T_NMT;

// A stream of ours, as the broker keeps it.
struct ZOLContainer {
  // GetOffsetToPrimaryInstance reports the offset of this member, so it need not come first in the
  // struct.
  ZOLPrimaryInstance primary;
  // Handed back as the first argument of the stream callbacks, and freed through destroy when the
  // last reference goes.
  void* ours = nullptr;
  ZOLFreeData* destroy = nullptr;
  ZOLSimpleStreamInterface simple{};
  ZOLRewindableStreamInterface rewindable{};
  // The first reference belongs to whoever receives the new container.
  int references = 1;
};

// A plain sink has a null target. A filter has one and holds a counted reference to it, which
// releaseSink gives back.
struct ZOL_T_NMT::ZOLDataSink {
  void* ours;
  ZOLFreeData* destroy;
  ZOLWrite* write;
  ZOLClose* close;
  ZOLDataSink* target;
  int references = 1;
};

namespace {

// Trace of the calls, which the tests compare as text, so both the number and the order of calls
// count.
std::string gEvents;

// Offers an interface through the real broker, in place of what it has. What the test left null must not be called.
template <class Interface>
class Offered {
 public:
  explicit Offered(const Interface& record) : hadOne_(ZOLLoadInterface(lookUp(), before_)) { replaceWith(record); }
  // Unregisters the test's record first and puts the earlier one back only if there was one.
  // Objects of this class are locals of a test body, so the broker has its own interfaces again
  // before TearDown runs.
  ~Offered() {
    core().ZOLUnregisterInterface(Interface::kName);
    if (hadOne_) replaceWith(before_);
  }

 private:
  // The library is opened and asked once, on first use. The result does not come from the
  // plug-in's own Procs(), so the destructor can still restore an interface after ZOLClientKill.
  static ZOLLookUp* lookUp() {
    static ZOLLookUp* const real = reinterpret_cast<decltype(&ZOLGetGetProcAddress)>(
        dlsym(dlopen(MARQEL_PROGRAMS "/libZOL.so", RTLD_NOW), "ZOLGetGetProcAddress"))();
    return real;
  }
  static ZOLCoreInterface core() {
    ZOLCoreInterface all{};
    EXPECT_TRUE(ZOLLoadInterface(lookUp(), all));
    return all;
  }
  static void replaceWith(const Interface& record) {
    core().ZOLUnregisterInterface(Interface::kName);
    // The cast compiles only while the record is exactly as large as kEntries.size() procedures.
    // Seen as an array, its null entries can be swapped for a function that fails the test,
    // whatever the members are called.
    auto procedures = std::bit_cast<std::array<HostProcedure, Interface::kEntries.size()>>(record);
    std::ranges::replace(
        procedures, nullptr, +[] { ADD_FAILURE() << "called"; });
    EXPECT_TRUE(ZOLRegisterInterface(core().ZOLRegisterProcAddress, std::bit_cast<Interface>(procedures)));
  }

  // Must stay declared before hadOne_. Members are initialised in this order, so the record is
  // zeroed first and then filled by the load that sets hadOne_; the other way round, the zeroing
  // would wipe what was loaded.
  Interface before_{};
  const bool hadOne_;
};

class ZOLObjectsTest : public WithPlugin {
 protected:
  void SetUp() override {
    ASSERT_TRUE(LazyLoadXML());
    gEvents.clear();
  }
  void TearDown() override {
    UnloadXML();
    ZOLClientTerminate();
  }
};

// Turns the outcome of the work into a text to compare: "none" when nothing was thrown, "no
// memory" for bad_alloc, otherwise the message of the CZOLError. Other exceptions pass through and
// fail the test.
template <class Work>
std::string failureOf(Work work) {
  try {
    work();
    return "none";
  } catch (const std::bad_alloc&) {
    return "no memory";
  } catch (const CZOLError& error) {
    return error.what();
  }
}

// --- Containers and streams ---

std::map<std::string, HostProcedure> gMethods;  // of all containers, by qualified name

// Pairs procedure i with the name of entry i, so it relies on kEntries listing the members in the
// order of the record. A name added again is overwritten.
template <class Methods>
void addMethods(const Methods& record) {
  const auto procedures = std::bit_cast<std::array<HostProcedure, Methods::kEntries.size()>>(record);
  for (size_t i = 0; i < procedures.size(); ++i) gMethods[Methods::kEntries[i].qualifiedName] = procedures[i];
}

// Builds the container interface and, as a side effect, fills gMethods with adapters for the two
// stream interfaces. An adapter takes the container as its stream and calls the callback stored in
// it with the object it keeps for us.
ZOLContainerInterface containers() {
  static const auto in = [](void* stream) -> ZOLContainer& { return *static_cast<ZOLContainer*>(stream); };
  addMethods(ZOLSimpleStreamInterface{
      .Read = [](void* stream, void* buffer, size_t size,
                 size_t* got) { return in(stream).simple.Read(in(stream).ours, buffer, size, got); },
      .Write = [](void* stream, const void* bytes,
                  size_t size) { return in(stream).simple.Write(in(stream).ours, bytes, size); }});
  addMethods(ZOLRewindableStreamInterface{
      .CreateIndependentlyRewindableStream =
          [](void* stream, ZOLContainer** made) {
            return in(stream).rewindable.CreateIndependentlyRewindableStream(in(stream).ours, made);
          },
      .Rewind = [](void* stream) { return in(stream).rewindable.Rewind(in(stream).ours); }});
  ZOLContainerInterface all{};
  // Refuses a container whose count is already zero, which is how a test gets "invalid container".
  all.AddRef = [](ZOLContainer* container) { return container->references > 0 && ++container->references; };
  // The object behind the container goes first, through the callback given at creation, and then
  // the container itself.
  all.Release = [](ZOLContainer* container) {
    if (--container->references > 0) return;
    container->destroy(container->ours);
    delete container;
  };
  all.GetOffsetToPrimaryInstance = [] { return int32_t(offsetof(ZOLContainer, primary)); };
  // Leaves one "?" for each look-up, so tests can count them. An unknown name is no error: the
  // method pointer just stays as the caller set it.
  all.GetMethod = [](HostProcedure* method, ZOLContainer*, ZOLStringAtom*, ZOLStringAtom* name, bool) -> ZOLError* {
    gEvents += "?";
    const auto found = gMethods.find(CZOLStringAtom(name, false).c_str());
    if (found != gMethods.end()) *method = found->second;
    return nullptr;
  };
  return all;
}

class Letters : public ZOLClientPositionableStream {
 public:
  ~Letters() override { gEvents += "gone "; }
  size_t Read(void* buffer, size_t size) override {
    // Throws at the end, where a stream would usually answer zero, so that the test can follow the
    // message through the callback and back.
    if (at_ == 26) throw std::runtime_error("no more letters");
    // Cuts the request to what is left: 30 letters asked for at position 0 become 26.
    size = std::min(size, 26 - at_);
    for (size_t i = 0; i < size; ++i) static_cast<char*>(buffer)[i] = char('a' + at_++);
    return size;
  }
  void Write(const void*, size_t) override { throw std::bad_alloc(); }
  CZOLContainerHolder CreateIndependentlyPositionableStream() override {
    // Only a stream still at its start makes a second one. After a letter has been read the base
    // class answers, and the test sees that as "General error".
    if (at_) return ZOLClientPositionableStream::CreateIndependentlyPositionableStream();
    return CZOLStreamFactory::NewClientPositionableStream(std::make_unique<Letters>());
  }
  void Seek(uint64_t position) override { at_ = position; }
  uint64_t Mark() override { return at_; }

 private:
  size_t at_ = 0;
};

TEST_F(ZOLObjectsTest, aStreamOfOursIsReadThroughTheBroker) {
  const Offered offeredContainers(containers());
  ZOLStreamFactoryInterface factory{};
  // Stands in for the broker's factory: it copies both callback records into the container, so
  // they need not outlive this call. The last argument is not used.
  factory.NewClientPositionableStream = [](ZOLContainer** made, void* ours, ZOLFreeData* destroy, auto* simple,
                                           auto* rewindable, auto*) -> ZOLError* {
    *made = new ZOLContainer{{nullptr, "streams of ours"}, ours, destroy, *simple, *rewindable};
    return nullptr;
  };
  const Offered offeredFactory(factory);
  {
    const CZOLContainerHolder holder = CZOLStreamFactory::NewClientPositionableStream(std::make_unique<Letters>());
    ZOLContainer* const stream = holder.get();
    const auto& simple = InitVTab<ZOLSimpleStreamInterface>(stream);
    const auto& rewindable = InitVTab<ZOLRewindableStreamInterface>(stream);
    char letters[30];
    size_t got = 0;
    // The second round shows that Rewind brings the stream back to its first letter, even after a
    // read that failed.
    for (int round = 0; round < 2; ++round) {
      EXPECT_EQ(simple.Read(stream, letters, sizeof letters, &got), nullptr);
      EXPECT_EQ(std::string(letters, got), "abcdefghijklmnopqrstuvwxyz");
      EXPECT_EQ(failureOf([&] { ZOLThrowError(simple.Read(stream, letters, 1, &got)); }), "no more letters");
      EXPECT_EQ(rewindable.Rewind(stream), nullptr);
    }
    // The bad_alloc thrown by Letters::Write crosses the broker as an error and comes out as
    // bad_alloc again.
    EXPECT_EQ(failureOf([&] { ZOLThrowError(simple.Write(stream, "", 0)); }), "no memory");
    ZOLContainer* made = nullptr;
    EXPECT_EQ(rewindable.CreateIndependentlyRewindableStream(stream, &made), nullptr);
    // With true the holder takes over the reference from creation. One more AddRef would keep the
    // container alive, and "gone" would come once too few.
    const CZOLContainerHolder second(made, true);
    // Moves the stream off its start, which makes the next request for a second stream fail.
    EXPECT_EQ(simple.Read(stream, letters, 1, &got), nullptr);
    EXPECT_EQ(failureOf([&] { ZOLThrowError(rewindable.CreateIndependentlyRewindableStream(stream, &made)); }),
              "General error");
    // Drops the "?" marks of the look-ups, so that what remains is the end of the two streams.
    gEvents.clear();
  }
  EXPECT_EQ(gEvents, "gone gone ");
}

TEST_F(ZOLObjectsTest, methodsAreLookedUpOnceForAClassUntilAnInterfaceLeaves) {
  using Methods = TDelVTabList<ZOLSimpleStreamInterface>;
  const Offered offered(containers());
  // The first two share a class name, the last has none. They live on the stack without a destroy
  // callback, so their count must never fall to zero through Release.
  ZOLContainer one{{nullptr, "class"}}, another = one, bare{{nullptr, "bare"}}, nameless{};
  const auto* const methods = Methods::GetVTabDynamic(&one);
  ASSERT_TRUE(methods);
  EXPECT_EQ(Methods::GetVTabDynamic(&another), methods);
  // One "?" each for Read and Write. The second container of the same class added none.
  EXPECT_EQ(gEvents, "??");
  { const Offered leaves(ZOLCacheInterface{}); }
  // Registering and removing an interface, even one unrelated to containers, makes the methods be
  // looked up again: two more marks. The table keeps its address, so pointers to it stay good.
  EXPECT_EQ(Methods::GetVTabDynamic(&one), methods);
  EXPECT_EQ(gEvents, "????");
  // With no names to find, the class "bare" gets no table. GetVTabDynamic answers that with null,
  // InitVTab by throwing.
  gMethods.clear();
  EXPECT_EQ(Methods::GetVTabDynamic(&bare), nullptr);
  EXPECT_EQ(failureOf([&] { InitVTab<ZOLSimpleStreamInterface>(&bare); }), "invalid container");
  EXPECT_EQ(failureOf([&] { Methods::GetVTabDynamic(&nameless); }), "couldn't get signature");
  one.references = 0;
  EXPECT_EQ(failureOf([&] { CZOLContainerHolder(&one, false); }), "invalid container");
}

// --- Filters and progress ---

void releaseSink(ZOLDataSink* sink) {
  // Ends the recursion at a sink without target. Close comes before destroy because it still needs
  // the object, and the target is released last, so a filter that is closing still has it.
  if (!sink || --sink->references > 0) return;
  sink->close(sink->ours);
  sink->destroy(sink->ours);
  releaseSink(sink->target);
  delete sink;
}

TEST_F(ZOLObjectsTest, aFilterWritesToItsTargetAndPassesItsFailureOn) {
  ZOLFilterInterface filters{};
  filters.NewClientDataSink = [](ZOLDataSink** made, void* ours, ZOLFreeData* destroy, ZOLWrite* write,
                                 ZOLClose* close) -> ZOLError* {
    *made = new ZOLDataSink{ours, destroy, write, close, nullptr};
    return nullptr;
  };
  filters.NewClientFilter = [](ZOLDataSink** made, void* ours, ZOLFreeData* destroy, ZOLWrite* write, ZOLClose* close,
                               ZOLDataSink* target) -> ZOLError* {
    // The filter needs its own reference, since the temporary sink that the test passes in gives
    // up its own once the filter has been made.
    ++target->references;
    *made = new ZOLDataSink{ours, destroy, write, close, target};
    return nullptr;
  };
  filters.AddRef = [](ZOLDataSink* sink) -> ZOLError* { return ++sink->references, nullptr; };
  filters.Release = &releaseSink;
  filters.Write = [](void* sink, const void* bytes, size_t size) {
    return static_cast<ZOLDataSink*>(sink)->write(static_cast<ZOLDataSink*>(sink)->ours, bytes, size);
  };
  // Hands out the target without counting it.
  filters.PeekTarget = [](ZOLDataSink* sink) { return sink->target; };
  const Offered offered(filters);

  struct Paper : ZOLClientDataSink {
    void Write(const void* bytes, size_t size) override {
      // The raise has two borders to cross: from Paper to the filter as an error, and from Twice
      // to the caller as another, with the text intact.
      if (!size) throw std::runtime_error("nothing to write");
      gEvents.append(static_cast<const char*>(bytes), size);
    }
    void Close() override {
      gEvents += "]";
      // By now the sink is being released and nobody can take an error, so the exception must end
      // inside the close callback.
      throw std::runtime_error("nobody hears this");
    }
  };
  struct Twice : ZOLClientFilter {
    void Write(const void* bytes, size_t size) override {
      for (int i = 0; i < 2; ++i) GetTarget().Write(bytes, size);
    }
  };
  {
    const CZOLDataSink filter = CZOLFilter::_NewClientFilter(
        std::make_unique<Twice>(), CZOLDataSink::_NewClientDataSink(std::make_unique<Paper>()));
    filter.Write("ha", 2);
    // The first of the two writes raises, so the second is not tried and the trace stays "haha".
    EXPECT_EQ(failureOf([&] { filter.Write("", 0); }), "nothing to write");
    EXPECT_EQ(gEvents, "haha");
  }
  EXPECT_EQ(gEvents, "haha]");
}

TEST_F(ZOLObjectsTest, progressThatRaisesStopsTheWork) {
  ZOLProgressInterface progress{};
  // Reports progress while the object is still being made, then frees it and leaves the result
  // null without an error. The caller turns that null into "couldn't construct CZOLProgress".
  progress.NewClientProgress = [](ZOLProgress**, void* ours, ZOLFreeData* destroy, auto* update) -> ZOLError* {
    for (const double done : {0.0, 0.5, 1.0}) gEvents += update(ours, done) ? "goes on " : "stop ";
    destroy(ours);
    return nullptr;
  };
  const Offered offered(progress);
  struct Window : ZOLClientProgress {
    // At 0 it goes on, at 0.5 it answers false, and at 1 it throws, which the broker also sees as
    // false: "goes on stop stop ".
    bool Update(double done) override { return done == 1 ? throw std::runtime_error("closed") : done < 0.5; }
  };
  EXPECT_EQ(failureOf([] { CZOLProgress::_NewClientProgress(std::make_unique<Window>()); }),
            "couldn't construct CZOLProgress");
  EXPECT_EQ(gEvents, "goes on stop stop ");
}

// --- Caches and buffers ---

TEST_F(ZOLObjectsTest, ourCachesAreEmptiedWhenTheBrokerAsksAndAtTheEnd) {
  // Static because the callbacks must be plain function pointers and so cannot capture. It is
  // reset below in case the test is repeated in one process.
  static HostProcedure purge;
  purge = nullptr;
  ZOLCacheInterface caches{};
  caches.AddClientPurge = [](HostProcedure procedure) { purge = procedure; };
  caches.RemoveClientPurge = [](HostProcedure procedure) { purge = purge == procedure ? nullptr : purge; };
  const Offered offered(caches);
  struct Cache : CZOLStaticCacheBase {
    void Clear() override { gEvents += "x"; }
  };
  // A cache may come to life after the plug-in has connected to the broker or before, as a static
  // object would. Both must end up reached by the purge.
  for (const bool isThereAtStart : {false, true}) {
    std::optional<Cache> cache;
    if (isThereAtStart) {
      UnloadXML();
      ZOLClientTerminate();
      cache.emplace();
      EXPECT_TRUE(LazyLoadXML());
    } else {
      cache.emplace();
    }
    const Cache second;
    gEvents.clear();
    ASSERT_TRUE(purge);
    purge();
    EXPECT_EQ(gEvents, "xx");
    // Empties both caches once more, hence four marks, and takes the purge back from the broker.
    ZOLClientTerminate();
    EXPECT_EQ(gEvents, "xxxx");
    EXPECT_FALSE(purge);
  }
}

TEST_F(ZOLObjectsTest, nothingIsGivenBackToABrokerThatIsGone) {
  ZOLCacheInterface caches{};
  // Any address that is not null will do, as the callbacks here never look behind it.
  caches.NewCacheID = [] { return reinterpret_cast<ZOLCacheID*>(&gEvents); };
  caches.Release = [](ZOLCacheID*) { gEvents += "-"; };
  caches.MarkNoPurge = [](ZOLCacheID*, void*, int32_t) { gEvents += "["; };
  caches.MarkPurge = [](ZOLCacheID*, void*) { gEvents += "]"; };
  const Offered offered(caches);
  { const CZOLCacheLock lock(CZOLCacheID(), nullptr), copy = lock; }
  // The copy shares the lock: it is marked once, unmarked once, and the ID is released once.
  EXPECT_EQ(gEvents, "[]-");
  {
    const CZOLCacheLock lock(CZOLCacheID(), nullptr);
    const CZOLError error(TZOLInterfaceClient<ZOLErrorInterface>::Procs().GetCoreError(kKLTGeneralError));
    // From here on the broker counts as gone. The lock's destructor must call neither MarkPurge
    // nor Release, so "[" stays without its "]-", while the error can still tell its text.
    ZOLClientKill();
    EXPECT_STREQ(error.what(), "General error");
  }
  EXPECT_EQ(gEvents, "[]-[");
}

TEST_F(ZOLObjectsTest, refusedDataAreFreed) {
  // Ownership of the data passes with the call, so the free function must run even when no buffer
  // comes of it.
  const auto offer = [] { CZOLSharedBuff::NewBuffer(1, &gEvents, [](void* events) { gEvents += "freed "; }); };
  // No buffers are offered yet, so the call fails before it reaches a broker procedure. Further
  // down NewBuffer exists but answers null, which counts as lack of memory.
  EXPECT_EQ(failureOf(offer), "ZOLSharedBuffInterface has no NewBuffer");
  ZOLSharedBuffInterface buffers{};
  buffers.NewBuffer = [](size_t, void*, ZOLFreeData*) -> ZOLSharedBuff* { return nullptr; };
  const Offered offered(buffers);
  EXPECT_EQ(failureOf(offer), "no memory");
  EXPECT_EQ(gEvents, "freed freed ");
}

// The real broker has texts, and refuses the rest.
TEST_F(ZOLObjectsTest, ourBrokerHasTextsButNoContainers) {
  // ToHex fills up to eight digits, and adding an empty atom changes nothing.
  EXPECT_STREQ((CZOLStringAtom("at ") + CZOLStringAtom::ToHex(reinterpret_cast<void*>(255)) + CZOLStringAtom()).c_str(),
               "at 0x000000ff");
  EXPECT_EQ(failureOf([] { CZOLContainerHolder(); }), "This broker has no containers");
}

}  // namespace
