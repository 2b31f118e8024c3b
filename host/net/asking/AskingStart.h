// Fills the operations of host/net/ that ask the person or serve scripts.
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
