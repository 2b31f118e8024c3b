// Table "HavrScriptInterface": which encoding suits a text. Optional; asked for on first use.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrScriptInterfaceHFT = nullptr;

namespace HavrScriptInterface {

// Takes text in UTF-16BE without a byte-order mark, its length in bytes, and the encoding to prefer.
HOST_OPERATION(gHavrScriptInterfaceHFT, 1, bestEncoding,
               HSEncoding(const uint8_t* text, int32_t length, HSEncoding preferred));

}  // namespace HavrScriptInterface
