/*
 * Computes MD5 digests with a GLib checksum: updates in as many portions as needed, then
 * MD5Final_common, which also resets the context. The two stream functions feed a context from a
 * read stream or from what is written to a stream.
 */
#include "plugin/core/MD5.h"

#include <glib.h>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

void MD5Context::Free::operator()(_GChecksum* checksum) const { g_checksum_free(checksum); }

MD5Context::MD5Context() : checksum(g_checksum_new(G_CHECKSUM_MD5)) {}

bool MD5DigestIsNull_common(const MD5Digest& digest) { return digest == MD5Digest{}; }

void MD5Init_common(MD5Context& context) { g_checksum_reset(context.checksum.get()); }

void MD5Update_common(MD5Context& context, const void* bytes, std::size_t length) {
  g_checksum_update(context.checksum.get(), static_cast<const guchar*>(bytes), gssize(length));
}

void MD5Final_common(MD5Digest& digest, MD5Context& context) {
  gsize size = digest.size();
  g_checksum_get_digest(context.checksum.get(), digest.data(), &size);
  // GLib takes no more bytes once the digest was read, so the reset makes the context usable
  // again.
  MD5Init_common(context);
}

int64_t MD5DigestCalcFromHSStm_common(HSStream stream, MD5Digest& digest) {
  MD5Context context;
  int64_t total = 0;
  char block[16 * 1024];
  // The 1 only lets the loop begin; count is set anew before it is added to total, and the final 0
  // adds nothing.
  for (int32_t count = 1; count > 0; total += count) {
    count = HavrSupport::readStream(block, 1, sizeof block, stream);
    if (count < 0) raiseHostError(kErrorGeneric);  // half a stream has no digest
    MD5Update_common(context, block, std::size_t(count));
  }
  MD5Final_common(digest, context);
  return total;
}

HSStream MD5CreateHSStm_common(MD5Context& context) {
  const auto write = [](const void* bytes, int32_t count, void* context) {
    MD5Update_common(*static_cast<MD5Context*>(context), bytes, std::size_t(count));
    return count;
  };
  return HavrSupport::openProcedureWriteStream(write, nullptr, &context);
}
