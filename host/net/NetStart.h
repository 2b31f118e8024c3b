// Fills the operations of host/net: one function for each subject, and one that calls them all.
#pragma once

namespace viewer {

void provideNet();

void provideInternetDates();
void provideLinks();
void provideUrls();
void provideClients();
void provideRequests();

}  // namespace viewer
