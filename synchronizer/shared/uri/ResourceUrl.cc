/*
 * Splits the text of an address into its parts and gives them one spelling, from which the methods
 * derive keys, file paths and related addresses. Text passes through split, and the constructor
 * then settles empty paths and dot segments. key goes further and drops the log-in and needless
 * escapes, for comparison only. The methods return new values and leave the object unchanged.
 */
#include "synchronizer/shared/uri/ResourceUrl.h"

#include <algorithm>

#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/uri/UriUtils.h"

namespace {

using Component = URIReference::Component;

// A bare "%" would join with what follows: "%2541" would turn into "%41" and mean another
// character.
bool standsBareInName(char c) { return URIReference::isPChar(c) && c != '%'; }
std::string escaped(char c) { return UriUtils::escapeChar(c, UriUtils::Digits::upper); }

// Escapes what may not stand in a path or query, and undoes the escapes of the bytes that `undo` picks.
std::string respelled(std::string_view text, bool (*undo)(char)) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); i++) {
    // With isUnreserved, "%7Ea b%2f" becomes "~a%20b%2F". A "%" that begins no escape is escaped
    // itself, so "100%" gives "100%25".
    if (UriUtils::isEscapeAt(text, i)) {
      const char byte = UriUtils::unescapeChar(text, i);
      result += undo(byte) ? std::string(1, byte) : escaped(byte);
      // Together with the loop's own step this passes the three characters of the escape.
      i += 2;
    } else if (standsBareInName(text[i]) || text[i] == '/' || text[i] == '?') {
      result += text[i];
    } else {
      result += escaped(text[i]);
    }
  }
  return result;
}

std::string_view takeUntil(std::string_view& text, std::string_view ends) {
  // The delimiter stays at the front of the text, where callers test for it. Without one,
  // everything is taken.
  const std::string_view taken = text.substr(0, text.find_first_of(ends));
  text.remove_prefix(taken.size());
  return taken;
}

Component normalAuthority(std::string_view authority, const std::string& scheme) {
  // Without "@", rfind gives npos and the sum wraps to 0, so the whole text is the host. The
  // log-in keeps its case: for http, "Bob:X@Host:80" becomes "Bob:X@host".
  const std::size_t hostStart = authority.rfind('@') + 1;
  Component host{std::string(authority.substr(hostStart))};
  host.toLowerCase();
  std::string server = host.getValue();
  const std::string_view usualPort = scheme == "http" ? ":80" : scheme == "https" ? ":443" : ":";
  if (server.ends_with(usualPort)) server.resize(server.size() - usualPort.size());
  if (scheme == "file" && server == "localhost") server.clear();
  return Component(std::string(authority.substr(0, hostStart)) + server);
}

// Splits the text by its delimiters alone (RFC 3986, appendix B): URIReference refuses addresses that people do use.
URIReference split(std::string_view text) {
  URIReference uri;
  std::string_view rest = text;
  const std::string_view scheme = takeUntil(rest, ":/?#");
  // A colon counts only before any "/", "?" or "#": "a/b:c" has no scheme and is read as a path
  // from its start.
  if (rest.starts_with(':') && !scheme.empty() && std::ranges::all_of(scheme, URIReference::isScheme)) {
    uri.kind = URIReference::Kind::absolute;
    uri.scheme.append(scheme);
    uri.scheme.toLowerCase();
    text = rest.substr(1);
  }
  if (text.starts_with("//")) {
    text.remove_prefix(2);
    uri.authority = normalAuthority(takeUntil(text, "/?#"), std::string(uri.scheme));
  }
  uri.path = Component(respelled(takeUntil(text, "?#"), URIReference::isUnreserved));
  if (text.starts_with('?'))
    uri.query = Component(respelled(takeUntil(text, "#").substr(1), URIReference::isUnreserved));
  // What remains in the text is the fragment, which is dropped: "a?b#c" keeps the path "a" and the
  // query "b".
  return uri;
}

}  // namespace

