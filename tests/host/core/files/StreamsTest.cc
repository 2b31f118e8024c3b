/*
 * Drives the read and write streams through callbacks and checks what passes through them. Source
 * hands out its text in limited portions and records the smallest request and the number of
 * closes, so the read tests see both what arrives and how it was asked for. The write test lets
 * the sink, its close procedure or both fail, and looks at what closing the stream raises.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/files/Streams.h"

namespace {

struct Source {
  std::string rest;
  int32_t atMost;  // bytes a call
  int32_t smallestRequest = INT32_MAX;
  int closed = 0;
  bool fails = false;

  // Gives the least of what is left, what is asked for and atMost, and drops it from rest: with
  // 10000 bytes left, a request of 4096 and atMost 1000 it gives 1000. Once rest is empty it gives
  // 0.
  static int32_t read(void* buffer, int32_t count, void* data) {
    auto& source = *static_cast<Source*>(data);
    source.smallestRequest = std::min(source.smallestRequest, count);
    if (source.fails) return -5;
    const size_t size = std::min({source.rest.size(), size_t(count), size_t(source.atMost)});
    std::memcpy(buffer, source.rest.data(), size);
    source.rest.erase(0, size);
    return int32_t(size);
  }
  static void close(void* data) { ++static_cast<Source*>(data)->closed; }

  HSStream open() {
    HSStreamProcedures procedures;
    procedures.read = &read;
    procedures.close = &close;
    return HavrSupport::openRecordReadStream(&procedures, this);
  }
};

TEST(ReadStreams, serveSmallReadsFromLargeBlocks) {
  std::string all(10000, 0);
  // Neighbouring bytes differ and the pattern repeats only after 256 bytes, so a lost or doubled
  // byte shows.
  for (size_t index = 0; index < all.size(); ++index) all[index] = char(index * 7);
  for (int32_t atMost : {1, 1000, 100000}) {
    Source source{all, atMost};
    const HSStream stream = source.open();
    std::string got;
    char buffer[5000];
    // These reads ask for 5011 bytes together, so readToEnd has to go on in the middle of the
    // text.
    for (int32_t size : {1, 3, 5000, 7})
      if (const int32_t count = HavrSupport::readStream(buffer, 1, size, stream); count > 0)
        got.append(buffer, size_t(count));
    got += viewer::readToEnd(stream);
    HavrSupport::closeStream(stream);
    EXPECT_EQ(got, all) << atMost;
    EXPECT_GE(source.smallestRequest, 1024);
    EXPECT_EQ(source.closed, 1);
  }
}

TEST(ReadStreams, passFailuresOnAndStillClose) {
  Source source{"abc", 100};
  source.fails = true;
  const HSStream stream = source.open();
  char byte;
  EXPECT_EQ(HavrSupport::readStream(&byte, 1, 1, stream), -5);
  HavrSupport::closeStream(stream);
  EXPECT_EQ(source.closed, 1);
}

TEST(WriteStreams, raiseWhatFailedAtTheEndAndCloseOnce) {
  const struct { bool writeFails, closeRaises; } cases[] = {{false, false}, {true, false}, {false, true}, {true, true}};
  // Lambdas turn into plain function pointers only without captures, so what they share with the
  // test is static and set anew for each case.
  static int closed;
  static bool raises;
  for (const auto& [writeFails, closeRaises] : cases) {
    closed = 0;
    raises = closeRaises;
    const HSStream stream =
        HavrSupport::openProcedureWriteStream([](const void*, int32_t count, void* fails) { return fails ? 0 : count; },
                                              [](void*) {
                                                ++closed;
                                                if (raises) viewer::raise(77);
                                              },
                                              writeFails ? &closed : nullptr);
    EXPECT_EQ(HavrSupport::writeStream("abc", 1, 3, stream), 3);  // held back until the stream closes
    // A short write comes to light only here, and the close procedure must still run once, even
    // when both fail.
    EXPECT_EQ(viewer::shielded([&] { HavrSupport::closeStream(stream); }), !writeFails && !closeRaises);
    EXPECT_EQ(closed, 1);
  }
}

}  // namespace
