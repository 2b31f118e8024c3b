// Bytes as Base64 or hexadecimal text and back: in streams of the host, or a whole string at once.
//
// Base64 is written without line breaks. In reading it, white space is skipped, any other foreign character ends the
// piece that it came in, and an incomplete last group is dropped. A foreign hexadecimal digit counts as 0.
#pragma once

#include "plugin/core/text/CEStr.h"

enum class FilterEncoding { kBase64 = 0, kHex = 1 };

// New streams, for the caller to close. With `close` that closes the given stream too.
HSStream EncodeHSStmRd(HSStream source, FilterEncoding encoding, bool close);
HSStream DecodeHSStmRd(HSStream source, FilterEncoding encoding, bool close);
// Closing one of these writes the rest, and raises when that fails.
HSStream EncodeHSStmWr(HSStream target, FilterEncoding encoding, bool close);
HSStream DecodeHSStmWr(HSStream target, FilterEncoding encoding, bool close);

// The bytes of the text as they are stored; the result is a text of one byte a character.
CEStr EncodeString(const CEStr& bytes, FilterEncoding encoding);
CEStr DecodeString(const CEStr& text, FilterEncoding encoding);
