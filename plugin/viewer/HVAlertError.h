// Tells the person what went wrong, in the host's words for the error code.
#pragma once

#include <cstdint>
#include <string>

#include "host/api/HostTypes.h"

// The message appears in the window of the document, if there is one. Codes of severity 3, a cancel for example, are
// not shown. Made for catch blocks: raises nothing.
void HVAlertError(HVDoc document, int32_t code);

// The host's words for the error code. Ask right after the failure: the host keeps the details of the last one only.
std::string HVErrorText(int32_t code);
