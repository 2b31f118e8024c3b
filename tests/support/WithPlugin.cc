#include "tests/support/WithPlugin.h"

#include "host/plugins/PluginLoader.h"
#include "plugin/shell/PluginMain.h"

void WithPlugin::SetUpTestSuite() {
  static const bool started = viewer::loadLinkedPlugin(&PluginMain) && viewer::startPlugins();
  ASSERT_TRUE(started) << "the plug-in did not start";
}
