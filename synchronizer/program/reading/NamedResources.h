// Decides which of the URLs in a feed or a folder become its dependencies. All of them come from strangers.
#pragma once

#include <string>
#include <vector>

#include "synchronizer/program/reading/FeedSummary.h"
#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

// The program's own flags, beside those that viewers see.
namespace ResourceFlags {
inline constexpr int32_t kNamed = 0x1000;      // by a feed, which lets it go when it names it no longer
inline constexpr int32_t kEnclosure = 0x2000;  // may be large, and is never read as a feed
inline constexpr int32_t kPrivate = kNamed | kEnclosure;
}  // namespace ResourceFlags

struct NamedResource {
  ResourceUrl url;
  ResourceState state;
  int32_t flags;
};

// `folders` are the folders that the feed belongs to.
std::vector<NamedResource> namedByFeed(const FeedSummary& feed, const std::string& feedUrl,
                                       const std::vector<ResourceUrl>& folders);
std::vector<NamedResource> namedByFolder(const std::vector<std::string>& fileNames, const ResourceUrl& folder);
