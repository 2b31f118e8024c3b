// One reviewer's feed: the channel record (CXMLReader.h) of their comments, and back. Its element "reviewInfo", in the
// Reviews namespace, tells of the review and of who wrote the feed.
#pragma once

#include <string>

#include "plugin/collab/shared/ReviewComments.h"

class CWorkflowInfo;

CAgg ChannelOfFeed(const ReviewComments::Feed& feed, const CWorkflowInfo& review);

// Items that make no comment, one without a name, or a private check mark, are left out; so are enclosures that do not
// lie below the feed's own folder.
ReviewComments::Feed FeedOfChannel(const CAgg& channel, const CAgg::Vector& items, const std::string& feedURL);
