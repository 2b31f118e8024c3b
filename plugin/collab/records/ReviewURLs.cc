/*
 * Builds the links and resource names of reviews by joining fixed texts with an ID. The ID goes in
 * as it is, without escaping, so it has to be fit for a URL already.
 */
#include "plugin/collab/records/ReviewURLs.h"

#include "synchronizer/shared/FeedNames.h"

namespace {

std::string reviewLink(const char* key, std::string_view id) {
  return std::string("havrela:Review?") + key + "=" + std::string(id);
}

}  // namespace

std::string CreateReviewOpenURLWithDocID(std::string_view id) { return reviewLink("open", id); }
// An ID of "7" ends up as "open=7&type=offline".
std::string CreateOfflineOpenURLWithDocID(std::string_view id) { return reviewLink("open", id) + "&type=offline"; }
std::string CreateReviewRemoveURLWithDocID(std::string_view id) { return reviewLink("remove", id); }
std::string CreateReviewInviteURLWithDocID(std::string_view id) { return reviewLink("invite", id); }

std::string CollaborationURN(std::string_view id) { return kCollaborationRootURN + std::string(id); }
