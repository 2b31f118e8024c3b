/*
 * Turns the findings of lookups into calls of plain procedures, each with the pointer its caller
 * gave. A request owns its CQuery objects, and sm_running owns the request under its own address,
 * which is the handle. It stays there, even after its lookups are over, until StopServiceRequest
 * or EndServiceRequests takes it out. The lookups report in idle time, so the handle is stored
 * before the first call.
 */
#include "plugin/net/discovery/CDSRequest.h"

#include "plugin/net/discovery/CDiscover.h"

class CDSRequest {
 public:
  CDSRequest(HSText type, void* user) : type_(CEStr(type).utf8()), user_(user) {}

  void query(DSRequestScope scope, DSQueryProcedure* procedure) {
    queries_.push_back(CreateDiscoveryClient(scope)->startQuery(type_, [=, this](CAgg& added, CAgg& removed) {
      // The copy keeps this object alive when the procedure stops its own request, since both
      // calls of tell still read queries_ afterwards.
      const std::shared_ptr<CDSRequest> self = sm_running.at(this);
      tell(procedure, DSOpAdd, added);
      tell(procedure, DSOpRemove, removed);
    }));
  }

  void resolve(DSRequestScope scope, const std::string& name, const std::string& domain,
               DSResolveProcedure* procedure) {
    // There is no client for DSScopeBoth. The request then has nothing to tell, but its caller
    // still gets a handle.
    if (const std::unique_ptr<CDiscover> client = CreateDiscoveryClient(scope))
      queries_.push_back(client->startResolve(type_, domain, name, CDiscover::kUsualTimeout,
                                              [=, this](CAgg& result) { tell(procedure, name, result); }));
  }

  void stop() { queries_.clear(); }

  // A request that is stopped while it tells of changes lives until it has noticed.
  static inline std::map<DSRequest, std::shared_ptr<CDSRequest>> sm_running;

 private:
  static int32_t scopeOf(const CAgg& record) {
    return record["domain"].toEStr() == kLocalDomain ? DSScopeMulticast : DSScopeUnicast;
  }

  void tell(DSQueryProcedure* procedure, DSRequestOp operation, CAgg& instances) const {
    for (const auto& [key, instance] : instances.toMap()) {
      // Empty as soon as the procedure has stopped the request, even in the middle of this loop;
      // the remaining instances are then left untold.
      if (queries_.empty()) return;
      // The info only gets what these locals hold, so they have to last until the procedure
      // returns.
      const CHSText type(type_), name = instance["name"].toCHSText(), domain = instance["domain"].toCHSText();
      _t_DSQueryInfo info{type.get(), name.get(), domain.get(), scopeOf(instance)};
      procedure(operation, &info, user_);
    }
  }

  void tell(DSResolveProcedure* procedure, const std::string& instance, const CAgg& result) const {
    const auto text = [&](const char* key) { return CHSText(result[key].toEStr().utf8()); };
    const CHSText type(type_), name(instance), domain = text("domain"), target = text("target"), path = text("path");
    _t_DSResolveInfo info{.type = type.get(),
                          .name = name.get(),
                          .domain = domain.get(),
                          .target = target.get(),
                          .port = uint16_t(result["port"].toHSInt32()),
                          .path = path.get(),
                          .scope = scopeOf(result)};
    procedure(&info, user_);
  }

  const std::string type_;
  void* const user_;
  std::vector<std::unique_ptr<CQuery>> queries_;
};

namespace {

DSRequest handleOf(std::shared_ptr<CDSRequest> request) {
  // Taken before the move, which leaves the pointer null.
  const DSRequest handle = request.get();
  CDSRequest::sm_running[handle] = std::move(request);
  return handle;
}

}  // namespace

DSRequest QueryServices(HSText type, DSRequestScope scope, DSQueryProcedure* procedure, void* clientData) {
  const auto request = std::make_shared<CDSRequest>(type, clientData);
  // DSScopeBoth starts two queries under one handle, so each of them reports what it finds by
  // itself.
  for (const DSRequestScope one : {DSScopeMulticast, DSScopeUnicast})
    if (scope == one || scope == DSScopeBoth) request->query(one, procedure);
  return handleOf(request);
}

DSRequest ResolveService(HSText type, HSText name, HSText domain, DSRequestScope scope, DSResolveProcedure* procedure,
                         void* clientData) {
  const auto request = std::make_shared<CDSRequest>(type, clientData);
  request->resolve(scope, CEStr(name).utf8(), CEStr(domain).utf8(), procedure);
  return handleOf(request);
}

void* GetServiceInfo(void* service) { return service; }

void StopServiceRequest(DSRequest request) {
  // An unknown handle, or one already stopped, extracts nothing. Otherwise the node holds the
  // request until stop has returned, and a query callback that is under way holds it longer.
  if (const auto running = CDSRequest::sm_running.extract(request)) running.mapped()->stop();
}

void EndServiceRequests() { CDSRequest::sm_running.clear(); }
