/*
 * Turns the references of a feed, or the file names of a folder, into a list of resources with a
 * state and flags. Each reference of a feed is checked for length, resolved, tested by scheme and
 * then judged by its kind; what fails a step is left out silently. The results keep the order of
 * the input, and the same URL may occur twice.
 */
#include "synchronizer/program/reading/NamedResources.h"

#include <strings.h>

#include <algorithm>

namespace {

using namespace ResourceFlags;

constexpr std::size_t kLongestUrl = 8192;

// Only a file may name a file.
bool mayName(const ResourceUrl& feed, const ResourceUrl& url) {
  return url.isHttp() || (url.isFile() && feed.isFile());
}

std::optional<NamedResource> enclosure(const ResourceUrl& url, const std::vector<ResourceUrl>& folders) {
  if (folders.empty()) return NamedResource{url, kSuspend, kNamed | kEnclosure};
  // It is enough to lie below one of the folders. With no folders at all the enclosure is still
  // listed, but as kSuspend.
  if (std::ranges::all_of(folders, [&](const ResourceUrl& folder) { return url.pathBelow(folder).empty(); })) return {};
  return NamedResource{url, kRequest, kNamed | kEnclosure};
}

// A feed from elsewhere names icons, code and further feeds only relative to itself, and on its own site.
std::optional<NamedResource> extension(const FeedReference& reference, const ResourceUrl& feed, const ResourceUrl& url,
                                       bool isLocal) {
  if (!isLocal && !feed.resolveOnSite(reference.url)) return {};
  const int32_t kind = reference.kind == FeedReference::kIcon     ? kIcon
                       : reference.kind == FeedReference::kFeedUI ? kScript
                                                                  : 0;
  return NamedResource{url, kRequest, kNamed | kind};
}

}  // namespace

std::vector<NamedResource> namedByFeed(const FeedSummary& summary, const std::string& feedUrl,
                                       const std::vector<ResourceUrl>& folders) {
  const ResourceUrl feed(feedUrl);
  const bool isLocal = isLocalURL(feedUrl);
  std::vector<NamedResource> named;
  for (const FeedReference& reference : summary.references) {
    if (reference.url.empty() || reference.url.size() > kLongestUrl) continue;
    // The items of a local feed each bring a base of their own, while any other feed has its own
    // URL as the base of all.
    const ResourceUrl url = (isLocal ? ResourceUrl(reference.base) : feed).resolve(reference.url);
    if (!mayName(feed, url)) continue;
    const auto resource = reference.kind == FeedReference::kOutline     ? NamedResource{url, kRequest, kNamed}
                          : reference.kind == FeedReference::kEnclosure ? enclosure(url, folders)
                                                                        : extension(reference, feed, url, isLocal);
    if (resource) named.push_back(*resource);
  }
  return named;
}

std::vector<NamedResource> namedByFolder(const std::vector<std::string>& fileNames, const ResourceUrl& folder) {
  std::vector<NamedResource> named;
  // The lower bound must be tested first, since size() - 4 would wrap round for a shorter name.
  // Case does not matter: "A.XML" passes.
  for (const std::string& name : fileNames)
    if (name.size() >= 4 && name.size() <= kLongestUrl && strcasecmp(&name[name.size() - 4], ".xml") == 0)
      named.push_back({folder.child(name), kRequest, 0});
  return named;
}
