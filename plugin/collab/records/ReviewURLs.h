// The links of the scheme "havrela" that name a review, and the names of its resources.
#pragma once

#include <string>
#include <string_view>

std::string CreateReviewOpenURLWithDocID(std::string_view id);
std::string CreateOfflineOpenURLWithDocID(std::string_view id);
std::string CreateReviewRemoveURLWithDocID(std::string_view id);
std::string CreateReviewInviteURLWithDocID(std::string_view id);

// The resource of a shared review; for no ID the root of them all.
std::string CollaborationURN(std::string_view id = {});
