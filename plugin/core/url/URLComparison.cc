#include "plugin/core/url/URLComparison.h"

#include <string>

#include "plugin/core/text/miText.h"
#include "plugin/core/url/URLCombination.h"
#include "plugin/core/url/URLParts.h"

namespace {

void lowerEscapes(std::string& path) {
  for (std::size_t at = path.find('%'); at != std::string::npos; at = path.find('%', at + 1))
    for (std::size_t digit = at + 1; digit < path.size() && digit <= at + 2; ++digit)
      path[digit] = miLowerCase(path[digit]);
}

std::string comparablePath(std::string_view path, uint32_t flags) {
  std::string result = miResolveDotSegments(path);
  if (flags & kIgnoreEscapeCase) lowerEscapes(result);
  return result;
}

// The path up to its last "/"; all of a path that has none.
std::string_view folderOf(std::string_view path) {
  const std::size_t slash = path.rfind('/');
  return slash == std::string_view::npos ? path : path.substr(0, slash + 1);
}

URLRelation comparePaths(const std::string& a, const std::string& b, bool ignoreCase) {
  if (miSameUrlText(a, b, ignoreCase)) return kURLsMatch;
  const std::string_view folderA = folderOf(a), folderB = folderOf(b);
  const std::size_t common = std::min(folderA.size(), folderB.size());
  if (!miSameUrlText(folderA.substr(0, common), folderB.substr(0, common), ignoreCase)) return kURLsDiffer;
  if (folderA.size() < folderB.size()) return kSecondInFolderOfFirst;
  return folderA.size() == folderB.size() ? kURLsInSameFolder : kFirstInFolderOfSecond;
}

}  // namespace

URLRelation miCompareUrl(std::string_view urlA, std::string_view urlB, uint32_t flags) {
  const std::string repairedA = miRepairFileUrl(urlA), repairedB = miRepairFileUrl(urlB);
  miUrlParts a, b;
  if (miCrackUrl(repairedA, a) != kURLDone || miCrackUrl(repairedB, b) != kURLDone) return kURLsNotCompared;

  const auto differ = [&](uint32_t part, std::string_view miUrlParts::*text, bool ignoreCase) {
    return (flags & part) && !miSameUrlText(a.*text, b.*text, ignoreCase);
  };
  if ((flags & kComparePort) && a.port != b.port) return kURLsDiffer;
  if (differ(kCompareScheme, &miUrlParts::scheme, true) || differ(kCompareHost, &miUrlParts::host, true) ||
      differ(kCompareUser, &miUrlParts::user, flags & kIgnoreUserCase) ||
      differ(kComparePassword, &miUrlParts::password, flags & kIgnorePasswordCase) ||
      differ(kCompareQuery, &miUrlParts::query, flags & kIgnoreQueryCase))
    return kURLsDiffer;
  if (!(flags & kComparePath)) return kURLsMatch;
  return comparePaths(comparablePath(a.path, flags), comparablePath(b.path, flags), flags & kIgnorePathCase);
}
