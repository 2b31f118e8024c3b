#include "plugin/collab/records/ReviewURLs.h"

#include "synchronizer/shared/FeedNames.h"

namespace {

std::string reviewLink(const char* key, std::string_view id) {
  return std::string("havrela:Review?") + key + "=" + std::string(id);
}

}  // namespace

std::string CreateReviewOpenURLWithDocID(std::string_view id) { return reviewLink("open", id); }
std::string CreateOfflineOpenURLWithDocID(std::string_view id) { return reviewLink("open", id) + "&type=offline"; }
std::string CreateReviewRemoveURLWithDocID(std::string_view id) { return reviewLink("remove", id); }
std::string CreateReviewInviteURLWithDocID(std::string_view id) { return reviewLink("invite", id); }

std::string CollaborationURN(std::string_view id) { return kCollaborationRootURN + std::string(id); }

std::string URLWithoutLogin(std::string_view url) {
  const std::size_t slashes = url.find("://");
  if (slashes == url.npos) return std::string(url);
  const std::size_t server = slashes + 3;
  const std::size_t at = url.substr(0, url.find_first_of("/?#", server)).rfind('@');
  if (at == url.npos || at < server) return std::string(url);
  return std::string(url.substr(0, server)).append(url.substr(at + 1));
}
