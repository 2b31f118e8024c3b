// Table "SOAP", served by Marqel: web services, shared resources and the review tracker for other plug-ins.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gSOAPHFT = nullptr;

namespace SOAP {

// --- Web services, in the encoded style ----------------------------------------------------------
// Waits for the reply. Answers a new cabinet: the body of the reply, or the one entry "error" with "type", "error" and
// "text".
inline constexpr HostOperation<&gSOAPHFT, 1, HSCabinet(const char* url, HSCabinet body)> request{"request"};
// The procedure is called once, with the body of the reply or with "type", "error" and "text". It copies what it keeps.
using ResponseProcedure = void(HSCabinet response, void* clientData);
inline constexpr HostOperation<&gSOAPHFT, 2,
                               void(const char* url, HSCabinet body, ResponseProcedure* procedure, void* clientData)>
    requestAsync{"requestAsync"};
// Both do nothing and answer 0.
inline constexpr HostOperation<&gSOAPHFT, 3, int32_t()> connect{"connect"};
inline constexpr HostOperation<&gSOAPHFT, 4, int32_t()> call{"call"};
// These turn any name into the key of a cabinet, and back. The caller destroys the new texts.
inline constexpr HostOperation<&gSOAPHFT, 5, HSText(HSText name)> encodeString{"encodeString"};
inline constexpr HostOperation<&gSOAPHFT, 6, HSText(HSText key)> decodeString{"decodeString"};

}  // namespace SOAP
