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

HOST_OPERATION(gSOAPHFT, 27, createResourceRoot, int32_t(const char* urn));
HOST_OPERATION(gSOAPHFT, 28, resourceID, int32_t(const char* url));
HOST_OPERATION(gSOAPHFT, 29, addResource, int32_t(int32_t parent, const char* url, int32_t unused, int32_t state));
HOST_OPERATION(gSOAPHFT, 30, setResourceState, void(int32_t id, int32_t state));
// If the record's size is too small, nothing is written into it. The caller frees the dependencies.
HOST_OPERATION(gSOAPHFT, 31, resourceInfo, void(int32_t id, SOAPResourceInfo* info));
// Answers a new cabinet with the channel record, or null for a URL that is not known.
HOST_OPERATION(gSOAPHFT, 32, resourceContents, HSCabinet(const char* url));
HOST_OPERATION(gSOAPHFT, 33, removeResource, void(int32_t parent, int32_t child));
// The handler is told of the resources that are in use. The client data alone identify a registration.
HOST_OPERATION(gSOAPHFT, 34, registerResourceHandler, void(SOAPResourceHandler* handler, void* clientData));
HOST_OPERATION(gSOAPHFT, 35, unregisterResourceHandler, void(SOAPResourceHandler* handler, void* clientData));
// Answers a string on the host heap, which is empty for an id that is not known.
HOST_OPERATION(gSOAPHFT, 39, resourceURI, char*(int32_t id));
HOST_OPERATION(gSOAPHFT, 40, synchronizerIsAvailable, bool());
HOST_OPERATION(gSOAPHFT, 41, startSynchronizer, bool());  // answers the same
// True once a start was tried, whatever came of it.
HOST_OPERATION(gSOAPHFT, 42, synchronizerIsRunning, bool());

}  // namespace SOAP
