/*
 * Asks the system's resolver one blocking question per lookup on a thread of its own, and hands
 * the records over once that thread has ended. A lookup destroyed earlier moves its thread into
 * gGivenUp, a list without a lock, so lookups must be destroyed on one and the same thread. Only
 * given-up threads are in that list, so waitForThreads has to come after the last lookup is gone.
 */
#include "plugin/net/discovery/CDNS.h"

#include <resolv.h>

#include <future>
#include <list>

#include "plugin/net/discovery/DNSAnswer.h"

namespace {

using Records = CLookUp::Records;

// The resolver with a state of its own, as the system has it configured now.
class Resolver {
 public:
  Resolver() : isReady_(res_ninit(&state_) == 0) {}
  ~Resolver() {
    if (isReady_) res_nclose(&state_);
  }
  Resolver(const Resolver&) = delete;
  Resolver& operator=(const Resolver&) = delete;

  std::string defaultDomain() const { return isReady_ && state_.dnsrch[0] ? state_.dnsrch[0] : ""; }

  DNSAnswer ask(const std::string& name, ns_type type) {
    std::vector<uint8_t> message(NS_MAXMSG);
    const int length = isReady_ ? res_nquery(&state_, name.c_str(), ns_c_in, type, message.data(), NS_MAXMSG) : 0;
    // A failure gives -1 and an oversized answer may give more than the buffer holds, so the
    // length is clamped to 0..NS_MAXMSG. A failure thus becomes an empty message.
    message.resize(std::size_t(std::clamp(length, 0, NS_MAXMSG)));
    return DNSAnswer(message);
  }

 private:
  // Must stay above isReady_, whose initializer fills it: the other way round, the zeroing here
  // would wipe what res_ninit has set up.
  struct __res_state state_ {};
  const bool isReady_;
};

Records findInstances(const std::string& type, const std::string& registrationType) {
  Resolver resolver;
  const std::string domain = resolver.defaultDomain();
  // For "ipp" and the domain "example.com" this is "_ipp._tcp.example.com."
  const std::string name = registrationType + "." + domain + (domain.ends_with('.') ? "" : ".");
  Records records;
  for (const std::string& instance : resolver.ask(name, ns_t_ptr).instances)
    records.push_back(CLookUp::changeRecord(instance, type, domain, true));
  return records;
}

Records findService(const std::string& name) {
  DNSAnswer answer = Resolver().ask(name, ns_t_any);
  Records records;
  // The name is written last, so it wins over a TXT pair with the key "name".
  for (const auto& [owner, service] : answer.services)
    records.emplace_back(CLookUp::serviceRecord(service.target, service.port, answer.txtData[owner]))["name"] = owner;
  return records;
}

// The future must be valid, and started with launch::async: a deferred one would never be ready.
bool hasEnded(const std::future<Records>& thread) {
  return thread.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// Destroying one of these waits for its thread, and the resolver cannot be interrupted.
std::list<std::future<Records>> gGivenUp;

class CDNSRequest : public CLookUp {
 public:
  explicit CDNSRequest(std::function<Records()> work) {
    try {
      thread_ = std::async(std::launch::async, std::move(work));
    } catch (const std::system_error&) {  // no thread, no answer
    }
  }
  ~CDNSRequest() override {
    if (thread_.valid()) gGivenUp.push_back(std::move(thread_));
    gGivenUp.remove_if(&hasEnded);
  }

  News takeNews() override {
    if (!thread_.valid()) return {.records = {}, .isOver = true};
    return hasEnded(thread_) ? News{.records = thread_.get(), .isOver = true} : News();
  }

 private:
  std::future<Records> thread_;
};

}  // namespace

void CDNS::waitForThreads() { gGivenUp.clear(); }

std::unique_ptr<CLookUp> CDNS::browse(const std::string& type) const {
  // The type is captured as a copy, because the thread may outlive the caller's string.
  return std::make_unique<CDNSRequest>([type] { return findInstances(type, registrationType(type)); });
}

std::unique_ptr<CLookUp> CDNS::resolve(const std::string&, const std::string&, const std::string& name,
                                       std::chrono::seconds) const {
  return std::make_unique<CDNSRequest>([name] { return findService(name); });
}
