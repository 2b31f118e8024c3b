// Services are found on a real name server and a real multicast DNS daemon.
#include <arpa/inet.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>

#include <fstream>
#include <thread>

#include "host/api/Core.h"
#include "host/core/IdleCalls.h"
#include "plugin/net/discovery/CDiscover.h"
#include "tests/plugin/net/ViewerProgram.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/PrivateNetwork.h"

namespace {

// Runs the viewer's idle work on the calling thread every 5 ms until the condition holds or 40
// seconds have passed. The tests below rely on it to let discovery callbacks in, so a plain sleep
// would not do in its place. The condition is asked again for the result and must therefore bear
// being called more often than once.
template <class Condition>
bool idleUntil(Condition isMet) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(40);
  for (; !isMet() && std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(std::chrono::milliseconds(5)))
    viewer::runIdleWork();
  return isMet();
}

// Ties a service on the local link to the life of an object: the avahi-publish process keeps the
// service announced as long as it runs. A test makes a service vanish by leaving the scope that
// holds the object.
class Published {
 public:
  explicit Published(const char* name) {
    const char* const command[] = {"avahi-publish", "-s", name, "_ipp._tcp", "8631", "path=/lab", "note=色", nullptr};
    // EXPECT is used because ASSERT returns from its function, which a constructor does not allow.
    // The cast is needed as posix_spawnp takes pointers to mutable characters.
    EXPECT_EQ(posix_spawnp(&process_, command[0], nullptr, nullptr, const_cast<char**>(command), environ), 0);
  }
  ~Published() {
    kill(process_, SIGTERM);
    // Collects the ended process so that no zombie stays, and makes sure that the publisher is
    // gone before the next statement of the test runs.
    waitpid(process_, nullptr, 0);
  }

 private:
  pid_t process_ = 0;
};

class DiscoveryTest : public WithPlugin {
 protected:
  void SetUp() override {
    // The sign is added to an array, which JavaScript turns into text with commas: a service
    // {type: "ipp", name: "x"} becomes "+name=x,type=ipp". The keys are sorted first, so the texts
    // do not depend on the order in which the plug-in sets its properties.
    document_.run(R"js(
      var heard = [];
      function shown(object) { return Object.keys(object).sort().map(function (k) { return k + "=" + object[k]; }); }
      function hear(sign) { return function (all) { for (var name in all) heard.push(sign + shown(all[name])); }; }
      var listener = {addServices: hear("+"), removeServices: hear("-"),
                      resolve: function (name, service) { heard.push(name + ": " + shown(service)); }};)js");
  }

  // Answers what the listener has heard once it has heard so much, in the order of the alphabet.
  std::string heard(int count) {
    // When time runs out the result of the wait is ignored, and the caller's comparison shows what
    // did arrive. More than count entries may come back, which makes that comparison fail as well.
    idleUntil([&] { return std::stoi(document_.run("heard.length")) >= count; });
    // The splice empties the script's array, so the next call tells only of what is new. Answers
    // from the network may come in any order, hence the sorting.
    return document_.run("heard.splice(0, heard.length).sort().join(' | ')");
  }

  const ScriptComments document_{ShownComments::Page()};
};

TEST_F(DiscoveryTest, aScriptFindsAServiceByDNS) {
  // Outside a private network the test hands itself over to runInPrivateNetwork() and does nothing
  // more here. The other tests that need the name server or the daemon begin in the same way.
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  // The script keeps no reference to the query, and the garbage collector runs at once: the query
  // has to live on until its answers are in. The list of domains also holds a number and a domain
  // that yields no service, and neither may spoil the search.
  document_.run("Net.Discovery.queryServices('ipp', listener, [7, 'elsewhere.test', '']); Duktape.gc()");
  EXPECT_EQ(heard(2),
            "+domain=example.test,name=hall._ipp._tcp.example.test.,type=ipp | "
            "+domain=example.test,name=office._ipp._tcp.example.test.,type=ipp");
  // The arguments are given as one object here, and the name is the full one that the query
  // reported. The answer joins port and target with the service's own entries, such as note and
  // path, in one object.
  document_.run("SOAP.resolveService({cType: 'ipp', cService: 'hall._ipp._tcp.example.test.', oResult: listener}); 0");
  EXPECT_EQ(heard(1),
            "hall._ipp._tcp.example.test.: name=hall._ipp._tcp.example.test.,note=Größe A3,path=/print,port=631,"
            "target=hall.example.test.");
}

