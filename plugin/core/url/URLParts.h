// What a URL is made of. Stores, reviews and the HTTP client ask here for server, path and login.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class URLScheme : int32_t { kUnknown = 0, kHTTP = 1, kHTTPS = 2, kFTP = 3, kFile = 4, kNone = 5, kSMB = 6 };

// Results of the functions that take URLs apart and put them together.
enum URLResult : int32_t { kURLDone = 0, kURLMalformed = -5 };

// Views into the URL that was split; they live as long as it does.
struct miUrlParts {
  URLScheme schemeType = URLScheme::kNone;
  std::string_view scheme;  // without its colon
  std::string_view user;
  std::string_view password;
  std::string_view host;
  int32_t port = 0;  // the scheme's own when none is written; 0 when it has none either
  std::string_view path;
  std::string_view query;     // with its "?"
  std::string_view fragment;  // with its "#"
};

// Server and login are found where an HTTP client finds them, so that no URL can name one server to
// us and another one to it. IPv6 addresses in brackets are not understood. The parts are set only on
// success.
URLResult miCrackUrl(std::string_view url, miUrlParts& parts);

// The URL without "user:password@", as it may be shown and stored.
std::string URLWithoutLogin(std::string_view url);

// The port of a URL that names none: 80, 443, 21 or 0.
int32_t miDefaultPort(URLScheme scheme);

// Case means that of the letters A to Z, whatever the locale.
bool miSameUrlText(std::string_view a, std::string_view b, bool ignoreCase);
