/*
 * Talks to the multicast DNS daemon without a thread: each takeNews reads the socket for a short
 * while, and the library's callbacks, run from within that read, put records into records_. A
 * browse counts on how many networks an instance is seen, and reports the first and the last. A
 * resolve takes two steps, first the service and then the address of its host, with one connection
 * after the other in reference_. Callbacks get the request's address, so the connection is closed
 * before the request goes.
 */
#include "plugin/net/discovery/CRendezvous.h"

#include <arpa/inet.h>
#include <dns_sd.h>
#include <poll.h>

#include <utility>

namespace {

using Clock = std::chrono::steady_clock;

class CRendezvousRequest : public CLookUp {
 public:
  ~CRendezvousRequest() override { stop(); }

  News takeNews() override {
    serveSocket();
    return {.records = std::exchange(records_, {}), .isOver = !reference_};
  }

 protected:
  void stop() {
    if (reference_) DNSServiceRefDeallocate(std::exchange(reference_, nullptr));
  }

  DNSServiceRef reference_ = nullptr;  // null when the daemon refused, or has gone
  Records records_;

 private:
  // The library hands over one message at a time, and needs a moment to fetch the next.
  void serveSocket() {
    constexpr int kMoment = 5;  // milliseconds
    // The first poll does not wait, so a turn without news is short; after a message the next one
    // gets 5 milliseconds. The limit of 50 keeps a steady stream of messages from holding up the
    // idle turn, as it is checked before each poll.
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(50);
    for (int patience = 0; reference_ && Clock::now() < end; patience = kMoment) {
      pollfd socket{DNSServiceRefSockFD(reference_), POLLIN, 0};
      if (poll(&socket, 1, patience) <= 0) return;
      // Callbacks run inside this call, so they must not free reference_ themselves. An error
      // frees it here, which ends the loop and, for a browse, the lookup.
      if (DNSServiceProcessResult(reference_) != kDNSServiceErr_NoError) stop();
    }
  }
};

class CRendezvousQuery : public CRendezvousRequest {
 public:
  explicit CRendezvousQuery(const std::string& type) {
    // Anything but zero is an error, and reference_ must then be null, or stop would free what was
    // never opened.
    if (DNSServiceBrowse(&reference_, 0, kDNSServiceInterfaceIndexAny, type.c_str(), nullptr, &ProducerProc, this))
      reference_ = nullptr;
  }

 private:
  static void ProducerProc(DNSServiceRef, DNSServiceFlags flags, uint32_t, DNSServiceErrorType error, const char* name,
                           const char* type, const char* domain, void* query) {
    if (!error) static_cast<CRendezvousQuery*>(query)->producer(flags & kDNSServiceFlagsAdd, name, type, domain);
  }

  // The daemon tells of an instance once for each network that it is seen on.
  void producer(bool isAdded, const char* name, const char* type, const char* domain) {
    // On two networks the count goes 0, 1, 2 and only the first step is reported as added; going
    // back, only the step from 1 to 0 is reported as removed. A removal of something unknown gives
    // -1, which is not reported and is erased too.
    const auto networks = networks_.try_emplace({name, domain}, 0).first;
    if (isAdded ? networks->second++ == 0 : --networks->second == 0)
      records_.push_back(changeRecord(name, type, domain, isAdded));
    if (networks->second <= 0) networks_.erase(networks);
  }

  std::map<std::pair<std::string, std::string>, int> networks_;
};

class CRendezvousResolve : public CRendezvousRequest {
 public:
  CRendezvousResolve(const std::string& type, const std::string& domain, const std::string& name,
                     Clock::duration timeout)
      : deadline_(Clock::now() + timeout) {
    if (DNSServiceResolve(&reference_, 0, kDNSServiceInterfaceIndexAny, name.c_str(), type.c_str(), domain.c_str(),
                          &ProducerProc, this))
      reference_ = nullptr;
    wasRefused_ = !reference_;
  }

  News takeNews() override {
    if (wasRefused_) return {.records = {}, .isOver = true};
    News news = CRendezvousRequest::takeNews();
    if (!service_.empty() && !asksForAddress_) askForAddress();
    // Once the address has been asked for, a lost or refused connection ends the wait at once.
    // Before that, it lasts until the deadline.
    const bool mayCome = Clock::now() <= deadline_ && (reference_ || !asksForAddress_);
    if (news.records.empty() && mayCome) return {};
    if (news.records.empty()) {  // nobody can connect to it
      // What is left is the TXT pairs of a service without a known address, or an empty record
      // when no service has answered.
      service_.erase("target"), service_.erase("port");
      news.records.push_back(std::move(service_));
    }
    // A host may have several addresses; only the first is told.
    return {.records = {news.records.front()}, .isOver = true};
  }

 private:
  static void ProducerProc(DNSServiceRef, DNSServiceFlags, uint32_t network, DNSServiceErrorType error, const char*,
                           const char* target, uint16_t port, uint16_t txtLength, const unsigned char* txt,
                           void* request) {
    auto& resolve = *static_cast<CRendezvousResolve*>(request);
    // The first answer counts. A filled service_ also tells takeNews to go on to the address.
    if (error || !resolve.service_.empty()) return;
    // The port comes in network byte order: 631 is the bytes 0x02 0x77, which a little-endian
    // machine would read as 30466.
    resolve.service_ = serviceRecord(target, ntohs(port), {reinterpret_cast<const char*>(txt), txtLength});
    resolve.network_ = network;
  }

  // The host's name says nothing to whoever has no resolver for the local link.
  void askForAddress() {
    asksForAddress_ = true;
    // Closes the connection of the first step, which the call below would otherwise overwrite
    // without freeing it.
    stop();
    // Asks on the network where the service was found, as a name on the local link has meaning
    // only there.
    if (DNSServiceQueryRecord(&reference_, 0, network_, service_["target"].c_str(), kDNSServiceType_A,
                              kDNSServiceClass_IN, &AddressProc, this))
      reference_ = nullptr;
  }

  static void AddressProc(DNSServiceRef, DNSServiceFlags, uint32_t, DNSServiceErrorType error, const char*, uint16_t,
                          uint16_t, uint16_t length, const void* address, uint32_t, void* request) {
    char text[INET_ADDRSTRLEN];
    if (error || length != sizeof(in_addr) || !inet_ntop(AF_INET, address, text, sizeof text)) return;
    auto& resolve = *static_cast<CRendezvousResolve*>(request);
    resolve.service_["target"] = text;
    // A copy, so a further address that changes service_ leaves this record as it is.
    resolve.records_.push_back(resolve.service_);
  }

  // One limit for both steps together.
  const Clock::time_point deadline_;
  // Kept apart from reference_, which may also become null later, when there is still something to
  // report.
  bool wasRefused_, asksForAddress_ = false;
  Record service_;  // its target is the host's name until the address is known
  uint32_t network_ = 0;
};

}  // namespace

std::unique_ptr<CLookUp> CRendezvous::browse(const std::string& type) const {
  return std::make_unique<CRendezvousQuery>(registrationType(type));
}

std::unique_ptr<CLookUp> CRendezvous::resolve(const std::string& type, const std::string& domain,
                                              const std::string& name, std::chrono::seconds timeout) const {
  return std::make_unique<CRendezvousResolve>(registrationType(type), domain.empty() ? kLocalDomain : domain, name,
                                              timeout);
}
