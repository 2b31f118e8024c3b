#include "host/net/requests/Clients.h"

#include <tuple>

#include "host/net/NetStart.h"

namespace viewer {
namespace {

using CookieKey = std::tuple<std::string, std::string, std::string>;  // site, folder and name

struct Memory {
  std::map<int32_t, std::shared_ptr<Client>> clients;
  int32_t nextId = 0;
  std::map<std::string, LogIn> offered;
  std::map<CookieKey, std::string> cookies;
};

Memory& memory() {
  static Memory& instance = *new Memory;
  return instance;
}

int32_t newClient(const char* userAgent, const char* accept, int32_t) {
  if (!userAgent || !accept) return kNoEFSClient;
  memory().clients[memory().nextId] = std::make_shared<Client>(Client{userAgent, accept});
  return memory().nextId++;
}

// The client's requests may live on, but must not call into the plug-in that has given it up.
void deleteClient(int32_t id) {
  if (const auto gone = memory().clients.extract(id)) gone.mapped()->servers = gone.mapped()->proxies = {};
}

template <Client::Authentication Client::*Side>
void setProcedure(int32_t id, Wirola::AuthenticationProcedure* procedure) {
  if (const auto client = findClient(id)) (*client.*Side).procedure = procedure;
}

template <Client::Authentication Client::*... Sides>
void enable(int32_t id, int32_t on) {
  if (const auto client = findClient(id)) (((*client.*Sides).isOn = on), ...);
}

void setTimeLimits(int32_t id, const EFSTimeLimits* limits) {
  const auto client = findClient(id);
  if (!client || !limits) return;
  if (limits->connecting && limits->connecting[0] > 0)
    client->longestConnecting = std::chrono::milliseconds(limits->connecting[0]);
  if (limits->silence > 0) client->longestSilence = std::chrono::milliseconds(limits->silence);
}

std::optional<CookieKey> keyOf(const char* url, const char* cookie) {
  const std::optional<Address> address = url && cookie ? Address::of(url) : std::nullopt;
  if (!address) return std::nullopt;
  const std::string_view text = cookie;
  return CookieKey{address->site, address->folder(), text.substr(0, text.find('='))};
}

}  // namespace

std::shared_ptr<Client> findClient(int32_t id) {
  const auto found = memory().clients.find(id);
  return found == memory().clients.end() ? nullptr : found->second;
}

void offerLogIn(const Address& address) {
  if (address.logIn) memory().offered[address.site] = *address.logIn;
}

std::optional<LogIn> offeredLogIn(const std::string& site) {
  const auto found = memory().offered.find(site);
  return found == memory().offered.end() ? std::nullopt : std::optional(found->second);
}

std::string cookiesFor(const Address& address) {
  std::string all;
  for (const auto& [key, cookie] : memory().cookies)
    if (const auto& [site, folder, name] = key; site == address.site && address.path.starts_with(folder))
      all.append(all.empty() ? "" : "; ").append(cookie);
  return all;
}

void provideClients() {
  HostTable& table = *gWirolaHFT;
  table.provide<Wirola::newClient, &newClient>();
  table.provide<Wirola::deleteClient, &deleteClient>();
  table.provide<Wirola::setAuthenticationProcedure, &setProcedure<&Client::servers>>();
  table.provide<Wirola::setProxyAuthenticationProcedure, &setProcedure<&Client::proxies>>();
  table.provide<Wirola::enableAuthentication, &enable<&Client::servers>>();
  table.provide<Wirola::enableProxyAuthentication, &enable<&Client::proxies>>();
  table.provide<Wirola::setClientAuthentication, &enable<&Client::servers, &Client::proxies>>();
  table.provide<Wirola::setTimeLimits, &setTimeLimits>();
  table.provide<Wirola::setClientMode, [](int32_t id, EFSClientMode mode) {
    if (const auto client = findClient(id)) client->mode = mode;
  }>();
  table.provide<Wirola::prepareCookie, [](const char* url, const char* cookie) {
    if (const auto key = keyOf(url, cookie)) memory().cookies.erase(*key);
  }>();
  table.provide<Wirola::setCookie, [](const char* url, const char* cookie) {
    if (const auto key = keyOf(url, cookie)) memory().cookies[*key] = cookie;
  }>();
}

}  // namespace viewer