ResourceUrl::ResourceUrl(std::string_view text) : uri_(split(text)) {
  if (isFile() && uri_.path.isAbsolutePath()) uri_.authority.setSpecified(true);
  if (isHttp() && uri_.path.isEmpty()) uri_.path.append('/');
  // A relative address keeps its "..", since what it climbs from is known only in resolve.
  if (!isRelative()) uri_.path.removeDotSegments();
}

std::string ResourceUrl::key() const {
  URIReference normal = withoutLogin().uri_;
  normal.path = Component(normalPath());
  return std::string(normal);
}

std::string ResourceUrl::keyOf(std::string_view text) {
  return isLocalURL(text) ? std::string(text) : ResourceUrl(text).key();
}

std::string ResourceUrl::login() const {
  const std::string authority(uri_.authority), login = authority.substr(0, authority.rfind('@') + 1);
  // A name alone is no log-in here: "bob:pw@h" gives "bob:pw", but "bob@h" gives nothing, and
  // withoutLogin then leaves it in place.
  return login.find(':') == login.npos ? "" : login.substr(0, login.size() - 1);
}

ResourceUrl ResourceUrl::withoutLogin() const {
  ResourceUrl plain = *this;
  if (!login().empty()) plain.uri_.authority = Component(uri_.hostAndPort());
  return plain;
}

std::string ResourceUrl::normalPath() const { return respelled(uri_.path.getValue(), standsBareInName); }

std::string ResourceUrl::filePath() const {
  const std::string& path = uri_.path.getValue();
  // Unescaped, these would become a separator or the end of a C string and name another file.
  // Upper case is enough to look for, as respelled writes its escapes so.
  const bool hides = path.find("%2F") != std::string::npos || path.find("%00") != std::string::npos;
  return isFile() && server().empty() && uri_.path.isAbsolutePath() && !hides ? UriUtils::unescape(path) : "";
}

ResourceUrl ResourceUrl::resolve(std::string_view reference) const {
  if (isRelative()) return ResourceUrl(reference);
  return ResourceUrl(std::string(uri_.resolve(split(reference))));
}

std::optional<ResourceUrl> ResourceUrl::resolveOnSite(std::string_view reference) const {
  const ResourceUrl target = resolve(reference);
  // The site is compared as well, because a reference without a scheme can still name another
  // server, as "//other/x" does.
  return ResourceUrl(reference).isRelative() && target.site() == site() ? std::optional(target) : std::nullopt;
}

// Both "/a/b" and "/a/b/" give "/a/": "." drops a last name without a slash, while a closed folder
// needs "..".
ResourceUrl ResourceUrl::folder() const { return resolve(uri_.path.getValue().ends_with('/') ? ".." : "."); }

ResourceUrl ResourceUrl::asFolder() const {
  URIReference folder = uri_;
  if (!folder.path.getValue().ends_with('/')) folder.path.append('/');
  return ResourceUrl(std::move(folder));
}

ResourceUrl ResourceUrl::child(std::string_view name) const {
  // Without "./" a name such as "a:b" would be read as a scheme and a path. In the name itself "/"
  // becomes "%2F" and "%" becomes "%25".
  std::string reference = "./";
  for (const char c : name) reference += standsBareInName(c) ? std::string(1, c) : escaped(c);
  return asFolder().resolve(reference);
}

std::string ResourceUrl::pathBelow(const ResourceUrl& folder) const {
  // The closing "/" keeps "/ab" from counting as below "/a". For "/a/b%20c" below "/a" the answer
  // is "b c"; the folder itself gives an empty one.
  const std::string path = normalPath(), start = folder.asFolder().normalPath();
  if (site() != folder.site() || !path.starts_with(start)) return "";
  // Unescaping these would add a separator or a zero byte that the comparison above did not see,
  // so such a path counts as not below.
  for (const char* hidden : {"%2F", "%5C", "%00"})
    if (path.find(hidden, start.size()) != std::string::npos) return "";
  return UriUtils::unescape(path.substr(start.size()));
}
