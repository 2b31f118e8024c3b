/*
 * Asks the host for the path of the plug-in's file and cuts it at the last "/"; a path without one
 * gives an empty folder.
 */
#include "plugin/platform/unix/PluginLocation.h"

#include "host/api/Unix.h"
#include "plugin/core/PluginIdentity.h"

std::string mdGetAppDir() {
  const std::string path = Unix::pluginPath(gExtensionID);
  const std::size_t slash = path.rfind('/');
  return slash == std::string::npos ? "" : path.substr(0, slash);
}

CHSPathName miCreatePathNameOfPluginBinary() { return CHSPathName::fromPlatformPath(Unix::pluginPath(gExtensionID)); }
