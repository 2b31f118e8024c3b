// The conversation in which the host loads a plug-in: PluginMain, set-up, handshake, call-backs.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline constexpr uint32_t kHandshakeVersion = 0x00020000;

// Filled by the plug-in when the host calls its handshake procedure. The host calls exportTables
// for all plug-ins, then importTables, then initialise; a plug-in that answers false stays
// inactive, but its unload is still called.
struct HandshakeRecord {
  uint32_t size = sizeof(HandshakeRecord);
  HSAtom extensionName = kNoAtom;
  bool (*exportTables)() = nullptr;
  bool (*importTables)() = nullptr;
  bool (*initialise)() = nullptr;
  bool (*unload)() = nullptr;
};

struct SetupRecord {
  uint32_t handshakeVersion = kHandshakeVersion;
  uint32_t coreVersion = 0;
  HSExtension extension = nullptr;
  HFT core = nullptr;
  bool (*handshake)(uint32_t handshakeVersion, HandshakeRecord* record) = nullptr;  // written by the plug-in
};

using SetupProcedure = bool(uint32_t handshakeVersion, SetupRecord* record);

struct PlatformData {
  void* moduleHandle = nullptr;  // the plug-in's own, as dlopen gave it
};

// The one entry point of a plug-in, exported with C linkage as "PluginMain". It answers the
// handshake version that it speaks, at most the host's, and its set-up procedure.
using PluginMainProcedure = bool(uint32_t hostVersion, uint32_t* version, SetupProcedure** setup,
                                 PlatformData* platform);
inline constexpr const char* kPluginMainName = "PluginMain";
