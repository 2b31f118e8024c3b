// Finds services with DNS-SD, on the local link (CRendezvous) or through the system's resolver (CDNS).
//
//   query_ = CreateDiscoveryClient(DSScopeMulticast)->startQuery("ipp", [](CAgg& added, CAgg& removed) { ... });
//
// A back end only produces records. The CQuery hands them to its owner in idle time, and ends the lookup when it is
// destroyed, which its own callback may do. What cannot be started or finds nothing reports nothing.
#pragma once

#include <chrono>
#include <functional>
#include <memory>

#include "host/api/SOAPDiscovery.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/net/discovery/CLookUp.h"

class CQuery {
 public:
  // Called on every idle turn. Each set is void, or has {name, type, domain} under the name of every instance.
  using QueryCallback = std::function<void(CAgg& added, CAgg& removed)>;
  // Called with "target", "port" and the pairs of the TXT record; the record is void when the time is up.
  using ResolveCallback = std::function<void(CAgg& result)>;

  CQuery(std::unique_ptr<CLookUp> lookUp, QueryCallback callback);
  CQuery(std::unique_ptr<CLookUp> lookUp, ResolveCallback callback);
  ~CQuery();
  CQuery(const CQuery&) = delete;
  CQuery& operator=(const CQuery&) = delete;

  bool isOver() const { return !lookUp_; }  // all has been told
  std::function<void()> whenOver;           // may destroy this

 private:
  static constexpr int32_t kIdlePeriod = 20;

  static void ConsumerProc(void* query);
  void consume();

  std::unique_ptr<CLookUp> lookUp_;
  const QueryCallback queryCallback_;
  const ResolveCallback resolveCallback_;
  const std::shared_ptr<int> life_ = std::make_shared<int>();
};

class CDiscover {
 public:
  static constexpr std::chrono::seconds kUsualTimeout{60};

  virtual ~CDiscover() = default;

  // The type is the bare name: "ipp" for _ipp._tcp.
  std::unique_ptr<CQuery> startQuery(const std::string& type, CQuery::QueryCallback callback) const {
    return std::make_unique<CQuery>(browse(type), std::move(callback));
  }
  // The name is the one that a query has reported.
  std::unique_ptr<CQuery> startResolve(const std::string& type, const std::string& domain, const std::string& name,
                                       std::chrono::seconds timeout, CQuery::ResolveCallback callback) const {
    return std::make_unique<CQuery>(resolve(type, domain, name, timeout), std::move(callback));
  }

 protected:
  static std::string registrationType(const std::string& type) { return "_" + type + "._tcp"; }

 private:
  virtual std::unique_ptr<CLookUp> browse(const std::string& type) const = 0;
  virtual std::unique_ptr<CLookUp> resolve(const std::string& type, const std::string& domain, const std::string& name,
                                           std::chrono::seconds timeout) const = 0;
};

inline constexpr const char* kLocalDomain = "local.";

std::unique_ptr<CDiscover> CreateDiscoveryClient(DSRequestScope scope);  // null for both, and for what is no scope