TEST_F(DiscoveryTest, aScriptSeesAServiceComeAndGoOnTheLocalLink) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  document_.run("var query = SOAP.queryServices('ipp', listener)");
  {
    // The block bounds the life of the service. It has to be resolved in here, and the closing
    // brace brings about the removal that is expected afterwards.
    const Published service("Lab ü. 3");
    EXPECT_EQ(heard(1), "+domain=local.,name=Lab ü. 3,type=_ipp._tcp.");
    document_.run("Net.Discovery.resolveService('ipp', 'local.', 'Lab ü. 3', listener); 0");
    EXPECT_EQ(heard(1), "Lab ü. 3: note=色,path=/lab,port=8631,target=127.0.0.1");
  }
  EXPECT_EQ(heard(1), "-domain=local.,name=Lab ü. 3,type=_ipp._tcp.");

  // Once the second has heard of a service, the first would have.
  document_.run(R"js(query.stop(); query.stop();
    var once = SOAP.queryServices('ipp', {addServices: function () { once.stop(); heard.push('once'); throw 1; }});
    SOAP.resolveService('\ud800', 'local.', '\udfff', listener);)js");
  // Published after the first query was stopped, twice, and the second was begun. A lone "once"
  // shows that the stopped query stays silent, that a callback may stop its own query and then
  // throw, and that the unpaired surrogates given as names bring no answer.
  const Published other("Other");
  EXPECT_EQ(heard(1), "once");
}

TEST_F(DiscoveryTest, aRunWithoutAWindowWaitsForWhatItsScriptLooksFor) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  // The script speaks only when the second of its two answers is in, so any output proves that the
  // run lasted that long. Sorting compares as text and puts 2 before "hall...", whichever came
  // first. The 2 also requires both services to arrive in one call of addServices.
  EXPECT_EQ(runScript(R"js(
    var heard = [];
    function hear(what) { heard.push(what); if (heard.length === 2) say(heard.sort()) }
    var query = Net.Discovery.queryServices("ipp", {addServices: function (all) {
      hear(Object.keys(all).length);
      query.stop();
    }}, ["local.", ""]);
    Net.Discovery.resolveService({cType: "ipp", cService: "hall._ipp._tcp.example.test.",
                                  oResult: {resolve: function (name, service) { hear(service.target) }}});)js"),
            R"([2,"hall.example.test."]|)");
}

TEST_F(DiscoveryTest, anotherPlugInAsksThroughTheTable) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  // The table of functions is fetched and stored before the first SOAP:: call of this test.
  gSOAPHFT = Core::requestTable(Core::atomFromText("SOAP"), 0x00010000);
  // What one caller has heard, reached through the data pointer of the callbacks. The set merges
  // repeated reports. stopsAtOnce stays null in "all", so the callback there passes a null request
  // to stopServiceRequest every time.
  struct Client {
    std::set<std::string> heard;
    DSRequest stopsAtOnce = nullptr;
  } all, first;
  // Captures nothing, since it has to convert to a plain function pointer. Name, operation and
  // scope are joined without a gap: "Lab00" is the service Lab with operation 0 and scope 0.
  const auto changed = [](DSRequestOp operation, _t_DSQueryInfo* info, void* data) {
    Client& client = *static_cast<Client*>(data);
    client.heard.insert(CEStr(info->name).utf8() + std::to_string(operation) + std::to_string(info->scope));
    SOAP::stopServiceRequest(client.stopsAtOnce);
  };
  const auto resolved = [](_t_DSResolveInfo* info, void* data) {
    static_cast<Client*>(data)->heard.insert(CEStr(info->target).utf8() + std::to_string(info->port) +
                                             CEStr(info->path).utf8());
  };
  const Published service("Lab");
  const CHSText type("ipp"), name("Lab"), domain("");
  // The request is stored when the call returns, and the callback reads it from there to end its
  // own query. A callback that ran before the assignment would find null and stop nothing.
  first.stopsAtOnce = SOAP::queryServices(type.get(), DSScopeUnicast, changed, &first);
  const DSRequest requests[] = {
      SOAP::queryServices(type.get(), DSScopeBoth, changed, &all),
      SOAP::resolveService(type.get(), name.get(), domain.get(), DSScopeMulticast, resolved, &all),
      SOAP::resolveService(type.get(), name.get(), domain.get(), DSScopeBoth, resolved, &first)};
  // Four entries are due in "all": one service from the local link, two from the name server and
  // one resolved address.
  idleUntil([&] { return all.heard.size() >= 4 && !first.heard.empty(); });
  EXPECT_EQ(all.heard, (std::set<std::string>{"Lab00", "hall._ipp._tcp.example.test.01",
                                              "office._ipp._tcp.example.test.01", "127.0.0.18631/lab"}));
  // One entry means that the query fell silent once its callback had stopped it, and that
  // resolving with DSScopeBoth, which also reports to "first", gave nothing.
  EXPECT_EQ(first.heard.size(), 1u);
  // The requests hold pointers to the local variables "all" and "first", so they are ended before
  // these go out of scope.
  for (const DSRequest request : requests) SOAP::stopServiceRequest(request);
}

