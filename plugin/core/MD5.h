// MD5 digests, by which reviews recognise documents and comments. They protect nothing.
//
//   MD5Digest digest;
//   MD5DigestCalcFromHSStm_common(stream, digest);
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "host/api/HostTypes.h"

using MD5Digest = std::array<uint8_t, 16>;

bool MD5DigestIsNull_common(const MD5Digest& digest);  // all zero: none was made

// A digest in the making, which can be used again after MD5Final_common.
struct MD5Context {
  struct Free {
    void operator()(struct _GChecksum* checksum) const;
  };
  std::unique_ptr<struct _GChecksum, Free> checksum;

  MD5Context();
};

void MD5Init_common(MD5Context& context);  // begins anew
void MD5Update_common(MD5Context& context, const void* bytes, std::size_t length);
void MD5Final_common(MD5Digest& digest, MD5Context& context);

// Computes the digest of all that is left in the stream; answers how many bytes that was.
int64_t MD5DigestCalcFromHSStm_common(HSStream stream, MD5Digest& digest);
// A write stream that feeds the context, which must outlive it.
HSStream MD5CreateHSStm_common(MD5Context& context);
