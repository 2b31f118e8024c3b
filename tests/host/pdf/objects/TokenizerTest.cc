/*
 * Turns short pieces of PDF content into tokens, writes these back as one line and compares it
 * with the expected line. The helper hands out one byte a call, so tokens have to be put together
 * across many reads.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/core/files/Streams.h"
#include "host/pdf/objects/Tokenizer.h"

namespace {

// All tokens in one line: i and f before numbers (fixed ones in 1/65536), s before strings.
std::string tokensOf(std::string_view text) {
  // One byte a call, as some sources give them.
  const HSStream stream = viewer::openReadStream([text](void* buffer, int32_t) mutable {
    if (text.empty()) return 0;
    *static_cast<char*>(buffer) = text[0];
    text.remove_prefix(1);
    return 1;
  });
  const viewer::StreamCloser closer(stream);
  std::string all;
  // The comma reads a token before the condition looks at its kind, so the end token stops the
  // loop without being written.
  for (PDToken token; PDModel::nextToken(stream, 1, nullptr, &token), token.kind != kTokenEnd;) {
    const std::string value = token.kind == kTokenInteger  ? "i" + std::to_string(token.number)
                              : token.kind == kTokenReal   ? "f" + std::to_string(token.number)
                              : token.kind == kTokenString ? "s" + std::string(token.text, size_t(token.length))
                                                           : std::string(token.text, size_t(token.length));
    all += (all.empty() ? "" : " ") + value;
  }
  return all;
}

TEST(Tokenizer, readsDefaultAppearances) {
  // 1.5 comes as 1.5 * 65536 = 98304, a number too large for 32 bits as the largest that fits, and
  // a string that is not closed without the s, so not as a string token.
  const struct {
    const char *text, *tokens;
  } cases[] = {
      {"0 0 1 rg /Helv 12 Tf", "i0 i0 i1 rg /Helv i12 Tf"},
      {"1.5/F#201(a\\)b)Tj[3 -.5]<<>>", "f98304 /F 1 sa)b Tj [ i3 f-32768 ] << >>"},
      {"true null <41 42>'", "true null sAB '"},
      {"99999999999 +7 % a comment\n q", "i2147483647 i7 q"},
      {"(never closed", "(never closed"},
      {")", ")"},
      {"", ""},
  };
  for (const auto& [text, tokens] : cases) EXPECT_EQ(tokensOf(text), tokens) << text;
  // Of the 5000 letters 256 are kept; the others are skipped up to the parenthesis, so Tj is still
  // a token of its own.
  EXPECT_EQ(tokensOf("(" + std::string(5000, 'x') + ") Tj"), "s" + std::string(256, 'x') + " Tj");
}

}  // namespace
