/*
 * Builds, resolves and compares the URLs that serve as paths. Most functions split a URL with
 * partsOf, whose parts point into the string that was split, and put a new string together from
 * them. MakeURLFromDIPath is the common way to resolve and escape a reference; MakeURLInFolder and
 * MakeURLFromHref add their own rules around it. Without the host's gWirolaHFT nothing can be
 * split or resolved.
 */
#include "plugin/net/filesys/DAVPaths.h"

#include <optional>

#include "host/api/Wirola.h"
#include "plugin/core/text/miText.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"

namespace {

std::string textOf(const EFSUrlParts::Part& part) { return {part.text, size_t(part.length)}; }

std::string lowerCaseOf(const EFSUrlParts::Part& part) { return miStrlwr({part.text, size_t(part.length)}); }

// The parts are pointers into the url, so it must outlive them and stay unchanged.
std::optional<EFSUrlParts> partsOf(const std::string& url) {
  EFSUrlParts parts;
  return gWirolaHFT && Wirola::splitUrl(url.c_str(), &parts) ? std::optional(parts) : std::nullopt;
}

std::string resolved(const std::string& reference, const std::string& base) {
  std::string url(3 * (reference.size() + base.size()) + 16, '\0');  // room for every byte as an escape
  const auto size = int32_t(url.size());
  const bool isDone =
      gWirolaHFT && (base.empty() ? Wirola::checkUrl(reference.c_str(), url.data(), size)
                                  : Wirola::resolveUrl(base.c_str(), reference.c_str(), url.data(), size));
  // The buffer is longer than the result and filled with zeros; going through c_str() cuts the
  // string at the first of them.
  return isDone ? url.c_str() : "";
}

// Escapes the URL from its path on: the brackets of a numeric address stay.
std::string EncodeHSPath(const std::string& url) {
  const std::optional<EFSUrlParts> parts = partsOf(url);
  if (!parts) return "";
  const auto path = size_t(parts->path.text - url.c_str());
  return url.substr(0, path) + PercentEncodeURL(std::string_view(url).substr(path));
}

}  // namespace

std::string MakeURLFromDIPath(const std::string& reference, const std::string& base) {
  return EncodeHSPath(resolved(reference, base));
}

std::string MakeURLInFolder(const std::string& folder, std::string_view name) {
  const bool isFolder = name.ends_with('/');
  name.remove_suffix(isFolder);
  // The check is made on the decoded name, so "%2E%2E" is refused just like "..", which would lead
  // out of the folder.
  if (const std::string plain = PercentDecodeURL(name); plain == "." || plain == ".." || plain.empty()) return "";
  // A relative reference replaces what follows the last "/" of its base: "c" against "/a/b" gives
  // "/a/c", but against "/a/b/" it gives "/a/b/c". Hence the slash after the folder.
  return MakeURLFromDIPath(PercentEncodeRFC1738(name) + (isFolder ? "/" : ""),
                           folder.ends_with('/') ? folder : folder + '/');
}

std::string MakeDIPathFromPath(const std::string& url, const std::string& base) {
  const std::optional<EFSUrlParts> own = partsOf(url), ofBase = partsOf(base);
  // An empty base would make resolved() check the path as a URL of its own, so a base without a
  // path counts as "/".
  return own && ofBase ? resolved(textOf(own->path), ofBase->path.length ? textOf(ofBase->path) : "/") : "";
}

// A server behind another one that speaks TLS for it knows neither the port nor the scheme that it is reached by.
std::string MakeURLFromHref(const std::string& href, const std::string& queried) {
  const std::string absolute = MakeURLFromDIPath(href, queried);
  const std::optional<EFSUrlParts> item = partsOf(absolute), base = partsOf(queried);
  if (absolute.empty() || !item || !base) return "";
  const std::string host = lowerCaseOf(item->host);
  const std::string scheme = lowerCaseOf(host == lowerCaseOf(base->host) ? base->scheme : item->scheme);
  const bool hasPort = (scheme == "http" && base->port != 80) || (scheme == "https" && base->port != 443);
  const std::string url =
      scheme + "://" + host + (hasPort ? ":" + std::to_string(base->port) : "") + textOf(item->path);
  return std::string(RemoveTrailingSlashes(url));
}

// When there are only slashes, find_last_not_of answers npos, and adding 1 wraps it to 0, so the
// result is empty. The view points into the argument.
std::string_view RemoveTrailingSlashes(std::string_view url) { return url.substr(0, url.find_last_not_of("/\\") + 1); }

std::string ComparableURL(const std::string& url) {
  const std::optional<EFSUrlParts> parts = partsOf(url);
  if (!parts) return url;
  // The '\0' marks the end of the decoded path, which may itself hold a "?". CMultistatusParser
  // relies on it for its prefix test.
  return lowerCaseOf(parts->scheme) + "://" + lowerCaseOf(parts->host) + ":" + std::to_string(parts->port) +
         PercentDecodeURL(RemoveTrailingSlashes(textOf(parts->path))) + '\0' + textOf(parts->query);
}

std::string URLWithoutPassword(const std::string& url) {
  miUrlParts parts;
  if (miCrackUrl(url, parts) != kURLDone || parts.password.empty()) return url;
  return std::string(url).erase(size_t(parts.password.data() - url.data()) - 1, parts.password.size() + 1);
}
