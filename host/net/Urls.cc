// URLs of any scheme for plug-ins: checked, resolved and split. Escapes stay.
#include <glib.h>

#include <algorithm>
#include <charconv>
#include <memory>
#include <string>

#include "host/api/Wirola.h"
#include "host/net/NetStart.h"

namespace viewer {
namespace {

// G_URI_FLAGS_ENCODED keeps the escapes: decoded, a "%2F" in a path could not be told from a real
// "/".
constexpr auto kAsItIs = GUriFlags(G_URI_FLAGS_PARSE_RELAXED | G_URI_FLAGS_ENCODED | G_URI_FLAGS_HAS_PASSWORD |
                                   G_URI_FLAGS_SCHEME_NORMALIZE);
constexpr std::string_view kThisMachine = "file://";

// Answers the reference as a whole URL; empty when there is no such URL.
std::string resolved(const char* base, const char* reference) {
  // Without a base, GLib accepts only a reference that has a scheme of its own.
  const std::unique_ptr<char, void (*)(void*)> url(g_uri_resolve_relative(base, reference, kAsItIs, nullptr), &g_free);
  return url ? url.get() : "";
}

bool handOut(std::string_view url, char* buffer, int32_t size) {
  // The size includes the closing null: nine characters need a buffer of ten. On failure the
  // buffer stays untouched.
  if (url.empty() || std::ssize(url) >= size) return false;
  buffer[url.copy(buffer, url.size())] = '\0';
  return true;
}

bool checkUrl(const char* reference, char* buffer, int32_t size) {
  std::string url = reference ? reference : "";
  if (url.starts_with('/') || url.starts_with('\\')) {
    std::ranges::replace(url, '\\', '/');
    url.insert(0, url.starts_with("//") ? "file:" : kThisMachine);
  }
  return handOut(resolved(nullptr, url.c_str()), buffer, size);
}

bool resolveUrl(const char* base, const char* reference, char* buffer, int32_t size) {
  if (!base || !reference) return false;
  if (*base != '/') return handOut(resolved(base, reference), buffer, size);
  // The path borrows a scheme for the resolving and loses it again: "/docs/a.pdf" and "b.pdf" give
  // "/docs/b.pdf". A reference with another scheme comes out as a whole URL.
  const std::string url = resolved((std::string(kThisMachine) + base).c_str(), reference);  // a bare path
  return handOut(url.substr(url.starts_with(kThisMachine) ? kThisMachine.size() : 0), buffer, size);
}

// Cuts the text at that place, and answers what lay behind the character there.
std::string_view cutAt(std::string_view& text, size_t place) {
  if (place == text.npos) return "";
  const std::string_view tail = text.substr(place + 1);
  text = text.substr(0, place);
  return tail;
}

EFSUrlParts::Part partOf(std::string_view text) { return {text.data(), int32_t(text.size())}; }

bool splitAuthority(std::string_view host, EFSUrlParts& parts) {
  // The last "@" counts, so one inside a password does not shift the host. "me:pw@host:8080" gives
  // "me", "pw", "host" and 8080.
  if (const size_t at = host.rfind('@'); at != host.npos) {
    std::string_view user = std::exchange(host, host.substr(at + 1)).substr(0, at);
    parts.password = partOf(cutAt(user, user.find(':')));
    parts.user = partOf(user);
  }
  // In "[::1]:80" the search starts at the bracket's end, as the colons before it belong to the
  // address.
  const std::string_view port = cutAt(host, host.find(':', host.starts_with('[') ? host.find(']') : 0));
  parts.host = partOf(host);
  // The port of the scheme, set by splitUrl beforehand, stays.
  if (port.empty()) return true;
  uint16_t number = 0;
  const auto [end, error] = std::from_chars(port.begin(), port.end(), number);
  parts.port = number;
  // "65536" overflows the 16 bits and "80x" is not read to its end: both make the whole split
  // fail.
  return error == std::errc() && end == port.end();
}

bool splitUrl(const char* url, EFSUrlParts* parts) {
  if (!url) return false;
  EFSUrlParts found;
  std::string_view rest = url;
  // The fragment goes first, since a "?" behind the "#" belongs to it.
  found.fragment = partOf(cutAt(rest, rest.find('#')));
  found.query = partOf(cutAt(rest, rest.find('?')));
  if (const char* lowerCase = g_uri_peek_scheme(url)) {
    const std::string_view scheme = lowerCase;
    // Taken from the URL itself, so "HTTP" stays as written, while the port is chosen by the form
    // in small letters.
    found.scheme = partOf(rest.substr(0, scheme.size()));
    found.port = scheme == "http" ? 80 : scheme == "https" ? 443 : scheme == "ftp" ? 21 : 0;
    rest.remove_prefix(scheme.size() + 1);
  }
  if (rest.starts_with("//")) {
    // For "//host" without a path this is the end of the text, and the path comes out empty.
    const size_t path = std::min(rest.find('/', 2), rest.size());
    if (!splitAuthority(rest.substr(2, path - 2), found)) return false;
    rest.remove_prefix(path);
  }
  found.path = partOf(rest);
  *parts = found;
  return true;
}

}  // namespace

void provideUrls() {
  gWirolaHFT->provide<Wirola::checkUrl, &checkUrl>();
  gWirolaHFT->provide<Wirola::resolveUrl, &resolveUrl>();
  gWirolaHFT->provide<Wirola::splitUrl, &splitUrl>();
}

}  // namespace viewer
