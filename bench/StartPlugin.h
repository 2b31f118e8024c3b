// The plug-in as the viewer starts it, once for all measurements that need it.
#pragma once

#include <cstdlib>

#include "host/plugins/PluginLoader.h"
#include "plugin/shell/PluginMain.h"

namespace bench {

inline void startPlugin() {
  static const bool started = viewer::loadLinkedPlugin(&PluginMain) && viewer::startPlugins();
  if (!started) std::abort();
}

}  // namespace bench
