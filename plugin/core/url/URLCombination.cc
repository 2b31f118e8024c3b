#include "plugin/core/url/URLCombination.h"

#include <algorithm>
#include <vector>

#include "plugin/core/text/miText.h"
#include "plugin/core/url/URLParts.h"

namespace {

// Whether the canonical form has the port. It never has that of a scheme without a usual port; stored URLs count on
// that.
bool writesPort(const miUrlParts& parts) {
  const int32_t usual = miDefaultPort(parts.schemeType);
  return usual != 0 && parts.port != usual;
}

bool hasAuthority(const miUrlParts& parts) {
  return !parts.user.empty() || !parts.password.empty() || !parts.host.empty() || writesPort(parts);
}

std::string authority(const miUrlParts& parts) {
  std::string text(parts.user);
  if (!parts.password.empty()) text.append(":").append(parts.password);
  if (!text.empty()) text += '@';
  text += miStrlwr(parts.host);
  if (writesPort(parts)) text.append(":").append(std::to_string(parts.port));
  return text;
}

std::string canonicalForm(const miUrlParts& parts) {
  std::string url;
  if (!parts.scheme.empty()) url.append(miStrlwr(parts.scheme)).append(":");
  if (hasAuthority(parts)) {
    url.append("//").append(authority(parts));
    if (!parts.path.starts_with('/')) url += '/';
  } else if (parts.schemeType == URLScheme::kFile) {
    url += "//";
  }
  return url.append(parts.path).append(parts.query).append(parts.fragment);
}

bool sameScheme(const miUrlParts& a, const miUrlParts& b) {
  return a.schemeType == b.schemeType &&
         (a.schemeType != URLScheme::kUnknown || miSameUrlText(a.scheme, b.scheme, true));
}

void takeServer(miUrlParts& target, const miUrlParts& source) {
  target.user = source.user;
  target.password = source.password;
  target.host = source.host;
  target.port = source.port != 0 ? source.port : miDefaultPort(target.schemeType);
}

}  // namespace

std::string miResolveDotSegments(std::string_view path) {
  if (path.find('/') == std::string_view::npos) return std::string(path);
  const bool fromRoot = path.starts_with('/');
  std::vector<std::string_view> kept;
  for (std::size_t begin = fromRoot ? 1 : 0; begin <= path.size();) {
    const std::size_t end = std::min(path.find('/', begin), path.size());
    const std::string_view segment = path.substr(begin, end - begin);
    const bool dots = segment == "." || segment == "..";
    if (segment == ".." && !kept.empty()) kept.pop_back();
    if (!dots) kept.push_back(segment);
    if (dots && end == path.size()) kept.push_back("");  // "a/." names the folder "a/"
    begin = end + 1;
  }
  std::string result;
  result.reserve(path.size());
  for (const std::string_view segment : kept) {
    if (fromRoot || &segment != &kept.front()) result += '/';
    result += segment;
  }
  return result;
}

std::string miRepairFileUrl(std::string_view url) {
  constexpr std::string_view kBeginning = "file://";
  constexpr std::size_t kDriveColon = 8;
  std::string repaired(url);
  if (!miSameUrlText(url.substr(0, kBeginning.size()), kBeginning, true)) return repaired;
  if (url.size() > kDriveColon && url[kDriveColon] == ':') repaired[kDriveColon] = '|';
  std::replace(repaired.begin(), repaired.end(), '\\', '/');
  return repaired;
}

std::optional<std::string> miCanonicalizeUrl(std::string_view url) {
  miUrlParts parts;
  if (miCrackUrl(url, parts) != kURLDone) return std::nullopt;
  const std::string path = miResolveDotSegments(parts.path);
  parts.path = path;
  return miRepairFileUrl(canonicalForm(parts));
}

std::optional<std::string> miCombineUrl(std::string_view baseUrl, std::string_view relativeUrl) {
  const std::string repairedBase = miRepairFileUrl(baseUrl), repairedRelative = miRepairFileUrl(relativeUrl);
  miUrlParts base, relative;
  if (miCrackUrl(repairedBase, base) != kURLDone || miCrackUrl(repairedRelative, relative) != kURLDone)
    return std::nullopt;
  const bool isAbsolute = relative.schemeType != URLScheme::kNone && !sameScheme(relative, base);
  if (repairedBase.empty() || isAbsolute) return canonicalForm(relative);
  if (repairedRelative.empty()) return canonicalForm(base);

  miUrlParts result = base;
  std::string merged;
  if (hasAuthority(relative)) {
    takeServer(result, relative);
    result.path = relative.path;
    result.query = {};
  } else if (relative.path.starts_with('/')) {
    result.path = relative.path;
    result.query = {};
  } else if (!relative.path.empty()) {
    const std::string_view folder = base.path.substr(0, base.path.rfind('/') + 1);  // empty without a "/"
    merged = miResolveDotSegments(std::string(folder).append(relative.path));
    result.path = merged;
    result.query = {};
  }
  if (!relative.query.empty()) result.query = relative.query;
  result.fragment = relative.fragment;
  return canonicalForm(result);
}
