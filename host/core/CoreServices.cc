/*
 * Registers the core's services for plug-ins, group by group. The tables must exist before, since
 * provideDates(), for one, reaches them through global pointers.
 */
#include "host/core/HostStart.h"

namespace viewer {

void provideCoreServices() {
  provideHeap();
  provideErrorTexts();
  provideFixedNumbers();
  provideStreams();
  provideFiles();
  provideFileNames();
  provideTexts();
  provideEncodings();
  provideCabinets();
  provideDates();
  provideUniqueIds();
  provideTablesOfPlugins();
  provideReplacedOperations();
  providePreferences();
  provideSpecialFolders();
}

}  // namespace viewer
