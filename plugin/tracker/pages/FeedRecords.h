// What pages and interfaces read of a feed. References are good until the resource manager next changes, which any
// script or question to the user may bring about.
#pragma once

#include "plugin/core/values/CAgg.h"

// The channel for item -1. Void when the feed is not in use, or has no such item.
const CAgg& FeedRecord(const CEStr& url, int32_t item = -1);
int32_t CountFeedItems(const CEStr& url);
bool IsFeedUnusable(const CEStr& url);  // known, but nothing could be read of it so far

// The element of the Inbox namespace among the extensions of a record, and among the children of such an element.
const CAgg& InboxElement(const CAgg& record, const char* name);
const CAgg& InboxChild(const CAgg& element, const char* name);
