// Service discovery for other plug-ins: the selectors 10 to 13 of the table "SOAP" (host/api/SOAPDiscovery.h).
#pragma once

#include "host/api/SOAPDiscovery.h"

DSRequest QueryServices(HSText type, DSRequestScope scope, DSQueryProcedure* procedure, void* clientData);
DSRequest ResolveService(HSText type, HSText name, HSText domain, DSRequestScope scope, DSResolveProcedure* procedure,
                         void* clientData);
void* GetServiceInfo(void* service);
void StopServiceRequest(DSRequest request);

// Called before the plug-in is unloaded: stops the requests that nobody has stopped.
void EndServiceRequests();
