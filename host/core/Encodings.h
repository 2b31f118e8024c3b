// Conversion between bytes of any encoding and UTF-16 in machine order.
//
// Encodings are named by C strings, compared by content without case: "PDFDocEncoding", "UTF-8",
// "Shift-JIS", and every name that the C library knows. Null is the platform's, which is UTF-8.
#pragma once

#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

inline constexpr HSEncoding kPDFDocEncoding = "PDFDocEncoding";
inline constexpr HSEncoding kPlatformEncoding = "UTF-8";

// Bytes that cannot be read become U+FFFD. Raises for an encoding that nobody knows.
std::u16string decoded(std::string_view bytes, HSEncoding encoding);
std::u16string fromUTF8(std::string_view bytes);

struct Encoded {
  std::string bytes;
  bool complete = true;  // false when "?" stands for characters that the encoding lacks
};
Encoded encoded(std::u16string_view units, HSEncoding encoding);
std::string toUTF8(std::u16string_view units);

// Answers the lasting name of an encoding, or null when nobody knows it.
HSEncoding encodingOfName(const char* name);
// Answers the 8-bit encoding in which fonts and keyboards of a script have their characters.
HSEncoding encodingOfScript(int32_t script);
// Answers PDFDocEncoding when it suffices, else the encoding of a script, else UTF-8.
HSEncoding bestEncoding(std::u16string_view units);
// Answers the script that most characters belong to; the hint decides for characters that several share.
int32_t bestScript(std::u16string_view units, int32_t hint);

}  // namespace viewer
