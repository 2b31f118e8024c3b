// The clients that carry the plug-in's requests. They live from its start until the viewer announces that it quits.
#pragma once

#include <array>

#include "host/api/Wirola.h"

// The client of the WebDAV file system: it asks the user with a dialog of its own.
inline int32_t gMarqelEFSClientID = kNoEFSClient;
// The clients of web services and scripts. The first two log in as InteractiveAuthCB does; the last never logs in.
inline std::array<int32_t, 3> gEFSClientIDs = {kNoEFSClient, kNoEFSClient, kNoEFSClient};

struct HTTPClient {
  int32_t id = gEFSClientIDs[0];
  void* data = nullptr;  // for its authentication procedure
};

void HTTPClientsInit();
// Requests that are under way end without a word. Afterwards gWirolaHFT is null, and no request can be made.
void QuitNotificationProc(void* = nullptr);
