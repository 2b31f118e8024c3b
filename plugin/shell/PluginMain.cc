#include "plugin/shell/PluginMain.h"

#include <algorithm>

#include "host/api/Core.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/shell/HandshakeCallbacks.h"
#include "plugin/shell/HostTables.h"

bool PluginMain(uint32_t hostVersion, uint32_t* version, SetupProcedure** setup, PlatformData* platform) {
  gHandle = platform->moduleHandle;
  *version = std::min(hostVersion, kHandshakeVersion);
  *setup = &PISetupSDK;
  return true;
}

bool PISetupSDK(uint32_t handshakeVersion, SetupRecord* record) {
  if (handshakeVersion != kHandshakeVersion || record->handshakeVersion != kHandshakeVersion) return false;
  gCoreHFT = record->core;
  gExtensionID = record->extension;
  record->handshake = &PIHandshake;
  return acquireSetupTables();
}

bool PIHandshake(uint32_t handshakeVersion, HandshakeRecord* record) {
  if (handshakeVersion != kHandshakeVersion) return false;
  record->extensionName = Core::atomFromText("Marqel");
  record->exportTables = &HandshakeExportTables;
  record->importTables = &HandshakeImportTables;
  record->initialise = &HandshakeInit;
  record->unload = &HandshakeUnload;
  return true;
}
