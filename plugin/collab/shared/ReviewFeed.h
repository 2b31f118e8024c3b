// One reviewer's feed: the channel record (CXMLReader.h) of their comments, and back. Its element "reviewInfo", in the
// Reviews namespace, tells of the review and of who wrote the feed.
#pragma once

#include <string>

#include "plugin/collab/shared/ReviewComments.h"

class CWorkflowInfo;

CAgg ChannelOfComments(const ReviewComments::Feed& comments, const CWorkflowInfo& review, bool isAdmin);

// Items that make no comment, or one without a name, are left out; so are enclosures that do not lie below the feed's
// own folder.
ReviewComments::Feed CommentsOfItems(const CAgg::Vector& items, const std::string& feedURL);

CEStr getReviewerID(const CAgg& channel);  // as ReviewerID makes it; no text when the feed names nobody
