/*
 * Hashes the same 40,000 bytes once by reading a stream and once by writing into one, and expects
 * equal digests.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/HavrSupport.h"
#include "plugin/core/MD5.h"

TEST(MD5, OfStreams) {
  const std::string data(40'000, 'x');
  MD5Digest read, written;
  const HSStream source = HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size()));
  EXPECT_EQ(MD5DigestCalcFromHSStm_common(source, read), 40'000);
  HavrSupport::closeStream(source);

  MD5Context context;
  const HSStream sink = MD5CreateHSStm_common(context);
  HavrSupport::writeStream(data.data(), 1, int32_t(data.size()), sink);
  HavrSupport::closeStream(sink);
  MD5Final_common(written, context);
  EXPECT_EQ(read, written);
  EXPECT_FALSE(MD5DigestIsNull_common(read));

  // The context is used again without being set up anew, so the final call must leave it ready for
  // another message. The expected bytes are the well-known digest of "abc".
  MD5Update_common(context, "abc", 3);
  MD5Final_common(written, context);
  const MD5Digest ofABC = {0x90, 0x01, 0x50, 0x98, 0x3C, 0xD2, 0x4F, 0xB0,
                           0xD6, 0x96, 0x3F, 0x7D, 0x28, 0xE1, 0x7F, 0x72};
  EXPECT_EQ(written, ofABC);
}
