// Table "SOAP", served by Marqel: web services, shared resources and the review tracker for other plug-ins.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gSOAPHFT = nullptr;

namespace SOAP {

// --- Web services, in the encoded style ----------------------------------------------------------
// Waits for the reply. Answers a new cabinet: the body of the reply, or the one entry "error" with "type", "error" and
// "text".
HOST_OPERATION(gSOAPHFT, 1, request, HSCabinet(const char* url, HSCabinet body));
// The procedure is called once, with the body of the reply or with "type", "error" and "text". It copies what it keeps.
using ResponseProcedure = void(HSCabinet response, void* clientData);
HOST_OPERATION(gSOAPHFT, 2, requestAsync,
               void(const char* url, HSCabinet body, ResponseProcedure* procedure, void* clientData));
// Both do nothing and answer 0.
HOST_OPERATION(gSOAPHFT, 3, connect, int32_t());
HOST_OPERATION(gSOAPHFT, 4, call, int32_t());
// These turn any name into the key of a cabinet, and back. The caller destroys the new texts.
HOST_OPERATION(gSOAPHFT, 5, encodeString, HSText(HSText name));
HOST_OPERATION(gSOAPHFT, 6, decodeString, HSText(HSText key));

}  // namespace SOAP
