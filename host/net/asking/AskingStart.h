// What of host/net/ asks the person or serves scripts.
#pragma once

namespace viewer {

void provideSiteAccess();
void provideLogInDialog();
void provideDigests();
void provideXFA();

inline void provideAsking() {
  provideSiteAccess();
  provideLogInDialog();
  provideDigests();
  provideXFA();
}

}  // namespace viewer
