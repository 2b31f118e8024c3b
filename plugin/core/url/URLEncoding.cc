#include "plugin/core/url/URLEncoding.h"

#include <array>

namespace {

using EscapedBytes = std::array<bool, 256>;

constexpr EscapedBytes controlsAnd(std::string_view printable, bool highBytes = true) {
  EscapedBytes escaped{};
  for (int byte = 0; byte <= 0x20; ++byte) escaped[std::size_t(byte)] = true;
  escaped[0x7F] = true;
  for (int byte = 0x80; byte <= 0xFF; ++byte) escaped[std::size_t(byte)] = highBytes;
  for (char c : printable) escaped[static_cast<unsigned char>(c)] = true;
  return escaped;
}

constexpr EscapedBytes kInValue = controlsAnd("\"#$%&/:;<=>?@[\\]^`{|}~");
constexpr EscapedBytes kInURL = controlsAnd("\"#%<>[\\]^`{}~");
constexpr EscapedBytes kInURLWithFragment = controlsAnd("\"%<>[\\]^`{}~");
constexpr EscapedBytes kInRequestLine = controlsAnd("", false);

int hexValue(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  return -1;
}

// The byte that the escape at this place stands for, or -1 when there is none.
int escapedByte(std::string_view text, std::size_t at) {
  if (text[at] != '%' || at + 2 >= text.size()) return -1;
  const int high = hexValue(text[at + 1]), low = hexValue(text[at + 2]);
  return high < 0 || low < 0 ? -1 : high * 16 + low;
}

std::string encode(std::string_view text, const EscapedBytes& escaped) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string result;
  result.reserve(text.size() + text.size() / 4);
  for (std::size_t at = 0; at < text.size(); ++at) {
    const auto byte = static_cast<unsigned char>(text[at]);
    if (!escaped[byte] || escapedByte(text, at) >= 0) {
      result += text[at];
    } else {
      result += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return result;
}

// Tells through wellFormed whether every "%" began an escape.
std::string decode(std::string_view url, Escapes escapes, bool& wellFormed) {
  std::string result;
  result.reserve(url.size());
  wellFormed = true;
  for (std::size_t at = 0; at < url.size(); ++at) {
    const int byte = escapedByte(url, at);
    if (byte < 0) {
      wellFormed = wellFormed && url[at] != '%';
      result += url[at];
    } else if (byte < 0x80 && escapes == Escapes::kOnlyHigh) {
      result += url.substr(at, 3);
      at += 2;
    } else {
      result += static_cast<char>(byte);
      at += 2;
    }
  }
  return result;
}

}  // namespace

std::string PercentEncodeRFC1738(std::string_view text) { return encode(text, kInValue); }
std::string PercentEncodeURL(std::string_view url) { return encode(url, kInURL); }
std::string PercentEncodeURLExceptHash(std::string_view url) { return encode(url, kInURLWithFragment); }
std::string PercentEncodeControls(std::string_view text) { return encode(text, kInRequestLine); }

std::string PercentDecodeURL(std::string_view url, Escapes escapes) {
  bool wellFormed;
  return decode(url, escapes, wellFormed);
}

std::optional<std::string> PercentDecodeURLStrictly(std::string_view url, Escapes escapes) {
  bool wellFormed;
  std::string bytes = decode(url, escapes, wellFormed);
  if (!wellFormed) return std::nullopt;
  return bytes;
}
