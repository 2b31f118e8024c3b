/*
 * Gives scripts queryServices and resolveService, and calls methods of the script's own object
 * with what the lookups find. Each call makes a request object and a container for its lookups,
 * which add puts into sm_running to keep it alive. stop takes it out again, called by the script
 * or through whenOver once all lookups of the request are over. A procedure registered at the
 * start adds the methods to script contexts, and JSDiscoveryTerm ends the lookups before it waits
 * for their threads.
 */
#include "plugin/net/discovery/CJSDiscoveryModule.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "host/api/ScriptMembers.h"
#include "host/api/ScriptReports.h"
#include "host/api/Wirola.h"
#include "plugin/core/CModule.h"
#include "plugin/net/discovery/CDNS.h"
#include "plugin/net/discovery/CDSRequest.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptObjectsInit.h"

namespace {

using namespace members;

// The lookups behind one request object of a script, and the object that hears of them.
class CJSDiscoveryContainer : public std::enable_shared_from_this<CJSDiscoveryContainer> {
 public:
  // The running ones, by their request objects.
  static inline std::map<QSObject, std::shared_ptr<CJSDiscoveryContainer>> sm_running;

  // Both objects are held, since the script may drop its own references while the lookups go on.
  CJSDiscoveryContainer(QSObject request, QSObject target)
      : request_(ScriptObject::hold(request)), target_(ScriptObject::hold(target)) {}

  void query(DSRequestScope scope, const std::string& type) {
    constexpr int32_t kLongestWait = 60;  // a script that never stops its query must not keep a run for ever
    add(kLongestWait, CreateDiscoveryClient(scope)->startQuery(type, [this](CAgg& added, CAgg& removed) {
      // The script may call stop from within addServices, which takes the container out of
      // sm_running. This copy keeps it alive for the test of queries_ below, which is empty by
      // then.
      const auto self = shared_from_this();
      if (added.getType() != CAgg::kVoid) call("addServices", {std::move(added)});
      if (removed.getType() != CAgg::kVoid && !queries_.empty()) call("removeServices", {std::move(removed)});
    }));
  }

  void resolve(const std::string& type, const std::string& domain, const std::string& name) {
    // The pointer from shared_from_this lasts until call has returned, even if the script stops
    // the request meanwhile. The name goes first, so one target can tell the answers of several
    // resolves apart.
    const auto tell = [this, name](CAgg& result) { shared_from_this()->call("resolve", {name, std::move(result)}); };
    // Only "local." goes to the multicast daemon; every other domain, the empty one included, goes
    // to the system's resolver.
    add(kUntilItComes, CreateDiscoveryClient(domain == kLocalDomain ? DSScopeMulticast : DSScopeUnicast)
                           ->startResolve(type, domain, name, CDiscover::kUsualTimeout, tell));
  }

  static void stop(QSObject request) {
    // With the entry gone, a second stop does nothing, nor does one for a request that has ended
    // by itself. The node holds the container until this function returns, so it can still be
    // cleared and its wait given up.
    const auto running = sm_running.extract(request);
    if (!running) return;
    running.mapped()->queries_.clear();
    Wirola::awaitAnswer(running.mapped().get(), 0);
  }

 private:
  static constexpr int32_t kUntilItComes = 3600;  // for look-ups that end by themselves, long before

  void add(int32_t longestWait, std::unique_ptr<CQuery> query) {
    Wirola::awaitAnswer(this, longestWait);
    query->whenOver = [this] {
      // With ["local.", ""] the resolver's lookup ends after one answer while the multicast one
      // goes on, so the request lasts until both are over. stop destroys the query that is calling
      // here, which CQuery allows for whenOver.
      if (std::ranges::all_of(queries_, &CQuery::isOver)) stop(request_);
    };
    queries_.push_back(std::move(query));
    // A request with two scopes comes here twice and stores the same pointer again. Without an
    // entry the container would be gone as soon as the script's call returns.
    sm_running[request_] = shared_from_this();
  }

  void call(const char* method, CAgg::Vector values) const {
    QSContext context = QSHFT::contextOfObject(target_);
    const ScriptBracket bracket(context);
    if (QSHFT::valueType(scriptProperty(target_, method)) == kQSUndefined) return;  // not all care for removals
    const ScriptArguments arguments(context, {});
    for (CAgg& value : values) {
      QSValue argument = QSHFT::newValue(context, kEngineOwns);
      CAggToQSVal(argument, value);
      QSHFT::addArgument(arguments, argument);
    }
    // An exception in the script's method is reported and goes no further, so the lookup
    // continues.
    if (!QSObjectSafeCall(target_, method, arguments, QSHFT::newValue(context, kEngineOwns)))
      QSHFT::reportException(context);
  }

