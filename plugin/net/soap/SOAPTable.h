// Web services for other plug-ins: what stands behind the first operations of host/api/SOAP.h.
#pragma once

#include "host/api/SOAP.h"

HSCabinet CSOAPRequest(const char* url, HSCabinet request);
void CSOAPAsyncRequest(const char* url, HSCabinet request, SOAP::ResponseProcedure* procedure, void* clientData);
inline int32_t CSOAPConnect() { return 0; }
inline int32_t CSOAPCall() { return 0; }
HSText CSOAPEncodeString(HSText text);
HSText CSOAPDecodeString(HSText key);
