#include "host/net/NetStart.h"

namespace viewer {

void provideNet() {
  provideInternetDates();
  provideLinks();
  provideUrls();
  provideClients();
  provideRequests();
  provideSiteAccess();
  provideLogInDialog();
  provideDigests();
  provideXFA();
}

}  // namespace viewer
