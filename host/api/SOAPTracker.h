// More of the table "SOAP": tabs of the Review Tracker, and feeds in them that a plug-in makes itself.
//
// The tracker copies the records, but not what they point to: that has to last as long as Marqel runs. It passes over a
// record of another size. Registrations hold for every window that opens later, and cannot be taken back.
#pragma once

#include "host/api/SOAP.h"

struct RSTrackerContainerParam {
  uint32_t size = sizeof(RSTrackerContainerParam);
  const char* containerID = nullptr;  // a URN
  HSText title = nullptr;
  HVIconBundle icon = nullptr;  // the tab shows it in place of the title
  int32_t order = 0;            // the lowest positive one comes first; the others are appended
};

enum RSSourceNotification : int32_t {
  kSourceRegistered = 1,  // its resource is there now
  kSourcePublish = 3,
};

struct RSTrackerSourceParam {
  uint32_t size = sizeof(RSTrackerSourceParam);
  const char* containerID = nullptr;
  const char* sourceURL = nullptr;
  int32_t reserved = 0;
  void (*proc)(RSSourceNotification notification, void* clientData) = nullptr;  // not called without client data
  void* clientData = nullptr;
};

namespace SOAP {

HOST_OPERATION(gSOAPHFT, 36, registerTrackerContainer, void(const RSTrackerContainerParam* container));
HOST_OPERATION(gSOAPHFT, 37, registerTrackerSource, void(const RSTrackerSourceParam* source));
// The cabinet, a channel record, stays the caller's. Nothing happens while the window is closed.
HOST_OPERATION(gSOAPHFT, 38, publishTrackerSource, void(int32_t id, HSCabinet channel));

}  // namespace SOAP
