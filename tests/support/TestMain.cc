// The main() of every test program: starts the host, without a window, in this process.
#include <gtest/gtest.h>

#include "host/app/StartHost.h"
#include "host/plugins/PluginLoader.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  viewer::startHost();
  const int result = RUN_ALL_TESTS();
  viewer::announceQuit();
  viewer::endPlugins();
  return result;
}
