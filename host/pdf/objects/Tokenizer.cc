/*
 * Reads one PDF token at a time from a stream of the host and turns it into a PDToken. readToken
 * feeds qpdf's tokenizer byte by byte, nextToken sorts the result into the kinds of the interface,
 * and provideTokenizer puts nextToken into the host's table. Between calls only the stream's
 * position carries over.
 */
#include "host/pdf/objects/Tokenizer.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <limits>
#include <qpdf/QPDFTokenizer.hh>

#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/core/files/Streams.h"

namespace viewer {
namespace {

QPDFTokenizer::Token readToken(HSStream stream) {
  QPDFTokenizer tokenizer;
  tokenizer.allowEOF();
  QPDFTokenizer::Token token;
  bool readTooFar = false;
  char extra;
  do {
    char byte;
    const int32_t count = readStream(stream, &byte, 1);
    if (count < 0) raise(kErrorGeneric, "The contents cannot be read.");
    if (count > 0) {
      tokenizer.presentCharacter(byte);
    } else {
      tokenizer.presentEOF();
    }
  } while (!tokenizer.getToken(token, readTooFar, extra));
  // Many tokens end only at the byte behind them: in "12/F" the slash ends the 12. It goes back,
  // as it begins the next token.
  if (readTooFar) unreadByte(stream);
  return token;
}

int32_t integerOf(const std::string& text) {
  // from_chars takes a minus but no plus.
  const char* begin = text.data() + (text.starts_with('+') ? 1 : 0);
  int32_t value = 0;
  const auto result = std::from_chars(begin, text.data() + text.size(), value);
  if (result.ec != std::errc::result_out_of_range) return value;
  // Numbers out of range become the nearest limit: 99999999999 gives 2147483647.
  return *begin == '-' ? std::numeric_limits<int32_t>::min() : std::numeric_limits<int32_t>::max();
}

}  // namespace

PDToken nextToken(HSStream stream) {
  const QPDFTokenizer::Token read = readToken(stream);
  const std::string& text = read.getValue();
  PDToken token;
  // Longer texts are cut off, with one byte of the array to spare.
  token.length = int32_t(std::min(text.size(), sizeof token.text - 1));
  std::memcpy(token.text, text.data(), size_t(token.length));
  switch (read.getType()) {
    case QPDFTokenizer::tt_eof:
      token.kind = kTokenEnd;
      break;
    case QPDFTokenizer::tt_integer:
      token.kind = kTokenInteger;
      token.number = integerOf(text);
      break;
    case QPDFTokenizer::tt_real:
      token.kind = kTokenReal;
      token.number = fixedOfText(text);
      break;
    case QPDFTokenizer::tt_string:
      token.kind = kTokenString;
      break;
    default:
      // Names, operators, brackets and broken tokens alike; the text tells them apart.
      token.kind = kTokenWord;
  }
  return token;
}

void provideTokenizer() {
  gPDModelHFT->provide<PDModel::nextToken, [](HSStream stream, int32_t, void*, PDToken* token) {
    if (!stream || !token) raise(kErrorBadParameter);
    *token = nextToken(stream);
  }>();
}

}  // namespace viewer
