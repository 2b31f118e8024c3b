/*
 * Runs six providers in a row; those of the folder asking have their own function, provideAsking.
 */
#include "host/net/NetStart.h"

#include "host/net/documents/ReviewDocuments.h"

namespace viewer {

void provideNet() {
  provideInternetDates();
  provideLinks();
  provideReviewFileSystem();
  provideUrls();
  provideClients();
  provideRequests();
}

}  // namespace viewer
