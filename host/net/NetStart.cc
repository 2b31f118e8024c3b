#include "host/net/NetStart.h"

namespace viewer {

void provideNet() {
  provideInternetDates();
  provideLinks();
}

}  // namespace viewer
