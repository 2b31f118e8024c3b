// Table "SOAP", served by Marqel: finding the services of the network with DNS-SD.
#pragma once

#include "host/api/SOAP.h"

enum DSRequestScope : int32_t {
  DSScopeMulticast = 0,  // the local link
  DSScopeUnicast = 1,    // the system's resolver, in its default domain
  DSScopeBoth = 2,       // for queries only
};

enum DSRequestOp : int32_t { DSOpAdd = 0, DSOpRemove = 1 };

// Records and texts last as long as the call that brings them.
struct _t_DSQueryInfo {
  HSText type, name, domain;
  int32_t scope;  // DSScopeMulticast for the domain "local."
};

// A service. If it did not answer on the local link within a minute, its texts are empty and its port is 0.
struct _t_DSResolveInfo {
  HSText type, name, domain, target;
  uint16_t port;
  HSText path;
  int32_t scope;
  int32_t reserved = 0;
};

using DSRequest = class CDSRequest*;
using DSQueryProcedure = void(DSRequestOp operation, _t_DSQueryInfo* info, void* clientData);
using DSResolveProcedure = void(_t_DSResolveInfo* info, void* clientData);

namespace SOAP {

// The type is the bare name: "ipp" for _ipp._tcp. The procedures are called in idle time, until the request is stopped;
// one that finds nothing says nothing. Every request must be stopped, which its own procedure may do.
HOST_OPERATION(gSOAPHFT, 10, queryServices,
               DSRequest(HSText type, DSRequestScope scope, DSQueryProcedure* procedure, void* clientData));
HOST_OPERATION(gSOAPHFT, 11, resolveService,
               DSRequest(HSText type, HSText name, HSText domain, DSRequestScope scope, DSResolveProcedure* procedure,
                         void* clientData));
// Answers its argument.
HOST_OPERATION(gSOAPHFT, 12, serviceInfo, void*(void* service));
HOST_OPERATION(gSOAPHFT, 13, stopServiceRequest, void(DSRequest request));

}  // namespace SOAP
