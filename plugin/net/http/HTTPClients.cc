#include "plugin/net/http/HTTPClients.h"

#include "host/api/HavrSupport.h"
#include "plugin/net/http/CUnderWay.h"
#include "plugin/net/http/HTTPAuthentication.h"

namespace {

constexpr int32_t kFiveMinutes = 300'000;

int32_t newClient(Wirola::AuthenticationProcedure* authenticate, EFSClientMode mode) {
  const int32_t client = Wirola::newClient("Mozilla/3.0 (compatible; Havrela Marqel 8.0)", "*/*", 5);
  if (client == kNoEFSClient) return client;
  if (authenticate) {
    Wirola::enableAuthentication(client, 1);
    Wirola::setAuthenticationProcedure(client, authenticate);
    Wirola::enableProxyAuthentication(client, 1);
    Wirola::setProxyAuthenticationProcedure(client, authenticate);
  } else {
    Wirola::setClientAuthentication(client, 0);
  }
  Wirola::setClientMode(client, mode);
  if (mode == kEFSRequestClient) {
    constexpr int32_t kConnecting[] = {kFiveMinutes, 0};
    const EFSTimeLimits limits{.connecting = kConnecting, .silence = kFiveMinutes};
    Wirola::setTimeLimits(client, &limits);
  }
  return client;
}

void deleteClient(int32_t& client) {
  if (client != kNoEFSClient) Wirola::deleteClient(std::exchange(client, kNoEFSClient));
}

}  // namespace

void HTTPClientsInit() {
  if (!HavrSupport::isTableValid(gWirolaHFT)) return;
  Wirola::start();
  gMarqelEFSClientID = newClient(&DoAuthentication, kEFSFileClient);
  gEFSClientIDs = {newClient(&InteractiveAuthCB, kEFSRequestClient), newClient(&InteractiveAuthCB, kEFSRequestClient),
                   newClient(nullptr, kEFSRequestClient)};
}

void QuitNotificationProc(void*) {
  if (!gWirolaHFT) return;
  CUnderWay::endAll();
  deleteClient(gMarqelEFSClientID);
  for (int32_t& client : gEFSClientIDs) deleteClient(client);
  Wirola::stop();
  gWirolaHFT = nullptr;
}
