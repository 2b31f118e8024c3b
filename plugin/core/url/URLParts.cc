/*
 * Takes URLs apart by cutting views out of them; nothing is decoded on the way. miCrackUrl works
 * from both ends: fragment and query come off the back, then the scheme off the front. What
 * remains goes to filePath for file URLs, to splitAuthority when it starts with "//", and else is
 * the path as it stands. cutTail shortens the text it is given, so the order of the cuts matters.
 * URLWithoutLogin does its own search and also takes text that miCrackUrl would refuse.
 */
#include "plugin/core/url/URLParts.h"

#include <algorithm>
#include <array>
#include <optional>

#include "plugin/core/text/miText.h"

namespace {

constexpr int32_t kHighestPort = 65535;

// Cuts the text at the place and gives back what was behind it, that place included.
std::string_view cutTail(std::string_view& text, std::size_t at) {
  // Without the separator the text stays whole and the tail is empty, so callers can pass the
  // result of find() unchecked.
  if (at == std::string_view::npos) return {};
  std::string_view tail = text.substr(at);
  text = text.substr(0, at);
  return tail;
}

URLScheme schemeOfName(std::string_view name) {
  struct Known {
    std::string_view name;
    URLScheme scheme;
  };
  constexpr std::array<Known, 5> kKnown{{{"http", URLScheme::kHTTP},
                                         {"https", URLScheme::kHTTPS},
                                         {"file", URLScheme::kFile},
                                         {"ftp", URLScheme::kFTP},
                                         {"smb", URLScheme::kSMB}}};
  for (const Known& known : kKnown)
    if (miSameUrlText(name, known.name, true)) return known.scheme;
  return URLScheme::kUnknown;
}

// Takes the scheme and its colon off the text, when there is one.
void takeScheme(std::string_view& rest, miUrlParts& parts) {
  const std::size_t end = std::size_t(std::find_if_not(rest.begin(), rest.end(),
                                                       [](char c) {
                                                         return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
                                                                (c >= '0' && c <= '9') || c == '+' || c == '.' ||
                                                                c == '-';
                                                       }) -
                                      rest.begin());
  // A "/" ends the run before any colon, so "a/b:c" has no scheme. "host:80/x" does have one:
  // "host", of unknown type, with "80/x" as its path.
  if (end == 0 || end == rest.size() || rest[end] != ':') return;
  parts.scheme = rest.substr(0, end);
  parts.schemeType = schemeOfName(parts.scheme);
  rest.remove_prefix(end + 1);
}

// The digits that the text begins with; nothing when the number is no port.
std::optional<int32_t> portNumber(std::string_view text) {
  int32_t port = 0;
  for (char c : text) {
    if (c < '0' || c > '9') break;
    port = port * 10 + (c - '0');
    // Checked after every digit: port is at most 65535 before the next one, so the sum stays below
    // 655360 and cannot overflow, however many digits follow.
    if (port > kHighestPort) return std::nullopt;
  }
  return port;
}

// Reads "user:password@host:port".
bool splitAuthority(std::string_view authority, miUrlParts& parts) {
  // The last "@" counts, but the first ":" in front of it: "u:p:q@r@h" gives user "u", password
  // "p:q@r" and host "h".
  if (const std::size_t at = authority.rfind('@'); at != std::string_view::npos) {
    parts.user = authority.substr(0, at);
    authority.remove_prefix(at + 1);
    if (std::string_view password = cutTail(parts.user, parts.user.find(':')); !password.empty())
      parts.password = password.substr(1);
  }
  // Colons inside brackets are passed over: "[::1]:80" gives host "[::1]" and port 80.
  std::string_view port = cutTail(authority, authority.find(':', authority.starts_with('[') ? authority.find(']') : 0));
  parts.host = authority;
  // No colon, or nothing behind it: the port that the caller put in before stays.
  if (port.size() <= 1) return true;
  const std::optional<int32_t> number = portNumber(port.substr(1));
  parts.port = number.value_or(0);
  return number.has_value();
}

// The path in what follows "file:"; empty when there is none. Such URLs were written by many programs in many ways.
std::string_view filePath(std::string_view rest) {
  const std::size_t slashes = std::min(rest.find_first_not_of('/'), rest.size());
  if (slashes < 2) return rest;
  if (slashes == 3 || slashes == 4) return rest.substr(2);
  if (slashes == 5) return filePath(rest.substr(3));
  const std::string_view afterTwo = rest.substr(2);
  if (slashes > 5) return afterTwo;

  const std::size_t slash = afterTwo.find('/');
  if (slash == std::string_view::npos) return afterTwo;  // file://name
  if (miSameUrlText(afterTwo.substr(0, slash), "localhost", true))
    return afterTwo.substr(slash);                        // file://localhost/name
  // Exactly two slashes were counted, so afterTwo does not begin with one and slash is at least 1
  // here.
  if (afterTwo[slash - 1] == '|') return rest.substr(1);  // file://c|/name
  return rest;                                            // file://server/name
}

}  // namespace

bool miSameUrlText(std::string_view a, std::string_view b, bool ignoreCase) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [ignoreCase](char x, char y) {
    return x == y || (ignoreCase && miLowerCase(x) == miLowerCase(y));
  });
}

int32_t miDefaultPort(URLScheme scheme) {
  switch (scheme) {
    case URLScheme::kHTTP:
      return 80;
    case URLScheme::kHTTPS:
      return 443;
    case URLScheme::kFTP:
      return 21;
    default:
      return 0;
  }
}

URLResult miCrackUrl(std::string_view url, miUrlParts& parts) {
  miUrlParts found;
  std::string_view rest = url;
  found.fragment = cutTail(rest, rest.find('#'));
  found.query = cutTail(rest, rest.find('?'));
  takeScheme(rest, found);
  const bool hasAuthority = rest.starts_with("//");

  if (found.schemeType == URLScheme::kFile) {
    found.path = filePath(rest);
    if (found.path.empty()) return kURLMalformed;
  } else if (hasAuthority) {
    rest.remove_prefix(2);
    found.port = miDefaultPort(found.schemeType);
    found.path = cutTail(rest, rest.find('/'));
    if (!splitAuthority(rest, found)) return kURLMalformed;
    if (found.host.empty() && found.schemeType != URLScheme::kUnknown) return kURLMalformed;
  } else {
    if (found.schemeType != URLScheme::kUnknown) {  // "http:name" is a relative URL
      found.schemeType = URLScheme::kNone;
      found.scheme = {};
    }
    found.path = rest;
  }
  parts = found;
  return kURLDone;
}

std::string URLWithoutLogin(std::string_view url) {
  const std::size_t slashes = url.find("://");
  if (slashes == url.npos) return std::string(url);
  const std::size_t server = slashes + 3;
  const std::size_t at = url.substr(0, url.find_first_of("/?#", server)).rfind('@');
  if (at == url.npos || at < server) return std::string(url);
  return std::string(url.substr(0, server)).append(url.substr(at + 1));
}
