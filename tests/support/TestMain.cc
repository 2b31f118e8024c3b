// The main() of every test program: starts the host, without a window, in this process, with a
// home folder of its own, so that nobody's settings are read or changed.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "host/app/StartHost.h"
#include "host/plugins/PluginLoader.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/sync/SynchronizerHome.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  char home[] = "/tmp/marqel-test-XXXXXX";
  const char* const givenHome = getenv("MARQEL_TEST_HOME");  // of a person in a Cast
  if (!givenHome && !mkdtemp(home)) return 2;
  setenv("HOME", givenHome ? givenHome : home, 1);
  for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
    unsetenv(folder);                                   // they lie in the home folder then
  setenv("LC_ALL", "C.UTF-8", 1);                       // whatever is spoken here
  setenv("GTK_IM_MODULE", "gtk-im-context-simple", 1);  // whichever others are installed
  unsetenv("DISPLAY");  // a test that wants a window starts a display of its own: see TestScreen.h
  for (const char* bus : {"DBUS_SESSION_BUS_ADDRESS", "XDG_RUNTIME_DIR"}) unsetenv(bus);  // viewers are strangers then
  viewer::startHost();
  viewer::answerFromQueues();
  const int result = RUN_ALL_TESTS();
  viewer::announceQuit();
  viewer::endPlugins();
  endSynchronizer();
  std::error_code ignored;  // a program that was started there may still write its last
  if (!givenHome) std::filesystem::remove_all(home, ignored);
  return result;
}