TEST_F(DiscoveryTest, nobodyWaitsForWhoDoesNotAnswer) {
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  std::vector<CAgg> results;
  const auto keep = [&](CAgg& result) { results.push_back(result); };

  // The name server passes questions about silent.test on to this socket.
  const sockaddr_in address{AF_INET, htons(5399), {htonl(INADDR_LOOPBACK)}, {}};
  // Bound but never read or answered, so a question sent here leaves the resolver waiting.
  pollfd silent{socket(AF_INET, SOCK_DGRAM, 0), POLLIN, 0};
  ASSERT_EQ(bind(silent.fd, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
  auto request = CreateDiscoveryClient(DSScopeUnicast)->startResolve("ipp", "", "a.silent.test.", {}, keep);
  // The question has to be here before the request is given up; otherwise the resolver might not
  // be waiting yet and the check below would prove nothing.
  ASSERT_EQ(poll(&silent, 1, 30000), 1);
  const auto countThreads = [] {
    // Linux keeps one entry in this folder for each thread of the process.
    return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task"));
  };
  const auto threads = countThreads();
  request.reset();
  // An unchanged count shows that the resolver's thread still runs after the request was
  // destroyed, so the destructor has not joined it.
  EXPECT_EQ(countThreads(), threads) << "giving it up has waited for the resolver";

  request = CreateDiscoveryClient(DSScopeMulticast)->startResolve("ipp", "", "Nobody", std::chrono::seconds(1), keep);
  EXPECT_TRUE(idleUntil([&] { return request->isOver(); }));
  // Exactly one empty value: the request that ran out of time reports once, and the one given up
  // before reports nothing.
  EXPECT_TRUE(results == std::vector<CAgg>(1));

  // The daemon goes, under a query that runs; then there is none.
  request = CreateDiscoveryClient(DSScopeMulticast)->startQuery("ipp", [](CAgg&, CAgg&) {});
  pid_t daemon = 0;
  std::ifstream("/run/avahi-daemon/pid") >> daemon;
  // The pid is checked first because kill with 0 would signal the whole process group of the test.
  ASSERT_TRUE(daemon > 0 && kill(daemon, SIGTERM) == 0);
  EXPECT_TRUE(idleUntil([] { return !std::filesystem::exists("/run/avahi-daemon/pid"); }));
  request = CreateDiscoveryClient(DSScopeMulticast)->startResolve("ipp", "", "Nobody", {}, keep);
  EXPECT_TRUE(idleUntil([&] { return request->isOver(); }));
  // Still the one result from before: with no daemon the request ends without calling keep.
  EXPECT_EQ(results.size(), 1u);
}

TEST_F(DiscoveryTest, onlyTheUsersOwnScriptsMayAsk) {
  // Turns a call into a script whose value is 'done', or the error code if the call throws.
  const auto codeOf = [](const std::string& call) { return "try { " + call + "; 'done' } catch (e) { e.errorCode }"; };
  // The same call with an empty array is accepted for the user's own script further down, so code
  // 11 comes from the missing rights and not from the arguments.
  EXPECT_EQ(document_.runWithoutRights(codeOf("SOAP.queryServices('ipp', {}, [])")), "11");
  EXPECT_EQ(document_.runWithoutRights(codeOf("Net.Discovery.resolveService('ipp', '', '', {})")), "11");
  // With rights the arguments decide: an object where the list of domains belongs gives code 5.
  EXPECT_EQ(document_.run(codeOf("SOAP.queryServices('ipp', {}, {})")), "5");
  EXPECT_EQ(document_.run(codeOf("SOAP.queryServices('ipp', {}, []).stop()")), "done");
}

}  // namespace
