// Table "Pathlet": links that lead out of the viewer.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPTHFT = nullptr;

struct PTTargetWindow {
  uint32_t size = sizeof(PTTargetWindow);
  const char* target = "_blank";
};

namespace Pathlet {

// Opens the document at an http or https address for review: on "QRMFileSys". False when that fails.
HOST_OPERATION(gPTHFT, 7, openUrl, bool(HVDoc from, const char* url));
// Opens an http, https or file URL and ignores any other. A PDF file on a server opens as with openUrl.
HOST_OPERATION(gPTHFT, 1000, openUrlInBrowser, void(const char* url, const PTTargetWindow* window));

}  // namespace Pathlet

namespace HavrViewUserInterface {

// A URL of the program's own scheme runs the command that it names; any other goes to the browser.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1281, runURLCommand, void(const char* url));

}  // namespace HavrViewUserInterface
