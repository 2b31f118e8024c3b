// Fills the operations of host/net/ that ask the person or serve scripts.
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
