/*
 * Checks Base64 and hex in both directions against one table, each time as a string, as a read
 * stream and as a write stream, which must all agree. Data come and go in single bytes, so a
 * filter that counts on whole groups would fail. A filter may hold bytes back until it is closed,
 * so results and failures are judged after the close.
 */
#include "host/api/HavrSupport.h"
#include "host/core/files/Streams.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/xml/CFilter.h"
#include "tests/plugin/xml/XMLText.h"

namespace {

using namespace std::string_literals;

class CFilterTest : public WithPlugin {};

constexpr FilterEncoding kBase64 = FilterEncoding::kBase64, kHex = FilterEncoding::kHex;

// Gives one byte a call however large the buffer is, and 0 at the end. The lambda is mutable
// because the position lives in its own copy.
HSStream byteByByte(const std::string& bytes) {
  return NewReadStream([bytes, next = size_t(0)](char* buffer, int32_t) mutable {
    return next < bytes.size() ? (*buffer = bytes[next++], 1) : 0;
  });
}

TEST_F(CFilterTest, stringsAndStreamsAgreeHoweverTheDataComeIn) {
  // Decoding Base64 skips white space and ignores what follows the padding. In hex the G ends the
  // data, and the lone 4 before it counts as 40; were G skipped, the last byte would be 47.
  const struct {
    FilterEncoding encoding;
    bool encodes;
    std::string in, out;
  } cases[] = {{kBase64, true, "", ""},
               {kBase64, true, "\0\xFF"s, "AP8="},
               {kBase64, true, "abcd", "YWJjZA=="},
               {kBase64, false, "\r\n  YW Jj\n    ZA==\n", "abcd"},
               {kBase64, false, "AP8=YW", "\0\xFF"s},
               {kHex, true, "\0\xAB"s, "00AB"},
               {kHex, false, "aB4G7", "\xAB\x40"}};
  for (const auto& [encoding, encodes, in, out] : cases) {
    SCOPED_TRACE(in);
    EXPECT_EQ((encodes ? EncodeString : DecodeString)(CEStr(in, EStrEncoding::pdfDoc), encoding).bytes(), out);
    EXPECT_EQ(HostStream((encodes ? EncodeHSStmRd : DecodeHSStmRd)(byteByByte(in), encoding, true)).readToEnd(), out);
    std::string written;
    HSStream target = viewer::openWriteStream([&](const void* bytes, int32_t count) {
      written.append(static_cast<const char*>(bytes), size_t(count));
      return count;
    });
    HSStream filter = (encodes ? EncodeHSStmWr : DecodeHSStmWr)(target, encoding, true);
    for (const char& byte : in) EXPECT_EQ(HavrSupport::writeStream(&byte, 1, 1, filter), 1);
    HavrSupport::closeStream(filter);
    EXPECT_EQ(written, out);
  }
  // The star ends the data: YWJj gives abc, and the single Z left over has only six bits, too few
  // for a byte.
  EXPECT_EQ(DecodeString("YWJjZ*A==", kBase64), "abc");
}

TEST_F(CFilterTest, longWritesGoOutOnceAndFailuresShow) {
  size_t written = 0;
  bool isFull = false;
  const auto open = [&] {
    return EncodeHSStmWr(viewer::openWriteStream([&](const void*, int32_t count) {
                           return isFull ? -1 : (written += size_t(count), count);
                         }),
                         kBase64, true);
  };
  // 30,000 bytes are 10,000 groups of three, hence 40,000 characters without padding. A block
  // written twice or lost would change the sum.
  const std::string bytes(30'000, 'x');
  HSStream filter = open();
  EXPECT_EQ(HavrSupport::writeStream(bytes.data(), 1, 30'000, filter), 30'000);
  HavrSupport::closeStream(filter);
  EXPECT_EQ(written, 40'000u);

  isFull = true;
  filter = open();
  // One byte does not fill a group of three, so the full target is met only when closing writes
  // the rest.
  HavrSupport::writeStream("x", 1, 1, filter);
  EXPECT_FALSE(guarded([&] { HavrSupport::closeStream(filter); }));
}

}  // namespace
