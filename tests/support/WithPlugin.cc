#include "tests/support/WithPlugin.h"

#include <cstdio>
#include <cstdlib>

#include "host/plugins/PluginLoader.h"
#include "plugin/shell/PluginMain.h"

void WithPlugin::SetUpTestSuite() {
  static const bool started = viewer::loadLinkedPlugin(&PluginMain) && viewer::startPlugins();
  if (started) return;
  // After a failure in this place GoogleTest skips the tests, and CTest takes that for a success.
  std::fputs("the plug-in did not start\n", stderr);
  std::_Exit(1);
}
