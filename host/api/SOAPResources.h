// More of the table "SOAP": the feeds and folders that the Synchronizer keeps, for other plug-ins. The id -1 means
// none.
//
// The first operation that needs the Synchronizer starts it.
#pragma once

#include "host/api/SOAP.h"

enum SOAPResourceState : int32_t {
  kResourceCreate = 1,
  kResourceRequest = 2,
  kResourceUpdate = 3,
  kResourceDelete = 4,
  kResourceSuspend = 5,  // as is any other number
};

struct SOAPResourceInfo {
  uint32_t size = sizeof(SOAPResourceInfo);
  int32_t id = -1;
  int32_t reserved = 0;
  int32_t state = kResourceSuspend;
  int32_t dependencyCount = 0;
  int32_t* dependencies = nullptr;  // at any depth; on the host heap, or null
  int32_t status = 0;               // of HTTP; 404 for a resource that this viewer has not met
};

// The record and its dependencies are good during the call.
using SOAPResourceHandler = void(int32_t id, const SOAPResourceInfo* info, void* clientData);

namespace SOAP {

inline constexpr HostOperation<&gSOAPHFT, 27, int32_t(const char* urn)> createResourceRoot{"createResourceRoot"};
inline constexpr HostOperation<&gSOAPHFT, 28, int32_t(const char* url)> resourceID{"resourceID"};
inline constexpr HostOperation<&gSOAPHFT, 29, int32_t(int32_t parent, const char* url, int32_t unused, int32_t state)>
    addResource{"addResource"};
inline constexpr HostOperation<&gSOAPHFT, 30, void(int32_t id, int32_t state)> setResourceState{"setResourceState"};
// If the record's size is too small, nothing is written into it. The caller frees the dependencies.
inline constexpr HostOperation<&gSOAPHFT, 31, void(int32_t id, SOAPResourceInfo* info)> resourceInfo{"resourceInfo"};
// Answers a new cabinet with the channel record, or null for a URL that is not known.
inline constexpr HostOperation<&gSOAPHFT, 32, HSCabinet(const char* url)> resourceContents{"resourceContents"};
inline constexpr HostOperation<&gSOAPHFT, 33, void(int32_t parent, int32_t child)> removeResource{"removeResource"};
// The handler is told of the resources that are in use. The client data alone identify a registration.
inline constexpr HostOperation<&gSOAPHFT, 34, void(SOAPResourceHandler* handler, void* clientData)>
    registerResourceHandler{"registerResourceHandler"};
inline constexpr HostOperation<&gSOAPHFT, 35, void(SOAPResourceHandler* handler, void* clientData)>
    unregisterResourceHandler{"unregisterResourceHandler"};
// Answers a string on the host heap, which is empty for an id that is not known.
inline constexpr HostOperation<&gSOAPHFT, 39, char*(int32_t id)> resourceURI{"resourceURI"};
inline constexpr HostOperation<&gSOAPHFT, 40, bool()> synchronizerIsAvailable{"synchronizerIsAvailable"};
inline constexpr HostOperation<&gSOAPHFT, 41, bool()> startSynchronizer{"startSynchronizer"};  // answers the same
// True once a start was tried, whatever came of it.
inline constexpr HostOperation<&gSOAPHFT, 42, bool()> synchronizerIsRunning{"synchronizerIsRunning"};

}  // namespace SOAP
