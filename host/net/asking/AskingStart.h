// What of host/net/ asks the person or serves scripts.
#pragma once

namespace viewer {

void provideSiteAccess();
void provideLogInDialog();
void provideDigests();
void provideXFA();
void provideTyping();

inline void provideAsking() {
  provideSiteAccess();
  provideLogInDialog();
  provideDigests();
  provideXFA();
  provideTyping();
}

}  // namespace viewer
