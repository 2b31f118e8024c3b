/*
 * Takes http and https addresses apart with the URL parser of libcurl. Address::of escapes the
 * text, parses it, moves user and password into logIn and deletes them from the parsed URL before
 * reading the other parts, so `url` and `site` are without them. It answers nothing for other
 * schemes or for what libcurl refuses. withoutLogIn does the same removal on text, even when that
 * cannot be parsed.
 */
#include "host/net/Address.h"

#include <curl/curl.h>
#include <glib.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "host/core/PercentEscapes.h"

namespace viewer {
namespace {

std::string partOf(CURLU* parts, CURLUPart which, unsigned flags = 0) {
  char* text = nullptr;
  // A part that is absent, such as a port, is an error for libcurl and becomes an empty string
  // here.
  const std::string part = curl_url_get(parts, which, &text, flags) == CURLUE_OK ? text : "";
  curl_free(text);
  return part;
}

// The server stands behind the last "@": a name or a password may hold others.
std::string withEscapedLogIn(std::string url) {
  const size_t end = url.find_first_of("/?#", url.find("//") + 2), last = url.rfind('@', end);
  for (size_t at = last; last != url.npos && (at = url.rfind('@', at - 1)) != url.npos;) url.replace(at, 1, "%40");
  return url;
}

}  // namespace

std::optional<Address> Address::of(const std::string& url) {
  if (!looksLikeAddress(url)) return std::nullopt;
  const std::unique_ptr<CURLU, void (*)(CURLU*)> owner(curl_url(), &curl_url_cleanup);
  CURLU* const parts = owner.get();
  const std::string escaped = percentEscaped(withEscapedLogIn(url), ":/?#[]@!$&'()*+,;=%");
  if (curl_url_set(parts, CURLUPART_URL, escaped.c_str(), 0) != CURLUE_OK) return std::nullopt;

  Address address;
  // Decoding turns the "%40" from withEscapedLogIn back into "@". A password without a user name
  // is not kept.
  if (std::string user = partOf(parts, CURLUPART_USER, CURLU_URLDECODE); !user.empty())
    address.logIn = {std::move(user), partOf(parts, CURLUPART_PASSWORD, CURLU_URLDECODE)};
  // Must stand between reading the login above and reading the whole URL below.
  for (const CURLUPart secret : {CURLUPART_USER, CURLUPART_PASSWORD}) curl_url_set(parts, secret, nullptr, 0);
  address.url = partOf(parts, CURLUPART_URL);
  address.server = partOf(parts, CURLUPART_HOST, CURLU_PUNYCODE);
  std::ranges::transform(address.server, address.server.begin(), &g_ascii_tolower);
  if (const std::string port = partOf(parts, CURLUPART_PORT, CURLU_NO_DEFAULT_PORT); !port.empty())
    address.server += ":" + port;
  address.port = std::atoi(partOf(parts, CURLUPART_PORT, CURLU_DEFAULT_PORT).c_str());
  address.site = partOf(parts, CURLUPART_SCHEME) + "://" + address.server;
  address.path = partOf(parts, CURLUPART_PATH);
  return address;
}

bool looksLikeAddress(std::string_view text) {
  const auto beginsWith = [text](std::string_view start) {
    return text.size() >= start.size() && g_ascii_strncasecmp(text.data(), start.data(), start.size()) == 0;
  };
  return beginsWith("http://") || beginsWith("https://");
}

// In an address that cannot be read, the password may hold anything, a "/" too.
std::string withoutLogIn(std::string_view text) {
  if (!looksLikeAddress(text)) return std::string(text);
  const size_t start = text.find("//") + 2;
  const size_t end = Address::of(std::string(text)) ? text.find_first_of("/?#", start) : text.npos;
  const size_t at = text.rfind('@', end);
  return std::string(text.substr(0, start)).append(text.substr(at == text.npos ? start : at + 1));
}

}  // namespace viewer
