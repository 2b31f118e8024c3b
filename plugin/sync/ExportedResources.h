// The resource manager as other plug-ins get it: the operations of host/api/SOAPResources.h.
#pragma once

#include "host/api/SOAPResources.h"

int32_t HFTCreateResourceRoot(const char* urn);
int32_t HFTGetResourceID(const char* url);
int32_t HFTAddResource(int32_t parent, const char* url, int32_t unused, int32_t state);
void HFTSetResourceState(int32_t id, int32_t state);
// The caller sets info->size beforehand; when it is less than the full size, info is left
// untouched. The list of dependencies is a copy that the caller owns.
void HFTGetResourceInfo(int32_t id, SOAPResourceInfo* info);
HSCabinet HFTGetResourceContents(const char* url);
void HFTRemoveResource(int32_t parent, int32_t child);
void HFTRegisterNotificationHandler(SOAPResourceHandler* handler, void* clientData);
// clientData alone decides which registration ends; handler is not compared.
void HFTUnregisterNotificationHandler(SOAPResourceHandler* handler, void* clientData);
// The text is a copy on the host's heap.
char* HFTGetResourceURI(int32_t id);
bool HFTSynchronizerIsAvailable();
bool HFTSynchronizerForceStart();
bool HFTSynchronizerIsRunning();

void ExportedResourcesTerm();  // forgets the handlers
