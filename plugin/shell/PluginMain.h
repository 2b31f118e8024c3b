// Where the host enters the plug-in.
#pragma once

#include "host/api/Handshake.h"

extern "C" [[gnu::visibility("default")]] bool PluginMain(uint32_t hostVersion, uint32_t* version,
                                                          SetupProcedure** setup, PlatformData* platform);

// Takes the host's tables. False when it is too old or lacks one that we cannot do without.
bool PISetupSDK(uint32_t handshakeVersion, SetupRecord* record);
// Tells the host our name and the callbacks that it goes on with.
bool PIHandshake(uint32_t handshakeVersion, HandshakeRecord* record);
