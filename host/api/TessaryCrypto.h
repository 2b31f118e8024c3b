// Table "TessaryCrypto": digests. Optional: null where the host has none.
#pragma once

#include "host/api/HostTable.h"

inline HFT gTessaryCryptoHFT = nullptr;

namespace TessaryCrypto {

// Answers bytes on the host heap: 20 for "SHA1", 16 for "MD5". Null for any other algorithm.
HOST_OPERATION(gTessaryCryptoHFT, 1000, digest, char*(const void* bytes, size_t length, const char* algorithm));

}  // namespace TessaryCrypto