  const ScriptObject request_, target_;
  std::vector<std::unique_ptr<CQuery>> queries_;
};

bool stopMethod(QSObject request, const char*, QSArguments, QSValue) {
  CJSDiscoveryContainer::stop(request);
  return true;
}

// Stopping needs no privilege, unlike the two methods that hand out request objects.
constexpr MemberOf<AnyObject> kOfRequest[] = {method<&stopMethod, Access::anybody>("stop")};

// The container is not in sm_running yet: the caller must hold it until add has been called.
std::shared_ptr<CJSDiscoveryContainer> newRequest(const char* className, QSObject target, QSValue result) {
  QSObject request = QSHFT::newObject(QSHFT::contextOfValue(result), kEngineOwns, className, nullptr);
  if (!request) raiseHostError(kErrorNoMemory);
  addMembers(request, kOfRequest);
  QSHFT::setValueObject(result, request);
  return std::make_shared<CJSDiscoveryContainer>(request, target);
}

// Without an array only the local link is asked. Elements that are not strings, and domains other
// than "local." and "", are skipped: ["", 5, "example.com"] gives DSScopeUnicast alone, and [5]
// gives nothing.
std::vector<DSRequestScope> scopesOf(QSObject domains) {
  if (!domains) return {DSScopeMulticast};
  std::vector<DSRequestScope> scopes;
  for (uint32_t i = 0, count = QSHFT::arrayLength(domains); i < count; ++i) {
    QSValue element = scriptProperty(domains, std::to_string(i).c_str());
    if (QSHFT::valueType(element) != kQSString) continue;
    const std::string_view domain = QSHFT::valueToBytes(element, kEngineOwns);
    if (domain == kLocalDomain) scopes.push_back(DSScopeMulticast);
    if (domain.empty()) scopes.push_back(DSScopeUnicast);
  }
  return scopes;
}

// Whatever a script has written, the libraries get valid UTF-8.
std::string utf8Of(HSText text) { return CEStr(text).utf8(); }

bool queryServices(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  HSText type = nullptr;
  QSObject target = nullptr, domains = nullptr;
  const QSParameter parameters[] = {
      {"cType", &type}, {"oAsync", &target}, {"aDomains", &domains, QSParameter::kOptional}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // Checked before newRequest, so a wrong argument starts no lookup.
  if (domains && !QSHFT::isArray(domains))
    return QSHFT::raiseError(object, name, arguments, kQSBadArguments, 0, nullptr);
  const auto container = newRequest("DiscoveryQuery", target, result);
  // When no scope is left, the container goes with this function, and the script gets a request
  // object whose stop has nothing to do.
  for (const DSRequestScope scope : scopesOf(domains)) container->query(scope, utf8Of(type));
  return true;
}

bool resolveService(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  HSText type = nullptr, domain = nullptr, service = nullptr;
  QSObject target = nullptr;
  const QSParameter parameters[] = {
      {"cType", &type}, {"cDomain", &domain, QSParameter::kOptional}, {"cService", &service}, {"oResult", &target}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  newRequest("DiscoveryResolve", target, result)->resolve(utf8Of(type), utf8Of(domain), utf8Of(service));
  return true;
}

constexpr MemberOf<AnyObject> kMembers[] = {
    method<&queryServices, Access::privileged>("queryServices"),
    method<&resolveService, Access::privileged>("resolveService"),
};

bool js_discovery_module_callback(QSContext context, void*) {
  const ScriptBracket bracket(context);
  QSObject global = QSHFT::globalObject(context);
  // Both objects get the same methods, and one that could not be made does not keep the other from
  // getting them.
  for (QSObject object : {FindOrNewScriptObject(global, "SOAP"),
                          QSAddObjectProperty(FindOrNewScriptObject(global, "Net"), "Net.Discovery", "Discovery")})
    if (object) addMembers(object, kMembers);
  return true;
}

class CJSDiscoveryModule : public CModule {
  bool init() override {
    QSHFT::registerContextProcedure(&js_discovery_module_callback, nullptr);
    return true;
  }
};

std::optional<CJSDiscoveryModule> gModule;

}  // namespace

void JSDiscoveryInit() {
  setenv("AVAHI_COMPAT_NOWARN", "1", 0);  // else the multicast library advertises itself on the terminal
  gModule.emplace();
}

// The order matters: destroying the containers and the requests of other plug-ins gives up their
// resolver threads, and only then can waitForThreads find them all. After that no thread of a
// lookup runs code of this plug-in.
void JSDiscoveryTerm() {
  CJSDiscoveryContainer::sm_running.clear();
  EndServiceRequests();
  CDNS::waitForThreads();
  gModule.reset();
}
